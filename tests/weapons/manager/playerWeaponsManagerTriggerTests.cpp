#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/borrowedPlayer.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "tests/weapons/armed.h"

class armedTriggerTests : public armedTests {
protected:
    void take(const std::string& name) {
        arms->changeCurrentWeaponByName(name);
        seconds(0.1f);
        if (!arms->isUsingWeapons()) arms->drawOrKeepWeapon(true);
        seconds(2.5f);
        ASSERT_EQ(gun().getWeaponSystemName(), name);
        ASSERT_TRUE(weapon().carryingWeapon);
    }

    void fire(bool state) { arms->inputHoldOrReleaseShootWeapon(state); }

    int rounds() const { return arms->currentWeaponSystem->getProjectilesInMagazine(); }
};

TEST_F(armedTriggerTests, oneTapIsOneShotHoweverTheWeaponIsHeld) {
    for (const std::string name : {"Pistol", "Rifle"})
        for (const bool first : {false, true})
            atAllRates([&] {
                SCOPED_TRACE(name + (first ? " in first person" : ""));
                makePlayer();
                take(name);
                if (first) arms->playerCameraManager->inputChangeCameraView(), seconds(2);
                const int before = rounds();
                fire(true), frames(1), fire(false);
                seconds(0.6f);
                EXPECT_EQ(rounds(), before - 1);
                seconds(1.5f);
                EXPECT_FALSE(arms->isAimingWeapons());
                aim();
                fire(true), frames(1), fire(false);
                seconds(0.6f);
                EXPECT_EQ(rounds(), before - 2) << "aimed";
            });
}

TEST_F(armedTriggerTests, itFiresThoughTheAimWasAskedForTooEarly) {
    makePlayer();
    arms->drawOrKeepWeapon(true);
    frames(5);
    arms->inputStartOrStopAimWeapon(true);
    seconds(2);
    const int before = rounds();
    fire(true), seconds(0.5f);
    EXPECT_LT(rounds(), before);
}

/// Pressed while the hand still reaches for it.
TEST_F(armedTriggerTests, aPressDuringTheDrawFiresOnceItIsUp) {
    makePlayer();
    take("Pistol");
    arms->drawOrKeepWeapon(false), seconds(2);
    arms->drawOrKeepWeapon(true);
    frames(5);
    const int before = rounds();
    fire(true), seconds(2.5f);
    EXPECT_EQ(rounds(), before - 1);
}

/// Beside his cross he shot where the muzzle pointed.
TEST_F(armedTriggerTests, whoseRigIsOnlyInHisRegistryShootsWhereHeLooks) {
    makePlayer();
    const auto rig = std::exchange(body->get<playerController>()->playerCameraManager, nullptr);
    gun().mainCameraTransform = nullptr;
    gun().getWeaponComponents();
    EXPECT_EQ(gun().mainCameraTransform, rig->getCameraTransform());
}

/// Too early for a weapon that is busy, and just before it is.
TEST_F(armedTriggerTests, aPressIsNotLostForATenthOfASecond) {
    const struct {
        const char* what;
        keyCode first, then;
        float wait;
        int shots;
    } cases[] = {{"a load ends", keyCode::R, keyCode::Mouse0, 1.2f, 1}, {"a load begins", keyCode::Mouse0, keyCode::R, 0.02f, 1},
            {"a roll ends", keyCode::LeftControl, keyCode::Mouse0, 0.95f, 1},
            {"the next round comes", keyCode::Mouse0, keyCode::Mouse0, 0.32f, 2}};

    atAllRates([&] {
        makePlayer();
        take("Pistol");
        const auto all = [&] { return gun().weaponSettings.clipSize + gun().weaponSettings.remainAmmo; };
        for (const auto& c : cases) {
            const int before = gun().weaponSettings.clipSize = 6, left = all();
            hands.tap(c.first), seconds(c.wait), hands.tap(c.then), seconds(3);
            EXPECT_EQ(all(), left - c.shots) << c.what;
            EXPECT_EQ(gun().weaponSettings.clipSize > before, c.first == keyCode::R || c.then == keyCode::R) << c.what;
        }
    });
}

