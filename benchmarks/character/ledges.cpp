#include "benchmarks/compare.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/climbLedgeSystem.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// Looking for ledges, beside its bare rays. A hundred characters fall past fences too thin to hold on to, so each asks all four.
static void findingLedges(benchmark::State& state) {
    world().clear(true);
    std::vector<ref<climbLedgeSystem>> all;
    for (int i = 0; i < 100; ++i) {
        buildFromText(
                R"([ { "localScale": [2, 4, 0.05], "boxCollider": {} }, { "template": "characterBody", "playerController": { "usedByAI": true } } ])");
        const vector3 place{5 * static_cast<float>(i % 10), 0, 5 * static_cast<float>(i / 10)};
        const auto& roots = world().roots();
        roots[roots.size() - 2]->setPosition(place + vector3{0, 2, 0.4f});
        roots.back()->setPosition(place + vector3::up * 40);
        all.push_back(roots.back()->object().get<climbLedgeSystem>());
    }
    for (int i = 0; i < 50; ++i) world().runFrame(0.02f);
    const auto fall = [&](float to) {
        for (const auto& l : all) l->playerTransform->setPosition({l->playerTransform->position().x, to, l->playerTransform->position().z});
    };

    struct opened : climbLedgeSystem {
        static void run(climbLedgeSystem& l) { (l.*static_cast<void (climbLedgeSystem::*)()>(&opened::step))(); }
    };

    const auto ask = [&] {
        for (const auto& l : all) {
            const transform &ahead = *l->climbLedgeRayPosition, &above = *l->climbLedgeRayDownPosition;
            rayHit hit;
            bool met = findSolid(ahead.position(), ahead.forward(), hit, l->climbLedgeRayForwardDistance, l->layerMaskToCheck);
            met |= findSolid(ahead.position() + ahead.right() * 0.15f, ahead.forward(), hit, l->climbLedgeRayForwardDistance,
                    l->layerMaskToCheck);
            met |= findSolid(ahead.position() + ahead.up() * 0.3f, ahead.forward(), hit, l->climbLedgeRayForwardDistance,
                    l->layerMaskToCheck);
            met |= findSolid(above.position(), -above.up(), hit, l->climbLedgeRayDownDistance, l->layerMaskToCheck);
            benchmark::DoNotOptimize(met);
        }
    };
    fall(2.25f);
    ask();
    compare(
            state, 1.5,
            [&] {
                for (const auto& l : all) opened::run(*l);
            },
            ask,
            [&] {
                fall(2.25f);
                ask();
                fall(2.2f);
            },
            [&] { fall(2.25f); });
    int met = 0;
    for (const auto& l : all) met += !l->climbingLedge && l->surfaceFoundNormal == vector3::back;
    state.counters["looking"] = met;
}

BENCHMARK(findingLedges)->UseManualTime()->Unit(benchmark::kMicrosecond);
