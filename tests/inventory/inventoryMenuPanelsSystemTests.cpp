// The screens of the pockets and of the bank, as a player uses them.
#include "damage/health.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryMenuPanelsSystem.h"
#include "inventory/inventorySlotOptionsButtons.h"
#include "inventory/inventoryWeightManager.h"
#include "inventory/playerInventoryCategoriesListManager.h"
#include "inventory/trade/inventoryBankSystem.h"
#include "inventory/trade/inventoryBankUISystem.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiScrollView.h"
#include "platform/ui/uiText.h"
#include "tests/inventory/pocketTest.h"
#include "ui/menuPause.h"

// Plays the screens of the pockets and of the bank with scripted mouse, keys and finger, then
// compares slots, open flags and panels with what should be left. Tests of the bank start with
// makeBank, which builds the scene and fills the shared references, and then openBank; the helpers
// for icons, drags and contents read those references, so they work only after that. Tests of the
// pockets alone call makePlayer and act on the pockets directly. Time passes only through frames
// and seconds, so input is followed by some of either before its result is checked.
class pocketsScreensTests : public pocketTest {
protected:
    // The extra text is spliced into the bank's own JSON object after its position, so it has to
    // begin with a comma and leave the closing brace to this method.
    void makeBank(std::string_view more = "") {
        makePlayer(R"(, { "name": "bank", "template": "playground/market/bank", "localPosition": [0, 0, 2])" + std::string(more) + " }");
        locker = world().find("bank")->get<inventoryBankSystem>();
        screen = body->get<playerComponentsManager>()->mainInventoryBankUISystem;
        menus = world().find("player/menus")->get<menuPause>();
    }

    // Opens the bank by using the device in front of the player, as a key press would. A failed
    // assertion leaves only this helper, and the calling test runs on.
    void openBank() {
        body->get<usingDevicesSystem>()->useDevice();
        seconds(0.6f);
        ASSERT_TRUE(screen->menuOpened);
    }

    static vector2 at(const ref<inventoryMenuIconElement>& icon) {
        return {icon->object().transform.position().x, icon->object().transform.position().y};
    }

    // The index is looked up anew at each call, so after a move the same number can mean another
    // thing: once the apples have gone to the bank, mine(0) is the pot.
    vector2 mine(int index) const { return at(screen->playerIconElementList[index]); }

    vector2 theirs(int index) const { return at(screen->bankIconElementList[index]); }

    // The pointer rests on the icon for two frames before the press, so that the press lands on
    // it. The button is then held for 0.3 s before moving, long enough for the icon to be picked
    // up, and the last frames let the drop take effect.
    void drag(vector2 from, vector2 to) {
        hands.placeMouse(from);
        frames(2);
        hands.press(keyCode::Mouse0);
        seconds(0.3f);
        hands.placeMouse(to);
        frames(2);
        hands.release(keyCode::Mouse0);
        frames(2);
    }

    // Lists the bank in its own order, as in "Gem 1, Apple 5"; an empty bank gives an empty text.
    std::string inBank() const {
        std::string text;
        for (const auto& s : screen->currentBankInventoryList()) text += (text.empty() ? "" : ", ") + s->Name + " " + toText(s->amount);
        return text;
    }

    // Shows that control is back with the player: W held for 0.6 s must carry the body more than
    // 0.3 units. The player stays where this walk ends.
    bool walks() {
        const vector3 before = body->transform.position();
        hands.press(keyCode::W);
        seconds(0.6f);
        hands.release(keyCode::W);
        return distance(before, body->transform.position()) > 0.3f;
    }

    // Empty until makeBank runs, and set again by each further call. A test that only calls
    // makePlayer has to fetch the menus itself.
    ref<inventoryBankSystem> locker;
    ref<inventoryBankUISystem> screen;
    ref<menuPause> menus;
};

