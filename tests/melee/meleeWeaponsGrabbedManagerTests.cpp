#include "damage/applyDamage.h"
#include "inventory/inventoryManager.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/brain/friendListManager.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"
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
    const struct { const char* what; void (*begins)(ref<sceneObject>); bool draws; } cases[] = {
        {"nothing else to do", [](ref<sceneObject>) {}, true},
        {"dead", [](ref<sceneObject> who) { applyDamage::killCharacter(who); }, false},
        {"in a pause", [](ref<sceneObject>) { world().first<menuPause>()->pauseGame(); }, false},
        {"in a menu", [](ref<sceneObject> who) { who->get<friendListManager>()->openOrCloseFriendMenu(true); }, false},
    };
    keys.connectGamepad();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        loadScene(sceneNamed("valleyForTwo"));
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
