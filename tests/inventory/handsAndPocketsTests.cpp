#include "abilities/powers/otherPowers.h"
#include "character/actions/playerActionSystem.h"
#include "core/remoteEventSystem.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/graphics/screen.h"
#include "tests/inventory/pocketTest.h"
#include "weapons/firing/healerWeapon.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Rifle, pistol and bow lie on the first places of the bar; what is taken comes behind them.
class handsAndPockets : public pocketTest {
protected:
    void SetUp() override {
        pocketTest::SetUp();
        setScreenSize(1280, 720);
        build(R"([ { "name": "ground", "meshRenderer": { "mesh": "box 200 1 200" }, "boxCollider": {}, "localPosition": [0, -0.5, 0] }, { "template": "input/actions" },
            { "name": "player", "template": "playgroundPlayer", "localPosition": [0, 0.05, 0] } ])");
        body = world().find("player/body");
        pockets = body->get<playerComponentsManager>()->mainInventoryManager;
        bar = pockets->mainInventoryQuickAccessSlotsSystem;
        arms = body->get<playerWeaponsManager>();
        blades = body->get<meleeWeaponsGrabbedManager>();
        seconds(1);
    }

    void press(const std::vector<keyCode>& keys) {
        for (const keyCode key : keys) hands.tap(key), seconds(2.5f);
    }

    std::string inHand() const {
        return (arms->isUsingWeapons() ? arms->currentWeaponName : "")
                + (blades->characterIsCarryingWeapon() ? blades->getCurrentWeaponName() : "");
    }

    static vector2 middle(const sceneObject& element) { return {element.transform.position().x, element.transform.position().y}; }

    void dragTo(vector2 from, vector2 to) {
        hands.placeMouse(from), frames(2), hands.press(keyCode::Mouse0), seconds(0.4f);
        hands.placeMouse(to), frames(3), hands.release(keyCode::Mouse0), frames(3);
    }

    ref<inventoryQuickAccessSlotsSystem> bar;
    ref<playerWeaponsManager> arms;
    ref<meleeWeaponsGrabbedManager> blades;
};

TEST_F(handsAndPockets, aRifleIsPutAwayAlsoAfterFistsAndASword) {
    take("Sword", 1);
    press({keyCode::Alpha4, keyCode::G});
    ASSERT_EQ(inHand(), "");
    press({keyCode::Mouse0});  // with the bare hand
    seconds(8);                // the fists go down
    press({keyCode::Alpha1, keyCode::Alpha1});
    EXPECT_EQ(inHand(), "Rifle");
    press({keyCode::G});
    EXPECT_EQ(inHand(), "");
}

TEST_F(handsAndPockets, theSwordComesBetweenTwoBlowsOfTheFist) {
    take("Sword", 1);
    press({keyCode::Alpha4, keyCode::G});
    ASSERT_EQ(inHand(), "");
    hands.tap(keyCode::Mouse0), seconds(0.3f);
    hands.tap(keyCode::Alpha4), seconds(0.3f);
    for (int i = 0; i < 5 && inHand().empty(); ++i) hands.tap(keyCode::Mouse0), seconds(0.6f);
    EXPECT_EQ(inHand(), "Sword");
}

TEST_F(handsAndPockets, whoGoesOnClickingAfterADigitStrikesNoFurtherBlow) {
    take("Sword", 1);
    press({keyCode::Alpha4});
    ASSERT_EQ(inHand(), "Sword");
    const auto lastBlow = [&] { return body->get<grabbedObjectMeleeAttackSystem>()->lastTimeAttackActive; };
    hands.tap(keyCode::Mouse0), seconds(0.1f);
    const float last = lastBlow();
    hands.tap(keyCode::Alpha1), seconds(0.1f);
    for (int i = 0; i < 6; ++i) hands.tap(keyCode::Mouse0), seconds(0.2f);
    EXPECT_EQ(lastBlow(), last);
    EXPECT_EQ(inHand(), "Rifle");
}