// Crosses four states with four ways to leave, 16 rounds on one and the same player. Each round
// therefore has to leave the pockets closed and their contents untouched for the next.
TEST_F(pocketsScreensTests, theMenuClosesFromAnyStateAndThePlayerWalksAgain) {
    makePlayer(R"(, { "name": "bread", "template": "things/bread", "localPosition": [0, 0.2, 40] })");
    menus = world().find("player/menus")->get<menuPause>();
    take("Apple", 5), take("Pot", 1);
    const auto bread = world().find("bread")->get<pickUpObject>();
    // With this on, picking up the bread opens the pockets to show it instead of storing it at
    // once, which the "offered" state relies on.
    pockets->examineObjectBeforeStoreEnabled = true;
    const std::pair<const char*, std::function<void()>> states[] = {{"browsing", [] {}},
            {"examining", [&] { pockets->examineCurrentObject(true); }},
            {"combining",
                    [&] {
                        pockets->getPressedButton(pockets->inventoryList[1]->button);
                        pockets->setCombiningObjectsState(true);
                    }},
            {"offered", [&] {
                 // The round has already opened the pockets, so they are closed first; the pick-up
                 // must then open them by itself.
                 pockets->openOrCloseInventory(false);
                 bread->setCurrentUser(body);
                 bread->pickObjectByButton();
             }}};
    const std::pair<const char*, std::function<void()>> ends[] = {{"key", [&] { pockets->inputOpenOrCloseInventory(); }},
            {"Escape",
                    [&] {
                        // A thing of one's own is examined on a page above the list, so it takes
                        // two taps: one back to the list, one to close. A thing still on offer has
                        // no list behind it and closes with one. The flag counts as 0 or 1, giving
                        // one or two passes.
                        const bool hasPages = pockets->examiningObject && !pockets->currentPickupObject;
                        for (int i = 0; i <= hasPages; ++i) hands.tap(keyCode::Escape), frames(5);
                    }},
            {"death",
                    [&] {
                        body->get<health>()->killCharacter();
                        seconds(0.5f);
                        EXPECT_FALSE(pockets->inventoryOpened);
                        // The key is tried while the player is dead and must open nothing. Only
                        // after that is he revived, with 4 s to get up before he has to walk.
                        pockets->inputOpenOrCloseInventory();
                        EXPECT_FALSE(pockets->inventoryOpened) << "it would cover the menu of the dead";
                        body->get<health>()->resurrect();
                        seconds(4);
                    }},
            {"switched off", [&] {
                 // One frame passes while the object is off, and it is switched on again because
                 // the following rounds use the same pockets.
                 pockets->object().setActive(false);
                 frames(1);
                 pockets->object().setActive(true);
             }}};
    for (const auto& [state, enter] : states)
        for (const auto& [end, leave] : ends) {
            SCOPED_TRACE(std::string(state) + ", " + end);
            pockets->openOrCloseInventory(true);
            enter();
            frames(5);
            EXPECT_TRUE(pockets->inventoryOpened);
            leave();
            frames(5);
            EXPECT_FALSE(pockets->inventoryOpened || pockets->examiningObject || pockets->combiningObjects
                    || pockets->inventoryPanel->isActive() || pockets->examineObjectPanel->isActive());
            // Closing must also let go of the shown model and of the chosen thing, or the next
            // opening would begin with leftovers.
            EXPECT_FALSE(pockets->objectInCamera || pockets->currentInventoryObject);
            EXPECT_TRUE(walks());
        }
    EXPECT_EQ(slots(), "Apple 5, Pot 1");
    EXPECT_TRUE(bread->isAvailable());
    bread->setCurrentUser(body);
    bread->pickObjectByButton();
    // A drop while the bread is merely on offer must not touch the slots: confirming afterwards
    // still stores one bread, and the five apples remain.
    pockets->dropCurrentObject(true);
    pockets->confirmToPickCurrentObjectInExaminingPanel();
    seconds(1);
    EXPECT_FALSE(pockets->inventoryOpened);
    EXPECT_EQ(slots(), "Apple 5, Pot 1, Bread 1");
}

