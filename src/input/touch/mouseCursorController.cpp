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
    nameButton();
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
void mouseCursorController::nameButton() { joystickString = "joystick " + toText(joystickNumber) + " button " + toText(buttonIndex); }

void mouseCursorController::showOrHideMouseController(ref<playerInputManager> newInput, bool state, int newJoystickNumber, bool pausingGame) {
    if (!newInput || newInput->useOnlyKeyboard) return showOrHideMouseController(false, pausingGame);
    letGo();
    playerInput = newInput;
    joystickNumber = newJoystickNumber;
    nameButton();
    showOrHideMouseController(state, pausingGame);
}
void mouseCursorController::showOrHideMouseController(bool state, bool pausingGame) {
    if (!useMouseCursorEnabled) return;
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
    else MouseOperations::SetCursorPosition(cursorPos.X, cursorPos.Y);     // the game may have held it meanwhile
    cursorCurrentlyActive = true;
    stickHasRested = stickInput() == vector2{};            // who still walks or looks around means no button with it
    lastTimeCursorEnabled = real;
    usingActualMouse |= input && !input->usingGamepad;
    if (!usingActualMouse) steerPointer(handsOn(object()), true);
}
void mouseCursorController::pointAt(ref<sceneObject> element) { if (isPointerSteered()) selectElement(element); }

void mouseCursorController::takeCursorPosition() {
    cursorPosition = {static_cast<float>(cursorPos.X), static_cast<float>(cursorPos.Y)};
    newX = cursorPosition.x;
    newY = cursorPosition.y;
}
void mouseCursorController::resetCursorPosition() {
    cursorPos = MouseOperations::GetCursorPosition();
    takeCursorPosition();
    takeScreenSize();
}
/// The window may change while a menu is open.
void mouseCursorController::takeScreenSize() {
    if (currentResolution == screenSize()) return;
    currentResolution = mouseLimits = screenSize();
    horizontalLimitConfigured = verticalLimitConfigured = false;
}

static bool isTaken(std::uint64_t lastIn) { return lastIn > 0 && gameTime().frame <= lastIn + 1; }
void mouseCursorController::frame() {
    if (!cursorCurrentlyActive) return;
    takeScreenSize();
    if (input && (input->usingTouchControls || !input->usingGamepad)) {
        usingActualMouse = true;               // it has the pointer until the gamepad is back
        cursorPos = MouseOperations::GetCursorPosition();
        return letGo();
    }
    click();
    const bool steeredBefore = !usingActualMouse;
    readMouse();
    cursorPos = MouseOperations::GetCursorPosition();
    if (frameTime() <= 0 && !enableGamepadCursorOnPause) return;
    if (useMouseLimits && steeredBefore && !usingActualMouse) findLimits();
    if (!usingActualMouse && steerPointer(handsOn(object()), !isTaken(directionsTakenIn))) takeCursorPosition();
    steer();
}

/// The mouse of another player may have taken the pointer there.
static bool isInMenuOfAnother(int steeredBy) {
    const auto under = elementsAt(mousePosition());
    return !under.empty() && !areSameHands(handsOn(*under.front()), steeredBy);
}
void mouseCursorController::click() {
    const auto went = [this](buttonType how) {
        if (input) return input->checkJoystickButton(joystickString, how);
        return how == buttonType::getKeyDown ? keyWentDown(joystickString) : keyWentUp(joystickString);
    };
    if (went(buttonType::getKeyDown) && !pressedSelected(joystickNumber) && !isInMenuOfAnother(handsOn(object()))) {     // beside a mouse that moves, it presses what is lit
        pressed = true;
        takeCursorPosition();                  // it clicks where it is, and glides no further
        MouseOperations::MouseEvent(flags::LeftDown);
    }
    if (went(buttonType::getKeyUp)) letGo();
}
void mouseCursorController::letGo() { if (std::exchange(pressed, false)) MouseOperations::MouseEvent(flags::LeftUp); }

static bool isRestingMenuOf(int steeredBy) {
    const auto chosen = chosenElement(steeredBy);
    const auto menu = chosen ? chosen->getAbove<uiGroup>() : nullptr;
    return menu && menu->rests();
}
/// The gamepad has the pointer when the mouse has rested for a second.
void mouseCursorController::readMouse() {
    const double real = gameTime().realTime;
    const vector2 realMouseAxisInput = isPointerApart() ? vector2{} : playerInput ? playerInput->getRealMouseAxisInput() : vector2{axisValue(mouseXString), axisValue(mouseYString)};
    if (dot(realMouseAxisInput, realMouseAxisInput) > 0.01f) {
        lastTimeRealMouseUsed = real;
        axisInput = realMouseAxisInput;
    }
    const bool steers = real > lastTimeRealMouseUsed + 1 && gameHasFocus();
    if (steers && usingActualMouse) takeCursorPosition();
    usingActualMouse = !steers;
    const vector2 stick = stickInput();
    stickHasRested = (stickHasRested || stick == vector2{}) && !isRestingMenuOf(handsOn(object()));      // or it led the pointer off before anything there can be pressed
    if (steers) axisInput = stickHasRested ? stick : vector2{};
}
/// Of the gamepad alone: the player's own axes hold the mouse and the keys, too.
vector2 mouseCursorController::stickInput() const {
    const std::string number = toText(joystickNumber);
    const vector2 left = playerInput ? playerInput->getRealMovementGamepadAxisInput() : vector2{axisValue(horizontalXString + number), axisValue(verticalYString + number)};
    const vector2 right = playerInput ? playerInput->getRealMouseGamepadAxisInput() : vector2{axisValue(mouseXString + number), axisValue(mouseYString + number)};
    if (isTaken(leftStickTakenIn)) return right;
    return useBothJoysticks ? left + right : useRightJoystickAxis ? right : left;
}
/// One of eight directions, however far the stick is pushed; no thumb meets one quite.
static vector2 directionOf(vector2 stick) {
    constexpr float aside = 0.4f;              // about tan 22.5°, half of the angle between two of the eight directions
    const float x = std::fabs(stick.x), y = std::fabs(stick.y);
    return {x < y * aside ? 0 : signOrZero(stick.x), y < x * aside ? 0 : signOrZero(stick.y)};
}

void mouseCursorController::steer() {
    const bool runs = frameTime() > 0, steers = !usingActualMouse;
    if (steers && axisInput == vector2{} && distance({newX, newY}, cursorPosition) < 1) return takeCursorPosition();  // a slow mouse may move it
    if (steers) {
        const float currentMouseSpeed = runs && useSmoothCursorSpeedOnGame ? cursorSpeedOnGame * realFrameTime() : cursorSpeedOnPauseMenu * realFrameTime() * 60;
        const vector2 way = directionOf(axisInput);
        const auto on = object().getAbove<canvas>();
        cursorPosition += vector2{way.x, -way.y} * (currentMouseSpeed * (on ? on->scale() : 1));
    }
    if (useMouseLimits) cursorPosition = {clamp(cursorPosition.x, 0, mouseLimits.x), clamp(cursorPosition.y, 0, mouseLimits.y)};
    const float share = runs && steers ? realFrameTime() * cursorLerpSpeed : 1;
    newX = lerp(newX, cursorPosition.x, share);
    newY = lerp(newY, cursorPosition.y, share);
    if (steers) MouseOperations::SetCursorPosition(toInt(newX), toInt(newY));
}

/// The system may stop the pointer before the edge of the picture, short of where it was put; then that is the edge.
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
