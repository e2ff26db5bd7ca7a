#include "platform/audio/soundSource.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Somebody aims at a wall that can be hurt, 10 metres ahead.
class firingTests : public testScene {
protected:
    playerWeaponSystem& firearm(const std::string& settings, const std::string& muzzles = R"("muzzle")") {
        build(R"([ { "name": "somebody", "playerWeaponsManager": {} }, { "name": "eye" },
          { "name": "target", "tag": "enemy", "hurtable": {}, "boxCollider": { "size": [8, 8, 0.5] }, "localPosition": [0, 0, 10] },
          { "name": "bullet", "active": false, "sphereCollider": { "radius": 0.05 }, "rigidBody": { "useGravity": false }, "projectileSystem": {} },
          { "name": "gun", "IKWeaponSystem": {}, "playerWeaponSystem": { "playerControllerSceneObject": "scene:somebody", "weaponsManager": "scene:somebody", "IKWeaponManager": ".",
            "mainCameraTransform": "scene:eye", "weaponProjectile": "scene:bullet", "weaponSettings": { "Name": "Rifle", "projectilePosition": [)"
                + muzzles + R"(], "projectilesPerShoot": 1,
              "fireRate": 0.1, "projectileSpeed": 100, "projectileDamage": 10, "useDisableTimer": true, "noImpactDisableTimer": 3, "impactDisableTimer": 0.5, )"
                + settings + R"( } },
            "children": [ { "name": "muzzle", "localPosition": [0, 0, 1] } ] } ])");
        playerWeaponSystem& gun = *world().first<playerWeaponSystem>();
        gun.setWeaponCarryState(true, false);
        gun.setWeaponAimState(true, false);
        gun.setCurrentWeaponState(true);
        gun.activateWeaponUpdate();
        seconds(0.5f);
        return gun;
    }

    static int hits() { return world().first<hurtable>()->hits; }
};

TEST_F(firingTests, aPressFiresOneRoundThatHurtsByWhatTheShooterAdds) {
    atAllRates([&] {
        playerWeaponSystem& gun = firearm(R"("clipSize": 5)");
        sceneObject& shooter = gun.weaponsManager->object();  // as an event does, of a skill, say
        shooter.send("weaponStatIncreaseExtraDamageStat", 5.f);
        shooter.send("weaponStatIncreaseDamageMultiplierStat", 1.f);
        gun.shootWeapon(true, true);
        gun.shootWeapon(true, false);
        seconds(0.5f);
        EXPECT_EQ(gun.getProjectilesInMagazine(), 4);
        EXPECT_EQ(hits(), 1);
        EXPECT_EQ(world().first<hurtable>()->last.damageAmount, 30);
    });
}

TEST_F(firingTests, aBurstFiresItsShotsAndEnds) {
    atAllRates([&] {
        playerWeaponSystem& gun = firearm(R"("clipSize": 9, "automatic": true, "useBurst": true, "burstAmount": 3)");
        gun.shootWeapon(true, true);
        EXPECT_TRUE(gun.isShootingBurst());
        seconds(1);
        EXPECT_FALSE(gun.isShootingBurst());
        EXPECT_EQ(gun.getProjectilesInMagazine(), 6);
        EXPECT_EQ(hits(), 3);
    });
}

TEST_F(firingTests, aBurstEndsWhenTheWeaponIsLowered) {
    playerWeaponSystem& gun = firearm(R"("clipSize": 9, "automatic": true, "useBurst": true, "burstAmount": 3)");
    gun.shootWeapon(true, true);
    gun.setWeaponAimState(false, false);
    seconds(0.5f);
    gun.setWeaponAimState(true, false);
    seconds(1);
    EXPECT_EQ(gun.getProjectilesInMagazine(), 8);
}

TEST_F(firingTests, anEmptyOneLoadsByItselfAndFiresAgain) {
    playerWeaponSystem& gun = firearm(R"("clipSize": 2, "remainAmmo": 3, "reloadTimeThirdPerson": 0.5)", R"("muzzle", "muzzle", "muzzle")");
    gun.shootWeapon(true, true);  // three muzzles, two rounds
    EXPECT_EQ(gun.getProjectilesInMagazine(), 0);
    seconds(0.1f);
    EXPECT_TRUE(gun.isWeaponReloading());
    gun.shootWeapon(true, true);
    seconds(0.6f);
    EXPECT_EQ(gun.getCurrentAmmoText(), "2/1");
    EXPECT_EQ(hits(), 2);
    gun.shootWeapon(true, true);
    EXPECT_EQ(gun.getProjectilesInMagazine(), 0);
}

