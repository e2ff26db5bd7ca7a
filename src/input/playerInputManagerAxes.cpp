#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "input/playerInputManager.h"
#include "input/touch/touchJoystick.h"
#include "platform/input/activeGamepad.h"
#include "platform/scene/eachOf.h"

static vector2 axes(const std::string& x, const std::string& y) { return {axisValue(x), axisValue(y)}; }

static vector2 rawAxes(const std::string& x, const std::string& y) { return {rawAxisValue(x), rawAxisValue(y)}; }

static vector2 signs(vector2 v) { return {signOrZero(v.x), signOrZero(v.y)}; }

static const vector2 vector2Zero;

void playerInputManager::switchPlayerID(int newID) {
    playerID = newID;
    playerIDString = toText(playerID);
    horizontalXPlayerIDString = horizontalXString + playerIDString;
    vertircalYPlayerIDString = verticalYString + playerIDString;
    mouseXPlayerIDString = mouseXString + playerIDString;
    mouseYPlayerIDString = mouseYString + playerIDString;
    setActiveGamepadAsFirst(!anyOf<playerInputManager>([](const playerInputManager& player) { return player.playerID > 1; }));
}

/// Once a frame, for whoever asks first: neither look nor movement may lag behind the hand.
void playerInputManager::readAxes() {
    const gameClock& clock = gameTime();
    if (clock.inPhysicsStep || !isEnabled() || !object().isActiveInScene() || std::exchange(axesReadFrame, clock.frame) == clock.frame)
        return;
    if (ignorePlayerActionsInput) movementAxis = rawMovementAxis = mouseAxis = mouseMotion = touchButtonsAxis = {};
    else if (input && inputEnabled) readDevices();
    applyOverrides();
}

void playerInputManager::readDevices() {
    usingTouchControls = input->isPlayedByTouch(useOnlyKeyboard);
    usingKeyBoard = input->usingKeyBoard;
    allowKeyboardAndGamepad = input->allowKeyboardAndGamepad;
    allowGamepadInTouchDevice = input->allowGamepadInTouchDevice;
    usingGamepad = input->usingGamepad;

    if (usingTouchControls) readTouchControls();
    else if (input->isPlayedByKeyboard(useOnlyKeyboard)) readKeyboardAndMouse();
    else {
        keyboardActive = false;
        movementAxis = mouseAxis = mouseMotion = rawMovementAxis = vector2Zero;
    }
    if (input->isPlayedByGamepad(useOnlyKeyboard)) readGamepad();
    if ((useMovementOrientation || useCameraOrientation) && !isAnyMenuActive()) applyAxisInversion();
}

void playerInputManager::readKeyboardAndMouse() {
    movementAxis = getRealMovementAxisInput();
    mouseAxis = mouseMotion = getRealMouseAxisInput() * mouseSensitivity;
    rawMovementAxis = rawAxes(horizontalString, verticalString);
    keyboardActive = true;
    if (lastKeyPressedOnKeyboard || rawMovementAxis == vector2Zero) return;
    MVX_Utils::eventOnPressingKeyboardInput(playerID);
    checkButtonPressedOnGamepadOrKeyboard(true);
    input->checkButtonPressedOnGamepadOrKeyboard(true);
}

void playerInputManager::readTouchControls() {
    if (!usingTouchMovementJoystick) {
        const float h = static_cast<float>(pressingTouchHorizontalRightInput) - static_cast<float>(pressingTouchHorizontalLeftInput);
        const float v = static_cast<float>(pressingTouchVerticalUpInput) - static_cast<float>(pressingTouchVerticalDownInput);
        movementAxis = touchButtonsAxis =
                moveToward(touchButtonsAxis, vector2{h, v} * leftTouchSensitivity, frameTime() * inputLerpSpeedTouchMovementButtons);
        rawMovementAxis = signs(movementAxis);
    } else if (touchMovementControl) {
        movementAxis = touchMovementControl->currentAxisValue * leftTouchSensitivity;
        rawMovementAxis = touchMovementControl->getRawAxis();
    }
    if (touchCameraControl) mouseAxis = touchCameraControl->currentAxisValue * rightTouchSensitivity;
    mouseMotion = touchCameraControl && touchCameraControl->touchPad ? mouseAxis : vector2Zero;
    keyboardActive = false;
}

