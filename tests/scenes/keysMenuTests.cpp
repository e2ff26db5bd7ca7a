#include "core/remoteEventSystem.h"
#include "input/editButtonInput.h"
#include "input/inputManager.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"

using keysMenu = testScene;

TEST_F(keysMenu, aStickMovesThePointerThroughIt) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    hands.tap(keyCode::F1);
    seconds(1.5f);  // the mouse has rested
    ASSERT_TRUE(world().find("actions/screen/menu")->isActiveInScene());
    const vector2 before = mousePosition();
    hands.setAxis("Vertical Y1", 1);
    seconds(0.2f);
    EXPECT_GT(mousePosition().y, before.y + 20);
}

TEST_F(keysMenu, escapeClosesItAndOnlyTheNextOnePauses) {
    scriptedInput hands;
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto isOpen = [](const char* menu) { return world().find(menu)->isActiveInScene(); };
    const auto escape = [&] { hands.press(keyCode::Escape), frames(3), hands.release(keyCode::Escape), frames(3); };
    hands.tap(keyCode::F1);
    frames(3);
    EXPECT_TRUE(isOpen("actions/screen/menu"));
    escape();
    EXPECT_FALSE(isOpen("actions/screen/menu") || isOpen("players/Player 1/menus/pause/menu"));
    escape();
    EXPECT_TRUE(isOpen("players/Player 1/menus/pause/menu"));
    escape();
    EXPECT_FALSE(isOpen("players/Player 1/menus/pause/menu"));
}

TEST_F(keysMenu, hasTheMouseInEveryScene) {
    scriptedInput hands;
    build(R"([ { "template": "input/actions" }, { "template": "character" } ])");
    frames(5);
    hands.tap(keyCode::F1), frames(3);
    EXPECT_TRUE(cursorIsVisible());
    hands.press(keyCode::Escape), frames(3), hands.release(keyCode::Escape), frames(3);
    EXPECT_FALSE(cursorIsVisible());
}

TEST_F(keysMenu, hasTheMouseForWhomeverHePlays) {
    scriptedInput hands;
    build(R"([ { "template": "input/actions" }, { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true, "setCurrentCharacterToControlAndAIAtStart": true, "currentCharacterToControlName": "Player 2" },
        "children": [ { "name": "one", "template": "character" }, { "name": "two", "template": "character", "localPosition": [3, 0, 0] } ] } ])");
    seconds(0.5f);
    hands.tap(keyCode::F1), frames(3);
    EXPECT_TRUE(cursorIsVisible());
}

TEST_F(keysMenu, isReachedFromThePauseToo) {
    for (const char* where : {"playground", "island", "arena", "valley"}) {
        SCOPED_TRACE(where);
        scriptedInput hands;
        loadScene(findOrListScene(where));
        seconds(0.5f);
        hands.tap(keyCode::Escape), frames(3);
        const auto entry = world().find("players/Player 1/menus/pause/menu/entries/controls");
        ASSERT_TRUE(entry->isActiveInScene());
        entry->get<uiButton>()->click(), frames(3);
        EXPECT_TRUE(world().find("actions/screen/menu")->isActiveInScene());
        hands.tap(keyCode::Escape), frames(3);
        EXPECT_TRUE(entry->isActiveInScene()) << "and leads back to it";
        hands.tap(keyCode::Escape), frames(3);
        EXPECT_EQ(gameTime().scale, 1);
        hands.tap(keyCode::F1), frames(3), hands.tap(keyCode::F1), frames(3);
        EXPECT_EQ(gameTime().scale, 1) << "who came from the game is there again";
    }
}

TEST_F(keysMenu, hasNoEmptyPage) {
    scriptedInput hands;
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    hands.tap(keyCode::F1), frames(3);
    const auto list = world().first<inputManager>();
    for (std::size_t page = 0; page < list->multiAxesList.size(); ++page, list->setNextInputPanel()) {
        const auto& actions = list->multiAxesEditButtonInputList[list->currentInputPanelListIndex]->buttonsList;
        EXPECT_TRUE(std::any_of(actions.begin(), actions.end(), [](const auto& a) { return a->object().isActiveInScene(); })) << page;
    }
}

/// Alt and Tab threw a hook: who came back from another window stood in the
/// camp. Return is for menus: pressed once too often, it put a visor on.
TEST_F(keysMenu, leavesToTheDesktopWhatSwitchesWindows) {
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    for (const auto& group : world().first<inputManager>()->multiAxesList)
        for (const auto& action : group->axes)
            for (const keyCode k : {keyCode::LeftAlt, keyCode::RightAlt, keyCode::LeftWindows, keyCode::RightWindows, keyCode::Return})
                EXPECT_NE(action->key, k) << action->Name;
}

TEST_F(keysMenu, allStandsStillWhileItIsOpen) {
    for (const char* where : {"playground", "island", "arena", "valley"}) {
        SCOPED_TRACE(where);
        scriptedInput hands;
        loadScene(findOrListScene(where));
        seconds(0.5f);
        const auto hero = world().find("players/Player 1/body");
        const vector3 before = hero->transform.position();
        hands.tap(keyCode::F1);
        frames(3);
        hands.press(keyCode::W);
        seconds(1);
        EXPECT_LT(distance(hero->transform.position(), before), 0.1f);
        hands.release(keyCode::W);
        hands.tap(keyCode::F1);
        frames(3);
    }
}

