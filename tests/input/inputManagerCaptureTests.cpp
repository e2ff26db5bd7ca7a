#include "core/gameManager.h"
#include "input/editButtonInput.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/storage/files.h"
#include "platform/storage/nrbf.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiText.h"
#include "tests/support/killedGame.h"
#include "tests/support/testScene.h"

/// The game's own actions and menu, as a player meets them.
class rebinding : public testScene {
protected:
    scriptedInput hands;
    ref<inputManager> table;

    rebinding() {
        setScreenSize(1280, 720);
        deleteFile(path());
        start();
    }

    static std::string path() { return persistentFolder() + "/Input/Input File 3-01.txt"; }

    /// As if the game had been started again. `changes` are laid over the table.
    void start(const std::string& changes = "{}") {
        world().clear();
        table = build(R"([ { "name": "actions", "template": "input/actions", "inputManager": )" + changes
                + R"( }, { "name": "game", "gameManager": {} } ])")
                        ->get<inputManager>();
        frames(2);
    }

    std::string lastForThePlayer() const {
        std::string name;
        for (const auto& group : table->multiAxesList)
            if (group->multiAxesEditPanelActive) name = group->axesName;
        return name;
    }

    ref<editButtonInput> button(const std::string& action) {
        for (const auto& panel : table->multiAxesEditButtonInputList)
            for (const auto& b : panel->buttonsList)
                if (b->actionNameText->text() == action) return b;
        throw std::runtime_error("no button for " + action);
    }

    std::string shown(const std::string& action) { return button(action)->actionKeyText->text(); }

    void click(const ref<sceneObject>& what, float aside = 0) {
        hands.placeMouse({what->transform.position().x + aside, what->transform.position().y});
        hands.tap(keyCode::Mouse0);
        frames(4);
    }

    void tap(keyCode key) {
        hands.tap(key);
        frames(3);
    }

    void closeMenu() { click(world().find("actions/screen/menu/done")); }

    std::string keyOf(const std::string& action) { return table->getButtonKey(action); }

    std::string said() const { return table->editInputMessage->text(); }

    bool hasLogged(const std::string& text) {
        return std::any_of(logged().begin(), logged().end(), [&](const logLine& l) { return l.text.find(text) != std::string::npos; });
    }
};

TEST_F(rebinding, aKeyIsChosenInTheMenuAndStays) {
    tap(keyCode::F1);
    EXPECT_EQ(shown("Jump"), "Space");
    click(&button("Jump")->object());
    EXPECT_EQ(shown("Jump"), "...");
    tap(keyCode::W);  // walks, whatever the table says
    EXPECT_TRUE(said() == "W is for walking" && table->isEditingInput());
    tap(keyCode::F6);
    EXPECT_EQ(shown("Jump"), "F6");
    EXPECT_EQ(keyOf("Jump"), "Space") << "not before the menu closes";
    click(&button("Run")->object());  // a second one, given up
    table->cancelEditingInput();
    EXPECT_EQ(shown("Run"), "LeftShift");
    closeMenu();
    EXPECT_TRUE(keyOf("Jump") == "F6" && !table->editInputMenu->isActive() && hasLogged("Input Saved in Input File 3-01.txt"));
    start();
    EXPECT_EQ(keyOf("Jump") + keyOf("Run"), "F6LeftShift");
    tap(keyCode::F1);
    EXPECT_EQ(shown("Jump"), "F6");
}

TEST_F(rebinding, keysAloneChangeAKey) {
    tap(keyCode::F1);
    tap(keyCode::DownArrow);
    EXPECT_EQ(selectedElement(), &button("Jump")->object());
    tap(keyCode::DownArrow);
    tap(keyCode::Return);
    EXPECT_EQ(shown("Jump") + shown("Crouch"), "Space...");
    tap(keyCode::F6);
    EXPECT_EQ(shown("Crouch"), "F6");
}

TEST_F(rebinding, aClosedMenuWaitsForNoKey) {
    tap(keyCode::F1);
    click(&button("Jump")->object());
    tap(keyCode::F1);  // taken, so it closes the menu
    tap(keyCode::F6);
    EXPECT_TRUE(!table->isEditingInput() && shown("Jump") == "Space" && keyOf("Jump") == "Space");
}

TEST_F(rebinding, aClickInTheMenuIsNoKeyAndOneBesideItIs) {
    tap(keyCode::F1);
    click(&button("Jump")->object());
    click(&button("Jump")->object());  // whoever wonders why nothing happens
    EXPECT_EQ(shown("Jump"), "...");
    hands.placeMouse({20, 20});
    tap(keyCode::Mouse0);
    EXPECT_EQ(shown("Jump") + shown("Fire"), "Mouse0Space");
}

