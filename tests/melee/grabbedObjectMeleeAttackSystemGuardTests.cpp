#include "core/BezierSpline.h"
#include "damage/health.h"
#include "devices/world/doorSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "melee/meleeWeaponRangeAttacksManager.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "tests/camera/viewTest.h"
#include "tests/character/testCharacter.h"
#include "weapons/firing/simpleWeaponSystem.h"

/// Somebody with an axe in hand: it was never taken, only armed.
class guards : public characterScene {
protected:
    void arm(vector3 place = {}) {
        makeCharacter(place);
        const ref<sceneObject> body = &character->object();
        life = body->add<health>();
        fighter = body->add<grabbedObjectMeleeAttackSystem>();
        fighter->mainPlayerController = character;
        fighter->mainHealth = life;
        fighter->playerControllerSceneObject = body;
        fighter->throwObjectRotationSpeed = 720;
        fighter->throwObjectsForceMode = forceMode::impulse;
        kind = std::make_shared<grabbedWeaponInfo>();
        kind->Name = "axe";
        fighter->grabbedWeaponInfoList = {kind};
        const auto hand = world().create("hand", body);
        hand->transform.setLocalPosition({0.3f, 1.2f, 0.4f});
        const auto thing = build(
                R"({ "name": "axe", "rigidBody": { "mass": 3, "isKinematic": true }, "grabPhysicalObjectSystem": {}, "grabPhysicalObjectMeleeAttackSystem": {
            "weaponName": "axe", "weaponInfoName": "axe", "mainHitCombat": "pivot/blade", "objectRotationPoint": "pivot", "canUseBlock": true, "blockDamageProtectionAmount": 0.75, "blockID": 3,
            "canThrowObject": true, "canReturnObject": true, "throwSpeed": 20, "returnSpeed": 20, "resetObjectRotationSpeed": 20, "maxTimeOnAirIfNoSurfaceFound": 1, "capsuleCastRadius": 0.2, "delayToThrowObject": 0.1 },
            "children": [ { "name": "pivot", "children": [ { "name": "blade", "boxCollider": { "size": [0.1, 0.3, 0.3], "isTrigger": true }, "hitCombat": {} } ] } ] })");
        thing->transform.setParent(&hand->transform, false);
        axe = thing->get<grabPhysicalObjectMeleeAttackSystem>();
        thing->get<grabPhysicalObjectSystem>()->assignObjectParent(&hand->transform);
        fighter->setNewGrabPhysicalObjectSystem(thing->get<grabPhysicalObjectSystem>());
        fighter->setNewGrabPhysicalObjectMeleeAttackSystem(axe);
        seconds(0.2f);
    }

    vector3 axeAt() const { return axe->object().transform.position(); }

    float fromHand() const { return distance(axeAt(), character->object().transform.pointToWorld({0.3f, 1.2f, 0.4f})); }

    ref<grabbedObjectMeleeAttackSystem> fighter;
    ref<grabPhysicalObjectMeleeAttackSystem> axe;
    ref<health> life;
    shared<grabbedWeaponInfo> kind;
};

TEST_F(guards, goUpWithTheKeyAndComeDownWithIt) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    arm();
    fighter->generalBlockProtectionMultiplier = 2;
    fighter->inputActivateBlock();
    EXPECT_TRUE(fighter->blockActive && life->blockDamageActive);
    EXPECT_EQ(life->blockDamageProtectionAmount, 1);
    fighter->setBlockDamageProtectionValue(true);
    EXPECT_FLOAT_EQ(life->blockDamageProtectionAmount, 0.2f);
    character->usingSubMenu = true;  // a key that is let go in a menu counts
    fighter->inputDeactivateBlock();
    EXPECT_FALSE(fighter->blockActive || life->blockDamageActive);
    fighter->inputActivateBlock();
    EXPECT_FALSE(fighter->blockActive);
}

TEST_F(guards, areDownWhenTheirWeaponIsGone) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    arm();
    fighter->inputActivateBlock();
    ASSERT_TRUE(life->blockDamageActive);
    world().destroy(&axe->object());
    frames(2);
    fighter->removeGrabPhysicalObjectMeleeAttackSystem();
    EXPECT_FALSE(fighter->blockActive || life->blockDamageActive || fighter->carryingObject);
}

