#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "inventory/trade/currencySystem.h"
#include "inventory/trade/inventoryBankManager.h"
#include "inventory/trade/vendorSystem.h"
#include "inventory/trade/vendorUISystem.h"
#include "platform/input/scriptedInput.h"
#include "platform/math/lists.h"
#include "tests/inventory/pocketTest.h"
#include "tests/support/witness.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/pickups/weaponPickups.h"
#include <map>
#include <random>

/// Two players: one has weapons in the pockets, the other one on the body only.
class owningTests : public pocketTest {
protected:
    void SetUp() override {
        playerScene::makePlayer("playgroundPlayer", R"({ "name": "other", "template": "armedPlayer", "localPosition": [20, 0.05, 0] })");
        pockets = body->get<playerComponentsManager>()->mainInventoryManager;
        arms = body->get<playerWeaponsManager>();
        seconds(1);
    }

    static playerWeaponSystem& gun(playerWeaponsManager& whose, const std::string& name = "Rifle") {
        return *whose.getWeaponSystemByName(name);
    }

    int& rounds() { return gun(*arms).weaponSettings.clipSize; }

    /// All that lie there.
    std::vector<ref<weaponPickup>> lying() const {
        std::vector<ref<weaponPickup>> all;
        for (const auto& thing : world().all<weaponPickup>())
            if (thing->object().isActive()) all.push_back(thing);
        return all;
    }

    void use(const ref<weaponPickup>& thing, const ref<sceneObject>& who) {
        thing->mainPickupObject->setCurrentUser(who);
        thing->mainPickupObject->pickObjectByButton();
        seconds(0.2f);
    }

    /// In the pockets.
    void combine(const std::string& what, const std::string& with) {
        pockets->firstObjectToCombine = slotOf(what);
        pockets->secondObjectToCombine = slotOf(with);
        pockets->combineCurrentObject();
    }

    shared<inventoryInfo> slotOf(const std::string& name) {
        for (const auto& s : pockets->inventoryList)
            if (s->amount > 0 && s->Name == name) return s;
        return nullptr;
    }

    /// At the shop: so many of the last thing there that is meant.
    void trade(bool sells, int amount, const std::function<bool(const inventoryInfo&)>& isMeant) {
        const auto shop = body->get<playerComponentsManager>()->mainVendorUISystem;
        if (!counter) counter = build(R"({ "template": "playground/market/shop", "localPosition": [0, 0, 90] })");
        shop->setCurrentInventoryBankSystem(counter);
        shop->openOrCloseVendorMenu(true);
        if (sells) shop->setSellMode();
        int index = -1;
        for (std::size_t i = 0; i < shop->vendorInventoryList.size(); ++i)
            if (isMeant(*shop->vendorInventoryList[i])) index = static_cast<int>(i);
        shop->setObjectInfo(index);
        while (--amount > 0) shop->addObjectToUse();
        sells ? shop->confirmSellObject() : shop->confirmBuyObject();
        shop->openOrCloseVendorMenu(false);
    }

    ref<playerWeaponsManager> arms;
    ref<sceneObject> counter;
};

TEST_F(owningTests, aHeldTriggerIsHeldOnceAStep) {
    const auto ear = world().create("ear")->add<witness>();
    auto& settings = gun(*arms, "Pistol").weaponSettings;
    settings.weaponWithAbility = settings.useHoldButton = true;  // what is charged meanwhile
    settings.holdButtonAction.bindWithArgument(ear, "hear", anyValue(std::string(".")));
    arms->changeCurrentWeaponByName("Pistol"), arms->drawOrKeepWeapon(true), seconds(2);
    hands.press(keyCode::Mouse0), seconds(1);
    ear->take();
    seconds(1);
    EXPECT_NEAR(std::count(ear->heard.begin(), ear->heard.end(), '.'), 50, 1);
}

