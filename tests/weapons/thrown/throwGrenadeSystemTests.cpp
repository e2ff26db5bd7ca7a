#include "blocks/repeatedHits.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "devices/lasers/laser.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/ui/uiText.h"
#include "tests/inventory/pocketTest.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "weapons/firing/weaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/projectiles/laserMine.h"
#include "weapons/thrown/launchTrayectory.h"
#include "weapons/thrown/launchedObjects.h"
#include "weapons/thrown/manualDetonationMineObject.h"
#include "weapons/thrown/manualDetonationMineSystem.h"
#include "weapons/thrown/throwGrenadeSystem.h"
#include "weapons/thrown/throwObjectTrayectorySystem.h"

class throwTests : public testScene {};

TEST_F(throwTests, theArcBendsUpBetweenTheHandAndWhatOneLooksAt) {
    build(R"({ "name": "wall", "position": [0, 0, 20.5], "boxCollider": { "size": [9, 9, 1] } })");
    const auto thrower = build(R"({ "name": "thrower", "lineDrawer": {},
        "launchTrayectory": { "numberOfPoints": 10, "width": 0.2, "shootPosition": "hand", "mainCameraTransform": "eye" },
        "children": [ { "name": "hand" }, { "name": "eye", "localPosition": [0, 0, -3] } ] })");
    const auto arc = thrower->get<launchTrayectory>();
    arc->character = &thrower->transform;
    const auto line = thrower->get<lineDrawer>();
    frames(2);
    EXPECT_FALSE(line->isEnabled());
    arc->changeParableState(true);
    frames(1);
    ASSERT_EQ(line->pointCount(), 11);
    EXPECT_LT(distance(line->points[0], {}), 0.01f);
    EXPECT_LT(distance(line->points[5], {0, 20 * length(worldGravity()) / 65, 10}), 0.01f);
    EXPECT_LT(distance(line->points[10], {0, 0, 20}), 0.01f);
    EXPECT_EQ(line->startWidth, 0.2f);

    thrower->transform.find("eye")->setLocalEulerAngles({0, 180, 0});
    frames(1);
    EXPECT_FALSE(line->isEnabled()) << "nothing to be seen there";
    arc->useMaxDistanceWhenNoSurfaceFound = true;
    arc->maxDistanceWhenNoSurfaceFound = 8;
    frames(1);
    EXPECT_TRUE(line->isEnabled());
    EXPECT_NEAR(line->points[10].z, -11, 0.01f);
    thrower->setActive(false);
    thrower->setActive(true);
    frames(1);
    EXPECT_FALSE(line->isEnabled()) << "nobody aims any longer";
}

TEST_F(throwTests, aBeamPulsesBetweenItsWidths) {
    const auto beam = build(R"({ "name": "beam", "lineDrawer": {}, "laser": { "maxWidth": 0.5, "minWidth": 0.4, "pulseSpeed": 1 } })");
    float least = 9, most = 0;
    for (int i = 0; i < 150; ++i) {
        frames(1);
        beam->get<laser>()->animateLaser();
        least = std::min(least, beam->get<lineDrawer>()->startWidth);
        most = std::max(most, beam->get<lineDrawer>()->endWidth);
    }
    EXPECT_NEAR(least, 0.2f, 0.001f);
    EXPECT_NEAR(most, 0.5f, 0.02f);
}

TEST_F(throwTests, onlyOneMineWaitsForItsKey) {
    const auto hand = build(
            R"({ "name": "hand", "witness": {}, "manualDetonationMineSystem": { "minDelayToActivateMine": 1, "eventToPlaceNewMine": [ { "call": "hear", "with": "place" } ] } })");
    const auto mine = build(
            R"({ "name": "mine", "witness": {}, "manualDetonationMineObject": { "eventToActivateMine": [ { "call": "hear", "with": "bang" } ] } })");
    const auto keys = hand->get<manualDetonationMineSystem>();
    const auto &placed = hand->get<witness>()->heard, &bangs = mine->get<witness>()->heard;
    keys->placeNewMine();
    keys->setCurrentMine(mine);
    keys->placeNewMine();
    EXPECT_EQ(placed, "place");
    seconds(0.5f);
    keys->activateCurrentMine();
    EXPECT_EQ(bangs, "");
    seconds(0.7f);
    keys->activateCurrentMine();
    keys->activateCurrentMine();
    EXPECT_EQ(bangs, "bang");
    keys->setCurrentMine(mine);
    mine->get<manualDetonationMineObject>()->removeMine();
    keys->placeNewMine();
    EXPECT_EQ(placed, "place place");
    keys->setCurrentMine(mine);
    mine->setActive(false);  // back in its pool
    keys->placeNewMine();
    EXPECT_EQ(placed, "place place place");
    mine->setActive(true);  // somebody else's by now
    forgetPastHits(mine);
    seconds(1.1f);
    keys->activateCurrentMine();
    EXPECT_EQ(bangs, "bang");
}

