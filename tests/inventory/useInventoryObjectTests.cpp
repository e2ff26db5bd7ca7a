// The market as players use it who come and go, two at a time.
#include "blocks/named.h"
#include "damage/health.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/trade/currencySystem.h"
#include "inventory/trade/inventoryBankUISystem.h"
#include "inventory/trade/vendorSystem.h"
#include "inventory/trade/vendorUISystem.h"
#include "inventory/useInventoryObject.h"
#include "platform/input/scriptedInput.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"
#include "tests/inventory/pocketTest.h"

class marketTest : public pocketTest {
protected:
    /// A machine in reach of the player, that wants two cans of oil unless told otherwise.
    static std::string machine(const std::string& settings,
            const std::string& wants = R"("objectNeeded": "template:things/models/oil", "amountNeeded": 2)", float x = 0,
            const std::string& name = "machine") {
        return R"(, { "name": ")" + name + R"(", "tag": "device", "localPosition": [)" + toText(x)
                + R"(, 1, 1], "boxCollider": { "isTrigger": true, "size": [2, 2, 2] }, "deviceStringAction": { "deviceAction": "Use" },
            "useInventoryObject": { )"
                + settings + R"(, "inventoryObjectNeededList": [ { )" + wants + " } ] } }";
    }

    static std::string player(const std::string& name, float x) {
        return R"(, { "name": ")" + name + R"(", "template": "character", "localPosition": [)" + toText(x) + ", 0.05, 0] }";
    }

    static std::string stall(const std::string& kind, float x = 0, const std::string& more = "") {
        return R"(, { "template": "playground/market/)" + kind + R"(", "localPosition": [)" + toText(x) + ", 0, 1.6]" + more + " }";
    }

    static constexpr const char* mainPlayer =
            R"(, { "name": "players", "playerCharactersManager": { "playerList": [ { "playerControllerSceneObject": "../player/body" } ] } })";

    void layOil(float x) {
        build(R"({ "name": "can", "template": "things/oil", "localPosition": [)" + toText(x) + ", 0.5, 1] }");
        seconds(0.5f);
    }

    int given(const std::string& name = "machine") const { return world().find(name)->get<useInventoryObject>()->numberOfObjectsUsed; }

    void use(const ref<sceneObject>& who) {
        who->get<usingDevicesSystem>()->useDevice();
        seconds(0.5f);
    }

    void go(const ref<sceneObject>& who, float x) {
        who->transform.setPosition({x, 0.05f, 0});
        seconds(0.2f);
    }

    void openShop() {
        use(body);
        shop = body->get<playerComponentsManager>()->mainVendorUISystem;
        EXPECT_TRUE(shop->menuOpened);
    }

    ref<vendorUISystem> shop;
};

// Machines

/// From behind, where nobody asks for the key, they were to be had through its wall.
TEST_F(marketTest, theStoreKeepsItsGemsFromWhoHasNoKey) {
    makePlayer(R"(, { "template": "playground/market/machine", "localPosition": [3, 0, 1.4], "localRotation": [0, 180, 0] })");
    seconds(0.5f);
    use(body);
    EXPECT_EQ(has("Gem"), 0);
}

TEST_F(marketTest, noMachineTakesThingsFromAfar) {
    const auto its = [] { return world().find("machine"); };
    const std::pair<const char*, std::function<void()>> ends[] = {{"it is switched off", [&] { its()->setActive(false); }},
            {"its zone is", [&] { its()->get<useInventoryObject>()->enableOrDisableTrigger(false); }},
            {"the player was away",
                    [&] { world().find("player")->setActive(false), frames(2), go(body, 20), world().find("player")->setActive(true); }}};
    for (const auto& [how, end] : ends) {
        makePlayer(machine(R"("useInventoryType": "automatic")"));
        end();
        go(body, 20);
        take("Oil", 2);
        EXPECT_EQ(has("Oil"), 2) << how;
        world().clear(true);
    }
}

TEST_F(marketTest, ofTwoMachinesTheOneThatIsUsedGetsIt) {
    makePlayer(machine(R"("useInventoryType": "button")", R"("objectNeeded": "template:things/models/oil", "amountNeeded": 2)", -0.7f,
                       "left")
            + machine(R"("useInventoryType": "button")", R"("objectNeeded": "template:things/models/key", "amountNeeded": 1)", 0.7f,
                    "right"));
    take("Oil", 2), take("Key", 1);
    for (const char* name : {"left", "right"}) {
        world().find(name)->send("setCurrentUser", body);
        world().find(name)->send("activateDevice");
        EXPECT_EQ(given(name), 1) << name;
    }
    go(body, 0);
    go(body, -1);
    use(body);
    EXPECT_EQ(given("left"), 2) << "out of the other's reach";
}

