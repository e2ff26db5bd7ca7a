#include "damage/applyDamage.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "weapons/projectiles/blackHoleProjectile.h"
#include "weapons/projectiles/plasmaCutterProjectile.h"
#include "weapons/projectiles/plasmaCutterSystem.h"
#include "weapons/projectiles/spearProjectile.h"

/// Black holes, spears and cutters, shot at a thing ten metres ahead.
class largeProjectiles : public testScene {
protected:
    template <class T>
    ref<T> shoot(const std::string& kind, const std::string& settings, float height = 0) {
        const auto made = build(R"({ "name": "shot", "localPosition": [0, )" + toText(height) + R"(, 0], ")" + kind + R"(": { )" + settings
                + R"( }, "rigidBody": { "mass": 0.1 }, "sphereCollider": { "radius": 0.05, "isTrigger": true }, "children": [ { "name": "mesh" } ] })");
        const auto shot = made->get<T>();
        projectileInfo& info = shot->currentProjectileInfo;
        info.projectileSpeed = 20;
        info.targetToDamageLayer = layerMask::all;
        info.projectileWithAbility = true;
        info.explosionForce = 500;
        info.explosionRadius = 30;
        shot->initializeProjectile();
        return shot;
    }

    ref<blackHoleProjectile> openHole(float height = 0) {
        return shoot<blackHoleProjectile>("blackHoleProjectile",
                R"("abilityFunctionNameAtStart": "activateProjectileAbility", "tagToLocate": ["loose"], "stopBulletTimer": 0.1, "timeToOpenBlackHoleAfterShoot": 0.1, "timeToCloseBlackHole": 3, "blackHoleDuration": 4)",
                height);
    }

    ref<sceneObject> thing(const std::string& tag, float x) {
        return build(R"({ "name": "thing", "tag": ")" + tag + R"(", "localPosition": [)" + toText(x)
                + R"(, 0, 2], "boxCollider": {}, "rigidBody": {} })");
    }
};

TEST_F(largeProjectiles, aBlackHoleHoldsWhatItMayPullThenThrowsItOut) {
    atAllRates([&] {
        const auto loose = thing("loose", 10), other = thing("Untagged", -10);
        const auto hole = openHole();
        seconds(2.5f);
        ASSERT_TRUE(hole);
        EXPECT_LT(distance(loose->transform.position(), hole->object().transform.position()), 4.1f);
        EXPECT_FALSE(loose->get<rigidBody>()->useGravity);
        EXPECT_NEAR(other->transform.position().x, -10, 0.01f);
        seconds(1);
        EXPECT_TRUE(loose->get<rigidBody>()->useGravity);
        EXPECT_GT(length(loose->get<rigidBody>()->velocity()), 1);
        seconds(1);
        EXPECT_FALSE(hole);
    });
}

TEST_F(largeProjectiles, aBlackHolePullsInCharactersAndHurtsThem) {
    build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } })");
    const auto victim = build(
            R"({ "name": "victim", "tag": "loose", "template": "characterBody", "localPosition": [12, 0, 4], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    seconds(0.5f);
    const float healthy = applyDamage::getCurrentHealthAmount(victim);
    const auto hole = openHole(3);
    hole->currentProjectileInfo.projectileDamage = 1;
    seconds(2.5f);
    const auto hips = victim->get<ragdollActivator>()->getRootMotion();
    EXPECT_LT(distance(hips->position(), hole->object().transform.position()), 5);
    EXPECT_LT(applyDamage::getCurrentHealthAmount(victim), healthy - 2);
    EXPECT_TRUE(victim->get<ragdollActivator>()->isRagdollActive());  // nobody gets up in there
}

/// Who had got up in one flew into the sky from his next fall.
TEST_F(largeProjectiles, whoWasInABlackHoleFallsAsUsualAfterwards) {
    build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } })");
    const auto victim = build(
            R"({ "name": "victim", "tag": "loose", "template": "characterBody", "localPosition": [2, 0, 2], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })")
                                ->get<ragdollActivator>();
    seconds(0.5f);
    const auto hole = openHole(1);
    hole->timeToCloseBlackHole = hole->blackHoleDuration = 8;
    seconds(16);
    ASSERT_TRUE(!hole && !victim->isRagdollActive());
    applyDamage::pushCharacterWithoutForce(&victim->object());
    EXPECT_TRUE(victim->getHipsRigidbody()->useGravity);
}

TEST_F(largeProjectiles, aBlackHoleLeavesTheWeightlessWeightless) {
    const auto loose = thing("loose", 6);
    loose->get<rigidBody>()->setUseGravity(false);
    const auto hole = openHole();
    seconds(1);
    EXPECT_FALSE(loose->get<rigidBody>()->useGravity);
    world().destroy(&hole->object());
    frames(2);
    EXPECT_FALSE(loose->get<rigidBody>()->useGravity);
}

