#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "input/inputActionManager.h"
#include "input/playerInputManager.h"
#include "input/touch/MouseOperations.h"
#include "input/touch/touchButtonListener.h"
#include "platform/input/scriptedInput.h"
#include "tests/support/allocations.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

/// A character with one binding for each press kind of "jump" (Space, gamepad A, the button on the screen), one of "fire"
/// (Mouse0, right trigger) and one of "menu", which also works while the game is paused.
class inputActions : public testScene {
protected:
    using kind = inputManager::buttonType;
    scriptedInput hands;
    ref<gameManager> game =
            build(R"({ "name": "game", "gameManager": {}, "inputManager": { "loadOption": "loadEditorConfig", "multiAxesList": [
        { "axesName": "moves", "axes": [ { "Name": "jump", "key": "Space", "keyButton": "Space", "joystickButton": "A", "touchButtonPanelIndex": 1 },
                                         { "Name": "crouch", "key": "C", "keyButton": "C", "joystickButton": "TopDPadY" } ] },
        { "axesName": "hands", "axes": [ { "Name": "fire", "key": "Mouse0", "keyButton": "Mouse0", "joystickButton": "RightTrigger" },
                                         { "Name": "menu", "key": "M", "keyButton": "M", "joystickButton": "None" } ] } ],
        "touchButtonList": ["jumpButton"], "touchButtonsInfoList": [ { "Name": "right", "touchButtonList": ["jumpButton"] } ] },
        "children": [ { "name": "jumpButton", "touchButtonListener": {} } ] })")
                    ->get<gameManager>();
    ref<inputManager> table = game->object().get<inputManager>();
    ref<playerInputManager> player = build(
            R"({ "name": "player", "witness": {}, "playerController": { "playerID": 1 }, "playerInputManager": { "playerControllerManager": ".", "multiAxesList": [
        { "axesName": "moves", "axes": [
            { "Name": "jump", "buttonPressType": "getKeyDown", "buttonEvent": [ { "call": "hear", "with": "jump" } ] },
            { "Name": "jump", "buttonPressType": "getKey", "buttonEvent": [ { "call": "hear", "with": "hold" } ] },
            { "Name": "jump", "buttonPressType": "getKeyUp", "buttonEvent": [ { "call": "hear", "with": "land" } ] },
            { "Name": "crouch", "buttonPressType": "getKeyDown", "buttonEvent": [ { "call": "hear", "with": "crouch" } ] } ] },
        { "axesName": "hands", "canUseInputOnPlayerPaused": true, "axes": [
            { "Name": "fire", "buttonPressType": "getKeyDown", "buttonEvent": [ { "call": "hear", "with": "fire" } ] },
            { "Name": "fire", "buttonPressType": "getKeyUp", "buttonEvent": [ { "call": "hear", "with": "cease" } ] },
            { "Name": "menu", "buttonPressType": "getKeyDown", "canBeUsedOnPausedGame": true, "buttonEvent": [ { "call": "hear", "with": "menu" } ] } ] } ] } })")
                                             ->get<playerInputManager>();

    inputActions() { heard(); }

    std::string heard(int after = 1) {
        frames(after);
        const std::string words = player->object().get<witness>()->take();
        return words.empty() ? words : words + " ";
    }

    std::string tap(std::initializer_list<keyCode> keys) {
        std::string all;
        for (const keyCode key : keys) {
            hands.tap(key);
            all += heard(3);
        }
        return all;
    }

    void plugIn(int pads = 1) {
        for (int pad = 1; pad <= pads; ++pad) hands.connectGamepad(pad);
        heard(60);
    }
};

TEST_F(inputActions, callWhatIsBoundToThem) {
    hands.press(keyCode::Space);
    EXPECT_EQ(heard(), "jump hold ");
    EXPECT_EQ(heard(2), "hold hold ");
    hands.release(keyCode::Space);
    EXPECT_EQ(heard(), "land ");
    EXPECT_EQ(heard(), "");
    hands.press(keyCode::C);
    hands.press(keyCode::Mouse0);
    EXPECT_EQ(heard(), "crouch fire ");
}