TEST_F(armedTriggerTests, aMenuTakesTheFingerOffTheTrigger) {
    makePlayer();
    take("Rifle");
    aim();
    fire(true), seconds(0.3f);
    ASSERT_TRUE(arms->isCharacterShooting());
    body->get<playerController>()->setUsingDeviceState(true);
    seconds(0.1f);
    EXPECT_FALSE(arms->isCharacterShooting());
    body->get<playerController>()->setUsingDeviceState(false);
    const int before = rounds();
    seconds(0.3f);
    EXPECT_EQ(rounds(), before);
}

TEST_F(armedTriggerTests, noFriendIsShotByAWeaponOnItsWayUp) {
    makePlayer();
    take("Pistol");
    build(R"([ { "name": "friend", "tag": "friend", "meshRenderer": { "mesh": "box 4 4 1" }, "boxCollider": {}, "localPosition": [0, 2, 8] } ])");
    gun().weaponSettings.avoidShootAtTag = true;
    gun().weaponSettings.avoidShootTagList = {"friend"};
    gun().weaponSettings.layertToAvoidShoot = layerMask{1};
    gun().weaponSettings.avoidShootMaxDistanceToRaycast = 50;
    const int before = rounds();
    fire(true), frames(1), fire(false);
    seconds(0.5f);
    EXPECT_TRUE(arms->avoidShootCurrentlyActive);
    EXPECT_EQ(rounds(), before);
    seconds(2);
    EXPECT_FALSE(arms->isAimingWeapons());
    EXPECT_TRUE(arms->shootWeaponEnabled);
}

/// A place or a device may want the weapon low; looking at a friend and away again changes nothing about that.
TEST_F(armedTriggerTests, aFriendLowersTheWeaponOnlyForHimself) {
    makePlayer();
    take("Pistol");
    const auto mate = build(
            R"([ { "name": "friend", "active": false, "tag": "friend", "boxCollider": { "size": [4, 4, 1] }, "localPosition": [0, 2, 8] } ])");
    weaponInfo& how = gun().weaponSettings;
    how.avoidShootAtTag = how.useLowerPositionOnAvoidShoot = true;
    how.avoidShootTagList = {"friend"};
    how.layertToAvoidShoot = layerMask{1};
    how.avoidShootMaxDistanceToRaycast = 50;
    aim();
    for (const bool wished : {false, true}) {
        SCOPED_TRACE(wished);
        arms->setCarryWeaponInLowerPositionActiveState(wished);
        mate->setActive(true), seconds(0.1f);
        EXPECT_TRUE(arms->avoidShootCurrentlyActive && arms->isCarryWeaponInLowerPositionActive());
        mate->setActive(false), seconds(0.1f);
        EXPECT_FALSE(arms->avoidShootCurrentlyActive);
        EXPECT_EQ(arms->isCarryWeaponInLowerPositionActive(), wished);
    }
}

TEST_F(armedTriggerTests, whoIsGivenBackInAPlaceThatLowersWeaponsKeepsItLow) {
    makePlayer();
    take("Pistol");
    for (const bool wished : {false, true}) {
        borrowedPlayer borrowed;
        borrowed.setPlayer(&arms->object());
        borrowed.borrow({}, arms);
        borrowed.setWeaponLowered(true, arms);
        EXPECT_TRUE(arms->isCarryWeaponInLowerPositionActive());
        arms->setCarryWeaponInLowerPositionActiveState(wished);
        borrowed.release();
        EXPECT_EQ(arms->isCarryWeaponInLowerPositionActive(), wished);
    }
}

