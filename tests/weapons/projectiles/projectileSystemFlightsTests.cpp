#include "camera/playerCamera.h"
#include "core/MVX_PoolingSystem.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/projectiles/spearProjectile.h"

/// What flies along z from the origin, again and again out of one pool.
class projectileFlightsTests : public testScene {
protected:
    projectileFlightsTests() {
        info.projectileSpeed = 20;
        info.projectileDamage = 10;
        info.forwardDirection = vector3::forward;
        info.useDisableTimer = info.projectilesPoolEnabled = true;
        info.noImpactDisableTimer = 3;
        info.impactDisableTimer = 2;
        info.scorchRayCastDistance = 2;
        info.targetToDamageLayer = layerMask::all;
    }

    ref<projectileSystem> take(vector3 place = {}) {
        if (!bullet) makeBullet("projectileSystem");
        const auto flight = MVX_PoolingSystem::Spawn(bullet, place, {})->get<projectileSystem>();
        flight->checkToResetProjectile();
        flight->setProjectileInfo(info);
        return flight;
    }

    void makeBullet(const std::string& kind, const std::string& settings = "") {
        bullet = build(
                R"({ "name": "bullet", "active": false, "witness": {}, "sphereCollider": { "radius": 0.05 }, "rigidBody": { "useGravity": false }, ")"
                + kind + R"(": { )" + settings + R"( }, "children": [ { "name": "mesh" }, { "name": "fallen", "active": false } ] })");
    }

    ref<hurtable> makeTarget(float far) {
        return build(
                R"({ "name": "target", "hurtable": {}, "boxCollider": { "size": [2, 2, 0.02] }, "rigidBody": { "isKinematic": true }, "localPosition": [0, 0, )"
                + toText(far) + "] }")
                ->get<hurtable>();
    }

    /// Aimed at a target 10 metres ahead.
    playerWeaponSystem& firearm(const std::string& settings = "") {
        makeBullet("projectileSystem");
        makeTarget(10);
        build(R"([ { "name": "somebody", "playerWeaponsManager": {}, "playerCamera": {} },
          { "name": "gun", "IKWeaponSystem": {}, "soundSource": {}, "playerWeaponSystem": { "playerControllerSceneObject": "scene:somebody", "weaponsManager": "scene:somebody", "IKWeaponManager": ".", "weaponProjectile": "scene:bullet",
            "weaponSettings": { "projectilePosition": ["muzzle"], "projectilesPerShoot": 1, "projectileSpeed": 1000, "projectileDamage": 10, "clipSize": 5, "shootSoundEffect": "sounds/rifle.ogg")"
                + settings + R"( } },
            "children": [ { "name": "muzzle", "localPosition": [0, 0, 1] } ] } ])");
        playerWeaponSystem& gun = *world().first<playerWeaponSystem>();
        gun.weaponsManager->playerCameraManager = world().first<playerCamera>();
        gun.setWeaponCarryState(true, false);
        gun.setWeaponAimState(true, false);
        seconds(0.5f);
        return gun;
    }

    projectileInfo info;
    ref<sceneObject> bullet;
};

TEST_F(projectileFlightsTests, whatFallsGoesThroughAsManyAsWhatFlies) {
    info.breakThroughObjects = info.useGravityOnLaunch = true;
    info.numberOfImpacts = 3;
    const ref<hurtable> targets[] = {makeTarget(1), makeTarget(2), makeTarget(3), makeTarget(4)};
    take()->initializeProjectile();
    seconds(0.5f);
    for (int i = 0; i < 4; ++i) EXPECT_EQ(targets[i]->hits, i < 3) << i;
}

TEST_F(projectileFlightsTests, whatFallsAfterAHitFallsBehindWhatItWentThrough) {
    info.breakThroughObjects = info.useGraivtyOnImpact = true;
    info.numberOfImpacts = 3;
    makeTarget(1);
    const auto flight = take();
    flight->initializeProjectile();
    seconds(0.6f);
    EXPECT_LT(flight->object().transform.position().y, -0.5f);
}

TEST_F(projectileFlightsTests, aBombBurstsThoughWhomItSticksInHasDied) {
    makeBullet("projectileSystem", R"("useEventOnExplosion": true, "evenOnExplosion": [ { "call": "hear", "with": "bang" } ])");
    info.isExplosive = info.useExplosionDelay = info.adhereToSurface = true;
    info.explosionDelay = 1;
    const auto target = makeTarget(3);
    const auto flight = take();
    flight->initializeProjectile();
    seconds(0.4f);
    ASSERT_TRUE(flight->isAttached());
    target->dead = true;
    seconds(1);
    EXPECT_EQ(flight->object().get<witness>()->take(), "bang");
}