TEST_F(keysMenu, saysNothingOfChoicesThatAreTakenBack) {
    scriptedInput hands;
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto list = world().first<inputManager>();
    for (const keyCode key : {keyCode::F1, keyCode::DownArrow, keyCode::Return, keyCode::J}) hands.tap(key), frames(5);
    EXPECT_NE(list->editInputMessage->text(), "") << "others had that key";
    world().find("actions/screen/menu/defaults")->get<uiButton>()->click(), frames(3);
    EXPECT_EQ(list->editInputMessage->text(), "");
    hands.tap(keyCode::F1), frames(3);
}

TEST_F(keysMenu, escapeGivesUpAChoiceBeforeItLeaves) {
    scriptedInput hands;
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto menu = world().find("actions/screen/menu");
    for (const keyCode key : {keyCode::F1, keyCode::DownArrow, keyCode::Return, keyCode::Escape}) hands.tap(key), frames(5);
    EXPECT_TRUE(menu->isActiveInScene());
    EXPECT_FALSE(world().first<inputManager>()->isEditingInput());
    EXPECT_EQ(world().first<inputManager>()->editInputMessage->text(), "");
    hands.tap(keyCode::Escape), frames(5);
    EXPECT_FALSE(menu->isActiveInScene());
}

/// A gamepad has brought the pointer to an action.
class keysMenuByGamepad : public testScene {
protected:
    scriptedInput hands;

    void press(keyCode button) { hands.press(button), frames(3), hands.release(button), frames(5); }

    void pointAt(const std::string& action) {
        setScreenSize(1280, 720);
        hands.connectGamepad();
        loadScene(findOrListScene("playground"));
        seconds(0.5f);
        press(keyCode::F1);
        hands.setAxis("Horizontal X1", 1), frames(3), hands.setAxis("Horizontal X1", 0), frames(3);
        const vector3 place = entry(action)->transform.position();
        hands.placeMouse({place.x, place.y});
        seconds(1.5f);
    }

    static ref<sceneObject> entry(const std::string& path) {
        return world().find("actions/screen/menu/list/view/content/Movement/" + path);
    }
};

TEST_F(keysMenuByGamepad, beginsAtTheFirstAction) {
    setScreenSize(1280, 720);
    hands.connectGamepad();
    loadScene(findOrListScene("arena"));
    seconds(0.5f);
    press(keyCode::Joystick1Button7);
    world().find("players/Player 1/menus/pause/menu/entries/controls")->get<uiButton>()->click();
    seconds(0.5f);
    press(keyCode::Joystick1Button0);
    EXPECT_EQ(entry("Jump/key")->get<uiText>()->text(), "...");
}

TEST_F(keysMenuByGamepad, theButtonThatClicksCanBeChosen) {
    pointAt("Run");
    EXPECT_EQ(entry("Run/words")->get<uiText>()->text(), "Left stick pressed");
    press(keyCode::Joystick1Button0);
    EXPECT_EQ(entry("Run/key")->get<uiText>()->text(), "...");
    press(keyCode::Joystick1Button0);
    EXPECT_EQ(entry("Run/key")->get<uiText>()->text(), "A");
}

TEST_F(keysMenuByGamepad, theButtonThatClosesItIsNoChoice) {
    for (const keyCode closes : {keyCode::Joystick1Button7, keyCode::Joystick1Button1}) {
        pointAt("Jump");
        press(keyCode::Joystick1Button0);
        press(closes);  // gives up the choice
        EXPECT_TRUE(world().find("actions/screen/menu")->isActiveInScene());
        EXPECT_EQ(world().first<inputManager>()->editInputMessage->text(), "What closes this menu can't be chosen");
        press(closes);
        EXPECT_FALSE(world().find("actions/screen/menu")->isActiveInScene());
        EXPECT_EQ(world().first<inputManager>()->getButtonKey("Jump"), "A");
    }
}

TEST_F(keysMenu, opensOverNoOtherMenuAndStopsTheGame) {
    scriptedInput hands;
    loadScene(findOrListScene("arena"));
    seconds(0.5f);
    const auto body = world().find("players/Player 1/body");
    const auto opens = [&] {
        hands.tap(keyCode::F1), frames(3);
        const bool is = world().find("actions/screen/menu")->isActiveInScene();
        const auto menus = world().find("players/Player 1/menus")->get<menuPause>();
        EXPECT_EQ(gameTime().scale == 0, is || menus->gamePaused || menus->isIngameMenuOpened("Inventory Manager"));
        if (is) hands.tap(keyCode::F1), frames(3);
        EXPECT_FALSE(world().find("actions/screen/menu")->isActiveInScene());
        return is;
    };
    EXPECT_TRUE(opens());
    for (const keyCode menu : {keyCode::I, keyCode::Escape}) {
        hands.tap(menu), frames(10);
        EXPECT_FALSE(opens());
        hands.tap(menu), frames(10);
        EXPECT_TRUE(opens());
    }
    body->get<remoteEventSystem>()->callRemoteEvent("The End");
    frames(3);
    EXPECT_FALSE(opens());
}

TEST_F(keysMenu, itsKeysDoNothingElse) {
    scriptedInput hands;
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto body = world().find("players/Player 1/body");
    hands.tap(keyCode::F1);
    frames(3);
    hands.tap(keyCode::F);  // would lift the player off the ground
    seconds(0.5f);
    EXPECT_NEAR(body->transform.position().y, 0, 0.05);
    hands.tap(keyCode::I);
    frames(5);
    EXPECT_FALSE(world().find("players/Player 1/menus")->get<menuPause>()->isIngameMenuOpened("Inventory Manager"));
}
