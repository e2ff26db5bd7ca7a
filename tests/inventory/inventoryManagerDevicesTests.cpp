#include "damage/health.h"
#include "inventory/useInventoryObject.h"
#include "melee/grab/grabObjects.h"
#include "platform/ui/uiText.h"
#include "tests/inventory/pocketTest.h"

class pocketsAndDevices : public pocketTest {
protected:
    void choose(const std::string& name) {
        for (const auto& s : pockets->inventoryList)
            if (s->amount > 0 && s->Name == name) return pockets->setCurrentInventoryObject(s);
        FAIL() << name;
    }

    /// So near that what is dropped lands in it.
    void makeMachine(const std::string& needed) {
        makePlayer(
                R"(, { "name": "machine", "localPosition": [0, 1, 2.2], "boxCollider": { "isTrigger": true, "size": [2, 2, 2] }, "deviceStringAction": {}, "useInventoryObject": { "useInventoryType": "button", "inventoryObjectNeededList": [ )"
                + needed + R"( ] } },
            { "name": "players", "playerCharactersManager": { "playerList": [ { "playerControllerSceneObject": "../player/body" } ] } })");
        machine = world().find("machine")->get<useInventoryObject>();
    }

    ref<useInventoryObject> machine;
};

TEST_F(pocketsAndDevices, theMenuSaysWhatEachThingIs) {
    makePlayer();
    pockets->checkWeightLimitToPickObjects = false;
    pockets->infiniteSlots = true;
    for (const auto& kind : world().first<inventoryListManager>()->inventoryList)
        EXPECT_EQ(take(kind->Name, kind->piecesPerBox()), kind->piecesPerBox()) << kind->Name;
    pockets->openOrCloseInventory(true);
    for (const auto& s : std::vector(pockets->inventoryList)) {
        pockets->getPressedButton(s->button);
        EXPECT_EQ(pockets->currentObjectName->text(), s->Name);
    }
}

TEST_F(pocketsAndDevices, canBeToldWhatToDoBeforeTheirOwnStart) {
    build(R"([ { "template": "input/actions" }, { "name": "player", "template": "character", "children": [ { "name": "pockets", "inventoryManager": { "inventoryListManagerList": [ { "inventoryObjectName": "Shield", "amount": 1 } ] } } ] } ])");
    pockets = world().find("player/pockets")->get<inventoryManager>();
    pockets->equipObjectByName("Shield");  // as the start of whatever stands before them may do
    frames(2);
    EXPECT_TRUE(pockets->checkIfInventoryObjectEquipped("Shield"));
}

TEST_F(pocketsAndDevices, whoIsHealedHasEaten) {
    makeMachine(R"({ "Name": "Bread", "objectNeeded": "template:things/models/bread", "amountNeeded": 2 })");
    const auto life = body->get<health>();
    hitInfo blow;
    blow.damageAmount = 60;
    life->setDamage(blow);
    take("Bread", 2);
    choose("Bread");
    pockets->dropCurrentObject(true);
    seconds(0.5f);
    int loaves = has("Bread");
    for (const auto& thing : world().all<pickUpObject>()) loaves += thing->isAvailable() ? thing->amount : 0;
    EXPECT_FALSE(life->healthAmount > 40 && loaves == 2);
}

TEST_F(pocketsAndDevices, aMachineThatWantsAllAtOnceIsServedFromSeveralStacks) {
    makeMachine(R"({ "Name": "Oil", "objectNeeded": "template:things/models/oil", "amountNeeded": 12 })");
    pockets->useOnlyWhenNeededAmountToUseObject = true;
    take("Oil", 15);
    body->transform.setPosition({0, 0.05f, 2.2f});
    seconds(0.2f);
    machine->activateDevice();
    EXPECT_TRUE(machine->objectUsed);
    EXPECT_EQ(has("Oil"), 3);
}

TEST_F(pocketsAndDevices, theHandsTakeWhatThePocketsGiveThem) {
    makePlayer(
            R"(, { "name": "crate", "tag": "box", "localPosition": [0.4, 1.4, 1.2], "rigidBody": { "isKinematic": true }, "boxCollider": { "size": [0.3, 0.3, 0.3] }, "grabPhysicalObjectSystem": { "layerForUsers": ["Ignore Raycast"], "grabObjectTrigger": "zone" },
            "children": [ { "name": "zone", "sphereCollider": { "radius": 1.5, "isTrigger": true } } ] },
        { "name": "lamp", "tag": "box", "localPosition": [30, 0.1, 0], "rigidBody": {}, "boxCollider": { "size": [0.2, 0.2, 0.2] }, "pickUpObject": { "pickUpOption": "button" }, "inventoryPickup": { "storePickupOnInventory": true },
            "inventoryObject": { "inventoryObjectInfo": { "Name": "Lamp" } }, "carryPhysicallyObjectFromInventory": { "mainGrabPhysicalObjectSystem": "." }, "grabPhysicalObjectSystem": { "layerForUsers": ["Ignore Raycast"] } })");
    const auto lamp = std::make_shared<inventoryInfo>(*pockets->getInventoryInfoByName("Gem"));
    lamp->Name = "Lamp";
    lamp->inventorySceneObject = build(R"({ "name": "model of a lamp", "active": false })");
    lamp->inventoryObjectTemplate = world().find("lamp");
    world().first<inventoryListManager>()->addNewInventoryObject(1, lamp);
    const auto hands = body->get<grabObjects>();
    for (const bool areFull : {false, true}) {
        SCOPED_TRACE(areFull ? "full hands" : "free hands");
        if (areFull) hands->grabCurrenObject(world().find("crate")), seconds(0.5f);
        take("Lamp", 1);
        choose("Lamp");
        pockets->carryPhysicalObjectFromInventory();
        seconds(0.5f);
        ASSERT_TRUE(hands->getCurrentPhysicalObjectGrabbed());
        EXPECT_EQ(hands->getCurrentPhysicalObjectGrabbed()->name, "Lamp (inventory)");
        hands->dropObject();
        seconds(0.5f);
    }
}

TEST_F(pocketsAndDevices, whoLooksAtTheLastOneWhileItIsUsedUpSeesTheMenuAgain) {
    makePlayer();
    take("Apple", 1), take("Bread", 1);
    pockets->openOrCloseInventory(true);
    pockets->getPressedButton(pockets->inventoryList[0]->button);
    pockets->examineCurrentObject(true);
    pockets->removeObjectAmountFromInventoryByName("Apple", 1);
    pockets->examineCurrentObject(false);  // "Back"
    EXPECT_FALSE(pockets->examineObjectPanel->isActive());
    EXPECT_TRUE(pockets->isInventoryMenuOpened());
}