TEST_F(owningTests, aHeldTriggerFiresOnAfterABlow) {
    hands.tap(keyCode::G), seconds(2);
    for (const keyCode trigger : {keyCode::Mouse0, keyCode::Mouse1}) {  // of the left one of a pair
        if (trigger == keyCode::Mouse1) arms->changeDualWeapons("Pistol", "Rifle"), seconds(3);
        hands.press(trigger), seconds(1);
        body->get<playerController>()->activateCustomAction("Hit From Front"), seconds(0.2f);
        const int before = rounds();
        seconds(0.2f);
        EXPECT_EQ(rounds(), before) << "who staggers does not fire";
        seconds(1);
        EXPECT_LT(rounds(), before);
        hands.release(trigger), seconds(0.1f);
        const int left = rounds();
        seconds(0.5f);
        EXPECT_EQ(rounds(), left);
    }
}

TEST_F(owningTests, aWeaponTakesAlongWhatIsInItAndOnIt) {
    auto& bank = world().first<inventoryBankManager>()->bankInventoryList;
    const std::vector<std::pair<std::string, std::function<void()>>> ways = {{"thrown",
                                                                                     [&] {
                                                                                         arms->selectWeaponByName("Rifle", true);
                                                                                         seconds(2);
                                                                                         arms->dropWeapon();
                                                                                         seconds(0.5f);
                                                                                         ASSERT_EQ(lying().size(), 1u);
                                                                                         use(lying().front(), body);
                                                                                     }},
            {"lost in death",
                    [&] {
                        arms->dropAllWeaponsWhenDie = true;
                        arms->dropWeaponWhenPlayerDies();
                        seconds(0.5f);
                        arms->dropAllWeaponsWhenDie = false;
                        EXPECT_EQ(has("Pistol"), 0);
                        for (const auto& thing : lying()) use(thing, body), seconds(3);  // it comes into the hand first
                        EXPECT_EQ(has("Pistol"), 1);
                        EXPECT_EQ(has("Bow"), 1);
                    }},
            {"laid down",
                    [&] {
                        pockets->setCurrentInventoryObject(slotOf("Rifle"));
                        pockets->dropCurrentObject(true);
                        seconds(0.2f);
                        ASSERT_EQ(lying().size(), 1u);
                        use(lying().front(), body);
                    }},
            {"banked",
                    [&] {
                        listContainer locker(bank);
                        EXPECT_EQ(moveItems(*pockets, locker, slotOf("Rifle"), 1), 1);
                        EXPECT_EQ(has("Rifle"), 0);
                        EXPECT_EQ(pockets->takeFrom(locker, bank.back(), 1), 1);
                    }},
            {"sold beside new ones", [&] {
                 std::vector<shared<inventoryInfo>> stock{std::make_shared<inventoryInfo>(*pockets->getInventoryInfoByName("Rifle"))};
                 stock.front()->amount = 3;
                 listContainer shop(stock, listContainer::counting::boxes);
                 EXPECT_EQ(moveItems(*pockets, shop, slotOf("Rifle"), 1), 1);
                 mergeStacks(stock, false);
                 ASSERT_EQ(stock.size(), 2u);
                 EXPECT_EQ(pockets->takeFrom(shop, stock.back(), 1), 1);
             }}};
    take("Large Magazine", 1);
    combine("Rifle", "Large Magazine");
    EXPECT_EQ(has("Large Magazine"), 0);
    int left = 37;
    for (const auto& [name, goes] : ways) {
        SCOPED_TRACE(name);
        rounds() = ++left;
        goes();
        seconds(0.2f);
        EXPECT_EQ(has("Rifle"), 1);
        EXPECT_TRUE(lying().empty());
        if (!pockets->checkIfInventoryObjectEquipped("Rifle")) pockets->equipObjectByName("Rifle");
        EXPECT_EQ(rounds(), left);
        EXPECT_EQ(gun(*arms).getMagazineSize(), 45);
        EXPECT_EQ(has("Rifle Ammo"), 120);
    }
    const auto first = slotOf("Rifle");
    take("Rifle", 1), take("Large Magazine", 2);
    for (const auto& s : pockets->inventoryList)
        if (s->Name == "Rifle" && s != first) pockets->setCurrentInventoryObject(s);
    pockets->equipCurrentObject();
    EXPECT_EQ(gun(*arms).getMagazineSize(), 30) << "a new one";
    combine("Large Magazine", "Rifle");
    EXPECT_EQ(has("Large Magazine"), 2) << "the first one has one";
    EXPECT_EQ(first->projectilesInMagazine, left);
    EXPECT_EQ(has("Rifle Ammo"), 120);
}

