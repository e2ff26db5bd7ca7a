#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "input/playerInputManager.h"
#include "input/touch/touchJoystick.h"
#include "platform/input/scriptedInput.h"
#include "tests/support/testScene.h"

class inputAxes : public testScene {
protected:
    scriptedInput hands;
    ref<gameManager> game =
            build(R"({ "name": "game", "gameManager": {}, "inputManager": { "loadOption": "loadEditorConfig" } })")->get<gameManager>();
    ref<inputManager> table = world().first<inputManager>();
    ref<playerInputManager> player = build(R"({ "name": "player", "playerController": { "playerID": 1 },
        "playerInputManager": { "playerControllerManager": ".", "touchMovementControl": "left", "touchCameraControl": "right", "mouseSensitivity": 2 },
        "children": [ { "name": "left", "touchJoystick": {} }, { "name": "right", "touchJoystick": {} } ] })")
                                             ->get<playerInputManager>();

    void plugIn(bool withKeyboard) {
        hands.connectGamepad();
        table->allowKeyboardAndGamepad = withKeyboard;
        frames(60);  // until it is noticed
    }
};

TEST_F(inputAxes, followTheKeysAndTheMouse) {
    hands.press(keyCode::W);
    hands.press(keyCode::A);
    frames(1);
    EXPECT_EQ(player->getPlayerRawMovementAxis(), (vector2{-1, 1}));
    EXPECT_TRUE(player->getPlayerMovementAxis().y > 0 && player->getPlayerMovementAxis().y < 0.5f);
    seconds(0.5f);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{-1, 1}));
    EXPECT_EQ(player->getPlayerMouseAxis(), vector2());
    hands.moveMouse({20, -10});
    frames(1);
    EXPECT_EQ(player->getPlayerMouseAxis(), player->getRealMouseAxisInput() * 2);
    EXPECT_TRUE(player->getPlayerMouseAxis().x > 0 && player->getPlayerMouseAxis().y < 0 && player->keyboardActive);
}

TEST_F(inputAxes, comeFromTheGamepadAloneOrBesideTheKeyboard) {
    player->leftGamepadJoystickSensitivity = 2;
    plugIn(false);
    hands.press(keyCode::D);
    hands.setAxis("Vertical Y1", 1);
    seconds(0.5f);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{0, 2}));
    EXPECT_EQ(player->getPlayerRawMovementAxis(), (vector2{0, 1}));
    EXPECT_TRUE(player->lastButtonPressedOnGamepad && table->lastButtonPressedOnGamepad);
    plugIn(true);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{2, 2}));
    EXPECT_EQ(player->getPlayerRawMovementAxis(), (vector2{1, 0})) << "keys say where to more clearly than a stick";
    player->useOnlyKeyboard = true;
    frames(1);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{1, 0}));
}

TEST_F(inputAxes, followTheControlsOnTheScreen) {
    game->useTouchControls = true;
    player->leftTouchSensitivity = 0.5f;
    const auto stick = player->touchMovementControl;
    stick->currentAxisValue = {0.4f, -1};
    player->touchCameraControl->currentAxisValue = {0, 0.2f};
    hands.press(keyCode::D);
    frames(2);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{0.2f, -0.5f}));
    EXPECT_EQ(player->getPlayerRawMovementAxis(), (vector2{1, -1}));
    EXPECT_EQ(player->getPlayerMouseAxis(), (vector2{0, 0.2f}));

    player->usingTouchMovementJoystick = false;  // four buttons
    player->leftTouchSensitivity = 1;
    player->setPressingTouchHorizontalLeftInputState(true);
    seconds(1);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{-1, 0}));
    player->setPressingTouchHorizontalRightInputState(true);  // both: neither
    frames(5);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{-0.5f, 0}));
    EXPECT_EQ(player->getPlayerRawMovementAxis(), (vector2{-1, 0}));
    frames(6);
    EXPECT_EQ(player->getPlayerRawMovementAxis(), vector2());
}

