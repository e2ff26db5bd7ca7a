#include "abilities/stats/playerExperienceSystem.h"
#include "camera/cameraCaptureSystem.h"
#include "camera/photoModeSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "input/playerInputManager.h"
#include "input/touch/mouseCursorController.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "inventory/trade/currencySystem.h"
#include "inventory/trade/inventoryBankSystem.h"
#include "inventory/trade/inventoryBankUISystem.h"
#include "inventory/trade/vendorUISystem.h"
#include "platform/audio/soundListener.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "save/saveGameSystem.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"
#include "world/dialog/dialogSystem.h"
#include "world/map/mapSystem.h"

/// In the playground, with one kind of hand at a time.
class playedMenus : public testScene {
protected:
    scriptedInput hands;

    static ref<sceneObject> player(const std::string& part) { return world().find("players/Player 1/" + part); }

    void pressWith(const std::string& what, const ref<sceneObject>& button) {
        const vector3 at = button->transform.position();
        if (what == "mouse") hands.placeMouse({at.x, at.y}), hands.tap(keyCode::Mouse0);
        if (what == "finger") hands.placeFinger({at.x, at.y}, 0), frames(3), hands.liftFinger(0);
        if (what == "keys") hands.tap(keyCode::Return);         // it is chosen already
        if (what == "gamepad") hands.tap(gamepadButton(1, 0));  // its pointer begins there
        frames(5);
    }

    void pauseByGamepad() {
        setScreenSize(1280, 720);
        hands.connectGamepad();
        loadScene(findOrListScene("playground"));
        seconds(1.5f);
        player("menus")->get<menuPause>()->inputPauseGame();
    }
};

TEST_F(playedMenus, workWithWhateverIsAtHand) {
    for (const std::string what : {"mouse", "keys", "finger", "gamepad"}) {
        SCOPED_TRACE(what);
        setScreenSize(1280, 720);
        hands.setTouchPlatform(what == "finger");
        if (what == "gamepad") hands.connectGamepad();
        loadScene(findOrListScene("playground"));
        seconds(1.5f);
        const auto menus = player("menus")->get<menuPause>();
        hands.placeMouse({640, 360});
        menus->inputPauseGame();
        frames(100);  // the mouse has rested
        EXPECT_TRUE(menus->gamePaused);
        pressWith(what, player("menus/pause/menu/entries/resume"));
        EXPECT_FALSE(menus->gamePaused);
    }
}

TEST_F(playedMenus, areLeftByNoBlowInASmallSceneEither) {
    setScreenSize(1280, 720);
    build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "template": "input/actions" }, { "name": "player", "template": "character", "localPosition": [0, 0.05, 0] } ])");
    seconds(1);
    const auto body = world().find("player/body");
    const vector3 stood = body->transform.position();
    hands.tap(keyCode::Escape), seconds(1);
    pressWith("mouse", world().find("player/menus/pause/menu/entries/resume")), seconds(0.4f);
    EXPECT_FALSE(world().find("player/menus")->get<menuPause>()->gamePaused);
    EXPECT_LT(distance(body->transform.position(), stood), 0.05f);
}

/// The first of the slots is that of the last checkpoint, if there is one.
TEST_F(playedMenus, saveAndLoadByKeysAlone) {
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto tap = [&](std::initializer_list<keyCode> keys) {
        for (const keyCode key : keys) hands.tap(key), frames(5);
    };
    const auto select = [&](const char* what) {
        for (int i = 0; i < 12 && !(selectedElement() == player(what)); ++i) tap({keyCode::DownArrow});
        EXPECT_EQ(selectedElement(), player(what));
    };
    tap({keyCode::Escape}), select("menus/pause/menu/entries/saves");
    tap({keyCode::Return}), tap({keyCode::Return}), select("menus/pause/saves/save");
    tap({keyCode::Return});
    EXPECT_EQ(world().first<gameManager>()->savedDates.size(), 1u);
}

TEST_F(playedMenus, beginAtTheFirstSavedGameForAGamepad) {
    pauseByGamepad();
    frames(5);
    player("menus")->get<menuPause>()->openPauseMenuByName("Saved Games");
    frames(5);
    const auto first = player("menus/pause/saves/list/view/content")->getBelow<uiButton>();
    hands.tap(gamepadButton(1, 0)), frames(5);
    EXPECT_EQ(player("")->get<saveGameSystem>()->currentButton, first);
}

/// It is smaller than the page whose lower buttons lead to it.
TEST_F(playedMenus, proposeAQuestionsFirstAnswerToAGamepad) {
    pauseByGamepad();
    frames(5);
    for (int i = 0; i < 12; ++i) hands.setAxis("DPad Y1", 1), frames(3), hands.setAxis("DPad Y1", 0), frames(3);
    hands.tap(gamepadButton(1, 0)), frames(30);
    EXPECT_TRUE(player("menus/pause/quitGame")->isActive());
    hands.tap(gamepadButton(1, 0)), frames(5);
    EXPECT_TRUE(player("menus/pause/menu")->isActive());
}

