#include "abilities/stats/playerExperienceSystem.h"
#include "blocks/named.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryListElement.h"
#include "inventory/trade/MVXInventoryConditionSystem.h"
#include "inventory/trade/MVXVendorConditionSystem.h"
#include "inventory/trade/currencySystem.h"
#include "inventory/trade/inventoryBankManager.h"
#include "inventory/trade/inventoryBankSystem.h"
#include "inventory/trade/inventoryBankUISystem.h"
#include "inventory/trade/vendorSystem.h"
#include "inventory/trade/vendorUISystem.h"
#include "platform/ui/uiText.h"
#include "tests/inventory/pocketTest.h"
#include "tests/support/witness.h"
#include "ui/menuPause.h"

/// A player at the market's shop, with 50 coins.
class tradeTest : public pocketTest {
protected:
    void openShop(const std::string& its = "") {
        makePlayer(R"(, { "template": "playground/market/shop", "name": "counter", "localPosition": [0, 0, 1.6])" + its + " }" + others);
        counter = world().find("counter")->get<inventoryBankSystem>();
        shop = body->get<playerComponentsManager>()->mainVendorUISystem;
        purse = body->get<currencySystem>();
        use(body);
        EXPECT_TRUE(shop->menuOpened);
    }

    void use(const ref<sceneObject>& who) {
        who->get<usingDevicesSystem>()->useDevice();
        frames(2);
    }

    void choose(const std::string& name) {
        shop->setObjectInfo(indexNamed(shop->vendorInventoryList, name));
        EXPECT_TRUE(shop->currentInventoryObject) << name;
    }

    void choose(const std::string& name, int number) {
        choose(name);
        while (--number > 0) shop->addObjectToUse();
    }

    int stockOf(const std::string& name) const {
        const auto there = firstNamed(world().first<vendorSystem>()->vendorInventoryList, name);
        return there ? there->amount : 0;
    }

    bool isFree(const ref<sceneObject>& who) const {
        const auto its = who->get<playerController>();
        return its->canPlayerMove() && !its->isUsingDevice() && !its->isPlayerMenuActive();
    }

    std::string others;
    ref<inventoryBankSystem> counter;
    ref<vendorUISystem> shop;
    ref<currencySystem> purse;
};

TEST_F(tradeTest, whatIsBoughtAndSoldChangesHandsAndIsPaid) {
    openShop();
    choose("Bread", 3);
    shop->confirmBuyObject();
    EXPECT_EQ(has("Bread"), 3);
    EXPECT_EQ(stockOf("Bread"), 3);
    EXPECT_EQ(purse->currentMoneyAmount, 32);
    shop->setSellMode();
    choose("Bread", 9);
    EXPECT_EQ(shop->numberOfObjectsToUse, 3) << "no more than there are";
    shop->removeObjectToUse();
    shop->confirmSellObject();
    EXPECT_EQ(has("Bread"), 1);
    EXPECT_EQ(purse->currentMoneyAmount, 40);
    shop->confirmSellObject();
    EXPECT_TRUE(shop->buyingObjects) << "nothing is left to sell";
    EXPECT_EQ(stockOf("Bread"), 6);
    shop->openOrCloseVendorMenuByButton();
    EXPECT_EQ(stockOf("Bread"), 6);
    EXPECT_EQ(purse->currentMoneyAmount, 44);
}

TEST_F(tradeTest, anotherCategoryIsShownFromItsTopWithOneThingAlone) {
    openShop();
    shop->vendorObjectListScrollbar->setValue(0);
    shop->getCategoryPressedButton(shop->vendorCategorySlotPanelInfoList[1]->button);
    EXPECT_EQ(shop->vendorObjectListScrollbar->value, 1);
    int seen = 0;
    for (const transform* thing : shop->lookObjectsPosition->children()) seen += thing->object().isActive();
    EXPECT_EQ(seen, 1);
}

