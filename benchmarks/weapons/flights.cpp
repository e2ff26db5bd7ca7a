#include "benchmarks/compare.h"
#include "core/MVX_PoolingSystem.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"
#include "weapons/projectiles/projectileSystem.h"

/// A frame of a thousand bullets in flight between the pillars of a hall, beside the bare rays along their ways.
static void flights(benchmark::State& state) {
    world().clear(true);
    buildFromText(R"([ { "boxCollider": { "size": [200, 1, 200] }, "localPosition": [0, -0.5, 0] },
        { "name": "bullet", "active": false, "sphereCollider": { "radius": 0.05 }, "rigidBody": { "useGravity": false }, "projectileSystem": {}, "children": [ { "name": "mesh" } ] } ])");
    const ref<sceneObject> bullet = &world().roots().back()->object();
    for (int i = 0; i < 200; ++i) {
        buildFromText(R"({ "boxCollider": { "size": [0.5, 6, 0.5] } })");
        world().roots().back()->setPosition({static_cast<float>(i % 20) * 4 - 39, 3, static_cast<float>(i / 20) * 4 - 19});
    }
    projectileInfo info;
    info.projectileSpeed = 100;
    info.projectilesPoolEnabled = true;
    std::vector<ref<projectileSystem>> flying;
    std::vector<vector3> starts;
    for (int i = 0; i < 1000; ++i) {
        starts.push_back({static_cast<float>(i % 20) * 4 - 37, 0.5f + static_cast<float>(i / 200),
                static_cast<float>(i / 20 % 10) * 4 - 19});
        flying.push_back(MVX_PoolingSystem::Spawn(bullet, starts.back(), {}, 1000)->get<projectileSystem>());
        flying.back()->checkToResetProjectile();
        flying.back()->setProjectileInfo(info);
        flying.back()->initializeProjectile();
    }
    const auto putBack = [&] {
        for (std::size_t i = 0; i < flying.size(); ++i) {
            flying[i]->object().transform.setPosition(starts[i]);
            flying[i]->setSweepStart(starts[i]);
        }
    };
    for (int i = 0; i < 10; ++i) {
        world().runFrame(0.02f);
        putBack();
    }
    compare(
            state, 1.5, [&] { world().runFrame(0.02f); },
            [&] {
                rayHit met[32];
                for (const vector3 start : starts)
                    benchmark::DoNotOptimize(castRayAll(start, vector3::forward, met, 2, info.targetToDamageLayer));
            },
            putBack);
    world().runFrame(0.02f);
    for (std::size_t i = 0; i < flying.size(); ++i)
        if (!flying[i]->isFlying() || distance(flying[i]->object().transform.position(), starts[i]) < 1.9f)
            return state.SkipWithError("one of them does not fly");
}

BENCHMARK(flights)->Unit(benchmark::kMicrosecond)->UseManualTime();