TEST_F(inputActions, canBeSwitchedOffInManyWays) {
    const auto all = [this] { return tap({keyCode::Space, keyCode::Mouse0, keyCode::M}); };
    const std::string everything = "jump hold land fire cease menu ";
    const std::tuple<const char*, std::function<void(bool)>, std::string> cases[] = {
            {"paused input", [&](bool off) { player->pauseOrResumeInput(off); }, ""},
            {"disabled", [&](bool off) { player->setPlayerInputEnabledState(!off); }, ""},
            {"ignored", [&](bool off) { player->setIgnorePlayerActionsInputState(off); }, ""},
            {"not active", [&](bool off) { player->setInputCurrentlyActiveState(!off); }, "menu "},
            {"paused game",
                    [&](bool off) {
                        game->gamePaused = off;
                        frames(1);
                    },
                    "menu "},
            {"paused player", [&](bool off) { player->setAvoidInputActiveState(off); }, "fire cease menu "},
            {"a group", [&](bool off) { player->setPlayerInputMultiAxesState(!off, "hands"); }, "jump hold land "},
            {"a binding", [&](bool off) { player->setPlayerInputActionState(!off, "hands", "fire"); }, "jump hold land menu "},
            {"a group of the table", [&](bool off) { table->multiAxesList[0]->currentlyActive = !off; }, "fire cease menu "},
            {"an action of the table", [&](bool off) { table->multiAxesList[1]->axes[0]->actionEnabled = !off; }, "jump hold land menu "}};
    for (const auto& [what, switchOff, left] : cases) {
        switchOff(true);
        EXPECT_EQ(all(), left) << what;
        switchOff(false);
        EXPECT_EQ(all(), everything) << what;
    }
}

TEST_F(inputActions, comeBackAfterADelay) {
    player->setPlayerInputEnabledStateWithDelay(false);
    player->setPlayerInputEnabledStateWithDelay(true);
    seconds(0.1f);
    player->setPlayerInputEnabledStateWithDelay(false);  // does not stop what is under way
    EXPECT_FALSE(player->inputEnabled);
    seconds(0.3f);
    EXPECT_TRUE(player->inputEnabled);
    player->inputEnabled = false;
    player->setPlayerInputEnabledStateWithDelay(true);
    player->object().setActive(false);  // put away meanwhile
    player->object().setActive(true);
    EXPECT_TRUE(player->inputEnabled);
}

TEST_F(inputActions, rememberWhichGroupsWereActive) {
    player->setCurrentActiveInputList();  // nothing remembered, nothing changed
    EXPECT_TRUE(player->getPlayerInputMultiAxesState("moves"));
    EXPECT_TRUE(player->setPlayerInputMultiAxesStateAndGetPreviousState(false, "moves"));
    EXPECT_FALSE(player->setPlayerInputMultiAxesStateAndGetPreviousState(true, "nothing"));
    player->updateCurrentActiveInputList();
    player->setMultiAxesEnabledState(true);
    player->setCurrentActiveInputList();
    EXPECT_TRUE(!player->getPlayerInputMultiAxesState("moves") && player->getPlayerInputMultiAxesState("hands"));
}

TEST_F(inputActions, comeFromTheDeviceInUse) {
    const keyCode buttonA = keyCode::Joystick1Button0;
    EXPECT_EQ(tap({buttonA}), "");
    EXPECT_EQ(table->getButtonKey("fire"), "Mouse0");
    plugIn();
    EXPECT_EQ(tap({buttonA}), "jump hold land ");
    EXPECT_EQ(tap({keyCode::Space}), "") << "the gamepad alone";
    EXPECT_EQ(table->getButtonKey("fire"), "RightTrigger");
    EXPECT_EQ(table->getButtonKey("menu"), "M") << "no gamepad button";
    table->allowKeyboardAndGamepad = true;
    heard(60);
    EXPECT_EQ(tap({keyCode::Space, buttonA}), "jump hold land jump hold land ");
    EXPECT_TRUE(table->lastButtonPressedOnGamepad && !table->lastKeyPressedOnKeyboard);
    player->useOnlyKeyboard = true;
    EXPECT_EQ(tap({keyCode::Space, buttonA}), "jump hold land ");
    player->useOnlyKeyboard = false;
    player->playerID = 0;  // has no gamepad
    EXPECT_EQ(tap({buttonA}), "");
    hands.disconnectGamepad();
    heard(60);
    EXPECT_TRUE(table->isUsingKeyBoard() && !table->isUsingGamepad());
    expectLog("no input key found for the action called swim");
    EXPECT_EQ(player->getButtonKey("swim"), "");
}

