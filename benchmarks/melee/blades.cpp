#include "benchmarks/compare.h"
#include "melee/hitCombat.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// Fifty blades that strike at once in a crowd, beside the same frames with
/// idle blades and nothing but the queries: the boxes that they sweep.
static void blades(benchmark::State& state) {
    world().clear(true);
    buildFromText(R"([ { "boxCollider": { "size": [100, 1, 100] }, "localPosition": [0, -0.5, 0] } ])");
    std::vector<ref<hitCombat>> all;
    for (int i = 0; i < 50; ++i) {
        buildFromText(
                R"([ { "name": "post", "capsuleCollider": { "height": 2 } }, { "name": "blade", "boxCollider": { "size": [0.06, 0.12, 0.8], "isTrigger": true }, "hitCombat": { "storeDetectedObjectOnList": true } } ])");
        const auto& roots = world().roots();
        const vector3 at{2 * static_cast<float>(i % 10), 1, 2 * static_cast<float>(i / 10)};
        roots[roots.size() - 2]->setPosition(at);
        roots.back()->setPosition(at + vector3::back * 0.8f);
        all.push_back(roots.back()->object().get<hitCombat>());
    }
    constexpr int frames = 10, looks = 2;
    constexpr float speed = 0.25f;  // a step
    int met = 0;
    const auto swing = [&](bool strikes) {
        for (const auto& blade : all) blade->setCurrentState(strikes);
        for (int frame = 0; frame < frames; ++frame) {
            for (const auto& blade : all) {
                transform& own = blade->object().transform;
                own.move(vector3::right * (frame < frames / 2 ? speed : -speed));
                ref<collider> found[32];
                if (!strikes)
                    for (int i = 0; i < looks; ++i)
                        met += overlapBox(own.position(), {0.03f, 0.06f, 0.4f}, found, own.rotation(), blade->layerMask);
            }
            world().runFrame(0.02f);
        }
    };
    compare(
            state, 1.5, [&] { swing(true); }, [&] { swing(false); });
    if (met == 0) state.SkipWithError("no blade has met anything");
}

BENCHMARK(blades)->Unit(benchmark::kMillisecond)->UseManualTime();