TEST_F(pocketsScreensTests, theBackdropFillsTheScreenBehindEachMenu) {
    makePlayer(R"(, { "name": "page", "canvas": {}, "children": [ { "name": "list", "active": false, "template": "ui/menu" } ] })");
    menus = world().find("player/menus")->get<menuPause>();
    // The pockets use the backdrop twice before another menu asks for it, so it has already been
    // moved about when its place is checked.
    for (int i = 0; i < 2; ++i) {
        pockets->openOrCloseInventory(true);
        seconds(0.3f);
        pockets->openOrCloseInventory(false);
        seconds(0.3f);
    }
    const auto isInTheMiddle = [](const sceneObject& it) {
        return it.transform.position().x == screenSize().x / 2 && it.transform.position().y == screenSize().y / 2;
    };
    const auto list = world().find("page/list");
    menus->openOrCloseIngameMenu("List", true, &list->transform, true, true);
    frames(3);
    // Were the backdrop laid out as a row of the list, it would push the rows off the centre and
    // make the list far taller than 200.
    EXPECT_TRUE(isInTheMiddle(*menus->blurUIPanel) && isInTheMiddle(*list)) << "it is no entry of a list";
    EXPECT_LT(list->get<uiRect>()->height(), 200);
    menus->openOrCloseIngameMenu("List", false, &list->transform, true, true);
    // After the other menu has closed, the backdrop must come back behind the pause menu, centred
    // again.
    menus->pauseGame();
    frames(3);
    EXPECT_TRUE(isInTheMiddle(*menus->blurUIPanel));
}

TEST_F(pocketsScreensTests, aFilterStaysOverChangesAndEndsWithTheMenu) {
    makePlayer();
    take("Apple", 1), take("Pot", 1), take("Bread", 1);
    const auto filter = pockets->mainPlayerInventoryCategoriesListManager;
    // Counts the icons in view, each adding 0 or 1. Empty slots have icons too and are counted
    // when no filter hides them.
    const auto shown = [&] {
        int count = 0;
        for (const auto& s : pockets->inventoryList) count += s->menuIconElement->object().isActive();
        return count;
    };
    pockets->openOrCloseInventory(true);
    filter->selectInventoryCategory("Food");
    EXPECT_EQ(shown(), 2);
    // The last apple goes while the filter is on. Of the food only the bread is left, and the pot
    // must not reappear.
    pockets->removeObjectAmountFromInventoryByName("Apple", 1);
    EXPECT_EQ(shown(), 1);
    // With several categories allowed, Tools joins Food, so bread and pot make 2. Choosing Food a
    // second time takes it out again and leaves the pot.
    filter->enableOrDisableSelectingMultipleCategories();
    filter->selectInventoryCategory("Tools");
    EXPECT_EQ(shown(), 2);
    filter->selectInventoryCategory("Food");
    EXPECT_EQ(shown(), 1);
    pockets->openOrCloseInventory(false);
    pockets->openOrCloseInventory(true);
    // Reopening starts without a filter: all 20 slots show, though only two of them hold
    // something.
    EXPECT_EQ(shown(), 20);
}

TEST_F(pocketsScreensTests, whatACategoryHidesIsNotChosen) {
    makePlayer();
    take("Pot", 1), take("Apple", 2);
    pockets->openOrCloseInventory(true);
    // Gives the name of what is chosen after the filter changes, or an empty text when nothing is.
    const auto chosen = [&](const char* category) {
        pockets->mainPlayerInventoryCategoriesListManager->selectInventoryCategory(category);
        const auto its = pockets->getCurrentInventoryObjectInfo();
        return its ? its->Name : "";
    };
    EXPECT_EQ(chosen("Tools"), "Pot");
    EXPECT_EQ(chosen("Food"), "Apple");
    EXPECT_EQ(chosen("Treasure"), "");
    // No treasure is carried, so nothing is chosen and dropping has nothing to act on. A choice
    // kept from the Food filter would lose the apples here.
    pockets->dropAllUnitsObjectAtOnce();
    EXPECT_EQ(slots(), "Pot 1, Apple 2");
}

