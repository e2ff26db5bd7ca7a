#include "damage/applyDamage.h"
#include "damage/health.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/objectOnInventory.h"
#include "inventory/useInventoryObject.h"
#include "platform/physics/rigidBody.h"
#include "platform/ui/uiRect.h"
#include "tests/inventory/pocketTest.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// What players do with the things in their pockets.
class pocketActs : public pocketTest {
protected:
    void choose(const std::string& name) {
        for (const auto& s : pockets->inventoryList)
            if (s->amount > 0 && s->Name == name) return pockets->setCurrentInventoryObject(s);
        FAIL() << name;
    }

    /// Of all the things that lie about.
    int lying(const std::string& name) {
        int sum = 0;
        for (const auto& thing : world().all<pickUpObject>())
            if (thing->isAvailable() && thing->inventoryObjectManager && thing->inventoryObjectManager->completeInfo()->Name == name)
                sum += thing->amount;
        return sum;
    }

    void combine(const std::string& first, const std::string& second) {
        choose(first);
        pockets->firstObjectToCombine = pockets->currentInventoryObject;
        choose(second);
        pockets->secondObjectToCombine = pockets->currentInventoryObject;
        pockets->combineCurrentObject();
    }

    float healedBy(const std::string& food) {
        hitInfo blow;
        blow.damageAmount = 80;
        body->get<health>()->setDamage(blow);
        const float before = body->get<health>()->healthAmount;
        pockets->useInventoryObjectByName(food, 1);
        return body->get<health>()->healthAmount - before;
    }

    /// A machine two metres ahead that wants two cans of oil and a key.
    void makeMachine(const std::string& settings) {
        makePlayer(
                R"(, { "name": "machine", "localPosition": [0, 1, 3], "boxCollider": { "isTrigger": true, "size": [2, 2, 2] }, "deviceStringAction": {}, "useInventoryObject": { )"
                + settings + R"(, "inventoryObjectNeededList": [
            { "Name": "Oil", "objectNeeded": "template:things/models/oil", "amountNeeded": 2 }, { "Name": "Key", "useObjectNeededName": true, "objectNeededName": "Key", "amountNeeded": 1 } ] } },
            { "name": "players", "playerCharactersManager": { "playerList": [ { "playerControllerSceneObject": "../player/body" } ] } })");
        machine = world().find("machine")->get<useInventoryObject>();
    }

    void goTo(float z) {
        body->transform.setPosition({0, 0.05f, z});
        seconds(0.2f);
    }

    ref<useInventoryObject> machine;
};

TEST_F(pocketActs, eatsNoMoreThanHelps) {
    struct {
        float missing;
        bool onlyNeeded;
        int used;
    } cases[] = {{0, true, 0}, {30, true, 2}, {50, true, 3}, {75, true, 3}, {90, true, 3}, {0, false, 3}, {30, false, 3}};

    makePlayer();
    const auto life = body->get<health>();
    const auto food =
            pockets->getInventoryObjectComponentByInventorySceneObject(pockets->getInventoryInfoByName("Bread")->inventorySceneObject)
                    ->mainObjectOnInventory;
    for (const auto& c : cases) {
        SCOPED_TRACE(toText(c.missing) + (c.onlyNeeded ? " missing, no more than needed" : " missing"));
        food->useOnlyAmountNeeded = c.onlyNeeded;
        life->setHealthAmountOnMaxValue();
        hitInfo blow;
        blow.damageAmount = c.missing;
        if (c.missing > 0) life->setDamage(blow);
        take("Bread", 5 - has("Bread"));
        choose("Bread");
        pockets->numberOfObjectsToUse = 3;
        pockets->useCurrentObject();
        EXPECT_FLOAT_EQ(life->healthAmount, life->maxHealthAmount - std::max(c.missing - 75, 0.f));
        EXPECT_EQ(has("Bread"), 5 - c.used);
        EXPECT_EQ(pockets->numberOfObjectsToUse, 1);
    }
    food->useOnlyAmountNeeded = true;
}

