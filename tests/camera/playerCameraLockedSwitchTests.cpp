#include "character/locomotion/playerController.h"
#include "tests/camera/fixedViewTest.h"
#include "tests/support/witness.h"

class inAndOutTest : public fixedViewTest {};

/// One that follows without lagging is with the player in its first picture, wherever the level has it.
TEST_F(inAndOutTest, aCutToAViewThatFollowsBeginsAtThePlayer) {
    makePlayer();
    const axis view = makeView({20, 0, 0}, {0, 4, -6});
    view->followPlayerPosition = true;
    lock(view);
    for (int i = 0; i < 3; ++i) {
        EXPECT_LT(distance(eye().position(), {0, 4, -6}), 0.05f) << i;
        frames(1);
    }
}

/// The zoom of a view ends with it: on the way out the keys are those of the free camera.
TEST_F(inAndOutTest, theWayOutHasTheFreeZoom) {
    makePlayer();
    const axis view = makeView({}, {0, 4, -6}), out = makeView({}, {});
    out->smoothCameraTransition = out->canUseZoom = true;
    out->cameraTransitionSpeed = 1;
    out->zoomValue = 5;
    lock(view);
    play(0.2f);
    leave(out);
    play(0.2f);
    hands.press(keyCode::Mouse1);
    play(2);
    EXPECT_EQ(rig->mainCamera->fieldOfView, rig->currentState->minFovValue);
}

/// A fall, say, that goes on behind the zone.
TEST_F(inAndOutTest, aStateThatIsHeldGoesOnBehindTheView) {
    makePlayer();
    const axis view = makeView({}, {0, 3, -8}, 10);
    rig->hold("Move Away", rig->playerControllerManager);
    lock(view);
    play(0.2f);
    EXPECT_EQ(rig->getCurrentStateName(), "Locked Camera");
    leave(view);
    play(0.2f);
    EXPECT_EQ(rig->getCurrentStateName(), "Move Away");
    rig->letGo(rig->playerControllerManager);
    EXPECT_EQ(rig->getCurrentStateName(), "Third Person");
}

/// He crouched on his way in, and stands up there.
TEST_F(inAndOutTest, whoHoldsAStateAsTheViewEndsLeavesNoneFromBefore) {
    makePlayer();
    const axis view = makeView({}, {0, 3, -8}, 10);
    rig->crouch(true);
    lock(view);
    rig->crouch(false);
    rig->hold("Move Away", rig->playerControllerManager);
    leave(view);
    EXPECT_EQ(rig->getCurrentStateName(), "Move Away");
    rig->letGo(rig->playerControllerManager);
    EXPECT_EQ(rig->getCurrentStateName(), "Third Person");
}

/// The ground has turned under one view; the next one stands where the level has it.
TEST_F(inAndOutTest, anotherGroundMovesOnlyTheViewInUse) {
    makePlayer();
    const axis first = makeView({}, {0, 3, -8}, 10), second = makeView({}, {9, 4, 0}, 20, 270);
    first->cameraTransitionSpeed = 1;
    lock(first);
    rig->setLockedCameraAxisPositionOnGravityChange({0, 8, 0});
    play(0.3f);
    EXPECT_FALSE(isAt(first));
    lock(second);
    play(1.5f);
    EXPECT_TRUE(isAt(second));
}

TEST_F(inAndOutTest, eachViewTellsWhenItComesAndGoes) {
    makePlayer();
    const ref<witness> told = build(R"({ "name": "told", "witness": {} })")->get<witness>();
    const auto named = [&](const std::string& name) {
        const axis view = makeView({}, {0, 4, -6});
        view->useSignal = view->useSignalOnEnter = view->useSignalOnExit = true;
        view->signalOnEnter.bindWithArgument(told, "hear", "+" + name);
        view->signalOnExit.bindWithArgument(told, "hear", "-" + name);
        return view;
    };
    const axis a = named("a"), b = named("b"), out = named("out");
    for (const axis& view : {a, a, b}) lock(view);
    for (int i = 0; i < 2; ++i) leave(out);
    lock(a);
    EXPECT_EQ(told->heard, "+a -a +b +out -b +a");
}

/// Nothing of the player's stays behind on a lift that he has left by way of the free view.
TEST_F(inAndOutTest, theFixedRigLeavesTheLiftWithItsView) {
    makePlayer(R"({ "name": "lift" }, )");
    const axis view = makeView({}, {0, 3, -8});
    view->followPlayerPosition = true;
    rig->setPlayerAndCameraParent(&world().findByName("lift")->transform);
    lock(view);
    EXPECT_NE(rig->lockedCameraPivot->parent(), rig->lockedCameraElementsParent);
    leave(makeView({}, {}));
    EXPECT_EQ(rig->lockedCameraPivot->parent(), rig->lockedCameraElementsParent);
}
