#include "abilities/effects/timeBullet.h"
#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "input/playerInputManager.h"
#include "inventory/pickups/playerPickupIconManager.h"
#include "platform/audio/soundListener.h"
#include "platform/input/scriptedInput.h"
#include "platform/time/clock.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiGroup.h"
#include "platform/ui/uiImage.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "tests/ui/menuOwner.h"
#include "ui/menuPause.h"
#include "ui/targets/playerHealthBarManagementSystem.h"
#include "world/map/playerScreenObjectivesSystem.h"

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
            { "name": "menus", "canvas": {}, "menuPause": { "menuPauseEnabled": true, "mainCanvas": ".", "playerControllerManager": "../body", "playerInput": "../body", "playerCameraManager": "../rig", "pauseMenu": "sheet" },
              "children": [ { "name": "sheet" } ] } ] })";
        build(R"([ { "name": "game", "gameManager": { "charactersManager": "../players" } },
            { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true }, "children": [ { "name": "one")"
                + player + R"(, { "name": "two")" + player + " ] } ]");
        frames(2);
        first = world().find("players/Player 1/menus")->get<menuPause>(), second = world().find("players/Player 2/menus")->get<menuPause>();
    }

    void TearDown() override {
        gameTime().scale = 1;
        setCursorMode(cursorMode::free);
        setCursorVisible(true);
        testScene::TearDown();
    }

    static bool canPlay(const ref<menuPause>& who) {
        return who->playerControllerManager->canMove && who->playerCameraManager->cameraCanBeUsed;
    }

    /// Its owner opens it when it is closed, and closes it when it is open.
    void addMenu(const ref<menuPause>& who, const std::string& name) {
        const auto owner = build(R"({ "name": "owner of )" + name + R"(", "menuOwner": {} })")->get<menuOwner>();
        owner->menus = who;
        owner->name = name;
        const auto menu = std::make_shared<menuPause::ingameMenuInfo>();
        menu->Name = name;
        menu->closeMenuEvent.bind(owner, "toggle");
        who->ingameMenuInfoList.push_back(menu);
        const auto entry = std::make_shared<menuPause::playerMenuInfo>();
        entry->Name = name;
        entry->currentMenuEvent.bind(owner, "toggle");
        who->playerMenuInfoList.push_back(entry);
    }

    static std::string open(const ref<menuPause>& who) {
        std::string all;
        for (const auto& menu : who->ingameMenuInfoList)
            if (menu->menuOpened) all += menu->Name;
        return all;
    }

    /// It follows once a frame.
    bool captured() { return frames(1), currentCursorMode() == cursorMode::locked && !cursorIsVisible(); }

    bool shown() { return frames(1), currentCursorMode() == cursorMode::free && cursorIsVisible(); }
};

TEST_F(playersMenus, aPauseStopsEverybodyAndOnlyWhoPausedGoesOn) {
    EXPECT_TRUE(captured());
    first->inputPauseGame();
    EXPECT_TRUE(first->isMenuPaused() && second->isMenuPaused() && second->isGamePaused() && gameTime().scale == 0);
    EXPECT_TRUE(shown() && first->pauseMenu->isActive() && !first->playerCameraManager->cameraCanBeUsed);
    second->inputPauseGame();
    EXPECT_TRUE(second->isMenuPaused());
    first->inputPauseGame();
    EXPECT_TRUE(!first->isMenuPaused() && !second->isMenuPaused() && !second->isGamePaused() && gameTime().scale == 1);
    EXPECT_TRUE(captured() && !first->pauseMenu->isActive() && first->playerCameraManager->cameraCanBeUsed);
    second->inputPauseGame();
    EXPECT_TRUE(first->isMenuPaused());
}

TEST_F(playersMenus, whoJoinsInAPauseLeavesTheSoundsOff) {
    first->inputPauseGame();
    build(R"({ "name": "guest", "menuPause": {} })");
    frames(2);
    EXPECT_TRUE(allSoundsPaused());
    first->inputPauseGame();
    EXPECT_FALSE(allSoundsPaused());
}