TEST_F(playedMenus, holdTheGameAndItsKeysWhileThePocketsAreOpen) {
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto tap = [&](keyCode key) { hands.tap(key), frames(10); };
    tap(keyCode::I);
    EXPECT_EQ(gameTime().scale, 0);
    for (const keyCode key : {keyCode::F, keyCode::LeftControl}) tap(key);  // flies, rolls
    tap(keyCode::Escape);
    EXPECT_TRUE(gameTime().scale == 1 && !player("pockets/panel")->isActive());
    const vector3 before = player("body")->transform.position();
    seconds(0.7f);
    EXPECT_LT(distance(before, player("body")->transform.position()), 0.05f);
}

/// Guards would strike him behind the wares, or while he reads.
TEST_F(playedMenus, holdTheGameOfWhoPlaysAlone) {
    for (const char* scene : {"playground", "arena", "valley", "island"}) {
        SCOPED_TRACE(scene);
        loadScene(findOrListScene(scene));
        frames(5);
        const auto shop = player("shop")->get<vendorUISystem>();
        const auto skill = player("body")->get<playerExperienceSystem>();
        for (const bool open : {true, false}) {
            shop->openOrCloseVendorMenu(open);
            EXPECT_EQ(gameTime().scale, open ? 0 : 1) << "trading";
        }
        for (const bool open : {true, false}) {
            skill->openOrCloseExperienceMenu(open);
            EXPECT_EQ(gameTime().scale, open ? 0 : 1) << "learning";
        }
    }
}

TEST_F(playedMenus, rememberWhereOneHasBeen) {
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto tap = [&](keyCode key, int times = 1) {
        while (times--) hands.tap(key), frames(10);
    };
    tap(keyCode::P), tap(keyCode::E), seconds(0.5f), tap(keyCode::E), seconds(0.5f), tap(keyCode::P);
    tap(keyCode::Escape), tap(keyCode::DownArrow, 4);
    const auto photographs = player("menus/pause/menu/entries/photographs");
    ASSERT_EQ(selectedElement(), photographs);
    tap(keyCode::Return);
    EXPECT_TRUE(player("body")->transform.find("..")->object().getBelow<cameraCaptureSystem>(true)->canExpand)
            << "the photograph that is lit up is chosen";
    tap(keyCode::Escape);
    EXPECT_EQ(selectedElement(), photographs);
    tap(keyCode::Escape), seconds(1), tap(keyCode::Escape);
    EXPECT_EQ(selectedElement(), player("menus/pause/menu/entries/resume")) << "a new pause begins anew";
}

TEST_F(playedMenus, letArrowsBeginWithTheFirstThingInThePockets) {
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    hands.tap(keyCode::I), frames(10), hands.tap(keyCode::RightArrow), frames(5);
    ASSERT_TRUE(selectedElement());
    EXPECT_THAT(selectedElement()->path(), testing::HasSubstr("pockets/panel/grid/view/content"));
}

/// A quick hand still moves as it presses, and holds the button for a fifth of a second.
TEST_F(playedMenus, aClickAtTheBankOnlyChoosesAThing) {
    setScreenSize(1280, 720);
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto bank = player("bank")->get<inventoryBankUISystem>();
    bank->setCurrentInventoryBankSystem(world().find("market/bank")), bank->openOrCloseInventoryBankMenu(true), frames(5);
    const vector3 at = bank->playerIconElementList.at(0)->object().transform.position();
    hands.placeMouse({at.x, at.y}), frames(2), hands.press(keyCode::Mouse0), frames(5);
    hands.placeMouse({at.x + 20, at.y}), frames(5), hands.release(keyCode::Mouse0), frames(2);
    EXPECT_TRUE(bank->currentInventoryObject);
    EXPECT_FALSE(bank->settingAmountObjectsToMove) << "it asks how many shall go across";
}

/// The second one moved all, and sold the pistol with the rifle.
TEST_F(playedMenus, takeADoubleClickForOne) {
    setScreenSize(1280, 720);
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto pockets = player("pockets")->get<inventoryManager>();
    const auto has = [&](const char* what) { return pockets->getInventoryObjectAmountByName(what); };
    const auto clickTwice = [&](const char* button, int apart = 8) {
        const auto rect = player(button)->get<uiRect>();
        const vector3 at = player(button)->transform.pointToWorld({(0.5f - rect->pivot().x) * rect->width(),
                (0.5f - rect->pivot().y) * rect->height(), 0});
        for (int i = 0; i < 2; ++i) hands.placeMouse({at.x, at.y}), hands.tap(keyCode::Mouse0), frames(apart);
    };
    pockets->addObjectAmountToInventoryByName("Apple", 3);
    const auto bank = player("bank")->get<inventoryBankUISystem>();
    bank->setCurrentInventoryBankSystem(world().find("market/bank")), bank->openOrCloseInventoryBankMenu(true), frames(5);
    for (std::size_t i = 0; i < pockets->inventoryList.size(); ++i)
        if (pockets->inventoryList[i]->Name == "Apple") bank->playerIconElementList[i]->object().get<uiButton>()->click();
    clickTwice("bank/panel/across");
    EXPECT_TRUE(bank->settingAmountObjectsToMove && has("Apple") == 3) << "it asks how many";
    bank->cancelMoveObjects(), clickTwice("bank/panel/across", 22);
    EXPECT_TRUE(!bank->settingAmountObjectsToMove && has("Apple") == 3) << "a slow second one cancels";
    bank->openOrCloseInventoryBankMenu(false), frames(5);

    const auto shop = player("shop")->get<vendorUISystem>();
    for (const auto& counter : world().all<inventoryBankSystem>())
        if (counter->useAsVendorSystem) shop->setCurrentInventoryBankSystem(&counter->object());
    shop->openOrCloseVendorMenu(true), shop->setSellMode(), frames(5);
    for (const auto& what : std::vector(shop->vendorObjectSlotPanelInfoList))
        if (what->Name == "Rifle") shop->getObjectPressedButton(what->button);
    clickTwice("shop/panel/window/sell");
    EXPECT_EQ(has("Pistol"), 1);
    frames(20), clickTwice("shop/panel/window/sell", 17);
    EXPECT_TRUE(has("Pistol") < 1 && has("Bow") < 1) << "whoever sells on in his own time is heard";
}