TEST_F(owningTests, whoTakesItHasJustThat) {
    const auto other = world().find("other/body");
    auto& theirs = *other->get<playerWeaponsManager>();
    rounds() = 5;
    arms->dropCurrentWeapon(arms->getIKWeaponSystem("Rifle"), false, false);
    use(lying().front(), other);
    EXPECT_EQ(lying().size(), 1u) << "who keeps weapons on the body has one of a kind";
    theirs.dropCurrentWeapon(theirs.getIKWeaponSystem("Rifle"), false, false);
    for (const auto& thing : lying())
        if (thing->mainPickupObject->inventoryObjectManager->completeInfo()->projectilesInMagazine == 5) use(thing, other);
    EXPECT_EQ(gun(theirs).getProjectilesInMagazine(), 5);
    use(lying().front(), body);
    EXPECT_EQ(rounds(), 30) << "that was the other one's";
}

TEST_F(owningTests, twoOfAKindKeepApart) {
    rounds() = 4;
    take("Rifle", 1);
    EXPECT_EQ(slots().find("Rifle 2"), std::string::npos);
    EXPECT_EQ(rounds(), 4);
    const auto first = slotOf("Rifle");
    for (const auto& s : pockets->inventoryList)
        if (s->Name == "Rifle" && s != first) pockets->setCurrentInventoryObject(s);
    pockets->equipCurrentObject();
    EXPECT_FALSE(first->isEquiped);
    EXPECT_EQ(rounds(), 30);
    rounds() = 12;
    pockets->setCurrentInventoryObject(first);
    pockets->equipCurrentObject();
    EXPECT_EQ(rounds(), 4);
    pockets->removeObjectAmountFromInventoryByName("Rifle", 2);
    EXPECT_EQ(has("Rifle"), 0);
    EXPECT_FALSE(arms->checkIfWeaponIsAvailable("Rifle"));
}

TEST_F(owningTests, theChosenOneIsSold) {
    take("Rifle", 3);
    const auto first = slotOf("Rifle");
    rounds() = 4;
    ASSERT_TRUE(first->isEquiped);
    const auto sell = [&](bool isUsed, int amount, const std::string& name = "Rifle") {
        trade(true, amount, [&](const inventoryInfo& its) { return its.Name == name && its.hasWeaponState() == isUsed; });
    };
    sell(false, 2);
    EXPECT_EQ(has("Rifle"), 2);
    EXPECT_TRUE(first->isEquiped);
    EXPECT_EQ(rounds(), 4);
    sell(true, 1);
    EXPECT_EQ(has("Rifle"), 1);
    EXPECT_FALSE(arms->checkIfWeaponIsAvailable("Rifle"));
    EXPECT_FALSE(slotOf("Rifle")->hasWeaponState());
    take("Machine Pistol", 2);
    if (!pockets->checkIfInventoryObjectEquipped("Machine Pistol")) pockets->equipObjectByName("Machine Pistol");
    sell(true, 1, "Machine Pistol"), sell(false, 1, "Machine Pistol");
    EXPECT_EQ(has("Machine Pistol"), 0);
    for (const auto& its : world().first<vendorSystem>()->vendorInventoryList)
        if (its->Name == "Machine Pistol") EXPECT_EQ(its->amount, 1) << "a new one is no used one";
}

TEST_F(owningTests, twoInOneSlotAreLaidApart) {
    pockets->setCurrentInventoryObject(slotOf("Pistol"));
    slotOf("Pistol")->amount = 3;
    take("Apple", 1), take("Apple", 1);
    EXPECT_EQ(has("Pistol"), 3);
}