TEST_F(pocketActs, cooksInWhateverOrder) {
    makePlayer();
    take("Mushroom", 2), take("Pot", 2);
    combine("Mushroom", "Pot");
    combine("Pot", "Mushroom");
    EXPECT_EQ(slots(), "Soup 1, Soup 1");
    take("Gem", 1), take("Pot", 1);
    combine("Gem", "Pot");
    EXPECT_EQ(has("Pot"), 1) << "these two don't go together";
}

TEST_F(pocketActs, whatComesInBoxesIsMadeByTheBox) {
    makePlayer();
    take("Mushroom", 1), take("Pot", 1);
    for (const auto& s : pockets->inventoryList)
        if (s->amount > 0) s->combinedObject = world().first<inventoryListManager>()->getInventoryTemplateByName("Rifle Ammo");
    combine("Mushroom", "Pot");
    EXPECT_EQ(has("Rifle Ammo"), 30);
}

TEST_F(pocketActs, thingsWithOneModelAreStillTwo) {
    makePlayer(
            R"(, { "template": "managers/things", "inventoryListManager": { "inventoryCategoryInfoList": { "Food": { "inventoryList": { "+": [
        { "Name": "Pie", "inventorySceneObject": "template:things/models/bread", "inventoryObjectTemplate": "template:things/soup", "amountPerUnit": 35, "canBeUsed": true, "useNewBehaviorOnUse": true } ] } } } } })");
    take("Bread", 1), take("Pie", 1);
    EXPECT_EQ(slots(), "Bread 1, Pie 1");
    EXPECT_EQ(healedBy("Pie"), 35) << "eaten like a soup, it fills as it says itself";
    take("Bread", 9), take("Gem", 180), take("Pie", 8);
    EXPECT_TRUE(applyDamage::giveInventoryObjectToCharacter(body, "Pie", 2, {}, 0, 0, forceMode::force, 0));
    EXPECT_EQ(has("Pie"), 10) << "it lies on the ground, though there is room";
}

TEST_F(pocketActs, foodFillsAsTheSceneSays) {
    for (const int content : {10, 50}) {
        makePlayer(
                R"(, { "template": "managers/things", "inventoryListManager": { "inventoryCategoryInfoList": { "Food": { "inventoryList": { "Apple": { "amountPerUnit": )"
                + toText(content) + " } } } } } }");
        take("Apple", 1);
        EXPECT_EQ(healedBy("Apple"), content);
        world().clear(true);
    }
}

TEST_F(pocketActs, whatIsGoneIsNotCombinedAnyMore) {
    makePlayer();
    take("Bread", 1), take("Mushroom", 1), take("Pot", 1);
    pockets->openOrCloseInventory(true);
    const auto press = [&](int slot) { pockets->getPressedButton(pockets->inventoryList[slot]->button); };
    const auto isMarked = [&](int slot) { return pockets->inventoryList[slot]->menuIconElement->combineIcon->isActive(); };
    press(1);
    pockets->setCombiningObjectsState(true);
    EXPECT_TRUE(isMarked(1));
    pockets->removeObjectAmountFromInventoryByName("Bread", 1);
    EXPECT_TRUE(isMarked(0)) << "it has moved up";
    EXPECT_FALSE(isMarked(1));
    pockets->dropCurrentObject(true);
    EXPECT_FALSE(isMarked(0));
    press(0);
    EXPECT_FALSE(pockets->combiningObjects);
    EXPECT_EQ(slots(), "Pot 1");
}

TEST_F(pocketActs, cooksNothingWithoutRoomForIt) {
    makePlayer();
    pockets->checkWeightLimitToPickObjects = false;
    take("Mushroom", 2), take("Pot", 2);
    for (int i = 0; i < 18; ++i) take("Gem", 10);
    combine("Mushroom", "Pot");
    EXPECT_EQ(has("Soup"), 0);
    EXPECT_EQ(has("Mushroom") + has("Pot"), 4);
    choose("Pot");
    pockets->currentInventoryObject->infiniteAmount = true;
    pockets->removeObjectAmountFromInventoryByName("Mushroom", 1);
    combine("Mushroom", "Pot");
    EXPECT_EQ(has("Soup"), 1) << "into the place of the last mushroom";
}

