#include "core/remoteEventSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "platform/animation/animator.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/sceneObject.h"
#include "tests/character/testCharacter.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"
#include "weapons/bow/arrowManager.h"
#include "weapons/bow/bowHolderSystem.h"
#include "weapons/bow/bowSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/projectiles/projectileSystem.h"

class bowTests : public characterScene {
protected:
    void SetUp() override {
        makeBox({0, -0.5f, 0}, {20, 1, 20});
        makeCharacter();
        build(R"([ { "name": "twin", "position": [0, 5, 0], "soundSource": {}, "simpleWeaponSystem": { "weaponsEffectsSource": ".", "mainCameraTransform": ".", "weaponProjectile": "arrow",
                "weaponSettings": { "infiniteAmmo": true, "clipSize": 3, "fireRate": 0.1, "projectilesPerShoot": 1, "projectileDamage": 10, "projectileSpeed": 20, "projectilePosition": [ "muzzle" ] } },
            "children": [ { "name": "muzzle", "position": [0, 5, 1] },
                { "name": "arrow", "active": false, "rigidBody": {}, "projectileSystem": {}, "arrowProjectile": { "useGravityOnArrow": false } } ] },
            { "name": "held", "bowHolderSystem": { "bowWeaponID": 7, "canUseMultipleArrowType": true, "bowWeaponIDList": [ 7, 9 ] } } ])");
        const auto hand = character->object().add<grabbedObjectMeleeAttackSystem>();
        hand->currentGrabbedObjectTransform = &world().find("held")->transform;
        hand->carryingObject = true;
        bow = character->object().add<bowSystem>();
        bow->mainPlayerController = character;
        bow->mainGrabbedObjectMeleeAttackSystem = hand;
        bow->bowWeaponSystemInfoList.resize(2);
        bow->bowWeaponSystemInfoList[0].bowWeaponID = 7;
        bow->bowWeaponSystemInfoList[0].usePullBowMultipliers = true;
        bow->bowWeaponSystemInfoList[0].mainSimpleWeaponSystem = twin = world().find("twin")->get<simpleWeaponSystem>();
        bow->bowWeaponSystemInfoList[1].bowWeaponID = 9;
        seconds(2.1f);
        bow->setBowActiveState(true);
    }

    ref<projectileSystem> shootAfterPull(float time) {
        bow->setPullBowState(true);
        seconds(time);
        bow->fireCurrentBowWeapon();
        bow->setPullBowState(false);
        return twin->getCurrentProjectileSystem();
    }

    ref<bowSystem> bow;
    ref<simpleWeaponSystem> twin;
};

TEST_F(bowTests, itShootsOnlyAimedAndPulledAndNotTooSoon) {
    bow->inputSetAimBowState(true);
    EXPECT_TRUE(bow->aimingBowActive);
    seconds(1.6f);
    bow->inputFireArrow();
    EXPECT_FALSE(bow->arrowIsFired);
    bow->setPullBowState(true);
    bow->inputFireArrow();
    EXPECT_TRUE(bow->arrowIsFired);
    bow->inputSetAimBowState(false);
    EXPECT_FALSE(bow->bowLoadedActive || bow->aimingBowActive);
    bow->inputSetAimBowState(true);
    bow->setPullBowState(true);
    seconds(1.4f);
    bow->inputFireArrow();
    EXPECT_FALSE(bow->arrowIsFired);
    seconds(0.7f);
    bow->inputFireArrow();
    EXPECT_TRUE(bow->arrowIsFired);
}

TEST_F(bowTests, thePullChangesOneFlightOnly) {
    const auto first = shootAfterPull(1);
    ASSERT_TRUE(first);
    EXPECT_NEAR(first->currentProjectileInfo.projectileDamage, 11, 0.05f);
    const auto arrow = first->object().get<arrowProjectile>();
    EXPECT_NEAR(arrow->gravityForceDownAmount, 100, 2);
    bow->setPullBowState(true);
    seconds(0.2f);
    bow->setPullBowState(false);  // let down without a shot
    EXPECT_NEAR(first->currentProjectileInfo.projectileDamage, 11, 0.05f);
    first->destroyProjectile();
    const auto second = shootAfterPull(4);
    ASSERT_TRUE(second);
    EXPECT_EQ(second->object().get<arrowProjectile>()->gravityForceDownAmount, 5);
}

TEST_F(bowTests, kindsOfArrowsChangeInTurnButNotWhileAiming) {
    bow->inputChangeArrowType();
    EXPECT_EQ(bow->currentBowWeaponID, 9);
    bow->inputSetAimBowState(true);
    bow->inputChangeArrowType();
    EXPECT_EQ(bow->currentBowWeaponID, 9);
    bow->inputSetAimBowState(false);
    bow->inputChangeArrowType();
    EXPECT_EQ(bow->currentBowWeaponID, 7);
}

