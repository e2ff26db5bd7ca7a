#include "benchmarks/compare.h"
#include "core/MVX_PoolingSystem.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// Five players with their parts, and 500 small behaviours of all kinds.
static std::string playersAndBehaviours() {
    std::string players, things;
    for (int i = 0; i < 5; ++i)
        players += std::string(i ? "," : "") + R"({ "name": "player", "children": [ { "name": "menus", "menuPause": {} },
            { "name": "body", "playerController": { "playerCameraSceneObject": "../rig" }, "playerInputManager": {}, "remoteEventSystem": {}, "playerStateSystem": {},
              "playerStatesManager": { "playerManager": ".", "playersMode": [ { "nameMode": "Weapons" }, { "nameMode": "Powers" } ], "playerControlList": [ { "Name": "Regular Mode" } ] },
              "playerComponentsManager": { "mainPlayerController": ".", "mainPlayerInputManager": ".", "mainPauseManager": "../menus", "mainPlayerCamera": "../rig", "mainRemoteEventSystem": "." } },
            { "name": "rig", "playerCamera": { "cameraList": [ "eye" ] }, "children": [ { "name": "eye", "camera": {} } ] } ] })";
    const char* kinds[] = {R"("moveObject": { "speed": 1, "moveAmount": 2 })", R"("rotateObjects": { "direccion": [0, 90, 0] })",
            R"("followObjectPositionSystem": { "objectToFollow": "scene:scene/players" })",
            R"("simpleEventSystem": { "callOnStart": true, "eventToCallOnActivate": [ { "call": "setActive", "with": true } ] })",
            R"("destroySceneObject": { "timer": 5 })"};
    for (int i = 0; i < 500; ++i) things += std::string(i ? ",\n" : "") + "{ \"name\": \"thing\", " + kinds[i % 5] + " }";
    return R"({ "name": "scene", "active": false, "children": [ { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true }, "children": [ )"
            + players
            + R"( ] }, { "name": "manager", "gameManager": { "charactersManager": "../players" } }, { "name": "things", "children": [ )"
            + things + " ] } ] }";
}

/// From making the objects to the end of the first frame, beside making them alone.
static void startOfAScene(benchmark::State& state) {
    world().clear(true);
    buildFromText(playersAndBehaviours());
    const ref<sceneObject> original = world().find("scene");
    compare(
            state, 2,
            [&] {
                world().copy(original)->setActive(true);
                world().runFrame(0.02f);
            },
            [&] { world().copy(original); },
            [&] {
                for (transform* t : std::vector(world().roots()))
                    if (t != &original->transform) world().destroyNow(&t->object());
                world().runFrame(0.02f);
            });
    world().clear(true);
}

BENCHMARK(startOfAScene)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// An object from the pool and back, beside making and destroying it.
static void objectFromThePool(benchmark::State& state) {
    world().clear(true);
    buildFromText(
            R"({ "name": "spark", "children": [ { "name": "glow" } ], "destroySceneObject": { "timer": 5, "disableInsteadOfDestroyActive": true }, "rotateObjects": {} })");
    const ref<sceneObject> original = world().find("spark");
    original->setActive(false);
    MVX_PoolingSystem::Preload(original, 100);
    std::vector<ref<sceneObject>> taken(100), made(100);
    compare(
            state, 0.5,
            [&] {
                for (auto& o : taken) o = MVX_PoolingSystem::Spawn(original, vector3::one, {});
                for (auto& o : taken) MVX_PoolingSystem::Despawn(o);
            },
            [&] {
                for (auto& o : made) o = world().copy(original, vector3::one), o->setActive(true);
                for (auto& o : made) world().destroyNow(o);
            },
            [] { world().runFrame(0.02f); });
    world().clear(true);
}

BENCHMARK(objectFromThePool)->UseManualTime()->Unit(benchmark::kMicrosecond);
