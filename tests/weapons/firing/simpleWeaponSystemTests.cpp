#include "damage/health.h"
#include "platform/scene/transform.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "tests/weapons/mountedGun.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

class twinsTests : public testScene {
protected:
    /// A weapon on a stand that shoots into the air: 3 rounds in it, 5 beside it.
    ref<simpleWeaponSystem> twin(const std::string& settings = "") {
        build(R"([ { "name": "stand", "soundSource": {}, "simpleWeaponSystem": { "weaponsEffectsSource": ".", "mainCameraTransform": ".", "weaponProjectile": "bullet",
                "weaponSettings": { "clipSize": 3, "remainAmmo": 5, "fireRate": 0.1, "projectilesPerShoot": 1, "reloadDelayThirdPerson": 0.5, "projectilePosition": [ "muzzle" ])"
                + settings + R"( } },
            "children": [ { "name": "muzzle", "position": [0, 0, 1] }, { "name": "bullet", "active": false, "rigidBody": {}, "projectileSystem": {} } ] } ])");
        seconds(0.5f);  // the first shot has to wait, too
        return world().find("stand")->get<simpleWeaponSystem>();
    }
};

TEST_F(twinsTests, pressAndReleaseInOneFrameFireOnce) {
    const auto bow = twin();
    bow->shootWeaponExternally();
    EXPECT_EQ(bow->getWeaponClipSize(), 2);
    ASSERT_TRUE(bow->getCurrentProjectileSystem());
    seconds(0.2f);
    bow->inputShootWeaponOnPressUp();  // a release fires as well
    EXPECT_EQ(bow->getWeaponClipSize(), 1);
}

TEST_F(twinsTests, holdingFiresUntilItIsLetGo) {
    const auto gun = twin(R"(, "infiniteAmmo": true)");
    gun->inputHoldOrReleaseShootWeapon(true);
    frames(2);
    const auto first = gun->getCurrentProjectileSystem();
    EXPECT_TRUE(first);
    seconds(0.2f);
    const auto later = gun->getCurrentProjectileSystem();
    EXPECT_NE(later, first);
    EXPECT_EQ(gun->getWeaponClipSize(), 3);  // what is endless is never taken
    gun->letGo();
    seconds(0.3f);
    EXPECT_EQ(gun->getCurrentProjectileSystem(), later);
}

TEST_F(twinsTests, anEmptyOneLoadsByItselfAndOneHiddenMeanwhileLoadsAgain) {
    const auto gun = twin();
    gun->useAmmo(3);
    frames(2);
    EXPECT_TRUE(gun->reloading);
    gun->object().setActive(false);
    EXPECT_FALSE(gun->reloading);
    EXPECT_EQ(gun->weaponSettings.remainAmmo, 5);
    gun->object().setActive(true);
    seconds(0.7f);
    EXPECT_FALSE(gun->reloading);
    EXPECT_EQ(gun->getWeaponClipSize(), 3);
    EXPECT_EQ(gun->weaponSettings.remainAmmo, 2);
}

TEST_F(twinsTests, itFiresOnWhileItLoads) {
    const auto gun = twin();
    gun->useAmmo();
    gun->manualReload();
    EXPECT_TRUE(gun->reloading);
    gun->shootWeapon(true);
    EXPECT_EQ(gun->getWeaponClipSize(), 1);
    seconds(0.6f);
    EXPECT_EQ(gun->getWeaponClipSize(), 3);
    EXPECT_EQ(gun->weaponSettings.remainAmmo, 3);
}

TEST_F(twinsTests, whatHangsBelowABarrelHoldsWhatItBeginsWith) {
    const auto launcher = build(
            R"({ "name": "launcher", "soundSource": {}, "weaponSystem": { "weaponSettings": { "clipSize": 5, "ammoPerClip": 9, "startWithEmptyClip": true, "remainAmmo": 0, "reloadTime": 0.2 } } })")
                                  ->get<weaponSystem>();
    EXPECT_EQ(launcher->weaponSettings.ammoPerClip, 5);
    EXPECT_EQ(launcher->getWeaponClipSize(), 0);
    launcher->getAmmo(7);
    EXPECT_FALSE(launcher->reloading);  // nobody carries it
    launcher->carryingWeaponInFirstPerson = true;
    frames(2);
    EXPECT_TRUE(launcher->reloading);
    seconds(0.3f);
    EXPECT_EQ(launcher->getWeaponClipSize(), 5);
    EXPECT_EQ(launcher->weaponSettings.remainAmmo, 2);
}

