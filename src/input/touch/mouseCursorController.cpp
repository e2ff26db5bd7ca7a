#include "input/touch/mouseCursorController.h"
#include "input/playerInputManager.h"
#include "platform/graphics/screen.h"
#include "platform/input/devices.h"
#include "platform/ui/canvas.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiGroup.h"

using flags = MouseOperations::MouseEventFlags;
using buttonType = inputManager::buttonType;

void mouseCursorController::start() {
    if (!input) input = world().first<inputManager>();
    updateJoystickString();
    if (!activateCursorOnStart) return;
    setCursorVisible(true);
    setCursorMode(cursorMode::free);
    run(showAtStart());
}

/// Only now does the table of actions know of the gamepad, wherever it stands in the scene.
routine mouseCursorController::showAtStart() {
    co_await nextFrame();
    if (playerInput) showOrHideMouseController(playerInput, true, joystickNumber, false);
    else showOrHideMouseController(true, false);
}

void mouseCursorController::updateJoystickString() {
    joystickString = "joystick " + toText(joystickNumber) + " button " + toText(buttonIndex);
}

void mouseCursorController::showOrHideMouseController(ref<playerInputManager> newInput, bool state, int newJoystickNumber,
        bool pausingGame) {
    if (!newInput || newInput->useOnlyKeyboard) return showOrHideMouseController(false, pausingGame);
    releaseClick();
    playerInput = newInput;
    joystickNumber = newJoystickNumber;
    updateJoystickString();
    showOrHideMouseController(state, pausingGame);
}

void mouseCursorController::showOrHideMouseController(bool state, bool pausingGame) {
    if (!useMouseCursorEnabled) return;
    const double realTime = gameTime().realTime;
    if (pausingGame) cursorPreviouslyActive = false;
    if (!state) {
        if (!pausingGame) cursorPreviouslyActive = cursorCurrentlyActive;
        cursorCurrentlyActive = false;
        lastTimeCursorDisabled = realTime;
        return releaseClick();
    }
    if (realTime > lastTimeCursorDisabled + timeToResetCursorAfterDisable) cursorPreviouslyActive = false;
    if (!cursorPreviouslyActive) resetCursorPosition();
    else MouseOperations::SetCursorPosition(cursorPos.X, cursorPos.Y);  // the game may have locked it meanwhile
    cursorCurrentlyActive = true;
    acceptsStick = stickInput() == vector2{};  // who still walks or looks around means no button with it
    lastTimeCursorEnabled = realTime;
    usingActualMouse |= input && !input->usingGamepad;
    if (!usingActualMouse) syncPointerSteering(inputDeviceOf(object()), true);
}

void mouseCursorController::pointAt(ref<sceneObject> element) {
    if (isGamepadPointing()) selectElement(element);
}

void mouseCursorController::adoptSystemPosition() {
    cursorPosition = {static_cast<float>(cursorPos.X), static_cast<float>(cursorPos.Y)};
    newX = cursorPosition.x;
    newY = cursorPosition.y;
}

void mouseCursorController::resetCursorPosition() {
    cursorPos = MouseOperations::GetCursorPosition();
    adoptSystemPosition();
    updateScreenSize();
}

/// The window may change while a menu is open.
void mouseCursorController::updateScreenSize() {
    if (currentResolution == screenSize()) return;
    currentResolution = mouseLimits = screenSize();
    horizontalLimitConfigured = verticalLimitConfigured = false;
}

static bool isConsumed(std::uint64_t consumedFrame) { return consumedFrame > 0 && gameTime().frame <= consumedFrame + 1; }

void mouseCursorController::frame() {
    if (!cursorCurrentlyActive) return;
    updateScreenSize();
    if (input && (input->usingTouchControls || !input->usingGamepad)) {
        usingActualMouse = true;  // it has the pointer until the gamepad is back
        cursorPos = MouseOperations::GetCursorPosition();
        return releaseClick();
    }
    updateClick();
    const bool gamepadHadPointer = !usingActualMouse;
    readMouseOrStick();
    cursorPos = MouseOperations::GetCursorPosition();
    if (frameTime() <= 0 && !enableGamepadCursorOnPause) return;
    if (useMouseLimits && gamepadHadPointer && !usingActualMouse) detectPointerLimits();
    // it has been put on another control
    if (!usingActualMouse && syncPointerSteering(inputDeviceOf(object()), !isConsumed(directionsConsumedFrame))) adoptSystemPosition();
    moveCursor();
}

/// The mouse of another player may have taken the pointer there.
static bool isOverOtherPlayersMenu(int inputDevice) {
    const auto elements = elementsAt(mousePosition());
    return !elements.empty() && !inputDevicesMatch(inputDeviceOf(*elements.front()), inputDevice);
}

void mouseCursorController::updateClick() {
    const auto checkButton = [this](buttonType pressType) {
        if (input) return input->checkJoystickButton(joystickString, pressType);
        return pressType == buttonType::getKeyDown ? keyWentDown(joystickString) : keyWentUp(joystickString);
    };
    if (checkButton(buttonType::getKeyDown) && !hasPressedElementThisFrame(joystickNumber)
            && !isOverOtherPlayersMenu(inputDeviceOf(object()))) {  // the press may have gone to the selected element already
        clickHeld = true;
        adoptSystemPosition();  // it clicks where it is, and glides no further
        MouseOperations::MouseEvent(flags::LeftDown);
    }
    if (checkButton(buttonType::getKeyUp)) releaseClick();
}