TEST_F(tradeTest, aRefusalChangesNothing) {
    openShop();
    const auto refused = [&](const std::string& name, int number, const char* why) {
        SCOPED_TRACE(why);
        const int money = purse->currentMoneyAmount, there = stockOf(name), had = has(name);
        choose(name, number);
        shop->confirmBuyObject();
        EXPECT_EQ(purse->currentMoneyAmount, money);
        EXPECT_EQ(stockOf(name), there);
        EXPECT_EQ(has(name), had);
    };
    refused("Gem", 1, "too dear");
    firstNamed(shop->vendorInventoryList, "Bread")->useMinLevelToBuy = true;
    firstNamed(shop->vendorInventoryList, "Bread")->minLevelToBuy = 2;
    refused("Bread", 1, "for others");
    body->get<playerExperienceSystem>()->currentLevel = 2;
    choose("Bread", 1);
    shop->confirmBuyObject();
    EXPECT_EQ(has("Bread"), 1) << "he has that level";
    purse->currentMoneyAmount = 1000;
    choose("Oil", 4);
    shop->confirmBuyObject();
    EXPECT_EQ(has("Oil"), 4);
    refused("Oil", 1, "sold out");
    pockets->checkWeightLimitToPickObjects = false;
    take("Gem", 190);
    refused("Pot", 1, "no room");
    shop->setSellMode();
    EXPECT_LT(indexNamed(shop->vendorInventoryList, "Key"), 0) << "not for sale";
}

TEST_F(tradeTest, boxesAreSoldWholeAndOpenedInThePockets) {
    openShop();
    const auto all = world().first<inventoryListManager>();
    for (const auto& what : {all->getInventoryInfoFromName("Oil"), firstNamed(shop->vendorInventoryList, "Oil")})
        what->storeTotalAmountPerUnit = true, what->amountPerUnit = 4;
    pockets->checkWeightLimitToPickObjects = false;
    take("Gem", 190);
    choose("Oil", 3);
    shop->confirmBuyObject();
    EXPECT_EQ(has("Oil"), 8) << "there is room for ten";
    EXPECT_EQ(stockOf("Oil"), 2);
    EXPECT_EQ(purse->currentMoneyAmount, 34) << "two are paid";
    pockets->removeObjectAmountFromInventoryByName("Oil", 1);
    shop->setSellMode();
    choose("Oil", 2);
    shop->confirmSellObject();
    EXPECT_EQ(has("Oil"), 3) << "a begun box is not for sale";
    EXPECT_EQ(purse->currentMoneyAmount, 39);
    shop->openOrCloseVendorMenuByButton();
    EXPECT_EQ(stockOf("Oil"), 3);
}

TEST_F(tradeTest, whatFitsIntoNoPocketIsLaidBeforeTheShop) {
    openShop();
    purse->currentMoneyAmount = 100;
    choose("Anvil");
    shop->confirmBuyObject();
    EXPECT_EQ(purse->currentMoneyAmount, 20);
    EXPECT_EQ(stockOf("Anvil"), 0);
    EXPECT_TRUE(world().find("Anvil (inventory)"));
}

TEST_F(tradeTest, howeverTheShopIsLeftItsPlayerWalksOnAndCanComeBack) {
    openShop();
    const auto menus = world().find("player/menus")->get<menuPause>();
    const std::vector<std::pair<const char*, std::function<void()>>> ways{{"by its button", [&] { shop->openOrCloseVendorMenuByButton(); }},
            {"by the key", [&] { use(body); }}, {"by Escape", [&] { menus->inputPauseGame(); }},
            {"it is switched off", [&] { counter->object().setActive(false), frames(2), counter->object().setActive(true); }},
            {"by what it is told", [&] { counter->activateInventoryBank(); }},
            {"all menus are closed", [&] { menus->closeAllIngameMenus(); }}, {"thrown far away", [&] {
                                                                                  const vector3 here = body->transform.position();
                                                                                  body->transform.setPosition(here - vector3{0, 0, 15});
                                                                                  seconds(0.2f);
                                                                                  use(body);
                                                                                  EXPECT_TRUE(isFree(body));
                                                                                  body->transform.setPosition(here);
                                                                              }}};
    for (const auto& [how, leave] : ways) {
        SCOPED_TRACE(how);
        leave();
        seconds(0.1f);
        EXPECT_FALSE(shop->menuOpened);
        EXPECT_FALSE(counter->usingInventoryBank);
        EXPECT_TRUE(isFree(body));
        EXPECT_FALSE(menus->isGamePaused());
        use(body);
        EXPECT_TRUE(shop->menuOpened) << "the next time";
    }
}

TEST_F(tradeTest, theDeadBuyNothing) {
    openShop();
    body->get<health>()->killByButton();
    seconds(0.5f);
    EXPECT_FALSE(shop->menuOpened);
    EXPECT_FALSE(counter->usingInventoryBank);
    EXPECT_FALSE(body->get<playerController>()->isUsingDevice());
}