/// The ways to fight took no press at first, so that a phone's quick thumbs never got their powers.
TEST_F(playedMenus, hearWhoKnowsHowHeWantsToFight) {
    for (const std::string what : {"finger", "gamepad"}) {
        SCOPED_TRACE(what);
        hands.setTouchPlatform(what == "finger");
        if (what == "gamepad") hands.connectGamepad();
        loadScene(findOrListScene("playground"));
        seconds(0.5f);
        player("pockets")->get<inventoryManager>()->openOrCloseInventory(true), seconds(0.5f);
        selectElement(player("pockets/panel/acts/fighting")), frames(5);
        pressWith(what, player("pockets/panel/acts/fighting"));
        if (what == "gamepad") hands.setAxis("DPad Y1", 1), frames(3), hands.setAxis("DPad Y1", 0), frames(3);
        pressWith(what, player("pockets/panel/ways/powers"));
        EXPECT_EQ(player("body")->get<playerStatesManager>()->currentPlayersModeName, "Powers");
    }
}

/// It began the game anew: "yes" lay where the question was called.
TEST_F(playedMenus, takeASlowSecondTapForNo) {
    for (const bool isPhone : {true, false}) {
        SCOPED_TRACE(isPhone ? "on a phone" : "a click, for two");
        hands.setTouchPlatform(isPhone);
        loadScene(findOrListScene(isPhone ? "playground" : "playgroundForTwo"));
        seconds(0.5f);
        player("menus")->get<menuPause>()->inputPauseGame(), frames(10);
        const vector3 at = player("menus/pause/menu/entries/restart")->transform.position();
        for (int i = 0; i < 2; ++i) {
            if (isPhone) hands.placeFinger({at.x - 70, at.y}), frames(4), hands.liftFinger();
            else hands.placeMouse({at.x, at.y}), hands.tap(keyCode::Mouse0);
            frames(18);
        }
        EXPECT_TRUE(player("menus/pause/menu")->isActive());
    }
}

/// The question took no key at first, so that the next one said no.
TEST_F(playedMenus, hearWhoAnswersAtOnce) {
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    player("menus")->get<menuPause>()->inputPauseGame(), frames(5);
    player("menus/pause/menu/entries/home")->get<uiButton>()->select();
    for (const keyCode key : {keyCode::Return, keyCode::DownArrow, keyCode::Return}) hands.tap(key), frames(10);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("home"));
}

/// The way from a photograph to the buttons crosses all that lie below it.
TEST_F(playedMenus, enlargeThePhotographThatKeysHavePressed) {
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto gallery = player("menus")->get<cameraCaptureSystem>();
    gallery->useScreenResolution = false;
    gallery->captureResolution = {16, 9};
    for (int i = 0; i < 6; ++i) gallery->takeCapture(player("rig")->get<playerCamera>()->mainCamera);
    hands.tap(keyCode::Escape), frames(5);
    const auto large = player("menus/pause/photographs/large");
    for (const int which : {1, 0, 0}) {  // the last time it is lit already
        player("menus")->get<menuPause>()->openPauseMenuByName("Photographs"), frames(5);
        selectElement(gallery->captureList[which]->slotSceneObject), frames(2);
        hands.tap(keyCode::Return), frames(5), hands.tap(keyCode::Return), frames(5);
        EXPECT_TRUE(large->isActiveInScene());
        EXPECT_EQ(gallery->currentCaptureIndex, which);
        hands.tap(keyCode::Escape), frames(5), hands.tap(keyCode::Escape), frames(5);
        EXPECT_TRUE(player("menus/pause/menu")->isActive());
    }
}