TEST_F(pocketsScreensTests, theKeyForLeavingGoesBackFromAThingToTheOthersFirst) {
    makePlayer();
    take("Apple", 1);
    pockets->openOrCloseInventory(true);
    pockets->examineCurrentObject(true);
    hands.tap(keyCode::Escape), frames(4);
    // The first tap may only end the examining; the pockets have to be still open before the
    // second.
    EXPECT_TRUE(pockets->inventoryOpened && !pockets->examiningObject);
    hands.tap(keyCode::Escape), frames(4);
    EXPECT_FALSE(pockets->inventoryOpened);
}

TEST_F(pocketsScreensTests, whatCanBeDoneStandsBesideTheSlot) {
    makePlayer(
            R"(, { "name": "beside", "canvas": {}, "children": [ { "name": "options", "active": false, "uiRect": { "size": [120, 10] }, "inventorySlotOptionsButtons": { "optionsPanel": ".", "buttonHeight": 30, "extraHeight": 10 } } ] })");
    pockets->useInventoryOptionsOnSlot = true;
    pockets->inventoryOptionsOnSlotPanel = world().find("beside/options")->get<uiRect>();
    pockets->mainInventorySlotOptionsButtons = world().find("beside/options")->get<inventorySlotOptionsButtons>();
    take("Apple", 2), take("Pot", 1);
    pockets->openOrCloseInventory(true);
    frames(2);
    // Opening the pockets does not bring up the options; pressing a slot does.
    EXPECT_FALSE(pockets->inventoryOptionsOnSlotPanelActive);
    pockets->getPressedButton(pockets->inventoryList[0]->button);
    frames(1);
    // Four buttons of 30 and the extra 10 make 130, in place of the height of 10 the panel was
    // built with.
    EXPECT_EQ(pockets->inventoryOptionsOnSlotPanel->size().y, 130) << "use, drop, discard, examine";
    EXPECT_EQ(pockets->inventoryOptionsOnSlotPanel->object().transform.position().x,
            pockets->inventoryList[0]->button->object().transform.position().x);
    // The options belong to the apples, which this filter hides, so the panel has to go with them.
    pockets->mainPlayerInventoryCategoriesListManager->selectInventoryCategory("Tools");
    EXPECT_FALSE(pockets->inventoryOptionsOnSlotPanel->object().isActive());
}

TEST_F(pocketsScreensTests, thingsAreDraggedIntoTheBankAndSwapped) {
    makeBank();
    take("Apple", 5), take("Pot", 2), take("Bread", 3);
    openBank();
    // The drop point lies 200 units away from the first icon, inside the bank but on no thing, so
    // the apples are added at the end instead of swapped.
    drag(mine(0), at(screen->bankIconElementList[0]) - vector2{0, 200});
    EXPECT_EQ(slots(), "Pot 2, Bread 3");
    EXPECT_EQ(inBank(), "Gem 1, Apple 5");
    // The pot is now first in the pockets and is dropped on the gem. The two change sides, each
    // joining the end of the other list.
    drag(mine(0), theirs(0));
    EXPECT_EQ(slots(), "Bread 3, Gem 1") << "on top of another: swapped";
    EXPECT_EQ(inBank(), "Apple 5, Pot 2");
    drag(theirs(0), theirs(1));
    EXPECT_TRUE(screen->settingAmountObjectsToMove) << "where it came from: how many?";
    // The count starts at 1, and seven steps would make 8, but it stops at the 5 apples there are.
    // One step back gives 4, which leaves 1 in the bank.
    for (int i = 0; i < 7; ++i) screen->addObjectToUse();
    EXPECT_EQ(screen->numberOfObjectsToUse, 5);
    screen->removeObjectToUse();
    screen->confirmMoveObjects();
    EXPECT_EQ(inBank(), "Apple 1, Pot 2");
    EXPECT_EQ(slots(), "Bread 3, Gem 1, Apple 4");
    drag(mine(0), {640, 40});
    EXPECT_EQ(slots(), "Bread 3, Gem 1, Apple 4") << "nowhere";
    // Pressing and letting go without a drag sends the thing to the other side. A single gem goes
    // at once, as there is no amount to ask for.
    screen->getPressedButton(screen->playerIconElementList[1]->button);
    screen->enableNumberOfElementsOnPressUp();
    EXPECT_EQ(inBank(), "Apple 1, Pot 2, Gem 1") << "without dragging";
}

