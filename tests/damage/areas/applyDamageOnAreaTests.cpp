#include "damage/areas/applyDamageOnArea.h"
#include "damage/areas/applyHealOnArea.h"
#include "damage/areas/damageCharacterOnCollision.h"
#include "damage/areas/damageOrHealTrigger.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "vehicles/hub/vehicleHUDManager.h"

class areasTests : public testScene {
protected:
    /// Somebody of two colliders, a body and a limb, in the middle of where the areas lie.
    ref<sceneObject> somebody(int healthAmount = 100) {
        return build(
                R"({ "name": "somebody", "tag": "friend", "rigidBody": { "useGravity": false }, "boxCollider": {}, "health": { "healthAmount": )"
                + toText(healthAmount) + R"( },
          "children": [ { "name": "limb", "tag": "friend", "localPosition": [1.2, 0, 0], "boxCollider": {}, "rigidBody": { "isKinematic": true }, "characterDamageReceiver": { "character": "..", "healthManager": ".." } } ] })");
    }

    ref<sceneObject> area(const std::string& kind, const std::string& settings) {
        return build(R"({ "name": "area", "boxCollider": { "size": [4, 4, 4], "isTrigger": true }, ")" + kind
                + R"(": { "mainCollider": ".", "activateAreaEffectAtStart": true, "tagToAffectList": ["friend"], )" + settings + " } }");
    }

    static float left(const ref<sceneObject>& who) { return who->get<health>()->healthAmount; }
};

TEST_F(areasTests, anAreaHurtsAtItsRateUntilOneHasLeftWithAllColliders) {
    atAllRates([&] {
        area("applyDamageOnArea", R"("useEffectRate": true, "effectRate": 0.5, "effectAmount": 5)");
        const auto who = somebody();
        seconds(2.2f);
        EXPECT_NEAR(left(who), 75, 5);
        who->transform.setPosition({-2.6f, 0, 0});  // only the limb is still inside
        seconds(0.1f);
        const float before = left(who);
        seconds(1.1f);
        EXPECT_LT(left(who), before);
        who->transform.setPosition({20, 0, 0});
        seconds(0.1f);
        const float outside = left(who);
        seconds(1.5f);
        EXPECT_EQ(left(who), outside);
    });
}

TEST_F(areasTests, aRateIsTheSameAtEveryFrameRate) {
    atAllRates([&] {
        area("applyDamageOnArea", R"("useEffectRate": true, "effectRate": 0.1, "effectAmount": 1)");
        build(R"({ "name": "leak", "localPosition": [30, 0, 0], "boxCollider": { "size": [4, 4, 4], "isTrigger": true },
                   "damageOrHealTrigger": { "useWithPlayer": true, "removeAmountEnabled": true, "canHeal": true, "healRate": 0.1, "healtAmount": 1 } })");
        const auto who = somebody(), other = somebody();
        other->setTag("Player");
        other->transform.setPosition({30, 0, 0});
        seconds(5);
        EXPECT_NEAR(left(who), 50, 2);
        EXPECT_NEAR(left(other), 50, 2);
    });
}

TEST_F(areasTests, whoIsNamedNeedNotBeInside) {
    const auto zone = area("applyDamageOnArea", R"("effectAmount": 5)")->get<applyDamageOnArea>();
    const auto who = somebody();
    who->transform.setPosition({20, 0, 0});
    seconds(0.1f);
    zone->setObjectToCheckManually(who);
    zone->setObjectToCheckManually(who);
    EXPECT_EQ(left(who), 90);
}

/// A sphere that looked once does not hold whom the trigger has seen leave.
TEST_F(areasTests, whoWasFoundTwiceLeavesOnce) {
    const auto zone = area("applyDamageOnArea",
            R"("useEffectRate": true, "effectRate": 0.1, "effectAmount": 1, "useOverlapSphereForDetection": true, "overlapSphereRadius": 2, "layerToAffect": "all")")
                              ->get<applyDamageOnArea>();
    const auto who = somebody();
    seconds(0.5f);
    zone->setEffectActiveState(true);
    EXPECT_EQ(zone->detectedObjectList.size(), 1u);
    who->transform.setPosition({20, 0, 0});
    seconds(0.2f);
    EXPECT_TRUE(zone->detectedObjectList.empty());
}

