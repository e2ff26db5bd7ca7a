#include "benchmarks/beside.h"
#include "platform/graphics/inside/picture.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"

// What the graphics card does is no matter here, and in software it would drown everything else.
static int calls = 0;
static void drawNothing(GLenum, GLsizei, GLenum, const void*, GLsizei) { ++calls; }

/// 5,000 visible objects in 100 kinds, which do not change, beside a walk over their matrices.
static void picture5000Objects(benchmark::State& state) {
    setScreenSize(64, 64);
    openWindow("benchmark", true);
    const auto eye = world().create("eye")->add<camera>();
    eye->object().transform.setPosition({0, 0, -120});
    std::vector<const transform*> places;
    for (int i = 0; i < 5000; ++i) {
        const auto o = world().create("thing");
        o->transform.setPosition(randomInUnitSphere() * 50);
        o->transform.setEulerAngles(randomInUnitSphere() * 180);
        o->add<meshRenderer>()->setMesh(assetNamed<mesh>("box 1 1 " + std::to_string(1 + i % 100)));
        places.push_back(&o->transform);
    }
    world().oneFrame(0.02f);
    const auto real = std::exchange(epoxy_glDrawElementsInstanced, drawNothing);
    float sum = 0;
    calls = 0;
    beside(state, 3, [&] {
        picture().meshes.update();
        picture().drawCamera(*eye);
    }, [&] {
        for (const transform* t : places) {
            const auto& w = t->world();
            sum += w.x.x + w.y.y + w.z.z + w.position.x;
        }
    });
    benchmark::DoNotOptimize(sum);
    state.counters["calls"] = static_cast<double>(calls) / static_cast<double>(state.iterations());
    state.counters["most calls"] = 500;
    epoxy_glDrawElementsInstanced = real;
    world().clear(true);
}
BENCHMARK(picture5000Objects)->UseManualTime()->Unit(benchmark::kMicrosecond);
