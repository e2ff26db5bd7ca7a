#include "benchmarks/compare.h"
#include "camera/overrideCameraController.h"
#include "core/overrideController.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// A hundred balls that are steered, with the views around them, beside the bare queries: for the ground, and for walls behind.
static void steeredBalls(benchmark::State& state) {
    world().clear(true);
    buildFromText(R"([ { "localPosition": [0, -0.5, 0], "boxCollider": { "size": [200, 1, 200] } } ])");
    for (int i = 0; i < 100; ++i) {
        buildFromText(R"([ { "template": "steered/sphere" } ])");
        world().roots().back()->setPosition({3 * static_cast<float>(i % 10), 0.5f, 3 * static_cast<float>(i / 10)});
    }
    world().runFrame(0.02f);
    const auto balls = world().all<overrideController>();
    const auto views = world().all<overrideCameraController>();
    for (const auto& b : balls) b->changeControllerState(true);
    for (const auto& v : views) v->setParentState(true), v->setCameraActiveState(true);
    for (int i = 0; i < 50; ++i) world().runFrame(0.02f);

    struct rolling : overrideController {
        static void run(overrideController& c) { (c.*static_cast<void (overrideController::*)()>(&rolling::step))(); }
    };

    struct looking : overrideCameraController {
        static void run(overrideCameraController& c) { (c.*static_cast<void (overrideCameraController::*)()>(&looking::lateFrame))(); }
    };

    // Half of the instructions are these queries; the rest places and turns the views.
    compare(
            state, 2.8,
            [&] {
                for (const auto& b : balls) rolling::run(*b);
                for (const auto& v : views) looking::run(*v);
            },
            [&] {
                rayHit hit;
                bool met = false;
                for (const auto& b : balls)
                    met |= findSolid(b->raycastPosition->position(), vector3::down, hit, b->raycastDistance, b->layerMask);
                for (const auto& v : views) {
                    const vector3 from = v->pivotTransform->position(), back = -v->pivotTransform->forward();
                    met |= !castSphereAll(from, v->clipCastRadius, back, 4.2f, v->layer).empty();
                }
                benchmark::DoNotOptimize(met);
            });
    int grounded = 0;
    for (const auto& b : balls) grounded += b->onGround;
    state.counters["on the ground"] = grounded;
}

BENCHMARK(steeredBalls)->UseManualTime()->Unit(benchmark::kMicrosecond);