TEST_F(playersMenus, theInnerOfTwoMenusLeavesCursorAndViewToTheOuterOne) {
    first->enableOrDisablePlayerMenu(true, true);
    first->enableOrDisablePlayerMenu(true, true);
    first->enableOrDisablePlayerMenu(false, true);
    EXPECT_TRUE(shown() && !first->playerCameraManager->cameraCanBeUsed);
    first->enableOrDisablePlayerMenu(false, true);
    EXPECT_TRUE(captured() && first->playerCameraManager->cameraCanBeUsed);
}

TEST_F(playersMenus, oneThatATalkOpensGivesTheViewBackAfterIt) {
    playerCamera& view = *first->playerCameraManager;
    view.setLookHeldState(true);
    for (const bool opens : {true, false}) first->enableOrDisablePlayerMenu(opens, true);
    EXPECT_FALSE(view.cameraCanBeUsed) << "they still talk";
    view.setLookHeldState(false);
    EXPECT_TRUE(view.cameraCanBeUsed);
}

TEST_F(playersMenus, aClickInTheGameCapturesTheCursorAgain) {
    first->enableOrDisablePlayerMenu(true, true);
    hands.tap(keyCode::Mouse0);
    frames(20);
    EXPECT_FALSE(captured());  // the click was the menu's
    first->enableOrDisablePlayerMenu(false, true);
    EXPECT_FALSE(captured());  // it was open for a while
    hands.tap(keyCode::Mouse0);
    frames(2);
    EXPECT_TRUE(captured());
}

TEST_F(playersMenus, aMovementCapturesOnlyTheUnseenCursor) {
    first->enableOrDisablePlayerMenu(true, true);
    const auto move = [&] { hands.moveMouse({5, 0}), frames(20); };
    move();
    EXPECT_TRUE(shown());
    first->enableOrDisablePlayerMenu(false, true);
    EXPECT_FALSE(captured());
    move();
    EXPECT_TRUE(captured());
    first->enableOrDisablePlayerMenu(true, true);
    EXPECT_TRUE(shown());
    hands.placeMouse({0, 300});  // where nobody hears of a mouse that moves on
    frames(20);
    first->enableOrDisablePlayerMenu(false, true);
    frames(2);
    EXPECT_TRUE(captured());
}

TEST_F(playersMenus, aMenuThatGivesWayToAnotherLeavesThePointerWhereItIs) {
    first->openOrCloseIngameMenu("Map", true, {}, false, true);
    frames(20), hands.placeMouse({300, 20}), frames(2);
    first->openOrCloseIngameMenu("Map", false, {}, false, true);
    first->openOrCloseIngameMenu("Bag", true, {}, false, true);
    frames(2);
    EXPECT_EQ(mousePosition(), (vector2{300, 20}));
}

TEST_F(playersMenus, inWhateverOrderTheyCloseNobodyWalksInAMenuOrIsStuckAfterTheLast) {
    const auto body = first->playerControllerManager;
    const std::vector<std::pair<std::function<void()>, std::function<void()>>> holders{
            {[&] { first->openOrCloseIngameMenu("Map", true, {}, false, true); },
                    [&] { first->openOrCloseIngameMenu("Map", false, {}, false, true); }},
            {[&] { first->openOrCloseIngameMenu("Bag", true, {}, false, true); },
                    [&] { first->openOrCloseIngameMenu("Bag", false, {}, false, true); }},
            {[&] { first->death(); }, [&] { first->getUp(); }},
            {[&] { body->hold(playerController::held::movement, first->playerInput); },
                    [&] { body->letGo(playerController::held::movement, first->playerInput); }}};
    std::vector<int> order{0, 1, 2, 3};
    do {
        for (const auto& [begin, end] : holders) begin();
        for (const int i : order) {
            EXPECT_FALSE(canPlay(first));
            holders[i].second();
            holders[i].second();  // twice does no harm
        }
        EXPECT_TRUE(canPlay(first) && captured() && !first->playerMenuActive && !first->usingSubMenu);
    } while (std::next_permutation(order.begin(), order.end()));
}

TEST_F(playersMenus, thePauseClosesOpenMenusFirstAndOnlyThatIfTheDataSaysSo) {
    addMenu(first, "Map");
    first->playerMenuInfoList[0]->currentMenuEvent();
    EXPECT_TRUE(open(first) == "Map" && first->playerMenuActive && !canPlay(first));
    first->closeOnlySubMenuIfOpenOnEscape = true;
    first->inputPauseGame();
    EXPECT_TRUE(open(first).empty() && !first->gamePaused && canPlay(first));
    first->playerMenuInfoList[0]->currentMenuEvent();
    second->inputPauseGame();  // somebody else's pause goes through
    EXPECT_TRUE(open(first).empty() && first->gamePaused);
    second->inputPauseGame();
    first->closeOnlySubMenuIfOpenOnEscape = false;
    first->playerMenuInfoList[0]->currentMenuEvent();
    first->inputPauseGame();
    EXPECT_TRUE(open(first).empty() && first->gamePaused && gameTime().scale == 0);
}