TEST_F(pocketActs, whatIsDroppedLiesBeforeTheWall) {
    makePlayer(R"(, { "name": "wall", "boxCollider": { "size": [20, 6, 0.2] }, "localPosition": [0, 3, 0.9] })");
    pockets->setTotalAmountWhenDropObject = false;
    take("Apple", 10);
    choose("Apple");
    pockets->numberOfObjectsToUse = 9;
    pockets->dropCurrentObject(true);
    EXPECT_EQ(has("Apple"), 1);
    seconds(0.1f);
    EXPECT_EQ(lying("Apple"), 9);
    for (const auto& apple : world().all<pickUpObject>()) EXPECT_LT(apple->object().transform.position().z, 0.8f);
}

/// A sword went through it point first, and everything through the glass at the world's edge.
TEST_F(pocketActs, noWallLetsThroughWhatIsDropped) {
    for (const char* layer : {"Default", "Obstacle"})
        for (const char* thing : {"Sword", "Rifle", "Apple"}) {
            SCOPED_TRACE(std::string(thing) + ", " + layer);
            makePlayer(R"(, { "name": "wall", "layer": ")" + std::string(layer)
                    + R"(", "boxCollider": { "size": [20, 6, 0.2] }, "localPosition": [0, 3, 0.5] })");
            take(thing, 2);
            pockets->dropAllInventory();
            seconds(1);
            std::vector<float> places;
            for (const auto& its : world().all<rigidBody>())
                if (its->object().name == std::string(thing) + " (inventory)") places.push_back(its->object().transform.position().z);
            ASSERT_FALSE(places.empty());
            EXPECT_LT(std::ranges::max(places), 0.5f);
            world().clear(true);
        }
}

/// It stood on its point.
TEST_F(pocketActs, aWeaponThatIsDroppedLiesOnItsSide) {
    for (const char* thing : {"Sword", "Marksman", "Pistol"}) {
        SCOPED_TRACE(thing);
        makePlayer();
        take(thing, 1);
        choose(thing);
        pockets->dropCurrentObject(true);
        seconds(2);
        EXPECT_NEAR(world().find(std::string(thing) + " (inventory)")->transform.forward().y, 0, 0.1f);
        world().clear(true);
    }
}

TEST_F(pocketActs, dropsOnlyWhatMayBeDropped) {
    makePlayer();
    take("Key", 1);
    choose("Key");
    pockets->discardCurrentObject();
    EXPECT_EQ(has("Key"), 1) << "it can't be thrown away";
    pockets->currentInventoryObject->canBeDropped = false;
    pockets->dropAllUnitsObjectAtOnce();
    EXPECT_EQ(has("Key"), 1);
    pockets->dropEquipByName("Apple", 1, true);
    EXPECT_EQ(has("Key"), 1) << "nothing of that name is equipped";
}

TEST_F(pocketActs, stacksAreRefilledAfterADrop) {
    makePlayer();
    pockets->combineElementsAtDrop = true;
    const auto dropThree = [&] {
        pockets->setCurrentInventoryObject(pockets->inventoryList.front());
        pockets->numberOfObjectsToUse = 3;
        pockets->dropCurrentObject(false);
    };
    take("Apple", 14);
    dropThree();
    EXPECT_EQ(slots(), "Apple 10, Apple 1");
    take("Apple", 9);
    dropThree();
    EXPECT_EQ(slots(), "Apple 10, Apple 7");
}