TEST_F(guards, waitForThePauseAsLongAsTheyAreWanted) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    arm();
    for (const bool letGo : {false, true}) {
        fighter->disableBlockInputPausedStateWithDuration(0.2f);
        fighter->blockActivePreviously = true;
        seconds(0.35f);
        EXPECT_FALSE(fighter->blockActive);
        if (letGo) fighter->inputDeactivateBlock();  // just before it would go up
        seconds(0.3f);
        EXPECT_EQ(fighter->blockActive, !letGo);
        EXPECT_FALSE(fighter->blockActivePreviously);
        fighter->inputDeactivateBlock();
    }
}

TEST_F(guards, holdUpAShieldInTheStanceOfTheirMovement) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    arm();
    kind->weaponCanUseShield = true;
    kind->strafeIDUsed = 2, kind->strafeMovementBlockShieldID = 7;
    const auto back = world().create("back", &character->object()), arm = world().create("arm", &character->object()),
               shield = world().create("shield");
    fighter->shieldBackMountPoint = &back->transform, fighter->shieldLeftHandMountPoint = &arm->transform;
    fighter->setShieldInfo("shield", shield, {}, {}, true);
    fighter->checkIfCarryingShieldActive();
    EXPECT_EQ(shield->transform.parent(), &arm->transform);
    EXPECT_EQ(character->currentShieldActive, 1);
    character->activateOrDeactivateStrafeMode(true);
    seconds(0.1f);
    fighter->setBlockActiveState(true);
    EXPECT_EQ(character->currentStrafeID, 7);
    EXPECT_EQ(character->currentShieldActive, 2);
    fighter->drawOrSheatheShield(false);
    EXPECT_EQ(character->currentStrafeID, 2);
    EXPECT_EQ(shield->transform.parent(), &back->transform);
    EXPECT_FALSE(fighter->blockActive);
}

TEST_F(guards, throwIntoAWallAndHaveItBack) {
    atAllRates([&] {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeBox({0, 2, 10}, {20, 4, 0.2f});
        arm();
        fighter->inputThrowOrReturnObject();
        EXPECT_TRUE(fighter->objectThrown);
        seconds(1);
        EXPECT_TRUE(fighter->isAttachedToSurface && fighter->surfaceDetected);
        EXPECT_NEAR(axeAt().z, 9.9f, 0.05f);  // not in front of it, not behind
        const vector3 stuck = axeAt();
        seconds(0.5f);
        EXPECT_LT(distance(axeAt(), stuck), 0.01f);
        fighter->inputThrowOrReturnObject();
        seconds(0.1f);
        EXPECT_TRUE(fighter->returningThrownObject);
        EXPECT_GT(fromHand(), 0.5f);
        go({1, 0, 0});  // the hand moves on meanwhile
        seconds(1);
        go({});
        EXPECT_FALSE(fighter->objectThrown || axe->objectThrown || fighter->returningThrownObject);
        EXPECT_LT(fromHand(), 0.01f);
    });
}

TEST_F(guards, strikeOnceWhatTheyThrowAtAndWhatTheyPullItOutOf) {
    atAllRates([&] {
        makeBox({0, -0.5f, 0}, {60, 1, 60});
        arm();
        const auto foe = makeBox({0.3f, 1, 6}, {1, 2, 1}), passed = makeBox({0.3f, 1, 2}, {0.5f, 0.5f, 0.5f});
        const auto its = foe->add<health>(), other = passed->add<health>();
        passed->setActive(false);
        for (const auto& one : {its, other}) one->healthAmount = one->maxHealthAmount = 100;
        axe->damageOnSurfaceDetectedOnThrow = 30;
        axe->applyDamageOnSurfaceDetectedOnReturn = true, axe->damageOnSurfaceDetectedOnReturn = 10, axe->damageOnObjectReturnPath = 5;
        seconds(0.1f);
        fighter->inputThrowOrReturnObject();
        seconds(1);
        EXPECT_TRUE(fighter->isAttachedToSurface);
        EXPECT_EQ(its->healthAmount, 70);
        passed->setActive(true);
        fighter->inputThrowOrReturnObject();
        seconds(1.5f);
        EXPECT_FALSE(fighter->objectThrown);
        EXPECT_EQ(its->healthAmount, 60);
        EXPECT_EQ(other->healthAmount, 95);
        EXPECT_EQ(life->healthAmount, life->maxHealthAmount);
    });
}