TEST_F(largeProjectiles, aSecondBlackHoleEndsTheFirst) {
    const auto loose = thing("loose", 3);
    const auto first = openHole();
    seconds(1);
    ASSERT_FALSE(loose->get<rigidBody>()->useGravity);
    const auto second = openHole();
    EXPECT_TRUE(loose->get<rigidBody>()->useGravity);
    frames(2);
    EXPECT_FALSE(first);
    EXPECT_TRUE(second);
}

TEST_F(largeProjectiles, aSpearSticksInWhatMoves) {
    const auto target = thing("Untagged", 0);
    target->get<rigidBody>()->setUseGravity(false);
    const auto spear = shoot<spearProjectile>("spearProjectile", R"("abilityFunctionName": "checkObjectDetected")");
    seconds(0.3f);
    ASSERT_TRUE(spear->isSpent());
    EXPECT_EQ(spear->object().parent(), target);
}

TEST_F(largeProjectiles, aSpearCarriesWhomItKillsToTheWall) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "wall", "localPosition": [0, 2, 6.5], "boxCollider": { "size": [20, 8, 1] } } ])");
    const auto victim = build(
            R"({ "name": "victim", "template": "characterBody", "localPosition": [0, 0, 2], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    seconds(0.5f);
    const auto spear = shoot<spearProjectile>("spearProjectile",
            R"("abilityFunctionName": "checkObjectDetected", "layer": "all", "currentProjectileInfo": { "killInOneShot": true })", 1.2f);
    seconds(1);
    ASSERT_TRUE(spear && spear->carryingRagdoll);
    EXPECT_TRUE(spear->surfaceFound);
    const auto hips = victim->get<ragdollActivator>()->getRootMotion();
    EXPECT_NEAR(hips->position().z, 5, 0.15f);
    world().destroy(&spear->object());
    seconds(3);
    ASSERT_TRUE(hips);
    EXPECT_LT(hips->position().y, 0.5f);
}

TEST_F(largeProjectiles, whomASpearCarriesIntoTheOpenFalls) {
    build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 200] } })");
    const auto victim = build(
            R"({ "name": "victim", "template": "characterBody", "localPosition": [0, 0, 2], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    seconds(0.5f);
    const auto spear = shoot<spearProjectile>("spearProjectile",
            R"("abilityFunctionName": "checkObjectDetected", "carryinRagdollSpeedMultiplier": 0.5, "currentProjectileInfo": { "killInOneShot": true, "useDisableTimer": true, "noImpactDisableTimer": 2 })",
            1.2f);
    seconds(1);
    ASSERT_TRUE(spear && spear->carryingRagdoll);
    seconds(4);
    EXPECT_FALSE(spear);
    EXPECT_LT(victim->get<ragdollActivator>()->getRootMotion()->position().y, 0.5f);
}

TEST_F(largeProjectiles, aSpearGoesWithTheCharacterThatItCarries) {
    const auto victim = build(
            R"({ "name": "victim", "template": "characterBody", "localPosition": [0, 0, 2], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    const auto spear = shoot<spearProjectile>("spearProjectile",
            R"("abilityFunctionName": "checkObjectDetected", "currentProjectileInfo": { "killInOneShot": true, "projectilesPoolEnabled": true })",
            1.2f);
    seconds(0.3f);
    ASSERT_TRUE(spear->carryingRagdoll);
    const auto hips = victim->get<ragdollActivator>()->getRootMotion();
    world().destroy(victim);
    frames(3);
    EXPECT_FALSE(hips);
    EXPECT_FALSE(spear && spear->carryingRagdoll);
}

TEST_F(largeProjectiles, aCutterPushesWhatItMeetsAndEnds) {
    const auto target = thing("Untagged", 0);
    const auto cutter = shoot<plasmaCutterProjectile>("plasmaCutterProjectile",
            R"("abilityFunctionName": "checkObjectDetected", "applyForcesOnObjectsDetected": true, "addForceMultiplier": 5, "forceMode": "impulse")");
    seconds(0.3f);
    EXPECT_FALSE(cutter);
    EXPECT_NEAR(target->get<rigidBody>()->velocity().z, 5, 0.2f);
}

TEST_F(largeProjectiles, aCutterEndsWithTheLastThingThatItMayCut) {
    for (const char* z : {"3", "5", "7", "9"})
        build(R"({ "name": "slab", "localPosition": [0, 0, )" + std::string(z)
                + R"(], "boxCollider": { "size": [2, 2, 0.1] }, "witness": {}, "surfaceToSlice": { "useEventOnCut": true, "eventOnCut": [{ "call": "hearNothing" }], "objectIsCharacter": true } })");
    const auto cutter = shoot<plasmaCutterProjectile>("plasmaCutterProjectile",
            R"("abilityFunctionName": "checkObjectDetected", "cutMultipleTimesActive": true, "useCutLimit": true, "cutLimit": 3)");
    seconds(0.7f);
    EXPECT_FALSE(cutter);
    std::string cut;
    for (const auto& slab : world().all<witness>()) cut += slab->heard;
    EXPECT_EQ(cut, "---");
}

