#include "input/touch/mouseCursorController.h"
#include "input/playerInputManager.h"
#include "platform/graphics/screen.h"
#include "platform/input/devices.h"
#include "platform/ui/pointing.h"

using flags = MouseOperations::MouseEventFlags;
using buttonType = inputManager::buttonType;

void mouseCursorController::start() {
    if (!input) input = world().first<inputManager>();
    nameButton();
    if (!activateCursorOnStart) return;
    setCursorVisible(true);
    setCursorMode(cursorMode::free);
    if (playerInput) showOrHideMouseController(playerInput, true, joystickNumber, false);
    else showOrHideMouseController(true, false);
}
void mouseCursorController::nameButton() { joystickString = "joystick " + toText(joystickNumber) + " button " + toText(buttonIndex); }

void mouseCursorController::showOrHideMouseController(ref<playerInputManager> newInput, bool state, int newJoystickNumber, bool pausingGame) {
    if (!newInput || newInput->useOnlyKeyboard) return;
    letGo();
    playerInput = newInput;
    joystickNumber = newJoystickNumber;
    nameButton();
    showOrHideMouseController(state, pausingGame);
}
void mouseCursorController::showOrHideMouseController(bool state, bool pausingGame) {
    if (!useMouseCursorEnabled || (state && input && !input->usingGamepad)) return;  // what was shown can always be hidden
    const double real = gameTime().realTime;
    if (pausingGame) cursorPreviouslyActive = false;
    if (!state) {
        if (!pausingGame) cursorPreviouslyActive = cursorCurrentlyActive;
        cursorCurrentlyActive = false;
        lastTimeCursorDisabled = real;
        return letGo();
    }
    if (real > lastTimeCursorDisabled + timeToResetCursorAfterDisable) cursorPreviouslyActive = false;
    if (!cursorPreviouslyActive) resetCursorPosition();
    cursorCurrentlyActive = true;
    lastTimeCursorEnabled = real;
    selectionRoutine = clearSelection();
}
/// No button of a menu begins selected.
routine mouseCursorController::clearSelection() {
    co_await nextFrame();
    selectElement({});
}

void mouseCursorController::takeCursorPosition() {
    cursorPosition = {static_cast<float>(cursorPos.X), static_cast<float>(cursorPos.Y)};
    newX = cursorPosition.x;
    newY = cursorPosition.y;
}
void mouseCursorController::resetCursorPosition() {
    cursorPos = MouseOperations::GetCursorPosition();
    takeCursorPosition();
    if (currentResolution == screenSize()) return;
    currentResolution = mouseLimits = screenSize();
    horizontalLimitConfigured = verticalLimitConfigured = false;
}

void mouseCursorController::frame() {
    if (!cursorCurrentlyActive) return;
    if (input && (input->usingTouchControls || !input->usingGamepad)) return letGo();
    click();
    readMouse();
    cursorPos = MouseOperations::GetCursorPosition();
    if (frameTime() <= 0 && !enableGamepadCursorOnPause) return;
    steer();
    if (useMouseLimits) findLimits();
}

void mouseCursorController::click() {
    const auto went = [this](buttonType how) {
        if (input) return input->checkJoystickButton(joystickString, how);
        return how == buttonType::getKeyDown ? keyWentDown(joystickString) : keyWentUp(joystickString);
    };
    if (went(buttonType::getKeyDown)) {
        pressed = true;
        MouseOperations::MouseEvent(flags::LeftDown);
    }
    if (went(buttonType::getKeyUp)) letGo();
}
void mouseCursorController::letGo() { if (std::exchange(pressed, false)) MouseOperations::MouseEvent(flags::LeftUp); }

/// The gamepad has the pointer when the mouse has rested for a second.
void mouseCursorController::readMouse() {
    const double real = gameTime().realTime;
    const vector2 realMouseAxisInput = playerInput ? playerInput->getRealMouseAxisInput() : vector2{axisValue(mouseXString), axisValue(mouseYString)};
    if (dot(realMouseAxisInput, realMouseAxisInput) > 0.01f) {
        lastTimeRealMouseUsed = real;
        axisInput = realMouseAxisInput;
    }
    const bool steers = real > lastTimeRealMouseUsed + 1 && gameHasFocus();
    if (steers && usingActualMouse) takeCursorPosition();
    usingActualMouse = !steers;
    if (steers) axisInput = stickInput();
}
vector2 mouseCursorController::stickInput() const {
    vector2 left, right;
    if (!playerInput) {
        const std::string number = toText(joystickNumber);
        left = {axisValue(horizontalXString + number), axisValue(verticalYString + number)};
        right = {axisValue(mouseXString + number), axisValue(mouseYString + number)};
    } else if (playerInput->inputPaused || playerInput->playerIsDead) {
        left = playerInput->getRealMovementGamepadAxisInput();
        right = playerInput->getRealMouseGamepadAxisInput();
    } else {
        left = playerInput->getPlayerMovementAxis();
        right = playerInput->getPlayerMouseAxis();
    }
    return useBothJoysticks ? left + right : useRightJoystickAxis ? right : left;
}

void mouseCursorController::steer() {
    const bool runs = frameTime() > 0, steers = !usingActualMouse;
    if (steers && axisInput == vector2{} && distance({newX, newY}, cursorPosition) < 1) return takeCursorPosition();  // a slow mouse may move it
    if (steers) {
        const float currentMouseSpeed = runs && useSmoothCursorSpeedOnGame ? cursorSpeedOnGame * realFrameTime() : cursorSpeedOnPauseMenu * realFrameTime() * 60;
        const auto way = [](float f) { return f > 0 ? 1.f : f < 0 ? -1.f : 0.f; };
        cursorPosition += vector2{way(axisInput.x), -way(axisInput.y)} * currentMouseSpeed;
    }
    if (useMouseLimits) cursorPosition = {clamp(cursorPosition.x, 0, mouseLimits.x), clamp(cursorPosition.y, 0, mouseLimits.y)};
    const float share = runs && steers ? realFrameTime() * cursorLerpSpeed : 1;
    newX = lerp(newX, cursorPosition.x, share);
    newY = lerp(newY, cursorPosition.y, share);
    if (steers) MouseOperations::SetCursorPosition(toInt(newX), toInt(newY));
}

/// The system may stop the pointer before the edge of the picture; then that is the edge.
void mouseCursorController::findLimits() {
    if (frameTime() > 0 && gameTime().realTime <= lastTimeCursorEnabled + 0.4) return;
    const auto find = [](int system, float wanted, float whole, float& limit, bool& known) {
        const float place = static_cast<float>(system);
        if (known || place <= 0 || wanted - place <= 50 || place <= whole / 1.5f) return;
        limit = place;
        known = true;
    };
    find(cursorPos.X, newX, currentResolution.x, mouseLimits.x, horizontalLimitConfigured);
    find(cursorPos.Y, newY, currentResolution.y, mouseLimits.y, verticalLimitConfigured);
}