TEST_F(rebinding, hastyHandsClickOnBeforeTheKeyIsUp) {
    tap(keyCode::F1);
    click(&button("Jump")->object());
    hands.press(keyCode::F6);
    frames(3);
    click(&button("Run")->object());
    EXPECT_EQ(shown("Jump") + shown("Run"), "F6...");
    hands.press(keyCode::F7);
    frames(3);
    closeMenu();
    EXPECT_EQ(keyOf("Jump") + keyOf("Run"), "F6F7");
    tap(keyCode::F1);
    click(&button("Jump")->object());
    hands.press(keyCode::F8);
    frames(3);
    tap(keyCode::Escape);
    EXPECT_TRUE(keyOf("Jump") == "F8" && !table->editInputMenu->isActive());
}

TEST_F(rebinding, aKeyThatIsTakenChangesPlacesAndWhatSharesItComesAlong) {
    tap(keyCode::F1);
    click(&button("Jump")->object());
    tap(keyCode::E);
    EXPECT_EQ(shown("Jump") + " " + shown("Use") + ", " + said(), "E Space, Use now on Space");
    closeMenu();
    EXPECT_EQ(keyOf("Grab Object"), "Space") << "hidden, it shared the key";
    tap(keyCode::F1);
    click(world().find("actions/screen/menu/defaults"));
    EXPECT_EQ(shown("Jump") + shown("Use"), "SpaceE");
    closeMenu();
    start();
    EXPECT_EQ(keyOf("Jump") + keyOf("Use") + keyOf("Grab Object"), "SpaceEE");
}

TEST_F(rebinding, takenKeysCanBeRefused) {
    start(R"({ "checkInputKeyDuplicatedOnRebindAction": true })");
    tap(keyCode::F1);
    click(&button("Jump")->object());
    tap(keyCode::C);  // crouches already
    EXPECT_TRUE(hasLogged("Key C already assigned on the action Crouch") && table->isEditingInput() && said() == "C is for Crouch");
}

TEST_F(rebinding, aClickElsewhereIsNoChoice) {
    tap(keyCode::F1);
    click(&button("Jump")->object());
    click(&button("Run")->object());  // whoever has changed their mind …
    EXPECT_EQ(shown("Jump") + shown("Run"), "Space...");
    click(world().find("actions/screen/menu/head/next"), -9);  // … turns the page …
    EXPECT_EQ(shown("Run") + table->currentInputPanelListText->text(), "LeftShiftCamera");
    click(&button("Lean Left")->object());
    EXPECT_FALSE(table->newKeyAssigned);
    closeMenu();  // … or closes the menu
    EXPECT_EQ(keyOf("Jump") + keyOf("Run") + keyOf("Lean Left"), "SpaceLeftShiftZ");
}

TEST_F(rebinding, aKeyThatWasJustGivenAwayIsTakenAndTheOldOneFree) {
    start(R"({ "checkInputKeyDuplicatedOnRebindAction": true })");
    tap(keyCode::F1);
    click(&button("Jump")->object());
    tap(keyCode::F7);
    click(&button("Run")->object());
    tap(keyCode::F7);
    EXPECT_EQ(shown("Run"), "...");
    tap(keyCode::Space);
    EXPECT_EQ(shown("Run"), "Space");
}

TEST_F(rebinding, aGamepadButtonIsChosenToo) {
    table->allowKeyboardAndGamepad = false;
    hands.connectGamepad();
    frames(60);
    world().find("actions")->send("activateDevice");
    EXPECT_EQ(shown("Jump"), "A");
    const auto choose = [&](auto&& press) {
        table->startEditingInput(&button("Jump")->object());
        frames(2);
        tap(keyCode::F5);  // no button of a gamepad
        EXPECT_EQ(shown("Jump"), "...");
        press();
        frames(1);
        hands.setAxis("Right Trigger 1", 0);
        hands.setAxis("DPad Y1", 0);
        frames(2);
        return shown("Jump");
    };
    EXPECT_EQ(choose([&] { hands.setAxis("DPad Y1", -1); }), "TopDPadY");
    EXPECT_EQ(choose([&] { hands.tap(keyCode::Joystick1Button3); }), "Y");
    EXPECT_EQ(choose([&] { hands.setAxis("Right Trigger 1", 0.5f); }), "RightTrigger");
    hands.disconnectGamepad();  // what was chosen is not lost, and keys are shown again
    frames(60);
    EXPECT_EQ(shown("Jump"), "Space");
    start();
    EXPECT_TRUE(table->multiAxesList[0]->axes[0]->joystickButton == inputManager::joystickButtons::RightTrigger
            && keyOf("Jump") == "Space");
}