TEST_F(armedTriggerTests, aFreeCursorGoesWithItsOwner) {
    makePlayer();
    take("Pistol");
    arms->lockOrUnlockCursor(false), seconds(0.1f);
    EXPECT_TRUE(body->get<playerController>()->playerMenuActive);
    body->setActive(false);
    EXPECT_TRUE(arms->cursorLocked);
    body->setActive(true), seconds(0.5f);
    EXPECT_FALSE(body->get<playerController>()->playerMenuActive);

    arms->lockOrUnlockCursor(false), body->get<health>()->killCharacter(), seconds(1);
    body->get<health>()->resurrect(), seconds(5);
    EXPECT_TRUE(arms->playerCameraManager->cameraCanBeUsed);
    arms->lockOrUnlockCursor(false);
    EXPECT_FALSE(arms->playerCameraManager->cameraCanBeUsed) << "the next time the view stands still again";
}

TEST_F(armedTriggerTests, theCrosshairComesBackAfterAWall) {
    for (const char* what : {"Pistol", "Bow"})
        for (const bool first : {false, true}) {
            SCOPED_TRACE(what + std::string(first ? " in first person" : " in third person"));
            makePlayer();
            take(what);
            if (first) arms->playerCameraManager->inputChangeCameraView(), seconds(2);
            else aim();
            ASSERT_TRUE(arms->weaponCursorRegular->isActive());
            build(R"([ { "name": "wall", "boxCollider": { "size": [6, 6, 1] }, "localPosition": [0, 2, 0.95] } ])");
            seconds(1);
            ASSERT_TRUE(weapon().surfaceDetected);
            EXPECT_FALSE(arms->weaponCursorRegular->isActive());
            EXPECT_EQ(arms->weaponCursorUnableToShoot->isActive(), !first);
            world().find("wall")->setActive(false);
            seconds(1);
            EXPECT_TRUE(arms->weaponCursorRegular->isActive());
            EXPECT_FALSE(arms->weaponCursorUnableToShoot->isActive());
            world().clear(true);
        }
}

TEST_F(armedTriggerTests, whoDiesFiringGetsUpWithTheWeaponInHand) {
    makePlayer();
    take("Rifle");
    const float usual = arms->playerCameraManager->getMainCameraCurrentFov();
    aim();
    fire(true), seconds(0.3f);
    body->get<health>()->killByButton();
    seconds(2);
    EXPECT_FALSE(arms->isUsingWeapons() || arms->isCharacterShooting() || arms->weaponsHUD->isActive()
            || arms->weaponCursorRegular->isActive());
    fire(false);
    const int before = rounds();
    body->get<ragdollActivator>()->getUp();
    seconds(8);
    EXPECT_TRUE(weapon().carryingWeapon && arms->weaponsHUD->isActive());
    EXPECT_FALSE(arms->isAimingWeapons());
    EXPECT_EQ(arms->playerCameraManager->getMainCameraCurrentFov(), usual);
    EXPECT_EQ(rounds(), before);
}

/// One may stand right at it, or just near enough for the muzzle to reach it.
TEST_F(armedTriggerTests, noAimedMuzzleSticksInAWall) {
    for (const std::string name : {"Pistol", "Rifle"})
        for (const float way : {0.35f, 0.55f, 0.8f}) {
            SCOPED_TRACE(name + toText(way));
            makePlayer();
            take(name);
            build(R"([ { "name": "wall", "boxCollider": { "size": [6, 6, 0.2] }, "localPosition": [0, 2, )" + toText(way + 0.1f) + "] } ]");
            aim();
            seconds(0.5f);
            EXPECT_LT(gun().weaponSettings.projectilePosition[0]->position().z, std::max(way, 0.5f));
            world().clear(true);
        }
}

TEST_F(armedTriggerTests, theDeadLoadNothing) {
    makePlayer();
    draw();
    gun().useAmmo(5);
    const std::string left = gun().getCurrentAmmoText();
    gun().manualReload();
    seconds(0.3f);
    applyDamage::killCharacter(body, hitInfo());
    EXPECT_FALSE(gun().isWeaponReloading());
    seconds(2);
    EXPECT_EQ(gun().getCurrentAmmoText(), left);
}