TEST_F(guards, letFallWhatHitNothingOrWhoseHoldIsGone) {
    makeBox({0, -0.5f, 0}, {60, 1, 60});
    const auto wall = makeBox({0, 2, 10}, {20, 4, 0.2f});
    arm();
    const auto solid = axe->object().add<boxCollider>();
    solid->setSize({0.2f, 0.2f, 0.2f});
    solid->setEnabled(false);
    axe->mainObjectCollider = solid;
    fighter->inputThrowOrReturnObject();
    seconds(1);
    ASSERT_TRUE(fighter->isAttachedToSurface);
    world().destroy(wall);
    seconds(2);
    EXPECT_LT(axeAt().y, 0.2f);
    fighter->inputThrowOrReturnObject();
    seconds(2);
    ASSERT_FALSE(fighter->objectThrown);
    fighter->inputThrowOrReturnObject();
    seconds(1.5f);
    EXPECT_TRUE(fighter->surfaceNotFound);
    seconds(2);
    EXPECT_LT(axeAt().y, 0.2f);
}

TEST_F(guards, keepTheWeaponHoweverTheySleep) {
    makeBox({0, -0.5f, 0}, {60, 1, 60});
    arm();
    const auto sleepAndWake = [&] { character->object().setActive(false), frames(2), character->object().setActive(true), frames(2); };
    fighter->inputThrowOrReturnObject();
    sleepAndWake();
    EXPECT_FALSE(fighter->objectThrown);  // it had not left the hand
    fighter->inputThrowOrReturnObject();
    seconds(0.5f);
    sleepAndWake();
    EXPECT_TRUE(fighter->surfaceNotFound);
    fighter->inputThrowOrReturnObject();
    seconds(0.1f);
    sleepAndWake();
    EXPECT_FALSE(fighter->objectThrown);
    EXPECT_LT(fromHand(), 0.01f);
}

TEST_F(guards, haveTheWeaponBackOnACurveFromWhereverItLies) {
    makeBox({0, -0.5f, 0}, {60, 1, 60});
    makeBox({0, 2, 10}, {20, 4, 0.2f});
    arm();
    const auto path = world().create("path", &character->object())->add<BezierSpline>();
    path->points = {{}, {4, 1.5f, 6}, {2, 1.5f, 3}, {0.3f, 1.2f, 0.4f}};
    fighter->useSplineToReturnObject = axe->useSplineForReturn = true, fighter->splineToReturnObject = path;
    axe->returnSplineSpeed = 0.6f;
    fighter->inputThrowOrReturnObject();
    seconds(1);
    path->object().transform.setRotation(rotation::looking({0, 0, -1}));  // as it lay last time
    float aside = 0;
    fighter->inputThrowOrReturnObject();
    for (int i = 0; i < 60; ++i) {
        seconds(0.02f);
        aside = std::max(aside, axeAt().x);  // to the right of the way, seen from the hand
    }
    EXPECT_GT(aside, 1);
    EXPECT_FALSE(fighter->objectThrown);
    EXPECT_LT(fromHand(), 0.01f);
}

TEST_F(guards, standAsTheyDidBeforeTheirWeaponFired) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    arm();
    const auto shots = axe->object().add<meleeWeaponRangeAttacksSystem>();
    const auto kindOfShot = std::make_shared<meleeWeaponRangeAttacksSystem::rangeWeaponInfo>();
    kindOfShot->rangeWeaponID = 5;
    shots->rangeWeaponInfoList = {kindOfShot};
    expectLog("no audio source attached");
    const auto manager = character->object().add<meleeWeaponRangeAttacksManager>();
    const auto firing = std::make_shared<meleeWeaponRangeAttacksManager::rangeWeaponSystemInfo>();
    firing->rangeWeaponID = 5, firing->useStrafeMode = true, firing->strafeIDUsed = 8;
    firing->mainSimpleWeaponSystem = world().create("staff", &character->object())->add<simpleWeaponSystem>();
    manager->rangeWeaponSystemInfoList = {firing};
    manager->mainPlayerController = character;
    manager->mainGrabbedObjectMeleeAttackSystem = fighter;
    fighter->setStrafeModeState(false, 2);
    manager->setMeleeWeaponRangeAttackManagerActiveState(true);
    manager->startFireCurrentRangeWeaponByAttackRangeID(6);  // the weapon has no such shots
    EXPECT_FALSE(manager->firingCurrentSimpleWeaponSystem);
    for (int i = 0; i < 2; ++i) manager->startFireCurrentRangeWeaponByAttackRangeID(5);
    EXPECT_TRUE(manager->firingCurrentSimpleWeaponSystem);
    EXPECT_EQ(character->currentStrafeID, 8);
    manager->setMeleeWeaponRangeAttackManagerActiveState(false);
    EXPECT_FALSE(manager->firingCurrentSimpleWeaponSystem);
    EXPECT_EQ(character->currentStrafeID, 2);
    EXPECT_FALSE(character->isPlayerAiming());
}