/// A body that falls limp gives up one collider for others.
TEST_F(areasTests, aChangeOfCollidersIsNoNewEntry) {
    atAllRates([&] {
        area("applyDamageOnArea",
                R"("effectAmount": 5, "useColliderTriggerForDetection": false, "useOverlapSphereForDetection": true, "useOverlapOnUpdate": true, "overlapSphereRadius": 2, "layerToAffect": "all")");
        const auto who = somebody();
        const auto whole = who->get<boxCollider>(), limb = who->transform.find("limb")->object().get<boxCollider>();
        limb->setEnabled(false);
        seconds(0.5f);
        EXPECT_EQ(left(who), 95);
        for (int i = 0; i < 10; ++i) {
            whole->setEnabled(i % 2);
            limb->setEnabled(i % 2 == 0);
            frames(1);
        }
        EXPECT_EQ(left(who), 95);
    });
}

TEST_F(areasTests, whoIsSwitchedOffInsideHasLeft) {
    const auto zone = area("applyDamageOnArea", R"("useEffectRate": true, "effectRate": 0.1, "effectAmount": 1)")->get<applyDamageOnArea>();
    const auto who = somebody();
    seconds(0.5f);
    EXPECT_EQ(zone->detectedObjectList.size(), 1u);
    for (const auto& c : who->allBelow<boxCollider>()) c->setEnabled(false);
    seconds(0.1f);
    EXPECT_TRUE(zone->detectedObjectList.empty());
}

TEST_F(areasTests, withoutARateOnlyComingInCounts) {
    atAllRates([&] {
        const auto zone = area("applyDamageOnArea", R"("effectAmount": 5)")->get<applyDamageOnArea>();
        const auto who = somebody();
        seconds(1);
        EXPECT_EQ(left(who), 95);
        who->transform.setPosition({20, 0, 0});
        seconds(0.2f);
        who->transform.setPosition({});
        seconds(1);
        EXPECT_EQ(left(who), 90);
        zone->setEffectActiveState(false);
        who->transform.setPosition({20, 0, 0});
        seconds(0.2f);
        who->transform.setPosition({});
        seconds(0.2f);
        EXPECT_EQ(left(who), 90);
        zone->setEffectActiveState(true);  // finds who stands there
        seconds(0.2f);
        EXPECT_EQ(left(who), 85);
    });
}

TEST_F(areasTests, aSphereFindsAndLosesWithoutATrigger) {
    const auto zone = area("applyDamageOnArea",
            R"("useEffectRate": true, "effectRate": 0.1, "effectAmount": 1, "useColliderTriggerForDetection": false,
        "useOverlapSphereForDetection": true, "useOverlapOnUpdate": true, "overlapSphereRadius": 2, "layerToAffect": "all")")
                              ->get<applyDamageOnArea>();
    const auto who = somebody();
    seconds(0.5f);
    EXPECT_LT(left(who), 98);
    who->transform.setPosition({20, 0, 0});
    seconds(0.1f);
    EXPECT_TRUE(zone->detectedObjectList.empty());
}

TEST_F(areasTests, healingEndsWithFullHealth) {
    const auto zone = area("applyHealOnArea", R"("useEffectRate": true, "effectRate": 0.1, "effectAmount": 10)")->get<applyHealOnArea>();
    const auto who = somebody(65);
    seconds(2);
    EXPECT_EQ(left(who), 100);
    EXPECT_TRUE(zone->detectedObjectList.empty());
}

/// He is inside already, and no trigger tells of him again.
TEST_F(areasTests, whoIsHurtInsideIsHealed) {
    area("applyHealOnArea",
            R"("useEffectRate": true, "effectRate": 0.1, "effectAmount": 10, "useOverlapSphereForDetection": true, "useOverlapOnUpdate": true, "overlapSphereRadius": 2, "layerToAffect": "all")");
    const auto who = somebody();
    seconds(0.5f);
    who->get<health>()->healthAmount = 60;
    seconds(1);
    EXPECT_EQ(left(who), 100);
}

