#include "damage/applyDamage.h"
#include "damage/health.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/pickups/chestSystem.h"
#include "inventory/pickups/dropPickUpSystem.h"
#include "inventory/pickups/pickUpManager.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "inventory/pickups/playerPickupIconManager.h"
#include "inventory/pickups/vendingMachine.h"
#include "inventory/trade/currencySystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/sphereCollider.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiText.h"
#include "tests/inventory/pocketTest.h"
#include "tests/support/puppet.h"

class pickupTest : public pocketTest {
protected:
    /// Something to touch, ahead of the player: who puts it to the player's feet has touched it.
    static std::string touched(const std::string& name, const std::string& pickUp, const std::string& more) {
        return R"(, { "name": ")" + name
                + R"(", "localPosition": [0, 0.3, 8], "rigidBody": {}, "boxCollider": { "size": [0.2, 0.2, 0.2] }, "sphereCollider": { "isTrigger": true, "radius": 0.6 },
            "pickUpObject": { "usePickupIconOnScreen": false, )"
                + pickUp + " }, " + more + " }";
    }

    static std::string apples(const std::string& pickUp, const std::string& kind) {
        return touched("apples", pickUp, R"("inventoryObject": { "inventoryObjectInfo": { "Name": "Apple" } }, )" + kind);
    }

    void bring(const ref<sceneObject>& thing) { thing->transform.setPosition(body->transform.position() + vector3{0, 0.3f, 0.8f}); }

    int money() const { return toInt(body->get<currencySystem>()->getCurrentMoneyAmount()); }

    std::vector<std::string> news() const {
        std::vector<std::string> lines;
        for (const auto& line : body->get<pickUpsScreenInfo>()->textList)
            lines.push_back(line->pickupText->object().getBelow<uiText>()->text());
        return lines;
    }
};

TEST_F(pickupTest, touchedThingsGoIntoThePocketsAndTheRestStays) {
    for (const bool stores : {true, false}) {
        SCOPED_TRACE(stores);
        makePlayer(apples(R"("amount": 5, "usePickupIconOnTaken": true)",
                R"("inventoryPickup": { "useCustomPickupMessage": false, "storePickupOnInventory": )"
                        + std::string(stores ? "true" : "false") + " }"));
        pockets->checkWeightLimitToPickObjects = false;
        take("Gem", 190), take("Apple", 7);
        const auto apples = world().find("apples");
        bring(apples);
        seconds(2);
        EXPECT_EQ(has("Apple"), 10);
        ASSERT_TRUE(apples);
        EXPECT_EQ(apples->get<pickUpObject>()->amount, 2);
        EXPECT_EQ(news(), stores ? std::vector<std::string>{"Apple x 3"} : std::vector<std::string>());
        if (stores)
            EXPECT_TRUE(body->get<pickUpsScreenInfo>()->textList[0]->pickupIcon->object().getBelow<uiRawImage>(true)->texture())
                    << "the catalogue's";
        pockets->removeObjectAmountFromInventoryByName("Apple", 5);
        apples->transform.setPosition({0, 0.3f, 8});
        seconds(0.2f);
        bring(apples);
        seconds(2);
        EXPECT_EQ(has("Apple"), 7);
        EXPECT_FALSE(apples);
        world().clear(true);
    }
}

/// Whoever felled a guard with his blade had to go away and come back for the rounds at his feet.
TEST_F(pickupTest, whatAFoeDropsAtHisFeetIsHisAtOnce) {
    makePlayer(apples("", R"("active": false, "inventoryPickup": { "storePickupOnInventory": true })")
            + R"(, { "name": "foe", "puppet": {} })");
    const auto apples = world().find("apples");
    world().find("foe")->get<puppet>()->at(callbackKind::step, [&] {
        if (apples && !apples->isActive()) bring(apples), apples->setActive(true);
    });
    seconds(1);
    EXPECT_EQ(has("Apple"), 1);
}

TEST_F(pickupTest, aBoxIsFullWhereverItStandsInTheScene) {
    build(R"([ { "name": "before", "template": "things/rifleAmmo" }, { "template": "input/actions" }, { "template": "character" }, { "name": "after", "template": "things/rifleAmmo" } ])");
    frames(2);
    for (const char* box : {"before", "after"}) {
        const auto pickUp = world().find(box)->get<pickUpObject>();
        pickUp->getInventoryInfo();  // as whoever takes it does
        EXPECT_EQ(pickUp->amount, 30) << box;
    }
}

