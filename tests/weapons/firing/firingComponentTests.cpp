#include "platform/animation/animationClip.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/lightSource.h"
#include "tests/support/allocations.h"
#include "tests/support/testScene.h"
#include "tests/weapons/plainGun.h"
#include "weapons/projectiles/projectileSystem.h"

class triggerTests : public testScene {
protected:
    /// It stands in the origin and looks along z.
    void SetUp() override {
        gun = build(R"([ { "name": "gun", "soundSource": {}, "plainGun": { "mainCameraTransform": ".", "layer": "all",
                "weaponSettings": { "clipSize": 9, "projectilesPerShoot": 1, "projectileDamage": 7, "useRayCastShoot": true, "projectilePosition": [ "left", "right" ], "tagToLocate": [ "enemy" ],
                    "useMuzzleFlash": true, "muzzleFlahsLight": "left", "muzzleFlahsDuration": 0.1 } },
            "children": [ { "name": "left", "localPosition": [-0.2, 0, 0.5], "lightSource": { "enabled": false } }, { "name": "right", "localPosition": [0.2, 0, 0.5] } ] } ])")
                      ->get<plainGun>();
        gun->weaponProjectile = build(R"({ "name": "bullet", "active": false, "rigidBody": {}, "projectileSystem": {} })");
    }

    ref<hurtable> makeTarget() {
        return build(
                R"({ "name": "target", "tag": "enemy", "somebody": {}, "boxCollider": { "size": [2, 2, 0.1] }, "localPosition": [0, 0, 9] })")
                ->get<hurtable>();
    }

    ref<plainGun> gun;
};

TEST_F(triggerTests, eachPelletOfEachMuzzleHitsWhatOneLooksAt) {
    const auto target = makeTarget();
    frames(2);
    gun->weaponSettings.projectilesPerShoot = 4;
    gun->fireProjectiles();
    frames(2);
    EXPECT_EQ(target->hits, 8);
    EXPECT_FLOAT_EQ(target->last.damageAmount, 7);
}

TEST_F(triggerTests, anEmptyOneFiresNothing) {
    const auto target = makeTarget();
    frames(2);
    gun->weaponSettings.clipSize = 0;
    gun->fireProjectiles();
    frames(2);
    EXPECT_EQ(target->hits, 0);
}

TEST_F(triggerTests, lettingGoEndsBurstLockAndFlashButNoReload) {
    gun->weaponSettings.burstAmount = 3;
    gun->setTriggerState(plainGun::triggerState::burst);
    EXPECT_EQ(gun->currentBurstAmount, 3);
    gun->enableMuzzleFlashLight();
    const auto light = gun->weaponSettings.muzzleFlahsLight;
    EXPECT_TRUE(light->isEnabled());
    gun->letGo();
    EXPECT_FALSE(light->isEnabled());
    EXPECT_EQ(gun->trigger, plainGun::triggerState::ready);
    EXPECT_EQ(gun->currentBurstAmount, 0);
    gun->setTriggerState(plainGun::triggerState::reloading);
    gun->letGo();
    EXPECT_EQ(gun->trigger, plainGun::triggerState::reloading);
}

TEST_F(triggerTests, aShotWithoutProjectilesTakesItsRoundsToo) {
    gun->weaponSettings.projectilesPerShoot = 0;
    gun->fireProjectiles();
    EXPECT_EQ(gun->weaponSettings.clipSize, 7);
}

TEST_F(triggerTests, aFlashGoesOutOnAWeaponThatIsPutAway) {
    gun->weaponSettings.shootParticles = build(R"({ "name": "flash", "active": false })");
    for (const bool pooled : {false, true}) {
        SCOPED_TRACE(pooled);
        gun->projectilesPoolEnabled = pooled;
        const ref<transform> muzzle = gun->weaponSettings.projectilePosition[0];
        gun->createMuzzleFlash();
        ASSERT_EQ(muzzle->childCount(), 1);
        const ref<sceneObject> flash = &muzzle->child(0)->object();
        seconds(0.2f);
        gun->object().setActive(false);
        seconds(0.2f);
        gun->object().setActive(true);
        seconds(1.2f);
        EXPECT_FALSE(flash && flash->isActiveInScene());
    }
}

TEST_F(triggerTests, aMarkedTargetIsMarkedOnceAndDropsOutWhenItDies) {
    const auto target = makeTarget();
    frames(2);
    gun->setTriggerState(plainGun::triggerState::marking);
    for (int i = 0; i < 2; ++i) gun->updateMarks(100, layerMask::all);
    EXPECT_EQ(gun->locatedEnemies.size(), 1u);
    target->dead = true;
    gun->updateMarks(100, layerMask::all);
    EXPECT_TRUE(gun->locatedEnemies.empty());
}

TEST_F(triggerTests, aShotFromFilledPoolsTakesNoMemory) {
    gun->weaponSettings.useRayCastShoot = false;
    gun->weaponSettings.projectileSpeed = 50;
    gun->weaponSettings.useDisableTimer = true;
    gun->weaponSettings.noImpactDisableTimer = 0.1f;
    const auto shoot = [&] {
        gun->fireProjectiles();
        seconds(0.3f);
    };
    for (int i = 0; i < 3; ++i) shoot();
    const long before = allocations();
    gun->fireProjectiles();
    EXPECT_EQ(allocations(), before);
    EXPECT_TRUE(gun->currentProjectileSystem->object().isActiveInScene());
}

TEST_F(triggerTests, theSlideGoesBackOnce) {
    animationClip slide;  // made by code, it has no name
    slide.parts = {{"right", {{0, {}, {}, vector3::one}, {1, {0, 0, -1}, {}, vector3::one}}}};
    gun->weaponAnimation = gun->object().add<clipPlayer>();
    gun->weaponAnimation->clips = {&slide};
    gun->weaponSettings.animationSpeed = 10;
    gun->playFireAnimation();
    EXPECT_TRUE(gun->isFireAnimationActive());
    EXPECT_FALSE(gun->isFireAnimationOver());
    seconds(0.15f);
    EXPECT_TRUE(gun->isFireAnimationOver());
    gun->updateFireAnimation();
    seconds(0.05f);
    gun->updateFireAnimation();
    EXPECT_TRUE(gun->isFireAnimationActive());  // on its way back
    seconds(0.1f);
    gun->updateFireAnimation();
    EXPECT_FALSE(gun->isFireAnimationActive());
    gun->updateFireAnimation();
    EXPECT_FALSE(gun->weaponAnimation->isPlaying());
    gun->weaponAnimation->clips.clear();
}
