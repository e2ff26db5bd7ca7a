#include "inventory/getInventoryObjectSystem.h"
#include "inventory/getObjectFromInventorySystem.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryWeightManager.h"
#include "inventory/trade/currencySystem.h"
#include "inventory/trade/inventoryBankUISystem.h"
#include "inventory/trade/vendorSystem.h"
#include "inventory/trade/vendorUISystem.h"
#include "platform/ui/uiText.h"
#include "tests/inventory/pocketTest.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include <map>
#include <random>

namespace {
class pocketSlots : public pocketTest {
protected:
    void fill(const std::string& name, int slotCount) {
        while (slotCount--) take(name, 10);
    }

    /// Cans of oil come in boxes from now on; pockets open them.
    void boxOil(int content) {
        const auto box = [&](const auto& list) {
            for (const auto& what : list)
                if (what->Name == "Oil") what->storeTotalAmountPerUnit = true, what->amountPerUnit = content;
        };
        box(world().first<inventoryListManager>()->inventoryList);
        box(world().first<vendorSystem>()->vendorInventoryList);
    }
};
}

TEST_F(pocketSlots, stacksOfOneHeightTakeAllThatFits) {
    makePlayer();
    pockets->checkWeightLimitToPickObjects = false;
    fill("Gem", 17);
    fill("Apple", 3);
    for (int i = 17; i < 20; ++i) pockets->removeObjectAmountFromInventory(i, 5);
    EXPECT_EQ(take("Apple", 20), 15);
    EXPECT_EQ(has("Apple"), 30);
}

TEST_F(pocketSlots, whoHearsOfATakeMayGiveMore) {
    makePlayer();
    pockets->checkWeightLimitToPickObjects = false;
    fill("Bread", 19);
    pockets->eventOnInventoryListChange.bindWithArgument(pockets, "tryToPickUpObjectByName", "Gem");
    EXPECT_EQ(take("Gem", 1), 1);
    EXPECT_EQ(has("Gem"), 10) << "one more each time, until there is no room";
}

TEST_F(pocketSlots, openedBoxesCountInPieces) {
    makePlayer();
    boxOil(4);
    EXPECT_EQ(take("Oil", 3), 3) << "less than a box";
    pockets->addObjectAmountToInventoryByName("Oil", 2);
    EXPECT_EQ(slots(), "Oil 5");
    EXPECT_EQ(pockets->inventoryList.front()->amountPerUnit, 0);
    pockets->mainInventoryWeightManager->updateTotalWeight();
    EXPECT_FLOAT_EQ(pockets->mainInventoryWeightManager->currentTotalWeight, 1.25f);
}

TEST_F(pocketSlots, raisedSlotCountHoldsForTheNextThing) {
    makePlayer();
    pockets->checkWeightLimitToPickObjects = false;
    fill("Gem", 20);
    EXPECT_EQ(take("Apple", 1), 0);
    pockets->setInventorySlotAmountValue(21);
    EXPECT_EQ(take("Apple", 12), 10);
    pockets->addInventoryExtraSpace(2);
    EXPECT_EQ(take("Apple", 12), 12);
    EXPECT_EQ(pockets->inventoryList.size(), 23u);
    for (const auto& s : pockets->inventoryList) EXPECT_TRUE(s->menuIconElement && s->button);
}