TEST_F(playersMenus, whoIsDeadWhenOthersPauseHasTheCursorAndLaterAPauseOfItsOwn) {
    second->death();
    first->inputPauseGame();
    first->inputPauseGame();
    EXPECT_TRUE(shown() && canPlay(first) && !second->playerCameraManager->cameraCanBeUsed);
    second->inputPauseGame();
    EXPECT_FALSE(second->gamePaused);
    second->getUp();
    EXPECT_TRUE(captured() && canPlay(second));
    second->inputPauseGame();
    EXPECT_TRUE(second->gamePaused && first->gamePaused);
}

TEST_F(playersMenus, whoIsSwitchedOffInItsPauseOrMenuHoldsNobodyUp) {
    addMenu(first, "Map");
    first->inputPauseGame();
    first->object().setActive(false);
    EXPECT_TRUE(!second->gamePaused && gameTime().scale == 1 && captured() && canPlay(first) && canPlay(second));
    first->object().setActive(true);
    first->inputPauseGame();
    second->object().setActive(false);  // it only takes leave of the other one's
    EXPECT_TRUE(first->gamePaused && first->isGamePaused() && gameTime().scale == 0);
    EXPECT_GT(first->mainCanvas->drawOrder, second->mainCanvas->drawOrder) << "a pause lies over a talk";
    second->object().setActive(true);
    first->inputPauseGame();
    EXPECT_EQ(first->mainCanvas->drawOrder, second->mainCanvas->drawOrder);
    first->playerMenuInfoList[0]->currentMenuEvent();
    first->object().setActive(false);
    EXPECT_TRUE(open(first).empty() && canPlay(first) && captured());
}

TEST_F(playersMenus, oneThatGoesTakesTheBlurBehindItAlong) {
    second->blurUIPanel = build(R"({ "name": "blur" })");
    second->blurUIPanelParent = &second->object().transform;
    second->changeBlurUIPanelValue(true, second->pauseMenu ? &second->pauseMenu->transform : nullptr, true);
    const ref<sceneObject> blur = second->blurUIPanel;
    EXPECT_TRUE(blur->transform.isSameOrBelow(&second->object().transform));
    world().destroy(world().find("players/Player 2"));
    frames(2);
    EXPECT_FALSE(blur);
}

TEST_F(playersMenus, whoDiesInAPauseDoesNotHoldTheGameUpForGood) {
    for (const auto& who : {first, second}) {
        first->inputPauseGame();
        who->death();
        first->inputPauseGame();
        EXPECT_TRUE(!first->gamePaused && !second->gamePaused && gameTime().scale == 1);
        who->getUp();
    }
}

TEST_F(playersMenus, aPauseScreenOutlastsAPauseAndGoesWithItsPlayer) {
    first->blackBottomImage =
            build(R"({ "name": "sheet", "canvas": {}, "children": [ { "name": "black", "uiImage": {} } ] })")->getBelow<uiImage>();
    const auto black = [&] { return first->blackBottomImage->object().isActive(); };
    const auto page = std::make_shared<menuPause::submenuInfo>();
    page->Name = "Options";
    first->submeneInfoList.push_back(page);
    first->openPauseMenuByName("Options");
    first->setPauseScreenWithoutPausingGameState(true);
    second->inputPauseGame();
    second->inputPauseGame();
    EXPECT_TRUE(page->menuOpened && black() && !first->playerCameraManager->cameraCanBeUsed);
    first->object().setActive(false);
    first->object().setActive(true);
    EXPECT_TRUE(!black() && !first->mouseButtonPressPaused && canPlay(first));
}

