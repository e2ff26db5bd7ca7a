#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/playerComponentsManager.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "ui/menuPause.h"
#include "ui/menus/openMenuSystem.h"
#include "ui/menus/pauseOrResumePlayerControllerAndCameraSystem.h"

/// A mission that takes a whole player out of play.
class pausedPlayer : public testScene {
protected:
    scriptedInput hands;
    ref<pauseOrResumePlayerControllerAndCameraSystem> mission;
    ref<playerController> body;
    ref<playerCamera> rig;
    ref<menuPause> menus;
    ref<witness> told;

    void begin(const std::string& settings) {
        loadScene(findOrListScene("playground"));
        seconds(0.3f);
        const auto object = build(
                R"({ "name": "mission", "witness": {}, "pauseOrResumePlayerControllerAndCameraSystem": { "useEventOnPause": true, "eventOnPause": [ { "call": "hear", "with": "paused" } ],
            "useEventOnResume": true, "eventOnResume": [ { "call": "hear", "with": "resumed" } ], "pauseEscapeMenu": true, "unlockCursor": true, )"
                + settings + " } }");
        mission = object->get<pauseOrResumePlayerControllerAndCameraSystem>();
        told = object->get<witness>();
        const auto player = world().find("players/Player 1/body");
        body = player->get<playerController>();
        const auto parts = player->get<playerComponentsManager>();
        rig = parts->getPlayerCamera(), menus = parts->getPauseManager();
    }

    bool plays() const {
        return body->canPlayerMove() && rig->cameraCanBeUsed && !body->isUsingDevice() && !menus->pauseGameInputPaused
                && !menus->usingDevice;
    }

    bool isTaken() const {
        return !body->canPlayerMove() && !rig->cameraCanBeUsed && body->isUsingDevice() && menus->pauseGameInputPaused
                && menus->usingDevice;
    }
};

TEST_F(pausedPlayer, comesBackWhenTheTimeIsOver) {
    atAllRates([&] {
        begin(R"("resumePlayerAfterDelay": true, "delayToResumePlayer": 1)");
        mission->pauseOrPlayPlayerComponents(true);
        mission->pauseOrPlayPlayerComponents(true);
        hands.press(keyCode::W);
        const vector3 from = body->object().transform.position();
        seconds(0.9f);
        EXPECT_TRUE(isTaken());
        EXPECT_LT(distance(from, body->object().transform.position()), 0.05f);
        hands.release(keyCode::W);
        seconds(0.2f);
        EXPECT_TRUE(plays());
        EXPECT_EQ(told->take(), "paused resumed");
        mission->pauseOrPlayPlayerComponents(true);
        mission->pauseOrPlayPlayerComponents(false);
        mission->pauseOrPlayPlayerComponents(true);
        hands.tap(keyCode::BackQuote), frames(4);  // the console takes and gives back its own share only
        hands.tap(keyCode::BackQuote), frames(4);
        seconds(0.4f);
        EXPECT_TRUE(isTaken() && body->getPlayerInput()->avoidInputActive);  // the first delay is over
        world().destroyNow(&mission->object());
        EXPECT_TRUE(plays());
    });
}

TEST_F(pausedPlayer, hasTheCameraBackAfterItsFlight) {
    for (const float speed : {0.f, 2.f})
        atAllRates([&] {
            begin(R"("cameraIsMoved": true, "setCameraDirectionAtEnd": true, "resetCameraPositionSpeed": )" + toText(speed));
            mission->cameraDirection = mission->pivotDirection =
                    &build(R"({ "name": "direction", "localRotation": [20, 90, 0] })")->transform;
            transform& eye = rig->getMainCamera()->object().transform;
            const auto parent = eye.parent();
            mission->pauseOrPlayPlayerComponents(true);
            EXPECT_FALSE(eye.parent());
            eye.setPose(eye.position() + vector3{0, 5, 0}, ::rotation::fromEuler(40, 90, 0));
            mission->resetCameraPosition();
            if (speed > 0) {
                seconds(0.3f);
                EXPECT_TRUE(isTaken());
                EXPECT_GT(length(eye.localPosition()), 0.5f);
                seconds(3.6f);
            } else frames(3);
            EXPECT_TRUE(plays());
            EXPECT_EQ(eye.parent(), parent);
            EXPECT_LT(angleBetween(rig->object().transform.up(), body->object().transform.up()), 0.1f) << "the view leans";
            EXPECT_LT(length(eye.localPosition()), 0.1f);
        });
}