TEST_F(areasTests, allAtOnceKills) {
    const auto zone = area("applyDamageOnArea", R"("applyValueAtOnce": true)")->get<applyDamageOnArea>();
    const auto who = somebody();
    seconds(0.2f);
    EXPECT_TRUE(who->get<health>()->dead);
    EXPECT_TRUE(zone->detectedObjectList.empty());

    for (const char* spared : {R"("useShield": true, "mainShieldSystem": ".")",
                 R"("generalDamageMultiplerEnabled": true, "generalDamageMultiplerActive": true, "generalDamageMultiplier": 0.5)"}) {
        const auto other = build(
                std::string(
                        R"({ "name": "other", "tag": "friend", "boxCollider": {}, "rigidBody": { "useGravity": false }, "shieldSystem": { "mainHealth": "." }, "health": { )")
                + spared + " } }");
        seconds(0.2f);
        EXPECT_TRUE(other->get<health>()->dead) << spared;
    }
}

TEST_F(areasTests, aFireBurnsDwarfsAndGiantsAlike) {
    for (const char* size : {"0.6", "1", "2"}) {
        SCOPED_TRACE(size);
        const std::string s = size;
        build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } })");
        const auto who = build(
                R"({ "name": "who", "template": "characterBody", "tag": "friend", "playerController": { "usedByAI": true }, "localScale": [)"
                + s + "," + s + "," + s + "] }");
        seconds(0.5f);
        area("applyDamageOnArea", R"("effectAmount": 10)");
        seconds(0.2f);
        EXPECT_NEAR(left(who), 90, 0.1f);
        world().clear(true);
    }
}

/// The dead lie there with all their limbs, until they rise.
TEST_F(areasTests, whomAnAreaKillsItTellsOnce) {
    for (const char* how : {"", R"(, "useEffectRate": true, "effectRate": 0.3)",
                 R"(, "useColliderTriggerForDetection": false, "useOverlapSphereForDetection": true, "useOverlapOnUpdate": true, "overlapSphereRadius": 3)"}) {
        SCOPED_TRACE(how);
        build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } })");
        const auto who = build(
                R"({ "name": "who", "template": "characterBody", "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true }, "witness": {},
            "remoteEventSystem": { "eventInfoList": { "+": [ { "Name": "Burned", "eventToActive": [ { "call": "hear", "with": "ouch" } ] } ] } } })");
        seconds(0.5f);
        area("applyDamageOnArea",
                std::string(
                        R"("effectAmount": 200, "layerToAffect": "all", "useRemoteEventOnObjectsFound": true, "removeEventNameList": ["Burned"])")
                        + how);
        for (const char* life : {"first", "second"}) {
            seconds(3);
            EXPECT_EQ(who->get<witness>()->take(), "ouch") << life;
            who->get<health>()->resurrect();
        }
        world().clear(true);
    }
}

TEST_F(areasTests, whoLeavesGoesOnBurning) {
    area("applyDamageOnArea",
            R"("useEffectRate": true, "effectRate": 100, "effectAmount": 1, "applyEffectOnExit": true, "damageObjectOverTimeOnExit": true,
        "damageOverTimeOnExitAmount": 5, "damageOverTimeOnExitDuration": 1, "damageOverTimeOnExitRate": 0.3)");
    const auto who = somebody();
    seconds(0.2f);
    who->transform.setPosition({20, 0, 0});
    seconds(3);
    EXPECT_LE(left(who), 90);
    EXPECT_GE(left(who), 75);
}

TEST_F(areasTests, anAreaOnForAWhileEndsWithItsObject) {
    const auto zone = area("applyDamageOnArea", R"("areaEffectDuration": 1)")->get<applyDamageOnArea>();
    seconds(0.5f);
    EXPECT_TRUE(zone->effectActive);
    zone->object().setActive(false);
    zone->object().setActive(true);
    EXPECT_FALSE(zone->effectActive);
    zone->setEffectActiveStateWithDuration();
    seconds(0.9f);
    EXPECT_TRUE(zone->effectActive);
    seconds(0.2f);
    EXPECT_FALSE(zone->effectActive);

    zone->setEffectActiveStateWithDuration();
    seconds(0.5f);
    zone->setEffectActiveState(false);  // that was it
    zone->setEffectActiveState(true);
    seconds(1);
    EXPECT_TRUE(zone->effectActive);
}