/// What counts of keys, gamepad and fingers, and which of them hints name.
TEST_F(inputActions, areHeardAndNamedByWhatThePlayerHasInHand) {
    struct {
        bool glass, pad, both, besideThumbs, onlyKeys;
        const char* expected;
    } cases[] = {
            {false, false, false, false, false, "keys, named keys"},
            {false, false, true, false, false, "keys, named keys"},
            {false, true, false, false, false, "pad, named pad"},
            {false, true, true, false, false, "keys pad, named pad"},  // the pad was pressed last
            {false, true, false, false, true, "keys, named keys"},     // the other one has it
            {false, true, true, false, true, "keys, named keys"},
            {true, false, false, false, false, "fingers, named keys"},
            {true, true, false, false, false, "fingers, named keys"},
            {true, true, false, true, true, "fingers, named keys"},
    };

    for (const auto& its : cases) {
        SCOPED_TRACE(toText(static_cast<int>(&its - cases)));
        game->useTouchControls = its.glass;
        table->allowKeyboardAndGamepad = its.both;
        table->allowGamepadInTouchDevice = its.besideThumbs;
        player->useOnlyKeyboard = its.onlyKeys;
        its.pad ? hands.connectGamepad() : hands.disconnectGamepad();
        heard(130);
        std::string is;
        if (tap({keyCode::Space}) != "") is += "keys ";
        if (tap({keyCode::Joystick1Button0}) != "") is += "pad ";
        if (player->isUsingTouchControls()) is += "fingers ";
        is.back() = ',';
        const bool namesPad = player->getButtonKey("fire") == "RightTrigger";
        EXPECT_EQ(is + (namesPad ? " named pad" : " named keys"), its.expected);
        EXPECT_EQ(player->showsGamepadButtons(), namesPad);
    }
}

TEST_F(inputActions, ofTriggersAndTheDirectionPadAreButtonsToo) {
    plugIn();
    hands.setAxis("Right Trigger 1", 0.3f);
    hands.setAxis("DPad Y1", -1);
    EXPECT_EQ(heard(), "crouch fire ");
    EXPECT_TRUE(table->checkPlayerInputButtonFromMultiAxesList(0, 1, kind::getKeyDown, 1, false, false))
            << "whoever else is bound to it hears it, too";
    hands.setAxis("Right Trigger 1", 1);
    EXPECT_EQ(heard(5), "") << "told once";
    hands.setAxis("Right Trigger 1", 0);
    hands.setAxis("DPad Y1", 1);  // the other button
    EXPECT_EQ(heard(2), "cease ");
    hands.setAxis("DPad Y1", -1);
    EXPECT_EQ(heard(), "crouch ");
    EXPECT_TRUE(player->isKeyboardButtonPressed("MOVES", "Crouch"));
}

TEST_F(inputActions, ofATriggerEndWhoeverAskedForThem) {
    plugIn();
    table->multiAxesList[0]->axes[0]->joystickButton = inputManager::joystickButtons::RightTrigger;
    player->multiAxesList[0]->axes[0]->actionEnabled = false;  // nobody asks whether it went down
    hands.setAxis("Right Trigger 1", 1);
    EXPECT_EQ(heard(2), "hold fire hold ");
    hands.setAxis("Right Trigger 1", 0);
    EXPECT_EQ(heard(), "land cease ");
}

TEST_F(inputActions, ofTheSecondPlayerOutliveTheFirstOnesGamepad) {
    plugIn(2);
    player->switchPlayerID(2);
    hands.disconnectGamepad(1);
    heard(60);
    ASSERT_EQ(table->gamepadList.size(), 2u);
    EXPECT_EQ(table->gamepadList[0]->gamepadName, "") << "a free place";
    EXPECT_EQ(tap({keyCode::Joystick2Button0}), "jump hold land ");
    hands.setAxis("Right Trigger 2", 1);
    EXPECT_EQ(heard(), "fire ");
}