TEST_F(pausedPlayer, looksWhereAFilmSaysAlsoFromTheCeiling) {
    begin(R"("cameraIsMoved": true, "setCameraDirectionAtEnd": true)");
    mission->cameraDirection = &build(R"({ "name": "direction", "localRotation": [20, 90, 0] })")->transform;
    mission->pivotDirection = &build(R"({ "name": "pitch" })")->transform;
    for (const vector3 up : {vector3::up, vector3::down, vector3::forward}) {
        body->object().get<gravitySystem>()->setNormal(up);
        mission->pauseOrPlayPlayerComponents(true), mission->resetCameraPosition();
        EXPECT_GT(rig->object().transform.forward().x, 0.9f) << up.y;
        mission->pauseOrPlayPlayerComponents(false);
    }
}

TEST_F(pausedPlayer, isSeenAndFreeWhoeverGivesItBackLast) {
    begin(R"("resumePlayerAfterDelay": true, "delayToResumePlayer": 0.5)");
    mission->pauseOrPlayPlayerComponents(true);
    hands.tap(keyCode::BackQuote), frames(4);
    seconds(0.6f);  // the time is over with the console open
    hands.tap(keyCode::BackQuote), frames(4);
    EXPECT_TRUE(plays());

    const auto figure = &body->getGravityCenter()->object();
    body->setUsingDeviceState(true);  // a device that leaves the body where it is
    mission->pauseOrPlayPlayerComponents(true);
    mission->pauseOrPlayPlayerComponents(false);
    EXPECT_TRUE(figure->isActive());
    body->hold(playerController::held::body, told);  // another one hides it
    mission->pauseOrPlayPlayerComponents(true);
    EXPECT_TRUE(figure->isActive());
    mission->pauseOrPlayPlayerComponents(false);
    EXPECT_FALSE(figure->isActive());
}

TEST_F(pausedPlayer, playsAgainWhenTheLastOfTwoLetsGo) {
    for (const bool firstLeavesFirst : {true, false}) {
        begin(R"("activatePlayerMeshModel": true)");
        const auto film = build(R"({ "name": "film", "pauseOrResumePlayerControllerAndCameraSystem": { "pauseEscapeMenu": false } })")
                                  ->get<pauseOrResumePlayerControllerAndCameraSystem>();
        mission->pauseOrPlayPlayerComponents(true);
        film->pauseOrPlayPlayerComponents(true);
        (firstLeavesFirst ? mission : film)->pauseOrPlayPlayerComponents(false);
        frames(2);
        EXPECT_TRUE(!body->canPlayerMove() && !rig->cameraCanBeUsed && body->isUsingDevice()) << firstLeavesFirst;
        EXPECT_EQ(menus->pauseGameInputPaused, !firstLeavesFirst) << "only the mission forbids a pause";
        EXPECT_EQ(menus->usingDevice, !firstLeavesFirst) << "only the mission needs the cursor";
        (firstLeavesFirst ? film : mission)->pauseOrPlayPlayerComponents(false);
        frames(2);
        EXPECT_TRUE(plays()) << firstLeavesFirst;
    }
}

TEST_F(pausedPlayer, isTheOneThatWasAssignedEvenBeforeTheStart) {
    loadScene(findOrListScene("playgroundForTwo"));
    frames(5);
    const auto first = world().find("players/Player 1/body"), second = world().find("players/Player 2/body");
    const auto early = build(R"({ "name": "mission", "pauseOrResumePlayerControllerAndCameraSystem": { "assignPlayerManually": true } })")
                               ->get<pauseOrResumePlayerControllerAndCameraSystem>();
    early->currentPlayer = second;
    early->pauseOrPlayPlayerComponents(true);
    EXPECT_FALSE(second->get<playerController>()->canPlayerMove());
    EXPECT_TRUE(first->get<playerController>()->canPlayerMove());

    second->get<playerController>()->destroyCharacterAtOnce();  // while it is held
    frames(2);
    early->getCurrentPlayer(first);
    early->pauseOrPlayPlayerComponents(true);
    EXPECT_FALSE(first->get<playerController>()->canPlayerMove());
}

