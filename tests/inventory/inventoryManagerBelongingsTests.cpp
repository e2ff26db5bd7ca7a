#include "damage/applyDamage.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "inventory/useInventoryObject.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "tests/inventory/pocketTest.h"
#include <random>

/// Two armed players who take, wear, throw, give away and lose things beside a machine that wants oil.
class belongings : public pocketTest {
protected:
    static std::string player(const std::string& name, float x) {
        return R"({ "name": ")" + name + R"(", "template": "playgroundPlayer", "localPosition": [)" + toText(x)
                + R"(, 0.05, 0], "children": [ { "name": "pockets", "inventoryManager": { "inventoryListManagerList": [] } } ] })";
    }

    void makeTwo() {
        build(R"([ { "name": "ground", "boxCollider": { "size": [60, 1, 60] }, "localPosition": [0, -0.5, 0] }, { "template": "input/actions" }, )"
                + player("one", -0.8f) + ", " + player("other", 0.8f) + R"(,
            { "name": "wall", "boxCollider": { "size": [20, 4, 0.5] }, "localPosition": [0, 2, 6] },
            { "name": "machine", "tag": "device", "localPosition": [0, 1, 0], "boxCollider": { "isTrigger": true, "size": [6, 2, 3] }, "deviceStringAction": {},
              "useInventoryObject": { "useInventoryType": "button", "inventoryObjectNeededList": [ { "objectNeeded": "template:things/models/oil", "amountNeeded": 100000 } ] } } ])");
        seconds(0.5f);
        for (const char* name : {"one/body", "other/body"}) who.push_back(world().find(name));
    }

    static ref<inventoryManager> pocketsOf(const ref<sceneObject>& whose) {
        return whose->get<playerComponentsManager>()->mainInventoryManager;
    }

    bool isOwned(const ref<sceneObject>& thing) const {
        for (const auto& each : who)
            for (const auto& its : each->get<meleeWeaponsGrabbedManager>()->meleeWeaponGrabbedInfoList)
                if (its->weaponStored == thing) return true;
        return false;
    }

    /// In pockets and hands, on the ground, in the machine.
    std::map<std::string, int> everything() const {
        std::map<std::string, int> there;
        for (const auto& each : who)
            for (const auto& s : pocketsOf(each)->inventoryList)
                if (s->amount > 0) there[s->Name] += s->amount;
        for (const auto& lying : world().all<pickUpObject>())
            if (lying->isAvailable() && lying->amount > 0) there[lying->inventoryObjectManager->completeInfo()->Name] += lying->amount;
        for (const auto& blade : world().all<grabPhysicalObjectMeleeAttackSystem>())
            if (!blade->object().get<pickUpObject>() && !isOwned(&blade->object())) ++there[blade->weaponName];
        there["Oil"] += world().find("machine")->get<useInventoryObject>()->numberOfObjectsUsed;
        return there;
    }

    std::vector<ref<sceneObject>> who;
};

TEST_F(belongings, nothingIsDoubledOrLostWhateverTwoPlayersDo) {
    makeTwo();
    for (const auto& each : who)
        for (const char* name : {"Sword", "Axe", "Shield", "Oil", "Apple"})
            pocketsOf(each)->tryToPickUpObjectByName(name, name == std::string("Oil") ? 9 : 2);
    seconds(1);
    const auto owned = everything();
    std::mt19937 dice(7);
    const auto any = [&](std::size_t count) { return dice() % std::max<std::size_t>(count, 1); };
    std::string story;
    for (int i = 0; i < 400; ++i) {
        const std::size_t act = any(10);
        const ref<sceneObject> he = who[any(who.size())];
        const auto his = pocketsOf(he);
        const auto thing = his->inventoryList.empty() ? nullptr : his->inventoryList[any(his->inventoryList.size())];
        const std::string name = thing && thing->amount > 0 ? thing->Name : "";
        static constexpr const char* acts[] = {
                "equips", "puts away", "uses", "drops", "takes up", "draws", "throws or calls", "falls", "dies", "feeds the machine"};
        if (name != "Apple" || act != 2) story += (he == who[0] ? "one " : "other ") + std::string(acts[act]) + " " + name + ", ";
        if (act < 4 && !name.empty() && name != "Apple") {
            his->setCurrentInventoryObject(thing);
            if (act == 0) his->equipCurrentObject();
            else if (act == 1) his->unEquipCurrentObject();
            else if (act == 2) his->useCurrentObject();
            else his->dropAllUnitsObjectAtOnce();
        } else if (act == 4) {
            const auto lying = world().all<pickUpObject>();
            if (!lying.empty()) {
                const auto it = lying[any(lying.size())];
                it->setCurrentUser(he);
                it->pickObjectByButton();
            }
            for (const auto& blade : world().all<grabPhysicalObjectMeleeAttackSystem>())
                if (!isOwned(&blade->object()) && !he->get<grabObjects>()->isGrabbedObject() && any(2) == 0) {
                    he->get<grabObjects>()->grabPhysicalObjectExternally(&blade->object());
                    break;
                }
        } else if (act == 5) he->get<meleeWeaponsGrabbedManager>()->drawOrKeepMeleeWeapon(true);
        else if (act == 6) he->get<grabbedObjectMeleeAttackSystem>()->inputThrowOrReturnObject();
        else if (act == 7) he->get<ragdollActivator>()->pushCharacter({0, 0, 2});
        else if (act == 8 && any(3) == 0) {
            applyDamage::killCharacter(he);
            seconds(1);
            he->get<health>()->resurrect();
        } else if (act == 9) {
            world().find("machine")->send("setCurrentUser", he);
            world().find("machine")->send("activateDevice");
        }
        seconds(0.1f * static_cast<float>(any(8)));
        if (i % 10 != 9) continue;
        seconds(4);  // what flies has landed, who fell stands
        ASSERT_EQ(everything(), owned) << story;
        story.clear();
    }
}