TEST_F(pocketsScreensTests, keysMoveThingsToTheBank) {
    makeBank();
    take("Apple", 5);
    openBank();
    screen->getPressedButton(screen->playerIconElementList[0]->button);
    screen->enableNumberOfElementsOnPressUp();
    // Return acts on the selected button, so the button is selected first. The time decides
    // between one step and a repeating one.
    const auto press = [&](const char* button, float time) {
        world().find("player/bank/panel/howMany/" + std::string(button))->get<uiButton>()->select();
        hands.press(keyCode::Return);
        seconds(time);
        hands.release(keyCode::Return);
        frames(3);
    };
    // A short press adds one to the starting 1. Holding for 0.7 s repeats and adds two more, and
    // one step down leaves 3, so three of the five apples go to the bank.
    press("number/more", 0.02f);
    EXPECT_EQ(screen->numberOfObjectsToUse, 2);
    press("number/more", 0.7f);
    EXPECT_EQ(screen->numberOfObjectsToUse, 4) << "held";
    press("number/less", 0.02f);
    press("these", 0.02f);
    EXPECT_EQ(inBank(), "Gem 1, Apple 3");
}

TEST_F(pocketsScreensTests, aFingersStrokeMovesTheListAndNothingElse) {
    hands.setTouchPlatform(true);
    makeBank();
    take("Apple", 5);
    openBank();
    // Taken once, before anything scrolls, so both strokes start from the same spot on the screen.
    const vector2 from = mine(0);
    const auto list = screen->playerInventorySlots->getBelow<uiScrollView>(true);
    // The finger rests for the given time, then moves 14 steps of 4 units, 56 in all. Whether
    // something is being dragged is read before the finger lifts, since lifting ends the drag.
    const auto stroke = [&](float rest) {
        hands.placeFinger(from);
        seconds(rest);
        for (int i = 1; i < 15; ++i) hands.placeFinger(from + vector2{0, 4.f * i}), frames(1);
        const bool isDragged = screen->slotToMove->isActive();
        hands.liftFinger();
        frames(2);
        return isDragged;
    };
    // After a rest of only 0.04 s the stroke counts as scrolling: the list leaves its end at 1,
    // and no thing is picked up or asked about.
    EXPECT_FALSE(stroke(0.04f));
    EXPECT_LT(list->verticalPosition(), 0.9f);
    EXPECT_FALSE(screen->settingAmountObjectsToMove);
    // The list goes back to its end so that the icon lies under the starting spot again. This time
    // the rest of 0.3 s picks it up.
    list->setVerticalPosition(1);
    EXPECT_TRUE(stroke(0.3f));
    EXPECT_EQ(list->verticalPosition(), 1) << "it stands still under what is dragged";
    // Scrolling is held back only during the drag and must be possible again afterwards.
    EXPECT_TRUE(list->vertical);
}

