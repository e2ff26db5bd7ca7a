/*
 * Turns scripted gestures into reports to the devices, and remembers which fingers are down and
 * which gamepads were connected, so that later calls and the destructor can build on it.
 */
#include "platform/input/scriptedInput.h"
#include "platform/input/inside/deviceState.h"

scriptedInput::~scriptedInput() {
    // Losing the focus releases what is held; getting it back at once leaves the game focused for
    // whoever comes next.
    devices().setWindowFocus(false);
    devices().setWindowFocus(true);
    for (int g : gamepads_) disconnectGamepad(g);
    devices().touchPlatform = false;
}

void scriptedInput::press(keyCode k) { devices().setKey(static_cast<int>(k), true); }

void scriptedInput::release(keyCode k) { devices().setKey(static_cast<int>(k), false); }

void scriptedInput::tap(keyCode k) { press(k), release(k); }

void scriptedInput::placeMouse(vector2 at) { devices().setMousePosition(at); }

void scriptedInput::moveMouse(vector2 pixels) {
    devices().addMouseMotion(pixels);
    // A locked pointer stays put and an ignored mouse must not move it. Otherwise it follows: 120,
    // -30 takes it from 640, 360 to 760, 330.
    if (currentCursorMode() != cursorMode::locked && !uiIgnoresMouse()) devices().setMousePosition(devices().latestMousePosition + pixels);
}

void scriptedInput::turnWheel(float notches) { devices().addWheelMotion(notches); }

void scriptedInput::placeFinger(vector2 at, int finger) {
    devices().setTouch(finger, fingers_.contains(finger) ? touchPhase::Moved : touchPhase::Began, at);
    fingers_[finger] = at;
}

void scriptedInput::liftFinger(int finger) {
    // Ending a touch needs a position, so the last one is used. For a finger that is not down the
    // node is empty and nothing is sent.
    if (const auto f = fingers_.extract(finger)) devices().setTouch(finger, touchPhase::Ended, f.mapped());
}

void scriptedInput::connectGamepad(int number, std::string name) {
    devices().setGamepadName(number - 1, std::move(name));
    gamepads_.push_back(number);
}

void scriptedInput::disconnectGamepad(int number) { devices().setGamepadName(number - 1, ""); }

void scriptedInput::setAxis(std::string_view name, float value) {
    if (const auto [gamepad, axis] = gamepadAxisNamed(name); gamepad >= 0) devices().setGamepadAxis(gamepad, axis, value);
    else logWarning("no gamepad has an axis \"" + std::string(name) + "\"");
}

void scriptedInput::setWindowFocus(bool focused) { devices().setWindowFocus(focused); }

void scriptedInput::setTouchPlatform(bool state) { devices().touchPlatform = state; }
