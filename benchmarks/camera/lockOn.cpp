#include "benchmarks/compare.h"
#include "camera/playerCamera.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// Choosing one of 200 targets around a player, half of them in view, beside one sphere query and the rays to those in view.
static void lockingOn(benchmark::State& state) {
    world().clear(true);
    buildFromText(
            R"([ { "template": "input/actions" }, { "template": "character" }, { "localPosition": [0, -0.5, 0], "boxCollider": { "size": [200, 1, 200] } } ])");
    const auto rig = world().first<playerCamera>();
    std::vector<ref<transform>> targets;
    for (int i = 0; i < 200; ++i) {
        buildFromText(
                R"({ "tag": "enemy", "capsuleCollider": { "center": [0, 0.9, 0], "height": 1.8, "radius": 0.3 }, "health": { "objectIsCharacter": false, "placeToShoot": "chest" }, "children": [ { "name": "chest", "localPosition": [0, 1.4, 0] } ] })");
        targets.push_back(world().roots().back());
        const float row = static_cast<float>(i / 20), side = i % 2 ? 1.f : -1.f;
        targets.back()->setPosition({static_cast<float>(i % 20) * 0.4f - 4, 0, side * (10 + row * 1.5f)});
    }
    for (int i = 0; i < 60; ++i) world().runFrame(0.02f);

    std::vector<vector3> seen;
    for (const auto& t : targets) {
        const vector3 point = t->pointToWorld({0, 1.4f, 0}), place = rig->mainCamera->worldToViewport(point);
        if (place.z > 0 && place.x > 0 && place.x < 1 && place.y > 0 && place.y < 1) seen.push_back(point);
    }
    const vector3 eye = rig->mainCameraTransform->position();
    compare(
            state, 2, [&] { benchmark::DoNotOptimize(rig->getClosestTargetToLook()); },
            [&] {
                benchmark::DoNotOptimize(overlapSphere(eye, rig->maxDistanceToFindTarget));
                rayHit hit;
                for (const vector3 point : seen)
                    benchmark::DoNotOptimize(castRay(point, eye - point, hit, distance(point, eye), rig->layerToLook));
            });
    if (seen.size() != 100 || !rig->targetToLook) state.SkipWithError("they do not stand as they should");
}

BENCHMARK(lockingOn)->UseManualTime()->Unit(benchmark::kMicrosecond);