TEST_F(marketTest, aMachineServesAllWhoStandThere) {
    makePlayer(machine(R"("useInventoryType": "automatic")") + player("second", 0.7f));
    const auto other = world().find("second/body");
    take("Oil", 1);
    EXPECT_EQ(given(), 1) << "the other came last";
    go(other, 9);
    take("Oil", 1);
    EXPECT_EQ(has("Oil"), 0) << "the other has left";
}

TEST_F(marketTest, whatRollsIntoAMachineClosesNobodysMenu) {
    makePlayer(machine(R"("useInventoryType": "button")", R"("objectNeeded": "template:things/models/oil", "amountNeeded": 2)", 9)
            + mainPlayer);
    pockets->openOrCloseInventory(true);
    layOil(9);
    EXPECT_EQ(given(), 1);
    EXPECT_TRUE(pockets->isInventoryMenuOpened());
}

TEST_F(marketTest, whatIsUsedUpAndStaysIsNobodysToTake) {
    makePlayer(machine(R"("useInventoryType": "button", "removeInventoryPickupObjectOnTrigger": false)") + mainPlayer);
    layOil(0);
    EXPECT_EQ(given(), 1);
    ASSERT_TRUE(world().find("can"));
    EXPECT_FALSE(world().find("can")->get<pickUpObject>()->isAvailable());
    use(body);
    EXPECT_FALSE(pockets->fullInventoryMessage->isActive()) << "they are empty";
}

TEST_F(marketTest, ofWhatAMachineNeedsNoneItWaitsForNone) {
    makePlayer(machine(R"("useInventoryType": "button")",
            R"("objectNeeded": "template:things/models/oil", "amountNeeded": 1 }, { "objectNeeded": "template:things/models/key", "amountNeeded": 0)"));
    take("Oil", 1);
    use(body);
    EXPECT_TRUE(world().find("machine")->get<useInventoryObject>()->objectUsed);
}

TEST_F(marketTest, aMachineTakesWhateverItWants) {
    for (const std::string mode : {"button", "automatic", "menu"})
        for (const std::string wanted : {"Gem", "Mushroom", "Apple"}) {
            SCOPED_TRACE(mode + ", " + wanted);
            makePlayer(machine("\"useInventoryType\": \"" + mode + '"',
                    R"("useObjectNeededName": true, "objectNeededName": ")" + wanted + R"(", "amountNeeded": 1)"));
            body->get<health>()->takeHealth(30);
            take(wanted, 2);
            if (mode == "button") use(body);
            if (mode == "menu") {
                pockets->openOrCloseInventory(true);
                pockets->getPressedButton(pockets->inventoryList.front()->button);
                EXPECT_EQ(pockets->useButtonImage->color(), pockets->buttonUsable);
                // the first one asks how many
                for (int press = 0; press < 2; ++press) pockets->useCurrentObjectByButton(pockets->numberOfObjectsToUseMenuPosition);
            }
            EXPECT_TRUE(world().find("machine")->get<useInventoryObject>()->objectUsed);
            EXPECT_EQ(has(wanted), 1);
            EXPECT_FLOAT_EQ(body->get<health>()->healthAmount, 70) << "he has not eaten it";
            world().clear(true);
        }
}

TEST_F(marketTest, aMachineThatWantsThreeCansIsNotContentWithOne) {
    makePlayer(machine(R"("useInventoryType": "button")", R"("objectNeeded": "template:things/models/fuel", "amountNeeded": 3)"));
    take("Fuel", 3);
    for (int can = 1; can <= 3; ++can) {
        use(body);
        EXPECT_EQ(has("Fuel"), 3 - can);
        EXPECT_EQ(world().find("machine")->get<useInventoryObject>()->objectUsed, can == 3);
    }
}

TEST_F(marketTest, aMachineAsksForWhatOneHas) {
    makePlayer(machine(R"("useInventoryType": "button")",
            R"("objectNeeded": "template:things/models/oil", "amountNeeded": 3, "useObjectAction": true, "objectAction": "Pour")"));
    const auto label = world().find("machine")->get<deviceStringAction>();
    take("Oil", 1);
    EXPECT_EQ(label->deviceAction, "Pour x 3");
    use(body);
    EXPECT_EQ(label->deviceAction, "Use") << "there is no more to pour";
}

// Shops and the bank

