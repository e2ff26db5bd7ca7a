#include "abilities/powers/otherPowers.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiText.h"
#include "tests/inventory/pocketTest.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// The bar of a player who has rifle, pistol and bow on its first places.
class pocketsBar : public pocketTest {
protected:
    void makeArmed(const std::string& more = "") {
        setScreenSize(1280, 720);
        build(R"([ { "name": "ground", "meshRenderer": { "mesh": "box 200 1 200" }, "boxCollider": {}, "localPosition": [0, -0.5, 0] },
            { "template": "input/actions" }, { "name": "player", "template": "playgroundPlayer", "localPosition": [0, 0.05, 0] })"
                + more + " ]");
        body = world().find("player/body");
        pockets = body->get<playerComponentsManager>()->mainInventoryManager;
        arms = body->get<playerWeaponsManager>();
        bar = pockets->mainInventoryQuickAccessSlotsSystem;
        seconds(1);
    }

    void openMenu() { tap(keyCode::I, 0.5f); }

    void tap(keyCode key, float after = 2) {
        hands.tap(key);
        seconds(after);
    }

    /// "Rifle, Pistol, , Apple": up to the last one.
    std::string places() const {
        std::string text, gap;
        for (const auto& slot : bar->quickAccessSlotInfoList) {
            if (slot->slotActive)
                text += gap + slot->Name + (slot->secondarySlotActive ? " and " + slot->secondElementName : ""), gap.clear();
            gap += ", ";
        }
        return text;
    }

    std::string equipped() const {
        std::string text;
        for (const auto& s : pockets->inventoryList) {
            if (s->isEquiped) text += (text.empty() ? "" : ", ") + s->Name;
            if (s->amount > 0 && s->isFireWeapon()) EXPECT_EQ(s->isEquiped, arms->getIKWeaponSystem(s->Name)->weaponEnabled) << s->Name;
        }
        return text;
    }

    std::string inHand() const { return arms->isUsingWeapons() ? arms->getCurrentWeaponSystem()->getWeaponSystemName() : ""; }

    vector2 iconOf(const std::string& name) const {
        for (const auto& s : pockets->inventoryList)
            if (s->amount > 0 && s->Name == name) return middle(s->menuIconElement->object());
        ADD_FAILURE() << name;
        return {};
    }

    vector2 slot(int number) const { return middle(*bar->quickAccessSlotInfoList[number - 1]->slot); }

    static vector2 middle(const sceneObject& element) { return {element.transform.position().x, element.transform.position().y}; }

    void hold(vector2 at, float time = 0.4f) {
        hands.placeMouse(at);
        frames(2);
        hands.press(keyCode::Mouse0);
        seconds(time);
    }

    void dragTo(vector2 from, vector2 to, float time = 0.4f, int framesOnWay = 3) {
        hold(from, time);
        hands.placeMouse(to);
        frames(framesOnWay);
        hands.release(keyCode::Mouse0);
        frames(3);
    }

    void leaveOneRoundIn(const std::string& name) {
        for (const char* ammo : {"Rifle Ammo", "Pistol Ammo"}) pockets->removeObjectAmountFromInventoryByName(ammo, has(ammo));
        for (const auto& gun : arms->weaponsList) {
            auto& its = gun->weaponSystemManager->weaponSettings;
            its.clipSize = gun->getWeaponSystemName() == name, its.remainAmmo = 0;
        }
    }

    void hurt(float amount) {
        hitInfo blow;
        blow.damageAmount = amount;
        body->get<health>()->setDamage(blow);
    }

    void choose(const std::string& name) {
        for (const auto& s : pockets->inventoryList)
            if (s->amount > 0 && s->Name == name) return pockets->setCurrentInventoryObject(s);
    }

    ref<playerWeaponsManager> arms;
    ref<inventoryQuickAccessSlotsSystem> bar;
};