TEST_F(owningTests, whatIsTakenForAWeaponInThePocketsIsNotLost) {
    const auto lay = [&](const std::string& kind) {
        const auto thing =
                build(R"({ "name": "thing", "localPosition": [0, 0, 30], "pickUpObject": { "amount": 30, "pickUpOption": "button" }, )"
                        + kind + " }")
                        ->get<pickUpObject>();
        frames(2);
        thing->setCurrentUser(body);
        thing->pickObjectByButton();
        frames(2);
        return thing;
    };
    pockets->setCurrentInventoryObject(slotOf("Rifle"));
    pockets->unEquipCurrentObject();
    for (const auto& [there, fits] : std::map<int, int>{{150, 30}, {180, 45}}) {  // then it is equipped
        EXPECT_FALSE(lay(R"("ammoPickup": { "ammoName": "Rifle" })"));
        EXPECT_EQ(has("Rifle Ammo"), there);
        EXPECT_TRUE(lay(R"("weaponAttachmentPickup": { "weaponName": "Rifle", "attachmentName": "Large Magazine" })"));
        pockets->equipObjectByName("Rifle");
        EXPECT_EQ(rounds(), 30);
        EXPECT_EQ(gun(*arms).getMagazineSize(), fits);
    }
}

TEST_F(owningTests, ofTwoThatFlyToSomebodyOneComesBack) {
    const auto other = world().find("other/body");
    auto& theirs = *other->get<playerWeaponsManager>();
    theirs.dropCurrentWeapon(theirs.getIKWeaponSystem("Rifle"), false, false);
    arms->dropCurrentWeapon(arms->getIKWeaponSystem("Rifle"), false, false);
    frames(2);
    for (const auto& thing : lying()) {
        thing->mainPickupObject->takeWithTrigger = thing->mainPickupObject->moveToPlayerOnTrigger = true;
        thing->mainPickupObject->setCurrentUser(other);
        thing->takePickupByTrigger();
    }
    seconds(3);
    EXPECT_TRUE(theirs.checkIfWeaponIsAvailable("Rifle"));
    EXPECT_EQ(lying().size(), 1u);
}

TEST_F(owningTests, roundsLieInThePocketsAndGoIntoTheWeapon) {
    EXPECT_EQ(gun(*arms).weaponSettings.remainAmmo, 120);
    rounds() = 25;
    gun(*arms).manualReload();
    seconds(3);
    EXPECT_EQ(rounds(), 30);
    EXPECT_EQ(has("Rifle Ammo"), 115);
    // Combined with one that isn't equipped, they are in that one
    pockets->setCurrentInventoryObject(slotOf("Rifle"));
    pockets->unEquipCurrentObject();
    slotOf("Rifle")->projectilesInMagazine = 10;
    for (int i = 0; i < 2; ++i) {
        combine("Rifle Ammo", "Rifle");
        EXPECT_EQ(slotOf("Rifle")->projectilesInMagazine, 30);
        EXPECT_EQ(has("Rifle Ammo"), 95);
    }
}

TEST_F(owningTests, aWeaponTakesAsManyRoundsAsItHasRoomFor) {
    const auto other = world().find("other/body");
    auto& theirs = *other->get<playerWeaponsManager>();

    struct {
        std::string name;
        bool isLimited;
        int reserve, taken, stays;
    } cases[] = {{"Rifle", true, 90, 10, 20}, {"Rifle", true, 100, 0, 30}, {"Rifle", false, 90, 30, 0}, {"Cannon", false, 90, 0, 30}};

    for (const auto& c : cases) {
        weaponInfo& its = gun(theirs).weaponSettings;
        its.useAmmoLimit = c.isLimited;
        its.ammoLimit = 100;
        its.remainAmmo = its.auxRemainAmmo = c.reserve;
        const auto thing = build(
                R"({ "name": "rounds", "localPosition": [0, 0, 30], "pickUpObject": { "amount": 30, "pickUpOption": "button" }, "ammoPickup": { "ammoName": ")"
                + c.name + "\" } }");
        frames(2);
        const auto pickup = thing->get<pickUpObject>();
        pickup->setCurrentUser(other);
        pickup->pickObjectByButton();
        frames(2);
        EXPECT_EQ(its.remainAmmo, c.reserve + c.taken);
        EXPECT_EQ(pickup ? pickup->amount : 0, c.stays);
    }
}

