#include "abilities/powers/otherPowers.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "tests/support/playerScene.h"
#include "weapons/manager/playerWeaponsManager.h"

class powerAim : public playerScene {
protected:
    ref<otherPowers> its;

    void begin(const char* mode = "Powers") {
        makePlayer();
        seconds(0.5f);
        its = part<otherPowers>();
        part<playerStatesManager>()->setPlayerModeByName(mode);
        frames(2);
    }
};

TEST_F(powerAim, belongsToItsMode) {
    begin("Weapons");
    hold({keyCode::Mouse1}, 0.2f);
    tap(keyCode::Mouse0);
    EXPECT_FALSE(its->isAimingPower() || its->usingPowers || part<IKSystem>()->usingArms);
    part<playerStatesManager>()->setPlayerModeByName("Powers");
    seconds(1);
    hands.press(keyCode::Mouse1);
    seconds(0.5f);
    EXPECT_TRUE(its->aimingInThirdPerson && part<playerController>()->isPlayerAiming() && part<IKSystem>()->IKWeight > 0.9f
            && part<playerCamera>()->aimingInThirdPerson);
    EXPECT_TRUE(its->settings.cursor->isActive());
    hands.release(keyCode::Mouse1);
    seconds(0.5f);
    EXPECT_FALSE(its->isAimingPower() || part<playerController>()->isPlayerAiming() || part<IKSystem>()->usingArms
            || part<playerCamera>()->aimingInThirdPerson || its->settings.cursor->isActive());
    EXPECT_FALSE(part<playerWeaponsManager>()->isWeaponsModeActive());
}

TEST_F(powerAim, endsWithItsKeyAlsoInAMenu) {
    begin();
    for (int i = 0; i < 2; ++i) {
        hands.press(keyCode::Mouse1);
        seconds(0.3f);
        EXPECT_TRUE(its->aimingInThirdPerson);
        hands.tap(keyCode::I);
        seconds(0.3f);
        hands.release(keyCode::Mouse1);
        seconds(0.3f);
        hands.tap(keyCode::I);
        seconds(0.3f);
        EXPECT_FALSE(its->aimingInThirdPerson);
    }
}

TEST_F(powerAim, leavesTheArmToARoll) {
    begin();
    hands.press(keyCode::Mouse1);
    seconds(0.6f);
    part<playerActionSystem>()->activateCustomAction("Roll");
    seconds(0.4f);
    EXPECT_TRUE(its->isAimingPower());
    EXPECT_EQ(part<IKSystem>()->IKWeight, 0);
}

TEST_F(powerAim, endsBeforeAScreen) {
    begin();
    build(R"({ "name": "screen", "tag": "device", "localPosition": [0, 1, 2], "boxCollider": { "isTrigger": true, "size": [4, 2, 6] }, "deviceStringAction": {},
        "electronicDevice": { "useMoveCameraToDevice": true }, "moveCameraToDevice": { "cameraPosition": "view" }, "children": [ { "name": "view", "localPosition": [0, 0.5, -1] } ] })");
    hands.press(keyCode::Mouse1);
    seconds(0.5f);
    tap(keyCode::E);
    seconds(0.5f);
    EXPECT_TRUE(part<playerController>()->isUsingDevice());
    EXPECT_FALSE(its->isAimingPower() || its->settings.cursor->isActive() || part<IKSystem>()->usingArms);
}

TEST_F(powerAim, goesUpForAShotAndDownAWhileLater) {
    atAllRates([&] {
        begin();
        tap(keyCode::Mouse0);
        EXPECT_TRUE(its->aimingInThirdPerson && its->weaponAimedFromFiringActive && !part<playerCamera>()->aimingInThirdPerson);
        seconds(0.55f);
        EXPECT_TRUE(its->aimingInThirdPerson);
        seconds(0.5f);
        EXPECT_FALSE(its->aimingInThirdPerson || part<playerController>()->isPlayerAiming());
    });
}

TEST_F(powerAim, itsKeyTakesOverTheAimOfAShot) {
    begin();
    tap(keyCode::Mouse0);
    hands.press(keyCode::Mouse1);
    seconds(1.5f);
    EXPECT_TRUE(its->aimingInThirdPerson && !its->weaponAimedFromFiringActive && part<playerCamera>()->aimingInThirdPerson);
    hands.release(keyCode::Mouse1);
    seconds(0.1f);
    EXPECT_FALSE(its->aimingInThirdPerson);
}

TEST_F(powerAim, isThereThroughTheOwnEyesAndNeedsNoArm) {
    begin();
    part<playerCamera>()->changeCameraToThirdOrFirstView(true);
    seconds(0.5f);
    EXPECT_TRUE(its->aimingInFirstPerson && its->settings.cursor->isActive() && !part<IKSystem>()->usingArms);
    EXPECT_EQ(its->shootsettings.shootZone->parent(), its->mainCameraTransform);
    part<playerController>()->activateCustomAction("Roll");
    seconds(0.2f);
    EXPECT_FALSE(part<IKSystem>()->usingArms);
    seconds(2);
    EXPECT_TRUE(its->aimingInFirstPerson && !part<IKSystem>()->usingArms);
    part<playerStatesManager>()->setPlayerModeByName("Weapons");
    seconds(0.2f);
    EXPECT_FALSE(its->aimingInFirstPerson || its->usingPowers || its->settings.cursor->isActive());
}

TEST_F(powerAim, aResetGivesAllBack) {
    begin();
    hands.press(keyCode::Mouse1);
    seconds(0.3f);
    const float speed = part<playerCamera>()->currentHorizontalRotationSpeed;
    part<playerStatesManager>()->letGoOfEverything();
    seconds(0.6f);
    EXPECT_FALSE(its->isAimingPower() || part<playerCamera>()->aimingInThirdPerson || part<IKSystem>()->usingArms);
    EXPECT_GT(part<playerCamera>()->currentHorizontalRotationSpeed, speed);
    hands.release(keyCode::Mouse1);
    hands.press(keyCode::Mouse1);
    seconds(0.2f);
    EXPECT_TRUE(its->aimingInThirdPerson);
}

TEST_F(powerAim, theAimKeyThatTogglesWorksAfterARefusedPress) {
    begin();
    body->get<playerController>()->setCanMoveState(false);
    frames(2);
    its->inputAimPower();
    EXPECT_FALSE(its->aimingInThirdPerson);
    body->get<playerController>()->setCanMoveState(true);
    frames(2);
    its->inputAimPower();
    EXPECT_TRUE(its->aimingInThirdPerson);
}