TEST_F(bowTests, whoPutsItAwayLoadedGetsAllBack) {
    bow->loadedBowMovementID = 3;
    bow->inputSetAimBowState(true);
    EXPECT_EQ(character->getCurrentStrafeIDValue(), 3);
    bow->setBowActiveState(false);
    EXPECT_FALSE(bow->bowLoadedActive || bow->aimingBowActive);
    EXPECT_EQ(character->getCurrentStrafeIDValue(), 0);
    EXPECT_FALSE(twin->isEnabled());
    bow->setBowActiveState(true);
    bow->inputSetAimBowState(true);
    bow->setEnabled(false);
    EXPECT_FALSE(bow->bowLoadedActive || bow->aimingBowActive);
}

TEST_F(bowTests, itIsLoadedAndLoweredOnce) {
    const auto ears = character->object().add<witness>();
    bow->eventOnStartAim.bindWithArgument(ears, "hear", anyValue(std::string("up")));
    bow->eventOnEndAim.bindWithArgument(ears, "hear", anyValue(std::string("down")));
    bow->inputSetAimBowState(true);
    bow->inputSetAimBowState(true);
    bow->cancelBowState();
    bow->inputSetAimBowState(false);
    EXPECT_EQ(ears->heard, "up down");
}

TEST_F(bowTests, itsArrowsKnowTheSurfacesOfTheirKindWithoutAnyPull) {
    auto& kind = bow->bowWeaponSystemInfoList[0];
    kind.usePullBowMultipliers = false;
    kind.checkSurfaceTypeDetected = true;
    kind.arrowSurfaceTypeInfoList.resize(1);
    const auto shot = shootAfterPull(0.1f);
    ASSERT_TRUE(shot);
    EXPECT_EQ(shot->object().get<arrowProjectile>()->arrowSurfaceTypeInfoList.size(), 1u);
}

TEST_F(bowTests, itsPanelGoesWithIt) {
    const auto arrows = character->object().add<arrowManager>();
    arrows->arrowInfoPanel = build(R"({ "name": "panel" })");
    bow->mainArrowManager = arrows;
    bow->setBowActiveState(false);
    EXPECT_FALSE(arrows->arrowInfoPanel->isActive());
}

TEST_F(bowTests, aimingInTheAirSlowsTimeUntilHeLands) {
    build(R"({ "name": "slow motion", "timeBullet": { "timeBulletEnabled": true } })");
    character->object().transform.setPosition({0, 3, 0});
    frames(3);
    ASSERT_FALSE(character->isPlayerOnGround());
    bow->activateBulletTimeOnAir = true;
    bow->bulletTimeScale = 0.5f;
    bow->inputSetAimBowState(true);
    frames(2);
    EXPECT_FLOAT_EQ(gameTime().scale, 0.5f);
    seconds(3);
    EXPECT_TRUE(character->isPlayerOnGround() && bow->aimingBowActive);
    EXPECT_FLOAT_EQ(gameTime().scale, 1);
}

class arrowTests : public testScene {
protected:
    ref<arrowProjectile> shoot() {
        const auto made = build(
                R"({ "name": "shot", "position": [0, 5, 0], "rigidBody": { "mass": 0.1 }, "sphereCollider": { "radius": 0.05 }, "arrowProjectile": { "useGravityOnArrow": false },
            "projectileSystem": { "useEventOnImpact": true, "sendObjectDetectedOnImpactEvent": true, "objectDetectedOnImpactEvent": [ { "call": "checkObjectDetected" } ] }, "children": [ { "name": "mesh" }, { "name": "spent", "active": false, "boxCollider": {} } ] })");
        const auto shot = made->get<projectileSystem>();
        shot->currentProjectileInfo.projectileSpeed = 20;
        shot->currentProjectileInfo.targetToDamageLayer = layerMask::all;
        shot->currentProjectileInfo.projectilesPoolEnabled = false;
        shot->initializeProjectile();
        return made->get<arrowProjectile>();
    }
};

TEST_F(arrowTests, itSinksNoseFirstAndSticksInWhatMoves) {
    atAllRates([&] {
        const auto thing = build(
                R"({ "name": "thing", "position": [0, 5, 10], "boxCollider": { "size": [4, 4, 1] }, "rigidBody": { "useGravity": false, "mass": 100 } })");
        const auto arrow = shoot();
        seconds(0.3f);
        EXPECT_LT(arrow->object().transform.position().y, 4.95f);
        EXPECT_LT(arrow->object().transform.forward().y, -0.01f);
        seconds(0.5f);
        ASSERT_TRUE(arrow);
        EXPECT_EQ(arrow->object().parent(), thing);
        EXPECT_TRUE(arrow->object().get<projectileSystem>()->isAttached());
    });
}