TEST_F(handsAndPockets, betweenTwoWeaponsNobodyPunchesAndAGuardIsTheNextOnes) {
    take("Sword", 1);
    press({keyCode::Alpha4});
    const auto fists = body->get<closeCombatSystem>();
    fists->alwaysRaiseFistsToBlock = true;
    for (const keyCode next : {keyCode::Alpha1, keyCode::Alpha4}) {
        hands.tap(next), seconds(0.06f);
        hands.tap(keyCode::Mouse0), seconds(0.06f);
        EXPECT_FALSE(fists->combatPlaying);
        hands.press(keyCode::Mouse1), seconds(0.06f);
        EXPECT_FALSE(fists->blockActive);
        seconds(1);
        EXPECT_EQ(body->get<grabbedObjectMeleeAttackSystem>()->blockActive, next == keyCode::Alpha4);
        hands.release(keyCode::Mouse1), seconds(1);
    }
}

TEST_F(handsAndPockets, aShieldTakenOrPutAwayEndsNoGuard) {
    take("Sword", 1), take("Shield", 1);
    press({keyCode::Alpha4});
    hands.press(keyCode::Mouse1), seconds(0.5f);
    for (int i = 0; i < 2; ++i) {
        const auto fighter = body->get<grabbedObjectMeleeAttackSystem>();
        const bool had = fighter->shieldActive;
        hands.tap(keyCode::Alpha5), seconds(0.5f);
        EXPECT_NE(fighter->shieldActive, had);
        EXPECT_TRUE(fighter->blockActive);
    }
}

TEST_F(handsAndPockets, whoTakesHisSwordLoadsNoMore) {
    take("Sword", 1);
    press({keyCode::Alpha1, keyCode::Alpha1, keyCode::Mouse0});
    hands.tap(keyCode::R), seconds(0.5f);
    ASSERT_EQ(body->get<playerActionSystem>()->getCurrentActionName(), "Load Weapon");
    hands.tap(keyCode::Alpha4), seconds(0.4f);
    hands.tap(keyCode::Mouse0), seconds(0.1f);
    EXPECT_EQ(body->get<playerActionSystem>()->getCurrentActionName(), "Sword Slash");
}

TEST_F(handsAndPockets, whoseShotIsCaughtDoesNotReelAsFromABlow) {
    const auto acts = body->get<playerActionSystem>();
    const auto caught = [&] { body->get<remoteEventSystem>()->callRemoteEvent("Blow Was Caught"), seconds(0.1f); };
    take("Sword", 1);
    press({keyCode::Alpha4}), caught();
    EXPECT_EQ(acts->getCurrentActionName(), "Blade Bounces");
    press({keyCode::Alpha1});
    ASSERT_EQ(inHand(), "Rifle");
    hands.tap(keyCode::Mouse0), seconds(0.1f), caught();
    EXPECT_EQ(acts->getCurrentActionName(), "");
}

TEST_F(handsAndPockets, aRoundThroughTheFistsEndsInOneWayOfFighting) {
    take("Sword", 1);
    press({keyCode::Alpha4, keyCode::F4, keyCode::F4, keyCode::F4, keyCode::Alpha1, keyCode::Alpha1});  // fists, powers, and weapons again
    EXPECT_EQ(inHand(), "Rifle");
    press({keyCode::G});
    EXPECT_EQ(inHand(), "");
}

TEST_F(handsAndPockets, whoHasJustLoweredHisAimPutsTheWeaponAway) {
    for (const keyCode away : {keyCode::F4, keyCode::G}) {
        press({keyCode::Alpha1, keyCode::G});
        if (inHand().empty()) press({keyCode::G});
        ASSERT_EQ(inHand(), "Rifle");
        hands.press(keyCode::Mouse1), seconds(1);
        hands.release(keyCode::Mouse1), seconds(0.06f);
        press({away});
        EXPECT_EQ(inHand(), "") << static_cast<int>(away);
        if (away == keyCode::F4) press({keyCode::F4, keyCode::F4, keyCode::F4});
    }
}

TEST_F(handsAndPockets, whoHasOnlyASwordDrawsItAgainAfterHisFists) {
    for (const auto& weapon : arms->weaponsList) weapon->weaponEnabled = false;
    take("Sword", 1);
    press({keyCode::Alpha4, keyCode::G, keyCode::Mouse0});
    seconds(8);
    ASSERT_EQ(inHand(), "");
    press({keyCode::G});
    EXPECT_EQ(inHand(), "Sword");
}

