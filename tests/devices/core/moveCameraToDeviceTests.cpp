#include "tests/camera/viewTest.h"
#include "character/ik/headTrack.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/applyDamage.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/moveCameraToDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/playerInputManager.h"
#include "platform/graphics/renderer.h"
#include "platform/scene/scene.h"
#include "ui/menuPause.h"
#include "ui/menus/pauseOrResumePlayerControllerAndCameraSystem.h"

/// A terminal before a player, in a room. Its viewpoint stands outside of it.
class terminalTest : public viewTest {
protected:
    void makeTerminal(const std::string& settings = "", const std::string& more = "") {
        makePlayer(R"({ "name": "room", "children": [ { "name": "viewpoint", "localPosition": [0, 1.5, 3], "localRotation": [0, 30, 0] },
          { "name": "terminal", "tag": "device", "localPosition": [0, 1, 4], "boxCollider": { "isTrigger": true, "size": [8, 2, 12] },
            "deviceStringAction": { "deviceAction": "Use", "showIcon": true }, "electronicDevice": { "useMoveCameraToDevice": true },
            "moveCameraToDevice": { )"
                + settings + R"("cameraPosition": "../viewpoint" } } ] }, )" + more);
        terminal = world().find("room/terminal")->get<moveCameraToDevice>();
        viewpoint = world().find("room/viewpoint");
        devices = body().object().get<usingDevicesSystem>();
        home = eye().parent();
    }

    bool isAtTerminal() const {
        return distance(eye().position(), viewpoint->transform.position()) < 0.02f
                && angleBetween(eye().rotation(), viewpoint->transform.rotation()) < 0.5f;
    }

    bool isCameraHome() const {
        return eye().parent() == home && length(eye().localPosition()) < 0.1f && angleBetween(eye().localRotation(), {}) < 3;
    }

    /// All that the terminal takes from its player.
    std::string missing() const {
        const playerController& c = *rig->playerControllerManager;
        std::string all;
        const auto check = [&](bool isThere, const char* what) {
            if (!isThere) all += what;
        };
        check(c.canPlayerMove(), "legs ");
        check(!c.isUsingDevice(), "freedom ");
        check(rig->cameraCanBeUsedActive(), "view ");
        check(devices->useDeviceButtonEnabled && !c.isHeld(playerController::held::useKey), "use key ");
        check(!c.isHeld(playerController::held::headBob), "steps ");
        check(c.getGravityCenter()->object().isActiveInScene(), "body ");
        check(currentCursorMode() == cursorMode::locked, "captured cursor ");
        check(world().find("player/hud/info/bars")->isActiveInScene(), "bars ");
        return all;
    }

    ref<moveCameraToDevice> terminal;
    ref<sceneObject> viewpoint;
    ref<usingDevicesSystem> devices;
    ref<transform> home;
};

TEST_F(terminalTest, takesThePlayerOutOfPlayAndReturnsAll) {
    atAllRates([&] {
        makeTerminal();
        EXPECT_EQ(missing(), "");
        EXPECT_TRUE(devices->currentDeviceInfo);  // the icon
        devices->useDevice();
        play(0.4f);
        EXPECT_TRUE(terminal->isCameraMoving() && !isAtTerminal());
        play(0.2f);
        EXPECT_TRUE(!terminal->isCameraMoving() && isAtTerminal());
        EXPECT_EQ(missing(), "legs freedom view steps body captured cursor bars ");
        EXPECT_FALSE(devices->currentDeviceInfo);
        const vector3 stood = body().position();
        hands.press(keyCode::W);
        hands.moveMouse({200, 0});
        play(0.5f);
        EXPECT_LT(distance(body().position(), stood), 0.01f);
        EXPECT_TRUE(isAtTerminal());
        hands.release(keyCode::W);
        devices->useDevice();
        play(0.6f);
        EXPECT_TRUE(isCameraHome() && devices->currentDeviceInfo);
        EXPECT_EQ(missing(), "");
    });
}

TEST_F(terminalTest, allIsBackHoweverItEnds) {
    const struct {
        const char* what;
        std::function<void()> ends;
        bool atOnce;
        const char* missing = "";
    } cases[] = {
            {"he leaves", [&] { devices->useDevice(); }, false},
            {"he presses Escape", [&] { world().first<menuPause>()->inputPauseGame(); }, false},
            {"he dies", [&] { applyDamage::killCharacter(&body().object()); }, false, "legs view "},
            {"somebody strikes him",
                    [&] {
                        applyDamage::checkToDamageMVXCharacterExternally(1, &body().object(), &terminal->object());  // its gas, say
                        EXPECT_TRUE(terminal->deviceEnabled);
                        applyDamage::checkToDamageMVXCharacterExternally(1, &body().object(), build(R"({ "health": {} })"));
                    },
                    false},
            {"the game leads him for a while",
                    [&] {
                        body().object().broadcast("setUsedByAIState", true);
                        play(0.1f);
                        body().object().broadcast("setUsedByAIState", false);
                    },
                    false},
            {"another character takes his place",
                    [&] {
                        const auto player = body().object().parent();
                        player->setActive(false);
                        EXPECT_FALSE(rig->mainCamera->object().isActiveInScene());
                        player->setActive(true);
                    },
                    true},
            {"it is destroyed", [&] { world().destroyNow(&terminal->object()); }, true},
            {"it is switched off", [&] { terminal->object().setActive(false); }, true},
            {"its room is switched off", [&] { world().find("room")->setActive(false); }, true},
            {"its room is destroyed", [&] { world().destroyNow(world().find("room")); }, true},
            {"its viewpoint is destroyed, and he leaves",
                    [&] {
                        world().destroyNow(viewpoint);
                        play(0.1f);
                        devices->useDevice();
                    },
                    false},
            {"after a pause",
                    [&] {
                        const auto menus = world().first<menuPause>();
                        menus->pauseGame();
                        play(0.1f);
                        menus->pauseGame();
                        play(0.1f);
                        EXPECT_TRUE(eye().parent() == ref<transform>(&viewpoint->transform) && currentCursorMode() == cursorMode::free);
                        devices->useDevice();
                    },
                    false},
    };

    for (const float used : {0.2f, 0.8f})  // on the way there, and there
        for (const auto& c : cases) {
            SCOPED_TRACE(c.what);
            makeTerminal();
            devices->useDevice();
            terminal->setCurrentPlayerUseDeviceButtonEnabledState(false);  // its screen has a button for it
            play(used);
            c.ends();
            if (c.atOnce) EXPECT_TRUE(isCameraHome());
            play(0.7f);
            EXPECT_TRUE(isCameraHome());
            EXPECT_EQ(missing(), c.missing);
            world().clear(true);
        }
}

TEST_F(terminalTest, theCameraGoesWithItsPlayer) {
    makeTerminal();
    devices->useDevice();
    play(0.7f);
    world().destroyNow(body().object().parent());
    EXPECT_TRUE(world().all<camera>().empty());
    play(0.1f);
    EXPECT_FALSE(terminal->deviceEnabled);
}

TEST_F(terminalTest, theNextOneMayUseItWhileTheFirstOnesCameraFliesHome) {
    makeTerminal("",
            R"({ "name": "guest", "template": "character", "localPosition": [1.5, 0, 0], "children": [ { "name": "body", "playerController": { "playerID": 2 } } ] }, )");
    const auto other = world().find(rig->object().parent()->name == "guest" ? "player/body" : "guest/body")->get<usingDevicesSystem>();
    const auto otherEye = ref<transform>(&other->mainCamera->object().transform), otherHome = otherEye->parent();
    devices->useDevice();
    play(0.7f);
    other->useDevice();
    play(0.1f);
    EXPECT_TRUE(isAtTerminal() && otherEye->parent() == otherHome);
    devices->useDevice();
    play(0.1f);
    terminal->setCurrentPlayer(&other->object());  // he comes nearer
    play(0.1f);
    other->useDevice();
    play(0.7f);
    EXPECT_TRUE(isCameraHome());
    EXPECT_LT(distance(otherEye->position(), viewpoint->transform.position()), 0.01f);
    other->useDevice();
    play(0.7f);
    EXPECT_TRUE(otherEye->parent() == otherHome && length(otherEye->localPosition()) < 0.1f);
    EXPECT_EQ(missing(), "");
}

TEST_F(terminalTest, theSecondMoverOnlyMovesTheCamera) {
    for (const bool secondEndsFirst : {true, false}) {
        makeTerminal("", R"({ "name": "panel", "localPosition": [3, 1, 3], "moveCameraToDevice": { "cameraPosition": "." } }, )");
        const auto panel = world().find("panel")->get<moveCameraToDevice>();
        panel->hasSecondMoveCameraToDevice();
        panel->setCurrentPlayer(&body().object());
        panel->moveCamera(true);
        EXPECT_EQ(missing(), "");
        panel->moveCamera(false);
        play(0.7f);
        EXPECT_TRUE(isCameraHome());

        devices->useDevice();
        play(0.3f);
        panel->moveCamera(true);
        play(0.7f);
        EXPECT_LT(distance(eye().position(), {3, 1, 3}), 0.01f);
        if (secondEndsFirst) {
            panel->moveCamera(false);
            play(0.7f);
            EXPECT_TRUE(isAtTerminal());
        }
        devices->useDevice();
        play(0.7f);
        panel->moveCamera(false);  // a second after the hack, say
        play(0.7f);
        EXPECT_TRUE(isCameraHome());
        EXPECT_EQ(missing(), "");
        world().clear(true);
    }
}

TEST_F(terminalTest, theSecondMoversCameraGoesWithItsPlayerToo) {
    makeTerminal();
    terminal->hasSecondMoveCameraToDevice();
    terminal->setCurrentPlayer(&body().object());
    terminal->moveCamera(true);
    play(0.7f);
    terminal->moveCamera(false);
    play(0.7f);
    EXPECT_TRUE(isCameraHome());
    world().destroyNow(body().object().parent());
    EXPECT_TRUE(world().all<camera>().empty());
}

TEST_F(terminalTest, aFilmKeepsThePictureWhoeverEndsFirst) {
    for (const bool filmEndsFirst : {true, false}) {
        SCOPED_TRACE(filmEndsFirst);
        makeTerminal("", R"({ "name": "film", "pauseOrResumePlayerControllerAndCameraSystem": { "cameraIsMoved": true } }, )");
        const auto film = world().find("film")->get<pauseOrResumePlayerControllerAndCameraSystem>();
        devices->useDevice();
        play(0.7f);
        film->getCurrentPlayer(&body().object());
        film->pauseOrPlayPlayerComponents(true);
        eye().setPose({0, 9, 0}, {});
        play(0.1f);
        if (filmEndsFirst) {
            film->pauseOrPlayPlayerComponents(false);
            EXPECT_TRUE(isAtTerminal());
        }
        world().destroyNow(&terminal->object());
        play(0.7f);
        if (!filmEndsFirst) {
            EXPECT_LT(distance(eye().position(), {0, 9, 0}), 0.01f);
            film->pauseOrPlayPlayerComponents(false);
            play(0.1f);
        }
        EXPECT_TRUE(isCameraHome());
        EXPECT_EQ(missing(), "");
        world().clear(true);
    }
}

TEST_F(terminalTest, theHeadsTargetComesHomeHoweverItsWayEnds) {
    makeTerminal();
    const auto head = body().object().get<headTrack>();
    transform& target = world().create("target", &body().object())->transform;
    target.setLocalPosition({0, 1, 1});
    head->useHeadTrackTarget = true;
    head->headTrackTargeTransform = &target;
    head->headTrackTargetParent = &body();
    head->originalHeadTrackTargetTransformPosition = {0, 1, 1};
    devices->useDevice();
    play(0.7f);
    EXPECT_LT(distance(target.position(), viewpoint->transform.position()), 0.01f);
    devices->useDevice();
    play(0.2f);
    terminal->object().setActive(false);
    EXPECT_TRUE(isCameraHome());
    EXPECT_LT(distance(target.localPosition(), {0, 1, 1}), 0.01f);
}

TEST_F(terminalTest, aMoverElsewhereEndsWithItsAdapter) {
    for (const bool isDestroyed : {false, true}) {
        makeTerminal("", R"({ "name": "panel", "localPosition": [3, 1, 3], "moveCameraToDevice": { "cameraPosition": "." } }, )");
        terminal->object().get<electronicDevice>()->cameraMovementManager = world().find("panel")->get<moveCameraToDevice>();
        devices->useDevice();
        play(0.7f);
        EXPECT_LT(distance(eye().position(), {3, 1, 3}), 0.01f);
        if (isDestroyed) world().destroyNow(&terminal->object());
        else terminal->object().setActive(false);
        play(0.7f);
        EXPECT_TRUE(isCameraHome());
        EXPECT_EQ(missing(), "");
        world().clear(true);
    }
}

TEST_F(terminalTest, touchControlsComeBackOnlyToWhoStillWantsThem) {
    for (const bool stillWanted : {true, false}) {
        makeTerminal(R"("disableTouchControls": true, )");
        const auto menus = world().first<menuPause>();
        const auto panel = menus->playerInput->touchPanel;
        const auto want = [&](bool state) {
            menus->useTouchControls = state;
            menus->enableOrDisableTouchControlsExternally(state);
        };
        want(true);
        EXPECT_TRUE(panel->isActive());
        devices->useDevice();
        play(0.1f);
        EXPECT_FALSE(panel->isActive());
        if (!stillWanted) want(false);
        devices->useDevice();
        play(0.7f);
        EXPECT_EQ(panel->isActive(), stillWanted);
        world().clear(true);
    }
}

TEST_F(terminalTest, whoLeavesLooksWhereItSays) {
    makeTerminal(R"("setPlayerCameraRotationOnExit": true, )");
    const auto room = world().find("room");
    transform& ahead = world().create("ahead", room)->transform;
    transform& down = world().create("down", room)->transform;
    ahead.setLocalRotation(rotation::fromEuler({0, 90, 0}));
    down.setLocalRotation(rotation::fromEuler({340, 0, 0}));
    terminal->playerCameraTransformThirdPerson = &ahead;
    terminal->playerPivotTransformThirdPerson = &down;
    devices->useDevice();
    play(0.7f);
    devices->useDevice();
    play(1);
    EXPECT_NEAR(heading(), 90, 2);
    EXPECT_NEAR(rig->lookAngle.y, -20, 1);
}

TEST_F(terminalTest, theCameraTakesItsTime) {
    const struct {
        const char* settings;
        std::function<float(float)> time;
    } cases[] = {
            {R"("fixedLerpMovementSpeed": 4, )", [](float) { return 0.25f; }},
            {R"("useFixedLerpMovement": false, "cameraMovementSpeedThirdPerson": 4, )", [](float way) { return way / 4; }},
            {R"("smoothCameraMovement": false, )", [](float) { return 0.f; }},
    };

    for (const auto& c : cases)
        atAllRates([&] {
            SCOPED_TRACE(c.settings);
            makeTerminal(c.settings);
            const float time = c.time(distance(eye().position(), viewpoint->transform.position()));
            devices->useDevice();
            if (time > 0) {
                play(time * 0.8f);
                EXPECT_TRUE(terminal->isCameraMoving());
                play(time * 0.2f + 0.07f);
            }
            EXPECT_TRUE(isAtTerminal() && !terminal->isCameraMoving());
        });
}

TEST_F(terminalTest, setsThePlayerBeforeItsScreenByHisOwnUp) {
    for (const float roll : {0.f, 180.f}) {
        makeTerminal(R"("alignPlayerWithCameraPositionOnStartUseDevice": true, "alignPlayerWithCameraRotationOnStartUseDevice": true, )");
        body().setRotation(rotation::fromEuler({0, 0, roll}));
        const float height = body().position().y;
        devices->useDevice();
        EXPECT_LT(distance(body().position(), {0, height, 3}), 0.01f);
        EXPECT_LT(angleBetween(body().forward(), viewpoint->transform.forward()), 0.1f);
        EXPECT_LT(angleBetween(body().up(), rotation::fromEuler({0, 0, roll}) * vector3::up), 0.1f);
        EXPECT_LT(distance(rig->playerCameraTransform->position(), body().position()), 0.01f);
        world().clear(true);
    }
}

TEST_F(terminalTest, aStepOnLandingDoesNotShakeItsScreen) {
    makeTerminal();
    rig->changeCameraToThirdOrFirstView(true);
    play(0.5f);
    body().move({0, 1, 0});
    play(0.2f);
    devices->useDevice();
    play(0.6f);
    for (int i = 0; i < 20; ++i) {
        EXPECT_TRUE(isAtTerminal());
        play(0.04f);
    }
    devices->useDevice();
    play(0.7f);
    EXPECT_TRUE(isCameraHome());
    EXPECT_EQ(missing(), "");
}

TEST_F(terminalTest, itsButtonsArePressedWithTheCursor) {
    makePlayer(R"({ "name": "terminal", "template": "playground/doors/terminal", "localPosition": [0, 0, 1.4] }, )");
    const auto flag = world().find("terminal/mast/flag")->get<renderer>();
    const auto click = [&](const char* button) {
        const vector3 place =
                rig->mainCamera->worldToScreen(world().find("terminal/top/screen")->transform.find(button)->pointToWorld({0, 20, 0}));
        hands.placeMouse({place.x, place.y});
        play(0.1f);
        hands.tap(keyCode::Mouse0);
        play(0.1f);
    };
    hands.tap(keyCode::E);
    play(0.7f);
    const auto before = flag->color();
    click("blue");
    EXPECT_NE(flag->color(), before);
    EXPECT_TRUE(rig->playerControllerManager->isUsingDevice());
    click("leave");
    play(0.7f);
    EXPECT_FALSE(rig->playerControllerManager->isUsingDevice());
    EXPECT_EQ(currentCursorMode(), cursorMode::locked);
}
