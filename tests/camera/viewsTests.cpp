#include "tests/camera/viewTest.h"

class viewsTest : public viewTest {};

TEST_F(viewsTest, narrowsTheViewAndSlowsTheHand) {
    makePlayer();
    const float wide = rig->mainCamera->fieldOfView, speed = rig->thirdPersonHorizontalRotationSpeed;
    hands.tap(keyCode::Mouse1);
    play(0.1f);
    EXPECT_LT(rig->mainCamera->fieldOfView, wide);
    EXPECT_TRUE(rig->isFOVChanging());
    play(1);
    EXPECT_EQ(rig->mainCamera->fieldOfView, rig->currentState->minFovValue);
    EXPECT_EQ(rig->thirdPersonHorizontalRotationSpeed, 2.5f);
    hands.tap(keyCode::Mouse1);
    play(1);
    EXPECT_EQ(rig->mainCamera->fieldOfView, wide);
    EXPECT_EQ(rig->thirdPersonHorizontalRotationSpeed, speed);
    EXPECT_FALSE(rig->isFOVChanging());
}

/// The wheel leads from far behind into the character's head, and out again.
TEST_F(viewsTest, theWheelChoosesTheDistance) {
    makePlayer();
    const float usual = rig->lerpState->camPositionOffset.z;
    for (int i = 0; i < 8; ++i) {
        hands.turnWheel(-1);
        play(0.04f);
    }
    EXPECT_NEAR(rig->lerpState->camPositionOffset.z, usual - 1, 0.001f);
    hands.turnWheel(1);
    play(0.04f);
    EXPECT_NEAR(rig->lerpState->camPositionOffset.z, usual, 0.001f);
    for (int i = 0; i < 20; ++i) {
        hands.turnWheel(1);
        play(0.04f);
    }
    play(1.5f);
    EXPECT_TRUE(rig->firstPersonActive && rig->isCameraPlacedInFirstPerson());
    hands.turnWheel(-1);
    play(1.5f);
    EXPECT_FALSE(rig->firstPersonActive);
    EXPECT_TRUE(isInPicture(head()));
}

/// Around a corner: the view rolls and moves to that side, less where a wall is, and comes back.
TEST_F(viewsTest, leansToEitherSide) {
    makePlayer();
    for (const bool right : {true, false}) {
        const vector3 before = rig->pivotCameraTransform->position();
        hands.press(right ? keyCode::X : keyCode::Z);
        play(1.5f);
        const float aside = dot(rig->pivotCameraTransform->position() - before, rig->object().transform.right());
        EXPECT_GT(right ? aside : -aside, 0.15f);
        EXPECT_NEAR(std::fabs(roll()), rig->currentState->maxLeanAngle, 1);
        hands.release(right ? keyCode::X : keyCode::Z);
        play(2);
        EXPECT_NEAR(roll(), 0, 0.1f);
        EXPECT_EQ(rig->pivotCameraTransform->parent(), &rig->object().transform);
    }
}

/// Up to the limits of each state, whatever the hand does.
TEST_F(viewsTest, thePitchKeepsItsLimits) {
    makePlayer();
    for (const float way : {-1.f, 1.f}) {
        for (int i = 0; i < 30; ++i) {
            hands.moveMouse({0, 80 * way});
            play(0.02f);
        }
        EXPECT_NEAR(rig->lookAngle.y, way > 0 ? rig->currentState->yLimits.x : rig->currentState->yLimits.y, 0.01f);
        EXPECT_TRUE(isClearOfWalls());
    }
}