TEST_F(playersMenus, aDeadCharacterThatTheGameLeadsLeavesTheCursorToThePlayer) {
    second->death();
    second->playerControllerManager->isDead = true;
    world().first<playerCharactersManager>()->setAsCurrentCharacterToControlByName("Player 1");
    first->openOrCloseIngameMenu("Map", true, {}, false, true);
    frames(20);
    first->openOrCloseIngameMenu("Map", false, {}, false, true);
    EXPECT_FALSE(captured());
    hands.tap(keyCode::Mouse0);
    frames(2);
    EXPECT_TRUE(captured());
}

TEST_F(playersMenus, fromAPageOfThePauseMenuItsKeyLeadsBackToTheFirst) {
    for (const char* name : {"Pause Menu", "Options"}) {
        const auto page = std::make_shared<menuPause::submenuInfo>();
        page->Name = name;
        page->isSubMenu = page->Name == "Options";
        page->menuSceneObject = build(R"({ "name": "page", "active": false })");
        first->submeneInfoList.push_back(page);
    }
    const auto shown = [&] {
        return std::pair(first->submeneInfoList[0]->menuSceneObject->isActive(), first->submeneInfoList[1]->menuSceneObject->isActive());
    };
    first->inputPauseGame();
    EXPECT_EQ(shown(), std::pair(true, false));
    first->openPauseMenuByName("Options");
    EXPECT_EQ(shown(), std::pair(false, true));
    first->inputPauseGame();
    EXPECT_TRUE(shown() == std::pair(true, false) && first->gamePaused);
    first->inputPauseGame();
    EXPECT_TRUE(shown() == std::pair(false, false) && !first->gamePaused);
    second->inputPauseGame();
    first->openPauseMenuByName("Options");
    second->inputPauseGame();  // goes on while the other one reads
    EXPECT_TRUE(shown() == std::pair(false, false) && !first->subMenuActive);
}

TEST_F(playersMenus, thePlayerLeafsThroughThoseThatCanBeUsed) {
    for (const char* name : {"Map", "Bag", "Log"}) addMenu(first, name);
    first->setDisabledMenuCanBeUsedState("Bag");
    first->inputOpenNextPlayerOpenMenu();
    EXPECT_EQ(open(first), "");  // only from an open one
    const std::vector<std::pair<void (menuPause::*)(), std::string>> steps{{&menuPause::inputOpenOrClosePlayerMenu, "Map"},
            {&menuPause::inputOpenNextPlayerOpenMenu, "Log"}, {&menuPause::inputOpenNextPlayerOpenMenu, "Map"},
            {&menuPause::inputOpenPreviousPlayerOpenMenu, "Log"}, {&menuPause::inputOpenOrClosePlayerMenu, ""}};
    for (const auto& [step, expected] : steps) {
        ((*first).*step)();
        EXPECT_EQ(open(first), expected);
    }
    first->openPlayerOpenMenuByName("Map");
    EXPECT_EQ(open(first), "Map");
    first->openPlayerOpenMenuByName("Log");
    EXPECT_EQ(open(first), "Log");
    first->openPlayerOpenMenuByName("Log");
    EXPECT_TRUE(open(first).empty() && canPlay(first));
}

TEST_F(playersMenus, whatTheSceneHasPausedStaysSoBehindAMenuAndAfterIt) {
    const auto over = build(
            R"({ "name": "over", "playerHealthBarManagementSystem": { "healtSlidersParent": "bars" }, "playerScreenObjectivesSystem": { "objectiveIconParent": "marks" },
        "playerPickupIconManager": { "pickupObjectIconParent": "icons" }, "children": [ { "name": "bars" }, { "name": "marks" }, { "name": "icons" } ] })");
    first->mainPlayerHealthBarManager = over->get<playerHealthBarManagementSystem>();
    first->playerScreenObjectivesManager = over->get<playerScreenObjectivesSystem>();
    first->mainPlayerPickupIconManager = over->get<playerPickupIconManager>();
    const auto areShown = [&] {
        int count = 0;
        for (const char* name : {"over/bars", "over/marks", "over/icons"}) count += world().find(name)->isActive();
        return count;
    };
    const auto pauseThem = [&](bool state) {
        first->pauseOrResumeShowHealthSliders(state);
        first->pauseOrResumeShowObjectives(state);
        first->pauseOrResumeShowIcons(state);
    };
    const auto openMenu = [&](bool state) { first->openOrCloseIngameMenu("Map", state, {}, false, true); };
    EXPECT_EQ(areShown(), 3);
    pauseThem(true);
    openMenu(true);
    openMenu(false);
    EXPECT_EQ(areShown(), 0);
    openMenu(true);
    pauseThem(false);
    EXPECT_EQ(areShown(), 0) << "behind a menu";
    openMenu(false);
    EXPECT_EQ(areShown(), 3);
}