TEST_F(inputAxes, giveWayToOtherValues) {
    hands.press(keyCode::D);
    seconds(0.5f);
    player->overrideInputValues({0.3f, -0.7f}, true);
    frames(1);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{0.3f, -0.7f}));
    EXPECT_EQ(player->getPlayerRawMovementAxis(), (vector2{1, -1}));
    EXPECT_TRUE(player->getAuxMovementAxis() == (vector2{1, 0}) && player->getAuxRawMovementAxis() == (vector2{1, 0}));
    player->inputEnabled = false;
    frames(1);
    EXPECT_EQ(player->getPlayerMovementAxis(), vector2());
    EXPECT_EQ(player->getPlayerMovementAxisWithoutCheckingEnabled(), (vector2{0.3f, -0.7f}));
    player->inputEnabled = true;
    player->setManuaInputValues({0, -2}, {5, 0});
    frames(1);
    EXPECT_TRUE(player->getPlayerMovementAxis() == (vector2{0, -2}) && player->getPlayerMouseAxis() == (vector2{5, 0}));
    EXPECT_EQ(player->getAuxMovementAxis(), (vector2{0.3f, -0.7f}));
    player->setIgnoreOverrideInputState(true);
    frames(1);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{1, 0}));
}

TEST_F(inputAxes, areKeptFromTheDeadAndInvertedForTheLiving) {
    player->useMovementOrientation = player->useCameraOrientation = true;
    player->setHorizontalMovementOrientationValue(false);
    player->setVerticalCameratOrientationValue(-1);
    player->setHorizontalCameraOrientationValue(0);  // neither way
    hands.press(keyCode::D);
    hands.moveMouse({10, 10});
    seconds(0.5f);
    hands.moveMouse({10, 10});
    frames(1);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{-1, 0}));
    EXPECT_TRUE(player->getPlayerMouseAxis().x > 0 && player->getPlayerMouseAxis().y < 0);
    player->playerControllerManager->playerMenuActive = true;
    frames(1);
    EXPECT_EQ(player->getPlayerRawMovementAxis(), (vector2{1, 0}));
    player->playerControllerManager->isDead = true;
    hands.moveMouse({10, 10});
    frames(1);
    EXPECT_TRUE(player->getPlayerMovementAxis() == vector2() && player->getPlayerMouseAxis() == vector2());
    player->setIgnorePlayerIsDeadOnCameraAxisState(true);
    EXPECT_TRUE(player->getPlayerMouseAxis().x > 0);
}

TEST_F(inputAxes, ofFourButtonsCanBeInvertedAndReplaced) {
    game->useTouchControls = true;
    player->usingTouchMovementJoystick = false;
    player->setPressingTouchHorizontalRightInputState(true);
    player->overrideInputValues({0, 1}, true);
    seconds(1);
    EXPECT_EQ(player->getAuxMovementAxis(), (vector2{1, 0}));
    player->overrideInputValues({}, false);
    player->useMovementOrientation = true;
    player->setHorizontalMovementOrientationValue(false);
    seconds(1);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{-1, 0}));
}

TEST_F(inputAxes, restWhileThePlayersActionsAreIgnored) {
    hands.press(keyCode::W);
    seconds(0.5f);
    hands.moveMouse({20, 0});
    frames(1);
    player->setIgnorePlayerActionsInputState(true);
    frames(2);
    EXPECT_TRUE(player->getPlayerMovementAxis() == vector2() && player->getPlayerMouseAxis() == vector2());
}

TEST_F(inputAxes, comeFromAGamepadBesideTheControlsOnTheScreenWhereThatIsAllowed) {
    plugIn(false);
    hands.setAxis("Vertical Y1", 1);
    const auto axis = [&] { return seconds(1.2f), player->getPlayerMovementAxis(); };
    EXPECT_EQ(axis(), (vector2{0, 1}));
    table->setKeyboardControls(false);
    EXPECT_EQ(axis(), vector2());
    table->allowGamepadInTouchDevice = true;
    EXPECT_EQ(axis(), (vector2{0, 1}));
    hands.setAxis("Vertical Y1", 0);
    player->touchMovementControl->currentAxisValue = {1, 0};
    EXPECT_EQ(axis(), (vector2{1, 0})) << "beside them, not in their place";
    player->touchMovementControl->currentAxisValue = {};
    hands.setAxis("Vertical Y1", 1);
    table->allowGamepadInTouchDevice = false;
    EXPECT_EQ(axis(), vector2());
    table->setKeyboardControls(true);  // back at the keys, with the gamepad in reach
    EXPECT_EQ(axis(), (vector2{0, 1}));
}

TEST_F(inputAxes, ofWhoHasOnlyTheKeysAreTheKeysWhateverIsPluggedIn) {
    player->useOnlyKeyboard = true;
    plugIn(false);
    hands.press(keyCode::D);
    hands.setAxis("Vertical Y1", 1);
    seconds(0.5f);
    EXPECT_EQ(player->getPlayerMovementAxis(), (vector2{1, 0}));
    EXPECT_EQ(player->getRealMovementAxisInputAnyType(), (vector2{1, 0})) << "limp, in the water, and over what he turns in his hands";
}
