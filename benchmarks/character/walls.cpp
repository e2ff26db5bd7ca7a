#include "benchmarks/compare.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/wallRunningSystem.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// Looking for walls to run on, beside its bare rays. A hundred characters stand between two that are a little too far away.
static void findingWalls(benchmark::State& state) {
    world().clear(true);
    std::vector<ref<wallRunningSystem>> all;
    for (int i = 0; i < 100; ++i) {
        buildFromText(
                R"([ { "localScale": [0.1, 4, 2], "boxCollider": {} }, { "localScale": [0.1, 4, 2], "boxCollider": {} }, { "template": "characterBody", "playerController": { "usedByAI": true } } ])");
        const vector3 place{5 * static_cast<float>(i % 10), 0, 5 * static_cast<float>(i / 10)};
        const auto& roots = world().roots();
        roots[roots.size() - 3]->setPosition(place + vector3{0.75f, 0, 0});
        roots[roots.size() - 2]->setPosition(place + vector3{-0.75f, 0, 0});
        roots.back()->setPosition(place);
        all.push_back(roots.back()->object().get<wallRunningSystem>());
    }
    world().runFrame(0.02f);
    for (const auto& runs : all) runs->mainPlayerController->verticalInput = 1;
    int met = 0;
    const auto ask = [&] {
        for (const auto& runs : all) {
            const transform& body = *runs->playerTransform;
            for (const float side : {1.f, -1.f}) {
                rayHit hit;
                met += findSolid(body.position() + body.up(), body.right() * side, hit, runs->raycastDistance, runs->raycastLayermask);
            }
        }
    };
    compare(
            state, 1.5,
            [&] {
                for (const auto& runs : all) runs->checkIfActivateExternalForce();
            },
            ask);
    state.counters["met"] = met;
}

BENCHMARK(findingWalls)->UseManualTime()->Unit(benchmark::kMicrosecond);