TEST_F(pocketSlots, pocketsBeginAsDataSays) {
    expectLog("with an index higher than the count of the inventory list for the object called Plum");
    build(R"([ { "template": "input/actions" }, { "name": "player", "template": "character", "children": [ { "name": "pockets", "inventoryManager": { "inventoryListManagerList": [
        { "Name": "Apple", "categoryIndex": 0, "elementIndex": 0, "amount": 25 }, { "Name": "Bread", "categoryIndex": 0, "elementIndex": 1, "amount": 2, "addInventoryObject": false },
        { "Name": "Plum", "categoryIndex": 0, "elementIndex": 40, "amount": 1 }, { "Name": "Oil", "categoryIndex": 1, "elementIndex": 1, "amount": 34, "isEquipped": true } ] } } ] } ])");
    pockets = world().first<inventoryManager>();
    frames(2);
    EXPECT_EQ(has("Apple"), 25);
    EXPECT_EQ(has("Oil"), 34);
    EXPECT_EQ(pockets->inventoryList.size(), 20u);
    EXPECT_EQ(pockets->inventoryListManagerList.size(), 3u);
    EXPECT_FALSE(pockets->checkIfInventoryObjectEquipped("Oil"));
    EXPECT_EQ(take("Oil", 3), 1) << "what they begin with weighs 39 of 40 kilograms";
}

TEST_F(pocketSlots, weaponsBeginInThePocketsOnce) {
    build(R"([ { "template": "input/actions" }, { "name": "Main Inventory Manager", "template": "managers/things", "inventoryListManager": { "inventoryCategoryInfoList": { "+": [ { "Name": "Weapons", "inventoryList": [
            { "Name": "Rifle", "inventorySceneObject": "template:things/models/pot", "inventoryObjectTemplate": "template:things/pot", "isWeapon": true, "canBeEquiped": true, "canBeDropped": true },
            { "Name": "Pistol", "inventorySceneObject": "template:things/models/oil", "inventoryObjectTemplate": "template:things/oil", "isWeapon": true, "canBeEquiped": true, "canBeDropped": true },
            { "Name": "Cannon", "inventorySceneObject": "template:things/models/anvil", "inventoryObjectTemplate": "template:things/anvil", "isWeapon": true, "canBeEquiped": true } ] } ] } } },
        { "name": "player", "template": "armedPlayer", "children": [ { "name": "body", "playerWeaponsManager": { "storePickedWeaponsOnInventory": true } }, { "name": "pockets", "inventoryManager": { "storePickedWeaponsOnInventory": true, "inventoryListManagerList": [
            { "Name": "Rifle", "categoryIndex": 3, "elementIndex": 0, "amount": 1, "projectilesInMagazine": 7 }, { "Name": "Pistol", "categoryIndex": 3, "elementIndex": 1, "amount": 1, "isEquipped": true, "projectilesInMagazine": 3 },
            { "Name": "Cannon", "categoryIndex": 3, "elementIndex": 2, "amount": 1 } ] } } ] } ])");
    pockets = world().first<inventoryManager>();
    const auto arms = world().first<playerWeaponsManager>();
    take("Apple", 1);  // somebody may ask before they have started
    seconds(0.5f);
    EXPECT_EQ(slots(), "Rifle 1, Pistol 1, Apple 1") << "nobody has made a cannon";
    EXPECT_EQ(arms->getWeaponSystemByName("Rifle")->getProjectilesInMagazine(), 7);
    EXPECT_EQ(arms->getWeaponSystemByName("Pistol")->getProjectilesInMagazine(), 3);
    EXPECT_FALSE(arms->checkIfWeaponEnabledByName("Rifle"));
    EXPECT_TRUE(arms->checkIfWeaponEnabledByName("Pistol") && pockets->checkIfInventoryObjectEquipped("Pistol"));

    pockets->equipObjectByName("Rifle");
    EXPECT_TRUE(arms->checkIfWeaponEnabledByName("Rifle") && pockets->checkIfInventoryObjectEquipped("Rifle"));
    pockets->removeObjectAmountFromInventoryByName("Pistol", 1);
    seconds(0.5f);
    EXPECT_EQ(slots(), "Rifle 1, Apple 1");
    EXPECT_FALSE(arms->checkIfWeaponEnabledByName("Pistol"));
    EXPECT_TRUE(arms->checkIfWeaponEnabledByName("Rifle") && pockets->checkIfInventoryObjectEquipped("Rifle"));

    // What is taken goes into the hands, unless they hold something
    pockets->equipWeaponsWhenPicked = pockets->equipPickedWeaponOnlyItNotPreviousWeaponEquipped = arms->drawWeaponWhenPicked = true;
    arms->drawOrKeepWeapon(true);
    seconds(1.5f);
    take("Pistol", 1);
    EXPECT_FALSE(pockets->checkIfInventoryObjectEquipped("Pistol"));
    pockets->removeObjectAmountFromInventoryByName("Pistol", 1);
    pockets->removeObjectAmountFromInventoryByName("Rifle", 1);
    seconds(1.5f);
    EXPECT_FALSE(arms->isUsingWeapons());
    take("Pistol", 1);
    seconds(1.5f);
    EXPECT_TRUE(pockets->checkIfInventoryObjectEquipped("Pistol") && arms->checkIfWeaponEnabledByName("Pistol"));
    EXPECT_EQ(slots(), "Apple 1, Pistol 1");
}

