#include "camera/playerCamera.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "platform/graphics/window.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "platform/storage/preferences.h"
#include "tests/support/testScene.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include <SDL2/SDL.h>
#include <filesystem>

/// A scene into which somebody comes from another one.
class handOff : public testScene {
protected:
    handOff() { gamePreferences().removeAll(); }

    ~handOff() override { gamePreferences().removeAll(); }

    ref<gameManager> arrive(const std::string& settings = "") {
        const auto scene = build(
                R"({ "name": "scene", "children": [ { "name": "player", "localPosition": [1, 0, 1] }, { "name": "rig", "playerCamera": { "pivotCameraTransform": "pivot" }, "children": [ { "name": "pivot" } ] },
            { "name": "exit", "levelManagerIngame": { "levelManagerID": 7, "spawPlayerPositionTransform": "mark" }, "children": [ { "name": "mark", "localPosition": [7, 0, 0], "localRotation": [0, 180, 0] } ] },
            { "name": "ground", "localPosition": [0, -1, 0], "boxCollider": { "size": [100, 2, 100] } }, { "name": "zone", "localPosition": [0, 1, 0], "boxCollider": { "size": [100, 1, 100], "isTrigger": true } } ],
            "gameManager": { "loadEnabled": true, "layer": ["Default"], "mainPlayerSceneObject": "player", "mainPlayerCameraSceneObject": "rig", "currentPlayerCamera": "rig")"
                + settings + " } }");
        frames(1);
        return scene->get<gameManager>();
    }

    vector3 place(const char* what) { return world().find(std::string("scene/") + what)->transform.position(); }
};

TEST_F(handOff, placesThePlayerAtTheSaveStationWithItsView) {
    saveGameSystem::saveStationInfo station;
    station.saveStationPositionX = 5, station.saveStationPositionY = 3, station.saveStationRotationY = 90;
    station.usePlayerCameraOrientation = station.useRaycastToPlacePlayer = true;
    station.playerCameraRotationY = 45, station.playerCameraPivotRotationX = 350;
    const auto before = world().create("before");
    before->add<gameManager>()->getPlayerPrefsInfo(std::make_shared<saveGameSystem::saveStationInfo>(station));
    world().destroyNow(before);
    frames(1);  // at home
    world().clear();
    const auto manager = arrive();
    EXPECT_NEAR(distance(place("player"), {5, 0, 0}), 0, 0.02f);  // onto the ground, through the zone
    EXPECT_EQ(world().find("scene/player")->transform.rotation(), rotation::fromEuler(vector3{0, 90, 0}));
    EXPECT_EQ(place("rig"), place("player"));
    EXPECT_EQ(world().find("scene/rig")->transform.rotation(), rotation::fromEuler(vector3{0, 45, 0}));
    EXPECT_EQ(manager->currentPlayerCamera->lookAngle, (vector2{0, -10}));
    EXPECT_EQ(world().find("scene/rig/pivot")->transform.localEulerAngles(), (vector3{350, 0, 0}));
    EXPECT_FALSE(gamePreferences().has("loadingGame"));
}

TEST_F(handOff, placesThePlayerWhereAWayLeadsIn) {
    preferences& p = gamePreferences();
    p.set("loadingGame", 1);
    p.set("savingGameToChangeScene", 1);
    p.set("usePlayerCameraOrientation", 1);  // of no use in another scene
    p.set("playerCameraRotationY", 45.f);
    p.set("levelManagerIDToLoad", 7);
    arrive();
    EXPECT_EQ(place("player"), (vector3{7, 0, 0}));
    EXPECT_EQ(world().find("scene/rig")->transform.rotation(), rotation::fromEuler(vector3{0, 180, 0}));
}

TEST_F(handOff, bringsHisVehicleBelowTheRoofToo) {
    preferences& p = gamePreferences();
    for (const char* flag : {"loadingGame", "savingGameToChangeScene", "isPlayerDriving"}) p.set(flag, 1);
    p.set("levelManagerIDToLoad", 7);
    p.set("currentVehicleName", std::string("Car"));
    build(R"({ "name": "roof", "localPosition": [7, 5, 0], "boxCollider": { "size": [12, 1, 12] } })");
    arrive(R"(, "templatesManagerTemplate": "template:managers/objects")");
    const auto car = world().first<vehicleHUDManager>();
    ASSERT_TRUE(car);
    EXPECT_LT(distance(car->object().transform.position(), {7, 0, 0}), 1);
}

TEST_F(handOff, leavesHimOnTheGroundWhereNothingHasSeats) {
    preferences& p = gamePreferences();
    for (const char* flag : {"loadingGame", "savingGameToChangeScene", "isPlayerDriving"}) p.set(flag, 1);
    p.set("levelManagerIDToLoad", 7);
    p.set("currentVehicleName", std::string("Tree"));
    expectLog("No template of the vehicle called Tree was found");
    arrive(R"(, "templatesManagerTemplate": "template:managers/objects")");
    EXPECT_EQ(place("player"), (vector3{7, 0, 0}));
}

TEST_F(handOff, aWayInWithoutAMarkIsOneItself) {
    build(R"({ "name": "entry", "localPosition": [4, 0, 2], "levelManagerIngame": { "levelManagerID": 9 } })");
    for (const char* key : {"loadingGame", "savingGameToChangeScene"}) gamePreferences().set(key, 1);
    gamePreferences().set("levelManagerIDToLoad", 9);
    arrive();
    EXPECT_EQ(place("player"), (vector3{4, 0, 2}));
}