TEST_F(marketTest, aNumberStandsStillWhenTheShopIsLeftWithTheButtonDown) {
    makePlayer(stall("shop"));
    openShop();
    const vector3 more = world().find("player/shop/panel/window/number/more")->transform.position();
    shop->setObjectInfo(indexNamed(shop->vendorInventoryList, "Bread"));
    hands.placeMouse({more.x - 28, more.y});
    frames(2);
    hands.press(keyCode::Mouse0);
    frames(5);
    EXPECT_EQ(shop->numberOfObjectsToUse, 2);
    hands.tap(keyCode::Escape);
    frames(5);
    hands.release(keyCode::Mouse0);
    frames(5);
    openShop();
    shop->setObjectInfo(indexNamed(shop->vendorInventoryList, "Bread"));
    seconds(1);
    EXPECT_EQ(shop->numberOfObjectsToUse, 1);
}

TEST_F(marketTest, aShopPaysItsOwnPrices) {
    const std::pair<const char*, int> shops[] = {{"", 30},
            {R"(, "inventoryBankSystem": { "useInventoryFromThisBank": true, "useGeneralSellPriceMultiplier": true, "generalSellPriceMultiplayerPercentage": 0.5 })",
                    30},
            {R"(, "inventoryBankSystem": { "useInventoryFromThisBank": true, "inventoryListManagerList": [ { "inventoryObjectName": "Gem", "amount": 1, "sellPrice": 45 } ] })",
                    45}};
    for (const auto& [settings, price] : shops) {
        makePlayer(stall("shop", 0, settings));
        world().first<vendorSystem>()->generalSellPriceMultiplayerPercentage = 0.5f;
        take("Gem", 1);
        openShop();
        shop->setSellMode();
        shop->confirmSellObject();
        EXPECT_EQ(body->get<currencySystem>()->currentMoneyAmount, 50 + price) << settings;
        world().clear(true);
    }
}

TEST_F(marketTest, whatOneCouldNotBuyYetCanBeSold) {
    makePlayer(stall("shop"));
    const auto gem = world().first<inventoryListManager>()->getInventoryInfoFromName("Gem");
    gem->useMinLevelToBuy = true, gem->minLevelToBuy = 5;
    take("Gem", 1);
    openShop();
    shop->showObjectsWithHigherLevelThanPlayer = false;
    shop->setSellMode();
    EXPECT_TRUE(shop->currentInventoryObject);
}

TEST_F(marketTest, eachLockerShowsWhatIsInTheBankNow) {
    makePlayer(stall("bank") + stall("bank", 9) + player("second", 9));
    take("Apple", 4);
    const auto other = world().find("second/body");
    const auto mine = body->get<playerComponentsManager>()->mainInventoryBankUISystem,
               theirs = other->get<playerComponentsManager>()->mainInventoryBankUISystem;
    const auto cross = [](const ref<inventoryBankUISystem>& screen, const ref<inventoryMenuIconElement>& icon) {
        screen->getPressedButton(icon->button);
        screen->enableNumberOfElementsOnPressUp();
        screen->confirmMoveAllObjects();
    };
    use(body);
    cross(mine, mine->playerIconElementList[0]);
    use(other);
    cross(mine, mine->bankIconElementList[0]);
    frames(2);
    const std::string shown = theirs->bankIconElementList[0]->iconName->text();
    cross(theirs, theirs->bankIconElementList[0]);
    EXPECT_GT(other->get<playerComponentsManager>()->mainInventoryManager->getInventoryObjectAmountByName(shown), 0) << shown;
}

// Money

TEST_F(marketTest, thePanelShowsOnlyMoneyThatIsThere) {
    makePlayer();
    const auto purse = body->get<currencySystem>();
    const auto shown = [&] { return std::stoi(purse->totalMoneyAmountText->text()); };
    purse->increaseTotalMoneyAmount(100);
    seconds(1);
    purse->useMoney(120);
    const int before = shown();
    seconds(0.3f);
    EXPECT_LE(shown(), before) << "paid while it counted";
    purse->increaseTotalMoneyAmount(1000);
    seconds(8);
    purse->useMoney(500);
    purse->increaseTotalMoneyAmount(10);
    seconds(0.7f);
    EXPECT_LE(shown(), 540) << "paid since the last gain";
}

TEST_F(marketTest, whatIsPaidLeavesThePanelAtOnce) {
    makePlayer();
    const auto purse = body->get<currencySystem>();
    purse->increaseTotalMoneyAmount(1);
    seconds(1);
    const int before = std::stoi(purse->totalMoneyAmountText->text());
    purse->useMoney(30);
    EXPECT_EQ(std::stoi(purse->totalMoneyAmountText->text()), before - 30);
}

TEST_F(marketTest, thePanelLeavesWithItsPlayer) {
    makePlayer();
    const auto purse = body->get<currencySystem>();
    purse->increaseTotalMoneyAmount(20);
    seconds(0.3f);
    world().find("player")->setActive(false);
    frames(2);
    world().find("player")->setActive(true);
    seconds(10);
    EXPECT_FALSE(purse->totalMoneyAmountPanel->isActive());
}
