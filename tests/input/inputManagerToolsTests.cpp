#include "input/playerInputManager.h"
#include "input/touch/playerInputPanelSystem.h"
#include "input/touch/touchButtonListener.h"
#include "tests/support/testScene.h"

/// A table of two groups, a character, and three panels of buttons on its screen.
class inputTools : public testScene {
protected:
    ref<sceneObject> all = build(R"({ "name": "all",
        "inputManager": { "loadOption": "loadEditorConfig", "touchPanel": "touch", "playerInputManagerList": ["player"], "multiAxesList": [
            { "axesName": "moves", "axes": [ { "Name": "jump", "key": "Space", "touchButtonPanel": "right", "touchButtonName": "jumpButton" }, { "Name": "run", "key": "R", "joystickButton": "None" } ] },
            { "axesName": "hands", "axes": [ { "Name": "use", "key": "E", "joystickButton": "X", "touchButtonPanel": "top" } ] } ] },
        "children": [
            { "name": "player", "playerInputPanelSystem": { "touchPanelsInfoList": [ { "Name": "left", "touchPanel": "../touch/left" }, { "Name": "right", "touchPanel": "../touch/right" }, { "Name": "top", "touchPanel": "../touch/top" } ] },
              "playerInputManager": { "input": "..", "mainPlayerInputPanelSystem": ".", "multiAxesList": [ { "axesName": "hands", "axes": [ { "Name": "use" } ] } ] } },
            { "name": "touch", "active": false, "children": [ { "name": "left" },
                { "name": "right", "children": [ { "name": "shootButton", "touchButtonListener": {} }, { "name": "jumpButton", "touchButtonListener": {} } ] },
                { "name": "top", "active": false, "children": [ { "name": "use", "touchButtonListener": {} } ] } ] } ] })");
    ref<inputManager> table = all->get<inputManager>();
    ref<playerInputManager> player = all->getBelow<playerInputManager>();

    inputTools() { frames(1); }

    const inputManager::Axes& action(int group, int index) { return *table->multiAxesList[group]->axes[index]; }

    std::string place(const inputManager::Axes& a) {
        return toText(a.touchButtonPanelIndex) + "/" + toText(a.touchButtonIndex) + "/" + toText(a.currentTouchButtonIndex);
    }

    int told(const std::string& text) {
        return static_cast<int>(std::count_if(logged().begin(), logged().end(),
                [&](const logLine& l) { return l.text.find(text) != std::string::npos; }));
    }
};

TEST_F(inputTools, namesAreEnoughInSceneData) {
    EXPECT_EQ(player->multiAxesList[0]->multiAxesStringIndex, 1);
    EXPECT_EQ(player->multiAxesList[0]->axes[0]->axesStringIndex, 0);
    EXPECT_EQ(player->multiAxesList[0]->axesCount, 1);
    EXPECT_TRUE(place(action(0, 0)) == "2/1/1" && place(action(1, 0)) == "3/0/2" && place(action(0, 1)) == "0/0/0");
    EXPECT_FALSE(all->getBelow<touchButtonListener>(true)->object().isActiveInScene());
}

TEST_F(inputTools, theLastOfANameIsMeantAndAKeyIsCalledByItsOwn) {
    const auto other = build(
            R"({ "name": "other", "playerInputManager": { "input": ".", "multiAxesList": [ { "axesName": "moves", "axes": [ { "Name": "jump" } ] } ] },
        "inputManager": { "loadOption": "loadEditorConfig", "multiAxesList": [ { "axesName": "moves", "axes": [ { "Name": "jump", "key": "J", "keyButton": "Space" } ] },
            { "axesName": "moves", "axes": [ { "Name": "jump" }, { "Name": "jump" } ] } ] } })");
    frames(1);
    EXPECT_EQ(other->get<inputManager>()->getButtonKey("jump"), "J");
    const auto& bound = *other->get<playerInputManager>()->multiAxesList[0];
    EXPECT_TRUE(bound.multiAxesStringIndex == 1 && bound.axes[0]->axesStringIndex == 1);
}