TEST_F(handOff, survivesNonsense) {
    expectLog("no level manager 8");
    expectLog("makes no sense");
    expectLog("No template of the vehicle called Rocket was found");
    const std::vector<std::pair<const char*, float>> cases[] = {{{"savingGameToChangeScene", 1}, {"levelManagerIDToLoad", 8}},
            {{"saveStationPositionX", 3e38f}, {"saveNumber", -7}, {"isPlayerDriving", 1}}};
    for (const auto& keys : cases) {
        preferences& p = gamePreferences();
        p.set("loadingGame", 1);
        p.set("saveStationRotationX", "north");
        p.set("currentVehicleName", "Rocket");
        for (const auto& [name, value] : keys) p.set(name, value);
        arrive();
        EXPECT_EQ(place("player"), (vector3{1, 0, 1}));  // where the scene has it
        EXPECT_FALSE(p.has("loadingGame"));
        world().clear(true);
    }
}

TEST_F(handOff, keepsItsKeysOnlyForWhoMayReadThem) {
    const struct {
        const char* settings;
        int loading;
        bool kept;
    } cases[] = {{"", 0, true}, {R"(, "loadEnabled": false)", 1, false}, {R"(, "mainPlayerSceneObject": null)", 1, false}};

    for (const auto& c : cases) {
        gamePreferences().set("loadingGame", c.loading);
        gamePreferences().set("chapterInfo", "two");
        std::string settings = c.settings;
        const auto manager = world().create("manager")->add<gameManager>();
        manager->loadEnabled = settings.find("loadEnabled") == settings.npos;
        if (settings.find("mainPlayer") == settings.npos) manager->mainPlayerSceneObject = world().create("player");
        frames(1);
        EXPECT_EQ(gamePreferences().has("loadingGame"), c.kept) << c.settings;
        EXPECT_EQ(manager->chapterInfo, c.kept ? "two" : "");
        world().clear(true);
    }
}

TEST_F(handOff, decidesWhichSlotIsLoaded) {
    const auto manager = world().create("manager")->add<gameManager>();
    manager->saveNumberToLoad = 3;
    EXPECT_EQ(manager->getLastSaveNumber(), 3);
    gamePreferences().set("saveNumber", -1);  // a key wins, whatever it says
    EXPECT_EQ(manager->getLastSaveNumber(), -1);
    EXPECT_EQ(manager->getDataName(), "Save State 3-01");
    EXPECT_EQ(manager->getDataPath(), persistentFolder() + "/Save/");
    EXPECT_TRUE(std::filesystem::is_directory(manager->getDataPath()));
}

/// The manager may stand before the players in the scene's file.
static const char* managerFirst =
        R"([ { "template": "input/actions" }, { "name": "game", "gameManager": { "loadEnabled": true, "charactersManager": "../players", "mainPlayerSceneObject": "../players/player/body",
                                                                          "mainPlayerCameraSceneObject": "../players/player/rig", "currentPlayerCamera": "../players/player/rig" } },
    { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "player" }, "children": [
        { "name": "player", "template": "character", "children": [ { "name": "body", "saveGameSystem": { "saveInfoList": [ { "Name": "Stats", "showDebugInfo": true } ] }, "playerComponentsManager": { "mainSaveGameSystem": "." } } ] } ] } ])";

TEST_F(handOff, reachesPlayersWhoComeAfterTheManager) {
    build(managerFirst);
    EXPECT_TRUE(std::any_of(logged().begin(), logged().end(), [](const logLine& l) { return l.text == "initializing values on Stats"; }));
}

TEST_F(handOff, keepsTheViewOfACameraThatComesAfterTheManager) {
    preferences& p = gamePreferences();
    p.set("loadingGame", 1);
    p.set("usePlayerCameraOrientation", 1);
    p.set("playerCameraPivotRotationX", 340.f);
    build(managerFirst);
    frames(3, 1 / 60.f);
    EXPECT_NEAR(world().first<playerCamera>()->pivotCameraTransform->localEulerAngles().x, 340, 0.1f);
}

using gameClocks = testScene;

TEST_F(gameClocks, countALongEveningRightAtAnyFrameRate) {
    const auto manager = world().create("game")->add<gameManager>();
    for (float fps : {60.f, 144.f}) {
        manager->playTime = 20'000;  // five and a half hours without a save
        frames(toInt(60 * fps), 1 / fps);
        EXPECT_NEAR(manager->playTime, 20'060, 0.1f) << fps;
    }
}

TEST_F(gameClocks, followTheScreenAgainAfterASceneWithALimit) {
    ASSERT_TRUE(openWindow("test", true));
    for (bool limited : {true, false}) {
        build(limited ? R"({ "name": "game", "gameManager": { "limitFps": true } })" : R"({ "name": "game", "gameManager": {} })");
        EXPECT_EQ(SDL_GL_GetSwapInterval(), limited ? 0 : 1);
        world().clear(true);
    }  // the window stays: a driver that is unloaded leaves memory behind
}

using gameForTwo = testScene;

TEST_F(gameForTwo, goesOnWithBothTogether) {
    preferences& p = gamePreferences();
    p.set("loadingGame", 1);
    p.set("saveStationPositionX", 12.f);
    p.set("saveStationPositionZ", -25.f);
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(0.5f);
    const auto& players = world().first<playerCharactersManager>()->playerList;
    EXPECT_LT(distance(players[0]->playerControllerSceneObject->transform.position(),
                      players[1]->playerControllerSceneObject->transform.position()),
            4);
    p.removeAll();
}