void mouseCursorController::releaseClick() {
    if (std::exchange(clickHeld, false)) MouseOperations::MouseEvent(flags::LeftUp);
}

static bool isSelectedMenuResting(int inputDevice) {
    const auto chosen = selectedOrPointedElement(inputDevice);
    const auto menu = chosen ? chosen->getAbove<uiGroup>() : nullptr;
    return menu && menu->isResting();
}

/// The gamepad has the pointer when the mouse has rested for a second.
void mouseCursorController::readMouseOrStick() {
    const double realTime = gameTime().realTime;
    const vector2 realMouseAxisInput = uiIgnoresMouse() ? vector2{}
            : playerInput                               ? playerInput->getRealMouseAxisInput()
                                                        : vector2{axisValue(mouseXString), axisValue(mouseYString)};
    if (dot(realMouseAxisInput, realMouseAxisInput) > 0.01f) {
        lastTimeRealMouseUsed = realTime;
        axisInput = realMouseAxisInput;
    }
    const bool gamepadHasPointer = realTime > lastTimeRealMouseUsed + 1 && gameHasFocus();
    if (gamepadHasPointer && usingActualMouse) adoptSystemPosition();
    usingActualMouse = !gamepadHasPointer;
    const vector2 stick = stickInput();
    // or it would lead the pointer away before anything there can be pressed
    acceptsStick = (acceptsStick || stick == vector2{}) && !isSelectedMenuResting(inputDeviceOf(object()));
    if (gamepadHasPointer) axisInput = acceptsStick ? stick : vector2{};
}

/// Of the gamepad alone: the player's own axes hold the mouse and the keys, too.
vector2 mouseCursorController::stickInput() const {
    const std::string number = toText(joystickNumber);
    const vector2 left = playerInput ? playerInput->getRealMovementGamepadAxisInput()
                                     : vector2{axisValue(horizontalXString + number), axisValue(verticalYString + number)};
    const vector2 right = playerInput ? playerInput->getRealMouseGamepadAxisInput()
                                      : vector2{axisValue(mouseXString + number), axisValue(mouseYString + number)};
    if (isConsumed(leftStickConsumedFrame)) return right;
    return useBothJoysticks ? left + right : useRightJoystickAxis ? right : left;
}

/// One of eight directions, however far the stick is pushed; no thumb meets one quite.
static vector2 snappedDirection(vector2 stick) {
    constexpr float diagonalRatio = 0.4f;  // about tan 22.5°, half of the angle between two of the eight directions
    const float x = std::fabs(stick.x), y = std::fabs(stick.y);
    return {x < y * diagonalRatio ? 0 : signOrZero(stick.x), y < x * diagonalRatio ? 0 : signOrZero(stick.y)};
}

void mouseCursorController::moveCursor() {
    const bool isTimeRunning = frameTime() > 0, gamepadHasPointer = !usingActualMouse;
    // a slow mouse may move it
    if (gamepadHasPointer && axisInput == vector2{} && distance({newX, newY}, cursorPosition) < 1) return adoptSystemPosition();
    if (gamepadHasPointer) {
        const float currentMouseSpeed = isTimeRunning && useSmoothCursorSpeedOnGame ? cursorSpeedOnGame * realFrameTime()
                                                                                    : cursorSpeedOnPauseMenu * realFrameTime() * 60;
        const vector2 direction = snappedDirection(axisInput);
        const auto parentCanvas = object().getAbove<canvas>();
        cursorPosition += vector2{direction.x, -direction.y} * (currentMouseSpeed * (parentCanvas ? parentCanvas->scale() : 1));
    }
    if (useMouseLimits) cursorPosition = {clamp(cursorPosition.x, 0, mouseLimits.x), clamp(cursorPosition.y, 0, mouseLimits.y)};
    const float fraction = isTimeRunning && gamepadHasPointer ? realFrameTime() * cursorLerpSpeed : 1;
    newX = lerp(newX, cursorPosition.x, fraction);
    newY = lerp(newY, cursorPosition.y, fraction);
    if (gamepadHasPointer) MouseOperations::SetCursorPosition(toInt(newX), toInt(newY));
}

/// The system may stop the pointer before the edge of the picture, short of where it was put; then that is the edge.
void mouseCursorController::detectPointerLimits() {
    if (frameTime() > 0 && gameTime().realTime <= lastTimeCursorEnabled + 0.4) return;
    const auto updateLimit = [](int systemPosition, float targetPosition, float screenExtent, float& limit, bool& isKnown) {
        const float position = static_cast<float>(systemPosition);
        if (isKnown || position <= 0 || targetPosition - position <= 50 || position <= screenExtent / 1.5f) return;
        limit = position;
        isKnown = true;
    };
    updateLimit(cursorPos.X, newX, currentResolution.x, mouseLimits.x, horizontalLimitConfigured);
    updateLimit(cursorPos.Y, newY, currentResolution.y, mouseLimits.y, verticalLimitConfigured);
}
