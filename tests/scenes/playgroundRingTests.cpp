#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/input/scriptedInput.h"
#include "tests/support/testScene.h"
#include "weapons/manager/playerWeaponsManager.h"

/// The place of the playground where people fight, played by a player's keys.
class fightingPlace : public testScene {
protected:
    scriptedInput keys;

    void standAt(vector3 where, const char* weapon) {
        build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "ring", "template": "playground/ring" }, { "template": "input/actions" } ])");
        build(R"({ "name": "player", "template": "playgroundPlayer" })")->transform.setPose(where, rotation::identity);
        seconds(0.3f);
        player().get<grabObjects>()->grabPhysicalObjectExternally(build(std::string(R"({ "template": ")") + weapon + R"(" })"));
        seconds(2.7f);
    }

    static sceneObject& player() { return *world().find("player/body"); }

    static sceneObject& fighter(const char* name) { return *world().find(std::string("ring/people/") + name + "/body"); }

    void expectAtHisPlace(const char* name, vector3 place) {
        SCOPED_TRACE(name);
        const sceneObject& he = fighter(name);
        EXPECT_LT(distance(he.transform.position(), place), 0.1f);
        EXPECT_LT(he.transform.forward().z, -0.99f);
        EXPECT_TRUE(he.get<grabbedObjectMeleeAttackSystem>()->carryingObject);
    }
};

TEST_F(fightingPlace, whoeverFellStandsAtHisPlaceAgainReadyToFight) {
    atAllRates([&] {
        standAt({-2.6f, 0.05f, 1.1f}, "blades/sword");
        for (int i = 0; i < 3; ++i) keys.tap(keyCode::Mouse0), seconds(1.2f);
        EXPECT_GT(fighter("blocks").transform.position().z, 4) << "the third blow fells";
        player().transform.setPosition({0, 0, -5});
        seconds(7);
        expectAtHisPlace("blocks", {-2.6f, 0, 2.4f});
        EXPECT_TRUE(fighter("blocks").get<grabbedObjectMeleeAttackSystem>()->blockActive);
    });
}

TEST_F(fightingPlace, whoStrikesBackGetsUpWhereHeFellAndIsAtHisPlaceForWhoeverComes) {
    standAt({0, 0.05f, -6}, "blades/sword");
    sceneObject& he = fighter("strikesBack");
    he.transform.setPosition({2.6f, 0.05f, 5});
    he.get<ragdollActivator>()->pushCharacterWithoutForce();
    seconds(7);
    EXPECT_GT(he.transform.position().z, 4) << "not behind whoever felled him";
    for (const float z : {-25.f, -6.f}) player().transform.setPosition({0, 0, z}), seconds(2);
    expectAtHisPlace("strikesBack", {2.6f, 0, 2.4f});
}

TEST_F(fightingPlace, whoStrikesBackGoesOnWhenOneOfTwoLeaves) {
    standAt({2.6f, 0.05f, 1.1f}, "blades/sword");
    const auto other = build(
            R"({ "tag": "Player", "localPosition": [3.6, 1, 1.1], "rigidBody": { "isKinematic": true }, "capsuleCollider": { "height": 1.8 } })");
    const auto strikesWithin = [&](float time) {
        bool strikes = false;
        for (float t = 0; t < time; t += 0.1f)
            seconds(0.1f), strikes |= fighter("strikesBack").get<grabbedObjectMeleeAttackSystem>()->attackInProcess;
        return strikes;
    };
    EXPECT_TRUE(strikesWithin(4));
    other->transform.setPosition({0, 1, -9});
    seconds(2);
    EXPECT_TRUE(strikesWithin(4));
    player().transform.setPosition({0, 0.05f, -6});
    seconds(2);
    EXPECT_FALSE(strikesWithin(4)) << "nobody is left";
}

TEST_F(fightingPlace, theKeyOfABladesSlotDrawsItPutsItAwayAndCallsItBack) {
    standAt({0, 0.05f, -6}, "blades/axe");
    const auto blades = player().get<grabbedObjectMeleeAttackSystem>();
    const auto bar = world().first<inventoryQuickAccessSlotsSystem>();
    ASSERT_TRUE(blades->carryingObject) << "who takes it keeps it in his hand";
    for (const auto& [key, isOut] :
            {std::pair{keyCode::Alpha4, false}, {keyCode::Alpha4, true}, {keyCode::Alpha4, false}, {keyCode::G, true}}) {
        keys.tap(key), seconds(1);
        EXPECT_EQ(blades->carryingObject, isOut);
        EXPECT_EQ(bar->quickAccessSlotInfoList[3]->currentlySelectedIcon->isActive(), isOut) << "the bar marks what is in his hand";
    }
    keys.tap(keyCode::R), seconds(1.8f);
    ASSERT_TRUE(blades->objectThrown);
    keys.tap(keyCode::Alpha4), seconds(1.5f);
    EXPECT_TRUE(blades->carryingObject && !blades->objectThrown);
    keys.tap(keyCode::R), seconds(0.5f);
    ASSERT_TRUE(blades->objectThrownTravellingToTarget);
    keys.tap(keyCode::Alpha1), seconds(3);
    EXPECT_TRUE(player().get<playerWeaponsManager>()->isUsingWeapons()) << "another one comes as soon as it has landed";
}

TEST_F(fightingPlace, aShieldKeepsOffMoreThanABladeAndBothMoreThanNothing) {
    const auto lost = [&](const char* weapon, bool hasShield, bool guards) {
        standAt({2.6f, 0.05f, -4}, weapon);
        if (hasShield)
            build(R"({ "template": "things/shield", "localPosition": [2.6, 0.3, -3.6] })"), seconds(0.3f), keys.tap(keyCode::E),
                    seconds(0.8f);
        EXPECT_EQ(player().get<grabbedObjectMeleeAttackSystem>()->shieldActive, hasShield);
        player().transform.setPosition({2.6f, 0.05f, 1.1f});
        if (guards) keys.press(keyCode::Mouse1);
        seconds(2);
        keys.release(keyCode::Mouse1);
        const float harm = 100 - player().get<health>()->healthAmount;
        world().clear(true);
        return harm;
    };
    const float open = lost("blades/sword", false, false), blade = lost("blades/sword", false, true),
                shield = lost("blades/sword", true, true);
    EXPECT_LT(blade, open / 2);
    EXPECT_LT(shield, blade / 2);
    EXPECT_GT(open, 0);
}

TEST_F(fightingPlace, whoIsFelledInTheMiddleOfABlowGetsUpWithTheBladeInHisHand) {
    standAt({0, 0.05f, -6}, "blades/sword");
    const auto blades = player().get<grabbedObjectMeleeAttackSystem>();
    for (const bool wasDrawn : {true, false}) {
        keys.tap(keyCode::Mouse0), seconds(0.3f);
        EXPECT_EQ(blades->attackInProcess, wasDrawn);
        player().get<ragdollActivator>()->pushCharacterWithoutForce();
        seconds(0.3f);
        EXPECT_FALSE(blades->carryingObject || blades->attackInProcess);
        seconds(6);
        EXPECT_EQ(blades->carryingObject, wasDrawn);
        if (wasDrawn) keys.tap(keyCode::Alpha4), seconds(1);
    }
}