TEST_F(pocketSlots, switchedOffPocketsSaySoOnce) {
    build(R"([ { "template": "input/actions" }, { "name": "player", "template": "character", "children": [ { "name": "pockets", "inventoryManager": { "inventoryEnabled": false, "useEventIfSystemDisabled": true,
        "eventIfSystemDisabled": [ { "on": "../body", "call": "increaseTotalMoneyAmount", "with": 1.0 } ] } } ] } ])");
    pockets = world().first<inventoryManager>();
    pockets->initializeInventoryValues();  // a saved game does
    seconds(0.1f);
    EXPECT_EQ(world().first<currencySystem>()->currentMoneyAmount, 51);
    EXPECT_TRUE(pockets->inventoryList.empty());
}

TEST_F(pocketSlots, iconsShowHowMany) {
    makePlayer();
    take("Apple", 1);
    const auto apples = pockets->inventoryList.front();
    const auto infinite = world().create("infinite");
    apples->menuIconElement->infiniteAmountIcon = infinite;

    struct {
        int amount, each;
        bool countsContent, isInfinite, showsOne;
        std::string text;
        bool marked;
    } cases[] = {{3, 12, true, false, true, "36", false}, {3, 12, true, true, true, "36", false}, {3, 12, false, false, true, "3", false},
            {3, 0, false, true, true, "", true}, {1, 0, false, false, true, "1", false}, {1, 0, false, false, false, "", false},
            {2, 0, false, false, false, "2", false}};

    for (const auto& c : cases) {
        apples->amountPerUnit = c.each;
        apples->showAmountPerUnitInAmountText = c.countsContent;
        apples->infiniteAmount = c.isInfinite;
        pockets->showObjectAmountIfEqualOne = c.showsOne;
        pockets->updateAmount(apples, apples->amount = c.amount);
        EXPECT_EQ(apples->menuIconElement->amount->text(), c.text);
        EXPECT_EQ(infinite->isActive(), c.marked) << c.text;
    }
}

TEST_F(pocketSlots, weightDecidesHowManyFit) {
    makePlayer();
    const auto scales = pockets->mainInventoryWeightManager;
    const auto offered = std::make_shared<inventoryInfo>();
    offered->amount = 5;
    for (const auto& [total, each, fits] : {std::tuple(35.f, 2.f, 2), {30.f, 2.f, 5}, {45.f, 2.f, -2}, {39.f, 0.f, 5}, {40.f, 0.f, 0}}) {
        scales->currentTotalWeight = total;
        offered->weight = each;
        EXPECT_EQ(scales->checkIfCanCarryObjectWeight(offered), fits) << total << " + 5 x " << each;
    }
    scales->currentTotalWeight = 0;
    EXPECT_EQ(take("Anvil", 1), 0) << "too heavy by itself";
    scales->increaseInventoryBagWeight(100);
    EXPECT_EQ(take("Anvil", 1), 0) << "still";
    scales->useMaxObjectWeightToPick = false;
    EXPECT_EQ(take("Anvil", 5), 4);
}