TEST_F(areasTests, theLastWhoCameIsFilledUp) {
    atAllRates([&] {
        build(R"({ "name": "station", "boxCollider": { "size": [4, 4, 4], "isTrigger": true }, "damageOrHealTrigger": { "useWithPlayer": true, "addAmountEnabled": true, "canHeal": true, "healRate": 0.2, "healtAmount": 10 } })");
        const auto who = somebody(75);
        who->transform.setPosition({20, 0, 0});
        who->setTag("Player");
        seconds(0.1f);
        who->transform.setPosition({});
        seconds(0.1f);
        EXPECT_EQ(left(who), 75);
        seconds(1.5f);
        EXPECT_EQ(left(who), 100);
    });
}

TEST_F(areasTests, aStationGivesEachKindInItsTurn) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "car", "template": "vehicles/car", "localPosition": [0, 0.7, 0] },
        { "name": "station", "boxCollider": { "size": [4, 4, 4], "isTrigger": true }, "damageOrHealTrigger": { "useWithVehicles": true, "tagToAffectList": ["vehicle"], "addAmountEnabled": true,
          "canHeal": true, "healtAmount": 5, "canRefillFuel": true, "fuelAmount": 5, "canRefillEnergy": true, "energyAmount": 5 } } ])");
    const auto car = world().first<vehicleHUDManager>();
    frames(2);  // it begins full
    car->damageVehicle(50), car->removeFuel(50), car->removeEnergy(50);
    seconds(1);
    EXPECT_TRUE(car->checkIfMaxHealth() && car->checkIfMaxFuel() && car->checkIfMaxEnergy());
}

TEST_F(areasTests, whatMovesKillsOrPushes) {
    struct {
        const char* settings;
        float left;
    } cases[] = {{"", 0}, {R"("killCharacterOnCollision": false)", 100},
            {R"("killCharacterOnCollision": false, "pushCharacterOnCollision": true)", 100},
            {R"("killCharacterOnCollision": false, "pushCharacterOnCollision": true, "applyDamageWhenPushCharacter": true)", 94},
            {R"("damageEnabled": false)", 100}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.settings);
        const auto who = somebody();
        const auto rock = build(
                std::string(
                        R"({ "name": "rock", "localPosition": [0, 0, -1.5], "rigidBody": { "useGravity": false }, "sphereCollider": { "radius": 0.3 }, "damageCharacterOnCollision": {)")
                + c.settings + "} }");
        rock->get<rigidBody>()->setVelocity({0, 0, 6});
        seconds(0.5f);
        EXPECT_NEAR(left(who), c.left, 0.5f);
        world().clear(true);
    }
}

TEST_F(areasTests, anAreaSparesWhomItShallIgnore) {
    build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } })");
    const auto r = build(
            R"({ "name": "victim", "template": "characterBody", "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })")
                           ->get<ragdollActivator>();
    seconds(0.5f);
    build(R"({ "name": "fire", "boxCollider": { "size": [8, 4, 8], "isTrigger": true }, "applyDamageOnArea": { "mainCollider": ".", "activateAreaEffectAtStart": true, "layerToAffect": "all", "effectAmount": 10,
        "useObjectsToIgnoreList": true, "objectsToIgnoreList": ["scene:victim"] } })");
    seconds(0.5f);
    EXPECT_EQ(r->healthManager->healthAmount, 100);
    r->pushCharacter({0, 0, 0.1f});
    seconds(0.5f);
    EXPECT_EQ(r->healthManager->healthAmount, 100);
}

TEST_F(areasTests, aTrapThatSwitchesItselfOffCatchesOne) {
    for (const char* rated : {"false", "true"}) {
        build(R"([ { "name": "a", "boxCollider": {}, "rigidBody": { "useGravity": false } }, { "name": "b", "boxCollider": {}, "localPosition": [1.5, 0, 0], "rigidBody": { "useGravity": false } } ])");
        const auto trap = build(
                std::string(
                        R"({ "name": "trap", "witness": {}, "boxCollider": { "size": [6, 4, 6], "isTrigger": true }, "applyEffectOnArea": { "disableEffectAreaTriggerOnDisableArea": false, "mainCollider": ".", "layerToAffect": "all",
            "sendObjectsDetectedOnEvent": true, "eventToSendObjectsDetected": [ { "call": "hearObject" }, { "call": "setEffectActiveState", "with": false } ], "useEffectRate": )")
                + rated + "} }");
        seconds(0.2f);
        trap->get<applyEffectOnArea>()->setEffectActiveState(true);
        seconds(0.2f);
        EXPECT_EQ(trap->get<witness>()->heard, "a") << rated;
        world().clear(true);
    }
}