TEST_F(pocketActs, asksHowManyAndActsOnTheSecondPress) {
    makePlayer(
            R"(, { "name": "screen", "canvas": {}, "children": [ { "name": "use", "uiRect": {} }, { "name": "drop", "uiRect": { "anchoredPosition": [0, 50] } }, { "name": "number", "active": false, "uiRect": {} } ] })");
    pockets->activeNumberOfObjectsToUseMenu = true;
    pockets->numberOfObjectsToUseMenu = world().find("screen/number");
    const auto useButton = pockets->numberOfObjectsToUseMenuPosition = world().find("screen/use")->get<uiRect>();
    const auto dropButton = pockets->numberOfObjectsToDropMenuPosition = world().find("screen/drop")->get<uiRect>();
    pockets->openOrCloseInventory(true);
    take("Apple", 6);
    choose("Apple");
    pockets->dropCurrentObject(useButton);
    pockets->dropCurrentObject(dropButton);
    EXPECT_TRUE(pockets->numberOfObjectsToUseMenu->isActive());
    for (int i = 0; i < 9; ++i) pockets->addObjectToUse();
    EXPECT_EQ(pockets->numberOfObjectsToUse, 6);
    pockets->removeObjectToUse();
    pockets->removeObjectAmountFromInventoryByName("Apple", 3);
    pockets->dropCurrentObject(dropButton);
    EXPECT_EQ(has("Apple"), 0) << "no more than there are by now";
    EXPECT_FALSE(pockets->numberOfObjectsToUseMenu->isActive());
    seconds(0.1f);
    EXPECT_EQ(lying("Apple"), 3);
    take("Apple", 1);
    choose("Apple");
    pockets->dropCurrentObject(dropButton);
    EXPECT_EQ(has("Apple"), 0) << "a single one needs no question";
}

TEST_F(pocketActs, endlessThingsRunOutOnlyIfTheyMay) {
    makePlayer();
    take("Apple", 1);
    choose("Apple");
    pockets->currentInventoryObject->infiniteAmount = true;
    pockets->dropSingleObjectOnInfiniteAmount = false;
    pockets->dropCurrentObject(true);
    EXPECT_EQ(has("Apple"), 1);
    pockets->dropSingleObjectOnInfiniteAmount = true;
    pockets->dropCurrentObject(true);
    EXPECT_EQ(has("Apple"), 0);
    seconds(0.1f);
    EXPECT_EQ(lying("Apple"), 2);
}

TEST_F(pocketActs, aMachineTakesOneAfterTheOther) {
    makeMachine(R"("useInventoryType": "button")");
    take("Oil", 3), take("Key", 1);
    machine->activateDevice();
    EXPECT_EQ(has("Oil"), 3) << "nobody is there";
    goTo(3);
    machine->activateDevice();
    EXPECT_EQ(has("Oil"), 2);
    machine->activateDevice();
    machine->activateDevice();
    EXPECT_TRUE(machine->objectUsed);
    EXPECT_EQ(slots(), "Oil 1");
    machine->activateDevice();
    EXPECT_EQ(has("Oil"), 1);
}

TEST_F(pocketActs, aMachineTakesAllThatItNeeds) {
    for (const std::string settings :
            {R"("useInventoryType": "button", "useObjectsOneByOneUsingButton": false)", R"("useInventoryType": "automatic")"}) {
        makeMachine(settings);
        take("Oil", 3), take("Key", 1);
        goTo(3);
        machine->activateDevice();
        EXPECT_TRUE(machine->objectUsed) << settings;
        EXPECT_EQ(slots(), "Oil 1") << settings;
        world().clear(true);
    }
}

TEST_F(pocketActs, aLockTakesItsKeyFromTheMenu) {
    makeMachine(R"("useInventoryType": "menu")");
    take("Apple", 1), take("Key", 1);
    goTo(3);
    pockets->openOrCloseInventory(true);
    choose("Key");
    pockets->useCurrentObject();
    EXPECT_EQ(slots(), "Apple 1");
    EXPECT_FALSE(pockets->isInventoryMenuOpened());
    EXPECT_EQ(machine->numberOfObjectsUsed, 1);
    goTo(-3);
    EXPECT_FALSE(pockets->currentUseInventoryObject);
}