TEST_F(owningTests, whoHasFiredAllTakesTheNextLoadedOne) {
    auto& theirs = *world().find("other/body")->get<playerWeaponsManager>();
    theirs.drawOrKeepWeapon(true);
    seconds(2);
    const auto empty = [&](const std::string& name) {
        gun(theirs, name).weaponSettings.clipSize = gun(theirs, name).weaponSettings.remainAmmo = 0;
    };
    empty("Rifle"), empty("Pistol");
    theirs.changeToNextWeaponWithAmmo();
    seconds(4);
    EXPECT_EQ(theirs.currentWeaponName, "Bow");
    EXPECT_TRUE(theirs.isPlayerCarringWeapon());
    empty("Bow");
    theirs.changeToNextWeaponWithAmmo();
    seconds(2);
    EXPECT_EQ(theirs.currentWeaponName, "Bow") << "there is none";
}

TEST_F(owningTests, aPairIsThrownAsTwo) {
    take("Machine Pistol", 1);
    if (!pockets->checkIfInventoryObjectEquipped("Machine Pistol")) pockets->equipObjectByName("Machine Pistol");
    seconds(3);
    arms->changeDualWeapons("Pistol", "Machine Pistol");
    seconds(5);
    ASSERT_TRUE(arms->isUsingDualWeapons());
    gun(*arms, "Pistol").weaponSettings.clipSize = 3;
    gun(*arms, "Machine Pistol").weaponSettings.clipSize = 4;
    arms->dropWeapon();
    seconds(3);
    ASSERT_EQ(lying().size(), 2u);
    EXPECT_EQ(has("Pistol") + has("Machine Pistol"), 0);
    EXPECT_FALSE(arms->isUsingDualWeapons());
    for (const auto& thing : lying()) use(thing, body), seconds(3);
    EXPECT_EQ(gun(*arms, "Pistol").getProjectilesInMagazine(), 3);
    EXPECT_EQ(gun(*arms, "Machine Pistol").getProjectilesInMagazine(), 4);
    EXPECT_EQ(has("Pistol") + has("Machine Pistol"), 2);
    EXPECT_TRUE(lying().empty());
}