TEST_F(rebinding, whoHasOnlyTheKeysSeesKeysThoughAnotherPlaysByGamepad) {
    table->allowKeyboardAndGamepad = false;
    table->object().get<playerInputManager>()->useOnlyKeyboard = true;
    hands.connectGamepad();
    frames(60);
    tap(keyCode::F1);
    EXPECT_EQ(shown("Jump"), "Space");
    click(&button("Jump")->object());
    tap(keyCode::Joystick1Button3);  // the other one plays on
    EXPECT_EQ(shown("Jump"), "...");
    tap(keyCode::F6);
    closeMenu();
    EXPECT_EQ(table->getButtonKey("Jump", true), "F6");
}

TEST_F(rebinding, aFileOfAnotherTableGivesItsKeysOnly) {
    table->changeKeyValue("F6", 0, 0);
    table->changeGamepadKeyValue("Y", 0, 2);
    table->multiAxesList[0]->axes[0]->actionEnabled = false;
    table->saveButtonsInputToSaveFile();
    expectLog("there is no input action Menus/Controls");
    start(R"({ "multiAxesList": [ { "axesName": "Movement", "axes": [ { "Name": "Swim", "key": "S" }, { "Name": "Run", "key": "R" }, { "Name": "Jump", "key": "Space" } ] } ] })");
    const auto& actions = table->multiAxesList[0]->axes;
    EXPECT_TRUE(actions.size() == 3 && keyOf("Swim") == "S" && keyOf("Run") == "R" && keyOf("Jump") == "F6");
    EXPECT_TRUE(actions[2]->actionEnabled && actions[1]->joystickButton == inputManager::joystickButtons::Y);
}

TEST_F(rebinding, whatNobodyChoseFollowsTheScene) {
    const std::string other = R"({ "multiAxesList": { "Movement": { "axes": { "Jump": { "key": "J" }, "Run": { "key": "R" } } } } })";
    start(other);
    EXPECT_TRUE(keyOf("Jump") == "J" && keyOf("Run") == "R");
    table->changeKeyValue("F6", 0, 0);
    table->saveButtonsInputToSaveFile();
    start();
    EXPECT_TRUE(keyOf("Jump") == "F6" && keyOf("Run") == "LeftShift");
    deleteFile(path() + ".scene");
    start();
    EXPECT_EQ(keyOf("Run"), "R") << "where nothing tells what was chosen, all of it was";
}

TEST_F(rebinding, aKeyForWhatOnlyOneSceneHasOutlivesAChoiceInAnother) {
    const std::string kites =
            R"({ "multiAxesList": { "+": [ { "axesName": "Kites", "axes": [ { "Name": "Let Up", "key": "O" }, { "Name": "Haul In", "key": "P" } ] } ] } })";
    start(kites);
    table->changeKeyValue("F7", static_cast<int>(table->multiAxesList.size()) - 1, 0);
    table->saveButtonsInputToSaveFile();
    start();
    table->changeKeyValue("F6", 0, 0);
    table->saveButtonsInputToSaveFile();
    start();
    EXPECT_EQ(keyOf("Jump"), "F6");
    start(kites);
    EXPECT_EQ(keyOf("Jump") + keyOf("Let Up") + keyOf("Haul In"), "F6F7P");
}

TEST_F(rebinding, aDamagedFileIsSetAside) {
    const std::string whole = readFile(path()).value();
    const auto with = [&](auto&& change) {
        std::string_view data = whole;
        std::string fault;
        auto groups = fromNrbf<std::vector<shared<inputManager::multiAxes>>>(data, fault).value();
        change(*groups[0]->axes[0]);
        return toNrbf(groups);
    };
    const std::string cases[] = {"", "something else", whole.substr(0, whole.size() / 2),
            with([](auto& a) { a.key = static_cast<keyCode>(100000); }),
            with([](auto& a) { a.joystickButton = static_cast<inputManager::joystickButtons>(16); }),
            with([](auto& a) { a.touchButtonPanelIndex = -5; })};
    for (const std::string& damaged : cases) {
        writeFileSafely(path(), damaged);
        expectLog("is damaged");
        start();
        EXPECT_EQ(keyOf("Jump"), "Space");
        EXPECT_EQ(readFile(path()), whole) << "a sound one takes its place";
    }
    EXPECT_EQ(filesIn(persistentFolder() + "/Input").size(), 2 + std::size(cases));
}

/// The process dies at some moment of its writing, again and again.
TEST_F(rebinding, aKilledWriteLeavesTheOldKeysOrTheNew) {
    for (int round = 0; round < 10; ++round) {
        killWhileItGoesOn(round + 1, [&, j = false]() mutable {
            table->changeKeyValue((j = !j) ? "F6" : "K", 0, 0);
            table->saveButtonsInputToSaveFile();
        });
        start();
        EXPECT_TRUE(keyOf("Jump") == "F6" || keyOf("Jump") == "K") << keyOf("Jump");
    }
}