TEST_F(pocketSlots, givingAndTakingByEvents) {
    makePlayer(
            R"(, { "name": "reward", "getInventoryObjectSystem": { "inventoryObjectName": "Gem", "objectAmount": 12, "useEventIfObjectStored": true, "eventIfObjectStored": [ { "on": "stored", "call": "setActive", "with": true } ] }, "children": [ { "name": "stored", "active": false } ] },
        { "name": "toll", "getObjectFromInventorySystem": { "inventoryObjectName": "Gem", "eventOnAmountAvailable": [ { "on": "paid", "call": "setActive", "with": true } ], "eventOnAmountNotAvailable": [ { "on": "paid", "call": "setActive", "with": false } ] }, "children": [ { "name": "paid" } ] })");
    pockets->checkWeightLimitToPickObjects = false;
    const auto reward = world().first<getInventoryObjectSystem>();
    const auto toll = world().first<getObjectFromInventorySystem>();
    toll->mainInventoryManager = pockets;
    reward->getCurrentPlayer(body);
    reward->giveObjectToPlayer();
    EXPECT_EQ(slots(), "Gem 10, Gem 2");
    EXPECT_TRUE(world().find("reward/stored")->isActive());

    const auto pays = [&](int amount) { return toll->useInventoryObject(amount), world().find("toll/paid")->isActive(); };
    EXPECT_FALSE(pays(13));
    EXPECT_TRUE(pays(11)) << "from both stacks";
    EXPECT_EQ(has("Gem"), 1);
    toll->useInfiniteObjects = true;
    EXPECT_FALSE(pays(2));
    EXPECT_TRUE(pays(1));
    toll->useInfiniteObjects = false;
    EXPECT_FALSE(pays(0)) << "there is none";

    fill("Bread", 20);
    reward->giveObjectToPlayer();
    const auto lying = world().first<pickUpObject>();
    ASSERT_TRUE(lying) << "no room: it lies there";
    EXPECT_EQ(lying->amount, 12);
    pockets->tryToPickUpObjectByName("Apple");
    EXPECT_EQ(world().all<pickUpObject>().size(), 2u) << "so does what an event gives him itself";
}

