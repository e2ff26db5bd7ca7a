#include "damage/applyDamage.h"
#include "inventory/inventoryManager.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/brain/friendListManager.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"
#include "ui/menuPause.h"

/// Players who own swords, and have them on their backs.
class ownedBladesTest : public testScene {
protected:
    ref<sceneObject> makePlayer() {
        build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "template": "input/actions" }, { "name": "player", "template": "playgroundPlayer" } ])");
        seconds(1);
        return world().find("player/body");
    }

    ref<sceneObject> takeAndPutAway(const ref<sceneObject>& who, const std::string& blade) {
        const auto it = build(R"({ "template": "blades/)" + blade + R"(" })");
        who->get<grabObjects>()->grabPhysicalObjectExternally(it);
        seconds(1);
        who->get<meleeWeaponsGrabbedManager>()->checkToKeepWeapon();
        seconds(0.5f);
        EXPECT_FALSE(isArmed(who));
        return it;
    }

    static bool isArmed(const ref<sceneObject>& who) { return who->get<grabbedObjectMeleeAttackSystem>()->carryingObject; }

    scriptedInput keys;
};

TEST_F(ownedBladesTest, digitsDrawThemOnlyForWhoHasTheKeysAndCanFight) {
    const struct {
        const char* what;
        void (*begins)(ref<sceneObject>);
        bool draws;
    } cases[] = {
            {"nothing else to do", [](ref<sceneObject>) {}, true},
            {"dead", [](ref<sceneObject> who) { applyDamage::killCharacter(who); }, false},
            {"in a pause", [](ref<sceneObject>) { world().first<menuPause>()->pauseGame(); }, false},
            {"in a menu", [](ref<sceneObject> who) { who->get<friendListManager>()->openOrCloseFriendMenu(true); }, false},
    };

    keys.connectGamepad();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        loadScene(findOrListScene("valleyForTwo"));
        seconds(0.5f);
        const auto first = world().find("players/Player 1/body"), second = world().find("players/Player 2/body");
        for (const auto& who : {first, second}) takeAndPutAway(who, "sword");
        c.begins(first);
        seconds(0.5f);
        keys.tap(keyCode::Alpha1);
        seconds(0.5f);
        EXPECT_EQ(isArmed(first), c.draws);
        EXPECT_FALSE(isArmed(second)) << "he plays by gamepad";
    }
}

TEST_F(ownedBladesTest, whatMakesRoomForAnotherHasLeftThePockets) {
    const auto who = makePlayer();
    const auto arms = who->get<meleeWeaponsGrabbedManager>();
    arms->storeOnlyOneWeapon = true;
    const auto sword = takeAndPutAway(who, "sword");
    takeAndPutAway(who, "axe");
    EXPECT_TRUE(sword && sword->isActive()) << "it lies before him";
    EXPECT_LT(arms->mainInventoryManager->getInventoryObjectAmountByName("Sword"), 1);
}

/// It is no weapon, though the game keeps it as one.
TEST_F(ownedBladesTest, theFistBehindAShieldIsNoThing) {
    const auto who = makePlayer();
    const auto arms = who->get<meleeWeaponsGrabbedManager>();
    arms->storeOnlyOneWeapon = true;
    const auto axe = takeAndPutAway(who, "axe");
    arms->enableOrDisableMeleeWeaponsGrabbedManager(false);
    arms->equipShield("Shield");
    seconds(1);
    ASSERT_EQ(arms->getCurrentWeaponName(), "Only Shield");
    EXPECT_FALSE(axe->isActive()) << "it stays on his back";
    const auto fist = who->get<grabObjects>()->getGrabbedObject();
    takeAndPutAway(who, "sword");
    EXPECT_FALSE(fist) << "it would lie there unseen";
}

TEST_F(ownedBladesTest, takingOffAShieldThatIsNotWornLeavesTheOther) {
    const auto who = makePlayer();
    const auto arms = who->get<meleeWeaponsGrabbedManager>();
    arms->addNewMeleeShieldTemplate(world().create("lid"), "Lid");
    for (const char* name : {"Lid", "Shield"}) arms->equipShield(name);
    arms->unequipeShield("Lid");
    const auto fighter = who->get<grabbedObjectMeleeAttackSystem>();
    EXPECT_TRUE(fighter->carryingShield);
    EXPECT_EQ(fighter->currentShieldName, "Shield");
}

/// As scenes arm them.
class armedFromTheStart : public playerScene {};

TEST_F(armedFromTheStart, withSwordAndShield) {
    makePlayer("character", "",
            R"("children": [ { "name": "body", "meleeWeaponsGrabbedManager": { "startGameWithWeapon": true, "weaponNameToStartGame": "Sword", "startGameWithShield": true, "shieldNameToStartGame": "Shield" } } ])");
    seconds(1);
    const auto fighter = part<grabbedObjectMeleeAttackSystem>();
    EXPECT_EQ(fighter->getCurrentMeleeWeaponName(), "Sword");
    EXPECT_TRUE(fighter->shieldActive);
}

/// An event of the scene does it, before he has begun.
TEST_F(armedFromTheStart, withABladeThatHeCanDrawAgain) {
    makePlayer("character", R"({ "name": "sword", "template": "blades/sword", "localPosition": [0.5, 0.2, 0.3] },
        { "simpleEventSystem": { "callOnStart": true, "useEventsOnActivateAndDisabled": false, "regularEventToCall": [ { "on": "scene:player/body", "call": "grabPhysicalObjectExternally", "with": "scene:sword" } ] } })");
    seconds(1);
    const auto fighter = part<grabbedObjectMeleeAttackSystem>();
    for (const bool armed : {true, false, true}) {
        EXPECT_EQ(fighter->carryingObject, armed);
        tap(keyCode::G);
        seconds(1);
    }
}

/// The window of the blade's own guard must not stay open behind the shield's.
TEST_F(armedFromTheStart, withAShieldWhoseGuardAloneIsRaised) {
    const auto caught = [](const std::string& id) {
        return R"({ "reactionCategory": "Melee", "reactionOnBlock": true, "canUsePerfectBlock": true, "blockID": )" + id
                + R"(, "eventOnEnablePerfectBlock": [ { "on": "scene:ear", "call": "witness.hear", "with": "+)" + id
                + R"(" } ], "eventOnDisablePerfectBlock": [ { "on": "scene:ear", "call": "witness.hear", "with": "-)" + id + R"(" } ] })";
    };
    makePlayer("character", R"({ "name": "ear", "witness": {} })",
            R"("children": [ { "name": "body", "meleeWeaponsGrabbedManager": { "startGameWithShield": true, "shieldNameToStartGame": "Shield" }, "damageHitReactionSystem": { "hitReactionInfoList": [ )"
                    + caught("1") + ", " + caught("2") + " ] } } ]");
    seconds(1);
    hold({keyCode::Mouse1}, 0.2f);
    seconds(0.1f);
    EXPECT_EQ(world().find("ear")->get<witness>()->heard, "+2 -2");
}