TEST_F(arrowTests, aHardSurfaceThrowsItOffOrTurnsItIntoAPickup) {
    build(R"({ "name": "shield", "position": [0, 5, 10], "boxCollider": { "size": [4, 4, 1] }, "meleeAttackSurfaceInfo": { "surfaceName": "Metal" } })");
    arrowSurfaceTypeInfo metal;
    metal.Name = "Metal";
    metal.isObstacle = metal.arrowBounceOnSurface = true;
    const auto falling = shoot();
    falling->setArrowSurfaceTypeInfoList({metal});
    seconds(0.6f);
    ASSERT_TRUE(falling->object().get<projectileSystem>()->isSpent());
    const float height = falling->object().transform.position().y;
    seconds(0.3f);
    EXPECT_LT(falling->object().transform.position().y, height - 0.1f);

    metal.dropArrowPickupOnBounce = true;
    const auto dropped = shoot();
    dropped->setArrowSurfaceTypeInfoList({metal});
    seconds(0.8f);
    EXPECT_FALSE(dropped);
}

TEST_F(arrowTests, aSeekingOneFliesStraight) {
    const auto arrow = shoot();
    arrow->object().get<projectileSystem>()->currentProjectileInfo.isSeeker = true;
    seconds(0.5f);
    EXPECT_FALSE(arrow->applyArrowForces);
    EXPECT_NEAR(arrow->object().transform.position().y, 5, 0.01f);
}

TEST_F(arrowTests, itStaysInAWall) {
    build(R"({ "name": "wall", "position": [0, 5, 10], "boxCollider": { "size": [4, 4, 1] } })");
    const auto arrow = shoot();
    seconds(0.8f);
    ASSERT_TRUE(arrow);
    const vector3 place = arrow->object().transform.position();
    EXPECT_NEAR(place.z, 9.5f, 0.3f);
    seconds(0.5f);
    ASSERT_TRUE(arrow);
    EXPECT_EQ(arrow->object().transform.position(), place);
}

/// One that had lain on the ground before was solid still: it pushed its victim about, and through a wall.
TEST_F(arrowTests, itIsNotSolidInWhomItHits) {
    build(R"({ "name": "thing", "position": [0, 5, 10], "boxCollider": { "size": [4, 4, 1] }, "rigidBody": { "useGravity": false, "mass": 100 } })");
    const auto arrow = shoot();
    seconds(0.8f);
    ASSERT_TRUE(arrow && arrow->object().parent());
    EXPECT_FALSE(arrow->object().getBelow<boxCollider>(true)->isEnabled());
}

TEST_F(arrowTests, itSettlesInALimb) {
    const auto victim = build(
            R"({ "template": "characterBody", "playerController": { "usedByAI": true }, "localPosition": [0, 3.8, 8], "rigidBody": { "isKinematic": true } })");
    frames(2);
    const auto arrow = shoot();
    for (int i = 0; i < 50 && !arrow->object().parent(); ++i) frames(1);
    const transform& place = arrow->object().transform;
    ASSERT_TRUE(place.parent());
    EXPECT_TRUE(place.parent()->isSameOrBelow(&victim->transform));
    EXPECT_NE(place.parent(), &victim->transform);
    seconds(3);
    ASSERT_TRUE(arrow);
    EXPECT_LT(distance(place.position() + place.forward() * 0.15f, place.parent()->position()), 0.02f);

    const auto second = shoot();
    for (int i = 0; i < 50 && !second->object().parent(); ++i) frames(1);
    second->object().transform.setParent({});  // as he dies, say
    const vector3 there = second->object().transform.position();
    frames(10);
    EXPECT_LT(distance(second->object().transform.position(), there), 0.5f) << "it flew to the middle of the world";
}

class archers : public playerScene {};

TEST_F(archers, bendWithTheirAim) {
    makePlayer();
    seconds(0.5f);
    body->get<remoteEventSystem>()->callRemoteEvent("Take Bow");
    seconds(1);
    part<bowSystem>()->inputSetAimBowState(true);
    const auto chest = body->getBelow<animator>(true)->bone(bodyBone::chest);
    for (const float look : {-1.f, 2.f}) {
        for (int i = 0; i < 12; ++i) hands.moveMouse({0, look * 10}), frames(1);
        seconds(1);
        EXPECT_GT(-look * chest->up().z, 0.3f);
    }
}