TEST_F(throwTests, aLaserMineSticksAndIsUsedUpByContacts) {
    build(R"({ "name": "wall", "position": [0, 0, 5.5], "boxCollider": { "size": [9, 9, 1] } })");
    const auto mine = build(R"({ "name": "mine", "rigidBody": {}, "sphereCollider": { "radius": 0.1 },
        "laserMine": { "laserBeam": "beam", "numberOfContactsToDisable": 3, "alwaysUsesPhysics": true, "disableProjectileMeshOnImpact": false,
            "currentProjectileInfo": { "projectileSpeed": 20, "adhereToSurface": true, "scorchRayCastDistance": 2, "projectilesPoolEnabled": false } },
        "children": [ { "name": "beam" } ] })")
                              ->get<laserMine>();
    EXPECT_FALSE(mine->laserBeam->isActive());
    mine->initializeProjectile();
    seconds(1);
    ASSERT_TRUE(mine);
    EXPECT_FALSE(mine->isFlying());
    ASSERT_TRUE(mine->isPaused());
    EXPECT_TRUE(mine->isAttached());
    EXPECT_TRUE(mine->laserBeam->isActive());
    EXPECT_NEAR(mine->object().transform.position().z, 5, 0.2f);
    seconds(20);
    mine->increaseNumberOfContacts();
    mine->increaseNumberOfContacts();
    seconds(1);
    ASSERT_TRUE(mine) << "one contact is left";
    mine->increaseNumberOfContacts();
    frames(3);
    EXPECT_FALSE(mine);
}

TEST_F(throwTests, whatIsThrownLandsWhereOneLooksAndHurts) {
    atAllRates([&] {
        const auto target = build(R"({ "name": "target", "position": [0, 0, 10.5], "boxCollider": { "size": [2, 2, 1] }, "hurtable": {} })")
                                    ->get<hurtable>();
        const auto stone = build(R"({ "name": "stone", "active": false, "rigidBody": {}, "sphereCollider": { "radius": 0.1 } })");
        const auto thrower =
                build(R"({ "name": "thrower", "boxCollider": {}, "throwObjectTrayectorySystem": { "addLaunchObjectComponent": true } })");
        const auto hand = thrower->get<throwObjectTrayectorySystem>();
        hand->objectToThrow = stone;
        hand->playerControllerSceneObject = hand->playerCameraSceneObject = thrower;
        hand->mainCameraTransform = &thrower->transform;
        hand->playerCollider = thrower->get<collider>();
        frames(2);
        hand->inputInstantiateObject();
        seconds(0.2f);
        hand->inputCalculateThrowDirection();
        hand->inputThrowObject();
        seconds(0.3f);
        EXPECT_EQ(target->hits, 0);
        seconds(0.4f);
        EXPECT_EQ(target->hits, 1);
        EXPECT_GT(target->last.damageAmount, 15);
        EXPECT_EQ(target->last.attacker, thrower);
        EXPECT_NEAR(target->last.damagePosition.y, 0, 0.3f);
        EXPECT_FALSE(target->last.projectile->get<launchedObjects>()) << "it hurts only once";
    });
}

TEST_F(throwTests, whoStandsOnAWallThrowsAlongIt) {
    const auto target = build(R"({ "name": "target", "position": [0, 0, 20.5], "boxCollider": { "size": [2, 2, 1] }, "hurtable": {} })")
                                ->get<hurtable>();
    const auto stone = build(R"({ "name": "stone", "active": false, "rigidBody": {}, "sphereCollider": { "radius": 0.1 } })");
    const auto thrower = build(
            R"({ "name": "thrower", "rotation": [0, 0, -90], "playerController": { "enabled": false }, "playerComponentsManager": { "mainPlayerController": "." }, "throwObjectTrayectorySystem": { "addLaunchObjectComponent": true } })");
    thrower->get<playerController>()->setCurrentNormalCharacter(vector3::right);
    const auto hand = thrower->get<throwObjectTrayectorySystem>();
    hand->objectToThrow = stone;
    hand->playerControllerSceneObject = hand->playerCameraSceneObject = thrower;
    hand->mainCameraTransform = &thrower->transform;
    hand->inputCalculateThrowDirection();
    hand->inputThrowObject();
    seconds(1.2f);
    ASSERT_EQ(target->hits, 1);
    EXPECT_LT(distance(target->last.damagePosition, {0, 0, 20}), 0.4f);
}