TEST_F(pausedPlayer, isNeeded) {
    const auto alone = build(R"({ "name": "mission", "pauseOrResumePlayerControllerAndCameraSystem": {} })")
                               ->get<pauseOrResumePlayerControllerAndCameraSystem>();
    expectLog("no player controller has been assigned to the mission");
    alone->pauseOrPlayPlayerComponents(true);
    EXPECT_FALSE(alone->playerComponentsPaused);
}

/// A device in the scene that opens a menu of the player's.
class openedMenus : public pausedPlayer {
protected:
    ref<openMenuSystem> device;

    void place(const std::string& settings) {
        begin(R"("searchPlayerOnSceneIfNotAssigned": true)");
        device = build(R"({ "name": "device", "openMenuSystem": { "openMenuEnabled": true, )" + settings + " } }")->get<openMenuSystem>();
        device->setCurrentPlayer(&body->object());
    }

    bool blocked() const { return menus->pauseGameInputPaused && menus->changeBetweenIngameMenuPaused; }
};

TEST_F(openedMenus, areLeftByWhoOpenedThemOnly) {
    place(R"("menuToOpenName": "Options", "openPauseMenu": true, "openMenuDelay": 1, "closeMenuDelay": 0.5)");
    const auto page = world().find("players/Player 1/menus/pause/options");
    device->openMenu();
    EXPECT_TRUE(blocked());
    seconds(0.5f);
    device->closeMenu();  // before it was open
    seconds(2);
    EXPECT_FALSE(page->isActive());
    EXPECT_FALSE(blocked());
    device->openMenu();
    seconds(1.1f);
    device->openMenu();  // it is
    seconds(1.1f);
    EXPECT_TRUE(page->isActiveInScene());
    hands.tap(keyCode::Escape), frames(4);
    EXPECT_TRUE(page->isActiveInScene());
    const vector3 place = body->object().transform.position();
    hands.press(keyCode::W), seconds(0.5f), hands.release(keyCode::W);
    EXPECT_LT(distance(body->object().transform.position(), place), 0.1f) << "he walks where nobody sees him";
    device->object().setActive(false);
    EXPECT_FALSE(page->isActiveInScene());
    EXPECT_FALSE(blocked() || menus->openOrClosePlayerOpenMenuByNamePaused || menus->openOrClosePauseMenuExternallyPaused);
    seconds(0.2f);
    EXPECT_TRUE(plays());
}

/// Gamepads had it, and Esc did nothing.
TEST_F(openedMenus, areLeftByTheirOwnWayBack) {
    place(R"("menuToOpenName": "Options", "openPauseMenu": true)");
    menus->waysBack = {
            build(R"({ "name": "close", "canvas": {}, "uiButton": { "onClick": [ { "on": "scene:device", "call": "closeMenu" } ] } })")
                    ->get<uiButton>()};
    device->openMenu(), frames(3);
    EXPECT_TRUE(blocked());
    hands.tap(keyCode::Escape), frames(4);
    EXPECT_FALSE(blocked() || menus->gamePaused || world().find("players/Player 1/menus/pause/options")->isActive());
}

TEST_F(openedMenus, leaveTheKeysToWhoCannotHaveThemNow) {
    place(R"("menuToOpenName": "Inventory Manager")");
    body->setUsingDeviceState(true);  // by a line of a talk, say
    device->openMenu();
    frames(2);
    body->setUsingDeviceState(false);
    frames(5);
    EXPECT_TRUE(menus->isIngameMenuOpened("Inventory Manager") || !(blocked() || menus->openOrClosePlayerOpenMenuByNamePaused));
}

TEST_F(openedMenus, openForWhoComesAfterADestroyedPlayer) {
    loadScene(findOrListScene("playgroundForTwo"));
    frames(10);
    device = build(
            R"({ "name": "device", "openMenuSystem": { "openMenuEnabled": true, "menuToOpenName": "Options", "openPauseMenu": true } })")
                     ->get<openMenuSystem>();
    device->setCurrentPlayer(world().find("players/Player 1/body"));
    device->openMenu();
    world().destroyNow(world().find("players/Player 1"));
    device->setCurrentPlayer(world().find("players/Player 2/body"));
    EXPECT_FALSE(device->menuOpened);
    device->openMenu();
    EXPECT_TRUE(world().find("players/Player 2/menus/pause/options")->isActiveInScene());
}