TEST_F(pocketsBar, numberKeysChooseWeaponsAndEatWhatWasDraggedThere) {
    atAllRates([&] {
        makeArmed();
        EXPECT_EQ(places(), "Rifle, Pistol, Bow");
        tap(keyCode::G);
        EXPECT_EQ(inHand(), "Rifle");
        tap(keyCode::Alpha2);
        EXPECT_EQ(inHand(), "Pistol");
        tap(keyCode::Alpha3);
        EXPECT_EQ(inHand(), "Bow");
        tap(keyCode::Y);
        EXPECT_EQ(inHand(), "Rifle");

        take("Apple", 2);
        tap(keyCode::I, 0.5f);
        dragTo(iconOf("Apple"), slot(4));
        EXPECT_EQ(places(), "Rifle, Pistol, Bow, Apple");
        tap(keyCode::I, 0.5f);
        hurt(50);
        tap(keyCode::G);  // away
        for (const char* next : {"Pistol", "Bow", "Rifle"}) {
            tap(keyCode::Y);  // only weapons, and at once
            EXPECT_EQ(inHand(), next);
        }
        EXPECT_EQ(has("Apple"), 2);
        tap(keyCode::Alpha4);
        EXPECT_EQ(has("Apple"), 1);
        EXPECT_EQ(bar->quickAccessSlotInfoList[3]->amountText->text(), "1");
        tap(keyCode::Alpha4);
        EXPECT_EQ(has("Apple"), 0);
        EXPECT_EQ(places(), "Rifle, Pistol, Bow");
        EXPECT_EQ(inHand(), "Rifle");
    });
}

TEST_F(pocketsBar, keepsWhatIsEatenForAsLongAsThereIsAny) {
    makeArmed();
    pockets->amountPerSlot = 2;
    take("Apple", 4);
    openMenu();
    dragTo(iconOf("Apple"), slot(6));
    openMenu();
    for (int left = 3; left >= 0; --left) {
        hurt(20);
        tap(keyCode::Alpha6, 1);
        EXPECT_EQ(has("Apple"), left);
        EXPECT_EQ(places().ends_with("Apple"), left > 0);
    }
}

TEST_F(pocketsBar, takesAlsoWhatAMouseDragsThereInAMoment) {
    makeArmed();
    take("Apple", 1);
    openMenu();
    dragTo(iconOf("Apple"), slot(4), 0.02f);
    EXPECT_EQ(places(), "Rifle, Pistol, Bow, Apple");
    dragTo(slot(4), slot(5), 0.02f, 0);  // let go in the frame in which it comes there
    EXPECT_EQ(places(), "Rifle, Pistol, Bow, , Apple");
    dragTo(slot(5), slot(5) + vector2{8, 0}, 0.02f);
    EXPECT_EQ(places(), "Rifle, Pistol, Bow, , Apple") << "a click";
}

TEST_F(pocketsBar, theSecondPressDrawsHoweverQuickItIs) {
    makeArmed();
    ASSERT_EQ(inHand(), "");
    tap(keyCode::Alpha2, 0.1f);
    tap(keyCode::Alpha2);
    EXPECT_EQ(inHand(), "Pistol");
}

TEST_F(pocketsBar, aKeyPressedInTheMiddleOfAnActCountsWhenThatIsOver) {
    makeArmed();
    tap(keyCode::G);
    tap(keyCode::Alpha2, 0.1f);
    tap(keyCode::Alpha3);
    EXPECT_EQ(inHand(), "Bow");
    const auto legs = body->get<playerController>();
    for (const keyCode key : {keyCode::Alpha1, keyCode::Y})
        for (const bool waitsLong : {false, true}) {
            legs->setCanMoveState(false);
            tap(key, waitsLong ? 3 : 0.5f);
            EXPECT_EQ(inHand(), "Bow");
            legs->setCanMoveState(true);
            seconds(2);
            EXPECT_EQ(inHand(), waitsLong ? "Bow" : "Rifle");
            tap(keyCode::Alpha3);
        }
}

TEST_F(pocketsBar, whoHoldsTheAimsKeyRightAfterADigitAimsOnceTheWeaponIsInHand) {
    makeArmed();

    struct {
        const char* from;
        keyCode before, digit;
        const char* weapon;
    } cases[] = {{"fists", keyCode::F4, keyCode::Alpha1, "Rifle"}, {"another weapon", keyCode::Alpha1, keyCode::Alpha2, "Pistol"}};

    for (const auto& c : cases)
        for (const int later : {1, 2, 5}) {
            SCOPED_TRACE(std::string(c.from) + ", frames later: " + std::to_string(later));
            tap(c.before);
            hands.press(c.digit), frames(later), hands.press(keyCode::Mouse1);
            frames(2), hands.release(c.digit);
            seconds(3);
            EXPECT_EQ(inHand(), c.weapon);
            EXPECT_TRUE(arms->isAimingWeapons());
            EXPECT_FALSE(arms->playerCameraManager->usingZoomOn);
            hands.release(keyCode::Mouse1), seconds(1);
            EXPECT_FALSE(arms->isAimingWeapons());
        }
}