TEST_F(tradeTest, oneAfterTheOtherIsServed) {
    others = R"(, { "name": "other", "template": "character", "localPosition": [0.9, 0.05, 0] })";
    openShop();
    const auto other = world().find("other/body");
    const auto theirShop = other->get<playerComponentsManager>()->mainVendorUISystem;
    use(other);
    EXPECT_TRUE(shop->menuOpened) << "nobody else closes it";
    EXPECT_FALSE(theirShop->menuOpened);
    EXPECT_TRUE(isFree(other));
    choose("Bread", 2);
    shop->confirmBuyObject();
    use(body);
    use(other);
    EXPECT_TRUE(theirShop->menuOpened);
    EXPECT_FALSE(shop->menuOpened);
    EXPECT_TRUE(isFree(body));
    EXPECT_EQ(firstNamed(theirShop->vendorInventoryList, "Bread")->amount, 4);
}

TEST_F(tradeTest, twoCountersSellTheSameThings) {
    others =
            R"(, { "name": "other", "template": "character", "localPosition": [9, 0.05, 0] }, { "template": "playground/market/shop", "localPosition": [9, 0, 1.6] })";
    openShop();
    const auto other = world().find("other/body");
    const auto theirShop = other->get<playerComponentsManager>()->mainVendorUISystem;
    use(other);
    theirShop->setObjectInfo(indexNamed(theirShop->vendorInventoryList, "Gem"));
    other->get<currencySystem>()->currentMoneyAmount = purse->currentMoneyAmount = 1000;
    choose("Gem", 2);
    theirShop->confirmBuyObject();
    shop->confirmBuyObject();
    EXPECT_EQ(has("Gem"), 1) << "the last one";
    EXPECT_EQ(purse->currentMoneyAmount, 900);
    theirShop->confirmBuyObject();
    EXPECT_EQ(theirShop->vendorObjectSlotPanelInfoList[indexNamed(theirShop->vendorInventoryList, "Gem")]
                      ->objectAmountAvailableText->text(),
            "OUT OF STOCK");
    EXPECT_EQ(other->get<currencySystem>()->currentMoneyAmount, 900);
    shop->setSellMode();
    choose("Gem");
    shop->confirmSellObject();
    theirShop->confirmBuyObject();
    EXPECT_EQ(stockOf("Gem"), 0) << "it was on the shelf again";
    EXPECT_EQ(other->get<currencySystem>()->currentMoneyAmount, 800);
}

TEST_F(tradeTest, nothingIsForFreeAndAPriceThatIsNamedCounts) {
    const std::string own =
            R"(, "inventoryBankSystem": { "useInventoryFromThisBank": true, "inventoryListManagerList": [ { "inventoryObjectName": "Gem", "amount": 1 } ] })";
    const std::string named =
            R"(, { "template": "managers/things", "vendorSystem": { "inventoryListManagerList": [ { "inventoryObjectName": "Gem", "amount": 1, "vendorPrice": 5, "sellPrice": 2 } ] } })";
    for (const auto& [its, scene, price, pays] : {std::tuple(own, std::string(), 100, 60), std::tuple(std::string(), named, 5, 2)}) {
        others = scene;
        openShop(its);
        choose("Gem");
        EXPECT_EQ(shop->currentInventoryObject->vendorPrice, price) << its << scene;
        take("Gem", 1);
        shop->setSellMode();
        choose("Gem");
        EXPECT_EQ(shop->currentInventoryObject->sellPrice, pays) << its << scene;
        world().clear(true);
    }
}

TEST_F(tradeTest, nobodyGetsRichByBuyingAndSellingTheSame) {
    const std::string cheap =
            R"(, { "template": "managers/things", "vendorSystem": { "inventoryListManagerList": [ { "inventoryObjectName": "Gem", "amount": 1, "vendorPrice": 5 } ] } })";
    for (const bool isOffered : {true, false}) {
        SCOPED_TRACE(isOffered ? "for less than it usually brings" : "found, and without a price of its own");
        others = isOffered ? cheap : "";
        openShop();
        if (!isOffered) {
            take("Gem", 1);
            firstNamed(pockets->inventoryList, "Gem")->vendorPrice = 0;
            std::erase_if(world().first<vendorSystem>()->vendorInventoryList, [](const auto& item) { return item->Name == "Gem"; });
        }
        float money = 0;
        for (int i = 0; i < 3; ++i) {
            if (isOffered || i > 0) shop->setBuyMode(), choose("Gem"), shop->confirmBuyObject();
            shop->setSellMode(), choose("Gem"), shop->confirmSellObject();
            if (i > 0) EXPECT_EQ(purse->currentMoneyAmount, money);
            money = purse->currentMoneyAmount;
            seconds(0.5f);
        }
        world().clear(true);
    }
}