TEST_F(playedMenus, leadBackStepByStep) {
    hands.connectGamepad();
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto menus = player("menus")->get<menuPause>();
    const auto map = player("menus")->get<mapSystem>();

    const struct {
        const char *front, *behind;
        std::function<void()> opens;
    } pages[] = {{"menus/pause/photographs/large", "menus/pause/photographs",
                         [&] { menus->inputPauseGame(), menus->openPauseMenuByName("Photographs"); }},
            {"pockets/panel/sure", "pockets/panel", [&] { player("pockets")->get<inventoryManager>()->openOrCloseInventory(true); }},
            {"pockets/panel/ways", "pockets/panel", [&] { player("pockets")->get<inventoryManager>()->openOrCloseInventory(true); }},
            {"growth/panel/sure", "growth/panel", [&] { player("body")->get<playerExperienceSystem>()->openOrCloseExperienceMenu(true); }},
            {"map/content/kinds", "map/content/menu", [&] { map->openOrCloseMap(true); }}};

    for (const keyCode back : {keyCode::Escape, gamepadButton(1, 1)})
        for (const auto& [front, behind, opens] : pages) {
            SCOPED_TRACE(front);
            opens(), player(front)->setActive(true), frames(5);
            const auto press = [&] { hands.press(back), frames(3), hands.release(back), frames(5); };
            press();
            EXPECT_TRUE(!player(front)->isActiveInScene() && player(behind)->isActiveInScene()) << keyName(back);
            for (int i = 0; i < 3 && menus->isAnyMenuOpen(); ++i) press();
            EXPECT_FALSE(menus->isAnyMenuOpen());
        }
}

/// It has no button for photo mode.
TEST_F(playedMenus, aGamepadTakesPhotographsFromTheirList) {
    loadScene(findOrListScene("valley"));
    hands.connectGamepad(), seconds(1.5f);
    hands.tap(keyCode::Joystick1Button7), frames(10);
    player("menus/pause/menu/entries/photographs")->get<uiButton>()->click(), frames(10);
    pressWith("gamepad", player("menus/pause/photographs/keys/take")), frames(10);
    EXPECT_TRUE(player("photos")->get<photoModeSystem>()->photoModeActive);
}

TEST_F(playedMenus, escapeLeavesPhotographyAndPausesOnlyAfterwards) {
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto photos = player("photos")->get<photoModeSystem>();
    const auto menus = player("menus")->get<menuPause>();
    for (const bool open : {true, false}) {
        hands.tap(keyCode::M), seconds(0.5f);
        hands.tap(keyCode::P), frames(10);
        EXPECT_EQ(photos->photoModeActive, !open) << "a map over it would hide that all stands still";
    }
    hands.tap(keyCode::Escape), frames(10);
    EXPECT_FALSE(photos->photoModeActive || menus->gamePaused);
    seconds(1.5f);
    hands.tap(keyCode::Escape), frames(10);
    EXPECT_TRUE(menus->gamePaused);
}

TEST_F(playedMenus, aGamepadThatComesWhileOneIsOpenHasItsPointerThere) {
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    hands.tap(keyCode::I), seconds(0.5f);
    hands.connectGamepad(), seconds(1.2f);
    const float before = cursorPositionYDown().x;
    hands.setAxis("Mouse X1", 1), seconds(0.5f), hands.setAxis("Mouse X1", 0);
    EXPECT_GT(cursorPositionYDown().x, before + 50);
}

TEST_F(playedMenus, whoseGamepadWentGoesOnByOneReturn) {
    hands.connectGamepad();
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto menus = player("menus")->get<menuPause>();
    hands.setAxis("Vertical Y1", 1), seconds(0.5f), hands.setAxis("Vertical Y1", 0);
    hands.disconnectGamepad(), seconds(1);
    EXPECT_TRUE(menus->gamePaused);
    hands.tap(keyCode::Return), seconds(0.5f);
    EXPECT_FALSE(menus->gamePaused);
}

TEST_F(playedMenus, beginInTheMiddleForAGamepadAndAreWalkedByItsDirections) {
    setScreenSize(1280, 720);
    hands.connectGamepad();
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto press = [&](const char* axis, float way) { hands.setAxis(axis, way), frames(3), hands.setAxis(axis, 0), frames(3); };
    press("DPad X1", -1);  // the pockets
    seconds(2);
    press("Horizontal X1", -1);
    EXPECT_LT(cursorPositionYDown().x, 639);
    press("DPad X1", -1);  // no longer
    EXPECT_TRUE(player("pockets/panel")->isActive());
    hands.tap(gamepadButton(1, 7)), frames(3);
    EXPECT_FALSE(player("pockets/panel")->isActive());
    player("menus")->get<menuPause>()->inputPauseGame();
    frames(5);
    EXPECT_EQ(cursorPositionYDown(), (vector2{640, 360}));
    press("DPad Y1", 1);
    hands.tap(gamepadButton(1, 0)), frames(5);
    EXPECT_TRUE(player("menus/pause/options")->isActive());
    const auto volume = player("menus/pause/options/entries/volume/slider")->get<uiSlider>();
    press("DPad X1", -1), press("DPad X1", -1);
    hands.tap(gamepadButton(1, 0)), frames(5);
    EXPECT_NEAR(volume->value, 0.8f, 0.02f) << "pressed once too often";
    for (int i = 0; i < 4; ++i) press("DPad Y1", 1);
    hands.tap(gamepadButton(1, 0)), frames(5);
    EXPECT_TRUE(player("menus/pause/menu")->isActive());

    loadScene(findOrListScene("playground"));
    frames(3);
    EXPECT_TRUE(player("body")->get<playerInputManager>()->lastButtonPressedOnGamepad) << "whoever begins again reads what to press on it";
}