TEST_F(rebinding, onAPhoneTheSceneDecides) {
    table->changeKeyValue("F6", 0, 0);
    table->saveButtonsInputToSaveFile();
    hands.setTouchPlatform(true);
    start();
    EXPECT_TRUE(keyOf("Jump") == "Space" && table->isUsingTouchControls() && table->mainGameManager->useTouchControls);
    hands.setTouchPlatform(false);
    start();
    EXPECT_EQ(keyOf("Jump"), "Space") << "the file was written anew";
}

TEST_F(rebinding, theDefaultsComeBack) {
    table->saveCurrentInputAsDefault();
    table->changeKeyValue("F6", 0, 0);
    table->setCurrentInputToDefault();
    EXPECT_TRUE(keyOf("Jump") == "Space" && shown("Jump") == "Space");
    table->loadButtonsInputFromInspector("nothing.txt");
    EXPECT_TRUE(hasLogged("File located in nothing.txt doesn't exist, make sure the file is created previously to load it in the editor"));
}

TEST_F(rebinding, theMenuOffersTheSameAfterARestart) {
    const auto last = [&] {
        table->openInputMenu();
        table->setPreviousInputPanel();
        return table->currentInputPanelListText->text();
    };
    EXPECT_EQ(last(), lastForThePlayer());
    start();
    EXPECT_EQ(last(), lastForThePlayer());
}

TEST_F(rebinding, noPageIsEmpty) {
    table->createRebindInputMenuWithCurrentAxes = false;
    table->rebindInputMenuPanelsAmount = static_cast<int>(table->multiAxesList.size()) + 1;  // more than there are groups
    table->rebindInputMenuActionsPerPanelAmount = 8;
    table->instantiateRebindMenusAndActionsPanels(false);
    table->getCurrentAxesListFromInspector();
    table->openInputMenu();
    table->setPreviousInputPanel();
    EXPECT_EQ(table->currentInputPanelListText->text(), lastForThePlayer());
}

TEST_F(rebinding, panelsOutsideTheMenuAreSkipped) {
    table->openInputMenu();
    const auto title = [&] { return table->currentInputPanelListText->text(); };
    EXPECT_EQ(title(), "Movement");
    table->setPreviousInputPanel();
    EXPECT_EQ(title(), lastForThePlayer());
    table->setNextInputPanel();
    EXPECT_EQ(title(), "Movement");

    table->createRebindInputMenuWithCurrentAxes = false;  // fewer panels and buttons than there are actions
    table->rebindInputMenuPanelsAmount = 2;
    table->rebindInputMenuActionsPerPanelAmount = 1;
    table->instantiateRebindMenusAndActionsPanels(false);
    table->getCurrentAxesListFromInspector();
    EXPECT_TRUE(table->multiAxesEditButtonInputList.size() == 2 && shown("Change View") == "V");
    table->openInputMenu();
    table->setPreviousInputPanel();
    EXPECT_EQ(title(), "Camera");
}

TEST_F(rebinding, aDirectionThatWasHeldBeforeIsNoChoice) {
    table->allowKeyboardAndGamepad = false;
    hands.connectGamepad();
    frames(60);
    world().find("actions")->send("activateDevice");
    hands.setAxis("DPad Y1", 1);  // down to the action, and the thumb still lies there
    frames(5);
    table->startEditingInput(&button("Jump")->object());
    frames(5);
    EXPECT_EQ(shown("Jump"), "...");
    for (const float y : {0.f, -1.f}) hands.setAxis("DPad Y1", y), frames(3);
    EXPECT_EQ(shown("Jump"), "TopDPadY");
}

TEST_F(rebinding, actionsOfOneNameKeepTheirOwnKeys) {
    const auto startWith = [&](const std::string& more) {
        expectLog("there is no input action Menus/Controls");
        start(R"({ "multiAxesList": [ { "axesName": "Wheel", "axes": [ { "Name": "Turn", "key": "Q" }, { "Name": "Turn", "key": "E" })"
                + more + " ] } ] }");
    };
    startWith("");
    table->changeKeyValue("F6", 0, 0);
    table->changeKeyValue("F7", 0, 1);
    table->saveButtonsInputToSaveFile();
    startWith(R"(, { "Name": "Brake", "key": "B" })");  // the table has changed since
    const auto& actions = table->multiAxesList[0]->axes;
    EXPECT_TRUE(actions[0]->key == keyCode::F6 && actions[1]->key == keyCode::F7 && actions[2]->key == keyCode::B);
}