TEST_F(handsAndPockets, anAppleInTheRiflesPlacePutsThatAway) {
    take("Apple", 2);
    press({keyCode::I});
    const auto slot = [&](int number) { return middle(*bar->quickAccessSlotInfoList[number - 1]->slot); };
    const auto rifle = pockets->inventoryList.at(pockets->getInventoryObjectIndexByName("Rifle"));
    dragTo(middle(pockets->inventoryList.at(pockets->getInventoryObjectIndexByName("Apple"))->menuIconElement->object()), slot(4));
    dragTo(slot(4), slot(1));
    ASSERT_EQ(bar->quickAccessSlotInfoList[0]->Name, "Apple");
    EXPECT_FALSE(rifle->isEquiped) << "no key draws it";
}

TEST_F(handsAndPockets, aSwordLiesThereUntilThePocketsHaveRoomForIt) {
    const auto sword = build(R"({ "template": "blades/sword", "localPosition": [0, 0.2, 1] })");
    pockets->checkWeightLimitToPickObjects = false;
    take("Gem", 1200);
    press({keyCode::Alpha1, keyCode::Alpha1, keyCode::E});
    EXPECT_EQ(inHand(), "Rifle") << "he keeps what he has";
    EXPECT_TRUE(sword->isActiveInScene());
    blades->checkMeleeWeaponToUse("Sword", false);  // as one that he should begin with
    seconds(0.5f);
    pockets->removeObjectAmountFromInventoryByName("Gem", 60);
    press({keyCode::E});
    EXPECT_EQ(inHand(), "Sword");
    EXPECT_EQ(has("Sword"), 1);
}

/// A long one went through it, muzzle first.
TEST_F(handsAndPockets, aFirearmThrownAtAWallStaysBeforeIt) {
    build(R"({ "name": "wall", "boxCollider": { "size": [20, 6, 0.1] }, "localPosition": [0, 3, 1] })");
    take("Marksman", 1);
    press({keyCode::Alpha4});
    if (inHand().empty()) press({keyCode::Alpha4});
    ASSERT_EQ(inHand(), "Marksman");
    hands.press(keyCode::W), seconds(0.5f), hands.release(keyCode::W);
    press({keyCode::N});
    const auto thrown = world().first<pickUpObject>();
    ASSERT_TRUE(thrown);
    EXPECT_LT(thrown->object().transform.position().z, 1);
}

TEST_F(handsAndPockets, anotherSwordLiesThereToo) {
    take("Sword", 1);
    pockets->currentInventoryObject = pockets->inventoryList.at(pockets->getInventoryObjectIndexByName("Sword"));
    pockets->unEquipCurrentObject();
    take("Bread", 1000);
    const auto another = build(R"({ "template": "blades/sword", "localPosition": [0, 0.2, 1] })");
    seconds(0.5f);
    press({keyCode::E});
    EXPECT_TRUE(another && another->isActiveInScene());
}

/// It lay there, and was in the pockets, too.
TEST_F(handsAndPockets, aSwordThatIsDroppedIsNotDoubled) {
    pockets->equipWeaponsWhenPicked = false;
    build(R"({ "template": "blades/sword", "localPosition": [0, 0.2, 1] })");
    seconds(0.5f);
    press({keyCode::E});
    ASSERT_EQ(inHand(), "Sword");
    body->get<grabObjects>()->dropObject(), seconds(0.5f);
    EXPECT_EQ(has("Sword"), 0);
    press({keyCode::E});
    EXPECT_EQ(inHand(), "Sword");
}

TEST_F(handsAndPockets, drawNothingForAShieldThatIsGone) {
    take("Shield", 1);
    press({keyCode::G});
    ASSERT_EQ(inHand(), "") << "it hangs on the back";
    pockets->removeObjectAmountFromInventoryByName("Shield", 1);
    press({keyCode::G});
    EXPECT_EQ(inHand(), "");
}

TEST_F(handsAndPockets, theSwordStaysInHandBeforeWhatNobodyLifts) {
    take("Sword", 1);
    press({keyCode::Alpha4});
    ASSERT_EQ(inHand(), "Sword");
    build(R"({ "name": "crate", "template": "playground/carrying/crate", "localPosition": [0, 0.4, 0.9], "grabObjectProperties": { "objectWeight": 200 } })");
    seconds(1);
    press({keyCode::E});
    EXPECT_EQ(inHand(), "Sword");
}