TEST_F(inputTools, aRemovedPanelOrButtonTakesItsActionsAlong) {
    table->updateTouchButtonListString();
    EXPECT_EQ(table->touchButtonListString, (std::vector<std::string>{"None", "left", "right", "top"}));
    EXPECT_EQ(table->touchButtonsStringInfoList[2]->touchButtonListString, (std::vector<std::string>{"shootButton", "jumpButton"}));
    table->removeTouchButton(1, 0);
    EXPECT_TRUE(place(action(0, 0)) == "2/0/1" && told("JUMP action updated with touch button index 0"))
            << "the list of all keeps it for now";
    table->removeTouchPanel(0);
    EXPECT_TRUE(place(action(0, 0)) == "1/0/1" && place(action(1, 0)) == "2/0/2" && told("USE action updated with touch panel index 2"));
    table->removeTouchPanel(0);
    EXPECT_TRUE(action(0, 0).touchButtonPanelIndex == 0 && told("The touch panel and button assigned to the action jump has been removed"));
    table->removeTouchPanel(7);
    expectLog("WARNING: Touch Panel called TOP hasn't been found");
    table->touchButtonsInfoList.clear();
    table->updateTouchButtonList();
    EXPECT_EQ(action(1, 0).touchButtonPanelIndex, 0);
}

TEST_F(inputTools, aCharacterFollowsTheTableByName) {
    table->multiAxesList.insert(table->multiAxesList.begin(), std::make_shared<inputManager::multiAxes>());
    player->updateMultiAxesList();
    EXPECT_TRUE(player->multiAxesList[0]->multiAxesStringIndex == 2 && told("HANDS updated with index 2"));
    player->updateMultiAxesList();
    EXPECT_TRUE(told("HANDS keeps the same index 2"));
    table->addNewAxe(2);
    player->setAllAxesList(0);
    ASSERT_EQ(player->multiAxesList[0]->axesCount, 2);
    EXPECT_EQ(player->multiAxesList[0]->axes[1]->Name, "New Action");
    table->removeAxesElement(2, 0);
    EXPECT_TRUE(told("IMPORTANT: Axes elements in the group of actions called hands has changed."));
    expectLog("WARNING: Action called USE hasn't been found");
    player->updateAxesList(0);
    EXPECT_TRUE(player->multiAxesList[0]->axes[0]->axesStringIndex == -1 && player->multiAxesList[0]->axes[1]->axesStringIndex == 0);
    expectLog("WARNING: Action no properly configured");
    player->setAxesActionName(0, 0);
    table->removeAxesList(2);
    expectLog("WARNING: Multi axes called HANDS hasn't been found");
    player->updateMultiAxesList();
    EXPECT_EQ(player->multiAxesList[0]->multiAxesStringIndex, -1);
    player->addNewAxes();
    player->addNewAction(1);
    EXPECT_EQ(player->multiAxesList[1]->multiAxesStringList, (std::vector<std::string>{"", "moves"}));
    expectAnyLog();  // the character asks for what is gone
}

TEST_F(inputTools, theListingCanBeFiltered) {
    const auto listing = [&] {
        std::string text;
        for (const auto& block : table->currentInputActionList) text += block;
        return text;
    };
    table->showCurrentInputActionList(false, false);
    EXPECT_EQ(listing(),
            "TOTAL INPUT LIST AMOUNT: 2\n\n\nMOVES\n     -jump  ------>  SPACE  ------>  A \n     -run  ------>  R  ------>  NONE \n\n\n"
            "HANDS\n     -use  ------>  E  ------>  X \n\n\n\n\nTOTAL ACTIONS AMOUNT: 3\n\n");
    table->joystickButtonToFilter = inputManager::joystickButtons::X;
    table->showCurrentInputActionListByJoystickFilter();
    EXPECT_EQ(listing(),
            "TOTAL INPUT LIST AMOUNT: 2\n\n\nHANDS\n     -use\n\n\n\n\n TOTAL ACTIONS FOUND: 1\n\n\n\nTOTAL ACTIONS AMOUNT: 3\n\n");
    table->actionKeyToFilter = keyCode::Z;
    table->showCurrentInputActionListByKeyFilter();
    EXPECT_EQ(listing(), "TOTAL INPUT LIST AMOUNT: 2\n\n\n\n\n NO ACTIONS FOUND\n\n\n\nTOTAL ACTIONS AMOUNT: 3\n\n");
}
