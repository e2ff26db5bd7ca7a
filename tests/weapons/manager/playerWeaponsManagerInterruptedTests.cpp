#include "camera/playerCamera.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "platform/input/scriptedInput.h"
#include "tests/weapons/armed.h"
#include "ui/menuPause.h"

class armsInterruptedTests : public armedTests {
protected:
    void take(const std::string& name) {
        arms->selectWeaponByName(name, true), seconds(3);
        ASSERT_TRUE(arms->currentWeaponName == name && weapon().carryingWeapon);
    }

    void lower() { arms->inputStartOrStopAimWeapon(false), seconds(2); }

    void fire(bool state) { arms->inputHoldOrReleaseShootWeapon(state); }

    upperBodyRotationSystem& trunk() const { return *arms->upperBodyRotationManager; }

    static float turned(const transform& t) { return angleBetween(t.localRotation(), rotation::identity); }

    /// Ahead of the player, as large as a gate.
    void gate(const std::string& parts) {
        build(R"({ "name": "gate", "boxCollider": { "size": [4, 4, 1] }, "localPosition": [0, 2, 8], )" + parts + " }");
    }
};

TEST_F(armsInterruptedTests, whoAimsUpStandsStillInAPause) {
    makePlayer();
    take("Rifle");
    aim();
    arms->playerCameraManager->lookAngle.y = -30, seconds(1);
    const vector3 before = trunk().chestTransform->forward();
    arms->pauseManager->inputPauseGame();
    frames(5);
    EXPECT_LT(angleBetween(before, trunk().chestTransform->forward()), 1);
}

/// Handed over, put away for a scene: aiming, or just after it.
TEST_F(armsInterruptedTests, whoWasAwayComesBackUnbent) {
    makePlayer();
    for (const bool lowersFirst : {false, true}) {
        SCOPED_TRACE(lowersFirst);
        take("Rifle");
        weapon().extraRotation = 20;
        arms->getCurrentWeaponRotation(arms->currentIKWeapon);
        aim(), seconds(1);
        if (lowersFirst) arms->inputStartOrStopAimWeapon(false), frames(3);
        body->setActive(false), frames(2), body->setActive(true);
        lower();
        EXPECT_FALSE(trunk().isIKUpperBodyActive());
        EXPECT_LT(turned(weapon().object().transform), 1);
    }
}

TEST_F(armsInterruptedTests, anAimDuringAChangeDrawsNoThirdWeapon) {
    makePlayer();
    take("Bow");
    arms->drawAndAimWeaponIfFireButtonPressed = true;
    arms->changeDualWeapons("Pistol", "Rifle"), seconds(0.2f);
    aim(), seconds(3);
    EXPECT_EQ(std::count_if(arms->weaponsList.begin(), arms->weaponsList.end(), [](const auto& w) { return w->carryingWeapon; }), 2);
}

TEST_F(armsInterruptedTests, aWeaponThatFiresByItselfStopsForMenusAndWithItsMode) {
    for (const bool menu : {false, true}) {
        SCOPED_TRACE(menu);
        makePlayer();
        take("Rifle");
        gate(R"("tag": "foe")");
        weaponInfo& how = gun().weaponSettings;
        how.autoShootOnTag = true;
        how.autoShootTagList = {"foe"};
        how.layerToAutoShoot = layerMask{1};
        how.maxDistanceToRaycast = 50;
        aim();
        ASSERT_TRUE(arms->isCharacterShooting());
        menu ? arms->playerManager->setPlayerMenuActiveState(true) : arms->setWeaponsModeActive(false);
        seconds(0.2f);
        EXPECT_FALSE(arms->isCharacterShooting());
        world().clear(true);
    }
}

TEST_F(armsInterruptedTests, aWeaponThatFiresByItselfSparesTheDead) {
    makePlayer();
    take("Rifle");
    gate(R"("tag": "foe", "health": { "objectIsCharacter": false, "healthAmount": 1, "maxHealthAmount": 1 })");
    weaponInfo& how = gun().weaponSettings;
    how.autoShootOnTag = true;
    how.autoShootTagList = {"foe"};
    how.maxDistanceToRaycast = 50;
    aim(), seconds(1);
    const int left = gun().getProjectilesInMagazine();
    EXPECT_LT(left, 30);
    seconds(1);
    EXPECT_EQ(gun().getProjectilesInMagazine(), left);
}

TEST_F(armsInterruptedTests, nobodyOfASparedLayerIsShot) {
    for (const std::string parts : {R"("tag": "crate")", R"("tag": "crate", "health": {})"}) {
        SCOPED_TRACE(parts);
        makePlayer();
        take("Pistol");
        gate(parts);
        weaponInfo& how = gun().weaponSettings;
        how.avoidShootAtTag = how.avoidShootAtLayerToo = true;
        how.layertToAvoidShoot = layerMask{1};
        how.avoidShootMaxDistanceToRaycast = 50;
        aim();
        EXPECT_TRUE(arms->avoidShootCurrentlyActive);
        world().clear(true);
    }
}