/// Those while a weapon came up were lost, and gamepads have no other key for them.
TEST_F(pocketsBar, countsEachPressForTheNextWeapon) {
    makeArmed();
    tap(keyCode::Y);
    for (const bool hasNumberKeys : {true, false})
        for (const char* next : {"Rifle", "Bow", "Pistol"}) {
            bar->quickAccessInputNumberKeysEnabled = hasNumberKeys;
            tap(keyCode::Y, 0.2f), tap(keyCode::Y, 3);
            EXPECT_EQ(inHand(), next) << hasNumberKeys;
        }
}

TEST_F(pocketsBar, leavesItsKeysToPowersWhileTheseAreUsed) {
    makeArmed();
    tap(keyCode::F4, 0.6f), tap(keyCode::F4, 0.6f);
    tap(keyCode::Y);
    EXPECT_EQ(body->get<otherPowers>()->currentPowerName, "Swarm");
    EXPECT_EQ(inHand(), "");
    tap(keyCode::Mouse0, 0.3f), tap(keyCode::G);
    EXPECT_EQ(inHand(), "Rifle") << "but the one that draws means it";
}

/// The arm stays up for a while after it.
TEST_F(pocketsBar, noShotDelaysAnotherViewOrWayToFight) {
    makeArmed();
    const auto isInHead = [&] { return arms->playerCameraManager->isFirstPersonActive(); };
    const auto modes = body->get<playerStatesManager>();
    tap(keyCode::Alpha2);
    for (int i = 0; i < 2; ++i) {
        SCOPED_TRACE(i ? "power" : "pistol");
        tap(keyCode::Mouse0, 0.3f), tap(keyCode::V, 0.1f);
        EXPECT_TRUE(isInHead());
        tap(keyCode::V);
        EXPECT_FALSE(isInHead());
        if (!i) tap(keyCode::G), modes->setPlayerModeByName("Powers"), seconds(0.5f);
    }
    tap(keyCode::Mouse0, 0.3f), tap(keyCode::F4, 0.1f);
    EXPECT_EQ(modes->currentPlayersModeName, "Magic");
}

TEST_F(pocketsBar, theNextLoadedGunFollowsAnEmptyOneAndFreeHandsTheLast) {
    makeArmed();
    tap(keyCode::Alpha1), tap(keyCode::Alpha1);
    leaveOneRoundIn("Pistol");
    tap(keyCode::Mouse0, 3);
    EXPECT_EQ(inHand(), "Pistol");
    tap(keyCode::Mouse0, 1), tap(keyCode::Mouse0);
    EXPECT_EQ(inHand(), "");
}

TEST_F(pocketsBar, twoWeaponsStayInTheHandsUntilBothAreEmpty) {
    makeArmed();
    tap(keyCode::Alpha2), tap(keyCode::Alpha2), tap(keyCode::L, 3);
    leaveOneRoundIn("Rifle");
    tap(keyCode::Mouse0);
    EXPECT_TRUE(arms->usingDualWeapon) << "the left one is loaded";
    tap(keyCode::Mouse1), tap(keyCode::Mouse0);
    EXPECT_FALSE(arms->isUsingWeapons());
}

TEST_F(pocketsBar, showsWhatIsLeftInTheMagazine) {
    makeArmed();
    tap(keyCode::G);
    tap(keyCode::Alpha2);
    tap(keyCode::Mouse0, 0.5f);
    EXPECT_EQ(bar->quickAccessSlotInfoList[1]->amountText->text(), "11/48");
    tap(keyCode::Alpha1);
    hands.press(keyCode::Mouse0);
    seconds(0.5f);
    EXPECT_EQ(bar->quickAccessSlotInfoList[0]->amountText->text(), arms->getCurrentWeaponSystem()->getCurrentAmmoText());
    EXPECT_LT(arms->getCurrentWeaponSystem()->getProjectilesInMagazine(), 28);
}

