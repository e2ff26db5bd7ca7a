#include "benchmarks/compare.h"
#include "blocks/repeatedHits.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// A thousand shots in one frame at fifty characters: what becomes of them, bars and numbers too, beside the rays that find them.
static void hits(benchmark::State& state) {
    world().clear(true);
    buildFromText(
            R"([ { "template": "input/actions" }, { "template": "character", "localPosition": [8, 0, -12] }, { "boxCollider": { "size": [100, 1, 100] }, "localPosition": [0, -0.5, 0] } ])");
    std::vector<ref<sceneObject>> arrows, targets;
    for (int i = 0; i < 50; ++i) {
        buildFromText(R"({ "template": "playground/harm/dummy" })");
        targets.push_back(&world().roots().back()->object());
        targets.back()->transform.setPosition({2 * static_cast<float>(i % 10), 0, 2 * static_cast<float>(i / 10)});
        targets.back()->get<health>()->healthAmount = targets.back()->get<health>()->maxHealthAmount = 10000;
    }
    for (int i = 0; i < 1000; ++i) arrows.push_back(world().create("arrow"));
    for (int i = 0; i < 10; ++i) world().runFrame(0.02f);

    std::vector<rayHit> found(arrows.size());
    int met = 0, unhurt = 0;
    const auto shoot = [&] {
        for (std::size_t i = 0; i < arrows.size(); ++i) {
            const vector3 at =
                    targets[i % targets.size()]->transform.position() + vector3{-0.1f, 0.9f + 0.0009f * static_cast<float>(i), 0};
            met += castRay(at + vector3::forward * 0.9f, -vector3::forward, found[i], 30);
        }
    };
    const auto hurt = [&] {
        for (std::size_t i = 0; i < arrows.size(); ++i) {
            hitInfo hit;
            hit.damageAmount = 10;
            hit.fromDirection = -vector3::forward;
            hit.damagePosition = found[i].point;
            hit.attacker = targets.front();
            hit.projectile = arrows[i];
            hit.searchClosestWeakSpot = true;
            applyDamage::checkHealth(found[i].object, hit);
        }
    };
    shoot();
    hurt();
    compare(state, 5, hurt, shoot, [&] {
        for (const auto& arrow : arrows) forgetPastHits(arrow);
        for (const auto& target : targets) {
            const auto own = target->get<health>();
            unhurt += own->dead || own->checkIfMaxHealth();
            own->setHealthAmountOnMaxValue();
        }
        for (int i = 0; i < 30; ++i) world().runFrame(0.1f);  // until the numbers have faded
    });
    if (met == 0 || unhurt) state.SkipWithError("somebody was not hit, or died of it");
}

BENCHMARK(hits)->Unit(benchmark::kMillisecond)->UseManualTime();