TEST_F(handsAndPockets, theSwordMakesRoomForACrateInTheMiddleOfABlow) {
    take("Sword", 1);
    press({keyCode::Alpha4});
    const auto crate = build(R"({ "name": "crate", "template": "playground/carrying/crate", "localPosition": [0, 0.4, 0.9] })");
    seconds(1);
    hands.tap(keyCode::Mouse0), seconds(0.2f);
    ASSERT_TRUE(body->get<grabbedObjectMeleeAttackSystem>()->isAttackInProcess());
    press({keyCode::E});
    EXPECT_EQ(body->get<grabObjects>()->getGrabbedObject(), crate);
}

TEST_F(handsAndPockets, holdTheWeaponAgainAsSoonAsNothingElseNeedsThem) {
    take("Sword", 1);
    const auto holder = body->get<grabObjects>();
    const auto crate = build(R"({ "name": "crate", "template": "playground/carrying/crate" })");
    ref<sceneObject> water;
    const auto flood = [&] { water = build(R"({ "template": "pool", "localPosition": [0, 3, 0] })"), seconds(2); };
    const auto drain = [&] { world().destroy(water); };
    const auto sail = [&] { body->transform.setPosition({0, 30, 0}), seconds(0.6f), hands.press(keyCode::Space), seconds(1.5f); };
    const auto land = [&] { seconds(15), hands.release(keyCode::Space); };
    const auto climb = [&] {
        const vector3 foot = body->transform.position() - vector3{0, 0, 3};
        crate->transform.setPosition({0, 0.4f, 20});
        build(R"({ "name": "ladder", "template": "ladder" })")
                ->transform.setPose(foot + body->transform.forward(), body->transform.rotation());
        body->transform.setPosition(foot), hands.press(keyCode::W), seconds(1.5f), hands.release(keyCode::W);
        ASSERT_GT(body->transform.position().y, 1);
    };
    const auto jumpOff = [&] { world().destroy(world().find("ladder")); };

    struct need {
        const char* what;
        bool carries;
        std::function<void()> begin, end;
    };

    const need needs[] = {{"a crate", true, [] {}, [&] { hands.tap(keyCode::E); }}, {"a swim", false, flood, drain},
            {"a swim with a crate", true, flood, [&] { drain(), press({keyCode::E}); }}, {"a sail", false, sail, land},
            {"a ladder", false, climb, jumpOff}};
    for (const auto& [key, weapon] : {std::pair{keyCode::Alpha4, "Sword"}, {keyCode::Alpha1, "Rifle"}}) {
        press({key});
        for (const need& its : needs) {
            crate->transform.setPosition(body->transform.pointToWorld({0, 0.4f, 0.9f})), seconds(1);
            ASSERT_EQ(inHand(), weapon);
            if (its.carries) press({keyCode::E});
            ASSERT_EQ(holder->getGrabbedObject() == crate, its.carries);
            its.begin();
            if (key == keyCode::Alpha4) EXPECT_EQ(inHand(), "") << its.what;
            its.end(), seconds(3);
            EXPECT_EQ(inHand(), weapon) << its.what;
        }
    }
}

TEST_F(handsAndPockets, holdTheShieldAgainThatTheyHeldAlone) {
    take("Shield", 1);
    press({keyCode::Alpha4, keyCode::Alpha4});
    ASSERT_EQ(inHand(), "Only Shield");
    const auto crate = build(R"({ "name": "crate", "template": "playground/carrying/crate", "localPosition": [0, 0.4, 0.9] })");
    seconds(1);
    press({keyCode::E});
    ASSERT_EQ(body->get<grabObjects>()->getGrabbedObject(), crate);
    press({keyCode::E});
    EXPECT_EQ(inHand(), "Only Shield");
}

TEST_F(handsAndPockets, whoIsWellButTiredGetsEnergyFromAHealer) {
    body->get<otherPowers>()->removeEnergy(60);
    const float before = body->get<otherPowers>()->getCurrentEnergyAmount();
    build(R"([ { "name": "eye", "localPosition": [0, 1.2, -6] }, { "name": "gun", "localPosition": [0, 1, -6], "playerWeaponSystem": { "mainCameraTransform": "scene:eye", "weaponSettings": { "clipSize": 50 } },
        "healerWeapon": { "weaponManager": ".", "layer": "all", "canHeal": true, "canRefillEnergy": true } } ])");
    const auto gun = world().find("gun");
    gun->get<playerWeaponSystem>()->setWeaponCarryStateAtOnce(true);
    gun->get<healerWeapon>()->downButtonAction();
    seconds(3);
    EXPECT_GT(body->get<otherPowers>()->getCurrentEnergyAmount(), before + 20);
}