TEST_F(pocketsBar, arrangesByDragging) {
    makeArmed();
    take("Apple", 3), take("Bread", 1), take("Gem", 1);
    tap(keyCode::I, 0.5f);

    struct {
        const char* what;
        std::string from;
        int place, to;
        std::string after;
    } cases[] = {{"onto an empty one", "Apple", 0, 5, "Rifle, Pistol, Bow, , Apple"},
            {"it leaves the old one", "Apple", 0, 4, "Rifle, Pistol, Bow, Apple"},
            {"onto another thing", "Bread", 0, 4, "Rifle, Pistol, Bow, Bread"},
            {"what can't be used", "Gem", 0, 5, "Rifle, Pistol, Bow, Bread"},
            {"along the bar", "", 4, 7, "Rifle, Pistol, Bow, , , , Bread"},
            {"a weapon along the bar", "", 2, 6, "Rifle, , Bow, , , Pistol, Bread"}, {"off the bar", "", 7, 0, "Rifle, , Bow, , , Pistol"},
            {"a weapon off the bar", "", 6, 0, "Rifle, , Bow"}, {"and back", "Pistol", 0, 2, "Rifle, Pistol, Bow"}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        dragTo(c.from.empty() ? slot(c.place) : iconOf(c.from), c.to ? slot(c.to) : vector2(20, 20));
        seconds(1);
        EXPECT_EQ(places(), c.after);
    }
    EXPECT_EQ(has("Pistol"), 1);
    tap(keyCode::I, 0.5f);
    tap(keyCode::Alpha2);
    tap(keyCode::Alpha2);
    EXPECT_EQ(inHand(), "Pistol");
}

TEST_F(pocketsBar, twoFirearmsShareAPlace) {
    makeArmed();
    tap(keyCode::I, 0.5f);
    dragTo(iconOf("Pistol"), slot(1));
    seconds(1);
    EXPECT_EQ(places(), "Pistol and Rifle, , Bow");
    dragTo(slot(3), slot(1));
    seconds(1);
    EXPECT_EQ(places(), "Bow");
    EXPECT_EQ(equipped(), "Bow");
    for (const std::string name : {"Rifle", "Pistol"}) dragTo(iconOf(name), slot(name == "Rifle" ? 2 : 3)), seconds(1);
    EXPECT_EQ(places(), "Bow, Rifle, Pistol");
    dragTo(iconOf("Pistol"), slot(2));
    seconds(1);
    EXPECT_EQ(places(), "Bow, Pistol and Rifle");
    dragTo(slot(2), {20, 20});
    seconds(1);
    EXPECT_EQ(places(), "Bow, Pistol");
    EXPECT_EQ(equipped(), "Pistol, Bow");
}

TEST_F(pocketsBar, ofTwoAlikeThePairHasTheOneThatIsEquipped) {
    for (const bool dropsAll : {false, true}) {
        makeArmed();
        tap(keyCode::I, 0.5f);
        dragTo(iconOf("Pistol"), slot(1));
        tap(keyCode::I);
        take("Pistol", 1), take("Rifle", 1), seconds(1);
        EXPECT_EQ(places(), "Pistol and Rifle, , Bow");
        if (dropsAll) tap(keyCode::L), tap(keyCode::L), tap(keyCode::N);
        else pockets->setCurrentInventoryObject(pockets->inventoryList.back()), pockets->dropCurrentObject(true);
        EXPECT_EQ(places(), dropsAll ? ", , Bow" : "Pistol and Rifle, , Bow");
        world().clear(true);
    }
}

TEST_F(pocketsBar, aWeaponThrownAwayLeavesItAndComesBack) {
    makeArmed();
    tap(keyCode::G);
    tap(keyCode::N);
    EXPECT_EQ(has("Rifle"), 0);
    EXPECT_EQ(places(), ", Pistol, Bow");
    arms->enableWeaponByName("Rifle");
    seconds(2);
    EXPECT_EQ(has("Rifle"), 1);
    EXPECT_EQ(places(), "Rifle, Pistol, Bow");
    EXPECT_EQ(inHand(), "Rifle");
}