TEST_F(playersMenus, aMenuMaySlowTheGameAndAPauseInBetweenLeavesThatAlone) {
    addMenu(first, "Map");
    first->ingameMenuInfoList[0]->setCustomTimeScale = true;
    first->ingameMenuInfoList[0]->customTimeScale = 0.3f;
    first->setIngameMenuOpenedState("Map", true, true);
    EXPECT_TRUE(gameTime().scale == 0.3f && std::fabs(gameTime().fixedStep - 0.006f) < 1e-6f && !second->isRegularTimeScaleActive());
    first->ingameMenuInfoList[0]->closeMenuEvent.clear();
    second->inputPauseGame();
    EXPECT_EQ(gameTime().scale, 0);
    second->inputPauseGame();
    EXPECT_EQ(gameTime().scale, 0.3f);
    first->setIngameMenuOpenedState("Map", false, true);
    EXPECT_TRUE(gameTime().scale == 1 && gameTime().fixedStep == 0.02f && second->isRegularTimeScaleActive());
}

TEST_F(playersMenus, slowMotionComesBackAfterAPause) {
    const auto slow =
            build(R"({ "name": "time", "timeBullet": { "timeBulletEnabled": true, "timeBulletTimeSpeed": 0.2 } })")->get<timeBullet>();
    slow->activateTime();
    EXPECT_EQ(gameTime().scale, 0.2f);
    first->inputPauseGame();
    frames(3);
    EXPECT_TRUE(gameTime().scale == 0 && !slow->timeBulletActivated);
    slow->activateTime();  // not in a pause
    first->inputPauseGame();
    frames(3);
    EXPECT_TRUE(gameTime().scale == 0.2f && slow->timeBulletActivated);
    first->inputPauseGame();
    slow->setBulletTimeState(false, 1);  // whoever wanted it has had enough
    first->inputPauseGame();
    frames(3);
    EXPECT_TRUE(gameTime().scale == 1 && !slow->timeBulletActivated);
}

TEST_F(playersMenus, theSceneClearsUpInItsTimeAndAPanelFades) {
    first->blackBottomImage =
            build(R"({ "name": "sheet", "canvas": {}, "children": [ { "name": "black", "uiImage": {} } ] })")->getBelow<uiImage>();
    addMenu(first, "Map");
    const auto map = first->ingameMenuInfoList[0];
    map->menuPanelSceneObject = build(R"({ "name": "sheet", "canvas": {}, "children": [ { "name": "panel", "uiGroup": {} } ] })")
                                        ->transform.children()[0]
                                        ->object()
                                        .parent();
    map->menuCanvasGroup = map->menuPanelSceneObject->getBelow<uiGroup>();
    map->useMenuCanvasGroup = first->useCanvasGroup = true;
    first->fadeOnPanelSpeed = first->fadeOffPanelSpeed = 2;
    for (const float rate : {30.f, 60.f, 144.f}) {
        playAt(rate);
        first->activateFadePanelBackgroundIn();
        first->setIngameMenuOpenedState("Map", true, false);
        first->setTimeScale(0.1f);  // menus go on at their own speed
        seconds(0.25f);
        EXPECT_NEAR(map->menuCanvasGroup->alpha(), 0.5f, 0.08f);
        seconds(0.75f);
        EXPECT_NEAR(first->blackBottomImage->color().a, 0.5f, 0.05f);
        first->setIngameMenuOpenedState("Map", false, false);
        seconds(0.4f);
        EXPECT_TRUE(map->menuPanelSceneObject->isActive());
        seconds(0.7f);
        EXPECT_FALSE(first->blackBottomImage->object().isActive() || map->menuPanelSceneObject->isActive());
        first->setTimeScale(1);
    }
    first->activateFadePanelBackgroundOut();
    seconds(4);
    for (const bool state : {true, false}) first->setPauseScreenWithoutPausingGameState(state);
    EXPECT_TRUE(first->blackBottomImage->object().isActive() && first->blackBottomImage->color().a >= 1)
            << "black until it clears up again";
}