TEST_F(inputActions, comeFromButtonsOnTheScreen) {
    game->useTouchControls = true;
    frames(1);
    const auto button = table->touchButtonList[0];
    EXPECT_EQ(tap({keyCode::Space, keyCode::M}), "") << "keys do not count";
    button->pressedDown = button->pressed = true;
    EXPECT_EQ(heard(), "hold ") << "no finger went down in this frame";
    hands.press(keyCode::Mouse0);  // stands for a finger
    EXPECT_EQ(heard(), "jump ");
    button->pressedDown = false;
    EXPECT_EQ(heard(), "hold ");
    button->pressed = false;
    button->pressedUp = true;
    hands.release(keyCode::Mouse0);
    EXPECT_EQ(heard(), "land ");
    table->setKeyboardControls(true);
    frames(1);
    EXPECT_TRUE(!game->useTouchControls && tap({keyCode::M}) == "menu ");
}

TEST_F(inputActions, thatAreGoneAreReportedOnce) {
    table->multiAxesList[0]->axes.push_back(std::make_shared<inputManager::Axes>());  // too late for the table
    player->multiAxesList[0]->axes[3]->axesStringIndex = 2;
    player->multiAxesList[1]->axes[0]->axesStringIndex = -1;
    player->multiAxesList[1]->axes[1]->axesStringIndex = -1;
    expectLog("in the Group of actions called moves \n Please, check");
    expectLog("a multi axes which has changed or has been removed");
    frames(10);
    EXPECT_EQ(tap({keyCode::Space}), "jump hold land ");
    player->multiAxesList[0]->multiAxesStringIndex = 2;
    for (int i = 0; i < 2; ++i) expectLog("an action which has changed or has been removed");
    EXPECT_EQ(tap({keyCode::Space}), "");
}

TEST_F(inputActions, chooseByNumber) {
    const auto number = [&](keyCode key, int amount) {
        hands.tap(key);
        frames(1);
        const int n = player->checkNumberInput(amount);
        frames(2);
        return n;
    };
    EXPECT_EQ(number(keyCode::Alpha2, 3), 2);
    EXPECT_EQ(number(keyCode::Alpha5, 3), -1);
    EXPECT_EQ(number(keyCode::Alpha9, 15), 9);
    EXPECT_EQ(player->checkNumberInput(10), -1);
}

TEST_F(inputActions, thatNobodyUsesCostNoMemory) {
    hands.press(keyCode::D);
    seconds(1);
    const auto before = allocations();
    frames(10);
    EXPECT_EQ(allocations(), before);
}

TEST_F(inputActions, aPointerHeldDownByAGamepadIsNoMouse) {
    table->allowKeyboardAndGamepad = true;
    plugIn();
    tap({keyCode::Joystick1Button0});
    MouseOperations::MouseEvent(MouseOperations::MouseEventFlags::LeftDown);
    heard(5);
    EXPECT_TRUE(table->checkPlayerInputButtonFromMultiAxesList(1, 0, kind::getKey, 1, true, false));
    EXPECT_TRUE(table->lastButtonPressedOnGamepad) << "a menu would begin anew with the names of keys";
    MouseOperations::MouseEvent(MouseOperations::MouseEventFlags::LeftUp);
}

TEST_F(inputActions, aVehicleNamesNoKeysToAGamepad) {
    const auto car = build(R"([ { "name": "car", "inputActionManager": { "multiAxesList": [
        { "axesName": "moves", "axes": [ { "Name": "jump", "showInControlsMenu": true } ] }, { "axesName": "hands", "axes": [ { "Name": "menu", "showInControlsMenu": true } ] } ] } },
        { "name": "driver", "playerComponentsManager": { "mainPlayerInputManager": "scene:player" } } ])")
                             ->get<inputActionManager>();
    car->enableOrDisableInput(true, world().find("driver"));
    const auto named = [&] {
        car->updateKeyNames();
        return car->multiAxesList[0]->axes[0]->keyButton + ", " + car->multiAxesList[1]->axes[0]->keyButton;
    };
    heard();
    EXPECT_EQ(named(), "Space, M");
    plugIn();
    tap({keyCode::Joystick1Button0});
    EXPECT_EQ(named(), "A, no button");
}

class boundKeys : public playerScene {};

TEST_F(boundKeys, goByTheNamesOfTheirActions) {
    makePlayer("character", "",
            R"("children": [ { "name": "body", "playerInputManager": { "multiAxesList": { "Movement": { "axes": { "Jump": null } } } } } ])");
    hold({keyCode::Space}, 0.3f);
    EXPECT_LT(body->transform.position().y, 0.1f) << "he has none for that";
}