TEST_F(playedMenus, areLeftByTheGamepadsB) {
    hands.connectGamepad();
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto menus = player("menus")->get<menuPause>();
    const auto goBack = [&] { hands.tap(gamepadButton(1, 1)), frames(3); };
    const auto crouches = [&] { return player("body")->get<playerController>()->isCrouching(); };
    menus->inputPauseGame();
    menus->openPauseMenuByName("Options");
    frames(3);
    goBack();
    EXPECT_TRUE(player("menus/pause/menu")->isActiveInScene());
    goBack();
    EXPECT_FALSE(menus->gamePaused || crouches());
    hands.setAxis("DPad X1", -1), frames(3), hands.setAxis("DPad X1", 0), frames(3);
    EXPECT_TRUE(player("pockets/panel")->isActive());
    goBack();
    EXPECT_FALSE(player("pockets/panel")->isActive() || menus->gamePaused || crouches());
    goBack();
    EXPECT_TRUE(!menus->gamePaused && crouches());
}

TEST_F(playedMenus, goBackFromTheSavedGamesToTheirEntry) {
    setScreenSize(1280, 720);
    hands.connectGamepad();
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto press = [&](int button) { hands.tap(gamepadButton(1, button)), frames(5); };
    press(7);
    for (int i = 0; i < 2; ++i) hands.setAxis("DPad Y1", 1), frames(3), hands.setAxis("DPad Y1", 0), frames(3);
    press(0);
    EXPECT_TRUE(player("menus/pause/saves")->isActive());
    press(1);
    EXPECT_EQ(selectedElement(), nullptr) << "or the gamepad's button would press it and what the pointer stands on";
    press(0);
    EXPECT_TRUE(player("menus/pause/saves")->isActive());
}

TEST_F(playedMenus, beginAPauseWhereItIsLeft) {
    setScreenSize(1280, 720);
    hands.connectGamepad();
    loadScene(findOrListScene("valley"));
    seconds(1.5f);
    player("body")->transform.setPosition({1.8f, 0.05f, 12.4f}), seconds(1);
    hands.tap(gamepadButton(1, 2)), seconds(1);  // he talks, and the pointer stands on an answer
    const auto menus = player("menus")->get<menuPause>();
    const auto press = [&](int button) { hands.tap(gamepadButton(1, button)), frames(5); };
    const auto pointedAt = [] {
        const auto there = elementsAt(mousePosition());
        return there.empty() ? nullptr : there.front();
    };
    const auto answer = pointedAt();
    ASSERT_TRUE(answer);
    press(7);
    EXPECT_NE(pointedAt(), answer);
    press(0);
    EXPECT_FALSE(menus->gamePaused);
    frames(5);
    EXPECT_EQ(pointedAt(), answer) << "he answers at once";
    press(7);
    hands.setAxis("DPad Y1", 1), frames(3), hands.setAxis("DPad Y1", 0), frames(3);
    press(0), press(1), press(0);
    EXPECT_TRUE(player("menus/pause/options")->isActive()) << "back from it one is still there";
}

TEST_F(playedMenus, goOnWhereAnotherDeviceLeft) {
    pauseByGamepad();
    frames(5);
    const auto isAt = [](const char* entry) {
        return selectedOrPointedElement() == player(std::string("menus/pause/menu/entries/") + entry);
    };
    hands.tap(keyCode::DownArrow), frames(5);
    EXPECT_TRUE(isAt("options"));
    hands.setAxis("DPad Y1", 1), frames(3), hands.setAxis("DPad Y1", 0), frames(3);
    EXPECT_TRUE(isAt("saves"));
    hands.tap(keyCode::UpArrow), frames(5), hands.tap(keyCode::Return), frames(5);
    EXPECT_TRUE(player("menus/pause/options")->isActive());
    hands.moveMouse({3, 0}), frames(3), hands.tap(keyCode::DownArrow), frames(5);
    EXPECT_TRUE(selectedElement()) << "a moving mouse keeps its pointer";
    hands.tap(gamepadButton(1, 1)), frames(5);
    EXPECT_TRUE(player("menus/pause/menu")->isActive());
}

TEST_F(playedMenus, pauseForWhoPlaysAloneAndLosesTheGamepad) {
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto menus = player("menus")->get<menuPause>();
    for (const bool playsWithIt : {false, true}) {
        hands.connectGamepad(), seconds(1.5f);
        if (playsWithIt) hands.tap(gamepadButton(1, 0)), frames(3);
        else hands.tap(keyCode::Space), frames(3);
        hands.disconnectGamepad(), frames(3);
        EXPECT_EQ(menus->gamePaused, playsWithIt);
    }
    hands.connectGamepad(), seconds(1.5f);
    hands.tap(gamepadButton(1, 7)), frames(3);
    EXPECT_FALSE(menus->gamePaused);
}