TEST_F(tradeTest, anOwnStockIsCountedOnce) {
    openShop(
            R"(, "inventoryBankSystem": { "useInventoryFromThisBank": true, "useGeneralBuyPriceMultiplier": true, "generalBuyPriceMultiplayerPercentage": 2,
        "inventoryListManagerList": [ { "amount": 5 }, { "amount": 3 }, { "elementIndex": 1, "amount": 1, "addObjectToList": false } ] })");
    for (int visit = 0; visit < 2; ++visit) use(body), use(body);
    ASSERT_EQ(shop->vendorInventoryList.size(), 1u);
    EXPECT_EQ(shop->vendorInventoryList[0]->amount, 8);
    EXPECT_EQ(shop->vendorInventoryList[0]->vendorPrice, 6);
}

TEST_F(pocketTest, whoWalksAwayFromTheBankBeforeItHasOpenedIsNotCalledBack) {
    makePlayer(
            R"(, { "template": "playground/market/bank", "name": "counter", "localPosition": [0, 0, 1.6], "inventoryBankSystem": { "openBankDelay": 1 } })");
    const auto counter = world().find("counter")->get<inventoryBankSystem>();
    const auto screen = body->get<playerComponentsManager>()->mainInventoryBankUISystem;
    const auto hands = body->get<usingDevicesSystem>();
    hands->useDevice();
    seconds(0.9f);
    EXPECT_FALSE(screen->menuOpened);
    seconds(0.2f);
    EXPECT_TRUE(screen->menuOpened);
    hands->useDevice();
    seconds(0.1f);
    hands->useDevice();
    seconds(0.5f);
    EXPECT_TRUE(counter->usingInventoryBank);
    body->transform.setPosition({0, 0.05f, -20});
    seconds(1);
    EXPECT_FALSE(counter->usingInventoryBank);
    EXPECT_FALSE(screen->menuOpened);
    EXPECT_FALSE(body->get<playerController>()->isUsingDevice());
}

TEST_F(pocketTest, nobodyIsShownTheBankWhoHasDiedBeforeIt) {
    makePlayer(
            R"(, { "template": "playground/market/bank", "name": "counter", "localPosition": [0, 0, 1.6], "inventoryBankSystem": { "openBankDelay": 1 } })");
    body->get<usingDevicesSystem>()->useDevice();
    seconds(0.2f);
    body->get<health>()->killByButton();
    seconds(2);
    EXPECT_FALSE(world().find("counter")->get<inventoryBankSystem>()->usingInventoryBank);
    EXPECT_FALSE(body->get<playerComponentsManager>()->mainInventoryBankUISystem->menuOpened);
}

TEST_F(pocketTest, anEmptyStashSaysSoWhenItIsClosed) {
    makePlayer(R"(, { "template": "playground/market/bank", "name": "counter", "localPosition": [0, 0, 1.6], "witness": {},
        "inventoryBankSystem": { "openBankDelay": 0, "useInventoryFromThisBank": true, "useEventOnInventoryEmpty": true, "eventOnInventoryEmpty": [ { "call": "hearNothing" } ], "inventoryListManagerList": [ { "amount": 2 } ] } })");
    const auto counter = world().find("counter")->get<inventoryBankSystem>();
    const auto screen = body->get<playerComponentsManager>()->mainInventoryBankUISystem;
    const auto heard = counter->object().get<witness>();
    const auto visit = [&](bool takesAll) {
        body->get<usingDevicesSystem>()->useDevice();
        if (takesAll) {
            listContainer there = screen->currentBank();
            pockets->takeFrom(there, counter->bankInventoryList.at(0), 2);
            counter->bankInventoryList.clear();
        }
        EXPECT_EQ(heard->heard, "") << "not while it is open";
        body->get<usingDevicesSystem>()->useDevice();
        return heard->take();
    };
    EXPECT_EQ(visit(false), "");
    EXPECT_EQ(visit(true), "-");
    EXPECT_EQ(visit(false), "") << "once";
    counter->repeatEventOnInventoryEmpty = true;
    EXPECT_EQ(visit(false), "-");
    EXPECT_EQ(has("Apple"), 2);
}