TEST_F(pocketActs, whoHadTooFewCanTryAgain) {
    makeMachine(R"("useInventoryType": "button")");
    pockets->useOnlyWhenNeededAmountToUseObject = true;
    take("Oil", 1);
    goTo(3);
    machine->activateDevice();
    EXPECT_EQ(has("Oil"), 1);
    EXPECT_TRUE(pockets->isCurrentObjectNotNull()) << "it is still chosen";
    take("Oil", 1);
    machine->activateDevice();
    EXPECT_EQ(has("Oil"), 0);
}

TEST_F(pocketActs, aMachineThatStartsAnewTakesOneEachTime) {
    makeMachine(R"("useInventoryType": "button", "useObjectsOneByOneUsingButton": false, "canBeReUsed": true)");
    take("Oil", 5), take("Key", 1);
    goTo(3);
    machine->activateDevice();
    EXPECT_EQ(has("Oil"), 4);
    for (int i = 0; i < 2; ++i) machine->activateDevice();
    EXPECT_EQ(slots(), "Oil 3");
    EXPECT_FALSE(machine->objectUsed);
    EXPECT_EQ(machine->numberOfObjectsUsed, 0);
    machine->activateDevice();
    EXPECT_EQ(has("Oil"), 2);
}

TEST_F(pocketActs, aMachineThatStartsAnewByItselfEnds) {
    makeMachine(R"("useInventoryType": "automatic", "canBeReUsed": true)");
    take("Oil", 5), take("Key", 2);
    goTo(3);
    EXPECT_EQ(slots(), "") << "two rounds, and the last can";
    goTo(-3);
    take("Oil", 1), take("Key", 1);
    for (const auto& s : pockets->inventoryList) s->infiniteAmount = s->amount > 0;
    goTo(3);
    EXPECT_EQ(slots(), "Oil 1, Key 1") << "one round from what has no end";
    world().clear(true);
    makeMachine(
            R"("useInventoryType": "automatic", "canBeReUsed": true, "unlockFunctionCall": [ { "call": "setCanBeUsedState", "with": false } ])");
    take("Oil", 5), take("Key", 2);
    goTo(3);
    EXPECT_EQ(slots(), "Oil 3, Key 1") << "it has closed";
    EXPECT_FALSE(pockets->currentUseInventoryObject);
}

TEST_F(pocketActs, ofTwoAtOneMachineEachGivesHisOwn) {
    makeMachine(R"("useInventoryType": "button")");
    build(R"({ "name": "second", "template": "character", "localPosition": [5, 0.05, 0] })");
    const ref<sceneObject> other = world().find("second/body");
    const auto theirs = other->get<playerComponentsManager>()->mainInventoryManager;
    take("Oil", 2), theirs->tryToPickUpObjectByName("Oil", 2);
    goTo(3);
    other->transform.setPosition({0.8f, 0.05f, 3});
    seconds(0.2f);
    const auto use = [&](const ref<sceneObject>& who) {
        machine->object().send("setCurrentUser", who);
        machine->object().send("activateDevice");
    };
    use(body);
    EXPECT_EQ(has("Oil"), 1);
    EXPECT_EQ(theirs->getInventoryObjectAmountByName("Oil"), 2);
    other->transform.setPosition({9, 0.05f, 0});
    seconds(0.2f);
    EXPECT_FALSE(theirs->currentUseInventorySceneObject);
    use(body);
    EXPECT_EQ(has("Oil"), 0);
}

TEST_F(pocketActs, whatIsThrownInCountsAndTheRestStays) {
    makeMachine(R"("useInventoryType": "button")");
    take("Oil", 5), take("Key", 1);
    goTo(1.2f);
    choose("Oil");
    pockets->numberOfObjectsToUse = 1;
    pockets->dropCurrentObject(true);
    seconds(0.3f);
    EXPECT_EQ(machine->numberOfObjectsUsed, 1);
    EXPECT_EQ(lying("Oil"), 0);
    goTo(3);
    pockets->setTotalAmountWhenDropObject = true;
    pockets->maxRadiusToInstantiate = 0;
    choose("Oil");
    pockets->numberOfObjectsToUse = 3;
    pockets->dropCurrentObject(true);
    seconds(0.3f);
    EXPECT_EQ(machine->numberOfObjectsUsed, 2);
    EXPECT_EQ(lying("Oil"), 2);
    machine->activateDevice();
    EXPECT_TRUE(machine->objectUsed) << "the key was chosen again";
}

