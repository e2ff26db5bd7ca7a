#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "platform/input/scriptedInput.h"
#include "tests/weapons/armed.h"

class armsRigTests : public armedTests {
protected:
    IKWeaponsPosition& left() const { return *weapon().thirdPersonWeaponInfo->handsInfo[1]; }

    void changeView() { arms->playerCameraManager->inputChangeCameraView(), seconds(1.5f); }

    /// How far the weapon is from one of its places.
    float off(const ref<transform>& place) const { return distance(weapon().weaponTransform->position(), place->position()); }
};

TEST_F(armsRigTests, whoPutsAnAimedWeaponAwayLetsGoOfItWithTheOtherHandAtOnce) {
    makePlayer();
    draw(), aim();
    arms->drawOrKeepWeapon(false);
    frames(2);
    ASSERT_TRUE(weapon().moving);
    EXPECT_EQ(left().targetValue, 0);
}

TEST_F(armsRigTests, anAimedWeaponIsLoweredOnWhoeverWasAwayMeanwhile) {
    makePlayer();
    draw(), aim();
    body->setActive(false), frames(2), body->setActive(true);
    seconds(1);
    ASSERT_TRUE(weapon().carryingWeapon && !weapon().aiming);
    EXPECT_LT(off(weapon().thirdPersonWeaponInfo->walkPosition), 0.01f);
    EXPECT_LT(handsOff(), 0.01f);
}

TEST_F(armsRigTests, handsComeBackWhenNeitherAnActNorACrouchNeedsThem) {
    makePlayer();
    draw();
    auto& who = *body->get<playerController>();
    const auto isHeld = [&] { return weapon().weaponTransform->parent() == &weapon().object().transform && left().HandIKWeight == 1; };
    const auto act = [&](bool state) { arms->enableOrDisableIKOnWeaponsDuringAction(!state), seconds(0.5f); };
    const auto crouch = [&] { who.crouch(), seconds(0.5f); };
    ASSERT_TRUE(isHeld());
    act(true), crouch(), crouch();
    EXPECT_FALSE(isHeld()) << "stood up during the act";
    act(false);
    EXPECT_TRUE(isHeld());
    crouch(), act(true), crouch();
    EXPECT_FALSE(isHeld()) << "stood up during an act that began in the crouch";
    act(false);
    EXPECT_TRUE(isHeld());
    act(true), crouch(), act(false);
    EXPECT_FALSE(isHeld()) << "still crouching";
    crouch();
    EXPECT_TRUE(isHeld());
    EXPECT_LT(handsOff(), 0.01f);
}

TEST_F(armsRigTests, aWeaponThatRidesInTheHandDuringAnActCanBeAimedAndPutAway) {
    makePlayer();
    draw();
    arms->enableOrDisableIKOnWeaponsDuringAction(false), seconds(0.3f);
    aim();
    EXPECT_LT(off(weapon().thirdPersonWeaponInfo->aimPosition), 0.01f);
    arms->inputStartOrStopAimWeapon(false), seconds(0.5f);
    arms->enableOrDisableIKOnWeaponsDuringAction(false), seconds(0.3f);
    arms->drawOrKeepWeapon(false), frames(2);
    EXPECT_EQ(weapon().weaponTransform->parent(), &weapon().object().transform) << "the hand takes it to the holster";
    seconds(1.5f);
    draw();
    EXPECT_FALSE(weapon().actionActive);
    EXPECT_LT(handsOff(), 0.01f);
}

TEST_F(armsRigTests, whoDrawsAtOnceInACrouchHasTheWeaponInHisHand) {
    makePlayer();
    body->get<playerController>()->crouch(), seconds(0.5f);
    arms->quickDrawWeaponThirdPersonAction();
    seconds(0.5f);
    EXPECT_LT(gripOff(weapon(), *weapon().thirdPersonWeaponInfo->handsInfo[0]), 0.05f);
}

TEST_F(armsRigTests, aWeaponStaysInItsHolsterUntilTheHandIsThere) {
    makePlayer();
    IKWeaponInfo& info = *weapon().thirdPersonWeaponInfo;
    info.useRunPosition = true;
    info.runPosition = info.aimPosition;
    hands.press(keyCode::W);
    seconds(0.5f);
    EXPECT_LT(off(info.keepPosition), 0.01f);
    arms->drawOrKeepWeapon(true);
    arms->lastTimeFired = -1;
    for (int i = 0; !weapon().carrying && i < 50; ++i) {
        frames(1);
        ASSERT_TRUE(arms->isPlayerMoving());
        ASSERT_FALSE(weapon().weaponInRunPosition);
    }
}

TEST_F(armsRigTests, theCursorComesBackAfterARunHoweverItEnds) {
    makePlayer();
    draw();
    changeView();
    weapon().firstPersonWeaponInfo->hideCursorOnRun = true;
    for (const int way : {0, 1, 2}) {
        SCOPED_TRACE(way);
        weapon().walkOrRunWeaponPosition(true);
        ASSERT_FALSE(arms->weaponCursor->isActive());
        if (way == 0) weapon().startRecoil(false);
        if (way == 1) weapon().setJumpStatetWeaponPosition(true, false);
        if (way == 2) weapon().setCrouchStatetWeaponPosition(false);
        EXPECT_TRUE(arms->weaponCursor->isActive());
        seconds(1);
    }
}

TEST_F(armsRigTests, aWeaponDoesNotLandThatWasPutAwayDuringTheJump) {
    makePlayer();
    draw();
    changeView();
    IKWeaponInfo& info = *weapon().firstPersonWeaponInfo;
    info.useJumpPositions = true;
    info.jumpStartPosition = info.jumpEndPosition = info.runPosition;
    arms->drawOrKeepWeapon(false), seconds(1);
    arms->setWeaponsJumpStartPositionState(true), arms->setWeaponsJumpEndPositionState(true), seconds(1);
    arms->drawOrKeepWeapon(true);
    for (int i = 0; i < 50; ++i) {
        frames(1);
        ASSERT_FALSE(weapon().jumpingOnProcess);
    }
}

TEST_F(armsRigTests, whoAimsIsAsSlowAsTheWeaponSays) {
    for (const bool first : {false, true}) {
        makePlayer();
        if (first) changeView();
        draw();
        float usual = 0;
        for (const bool slow : {false, true}) {
            IKWeaponInfo& info = *weapon().viewInfo(first);
            info.useNewAimSpeed = slow, info.newAimSpeed = 0.25f;
            aim();
            hands.press(keyCode::W), seconds(1);
            const float speed = length(body->get<rigidBody>()->velocity());
            if (slow) EXPECT_LT(speed, usual * 0.6f) << (first ? "first person" : "third person");
            usual = speed;
            hands.release(keyCode::W), arms->inputStartOrStopAimWeapon(false), seconds(1);
        }
        world().clear(true);
    }
}