/// The character that the game leads paused, too, and nobody could end that.
TEST_F(playedMenus, letGoOnWhoLeadsSeveralAndLosesTheGamepad) {
    build(R"([ { "template": "input/actions" }, { "template": "managers/game" }, { "playerCharactersManager": { "searchPlayersAtStart": true, "setCurrentCharacterToControlAndAIAtStart": true },
        "children": [ { "template": "character" }, { "template": "character" } ] } ])");
    hands.connectGamepad(), seconds(1.5f);
    hands.tap(gamepadButton(1, 0)), frames(3);
    hands.disconnectGamepad(), frames(3);
    EXPECT_EQ(gameTime().scale, 0);
    hands.tap(keyCode::Escape), frames(3);
    EXPECT_EQ(gameTime().scale, 1);
}

TEST_F(playedMenus, areWorkedByAGamepadThatIsSwitchedOnMeanwhile) {
    loadScene(findOrListScene("arena"));
    seconds(1.5f);
    const auto pockets = player("pockets")->get<inventoryManager>();
    hands.tap(keyCode::I), seconds(1);
    ASSERT_TRUE(pockets->inventoryOpened);
    hands.connectGamepad(), seconds(1.5f);
    hands.tap(gamepadButton(1, 1)), frames(5);
    EXPECT_FALSE(pockets->inventoryOpened);
}

TEST_F(playedMenus, leadAGamepadFromAThingToItsUse) {
    setScreenSize(1280, 720);
    hands.connectGamepad();
    loadScene(findOrListScene("arena"));
    seconds(1.5f);
    const auto pockets = player("pockets")->get<inventoryManager>();
    player("body")->get<health>()->takeConstantDamage(50);
    pockets->addObjectAmountToInventoryByName("Apple", 2);
    const auto push = [&](float way) { hands.setAxis("DPad X1", way), frames(3), hands.setAxis("DPad X1", 0), frames(5); };
    push(-1);  // the pockets
    for (const auto& slot : pockets->inventoryList)
        if (slot->Name == "Apple") break;
        else push(1);
    for (int i = 0; i < 3; ++i) hands.tap(gamepadButton(1, 0)), frames(5);  // shown, on to "Use", eaten
    EXPECT_EQ(pockets->getInventoryObjectAmountByName("Apple"), 1);
}

/// The way to "Move" led over the keys of the picture.
TEST_F(playedMenus, leadAGamepadFromAThingAtTheBankAcross) {
    setScreenSize(1280, 720);
    hands.connectGamepad();
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto bank = player("bank")->get<inventoryBankUISystem>();
    bank->setCurrentInventoryBankSystem(world().find("market/bank")), bank->openOrCloseInventoryBankMenu(true), frames(5);
    selectElement(&bank->playerIconElementList.at(1)->object()), frames(5);
    for (int i = 0; i < 2; ++i) hands.tap(gamepadButton(1, 0)), frames(30);
    EXPECT_EQ(player("pockets")->get<inventoryManager>()->getInventoryObjectAmountByName("Pistol"), -1);
}

TEST_F(playedMenus, sellTheWareThatKeysOrAGamepadHaveLit) {
    setScreenSize(1280, 720);
    for (const bool byGamepad : {false, true}) {
        if (byGamepad) hands.connectGamepad();
        loadScene(findOrListScene("playground"));
        seconds(1.5f);
        gameManager::teleport(player("body"), {-51, 0, 11}, {});
        seconds(0.5f);
        const auto push = [&](const char* axis, keyCode key) {
            byGamepad ? hands.setAxis(axis, 1) : hands.press(key);
            frames(3);
            byGamepad ? hands.setAxis(axis, 0) : hands.release(key);
            frames(5);
        };
        hands.tap(byGamepad ? gamepadButton(1, 2) : keyCode::E), seconds(1);
        if (!byGamepad) push("", keyCode::DownArrow);  // nothing is lit before
        push("DPad Y1", keyCode::DownArrow), push("DPad Y1", keyCode::DownArrow);
        push("DPad X1", keyCode::RightArrow);
        EXPECT_EQ(selectedOrPointedElement(), player("shop/panel/window/buy"));
        hands.tap(byGamepad ? gamepadButton(1, 0) : keyCode::Return), frames(5);
        EXPECT_EQ(player("pockets")->get<inventoryManager>()->getInventoryObjectAmountByName("Mushroom"), 1) << byGamepad;
    }
}

TEST_F(playedMenus, leadAGamepadToTheWaysToFightAndBack) {
    hands.connectGamepad();
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    hands.setAxis("DPad X1", -1), frames(3), hands.setAxis("DPad X1", 0), seconds(1);
    const auto isAt = [](const char* button) { return selectedOrPointedElement() == player(button); };
    player("pockets/panel/acts/fighting")->get<uiButton>()->click(), seconds(0.5f);
    EXPECT_TRUE(isAt("pockets/panel/ways/weapons"));
    player("pockets/panel/ways/back")->get<uiButton>()->click(), seconds(0.5f);
    EXPECT_TRUE(isAt("pockets/panel/acts/fighting"));
}