TEST_F(projectileFlightsTests, aSpearDoesNotHangInTheAirWithoutTheBodyThatItCarried) {
    makeBullet("spearProjectile", R"("abilityFunctionName": "checkObjectDetected")");
    info.projectileWithAbility = info.killInOneShot = true;
    for (const bool rises : {false, true}) {
        SCOPED_TRACE(rises ? "he rises" : "he is put away");
        const auto victim = build(
                R"({ "name": "victim", "template": "characterBody", "localPosition": [0, 0, 2], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
        frames(5);
        const auto spear = take({0, 1.2f, 0});
        spear->initializeProjectile();
        seconds(0.3f);
        const auto hips = victim->get<ragdollActivator>()->getRootMotion();
        ASSERT_EQ(hips->parent(), &spear->object().transform);
        if (rises) victim->getBelow<health>()->resurrect();
        else victim->setActive(false);
        seconds(4);
        EXPECT_EQ(hips->object().isActiveInScene(), rises);
        EXPECT_FALSE(spear->object().isActive());
        world().destroy(victim);
    }
}

TEST_F(projectileFlightsTests, whatWasCaughtBeforeItWasSeenIsSeenWhenItIsThrownBack) {
    const auto armor = build(
            R"({ "name": "armor", "boxCollider": {}, "localPosition": [0, 0, 8], "layer": "Armor Surface", "armorSurfaceSystem": {} })");
    expectAnyLog();  // the armor does not keep it yet
    info.useRaycastShootDelay = true;
    info.raycastShootDelay = 0.1f;
    const auto flight = take();
    flight->rayCastShoot(armor->get<collider>(), {0, 0, 7.5f}, vector3::forward);
    seconds(0.3f);
    ASSERT_TRUE(flight->isCaptured());
    flight->returnBullet({}, armor);
    EXPECT_TRUE(flight->bulletMesh->isActive());
}

TEST_F(projectileFlightsTests, theNextFlightIsAsItsTemplateHasIt) {
    makeBullet("projectileSystem", R"("rotationSpeed": 30)");
    for (const bool again : {false, true}) {
        info.setProjectileMeshRotationToFireRotation = !again;  // a second weapon shoots the same
        const auto flight = take();
        flight->projectileLocalRotation = {0, 0, 90};
        flight->initializeProjectile();
        EXPECT_EQ(flight->rotationSpeed, 30) << again;
        EXPECT_NEAR(flight->bulletMesh->transform.up().y, again, 0.01f);
        flight->destroyProjectile();
    }
}

TEST_F(projectileFlightsTests, aFlashIsDrawnByTheCameraOfTheViewInWhichItIsFired) {
    playerWeaponSystem& gun = firearm(R"(, "setShootParticlesLayerOnFirstPerson": true)");
    const auto flash = gun.weaponSettings.shootParticles = build(R"({ "name": "flash", "active": false, "lightSource": {} })");
    gun.weaponsManager->weaponsLayer = "Armor Surface";
    for (const bool inFirstPerson : {true, false}) {
        gun.weaponsManager->playerCameraManager->firstPersonActive = inFirstPerson;
        gun.setWeaponCarryState(!inFirstPerson, inFirstPerson);
        gun.shootWeapon(!inFirstPerson, true);
        const auto shown = gun.weaponSettings.projectilePosition.front()->child(0);
        EXPECT_EQ(shown->object().layer() != flash->layer(), inFirstPerson);
        seconds(1.5f);
    }
}

TEST_F(projectileFlightsTests, soundsOfTheirOwnNeedNoTemplate) {
    playerWeaponSystem& gun = firearm(R"(, "useSoundsPool": true, "maxSoundsPoolAmount": 2)");
    EXPECT_NO_THROW(gun.shootWeapon(true, true));
    EXPECT_EQ(gun.getProjectilesInMagazine(), 4);
}

TEST_F(projectileFlightsTests, noNumberOfZonesStopsAShot) {
    for (const bool atOnce : {false, true}) {
        playerWeaponSystem& gun = firearm();
        gun.weaponSettings.useRayCastShoot = atOnce;
        for (int i = 0; i < 70; ++i)
            build(R"({ "name": "zone", "boxCollider": { "isTrigger": true, "size": [1, 1, 0.05] }, "localPosition": [0, 0, )"
                    + toText(1.5f + 0.1f * i) + "] }");
        gun.shootWeapon(true, true);
        seconds(0.2f);
        EXPECT_EQ(world().first<hurtable>()->hits, 1) << atOnce;
        world().clear(true);
    }
}

TEST_F(projectileFlightsTests, anEndlessMagazineFlashesAtEachMuzzle) {
    build(R"([ { "name": "flash", "active": false, "witness": {} }, { "name": "stand", "soundSource": {}, "simpleWeaponSystem": { "weaponsEffectsSource": ".", "weaponSettings": { "clipSize": 1, "infiniteAmmo": true, "projectilePosition": [ ".", "." ], "shootParticles": "scene:flash" } } } ])");
    seconds(0.5f);
    world().first<simpleWeaponSystem>()->shootWeapon(true);
    EXPECT_EQ(world().all<witness>().size(), 2u);
}