TEST_F(pickupTest, onItsWayItBelongsToWhoeverTouchedIt) {
    makePlayer(touched("coins", R"("amount": 5)", R"("moneyPickup": {})"));
    const int before = money();
    const auto coins = world().find("coins");
    bring(coins);
    while (coins && !coins->get<pickUpObject>()->touched) frames(1);
    coins->setActive(false);
    EXPECT_EQ(money(), before + 5);
    EXPECT_TRUE(applyDamage::getAudioSource(body, "Pickup Object Audio Source"));
    seconds(0.1f);
    EXPECT_FALSE(coins);
    EXPECT_EQ(money(), before + 5);
}

TEST_F(pickupTest, whoComesLaterTakesNothingForWhoWasThereBefore) {
    makePlayer(apples(R"("pickUpOption": "button", "usableByCharacters": true, "amount": 2)",
                       R"("healthPickup": { "storePickupOnInventory": true })")
            + R"(, { "name": "guest", "capsuleCollider": {}, "AINavMesh": {} })");
    const auto its = world().find("apples")->get<pickUpObject>();
    its->checkTriggerInfo(body->get<collider>());
    its->checkTriggerInfo(world().find("guest")->get<collider>());
    EXPECT_EQ(has("Apple"), 0);
    its->setCurrentUser(body);
    its->pickObjectByButton();
    EXPECT_EQ(has("Apple"), 2);
}

TEST_F(pickupTest, whatHealsIsUsedUpByTouchOnly) {
    for (const std::string option : {"trigger", "button"}) {
        SCOPED_TRACE(option);
        makePlayer(touched("bandage", R"("amount": 50, "pickUpOption": ")" + option + "\"",
                R"("healthPickup": { "useCustomPickupMessage": false })"));
        const auto h = body->get<health>();
        const auto bandage = world().find("bandage");
        const auto its = bandage->get<pickUpObject>();
        its->setCurrentUser(body);
        its->pickObjectByButton();
        EXPECT_EQ(its->amount, 50) << "whoever is well needs none";
        h->takeHealth(20);
        bring(bandage);
        seconds(0.1f);
        if (option == "button") its->pickObjectByButton();
        seconds(1);
        EXPECT_FLOAT_EQ(h->healthAmount, h->maxHealthAmount);
        EXPECT_EQ(news(), std::vector<std::string>{"Health x 20"});
        EXPECT_EQ(bool(bandage), option == "button");
        if (bandage) EXPECT_EQ(its->amount, 30);
        world().clear(true);
    }
}

TEST_F(pickupTest, thePlayerReadsHowMuchHeGot) {
    const std::pair<const char*, const char*> kinds[] = {
            {R"("generalPickup": { "pickupName": "Elixir", "useCustomPickupMessage": false })", "Elixir x 4"},
            {R"("inventoryExtraSpacePickup": { "useCustomPickupMessage": false })", "+4 slots added to inventory"},
            {R"("experiencePickup": { "useCustomPickupMessage": false, "useExperienceRandomRange": true, "experienceRandomRange": [20, 20] })",
                    "Experience increased in 20"}};
    for (const auto& [kind, line] : kinds) {
        makePlayer(touched("gift", R"("amount": 4)", kind));
        bring(world().find("gift"));
        seconds(1);
        EXPECT_EQ(news(), std::vector<std::string>{line}) << kind;
        world().clear(true);
    }
}

TEST_F(pickupTest, theFirstUseLooksAndALetGoThingCanBeLookedAtAgain) {
    makePlayer(apples(R"("pickUpOption": "button", "canBeExamined": true)",
            R"("inventoryPickup": {}, "electronicDevice": { "useOnlyForTrigger": true, "functionToUseDevice": [ { "call": "pickObjectByButton" } ] })"));
    const auto apples = world().find("apples");
    const auto its = apples->get<pickUpObject>();
    const auto use = [&] { apples->send("setCurrentUser", body), apples->send("activateDevice"); };
    use();
    EXPECT_TRUE(its->examiningObject);
    its->cancelPickObject();
    EXPECT_FALSE(its->examiningObject);
    use();
    EXPECT_TRUE(its->examiningObject);
    EXPECT_EQ(has("Apple"), 0);
    use();
    EXPECT_EQ(has("Apple"), 1);
}