TEST_F(playedMenus, tellFriendsWithoutAKey) {
    setScreenSize(1280, 720);
    loadScene(findOrListScene("playground"));
    seconds(1);
    player("pockets")->get<inventoryManager>()->openOrCloseInventory(true);
    player("pockets/panel/acts/friends")->get<uiButton>()->click();
    frames(2);
    EXPECT_FALSE(player("pockets/panel")->isActive());
    EXPECT_TRUE(player("menus/friends")->isActive());
    player("menus/friends/menu/close")->get<uiButton>()->click();
    EXPECT_FALSE(player("menus/friends")->isActive());
}

TEST_F(playedMenus, theDeadGoOnWalkingWhoeverPausedOrHadAMenuOpenMeanwhile) {
    setScreenSize(1280, 720);
    loadScene(findOrListScene("playground"));
    seconds(1);
    const auto menus = player("menus")->get<menuPause>();
    const auto body = player("body")->get<playerController>();
    player("body")->get<playerStatesManager>()->openOrCloseControlMode(true);
    EXPECT_TRUE(menus->playerMenuActive);
    player("body")->get<health>()->killByButton();
    frames(1);
    EXPECT_FALSE(menus->playerMenuActive);
    seconds(1);
    menus->inputPauseGame();  // until the menu comes, the pause works
    EXPECT_EQ(gameTime().scale, 0);
    seconds(5);
    menus->inputPauseGame();
    EXPECT_FALSE(menus->dead);
    hands.press(keyCode::Mouse0);  // a last stroke
    seconds(8);
    hands.release(keyCode::Mouse0);
    EXPECT_TRUE(menus->dead && player("menus/death")->isActive() && cursorIsVisible());
    EXPECT_EQ(selectedElement(), player("menus/death/entries/goOn"));
    pressWith("mouse", player("menus/death/entries/goOn"));
    seconds(8);
    EXPECT_TRUE(!menus->dead && !player("menus/death")->isActive() && !cursorIsVisible() && !player("body")->get<health>()->dead);
    const vector3 before = player("body")->transform.position();
    hands.press(keyCode::W);
    seconds(1);
    EXPECT_TRUE(distance(player("body")->transform.position(), before) > 1 && body->canMove && menus->playerCameraManager->cameraCanBeUsed);
}

TEST_F(playedMenus, leadHomeOutOfAPause) {
    setScreenSize(1280, 720);
    loadScene(findOrListScene("playground"));
    seconds(1);
    player("menus")->get<menuPause>()->inputPauseGame();
    frames(3);
    pressWith("mouse", player("menus/pause/menu/entries/home"));
    seconds(0.5f);  // it asks first
    pressWith("mouse", player("menus/pause/goHome/entries/yes"));
    seconds(0.5f);
    EXPECT_TRUE(currentSceneIndex() == findOrListScene("home") && gameTime().scale == 1 && !allSoundsPaused() && cursorIsVisible()
            && currentCursorMode() == cursorMode::free);
}

TEST_F(playedMenus, giveTheMouseBackAtHomeToWhoHasDied) {
    setScreenSize(1280, 720);
    loadScene(findOrListScene("playground"));
    seconds(1);
    player("body")->get<health>()->killByButton();
    seconds(6);
    world().copy(player("menus/pause/goHome/entries/no"), player("menus/pause/goHome/entries"));  // a scene may have more answers
    pressWith("mouse", player("menus/death/entries/home"));
    seconds(0.5f);
    EXPECT_TRUE(currentSceneIndex() == findOrListScene("home") && cursorIsVisible());
    pressWith("mouse", world().find("menu/first/entries/options"));
    EXPECT_TRUE(world().find("menu/options")->isActive());
}

TEST_F(playedMenus, moveTheMapWithOneStickAndThePointerWithTheOther) {
    hands.connectGamepad();
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto map = player("menus")->get<mapSystem>();
    map->openOrCloseMap(true);
    seconds(1.5f);
    for (const auto& [stick, movesMap] : {std::pair("Horizontal X1", true), {"Mouse X1", false}}) {
        const float middle = map->mapCamera->transform.position().x, pointer = cursorPositionYDown().x;
        hands.setAxis(stick, 1), seconds(0.4f), hands.setAxis(stick, 0), frames(3);
        EXPECT_EQ(map->mapCamera->transform.position().x > middle + 1, movesMap);
        EXPECT_EQ(cursorPositionYDown().x > pointer + 20, !movesMap);
    }
}

TEST_F(playedMenus, letTheMapRestWhileOneIsAtItsButtons) {
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto map = player("menus")->get<mapSystem>();
    map->openOrCloseMap(true);
    seconds(1.5f);
    const vector3 before = map->mapCamera->transform.position();
    hands.press(keyCode::UpArrow), seconds(0.3f), hands.release(keyCode::UpArrow), frames(3);
    EXPECT_EQ(map->mapCamera->transform.position(), before);
    map->changeMapIndexWindowState();
    frames(3);
    const auto kind = map->glossaryList.front();
    const vector3 on = kind->slider->object().transform.position(), name = kind->textName->object().transform.position();
    hands.placeMouse({on.x - 50, on.y}), hands.press(keyCode::Mouse0), frames(5), hands.release(keyCode::Mouse0), frames(5);
    EXPECT_EQ(kind->slider->value(), 0);  // the list lies in front of the picture
    hands.placeMouse({name.x + 20, name.y}), hands.press(keyCode::Mouse0), frames(3), hands.moveMouse({0, 30}), frames(5),
            hands.release(keyCode::Mouse0), frames(3);
    EXPECT_EQ(map->mapCamera->transform.position(), before);
    hands.press(keyCode::W), seconds(0.3f), hands.release(keyCode::W), frames(3);
    EXPECT_GT(map->mapCamera->transform.position().z, before.z + 1);
}