TEST_F(pocketsBar, worksWithATapButNotForWhoIsBusy) {
    makeArmed();
    tap(keyCode::G);
    const auto press = [&](int number) {
        hands.placeMouse(slot(number));
        tap(keyCode::Mouse0);
    };
    const auto touch = [&](int number, float after) {
        bar->selectQuickAccessSlotByPressingSlot(bar->quickAccessSlotInfoList[number - 1]->slot), seconds(after);
    };
    touch(2, 2);
    EXPECT_EQ(inHand(), "Pistol");
    touch(3, 0.5f), touch(2, 3);
    EXPECT_EQ(inHand(), "Pistol") << "touched while the bow came up";
    tap(keyCode::I, 0.5f);
    tap(keyCode::Alpha1);
    press(3);
    tap(keyCode::I, 2);
    EXPECT_EQ(inHand(), "Pistol");
}

TEST_F(pocketsBar, switchedOffItGivesTheKeysBack) {
    makeArmed();
    tap(keyCode::G);
    take("Apple", 1);
    bar->updateQuickAccessSlotInfo(3, pockets->inventoryList[3], {}, {});
    hurt(50);
    bar->setEnabled(false);
    tap(keyCode::Alpha4);
    EXPECT_EQ(has("Apple"), 1);
    tap(keyCode::Alpha2);
    EXPECT_EQ(inHand(), "Pistol");
    bar->setEnabled(true);
    tap(keyCode::Alpha3);
    EXPECT_EQ(inHand(), "Bow");
}

TEST_F(pocketsBar, outlivesDeath) {
    makeArmed();
    tap(keyCode::G);
    body->get<health>()->killByButton();
    seconds(1);
    tap(keyCode::Alpha2);
    body->get<health>()->resurrect();
    seconds(5);
    EXPECT_EQ(places(), "Rifle, Pistol, Bow");
    tap(keyCode::Alpha2);
    tap(keyCode::Alpha3);
    EXPECT_EQ(inHand(), "Bow");
}

TEST_F(pocketsBar, followsWhatTheMenuDoesWithWeapons) {
    makeArmed();
    tap(keyCode::G);
    tap(keyCode::I, 0.5f);
    choose("Rifle");
    pockets->unEquipCurrentObject();
    EXPECT_EQ(places(), ", Pistol, Bow");
    EXPECT_EQ(equipped(), "Pistol, Bow");
    pockets->equipCurrentObject();
    EXPECT_EQ(places(), "Rifle, Pistol, Bow");
    choose("Pistol");
    pockets->dropCurrentObject(true);
    EXPECT_EQ(places(), "Rifle, , Bow");
    EXPECT_EQ(equipped(), "Rifle, Bow");
    EXPECT_FALSE(arms->getIKWeaponSystem("Pistol")->weaponEnabled);
    tap(keyCode::I, 2);
    EXPECT_EQ(inHand(), "Rifle");
    tap(keyCode::E);  // it lies ahead
    EXPECT_EQ(places(), "Rifle, Pistol, Bow");
    EXPECT_EQ(has("Pistol"), 1);
}

TEST_F(pocketsBar, ofTwoRiflesOneStaysWhenTheOtherIsThrown) {
    makeArmed();
    tap(keyCode::G);
    arms->enableWeaponByName("Rifle");
    seconds(2);
    EXPECT_EQ(has("Rifle"), 2);
    EXPECT_EQ(places(), "Rifle, Pistol, Bow");
    tap(keyCode::N);
    EXPECT_EQ(has("Rifle"), 1);
    EXPECT_EQ(equipped(), "Pistol, Bow");
    EXPECT_EQ(places(), ", Pistol, Bow");
    pockets->equipObjectByName("Rifle");
    seconds(2);
    EXPECT_EQ(places(), "Rifle, Pistol, Bow");
    tap(keyCode::N);
    EXPECT_EQ(has("Rifle"), 0);
}

TEST_F(pocketsBar, canComeForAMomentOnly) {
    makeArmed(
            R"(, { "name": "other", "template": "playgroundPlayer", "localPosition": [9, 0.05, 0], "children": [ { "name": "pockets", "inventoryQuickAccessSlotsSystem": { "showQuickAccessSlotsAlways": false } } ] })");
    const auto other = world().find("other/pockets")->get<inventoryQuickAccessSlotsSystem>();
    const auto isSeen = [&] { return other->inventoryQuickAccessSlots->isActiveInScene(); };
    EXPECT_FALSE(isSeen());
    other->checkQuickAccessSlotToSelect(1);
    seconds(0.5f);
    EXPECT_TRUE(isSeen());
    seconds(1);
    EXPECT_FALSE(isSeen());
}