TEST_F(throwTests, whoHasNoGrenadeThrowsNone) {
    expectLog("No Main Inventory Manager found");
    const auto pockets = build(
            R"({ "name": "pockets", "witness": {}, "inventoryManager": {}, "uiText": { "text": "?" }, "children": [ { "name": "panel" } ],
        "throwGrenadeSystem": { "mainInventoryManager": ".", "grenadeAmountText": ".", "grenadeInfoPanel": "panel",
            "eventOnStartThrowGrenade": [ { "call": "hearNothing" } ], "eventOnConfirmThrowGrenade": [ { "call": "hearNothing" } ] } })");
    frames(1);
    EXPECT_EQ(pockets->get<uiText>()->text(), "0");
    pockets->get<throwGrenadeSystem>()->inputStartThrowGrenade();
    pockets->get<throwGrenadeSystem>()->inputConfirmThrowGrenade();
    EXPECT_EQ(pockets->get<witness>()->heard, "");
}

TEST_F(throwTests, offAWallItHurtsForAnotherSecond) {
    for (const float later : {0.5f, 1.5f}) {
        build(R"({ "name": "floor", "position": [0, -0.5, 0], "boxCollider": { "size": [9, 1, 9] } })");
        const auto stone = build(
                R"({ "name": "stone", "position": [0, 0.15, 0], "rigidBody": {}, "sphereCollider": { "radius": 0.1 }, "launchedObjects": {} })");
        seconds(0.15f + later);
        const auto target = build(R"({ "name": "target", "position": [2, 0.5, 0], "boxCollider": { "size": [1, 1, 1] }, "hurtable": {} })")
                                    ->get<hurtable>();
        stone->get<rigidBody>()->setVelocity({20, 0, 0});
        seconds(0.2f);
        EXPECT_EQ(target->hits, later < 1 ? 1 : 0);
        world().clear(true);
    }
}

TEST_F(throwTests, aMineThatEndsByTimeIsSeenUntilThen) {
    build(R"({ "name": "wall", "position": [0, 0, 5.5], "boxCollider": { "size": [9, 9, 1] } })");
    const auto mine = build(
            R"({ "name": "mine", "rigidBody": {}, "sphereCollider": { "radius": 0.1 }, "laserMine": { "disableByTime": true, "timeToDisable": 2,
        "currentProjectileInfo": { "projectileSpeed": 20, "adhereToSurface": true, "scorchRayCastDistance": 2, "projectilesPoolEnabled": false } }, "children": [ { "name": "mesh" } ] })")
                              ->get<laserMine>();
    mine->initializeProjectile();
    seconds(1);
    ASSERT_TRUE(mine && mine->isAttached());
    EXPECT_TRUE(mine->bulletMesh->isActive());
}

TEST_F(throwTests, whoCatchesAStoneCanThrowItBack) {
    const auto first = build(R"({ "name": "first", "position": [0, 0, 5], "boxCollider": {}, "hurtable": {} })"),
               second = build(R"({ "name": "second", "boxCollider": {} })");
    const auto stone = build(
            R"({ "name": "stone", "position": [0, 0, 2], "rigidBody": { "useGravity": false }, "sphereCollider": { "radius": 0.1 }, "launchedObjects": {} })");
    for (const auto& thrower : {first, second})
        stone->get<launchedObjects>()->setCurrentPlayerAndCollider(thrower, thrower->get<collider>());
    stone->get<rigidBody>()->setVelocity({0, 0, 20});
    seconds(0.5f);
    EXPECT_EQ(first->get<hurtable>()->hits, 1);
}

TEST_F(throwTests, aStoneThatTouchesSomebodyTwiceAtOnceHurtsOnce) {
    const auto target = build(
            R"({ "name": "target", "position": [0, 0, 5], "boxCollider": { "center": [0.5, 0, 0] }, "sphereCollider": { "center": [-0.5, 0, 0], "radius": 0.5 }, "health": {} })")
                                ->get<health>();
    const auto beam = build(
            R"({ "name": "beam", "position": [0, 0, 2], "rigidBody": { "useGravity": false }, "boxCollider": { "size": [2, 0.2, 0.2] }, "launchedObjects": { "removeComponentOnCollisionEnabled": false, "useCustomDamageAmount": true, "customDamageAmount": 10 } })");
    beam->get<rigidBody>()->setVelocity({0, 0, 20});
    seconds(0.5f);
    EXPECT_FLOAT_EQ(target->healthAmount, 90);
}

TEST_F(throwTests, theArcBelowABarrelKnowsWhoThrows) {
    const auto who = build(
            R"({ "name": "who", "playerWeaponsManager": {}, "children": [ { "name": "launcher", "lineDrawer": {}, "weaponSystem": {}, "launchTrayectory": {} } ] })");
    const auto launcher = world().find("who/launcher")->get<weaponSystem>();
    launcher->getWeaponComponents(who->get<playerWeaponsManager>());
    EXPECT_EQ(launcher->parable->character, &who->transform);
}