TEST_F(pocketsScreensTests, theBankClosesHoweverItEnds) {
    const std::pair<const char*, std::function<void()>> ends[] = {{"button", [&] { screen->openOrCloseInventoryBankMenuByButton(); }},
            {"Escape",
                    [&] {
                        hands.tap(keyCode::Escape);
                        frames(5);
                    }},
            {"death",
                    [&] {
                        body->get<health>()->killCharacter();
                        seconds(0.5f);
                        EXPECT_FALSE(screen->menuOpened);
                        body->get<health>()->resurrect();
                        seconds(4);
                    }},
            {"screen off",
                    [&] {
                        screen->object().setActive(false);
                        frames(1);
                        screen->object().setActive(true);
                    }},
            {"locker gone", [&] { world().destroy(world().find("bank")); }}};
    // Each way of closing gets a new scene, cleared at the end of the round, because one of them
    // destroys the bank itself.
    for (const auto& [end, leave] : ends) {
        SCOPED_TRACE(end);
        makeBank();
        take("Apple", 5);
        openBank();
        hands.placeMouse(mine(0));
        frames(2);
        hands.press(keyCode::Mouse0);  // a drag is under way
        seconds(0.3f);
        EXPECT_TRUE(screen->slotToMove->isActive());
        leave();
        // The button is let go only after the screen has closed. This late release must not finish
        // the drag, so the five apples stay in the pockets.
        hands.release(keyCode::Mouse0);
        frames(5);
        EXPECT_FALSE(screen->menuOpened || screen->slotToMove->isActive() || screen->inventoryMenu->isActive());
        // The locker is tested first because its reference is empty in the round that destroyed
        // it.
        EXPECT_TRUE(!locker || !locker->usingInventoryBank);
        EXPECT_TRUE(walks());
        EXPECT_EQ(slots(), "Apple 5");
        world().clear(true);
    }
}

TEST_F(pocketsScreensTests, aChestWithItsOwnThingsOnlyGives) {
    makeBank(
            R"(, "inventoryBankSystem": { "useInventoryFromThisBank": true, "inventoryListManagerList": [ { "inventoryObjectName": "Apple", "categoryIndex": 0, "elementIndex": 0, "amount": 4 } ] })");
    take("Pot", 1);
    openBank();
    // The pot is dropped right on the chest's apples, which would swap them in an ordinary bank;
    // here it stays where it was. The other way round all 4 apples come over at once and leave the
    // chest empty.
    drag(mine(0), theirs(0));
    EXPECT_EQ(slots(), "Pot 1");
    drag(theirs(0), mine(0));
    EXPECT_EQ(slots(), "Pot 1, Apple 4");
    EXPECT_EQ(inBank(), "");
}

TEST_F(pocketsScreensTests, theWeightOfWhatIsChosenIsThatOfNow) {
    makePlayer();
    take("Apple", 3);
    pockets->openOrCloseInventory(true);
    seconds(0.5f);
    pockets->setCurrentInventoryObject(pockets->inventoryList.front());
    pockets->dropCurrentObject(true);
    seconds(0.1f);
    // One of three apples was dropped while chosen, so the text has to follow: 2 at 0.20 make 0.4,
    // not the 0.6 of before.
    EXPECT_EQ(body->get<inventoryWeightManager>()->currentObjectWeightText->text(), "0.4 kg (0.20 x 2)");
}

TEST_F(pocketsScreensTests, nothingIsHiddenWithoutAMark) {
    makePlayer();
    take("Apple", 1), take("Pot", 1);
    pockets->openOrCloseInventory(true);
    seconds(0.5f);
    const auto filter = pockets->mainPlayerInventoryCategoriesListManager;
    filter->enableOrDisableSelectingMultipleCategories();
    filter->selectInventoryCategory("Food");
    filter->enableOrDisableSelectingMultipleCategories();
    // Leaving the choice of several categories may keep the filter or lift it. Both pass, as long
    // as the pot is hidden exactly when the first category is marked as selected.
    EXPECT_EQ(pockets->inventoryList[1]->menuIconElement->object().isActive(), !filter->categoryInfoList[0]->categorySelected);
}

TEST_F(pocketsScreensTests, anUnknownLayoutChangesNothing) {
    build(R"({ "name": "sheet", "canvas": {}, "inventoryMenuPanelsSystem": { "setStateOnStart": true, "stateOnStart": "wide", "inventoryPanelsInfoList": [ { "Name": "wide", "extraElementList": ["extra"] }, { "Name": "narrow" } ] }, "children": [ { "name": "extra" } ] })");
    frames(1);
    // The sheet starts in the layout "wide". A name that matches none must not switch off its
    // extra element, and neither may choosing the layout that is already on.
    for (const char* name : {"wdie", "wide"}) world().first<inventoryMenuPanelsSystem>()->setInventoryPanelByName(name);
    EXPECT_TRUE(world().find("sheet/extra")->isActive());
}
