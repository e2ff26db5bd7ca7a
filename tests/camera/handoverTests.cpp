#include "platform/audio/soundListener.h"
#include "tests/camera/viewTest.h"

class handoverTest : public viewTest {};

TEST_F(handoverTest, aLookBehindTurnsHalfRound) {
    makePlayer();
    const float before = heading();
    hands.tap(keyCode::Mouse2);
    play(0.1f);
    hands.moveMouse({200, 0});                 // is not heard until it has turned
    play(1.5f);
    EXPECT_NEAR(std::fabs(deltaAngle(before, heading())), 180, 1.5f);
    hands.moveMouse({50, 0});
    const float behind = heading();
    play(0.1f);
    EXPECT_GT(std::fabs(deltaAngle(behind, heading())), 2);
}

TEST_F(handoverTest, aKeyTurnsItBackBehindTheCharacter) {
    makePlayer();
    hands.moveMouse({400, 100});
    play(0.5f);
    EXPECT_GT(std::fabs(heading()), 30);
    hands.tap(keyCode::T);
    play(1);
    EXPECT_NEAR(heading(), 0, 1.5f);
    EXPECT_NEAR(rig->lookAngle.y, rig->currentState->pivotRotationOffset, 1.5f);
}

/// The view glides over from where the other character's camera was, and arrives.
TEST_F(handoverTest, theViewGlidesFromOneCharacterToAnother) {
    makePlayer(R"({ "name": "other", "playerController": {} }, )");
    rig->useSmoothCameraTransitionBetweenCharacters = true;
    rig->smoothCameraTransitionBetweenCharactersSpeed = 20;
    rig->enableAICamera();
    play(0.2f);
    EXPECT_FALSE(rig->mainCamera->isEnabled() || eye().object().get<soundListener>()->isEnabled());

    const vector3 from{10, 3, -4};
    rig->setPreviousCharacterControl(world().find("other"), from, rotation::fromEuler(0, 90, 0), false);
    rig->disableAICamera();
    EXPECT_TRUE(rig->mainCamera->isEnabled());
    vector3 last = from;
    for (int i = 0; i < 90; ++i) {
        play(1 / 60.f, 60);
        EXPECT_LT(distance(eye().position(), last), 2);
        last = eye().position();
    }
    EXPECT_EQ(eye().localPosition(), vector3::zero);
    EXPECT_TRUE(isInPicture(head()));
    EXPECT_TRUE(rig->cameraCanBeUsedActive());
}

/// The old camera's direction, but the character's own up.
TEST_F(handoverTest, theViewLooksWhereTheOtherOneLooked) {
    makePlayer(R"({ "name": "other", "playerController": { "playerCameraManager": "otherRig" }, "children": [
        { "name": "otherRig", "localRotation": [0, 70, 20], "playerCamera": { "pivotCameraTransform": "pivot", "mainCameraTransform": "pivot" }, "children": [
          { "name": "pivot" } ] } ] }, )");
    rig = world().find("player/rig")->get<playerCamera>();
    world().find("other/otherRig/pivot")->transform.setLocalEulerAngles({15, 0, 0});
    rig->setPreviousCharacterControl(world().find("other"), {}, {}, false);
    rig->adjustCameraToPreviousCharacter();
    play(0.2f);
    EXPECT_NEAR(heading(), 70, 1.5f);
    EXPECT_NEAR(roll(), 0, 0.1f);
    EXPECT_NEAR(rig->lookAngle.y, 15, 0.1f);
}

/// In a menu the view stands still, but goes on following.
TEST_F(handoverTest, aPausedCameraFollowsWithoutTurning) {
    makePlayer();
    rig->pauseOrPlayCamera(false);
    const float before = heading();
    hands.moveMouse({200, 0});
    hands.press(keyCode::W);
    play(1);
    EXPECT_EQ(heading(), before);
    EXPECT_TRUE(isInPicture(head()));
    EXPECT_GT(body().position().z, 2);
}

TEST_F(handoverTest, whoDiesIsLookedAtAndReturnedTo) {
    makePlayer();
    rig->death(true, true);
    play(2);
    EXPECT_NEAR(distance(rig->object().transform.position(), rig->hipsTransform->position()), 0.67f, 0.1f);
    rig->death(false, true);
    play(2);
    EXPECT_NEAR(distance(rig->object().transform.position(), body().position()), 0, 0.01f);
}
