#include "benchmarks/compare.h"
#include "platform/graphics/inside/renderSystem.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "platform/time/counters.h"
#include "tests/support/silentCard.h"

/// 5,000 objects in 100 kinds, seen by a camera that moves, beside a walk over their matrices. Both are timed in turns,
/// so that each finds its data as a frame does: pushed aside by other work. A walk that does nothing but repeat itself
/// is three times as fast, which no game ever sees.
static void picture5000Objects(benchmark::State& state, float away, double goal) {
    setScreenSize(64, 64);
    openWindow("benchmark", true);
    const auto eye = world().create("eye")->add<camera>();
    std::vector<const transform*> places;
    for (int i = 0; i < 5000; ++i) {
        const auto o = world().create("thing");
        o->transform.setPosition(randomInUnitSphere() * 50);
        o->transform.setEulerAngles(randomInUnitSphere() * 180);
        o->add<meshRenderer>()->setMesh(assetNamed<mesh>("box 1 1 " + std::to_string(1 + i % 100)));
        places.push_back(&o->transform);
    }
    auto move = [&, at = 0.f]() mutable { eye->object().transform.setPosition({std::sin(at += 0.1f) * 5, 0, -away}); };
    move();
    world().runFrame(0.02f);
    const silentCard card;
    float sum = 0;
    compare(
            state, goal,
            [&] {
                move();
                rendering().sceneBatches.update();
                rendering().drawCamera(*eye);
            },
            [&] {
                for (const transform* t : places) {
                    const auto& w = t->pose();
                    sum += w.xAxis.x + w.yAxis.y + w.zAxis.z + w.position.x;
                }
            });
    benchmark::DoNotOptimize(sum);
    state.counters["calls"] = counterValue("Draw Calls Count");
    state.counters["most calls"] = 500;
    world().clear(true);
}

BENCHMARK_CAPTURE(picture5000Objects, all in sight, 120, 1)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(picture5000Objects, half of them out of sight, 10, 1.2)->UseManualTime()->Unit(benchmark::kMicrosecond);