/// Whatever two players do in whatever order, while hands are on their way too: each weapon, round and fitting is somewhere, once.
TEST_F(owningTests, nothingIsMadeOrLost) {
    const std::vector<std::string> names = {"Rifle", "Pistol", "Machine Pistol"}, fittings = {"Large Magazine", "Scope"};
    const auto other = world().find("other/body");
    auto& theirs = *other->get<playerWeaponsManager>();
    auto& bank = world().first<inventoryBankManager>()->bankInventoryList;
    listContainer locker(bank);
    body->get<currencySystem>()->currentMoneyAmount = 100000;
    pockets->checkWeightLimitToPickObjects = false;
    take("Machine Pistol", 1), take("Rifle", 1), take("Large Magazine", 2), take("Scope", 1), take("Machine Pistol Ammo", 50);
    arms->dropAllWeaponsWhenDie = theirs.dropAllWeaponsWhenDie = true;
    frames(2);

    using sums = std::map<std::string, int>;
    const auto count = [&] {
        sums all;
        const auto add = [&](const inventoryInfo& it, int amount) {
            if (amount < 1) return;
            all[it.Name] += amount;
            if (!contains(names, it.Name)) return;
            all[it.Name + " Ammo"] += it.hasWeaponState() ? it.projectilesInMagazine
                                                          : amount
                            * (it.Name == "Rifle"                 ? 30
                                            : it.Name == "Pistol" ? 12
                                                                  : 24);
            const auto& places = arms->getIKWeaponSystem(it.Name)->mainWeaponAttachmentSystem->attachmentInfoList;
            for (std::size_t i = 0; i < it.attachments.size(); ++i)
                for (std::size_t k = 0; k < it.attachments[i]->attachmentList.size(); ++k)
                    if (const auto& what = places[i]->attachmentPlaceInfoList[k]->Name; contains(fittings, what))
                        all[what] += it.attachments[i]->attachmentList[k]->attachmentEnabled;
        };
        for (const auto& s : pockets->inventoryList) add(pockets->copyWithContents(*s), s->amount);
        for (const auto& s : bank) add(*s, s->amount);
        for (const auto& s : world().first<vendorSystem>()->vendorInventoryList)
            add(*s, s->storeTotalAmountPerUnit ? s->amount * s->amountPerUnit : s->amount);
        for (const auto& thing : lying())
            add(*thing->mainPickupObject->object().getBelow<inventoryObject>(true)->completeInfo(),
                    std::max(thing->mainPickupObject->amount, 1));
        for (const auto& name : names)
            if (theirs.checkIfWeaponIsAvailable(name)) {
                inventoryInfo its;
                its.Name = name;
                theirs.getIKWeaponSystem(name)->writeWeaponState(its);
                add(its, 1);
            }
        sums counted;
        for (const auto& list : {names, fittings})
            for (const auto& name : list) counted[name] = all[name];
        for (const auto& name : names) counted[name + " Ammo"] = all[name + " Ammo"];
        return counted;
    };
    std::mt19937 dice(8);
    const auto any = [&](std::size_t most) { return static_cast<int>(dice() % std::max<std::size_t>(most, 1)); };
    sums owned = count();
    std::string name, fitting;
    shared<inventoryInfo> its;
    const std::function<void()> take = [&] {
        const auto things = lying();
        if (things.empty()) return;
        const auto who = any(4) ? body : other;
        use(things[any(things.size())], who);
    };
    const std::function<void()> fit = [&] {
        if (its && slotOf(fitting)) combine(fitting, name);
    };
    const std::function<void()> acts[] = {take, take, take, fit, fit, [&] { any(2) ? arms->dropWeapon() : theirs.dropWeapon(); },
            [&] {
                if (its) moveItems(*pockets, locker, its, 1);
            },
            [&] {
                if (!bank.empty()) pockets->takeFrom(locker, bank[any(bank.size())], 1);
            },
            [&] { trade(any(2), 1, [&](const inventoryInfo& what) { return what.Name == (any(3) ? name : fitting); }); },
            [&] { pockets->equipObjectByName(name); },
            [&] {
                if (its) pockets->setCurrentInventoryObject(its), pockets->unEquipCurrentObject();
            },
            [&] { arms->inputReloadWeapon(); }, [&] { arms->selectWeaponByName(name, true); },
            [&] { arms->drawDualWeaponsIfNotCarryingWeapons(); }, [&] { arms->playerCameraManager->inputChangeCameraView(); },
            [&] {
                if (any(4)) return theirs.dropWeaponWhenPlayerDies();
                body->get<health>()->killByButton(), seconds(1);
                body->get<ragdollActivator>()->getUp(), seconds(4);
            },
            [&] {  // put on or taken off
                const auto fitted = arms->getIKWeaponSystem(name)->mainWeaponAttachmentSystem;
                const int place = any(fitted->attachmentInfoList.size());
                if (arms->checkIfWeaponIsAvailable(name))
                    fitted->setAttachmentState(any(2), place, 0, fitted->attachmentInfoList[place]->attachmentPlaceInfoList.front()->Name);
            },
            [&] {
                if (!arms->isPlayerCarringWeapon() || arms->isUsingDualWeapons() || arms->currentWeaponName == "Bow") return;
                playerWeaponSystem& held = *arms->currentWeaponSystem;
                const int before = held.getProjectilesInMagazine();
                held.shootWeapon(true, true), frames(1), held.shootWeapon(true, false);
                owned[held.getWeaponSystemName() + " Ammo"] -= std::max(before - held.getProjectilesInMagazine(), 0);
            }};
    for (int i = 0; i < 300; ++i) {
        name = names[any(names.size())], fitting = any(3) ? name + " Ammo" : fittings[any(2)], its = slotOf(name);
        std::erase_if(bank, [](const auto& s) { return s->amount < 1; });
        const int act = any(std::size(acts));
        SCOPED_TRACE(toText(i) + ", act " + toText(act) + " " + name + " " + fitting);
        acts[act]();
        seconds(static_cast<float>(any(3) ? any(6) : any(150)) / 50);
        ASSERT_EQ(count(), owned);
        if (arms->isUsingWeapons())
            ASSERT_TRUE((arms->isUsingDualWeapons() ? arms->currentLeftIkWeapon : arms->currentIKWeapon)->weaponEnabled) << "in hand";
        for (const auto& each : names)
            ASSERT_EQ(arms->checkIfWeaponIsAvailable(each), pockets->checkIfInventoryObjectEquipped(each)) << each;
    }
}
