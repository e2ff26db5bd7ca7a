#include "camera/overrideCameraController.h"
#include "camera/playerCamera.h"
#include "core/overrideElementControlSystem.h"
#include "input/overrideInputManager.h"
#include "platform/graphics/camera.h"
#include "tests/character/playedCourse.h"
using enum keyCode;

/// A player and a ball that he may steer: how he sees it, and where it leaves him.
class remoteControlView : public playedCourse {
protected:
    void begin() {
        beginOnPlain();
        ball = build(R"({ "template": "steered/sphere", "localPosition": [-30, 100.5, 0] })");
        view = ball->get<overrideInputManager>()->getOverrideCameraControllerManager();
        control = body().object().get<overrideElementControlSystem>();
    }

    void steer() {
        ASSERT_TRUE(control->overrideElementControl(ball));
        play(6);
        ASSERT_TRUE(control->usingOverride);
    }

    ref<sceneObject> ball;
    ref<overrideCameraController> view;
    ref<overrideElementControlSystem> control;
};

TEST_F(remoteControlView, isNotTakenByALamp) {
    begin();
    build(R"({ "name": "lamp" })")->transform.setParent(view->getCameraTransform());
    steer();
}

TEST_F(remoteControlView, isWideAgainForWhoHadZoomedIn) {
    begin();
    const float usual = rig().mainCamera->fieldOfView;
    hands.press(Mouse1);
    play(0.5f);
    ASSERT_LT(rig().mainCamera->fieldOfView, usual - 20);
    steer();
    EXPECT_EQ(rig().mainCamera->fieldOfView, usual);
}

TEST_F(remoteControlView, turnsAsFastInSlowMotion) {
    float turned[2];
    for (const bool slow : {false, true}) {
        begin();
        steer();
        const rotation before = view->object().transform.rotation();
        slowDown(slow ? 0.2f : 1);
        hands.moveMouse({100, 0});
        play(0.1f);
        turned[slow] = angleBetween(before, view->object().transform.rotation());
        slowDown(1);
    }
    EXPECT_NEAR(turned[1], turned[0], 1);
}

TEST_F(remoteControlView, endsWithAPushWhereverHeComesBack) {
    for (const bool smooth : {true, false}) {
        begin();
        view->reapearInCertainPosition = true;
        view->positionToReapear = &build(R"({ "localPosition": [0, 100, 0] })")->transform;
        control->useSmoothTransition = smooth;
        control->reapearCloseToControllerObject = control->addForceOnReapear = true;
        control->forceOnReapear = 6;
        steer();
        control->stopOverride();
        play(0.4f);
        EXPECT_GT(gone().y, 0.8f) << smooth;
        expectStanding();
        EXPECT_GT(length(gone()), 1) << smooth;
    }
}

TEST_F(remoteControlView, leavesACameraOnItsWall) {
    begin();
    ball = build(
            R"({ "localPosition": [-30, 103, 0], "objectToOverrideSystem": {}, "overrideInputManager": { "overrideCameraControllerManager": "." },
        "overrideCameraController": { "cameraControllerEnabled": false, "cameraTransform": "lens" }, "children": [ { "name": "lens" } ] })");
    steer();
    control->stopOverride();
    play(6);
    EXPECT_NEAR(ball->transform.position().y, 103, 0.01f);
}