TEST_F(pickupTest, whatIsLookedAtBeforeItIsTakenGoesToWhoLooks) {
    makePlayer(
            apples(R"("pickUpOption": "button", "canBeExamined": true, "amount": 2)",
                    R"("inventoryPickup": {}, "electronicDevice": { "useOnlyForTrigger": true, "functionToUseDevice": [ { "call": "pickObjectByButton" } ] })")
            + R"(, { "name": "other", "template": "character", "localPosition": [5, 0.05, 0] })");
    pockets->examineObjectBeforeStoreEnabled = true;
    const auto apples = world().find("apples");
    const auto its = apples->get<pickUpObject>();
    const auto use = [&] { apples->send("setCurrentUser", body), apples->send("activateDevice"); };
    use(), use();
    EXPECT_TRUE(pockets->inventoryOpened);
    EXPECT_EQ(has("Apple"), 0);
    pockets->openOrCloseInventory(false);
    EXPECT_FALSE(its->examiningObject);
    seconds(0.1f);
    EXPECT_EQ(has("Apple"), 0);
    use(), use();
    its->checkTriggerInfo(world().find("other/body")->get<collider>());
    pockets->confirmToPickCurrentObjectInExaminingPanel();
    EXPECT_EQ(has("Apple"), 2);
    EXPECT_FALSE(pockets->inventoryOpened);
}

TEST_F(pickupTest, newsPileUpAndLeaveOneByOne) {
    atAllRates([&] {
        makePlayer();
        const auto list = body->get<pickUpsScreenInfo>();
        list->durationTimerPerText = 1;
        for (const char* line : {"one", "two", "three"}) list->recieveInfo(line);
        const auto heights = [&] {
            std::vector<float> r;
            for (const auto& line : list->textList) r.push_back(line->pickupText->anchoredPosition().y);
            return r;
        };
        const float d = list->verticalDistance;
        EXPECT_EQ(heights(), (std::vector<float>{0, d, 2 * d}));
        seconds(1.1f);
        EXPECT_EQ(heights(), (std::vector<float>{0, d}));
        seconds(0.5f);
        list->recieveInfo("four");
        seconds(0.7f);
        EXPECT_EQ(news(), (std::vector<std::string>{"two", "three", "four"})) << "it starts the wait anew";
        seconds(3);
        EXPECT_TRUE(news().empty());
    });
}

TEST_F(pickupTest, eachPickupHasItsIconAsLongAsItLies) {
    makePlayer(
            R"(, { "name": "a", "localPosition": [-1, 1, 5], "pickUpObject": {} }, { "name": "b", "localPosition": [1, 1, 5], "pickUpObject": {} }, { "name": "far", "localPosition": [0, 1, 60], "pickUpObject": {} })");
    const auto icons = body->get<playerPickupIconManager>();
    const auto shown = [&] {
        std::string names;
        for (const auto& icon : icons->pickUpIconList)
            if (icon->iconObject->isActiveInScene()) names += icon->target->name;
        return names;
    };
    seconds(0.1f);
    EXPECT_EQ(shown(), "ab");
    const auto a = world().find("a")->get<pickUpObject>();
    a->pausePickupIconState();
    seconds(0.1f);
    EXPECT_EQ(shown(), "b");
    a->resumePickupIconState();
    world().destroy(world().find("b"));
    seconds(0.1f);
    EXPECT_EQ(shown(), "a");
    EXPECT_EQ(icons->mainPickupManager->pickUpIconList.size(), 2u);
    EXPECT_EQ(icons->pickupObjectIconParent->childCount(), 3) << "the pattern and two";
}

TEST_F(pickupTest, anEmptiedChestClosesAndFillsItselfAgain) {
    for (const bool sleeps : {false, true}) {
        SCOPED_TRACE(sleeps);
        makePlayer(
                R"(, { "name": "chest", "template": "playground/market/chest", "localPosition": [0, 0, 1.3], "chestSystem": { "refilledTime": 1 } })");
        const auto object = world().find("chest");
        const auto chest = object->get<chestSystem>();
        const auto content = [&] { return chest->objectsParent->transform.childCount(); };
        seconds(0.1f);
        chest->activateDevice();
        chest->activateDevice();
        EXPECT_EQ(content(), 3);
        for (int i = 0; i < 3; ++i) world().destroy(&chest->objectsParent->transform.child(i)->object());
        seconds(0.1f);
        EXPECT_FALSE(chest->opened);
        chest->activateDevice();
        EXPECT_EQ(content(), 0) << "it closes";
        body->transform.setPosition({0, 0.05f, -9});
        if (sleeps) object->setActive(false), object->setActive(true), seconds(0.6f);
        else seconds(3);
        EXPECT_TRUE(object->hasTag("device"));
        chest->activateDevice();
        EXPECT_EQ(content(), 3);
        seconds(0.1f);
        world().clear(true);
    }
}

