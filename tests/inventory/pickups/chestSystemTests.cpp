#include "devices/core/usingDevicesSystem.h"
#include "inventory/pickups/chestSystem.h"
#include "melee/grab/grabObjects.h"
#include "tests/inventory/pocketTest.h"
#include "world/missions/objectiveEventSystem.h"

class chestTests : public pocketTest {
protected:
    /// Before the player, who can reach all of it.
    void makeChest(const std::string& settings, const std::string& more = "") {
        makePlayer(
                R"(, { "name": "chest", "template": "playground/market/chest", "localPosition": [0, 0, 1.3], "chestSystem": { "refilledTime": 1)"
                + settings + " }" + more);
        chest = world().find("chest")->get<chestSystem>();
    }

    void emptyChest() {
        const transform& content = chest->objectsParent->transform;
        for (int i = 0; i < content.childCount(); ++i) world().destroy(&content.child(i)->object());
    }

    ref<chestSystem> chest;
};

TEST_F(chestTests, aLockBesideItOpensAChest) {
    for (const bool hasAdapter : {false, true})
        for (const bool isLockedLater : {false, true}) {
            SCOPED_TRACE(std::string(hasAdapter ? "by its adapter" : "by itself") + (isLockedLater ? ", locked before the player" : ""));
            makeChest(std::string(R"(, "openWhenUnlocked": true, "isLocked": )") + (isLockedLater ? "false" : "true")
                            + (hasAdapter ? R"(, "useElectronicDeviceManager": true)" : ""),
                    std::string(hasAdapter
                                    ? R"(, "electronicDevice": { "useOnlyForTrigger": true, "functionToUseDevice": [ { "call": "openOrCloseChest" } ] })"
                                    : "")
                            + R"( },
            { "name": "lock", "tag": "device", "localPosition": [0, 1, 0.6], "boxCollider": { "isTrigger": true, "size": [2, 2, 2] }, "deviceStringAction": { "deviceName": "Lock" },
              "electronicDevice": { "useOnlyForTrigger": true, "functionToUseDevice": [ { "on": "../chest", "call": "unlockChest" } ] } })");
            if (isLockedLater) chest->setLockedState(true);
            seconds(0.5f);
            body->get<usingDevicesSystem>()->useDevice();
            seconds(0.1f);
            EXPECT_TRUE(chest->opened);
            world().clear(true);
        }
}

TEST_F(chestTests, whoCanOpenAChestReachesAllOfIt) {
    for (const vector3 place : {vector3{1.4f, 0, 0.8f}, {-1.4f, 0, 0.8f}, {0, 0, -0.6f}}) {
        makeChest("", " }");
        body->transform.setPosition(place), seconds(0.2f);
        for (int press = 0; press < 4; ++press) hands.tap(keyCode::E), seconds(0.3f);
        EXPECT_FALSE(chest->objectsParent->transform.childCount()) << place.x;
        EXPECT_EQ(has("Apple") + has("Gem"), 3);
        world().clear(true);
    }
}

TEST_F(chestTests, aChestLockedWhileItFillsItselfStaysLocked) {
    makeChest("", " }");
    chest->activateDevice();
    emptyChest();
    seconds(0.1f);
    chest->setLockedState(true);
    seconds(4);
    body->get<usingDevicesSystem>()->useDevice();
    EXPECT_FALSE(chest->opened);
}

TEST_F(chestTests, aChestOpenedBeforeItsStartIsFull) {
    build(R"([ { "template": "input/actions" }, { "template": "character" }, { "name": "chest", "template": "playground/market/chest", "localPosition": [0, 0, 5] } ])");
    chest = world().find("chest")->get<chestSystem>();
    chest->openOrCloseChest();
    seconds(0.2f);
    EXPECT_EQ(chest->numberOfObjects, 3);
}

TEST_F(chestTests, aLoadedGameOpensAlsoABuriedChestAsItWasLeft) {
    makePlayer(R"(, { "name": "chest", "active": false, "template": "playground/market/treasure", "localPosition": [0, 0, 1.3] })");
    chest = world().find("chest")->get<chestSystem>();
    chest->memory->setSubObjectiveCompleteListState({true, false, true, false});
    chest->memory->setObjectiveAsCompleteOnLoad(true);
    chest->object().setActive(true);
    seconds(0.5f);
    EXPECT_TRUE(chest->opened);
    EXPECT_EQ(chest->objectsParent->transform.childCount(), 2);
}

