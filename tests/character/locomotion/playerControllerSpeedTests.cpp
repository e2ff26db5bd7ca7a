#include "tests/character/playedCourse.h"
#include "abilities/stats/staminaSystem.h"
#include "camera/playerCamera.h"
#include "core/MVX_Utils.h"
#include "platform/animation/animator.h"
#include "platform/graphics/camera.h"
#include "platform/time/clock.h"
using enum keyCode;

class speed : public playedCourse {
protected:
    void SetUp() override { beginOnPlain(); }
};

TEST_F(speed, seenFromTheSideIsTheSameAtAnyFrameRate) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        beginOnPlain(rate);
        const auto camera = world().create("fixed camera");
        rig().lockedMainCameraTransform = &camera->transform;
        rig().originalLockedCameraPivotPosition = body().position();
        rig().moveInXAxisOn2_5d = true;
        player().setLockedCameraState(true, false, false);
        player().set3dOr2_5dWorldType(false);
        hold({D}, 1);
        EXPECT_NEAR(gone().x, 3.2f, 0.2f) << rate;
        EXPECT_NEAR(gone().z, 0, 0.03f) << rate;
    }
}

TEST_F(speed, staysItsOwnInSlowMotion) {
    player().regularMovementOnBulletTime = true;
    for (const char* view : {"third person", "first person"}) {
        hands.press(W);
        play(1);
        gameTime().scale = 0.5f;
        play(0.5f);
        const vector3 before = gone();
        play(1);
        EXPECT_GT(length(gone() - before), 3.5f) << view;
        tap(Space);
        play(1);
        EXPECT_TRUE(player().playerOnGround) << view;  // after 0.8 seconds, as ever
        gameTime().scale = 1;
        hands.release(W);
        tap(V);
        play(1);
    }
}

TEST_F(speed, ofAKeyHeldEndsWithIt) {
    player().increaseWalkSpeedEnabled = player().holdButtonToKeepIncreasedWalkSpeed = true;
    player().increaseWalkSpeedValue = 0.5f;
    player().inputSetIncreaseMovementSpeedState(true);
    EXPECT_EQ(player().walkSpeed, 0.5f);
    player().changeScriptState(false);  // a menu opens, and meanwhile the key is let go
    player().inputSetIncreaseMovementSpeedState(false);
    EXPECT_EQ(player().walkSpeed, 1);
}

TEST_F(speed, ofAFallIsSlowedOnlyWhileTheKeyIsHeld) {
    const float pull = player().getGravityMultiplier();
    hands.press(Space);
    play(0.4f);
    EXPECT_LT(player().getGravityMultiplier(), pull);
    player().setCanMoveState(false);
    play(0.05f);
    hands.release(Space);
    play(0.1f);
    EXPECT_EQ(player().getGravityMultiplier(), pull);
}

TEST_F(speed, ofWhoMayWalkNoFurtherIsNone) {
    hands.press(W);
    play(1);
    player().setMoveInputPausedState(true);
    play(0.3f);
    const vector3 place = body().position();
    play(1);
    EXPECT_LT(distance(place, body().position()), 0.01f);
}

TEST_F(speed, ofARunEndsWithItsKeyThoughItCannotMove) {
    hands.press(W), hands.press(LeftShift);
    play(1);
    ASSERT_TRUE(player().running);
    player().setCanMoveState(false);
    hands.release(LeftShift);
    play(0.1f);
    player().setCanMoveState(true);
    play(0.1f);
    EXPECT_TRUE(player().isMoving);
    EXPECT_FALSE(player().running);
}

TEST_F(speed, ofASprintThatWasForbiddenLeavesTheCameraCalm) {
    const float view = rig().mainCamera->fieldOfView;
    hands.press(W), hands.press(LeftShift);
    play(1);
    ASSERT_TRUE(rig().settings.shakingCameraActive);
    player().inputToggleWalkAndRun();
    hands.release(W), hands.release(LeftShift);
    play(2);
    EXPECT_FALSE(player().running);
    EXPECT_FALSE(rig().settings.shakingCameraActive);
    EXPECT_NEAR(rig().mainCamera->fieldOfView, view, 0.1f);
}

TEST_F(speed, inSlowMotionIsTheSameWithoutRootMotion) {
    player().regularMovementOnBulletTime = true;
    MVX_Utils::activateTimeBulletXSeconds(0, 0.25f);
    for (const bool byAnimation : {true, false}) {
        player().setUseRootMotionActiveState(byAnimation);
        hands.press(W);
        play(3);
        const vector3 before = gone();
        play(1);
        EXPECT_NEAR(distance(before, gone()), 4.5f, 0.3f) << byAnimation;
    }
}

TEST_F(speed, isAsBeforeWhenASlownessIsStopped) {
    player().setNewAnimSpeedMultiplierDuringXTime(3);
    player().setReducedVelocity(0.3f);
    play(0.5f);
    player().stopSetNewAnimSpeedMultiplierDuringXTimeRoutine();
    hold({W}, 1);
    EXPECT_EQ(player().animator->speed, 1);
}

TEST_F(speed, rootMotionThatIsOffStaysOff) {
    player().disableRootMotionTemporalyOnLandThirdPerson = player().deactivateRootMotionOnStrafeActiveOnLockedView = true;
    player().setUseRootMotionActiveState(false);
    tap(Space);
    play(2);
    EXPECT_FALSE(player().useRootMotionActive) << "after a jump";
    player().setUseRootMotionActiveState(false);
    for (const bool strafes : {true, false}) {
        player().lookAlwaysInCameraDirection = strafes;
        play(0.2f);
    }
    EXPECT_FALSE(player().useRootMotionActive) << "after strafing";
}

TEST_F(speed, ofARunIsSeenWhateverCameBetween) {
    world().first<staminaSystem>()->setUseStaminaEnabledState(false);  // it is a long run
    hands.press(W), hands.press(LeftShift);
    play(1);
    const float wide = rig().mainCamera->fieldOfView;
    for (const keyCode key : {Space, C, V}) {  // off the ground, down and up, out of his eyes and back
        tap(key);
        play(0.5f);
        tap(key);
        play(1);
        ASSERT_TRUE(player().running);
        EXPECT_EQ(rig().mainCamera->fieldOfView, wide);
        EXPECT_TRUE(rig().settings.shakingCameraActive);
    }
    tap(G);
    play(2);
    hold({Mouse1}, 0.7f);
    play(1);
    ASSERT_TRUE(player().running);
    EXPECT_EQ(rig().mainCamera->fieldOfView, wide) << "after an aim";
}