TEST_F(pocketsBar, whatIsEatenOnItsWayArrivesNowhere) {
    makeArmed();
    take("Apple", 1);
    hurt(50);
    tap(keyCode::I, 0.5f);
    for (const bool fromBar : {false, true}) {
        if (fromBar) take("Apple", 1), frames(2), dragTo(iconOf("Apple"), slot(4));
        hands.placeMouse(fromBar ? slot(4) : iconOf("Apple"));
        frames(2);
        hands.press(keyCode::Mouse0);
        seconds(0.4f);
        choose("Apple");
        pockets->useCurrentObject();
        EXPECT_EQ(has("Apple"), 0);
        hands.placeMouse(slot(5));
        frames(3);
        hands.release(keyCode::Mouse0);
        frames(3);
        EXPECT_EQ(places(), "Rifle, Pistol, Bow");
    }
}

// Arranged by dragging

TEST_F(pocketsBar, ofAPairTheOtherOneKeepsThePlace) {
    for (const std::string gone : {"Rifle", "Pistol"})
        for (const bool drops : {false, true}) {
            SCOPED_TRACE((drops ? "dropped: " : "put away: ") + gone);
            makeArmed();
            openMenu();
            dragTo(iconOf("Pistol"), slot(1));
            EXPECT_EQ(places(), "Pistol and Rifle, , Bow");
            choose(gone);
            if (drops) pockets->dropCurrentObject(true);
            else pockets->unEquipCurrentObject();
            seconds(1);
            EXPECT_EQ(places(), gone == "Rifle" ? "Pistol, , Bow" : "Rifle, , Bow");
            world().clear(true);
        }
}

TEST_F(pocketsBar, aPairPutBackStaysAPair) {
    makeArmed();
    openMenu();
    dragTo(iconOf("Pistol"), slot(1));
    dragTo(slot(1), slot(1));
    EXPECT_EQ(places(), "Pistol and Rifle, , Bow");
}

TEST_F(pocketsBar, aWeaponThatLosesItsPlaceToAnotherIsPutAway) {
    makeArmed();
    openMenu();
    take("Sword", 1), take("Axe", 1);
    seconds(1);
    EXPECT_EQ(places(), "Rifle, Pistol, Bow, Sword, Axe");

    struct {
        const char* what;
        int from, to;
        std::string places, equipped;
    } cases[] = {{"a blade by a blade", 4, 5, "Rifle, Pistol, Bow, , Sword", "Rifle, Pistol, Bow, Sword"},
            {"a firearm by a blade", 5, 2, "Rifle, Sword, Bow", "Rifle, Bow, Sword"},
            {"a blade by a firearm", 1, 2, ", Rifle, Bow", "Rifle, Bow"}};

    for (const auto& c : cases) {
        dragTo(slot(c.from), slot(c.to));
        EXPECT_EQ(places(), c.places) << c.what;
        EXPECT_EQ(equipped(), c.equipped) << c.what;
    }
}

TEST_F(pocketsBar, aLookAtSomethingEndsTheDrag) {
    makeArmed();
    openMenu();
    take("Apple", 1);
    frames(2);
    hold(iconOf("Apple"));
    choose("Bow");
    pockets->examineCurrentObject(true);  // by another finger
    frames(2);
    hands.release(keyCode::Mouse0);
    frames(2);
    pockets->examineCurrentObject(false);
    dragTo({20, 20}, slot(5));
    EXPECT_EQ(places(), "Rifle, Pistol, Bow");
}

TEST_F(pocketsBar, whatCanBeDoneFollowsAThingThroughTheGrid) {
    makeArmed(R"(, { "name": "beside", "canvas": {}, "children": [ { "name": "options", "uiRect": { "size": [120, 10] } } ] })");
    openMenu();
    pockets->useInventoryOptionsOnSlot = true;
    pockets->inventoryOptionsOnSlotPanel = world().find("beside/options")->get<uiRect>();
    take("Apple", 1), take("Bread", 1);
    frames(2);
    const auto apple = pockets->inventoryList.at(pockets->getInventoryObjectIndexByName("Apple"));
    pockets->getPressedButton(apple->button);
    dragTo(iconOf("Apple"), iconOf("Bread"));
    EXPECT_EQ(pockets->currentInventoryObject, apple);
    EXPECT_EQ(middle(pockets->inventoryOptionsOnSlotPanel->object()).x, iconOf("Apple").x);
}