TEST_F(twinsTests, eachMuzzleTakesARoundAndHurtsWhatStandsThere) {
    atAllRates([&] {
        const auto gun = twin(R"(, "projectileSpeed": 200, "projectileDamage": 7)");
        const auto target = build(R"({ "name": "target", "position": [0, 0, 10], "boxCollider": { "size": [4, 4, 1] }, "health": {} })");
        const auto told = build(R"({ "name": "told", "witness": {} })")->get<witness>();
        gun->sendProjectileEventOnFire = true;
        gun->projectileEventOnFire.bind(told, "hearObject");
        const auto muzzle = gun->weaponSettings.projectilePosition.front();
        gun->setCustomprojectilePosition({muzzle, muzzle});
        const float before = target->get<health>()->healthAmount;
        gun->shootWeapon(true);
        EXPECT_EQ(gun->getWeaponClipSize(), 1);
        seconds(0.3f);
        gun->shootWeapon(true);  // a single round is left for two
        EXPECT_EQ(gun->getWeaponClipSize(), 0);
        seconds(0.3f);
        EXPECT_EQ(target->get<health>()->healthAmount, before - 3 * 7);
        EXPECT_EQ(told->take(), "bullet (1) bullet (2) bullet (3)");
    });
}

class mountedTests : public testScene {
protected:
    void SetUp() override {
        gun = build(
                R"({ "name": "rifle", "soundSource": {}, "playerWeaponsManager": { "targetToDamageLayer": "all", "carryingWeaponInFirstPerson": true }, "mountedGun": { "layer": "all", "weaponsManager": ".", "mainCameraTransform": ".", "carryingWeaponInFirstPerson": true,
                "weaponProjectile": "bullet", "weaponSettings": { "clipSize": 9, "fireRate": 0.1, "projectilesPerShoot": 1, "projectileSpeed": 100, "tagToLocate": [ "enemy" ], "projectilePosition": [ "muzzle" ] } },
            "children": [ { "name": "muzzle", "localPosition": [0, 0, 1] }, { "name": "bullet", "active": false, "rigidBody": {}, "projectileSystem": {} } ] })")
                      ->get<mountedGun>();
        seconds(0.3f);
    }

    ref<mountedGun> gun;
};

TEST_F(mountedTests, aPressFiresABurstThatIsOverByItself) {
    gun->weaponSettings.automatic = gun->weaponSettings.useBurst = true;
    gun->weaponSettings.burstAmount = 3;
    gun->shootWeapon(true);
    EXPECT_EQ(gun->getWeaponClipSize(), 8);
    gun->shootWeapon(true);
    gun->shootWeapon(false);
    seconds(1);
    EXPECT_EQ(gun->getWeaponClipSize(), 6);
    gun->shootWeapon(true);
    gun->letGo();
    seconds(1);
    EXPECT_EQ(gun->getWeaponClipSize(), 5);
}

TEST_F(mountedTests, putAwayInTheMiddleOfABurstItFiresNoMore) {
    gun->weaponSettings.automatic = gun->weaponSettings.useBurst = true;
    gun->weaponSettings.burstAmount = 5;
    const auto hands = gun->weaponsManager;
    gun->shootWeapon(true);
    hands->carryingWeaponInFirstPerson = false;
    seconds(1);
    EXPECT_EQ(gun->getWeaponClipSize(), 8);
    EXPECT_FALSE(gun->carryingWeaponInFirstPerson);
    hands->carryingWeaponInFirstPerson = gun->carryingWeaponInFirstPerson = true;  // in hand again it doesn't go on with it
    seconds(1);
    EXPECT_EQ(gun->getWeaponClipSize(), 8);
}

TEST_F(mountedTests, itsAbilityHearsOfAReleaseWhileItLoads) {
    const auto told = build(R"({ "name": "told", "witness": {} })")->get<witness>();
    gun->weaponSettings.weaponWithAbility = gun->weaponSettings.useUpButton = true;
    gun->weaponSettings.upButtonAction.bind(told, "hearNothing");
    gun->weaponSettings.remainAmmo = 9;
    gun->weaponSettings.reloadTime = 1;
    gun->useAmmo();
    gun->manualReload();
    gun->shootWeapon(false);
    EXPECT_EQ(told->take(), "-");
}

TEST_F(mountedTests, aHomingOneMarksWhileHeldAndFiresWhenReleased) {
    gun->weaponSettings.isHommingProjectile = true;
    gun->shootWeapon(true);
    frames(2);
    gun->shootWeapon(false);
    EXPECT_EQ(gun->getWeaponClipSize(), 9);  // nobody was marked
    build(R"({ "name": "target", "tag": "enemy", "somebody": {}, "boxCollider": { "size": [2, 2, 0.1] }, "localPosition": [0, 0, 9] })");
    frames(2);
    gun->shootWeapon(true);
    frames(2);
    EXPECT_EQ(gun->locatedEnemies.size(), 1u);
    EXPECT_EQ(gun->getWeaponClipSize(), 9);
    gun->shootWeapon(false);
    EXPECT_EQ(gun->getWeaponClipSize(), 8);
    EXPECT_TRUE(gun->locatedEnemies.empty());
}

TEST_F(mountedTests, noShotLeavesWhileItLoads) {
    gun->weaponSettings.remainAmmo = 9;
    gun->weaponSettings.reloadTime = 0.5f;
    gun->useAmmo(2);
    gun->manualReload();
    gun->shootWeapon(true);
    EXPECT_EQ(gun->getWeaponClipSize(), 7);
    seconds(0.6f);
    gun->shootWeapon(true);
    EXPECT_EQ(gun->getWeaponClipSize(), 8);
}