/// Whatever is done in whatever order, by menus that show old numbers too: each thing is somewhere, and each coin has been paid.
TEST_F(pocketSlots, everyThingAndEveryCoinIsAccountedFor) {
    constexpr int moves = 40000;
    makePlayer(
            R"(, { "name": "shop", "inventoryBankSystem": { "useAsVendorSystem": true, "positionToSpawnObjects": "before" }, "children": [ { "name": "before", "localPosition": [3, 0.5, 0] } ] }, { "name": "bank", "inventoryBankSystem": {} })");
    const auto parts = body->get<playerComponentsManager>();
    const auto shop = parts->mainVendorUISystem;
    const auto purse = parts->mainCurrencySystem;
    const auto bankScreen = parts->mainInventoryBankUISystem;
    const auto stock = world().first<vendorSystem>();
    boxOil(6);
    for (const auto& what : stock->vendorInventoryList) what->infiniteVendorAmountAvailable = false, what->amount = 30;
    pockets->setCurrentInventoryBankSystem(world().find("bank"));
    pockets->setCurrentVendorSystem(world().find("shop"));
    shop->openOrCloseVendorMenu(true);
    std::vector<shared<inventoryInfo>> inChest;
    listContainer chest(inChest);
    auto& inBank = bankScreen->currentBankInventoryList();

    const auto inShop = [&] {
        std::map<std::string, int> there;
        for (const auto* list : {&stock->vendorInventoryList, &shop->soldObjectList})
            for (const auto& what : *list) there[what->Name] += what->amount;
        return there;
    };
    const auto everything = [&] {
        std::map<std::string, int> there;
        for (const auto* list : {&pockets->inventoryList, &inChest, &inBank})
            for (const auto& what : *list)
                if (what->amount != 0) there[what->Name] += what->amount;
        for (const auto& lying : world().all<pickUpObject>())
            if (lying->amount != 0) there[lying->inventoryObjectManager->completeInfo()->Name] += lying->amount;
        for (const auto& [name, amount] : inShop()) there[name] += amount * pockets->getInventoryInfoByName(name)->piecesPerBox();
        return there;
    };

    std::mt19937 dice(21);
    const auto any = [&](std::size_t count) { return static_cast<int>(dice() % std::max<std::size_t>(count, 1)); };
    auto owned = everything();
    int coins = purse->currentMoneyAmount;
    for (int i = 0; i < moves; ++i) {
        const auto before = inShop();
        const int act = any(12), amount = 1 + any(12);
        if (i == moves / 3) pockets->setInfiniteSlotsState(true);
        if (i == moves / 3 * 2) pockets->setInfiniteSlotsState(false), pockets->infiniteAmountPerSlot = true;
        if (pockets->inventoryList.empty()) take("Apple", 1), ++owned["Apple"];
        const int index = any(pockets->inventoryList.size());
        const auto mine = pockets->inventoryList[index];
        const auto lying = world().all<pickUpObject>();
        const bool isSelling = shop->sellingObjects;
        if (act == 0 && lying.size() < 40) {
            pockets->combineElementsAtDrop = any(2) == 0;
            pockets->currentInventoryObject = mine;
            pockets->numberOfObjectsToUse = amount;
            pockets->dropCurrentObject(true);
        } else if (act < 3 && !lying.empty()) {
            const auto thing = lying[any(lying.size())];
            thing->setCurrentUser(body);
            thing->pickObjectByButton();
        } else if (act == 3) pockets->moveObjectToBank(index, amount);
        else if (act == 4 && !inBank.empty()) {
            listContainer bank = bankScreen->currentBank();
            pockets->takeFrom(bank, inBank[any(inBank.size())], amount);
        } else if (act == 5) moveItems(*pockets, chest, mine, amount);
        else if (act == 6 && !inChest.empty()) pockets->takeFrom(chest, inChest[any(inChest.size())], amount);
        else if (act < 10 && !shop->vendorInventoryList.empty()) {
            shop->setObjectInfo(any(shop->vendorInventoryList.size()));
            shop->numberOfObjectsToUse = amount;
            isSelling ? shop->confirmSellObject() : shop->confirmBuyObject();
        } else if (act == 10 && any(10) == 0) isSelling ? shop->setBuyMode() : shop->setSellMode();
        else if (act == 11 && mine->amount > 0) {
            const std::string name = mine->Name;
            const int held = has(name);
            if (any(2) == 0) owned[name] += take(name, amount);
            else pockets->removeObjectAmountFromInventoryByName(name, amount), owned[name] -= held >= amount ? amount : 0;
        }
        if (any(50) == 0) frames(1);

        for (const auto& [name, now] : inShop()) {
            const auto had = before.find(name);
            const int sold = now - (had == before.end() ? 0 : had->second);
            const auto kind = pockets->getInventoryInfoByName(name);
            coins += static_cast<int>(sold > 0 ? kind->sellPrice : kind->vendorPrice) * sold;
        }
        ASSERT_EQ(purse->currentMoneyAmount, coins) << "move " << i << ", act " << act;
        if (coins < 500) purse->increaseTotalMoneyAmount(1000), coins += 1000;
        auto there = everything();
        for (const auto& [name, expected] : owned)
            ASSERT_EQ(there[name], expected) << name << ", move " << i << ", act " << act << ", amount " << amount;
        ASSERT_EQ(there.size(), owned.size());
        for (const auto& s : pockets->inventoryList)
            ASSERT_TRUE(s->amount >= 0 && (s->amount <= 10 || pockets->infiniteAmountPerSlot))
                    << s->Name << ", move " << i << ", act " << act;
    }
}