void playerInputManager::readGamepad() {
    movementAxis = (movementAxis + getRealMovementGamepadAxisInput()) * leftGamepadJoystickSensitivity;
    mouseAxis = (mouseAxis + getRealMouseGamepadAxisInput()) * rightGamepadJoystickSensitivity;
    mouseMotion *= rightGamepadJoystickSensitivity;
    const vector2 temporalRawMovementAxis = rawMovementAxis;
    rawMovementAxis = rawAxes(horizontalXPlayerIDString, vertircalYPlayerIDString);
    if (!lastButtonPressedOnGamepad && rawMovementAxis != vector2Zero) {
        MVX_Utils::eventOnPressingGamepadInput(playerID);
        checkButtonPressedOnGamepadOrKeyboard(false);
        input->checkButtonPressedOnGamepadOrKeyboard(false);
    }
    if (temporalRawMovementAxis != vector2Zero) rawMovementAxis = temporalRawMovementAxis;
}

void playerInputManager::applyAxisInversion() {
    const auto invert = [](vector2& v, int horizontal, int vertical) {
        if (horizontal == -1) v.x = -v.x;
        if (vertical == -1) v.y = -v.y;
    };
    if (useMovementOrientation) {
        invert(movementAxis, horizontalMovementOrientation, verticalMovementOrientation);
        invert(rawMovementAxis, horizontalMovementOrientation, verticalMovementOrientation);
    }
    if (!useCameraOrientation) return;
    invert(mouseAxis, horizontalCameraOrientation, verticalCameraOrientation);
    invert(mouseMotion, horizontalCameraOrientation, verticalCameraOrientation);
}

void playerInputManager::applyOverrides() {
    if (ignoreOverrideInput) return;
    const auto replaceMovement = [this](vector2 value) {
        auxMovementAxis = movementAxis;
        auxRawMovementAxis = rawMovementAxis;
        movementAxis = value;
        rawMovementAxis = signs(value);
    };
    if (overrideInputValuesActive) replaceMovement(overrideInputAxisValue);
    if (!manualControlActive) return;
    replaceMovement({manualMovementHorizontalInput, manualMovementVerticalInput});
    mouseAxis = {manualMouseHorizontalInput, manualMouseVerticalInput};
    mouseMotion = {};
}

void playerInputManager::overrideInputValues(vector2 newInputValues, bool overrideState) {
    overrideInputAxisValue = newInputValues;
    overrideInputValuesActive = overrideState;
}

void playerInputManager::setManuaInputValues(vector2 newMovementInputValues, vector2 newMouseInputValues) {
    manualMovementHorizontalInput = newMovementInputValues.x;
    manualMovementVerticalInput = newMovementInputValues.y;
    manualMouseHorizontalInput = newMouseInputValues.x;
    manualMouseVerticalInput = newMouseInputValues.y;
    manualControlActive = true;
}

vector2 playerInputManager::getPlayerMouseAxis() {
    readAxes();
    return !inputEnabled || inputPaused || (playerIsDead && !ignorePlayerIsDeadOnCameraAxis) ? vector2Zero : mouseAxis;
}

vector2 playerInputManager::getPlayerMouseMotion() { return getPlayerMouseAxis() == vector2Zero ? vector2Zero : mouseMotion; }

vector2 playerInputManager::getRealMovementAxisInput() const { return axes(horizontalString, verticalString); }

vector2 playerInputManager::getRealMouseAxisInput() const { return axes(mouseXString, mouseYString); }

vector2 playerInputManager::getRealMouseRawAxisInput() const { return rawAxes(mouseXString, mouseYString); }

vector2 playerInputManager::getRealMovementGamepadAxisInput() const { return axes(horizontalXPlayerIDString, vertircalYPlayerIDString); }

vector2 playerInputManager::getRealMouseGamepadAxisInput() const { return axes(mouseXPlayerIDString, mouseYPlayerIDString); }

vector2 playerInputManager::getRealMovementAxisInputAnyType() const {
    if (usingTouchControls) return touchMovementControl ? touchMovementControl->currentAxisValue : vector2Zero;
    if (!input) return getRealMovementAxisInput();
    return (input->isPlayedByKeyboard(useOnlyKeyboard) ? getRealMovementAxisInput() : vector2Zero)
            + (input->isPlayedByGamepad(useOnlyKeyboard) ? getRealMovementGamepadAxisInput() : vector2Zero);
}

bool playerInputManager::areTouchJoysticksPressed() const {
    return (touchMovementControl && touchMovementControl->touching) || (touchCameraControl && touchCameraControl->touching);
}

bool playerInputManager::isAnyMenuActive() const {
    return gameManagerPaused
            || (playerControllerManager && (playerControllerManager->isPlayerMenuActive() || playerControllerManager->isUsingSubMenu()));
}