// From the hand

class throwers : public testScene {
protected:
    void SetUp() override {
        const auto stone = build(R"({ "name": "stone", "active": false, "rigidBody": {}, "sphereCollider": { "radius": 0.1 } })");
        thrower = build(R"({ "name": "thrower", "boxCollider": {}, "throwObjectTrayectorySystem": {} })");
        hand = thrower->get<throwObjectTrayectorySystem>();
        hand->objectToThrow = stone;
        hand->playerControllerSceneObject = hand->playerCameraSceneObject = thrower;
        hand->mainCameraTransform = &thrower->transform;
        hand->playerCollider = thrower->get<collider>();
    }

    ref<sceneObject> throwOne() {
        hand->inputInstantiateObject();
        const ref<sceneObject> stone = &thrower->transform.child(0)->object();
        hand->inputCalculateThrowDirection();
        hand->inputThrowObject();
        return stone;
    }

    ref<sceneObject> thrower;
    ref<throwObjectTrayectorySystem> hand;
};

TEST_F(throwers, whatWasThrownLaterLandsOnItsThrower) {
    build(R"({ "name": "wall", "position": [0, 0, 5], "boxCollider": { "size": [5, 5, 1] } })");
    const auto stone = throwOne();
    seconds(2);
    stone->transform.setPosition({0, 2, 0});
    stone->get<rigidBody>()->setVelocity({});
    seconds(1);
    EXPECT_GT(stone->transform.position().y, 0);
}

TEST_F(throwers, aHandHoldsOneThing) {
    std::vector<ref<sceneObject>> held;
    for (const char* name : {"first", "second"})
        hand->setCurrentObjectToThrow(held.emplace_back(build(R"({ "name": ")" + std::string(name)
                + R"(", "rigidBody": {}, "sphereCollider": {} })")));
    EXPECT_FALSE(held[0]->parent() == thrower && held[1]->parent() == thrower);
}

TEST_F(throwers, withoutAnythingToBeSeenItFliesAhead) {
    const auto stone = throwOne();
    seconds(0.2f);
    EXPECT_GT(stone->transform.position().z, 1);
}

// How many are left

class throwsFromPockets : public pocketTest {
protected:
    void SetUp() override {
        build(R"([ { "name": "ground", "boxCollider": { "size": [20, 1, 20] }, "localPosition": [0, -0.5, 0] },
            { "name": "grenades", "witness": {}, "uiText": {}, "throwGrenadeSystem": { "grenadeInventoryObjectName": "Apple", "grenadeAmountText": ".", "mainInventoryManager": "../player/pockets", "eventOnConfirmThrowGrenade": [ { "call": "hearNothing" } ] } },
            { "name": "arrows", "uiText": {}, "arrowManager": { "currentArrowInventoryObjectName": "Apple", "arrowAmountText": ".", "mainInventoryManager": "../player/pockets" } },
            { "template": "input/actions" }, { "name": "player", "template": "character", "localPosition": [0, 0.05, 0], "children": [ { "name": "pockets", "inventoryManager": { "inventoryListManagerList": [ { "inventoryObjectName": "Apple", "amount": 1 } ] } } ] } ])");
        seconds(0.3f);
        pockets = world().find("player/pockets")->get<inventoryManager>();
    }
};

TEST_F(throwsFromPockets, showWhatThePocketsHoldAtFirst) {
    ASSERT_EQ(has("Apple"), 1);
    for (const char* name : {"grenades", "arrows"}) EXPECT_EQ(world().find(name)->get<uiText>()->text(), "1") << name;
}

TEST_F(throwsFromPockets, aHandKnowsWhoseItIs) {
    build(R"({ "name": "stone", "active": false, "rigidBody": {}, "sphereCollider": { "radius": 0.1 } })");
    const auto hand = world().create("hand", world().find("player/body"))->add<throwObjectTrayectorySystem>();
    hand->object().transform.setLocalPosition({0.3f, 1.4f, 0.5f});
    hand->objectToThrow = world().find("stone");
    frames(1);
    hand->inputInstantiateObject();
    const ref<sceneObject> stone = &hand->object().transform.child(0)->object();
    hand->inputCalculateThrowDirection(), hand->inputThrowObject();
    seconds(0.3f);
    EXPECT_GT(stone->transform.position().z, 2);
}

TEST_F(throwsFromPockets, whoGaveHisLastGrenadeAwayThrowsNone) {
    const auto grenades = world().find("grenades");
    grenades->get<throwGrenadeSystem>()->inputStartThrowGrenade();
    pockets->removeObjectAmountFromInventoryByName("Apple", 1);
    grenades->get<throwGrenadeSystem>()->inputConfirmThrowGrenade();
    EXPECT_EQ(grenades->get<witness>()->heard, "");
}
