#include "camera/playerCamera.h"
#include "core/gameManager.h"
#include "platform/input/scriptedInput.h"
#include "platform/time/clock.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"

class playersMenus : public testScene {
protected:
    scriptedInput hands;
    ref<menuPause> first, second;
    void SetUp() override {
        testScene::SetUp();
        const std::string player = R"(, "children": [
            { "name": "rig", "playerCamera": { "cameraList": [ "eye" ], "mainCameraTransform": "eye" }, "children": [ { "name": "eye", "camera": {} } ] },
            { "name": "body", "playerInputManager": {}, "playerController": { "playerCameraSceneObject": "../rig" },
              "playerComponentsManager": { "mainPlayerController": ".", "mainPlayerInputManager": ".", "mainPauseManager": "../menus", "mainPlayerCamera": "../rig" } },
            { "name": "menus", "canvas": {}, "menuPause": { "mainCanvas": ".", "playerControllerManager": "../body", "playerInput": "../body", "playerCameraManager": "../rig", "pauseMenu": "sheet" },
              "children": [ { "name": "sheet" } ] } ] })";
        build(R"([ { "name": "game", "gameManager": { "charactersManager": "../players" } },
            { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true }, "children": [ { "name": "one")" + player + R"(, { "name": "two")" + player + " ] } ]");
        frames(2);
        first = world().find("players/Player 1/menus")->get<menuPause>(), second = world().find("players/Player 2/menus")->get<menuPause>();
    }
    void TearDown() override {
        gameTime().scale = 1;
        setCursorMode(cursorMode::free);
        setCursorVisible(true);
        testScene::TearDown();
    }
    static bool captured() { return currentCursorMode() == cursorMode::locked && !cursorIsVisible(); }
};

TEST_F(playersMenus, aPauseStopsEverybodyAndOnlyWhoPausedGoesOn) {
    EXPECT_TRUE(captured());
    first->inputPauseGame();
    EXPECT_TRUE(first->isMenuPaused() && second->isMenuPaused() && second->isGamePaused() && gameTime().scale == 0);
    EXPECT_TRUE(cursorIsVisible() && currentCursorMode() == cursorMode::free && first->pauseMenu->isActive() && !first->playerCameraManager->cameraCanBeUsed);
    second->inputPauseGame();
    EXPECT_TRUE(second->isMenuPaused());
    first->inputPauseGame();
    EXPECT_TRUE(!first->isMenuPaused() && !second->isMenuPaused() && !second->isGamePaused() && gameTime().scale == 1);
    EXPECT_TRUE(captured() && !first->pauseMenu->isActive() && first->playerCameraManager->cameraCanBeUsed);
    second->inputPauseGame();
    EXPECT_TRUE(first->isMenuPaused());
}

TEST_F(playersMenus, theInnerOfTwoMenusLeavesCursorAndViewToTheOuterOne) {
    first->enableOrDisablePlayerMenu(true, true);
    first->enableOrDisablePlayerMenu(true, true);
    first->enableOrDisablePlayerMenu(false, true);
    EXPECT_TRUE(cursorIsVisible() && !first->playerCameraManager->cameraCanBeUsed);
    first->enableOrDisablePlayerMenu(false, true);
    EXPECT_TRUE(!cursorIsVisible() && first->playerCameraManager->cameraCanBeUsed);
}

TEST_F(playersMenus, aClickInTheGameCapturesTheCursorAgain) {
    first->enableOrDisablePlayerMenu(true, true);
    hands.tap(keyCode::Mouse0);
    frames(20);
    EXPECT_FALSE(captured());                  // the click was the menu's
    first->enableOrDisablePlayerMenu(false, true);
    EXPECT_FALSE(captured());                  // it was open for a while
    hands.tap(keyCode::Mouse0);
    frames(2);
    EXPECT_TRUE(captured());
}