/// A sword is saved with its owner. The core of a machine is not: who goes on would never find it again.
TEST_F(chestTests, inALoadedGameItHasWhatNobodyOwns) {
    makePlayer(
            R"(, { "template": "managers/pickups", "pickUpManager": { "mainPickUpList": [ { "pickUpType": "Things", "pickUpTypeList": [ { "Name": "Sword", "pickUpObject": "template:blades/sword" }, { "Name": "Core", "pickUpObject": "template:playground/riddles/core" } ] } ] } },
            { "name": "chest", "template": "playground/market/treasure", "localPosition": [0, 0, 1.3], "chestSystem": { "chestPickUpList": [ { "pickUpType": "Things", "chestPickUpTypeList": [ { "name": "Sword", "amount": 1 }, { "name": "Core", "amount": 1 } ] } ] } })");
    chest = world().find("chest")->get<chestSystem>();
    chest->activateDevice();
    const auto carrier = part<grabObjects>();
    for (const bool isSword : {true, false}) {
        SCOPED_TRACE(isSword ? "sword" : "core");
        const auto isTaken = [&] { return chest->memory->objectiveInfoList[isSword ? 1 : 2]->subObjectiveComplete; };
        carrier->grabPhysicalObjectExternally(&chest->objectsParent->transform.child(0)->object());
        seconds(0.5f);
        ASSERT_TRUE(carrier->isGrabbedObject());
        EXPECT_EQ(isTaken(), isSword);
        carrier->dropObject();
        seconds(0.5f);
        EXPECT_FALSE(isTaken());
    }
}

/// Out of the pockets comes another object than went in, and nobody saves what lies about.
TEST_F(chestTests, inALoadedGameItHasWhatSomebodyHasLaidDown) {
    const struct {
        const char* pickup;
        int amount;  // that he lays down; 0: he throws it out of his hand
        bool isTaken = false;
    } cases[] = {{"blades/sword", 1}, {"weapons/marksmanDropped", 0}, {"things/gem", 1}, {"things/rifleAmmo", 30},
            {"things/rifleAmmo", 1, true}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.pickup + (" " + toText(c.amount)));
        playerScene::makePlayer("playgroundPlayer",
                std::string(
                        R"({ "template": "managers/things" }, { "template": "managers/pickups", "pickUpManager": { "mainPickUpList": [ { "pickUpType": "Things", "pickUpTypeList": [ { "pickUpObject": "template:)")
                        + c.pickup + R"(" } ] } ] } },
                { "name": "chest", "template": "playground/market/treasure", "localPosition": [0, 0, 1.3], "chestSystem": { "chestPickUpList": [ { "chestPickUpTypeList": [ { "quantity": 1 } ] } ] } })",
                R"("children": [ { "name": "pockets", "inventoryManager": { "inventoryListManagerList": [] } } ])");
        const auto memory = world().find("chest/opened")->get<objectiveEventSystem>();
        for (int i = 0; i < 2; ++i) seconds(1), hands.tap(keyCode::E);
        seconds(2);
        EXPECT_TRUE(memory->objectiveInfoList[1]->subObjectiveComplete);
        pockets = part<inventoryManager>();
        pockets->setCurrentInventoryObject(pockets->inventoryList[0]);
        if (!c.amount) hands.tap(keyCode::N);
        else c.amount > 1 ? pockets->dropAllUnitsObjectAtOnce() : pockets->dropCurrentObject(true);
        seconds(0.5f);
        EXPECT_EQ(memory->objectiveInfoList[1]->subObjectiveComplete, c.isTaken);
        world().clear(true);
    }
}

TEST_F(chestTests, aClosedChestThatHasSleptIsShut) {
    makeChest("", " }");
    const transform& lid = world().find("chest/lid")->transform;
    const rotation shut = lid.localRotation();
    chest->activateDevice();
    seconds(1);
    emptyChest();
    seconds(0.3f);
    chest->object().setActive(false);
    chest->object().setActive(true);
    seconds(3);
    EXPECT_FALSE(chest->opened);
    EXPECT_LT(angleBetween(shut, lid.localRotation()), 1);
}