TEST_F(pickupTest, theKeyOpensAChestThenTakesWhatIsInIt) {
    makePlayer(R"(, { "name": "chest", "template": "playground/market/chest", "localPosition": [0, 0, 1.3] })");
    const auto user = body->get<usingDevicesSystem>();
    for (int i = 0; i < 4; ++i) user->inputActivateDevice(), seconds(1);
    EXPECT_THAT(slots(), testing::AnyOf("Apple 2, Gem 1", "Gem 1, Apple 2"));
}

TEST_F(pickupTest, unlockingMayOpenAChest) {
    makePlayer(
            R"(, { "name": "chest", "template": "playground/market/chest", "localPosition": [0, 0, 1.3], "chestSystem": { "isLocked": true, "openWhenUnlocked": true } })");
    const auto chest = world().find("chest")->get<chestSystem>();
    EXPECT_FALSE(chest->mainCollider->isEnabled());
    chest->unlockChest();
    EXPECT_TRUE(chest->opened);
    EXPECT_EQ(chest->numberOfObjects, 3);
    EXPECT_TRUE(chest->mainCollider->isEnabled());
}

TEST_F(pickupTest, whatBreaksLeavesThingsBehind) {
    makePlayer(
            R"(, { "name": "crate", "template": "playground/market/lootCrate", "localPosition": [0, 0.45, 5], "dropPickUpSystem": { "randomContent": false, "dropDelay": 0.5, "dropPickUpList": [
        { "typeIndex": 0, "dropPickUpTypeList": [ { "nameIndex": 1, "amount": 2, "quantity": 3 }, { "name": "Apple" }, { "nameIndex": 40, "amount": 2 } ] }, { "typeIndex": -1, "dropPickUpTypeList": [ { "amount": 1 } ] } ] } })");
    const auto loot = [&] {
        int amount = 0;
        for (const auto& its : world().all<pickUpObject>()) amount += its->amount;
        return amount;
    };
    world().find("crate")->get<health>()->killByButton();
    seconds(0.3f);
    EXPECT_EQ(loot(), 0);
    seconds(0.3f);
    EXPECT_EQ(loot(), 7);  // the apple is only named: one of it
}

TEST_F(pickupTest, whatLiesAboutAfterwardsIsAboveTheFloor) {
    makePlayer(
            R"(, { "name": "urn", "localPosition": [0, 0.05, 5], "localRotation": [180, 0, 0], "rigidBody": {}, "dropPickUpSystem": { "dropPickUpList": [ { "pickUpType": "Treasure", "dropPickUpTypeList": [ { "name": "Gem", "amount": 60 } ] } ] } })");
    world().find("urn")->send("createDropPickUpObjects");
    seconds(2);
    EXPECT_EQ(world().all<pickUpObject>().size(), 60u);
    for (const auto& gem : world().all<pickUpObject>()) EXPECT_GT(gem->object().transform.position().y, 0);
}

TEST_F(pickupTest, whatHasNoPictureShowsNoWhiteSquare) {
    makePlayer(R"(, { "name": "plain", "localPosition": [0, 1, 5], "pickUpObject": {} })");
    seconds(0.1f);
    for (const auto& icon : body->get<playerPickupIconManager>()->pickUpIconList)
        EXPECT_TRUE(icon->pickupIconImage->texture() || !icon->pickupIconImage->object().isActiveInScene());
}

TEST_F(pickupTest, aMachineGivesUntilItHasGivenAll) {
    makePlayer(
            R"(, { "name": "machine", "vendingMachine": { "objectToSpawn": "template:things/apple", "spawnPosition": ".", "useSpawnLimitAmount": true, "spawnLimitAmount": 3, "spawnObjectList": true, "objectListToSpawn": ["template:things/apple", "template:things/key"] } })");
    const auto machine = world().find("machine")->get<vendingMachine>();
    const auto given = [&] { return world().all<pickUpObject>().size(); };
    machine->getObject();
    EXPECT_EQ(given(), 2u);
    machine->getObject();
    machine->getObject();
    EXPECT_EQ(given(), 3u);
}