TEST_F(firingTests, whoNeverAimsInFirstPersonLoadsAsWell) {
    firearm(R"("clipSize": 2, "remainAmmo": 3)");
    const auto gun = world().copy(&world().first<playerWeaponSystem>()->object())->get<playerWeaponSystem>();
    gun->setWeaponCarryState(false, true);
    gun->setCurrentWeaponState(true);
    gun->activateWeaponUpdate();
    gun->useAmmo(2);
    seconds(1.2f);
    EXPECT_EQ(gun->getCurrentAmmoText(), "2/1");
}

TEST_F(firingTests, aHomingOneFiresOnReleaseAtWhomItHasLocked) {
    playerWeaponSystem& gun = firearm(R"("clipSize": 5, "isHommingProjectile": true, "tagToLocate": ["enemy"])");
    const auto enemy = build(R"({ "name": "enemy", "tag": "enemy", "boxCollider": {}, "health": {}, "localPosition": [0, 0, 5] })");
    const auto pressAndRelease = [&] {
        gun.shootWeapon(true, true);
        seconds(0.2f);
        EXPECT_EQ(gun.getProjectilesInMagazine(), 5);
        gun.shootWeapon(true, false);
    };
    enemy->setTag("friend");
    pressAndRelease();
    EXPECT_EQ(gun.getProjectilesInMagazine(), 5);
    enemy->setTag("enemy");
    pressAndRelease();
    EXPECT_EQ(gun.getProjectilesInMagazine(), 4);
}

TEST_F(firingTests, whoLetsGoWhileItCanNotFireLocksNobodyAnyMore) {
    playerWeaponSystem& gun = firearm(R"("clipSize": 5, "isHommingProjectile": true, "tagToLocate": ["enemy"])");
    build(R"({ "name": "enemy", "tag": "enemy", "boxCollider": {}, "health": {}, "localPosition": [0, 0, 5] })");
    gun.shootWeapon(true, true);
    seconds(0.2f);
    gun.IKWeaponManager->moving = true;
    gun.shootWeapon(true, false);
    gun.IKWeaponManager->moving = false;
    gun.shootWeapon(true, false);
    EXPECT_EQ(gun.getProjectilesInMagazine(), 5);
}

TEST_F(firingTests, whoIsGoneIsLockedNoMoreThoughNoMuzzleIsLeft) {
    playerWeaponSystem& gun = firearm(R"("clipSize": 5, "isHommingProjectile": true, "tagToLocate": ["enemy"])");
    const auto enemy = build(R"({ "name": "enemy", "tag": "enemy", "boxCollider": {}, "health": {}, "localPosition": [0, 0, 5] })");
    gun.shootWeapon(true, true);
    seconds(0.2f);
    enemy->setActive(false);
    seconds(0.2f);
    gun.shootWeapon(true, false);
    EXPECT_EQ(gun.getProjectilesInMagazine(), 5);
}

TEST_F(firingTests, shotsOverlapOnSourcesOfTheirOwn) {
    playerWeaponSystem& gun =
            firearm(R"("clipSize": 5, "useSoundsPool": true, "maxSoundsPoolAmount": 1, "shootSoundEffect": "sounds/fire.ogg")");
    gun.weaponSettings.weaponEffectSourceTemplate = build(R"({ "name": "voice", "active": false, "soundSource": {} })");
    for (int i = 0; i < 2; ++i) {
        gun.shootWeapon(true, true);
        seconds(0.12f);
    }
    const auto voices = gun.object().allBelow<soundSource>();
    ASSERT_EQ(voices.size(), 2u);
    for (const auto& voice : voices) EXPECT_TRUE(voice->isPlaying());
}

TEST_F(firingTests, aBarrelThroughAWallHitsTheWall) {
    for (const char* how : {R"("fireWeaponForward": false)", R"("fireWeaponForward": true)", R"("useRayCastShoot": true)",
                 R"("useRayCastShoot": true, "fireWeaponForward": true)",
                 R"("useRayCastShoot": true, "checkIfSurfacesCloseToWeapon": true)"})
        for (const float far : {0.1f, 0.9f, 1.02f}) {
            SCOPED_TRACE(how + toText(far));
            playerWeaponSystem& gun = firearm(R"("clipSize": 5, )" + std::string(how));
            world().find("eye")->transform.setPosition({-0.3f, 0.7f, -3});
            const auto wall = build(R"({ "name": "wall", "hurtable": {}, "boxCollider": { "size": [4, 4, 0.01] } })");
            wall->transform.setPosition({0, 0, far});
            frames(2);
            gun.shootWeapon(true, true);
            seconds(0.5f);
            EXPECT_EQ(wall->get<hurtable>()->hits, 1);
            EXPECT_EQ(world().find("target")->get<hurtable>()->hits, 0);
            world().clear(true);
        }
}