TEST_F(armsInterruptedTests, aFingerLiftedInAMenuSwipesNoMore) {
    hands.setTouchPlatform(true);
    makePlayer();
    arms->pauseManager->useTouchControls = true;
    take("Rifle");
    hands.placeFinger({600, 100}, 1);
    arms->setTouchingMenuPanelState(true), frames(3);
    arms->playerManager->setPlayerMenuActiveState(true), frames(2);
    hands.liftFinger(1), frames(2);
    arms->playerManager->setPlayerMenuActiveState(false), frames(2);
    hands.placeFinger({100, 100}, 1), frames(2);  // anywhere else
    hands.liftFinger(1), seconds(3);
    EXPECT_EQ(arms->currentWeaponName, "Rifle");
}

TEST_F(armsInterruptedTests, aRunBegunForAShotEndsWithTheAim) {
    for (const bool aimsToo : {false, true}) {
        SCOPED_TRACE(aimsToo);
        makePlayer();
        take("Rifle");
        arms->runWhenAimingWeaponInThirdPerson = arms->stopRunIfPreviouslyNotRunning = arms->runAlsoWhenFiringWithoutAiming = true;
        hands.press(keyCode::W), seconds(0.5f);
        fire(true), seconds(0.3f);
        ASSERT_TRUE(arms->playerManager->running);
        if (aimsToo) aim();
        fire(false);
        lower();
        EXPECT_FALSE(arms->playerManager->running);
        world().clear(true);
    }
}

TEST_F(armsInterruptedTests, aRunEndsWithAWeaponThatForbidsIt) {
    for (const bool onlyAimed : {false, true}) {
        SCOPED_TRACE(onlyAimed);
        makePlayer();
        const auto how = arms->getIKWeaponSystem("Rifle")->thirdPersonWeaponInfo;
        how->canRunWhileAiming = false, how->canRunWhileCarrying = onlyAimed;
        hands.press(keyCode::W), hands.press(keyCode::LeftShift), seconds(0.5f);
        take("Rifle");
        EXPECT_EQ(arms->playerManager->running, onlyAimed);
        aim();
        EXPECT_FALSE(arms->playerManager->running);
        world().clear(true);
    }
}

TEST_F(armsInterruptedTests, whoMayNotJumpMayNotAfterAnAimEither) {
    makePlayer();
    take("Rifle");
    arms->canJumpWhileAimingThirdPerson = false;
    arms->playerManager->setcanJumpActiveState(false);
    aim(), lower();
    EXPECT_FALSE(arms->playerManager->canJumpActive);
}

TEST_F(armsInterruptedTests, aWeaponTurnedWithTheAimGoesStraightToItsHolster) {
    makePlayer();
    for (const auto& each : arms->weaponsList) {
        each->thirdPersonWeaponInfo->useWeaponRotationPoint = true;
        each->thirdPersonWeaponInfo->weaponRotationPoint = &build(R"({ "name": "point" })")->transform;
    }
    arms->useQuickDrawWeapon = true;
    take("Rifle");
    const transform& point = *weapon().thirdPersonWeaponInfo->weaponRotationPoint;
    aim();
    arms->playerCameraManager->lookAngle.y = -30, seconds(1);
    ASSERT_GT(turned(point), 10);
    arms->selectWeaponByName("Pistol", true);
    aim(), lower();
    EXPECT_LT(turned(point), 1);
}

TEST_F(armsInterruptedTests, thePocketsKnowThePairOfTheStart) {
    playerScene::makePlayer("playgroundPlayer", "",
            R"("children": [ { "name": "body", "playerWeaponsManager": { "startGameWithCurrentWeapon": true, "startGameWithDualWeapons": true,
            "drawInitialWeaponSelected": true, "rightWeaponToStartName": "Pistol", "leftWeaponToStartName": "Rifle" } } ])");
    arms = world().find("player/body")->get<playerWeaponsManager>();
    seconds(4);
    ASSERT_TRUE(arms->usingDualWeapon);
    const auto& slots = arms->playerInventoryManager->mainInventoryQuickAccessSlotsSystem->quickAccessSlotInfoList;
    EXPECT_TRUE(std::any_of(slots.begin(), slots.end(), [](const auto& slot) { return slot->slotActive && slot->secondarySlotActive; }));
}

/// Somebody's start may ask for it first.
TEST_F(armsInterruptedTests, aTrunkBendsThoughItWasAskedBeforeItsStart) {
    const auto who = build(R"({ "name": "who", "upperBodyRotationSystem": {} })")->get<upperBodyRotationSystem>();
    who->enableOrDisableIKUpperBody(true), seconds(1);
    EXPECT_NEAR(who->maxBendingAngle, 90, 1);
}

TEST_F(armsInterruptedTests, aTriggerLetGoWithAPairInHandIsNotHeldAfterIt) {
    makePlayer();
    take("Rifle");
    fire(true), seconds(0.5f);
    arms->inputReloadWeapon(), seconds(3);
    arms->drawDualWeaponsIfNotCarryingWeapons(), seconds(3);
    ASSERT_TRUE(arms->usingDualWeapon);
    fire(false);
    arms->inputKeepDualWeapons(), seconds(3);
    EXPECT_FALSE(arms->isCharacterShooting());
}

/// G, while the blow that has raised the fists is still under way: they make room for the weapon.
TEST_F(armsInterruptedTests, whoDrawsInTheMiddleOfABlowHasTheWeaponAfterIt) {
    makePlayer();
    tap(keyCode::Mouse0), seconds(0.1f);
    tap(keyCode::G), seconds(3);
    EXPECT_EQ(body->get<playerStatesManager>()->currentPlayersModeName, "Weapons");
    EXPECT_TRUE(arms->isUsingWeapons());
}