TEST_F(pickupTest, theMarketsMachineTakesCoins) {
    makePlayer(R"(, { "name": "machine", "template": "playground/market/vending", "localPosition": [0, 0, 5] })");
    const auto machine = world().find("machine");
    const auto buy = [&] { machine->send("setCurrentUser", body), machine->send("activateDevice"); };
    body->get<currencySystem>()->initializeMoneyAmount(7);
    for (int i = 0; i < 4; ++i) buy();
    EXPECT_EQ(world().all<pickUpObject>().size(), 2u);
    EXPECT_EQ(money(), 1);
}

TEST_F(pickupTest, aGiftAtTheBeginningReachesItsPlayer) {
    makePlayer(
            R"(, { "name": "gift", "getInventoryObjectSystem": { "inventoryObjectName": "Gem", "objectAmount": 2, "currentPlayer": "../player/body" }, "onEnableCheckSystem": { "checkEnabled": true, "eventOnEnabled": [ { "call": "giveObjectToPlayer" } ] } })");
    seconds(0.2f);
    EXPECT_EQ(slots(), "Gem 2");
}

TEST_F(pickupTest, nothingGivenIsNoGift) {
    makePlayer(
            R"(, { "name": "gift", "getInventoryObjectSystem": { "inventoryObjectName": "Gem", "currentPlayer": "../player/body", "useEventIfObjectStored": true, "eventIfObjectStored": [ { "on": "thanks", "call": "setActive", "with": true } ] }, "children": [ { "name": "thanks", "active": false } ] })");
    world().find("gift")->send("giveObjectToPlayer");
    EXPECT_FALSE(world().find("gift/thanks")->isActive());
}

TEST_F(pickupTest, aBallIsNotTheZoneAroundIt) {
    build(R"({ "name": "ball", "sphereCollider": { "radius": 0.1 }, "pickUpObject": { "staticPickUp": true }, "moneyPickup": {}, "children": [ { "name": "zone", "sphereCollider": { "isTrigger": true, "radius": 0.5 } } ] })");
    frames(1);
    EXPECT_FLOAT_EQ(world().find("ball")->get<sphereCollider>()->radius(), 0.1f);
    EXPECT_FLOAT_EQ(world().find("ball/zone")->get<sphereCollider>()->radius(), 1);
}

TEST_F(pickupTest, whatIsSwitchedOffHasNoIcon) {
    makePlayer(R"(, { "name": "coins", "template": "things/coins", "localPosition": [0, 0.2, 5] })");
    const auto icon = body->get<playerPickupIconManager>()->pickUpIconList.at(0)->iconObject;
    seconds(0.1f);
    EXPECT_TRUE(icon->isActive());
    world().find("coins")->setActive(false);
    seconds(0.1f);
    EXPECT_FALSE(icon->isActive());
}

TEST_F(pickupTest, whatFindsNoRoomStaysWhereItLies) {
    makePlayer(
            R"(, { "name": "apples", "localPosition": [0, 0.1, 8], "boxCollider": { "size": [0.2, 0.2, 0.2] }, "sphereCollider": { "isTrigger": true, "radius": 1 }, "pickUpObject": { "amount": 5 }, "inventoryObject": { "inventoryObjectInfo": { "Name": "Apple" } }, "inventoryPickup": {} })");
    pockets->checkWeightLimitToPickObjects = false;
    take("Gem", 190), take("Apple", 7);
    const auto apples = world().find("apples");
    const vector3 there = body->transform.position() + vector3{0, 0.1f, 1.1f};
    apples->transform.setPosition(there);
    seconds(1);
    EXPECT_EQ(apples->get<pickUpObject>()->amount, 2);
    EXPECT_LT(distance(apples->transform.position(), there), 0.1f);
}

TEST_F(pickupTest, anOpenedBoxIsNotOpenedAgain) {
    build(R"([ { "template": "input/actions" }, { "template": "character" }, { "name": "box", "template": "things/rifleAmmo", "pickUpObject": { "useAmountPerUnit": true, "amountPerUnit": 20 } } ])");
    frames(2);
    const auto box = world().find("box")->get<pickUpObject>();
    box->setNewAmount(7);  // a machine has taken the others
    EXPECT_EQ(box->amount, 7);
}