TEST_F(playedMenus, keepWhatADragOfTheMapBeganOnUnderThePointer) {
    loadScene(findOrListScene("playground"));
    seconds(1.5f);
    const auto map = player("menus")->get<mapSystem>();
    map->openOrCloseMap(true), frames(5);
    const float size = map->currentCameraSize;
    hands.turnWheel(1), seconds(2);
    EXPECT_LT(map->currentCameraSize, size) << "it was still opening";
    const auto under = [&](vector2 pixels) {
        const vector2 place = map->mapRender->localPoint(pixels) / map->mapRender->height() * (2 * map->currentOrthographicSize);
        return vector2{map->mapCamera->transform.position().x, map->mapCamera->transform.position().z} + place;
    };
    for (const int steps : {2, 20}) {
        const vector2 from{500, 300}, to{640, 380}, began = under(from);
        hands.placeMouse(from), hands.press(keyCode::Mouse0), frames(2);
        for (int i = 1; i <= steps; ++i) hands.placeMouse(lerp(from, to, static_cast<float>(i) / static_cast<float>(steps))), frames(1);
        EXPECT_LT(distance(under(to), began), 0.2f);
        hands.release(keyCode::Mouse0), frames(3);
    }
}

TEST_F(playedMenus, showTheSecondPlayerTheMapWithoutAPointer) {
    hands.connectGamepad();
    loadScene(findOrListScene("playgroundForTwo"));
    seconds(1.5f);
    const auto map = world().find("players/Player 2/menus")->get<mapSystem>();
    map->openOrCloseMap(true);
    seconds(1.5f);
    const float from = map->mapCamera->transform.position().z, zoom = map->currentCameraSize;
    const auto push = [&](const char* stick) { hands.setAxis(stick, 1), seconds(0.4f), hands.setAxis(stick, 0), frames(3); };
    push("Vertical Y1");
    EXPECT_GT(map->mapCamera->transform.position().z, from + 1);
    EXPECT_EQ(map->currentCameraSize, zoom);
    map->set2dOr3ddMapView(false);
    seconds(3);
    const float turned = map->mapSystemPivotTransform->localEulerAngles().y;
    push("Mouse X1");
    EXPECT_GT(std::fabs(map->mapSystemPivotTransform->localEulerAngles().y - turned), 10);
}

TEST_F(playedMenus, areNotForTheDead) {
    loadScene(findOrListScene("playground"));
    seconds(1);
    player("body")->get<health>()->killByButton();
    seconds(1);
    for (const keyCode key : {keyCode::M, keyCode::F5}) {  // who could still travel
        hands.tap(key), frames(3);
        EXPECT_FALSE(player("menus")->get<menuPause>()->isIngameMenuOpened("Map System")
                || player("menus")->get<menuPause>()->isIngameMenuOpened("Objective Log System"));
    }
}

/// It waits while the game does, and would lie over the buttons all that time.
TEST_F(playedMenus, coverWhatIsToldForAMoment) {
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto body = player("body");
    const auto growth = body->get<playerExperienceSystem>();
    for (sceneObject* told : {&body->get<pickUpsScreenInfo>()->pickupsInfoParent->object(),
                 body->get<currencySystem>()->totalMoneyAmountPanel.get(), &growth->experienceSliderTransform->object(),
                 &growth->experienceObtainedTextParent->object(), &body->get<dialogSystem>()->simpleDialogText->object()})
        for (const char* menu : {"map", "talk", "pockets"})
            EXPECT_LT(told->getAbove<canvas>()->drawOrder, player(menu)->get<canvas>()->drawOrder) << told->name << " over " << menu;
}

/// One mission often begins as another ends, and brings a new level: each word has a place of its own.
TEST_F(playedMenus, tellOneNewsBelowTheOther) {
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto edge = [](const ref<sceneObject>& panel, float down) { return panel->transform.pointToWorld({0, -down, 0}).y; };
    const std::pair<const char*, const char*> rows[] = {{"hud/timer", "hud/objective"}, {"hud/objective", "news/found"},
            {"hud/objective", "news/complete"}, {"news/complete", "news/accepted"}, {"news/accepted", "news/levelUp"}};
    for (const auto& [above, below] : rows)
        for (const char* its : {above, below}) player(its)->setActive(true);
    frames(2);
    for (const auto& [above, below] : rows)
        EXPECT_LE(edge(player(below), 0), edge(player(above), player(above)->get<uiRect>()->height())) << below;
    EXPECT_LE(edge(player("hud/timer"), 0), 720 - 56) << "a scene's own text of two lines lies there";
    EXPECT_GT(edge(player("news/levelUp"), player("news/levelUp")->get<uiRect>()->height()), 360) << "he aims there";
}
