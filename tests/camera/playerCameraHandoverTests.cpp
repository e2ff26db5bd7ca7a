#include "camera/headBob.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/audio/soundListener.h"
#include "tests/camera/viewTest.h"

class handoverTest : public viewTest {};

TEST_F(handoverTest, aLookBehindTurnsHalfRound) {
    atAllRates([&] {
        makePlayer();
        const float before = heading();
        hands.tap(keyCode::Delete);
        play(0.1f);
        hands.moveMouse({200, 0});  // is not heard until it has turned, nor is the key
        hands.tap(keyCode::Delete);
        play(1.5f);
        EXPECT_NEAR(std::fabs(deltaAngle(before, heading())), 180, 1.5f);
        hands.moveMouse({50, 0});
        const float behind = heading();
        play(0.1f);
        EXPECT_GT(std::fabs(deltaAngle(behind, heading())), 2);
    });
}

TEST_F(handoverTest, aLookBehindIsNotSlowedWhereTheCameraIsNot) {
    makePlayer();
    rig->regularMovementOnBulletTime = true;
    slowDown(0.1f);
    hands.tap(keyCode::Delete);
    play(0.5f, 60);
    EXPECT_NEAR(std::fabs(heading()), 180, 1.5f);
}

TEST_F(handoverTest, aKeyTurnsItBackBehindTheCharacter) {
    makePlayer();
    hands.moveMouse({400, 100});
    play(0.5f);
    EXPECT_GT(std::fabs(heading()), 30);
    hands.tap(keyCode::Home);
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

/// Players are put away while another one plays. Nothing is left half done.
TEST_F(handoverTest, aPlayerWhoWasPutAwayComesBackWithAWholeView) {
    atAllRates([&] {
        makePlayer(R"({ "name": "other", "playerController": {} }, )");
        rig->smoothCameraTransitionBetweenCharactersSpeed = 5;
        rig->setPreviousCharacterControl(world().find("other"), {10, 3, -4}, rotation::fromEuler(0, 90, 0), false);
        rig->adjustCameraToPreviousCharacterSmoothly();
        rig->headBobManager->setExternalShakeStateByName("Explosion", 1);
        rig->activateUseSmoothCameraFollowStateDuration(0.3f);
        rig->setZoom(true);
        rig->setZoomStateDuration(true, 1, false);
        play(0.1f);
        const auto player = world().find("player");
        player->setActive(false);
        play(0.5f);
        player->setActive(true);
        play(1);
        EXPECT_LT(length(eye().localPosition()), 0.01f);
        EXPECT_LT(angleBetween(eye().localRotation(), {}), 0.1f);
        EXPECT_TRUE(rig->cameraCanBeUsedActive());
        EXPECT_FALSE(rig->headBobManager->externalShakingActive);
        EXPECT_EQ(rig->headBobManager->currentState, "Static Idle");
        EXPECT_FALSE(rig->useSmoothCameraFollow);
        EXPECT_FALSE(rig->isUsingZoom() || rig->settings.zoomEnabled);
        EXPECT_EQ(rig->mainCamera->fieldOfView, rig->currentState->initialFovValue);
    });
}

TEST_F(handoverTest, aStartEventMayGiveTheCharacterToTheGame) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [20, 1, 20] } },
               { "simpleEventSystem": { "callOnStart": true, "useEventsOnActivateAndDisabled": false, "regularEventToCall": [ { "on": "scene:player/rig", "call": "enableAICamera" } ] } },
               { "template": "input/actions" }, { "name": "player", "template": "character" } ])");
    play(0.5f);
    rig = world().first<playerCamera>();
    EXPECT_FALSE(rig->mainCamera->isEnabled());
    EXPECT_EQ(rig->getCurrentStateName(), "AI Camera");
}

TEST_F(handoverTest, theViewGlidesToWhoHasOnlyJustAppeared) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [20, 1, 20] } }, { "name": "other", "playerController": {} },
               { "template": "input/actions" }, { "name": "player", "active": false, "template": "character" } ])");
    play(0.5f);
    const auto player = world().find("player");
    player->setActive(true);
    rig = player->getBelow<playerCamera>();
    rig->useSmoothCameraTransitionBetweenCharacters = true;
    rig->smoothCameraTransitionBetweenCharactersSpeed = 5;
    const vector3 from{10, 3, -4};
    rig->setPreviousCharacterControl(world().find("other"), from, {}, false);
    rig->disableAICamera();
    play(0.04f);
    EXPECT_LT(distance(eye().position(), from), 1);
    play(4);
    EXPECT_TRUE(isInPicture(head()));
}

TEST_F(handoverTest, whoIsTakenOverFromTheGameCanLean) {
    makePlayer();
    rig->enableAICamera();
    play(0.5f);
    rig->disableAICamera();
    play(0.5f);
    hands.press(keyCode::X);
    play(1);
    EXPECT_GT(std::fabs(roll()), 10);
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

/// Also who runs on at once, and who has changed to first person meanwhile.
TEST_F(handoverTest, whoDiesIsLookedAtAndReturnedTo) {
    atAllRates([&] {
        makePlayer();
        for (const bool first : {false, true}) {
            rig->death(true, true);
            play(2);
            EXPECT_NEAR(distance(rig->object().transform.position(), rig->hipsTransform->position()), 0.67f, 0.1f);
            rig->changeCameraToThirdOrFirstView(first);
            rig->death(false, true);
            hands.press(keyCode::W);
            play(2);
            EXPECT_LT(distance(rig->object().transform.position(), body().position()), 0.01f);
            hands.release(keyCode::W);
            play(1);
            if (first) EXPECT_LT(distance(eye().position(), head()), 0.1f);
            rig->changeCameraToThirdOrFirstView(false);
        }
    });
}

/// The fall itself ends the aim, and takes the look.
TEST_F(handoverTest, whoIsFelledWhileHeAimsIsSeenLying) {
    makePlayer();
    rig->activateAiming();
    play(1);
    part<ragdollActivator>()->pushCharacterWithoutForce();
    rig->deactivateAiming();
    play(1.5f);
    EXPECT_TRUE(isInPicture(rig->hipsTransform->position()));
    EXPECT_GT(distance(eye().position(), rig->hipsTransform->position()), 3) << "the view steps back from where it aimed";
}

/// A view that the scene has switched off, for a film, is not switched on by a menu that closes.
TEST_F(handoverTest, aMenuLeavesTheViewAsTheSceneHasIt) {
    makePlayer("", R"({ "cameraCanBeUsed": false })");
    playerController& body = *rig->playerControllerManager;
    body.hold(playerController::held::look, rig);
    body.letGo(playerController::held::look, rig);
    EXPECT_FALSE(rig->cameraCanBeUsedActive());
}

/// Whoever takes over somebody who crouches sees what that one sees.
TEST_F(handoverTest, whoIsTakenOverCrouchingIsSeenCrouching) {
    makePlayer();
    hands.tap(keyCode::C);
    play(1.5f);
    const float low = eye().position().y;
    rig->enableAICamera();
    play(0.5f);
    rig->disableAICamera();
    play(1.5f);
    ASSERT_TRUE(rig->playerControllerManager->crouching);
    EXPECT_NEAR(eye().position().y, low, 0.05f);
}