/// Cuts a thing as if its mesh had come apart in these two.
struct openCutter : plasmaCutterProjectile {
    static void cut(plasmaCutterProjectile& by, ref<sceneObject> whole, ref<sceneObject> left, ref<sceneObject> right) {
        (by.*&openCutter::replaceWithHalves)(*whole->get<surfaceToSlice>(), left, right);
    }
};

TEST_F(largeProjectiles, ofWhatStandsStillTheSmallerPieceFalls) {
    const auto wall = build(
            R"({ "name": "wall", "localPosition": [0, 3, 2], "surfaceToSlice": { "useBoxCollider": true, "useLimitedNumberOfCuts": true, "limitedNumberOfCuts": 1, "setNewTagOnCut": true, "newTagOnCut": "loose" } })");
    const auto big = build(R"({ "name": "big", "meshRenderer": { "mesh": "box 1 1 1" } })"),
               small = build(R"({ "name": "small", "meshRenderer": { "mesh": "box 1 1 1" } })");
    const auto cutter = shoot<plasmaCutterProjectile>("plasmaCutterProjectile", "");
    openCutter::cut(*cutter, wall, small, big);
    EXPECT_FALSE(wall->isActive());
    EXPECT_TRUE(small->get<rigidBody>());
    EXPECT_FALSE(big->get<rigidBody>());
    EXPECT_EQ(big->transform.position(), wall->transform.position());
    EXPECT_EQ(big->tag(), "loose");
    EXPECT_FALSE(big->get<surfaceToSlice>()->sliceCanBeActivated(-1));
}

TEST_F(largeProjectiles, aRotorStandsUprightAndLevelInTurnAlsoAfterAStop) {
    const auto rotor =
            build(R"({ "name": "rotor", "plasmaCutterSystem": { "mainRotor": ".", "useFixedVerticalHorizontalRotations": true } })");
    const auto cutter = rotor->get<plasmaCutterSystem>();
    for (const float angle : {90.f, 0.f, 90.f}) {
        cutter->changeRotorRotation();
        seconds(cutter->rotationSpeed > 0 ? 0.5f : 2.1f);  // slowly without a speed of its own
        cutter->rotationSpeed = 5;
        EXPECT_LT(angleBetween(rotor->transform.rotation(), rotation::fromEuler({0, 0, angle})), 0.3f);
    }
    cutter->changeRotorRotation();
    cutter->stopChangeRotorRotation();
    EXPECT_FALSE(cutter->rotating);
    cutter->changeRotorRotation();
    rotor->setActive(false);  // put away in the middle of it
    EXPECT_FALSE(cutter->rotating);
}

TEST_F(largeProjectiles, aBlackHoleGivesNobodyAWeightThatItHasNotTaken) {
    const auto far =
            build(R"({ "name": "far", "tag": "loose", "position": [20, 0, 2], "boxCollider": {}, "rigidBody": {} })")->get<rigidBody>();
    const auto hole = build(
            R"({ "name": "hole", "rigidBody": { "mass": 0.1 }, "sphereCollider": { "radius": 0.05, "isTrigger": true }, "children": [ { "name": "mesh" } ],
        "blackHoleProjectile": { "tagToLocate": ["loose"], "stopBulletTimer": 0.1, "timeToOpenBlackHoleAfterShoot": 0.1, "blackHoleAttractionForce": 1 } })")
                              ->get<blackHoleProjectile>();
    hole->initializeProjectile();
    hole->activateProjectileAbility();
    seconds(0.4f);
    ASSERT_EQ(hole->rigidbodiesToAbsorve.size(), 1u);
    far->setUseGravity(false);  // it has come into a room without any
    seconds(0.4f);
    ASSERT_TRUE(hole->blackHoleCloseActivated);
    EXPECT_FALSE(far->useGravity);
}

TEST_F(largeProjectiles, aCutterThatFliesOnEndsInAWall) {
    build(R"([ { "name": "wall", "position": [0, 0, 5], "boxCollider": { "size": [5, 5, 1] } }, { "name": "behind", "position": [0, 0, 8], "boxCollider": {}, "hurtable": {} } ])");
    const auto cutter = build(
            R"({ "name": "cutter", "rigidBody": { "mass": 0.1 }, "sphereCollider": { "radius": 0.05, "isTrigger": true }, "children": [ { "name": "mesh" } ],
        "plasmaCutterProjectile": { "abilityFunctionName": "checkObjectDetected", "cutMultipleTimesActive": true, "activateDamageOnSlice": true, "damageAmountToApplyOnSlice": 5, "currentProjectileInfo": { "projectileSpeed": 20, "projectileWithAbility": true } } })");
    cutter->get<plasmaCutterProjectile>()->initializeProjectile();
    seconds(1);
    EXPECT_EQ(world().find("behind")->get<hurtable>()->hits, 0);
}