class bladeThrowers : public viewTest {
protected:
    void throwAxe(std::string_view surroundings, float before) {
        makePlayer(surroundings);
        player = &rig->playerControllerManager->object();
        axe = build(R"({ "template": "blades/axe", "localPosition": [0.5, 0.5, 0] })");
        player->get<grabObjects>()->grabPhysicalObjectExternally(axe);
        play(0.7f);
        hands.tap(keyCode::R);
        play(before);
        ASSERT_TRUE(player->get<grabbedObjectMeleeAttackSystem>()->objectThrown);
    }

    ref<sceneObject> player, axe;
};

TEST_F(bladeThrowers, whoDieWhileItLeavesOrComesBackHaveItOnThem) {
    for (const bool comesBack : {false, true}) {
        throwAxe(R"({ "name": "wall", "localPosition": [0, 5, 12], "boxCollider": { "size": [30, 10, 0.4] } }, )", comesBack ? 1.5f : 0.1f);
        if (comesBack) hands.tap(keyCode::R), play(0.4f);
        player->get<health>()->killCharacter();
        play(0.1f);
        const auto seen = player->get<meleeWeaponsGrabbedManager>()->getCurrentWeaponMeshByName("Axe");
        ASSERT_TRUE(seen);
        EXPECT_TRUE(seen->transform.isSameOrBelow(&player->transform)) << "it hangs in the air";
        world().clear(true);
    }
}

TEST_F(bladeThrowers, seeItGoWithTheDoorItSticksIn) {
    for (const std::string door : {"turningDoor", "slidingDoor"}) {
        throwAxe(R"({ "name": "door", "template": "playground/doors/)" + door + R"(", "localPosition": [0.45, 0, 5] }, )", 1.5f);
        const vector3 stuck = axe->transform.position();
        EXPECT_GT(stuck.y, 0.3f);
        world().find("door")->get<doorSystem>()->changeDoorsStateByButton();
        play(2);
        EXPECT_GT(distance(axe->transform.position(), stuck), 0.4f) << door;
        world().clear(true);
    }
}

TEST_F(bladeThrowers, leaveNothingInTheAirWhereACrateWasAndHaveItBack) {
    throwAxe(R"({ "name": "crate", "localPosition": [0, 1.5, 5], "boxCollider": { "size": [3, 3, 1] }, "rigidBody": { "mass": 500 } }, )",
            1.5f);
    const auto arms = player->get<meleeWeaponsGrabbedManager>();
    arms->drawOrKeepMeleeWeapon(true);
    play(0.5f);
    EXPECT_TRUE(arms->getCurrentWeaponMeshByName("Axe")->transform.isSameOrBelow(&world().find("crate")->transform));
    world().destroy(world().find("crate"));
    play(0.5f);
    EXPECT_FALSE(arms->getCurrentWeaponMeshByName("Axe"));
    arms->drawOrKeepMeleeWeapon(true);
    play(2);
    EXPECT_TRUE(player->get<grabbedObjectMeleeAttackSystem>()->carryingObject);
    arms->drawOrKeepMeleeWeapon(true);
    play(0.5f);
    EXPECT_TRUE(arms->getCurrentWeaponMeshByName("Axe")->isActiveInScene());
}

TEST_F(bladeThrowers, hitTheFoeTheyHaveLockedOnToThoughHeStepsAside) {
    makePlayer(
            R"({ "name": "foe", "template": "characterBody", "tag": "enemy", "localPosition": [1, 0, 13], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } }, )");
    sceneObject& thrower = rig->playerControllerManager->object();
    const auto foe = world().find("foe")->get<health>();
    thrower.get<grabObjects>()->grabPhysicalObjectExternally(build(R"({ "template": "blades/axe", "localPosition": [0.5, 0.5, 0] })"));
    play(0.7f);
    hands.tap(keyCode::Tab);
    play(0.7f);
    ASSERT_TRUE(rig->playerControllerManager->isPlayerLookingAtTarget());
    hands.tap(keyCode::R);
    for (int i = 0; i < 60; ++i) foe->object().transform.move({0.06f, 0, 0}), play(0.02f);
    EXPECT_LT(foe->healthAmount, foe->maxHealthAmount);
}