/// A rifle and its rounds live in the pockets.
class pocketArms : public pocketActs {
protected:
    void SetUp() override {
        playerScene::makePlayer("armedPlayer", "", R"("children": [
                { "name": "body", "playerWeaponsManager": { "storePickedWeaponsOnInventory": true, "useAmmoFromInventoryInAllWeapons": true } },
                { "name": "pockets", "inventoryManager": { "storePickedWeaponsOnInventory": true } } ])");
        pockets = body->get<playerComponentsManager>()->mainInventoryManager;
        weapons = body->get<playerWeaponsManager>();
        seconds(0.3f);
        invent("Rifle")->isWeapon = true;
        invent("Rounds");
    }

    /// One more entry of the catalogue.
    shared<inventoryInfo> invent(const std::string& name) {
        const auto catalogue = world().first<inventoryListManager>();
        const auto thing = std::make_shared<inventoryInfo>(*catalogue->getInventoryInfoFromName(name == "Rifle" ? "Oil" : "Gem"));
        thing->Name = name;
        thing->inventorySceneObject = build("{ \"name\": \"model of " + name + "\", \"active\": false }");
        thing->inventoryObjectTemplate = catalogue->getInventoryInfoFromName("Oil")->inventoryObjectTemplate;
        thing->canBeEquiped = thing->canBeDropped = true;
        catalogue->addNewInventoryObject(1, thing);
        return thing;
    }

    ref<playerWeaponsManager> weapons;
};

TEST_F(pocketArms, aRifleIsEquippedAndLeaves) {
    EXPECT_EQ(take("Rifle", 1), 1);
    const auto rifle = weapons->getIKWeaponSystem("Rifle");
    EXPECT_FALSE(rifle->weaponEnabled);
    choose("Rifle");
    const auto record = pockets->currentInventoryObject;
    pockets->equipCurrentObject();
    EXPECT_TRUE(rifle->weaponEnabled);
    EXPECT_TRUE(record->isEquiped);
    pockets->unEquipCurrentObject();
    EXPECT_FALSE(rifle->weaponEnabled);
    EXPECT_FALSE(record->isEquiped);
    pockets->equipObjectByName("Rifle");
    pockets->dropCurrentObject(true);
    EXPECT_FALSE(rifle->weaponEnabled);
    EXPECT_EQ(has("Rifle"), 0);
}

TEST_F(pocketArms, isEquippedAsItIsTaken) {
    pockets->equipWeaponsWhenPicked = weapons->drawWeaponWhenPicked = weapons->canDropWeapons = true;
    take("Rifle", 1);
    EXPECT_TRUE(weapons->getIKWeaponSystem("Rifle")->weaponEnabled);
    EXPECT_TRUE(pockets->checkIfInventoryObjectEquipped("Rifle"));
    weapons->dropWeapon();
    EXPECT_EQ(has("Rifle"), 0);
}

TEST_F(pocketArms, reloadsFromThePockets) {
    take("Rifle", 1), take("Rounds", 15);
    pockets->equipObjectByName("Rifle");
    const auto rifle = weapons->getIKWeaponSystem("Rifle");
    rifle->weaponSystemManager->weaponSettings.ammoName = "Rounds";
    pockets->checkIfWeaponUseAmmoFromInventory();
    EXPECT_EQ(rifle->weaponSystemManager->weaponSettings.remainAmmo, 15);
    pockets->useAmmoFromInventory("Rounds", 12);
    EXPECT_EQ(has("Rounds"), 3);
    EXPECT_EQ(rifle->weaponSystemManager->weaponSettings.remainAmmo, 3);
    pockets->useAmmoFromInventory("Rounds", 3);
    EXPECT_EQ(rifle->weaponSystemManager->weaponSettings.remainAmmo, 0);
}