TEST_F(pocketTest, savedThingsAreFoundByTheirNameWhenTheCatalogueHasChanged) {
    makePlayer();
    const auto all = world().first<inventoryListManager>();
    const auto found = [&](const std::string& name, int category, int element) {
        inventoryListElement saved;
        saved.inventoryObjectName = name, saved.categoryIndex = category, saved.elementIndex = element;
        const auto entry = all->entryOf(saved);
        return entry ? entry->Name : "";
    };
    EXPECT_EQ(found("Bread", 0, 1), "Bread");
    EXPECT_EQ(found("Gem", 0, 1), "Gem");
    EXPECT_EQ(found("Plum", 0, 1), "Bread");
    EXPECT_EQ(found("", 0, 99), "");
    EXPECT_EQ(found("", -1, 0), "");
    all->addCopyOfInventoryObject(0, 0);
    EXPECT_EQ(all->getInventoryInfoFromName("Bread")->elementIndex, 2);
    all->removeInventoryObject(0, 1);
    EXPECT_EQ(found("Bread", 0, 1), "Bread");
    EXPECT_TRUE(all->existInventoryInfoFromName("bread") && !all->getInventoryInfoFromName("bread"));
}

TEST_F(pocketTest, moneyIsWholeAndThePanelCountsTowardsIt) {
    makePlayer();
    const auto purse = body->get<currencySystem>();
    const auto shown = purse->totalMoneyAmountText;
    EXPECT_FALSE(purse->useMoney(51));
    EXPECT_TRUE(purse->useMoney(9.99f));
    EXPECT_EQ(purse->currentMoneyAmount, 41);
    purse->increaseTotalMoneyAmount(60.9f);
    purse->increaseTotalMoneyAmount(-20);
    EXPECT_EQ(purse->currentMoneyAmount, 81);
    seconds(0.7f);
    EXPECT_GT(purse->previousMoneyAmount, 41) << "upwards, though the last change was a loss";
    seconds(2);
    EXPECT_EQ(shown->text(), "81 $");
    purse->increaseTotalMoneyAmount(1000);
    seconds(3);
    purse->increaseTotalMoneyAmount(-1000);
    seconds(3);
    EXPECT_EQ(shown->text(), "81 $");
}

TEST_F(pocketTest, moneyIsCountedAsFastOnEachScreen) {
    atAllRates([&] {
        makePlayer();
        const auto purse = body->get<currencySystem>();
        purse->increaseTotalMoneyAmount(400);
        seconds(2.5f);
        EXPECT_NEAR(purse->previousMoneyAmount, 250, 8);
        seconds(2.2f);
        EXPECT_EQ(purse->totalMoneyAmountText->text(), "450 $");
    });
}

TEST_F(pocketTest, aSceneWithOnePlayerHasAMainPlayer) {
    makePlayer(
            R"(, { "name": "asks", "witness": {}, "MVXInventoryConditionSystem": { "searchPlayerOnSceneIfNotAssigned": true, "eventOnConditionComplete": [ { "call": "hear", "with": "yes" } ] } })");
    world().find("asks")->get<MVXInventoryConditionSystem>()->checkIfConditionComplete();
    EXPECT_EQ(world().find("asks")->get<witness>()->take(), "yes");
}

TEST_F(pocketTest, levelsAskForThingsAndMoney) {
    makePlayer(
            R"(, { "name": "asks", "MVXInventoryConditionSystem": {} }, { "name": "sells", "MVXVendorConditionSystem": { "vendorObjectAmount": 2, "vendorObjectPrice": 30 } })");
    const auto asks = world().find("asks")->get<MVXInventoryConditionSystem>();
    const auto ears = body->getOrAdd<witness>();
    const auto ask = [&](const auto& condition) {
        condition->setCurrentPlayer(body);
        ears->take();
        condition->checkIfConditionComplete();
        return !ears->take().empty();
    };
    asks->eventOnConditionComplete.bind(ears, "hearNothing");
    const auto needs = [&](const std::string& name, int amount, bool equipped) {
        const auto entry = std::make_shared<MVXInventoryConditionSystem::inventoryConditionInfo>();
        entry->inventoryObjectName = name, entry->inventoryAmount = amount, entry->inventoryIsEquipped = equipped;
        asks->inventoryConditionInfoList = {entry};
        return ask(asks);
    };
    take("Gem", 12);
    EXPECT_TRUE(needs("Gem", 12, false)) << "in two stacks";
    EXPECT_FALSE(needs("Gem", 13, false));
    EXPECT_FALSE(needs("Gem", 0, true)) << "if there is one, it must be equipped";
    EXPECT_TRUE(needs("Key", 0, true));
    EXPECT_FALSE(needs("Key", 1, false));
    const auto sells = world().find("sells")->get<MVXVendorConditionSystem>();
    sells->eventOnConditionComplete.bind(ears, "hearNothing");
    EXPECT_TRUE(ask(sells));
    EXPECT_FALSE(ask(sells)) << "20 are left";
    EXPECT_EQ(body->get<currencySystem>()->currentMoneyAmount, 20);
    EXPECT_EQ(sells->vendorObjectAmount, 1);
}
