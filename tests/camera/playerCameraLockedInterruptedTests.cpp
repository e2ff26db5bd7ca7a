#include "camera/photoModeSystem.h"
#include "character/locomotion/playerController.h"
#include "tests/camera/fixedViewTest.h"
#include "ui/menuPause.h"

/// A photograph, or another character, while a fixed view is in use: it goes on as if nothing had been.
class photoOnViewTest : public fixedViewTest {
protected:
    void makePhotographer(std::string_view surroundings = "") {
        makePlayer(surroundings);
        mode = world().find("player/photos")->get<photoModeSystem>();
    }

    void sleep(auto meanwhile) {
        world().find("player")->setActive(false);
        play(0.1f);
        meanwhile();
        play(0.1f);
        world().find("player")->setActive(true);
        play(0.2f);
    }

    void photograph(auto meanwhile) {
        hands.tap(keyCode::P);
        play(0.1f);
        meanwhile();
        play(0.1f);
        hands.tap(keyCode::P);
        play(2);
    }

    ref<photoModeSystem> mode;
};

/// The same key leans in the free view and turns a fixed one.
TEST_F(photoOnViewTest, aKeyThatIsLetGoMeanwhileIsNoLongerHeld) {
    for (const bool fixed : {true, false})
        for (const bool sleeps : {true, false}) {
            makePhotographer();
            const axis view = makeView({}, {0, 3, -8}, 10);
            view->canRotateCameraHorizontally = true;
            view->horizontalCameraRotationSpeed = 30;
            if (fixed) lock(view);
            hands.press(keyCode::X);
            play(0.3f);
            const auto letGo = [&] { hands.release(keyCode::X); };
            sleeps ? sleep(letGo) : photograph(letGo);
            const float before = heading();
            play(1);
            EXPECT_NEAR(heading(), before, 1) << fixed << sleeps;
            EXPECT_NEAR(roll(), 0, 0.5f) << fixed << sleeps;
            world().clear(true);
        }
}

/// A quarter turn is one, and a view has gone where the ground wants it.
TEST_F(photoOnViewTest, whatIsOnItsWayWhenItsCharacterSleepsArrives) {
    makePlayer();
    const axis view = makeView({}, {0, 3, -8}, 10);
    view->useFixedRotationAmount = true;
    view->fixedRotationAmountToRight = view->fixedRotationAmountSpeed = 90;
    view->cameraTransitionSpeed = 1;
    lock(view);
    rig->setLockedCameraRotationActiveToRight(true);
    rig->setLockedCameraAxisPositionOnGravityChange({0, 8, 0});
    play(0.2f);
    sleep([] {});
    play(1.5f);
    EXPECT_NEAR(rig->lockedCameraPivot->eulerAngles().y, 90, 0.1f);
    EXPECT_NEAR(rig->lockedCameraAxis->localPosition().y, 8, 0.01f);
}

/// The hand has the photo camera then, and nothing else.
TEST_F(photoOnViewTest, aFixedViewIsTheSameAfterAPhotograph) {
    for (const auto moved :
            {&cameraAxis::useMouseInputToRotateCameraHorizontally, &cameraAxis::cameraCanRotate, &cameraAxis::canMoveCamera}) {
        makePhotographer();
        const axis view = makeView({}, {0, 3, -8}, 10);
        (*view).*moved = view->canRotateCameraHorizontally = true;
        view->horizontalCameraRotationSpeed = 60;
        view->moveCameraSpeed = 0.1f;
        lock(view);
        play(0.1f);
        photograph([&] { hands.moveMouse({40, 0}); });
        EXPECT_TRUE(isAt(view)) << heading() << ' ' << eye().position().x;
        world().clear(true);
    }
}

TEST_F(photoOnViewTest, noPhotographsBehindAMenu) {
    makePhotographer();
    for (const auto key : {keyCode::Escape, keyCode::P, keyCode::Escape}) {
        hands.tap(key);
        play(0.3f);
    }
    EXPECT_FALSE(mode->pauseManager->isPauseScreenShown());
    EXPECT_FALSE(mode->photoModeActive);
}

TEST_F(photoOnViewTest, whoWasFrozenBeforeAPhotographStaysSo) {
    makePhotographer();
    mode->freezeAllCharactersOnScene = true;
    rig->playerControllerManager->setAnimationStoppedState(true);
    photograph([] {});
    EXPECT_TRUE(rig->playerControllerManager->isAnimationStopped());
}
