#include "platform/input/deviceEvents.h"
#include "platform/input/cursor.h"
#include "platform/input/inside/deviceState.h"
#include <SDL2/SDL.h>

/// A key named by its character.
static bool isCharacterKey(SDL_Keycode sym) { return sym > 0 && sym < 128 && !keyName(static_cast<keyCode>(sym)).empty(); }

/// By its position, so that fingers lie the same on every keyboard; a key that US ones lack by its label.
static keyCode keyOf(const SDL_Keysym& k) {
    const auto place = static_cast<std::size_t>(k.scancode - SDL_SCANCODE_A);
    if (place < deviceState::usLayout.size()) return static_cast<keyCode>(deviceState::usLayout[place]);
    if (k.scancode >= SDL_SCANCODE_F1 && k.scancode <= SDL_SCANCODE_F12)
        return static_cast<keyCode>(static_cast<int>(keyCode::F1) + k.scancode - SDL_SCANCODE_F1);
    if (k.scancode >= SDL_SCANCODE_KP_1 && k.scancode <= SDL_SCANCODE_KP_9)
        return static_cast<keyCode>(static_cast<int>(keyCode::Keypad1) + k.scancode - SDL_SCANCODE_KP_1);
    if (k.scancode == SDL_SCANCODE_RALT) return k.sym == SDLK_MODE ? keyCode::AltGr : keyCode::RightAlt;
    static constexpr std::pair<SDL_Scancode, keyCode> others[] = {{SDL_SCANCODE_KP_0, keyCode::Keypad0},
            {SDL_SCANCODE_KP_PERIOD, keyCode::KeypadPeriod}, {SDL_SCANCODE_KP_DIVIDE, keyCode::KeypadDivide},
            {SDL_SCANCODE_KP_MULTIPLY, keyCode::KeypadMultiply}, {SDL_SCANCODE_KP_MINUS, keyCode::KeypadMinus},
            {SDL_SCANCODE_KP_PLUS, keyCode::KeypadPlus}, {SDL_SCANCODE_KP_ENTER, keyCode::KeypadEnter},
            {SDL_SCANCODE_KP_EQUALS, keyCode::KeypadEquals}, {SDL_SCANCODE_UP, keyCode::UpArrow}, {SDL_SCANCODE_DOWN, keyCode::DownArrow},
            {SDL_SCANCODE_RIGHT, keyCode::RightArrow}, {SDL_SCANCODE_LEFT, keyCode::LeftArrow}, {SDL_SCANCODE_INSERT, keyCode::Insert},
            {SDL_SCANCODE_HOME, keyCode::Home}, {SDL_SCANCODE_END, keyCode::End}, {SDL_SCANCODE_PAGEUP, keyCode::PageUp},
            {SDL_SCANCODE_PAGEDOWN, keyCode::PageDown}, {SDL_SCANCODE_F13, keyCode::F13}, {SDL_SCANCODE_F14, keyCode::F14},
            {SDL_SCANCODE_F15, keyCode::F15}, {SDL_SCANCODE_NUMLOCKCLEAR, keyCode::Numlock}, {SDL_SCANCODE_CAPSLOCK, keyCode::CapsLock},
            {SDL_SCANCODE_SCROLLLOCK, keyCode::ScrollLock}, {SDL_SCANCODE_RSHIFT, keyCode::RightShift},
            {SDL_SCANCODE_LSHIFT, keyCode::LeftShift}, {SDL_SCANCODE_RCTRL, keyCode::RightControl},
            {SDL_SCANCODE_LCTRL, keyCode::LeftControl}, {SDL_SCANCODE_LALT, keyCode::LeftAlt}, {SDL_SCANCODE_LGUI, keyCode::LeftWindows},
            {SDL_SCANCODE_RGUI, keyCode::RightWindows}, {SDL_SCANCODE_PRINTSCREEN, keyCode::Print}, {SDL_SCANCODE_PAUSE, keyCode::Pause},
            {SDL_SCANCODE_APPLICATION, keyCode::Menu}, {SDL_SCANCODE_MENU, keyCode::Menu}, {SDL_SCANCODE_HELP, keyCode::Help}};
    for (const auto& [scancode, key] : others)
        if (scancode == k.scancode) return key;
    return isCharacterKey(k.sym) ? static_cast<keyCode>(k.sym) : keyCode::None;
}

static void readKeyLabels() {
    deviceState& d = devices();
    for (std::size_t i = 0; i < d.keyboardLayout.size(); ++i) {
        const SDL_Keycode label = SDL_GetKeyFromScancode(static_cast<SDL_Scancode>(SDL_SCANCODE_A + i));
        const bool isDigit = d.usLayout[i] >= '0' && d.usLayout[i] <= '9';  // French keyboards have them on Shift
        d.keyboardLayout[i] = isCharacterKey(label) && !isDigit ? static_cast<char>(label) : d.usLayout[i];
    }
}

/// A gamepad as SDL knows it, and what is held of its direction pad. Its index is its number.
struct gamepadSlot {
    SDL_JoystickID id = -1;
    SDL_GameController* handle = nullptr;
    bool up = false, down = false, left = false, right = false;
};

static gamepadSlot pads[deviceState::maxGamepads];

static int gamepadIndexOf(SDL_JoystickID id) {
    for (int i = 0; i < deviceState::maxGamepads; ++i)
        if (pads[i].handle && pads[i].id == id) return i;
    return -1;
}

static void openGamepad(int deviceIndex) {
    SDL_GameController* c = SDL_GameControllerOpen(deviceIndex);
    if (!c) return;
    const SDL_JoystickID id = SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(c));
    const auto freeSlot = std::find_if(std::begin(pads), std::end(pads), [](auto& p) { return !p.handle; });
    if (gamepadIndexOf(id) >= 0 || freeSlot == std::end(pads)) return SDL_GameControllerClose(c);
    *freeSlot = {id, c};
    const char* name = SDL_GameControllerName(c);
    devices().setGamepadName(static_cast<int>(freeSlot - pads), name && *name ? name : "Gamepad");
}

static void closeGamepad(SDL_JoystickID id) {
    const int index = gamepadIndexOf(id);
    if (index < 0) return;
    SDL_GameControllerClose(pads[index].handle);
    pads[index] = {};
    devices().setGamepadName(index, "");
}

static void handlePadButton(const SDL_ControllerButtonEvent& e) {
    const int index = gamepadIndexOf(e.which);
    if (index < 0) return;
    gamepadSlot& pad = pads[index];
    const bool isDown = e.state == SDL_PRESSED;
    const auto setDirection = [&](bool& isHeld) {  // from the events: asked now, SDL would miss a short press
        isHeld = isDown;
        devices().setGamepadAxis(index, deviceState::dpadX, static_cast<float>(pad.right - pad.left));
        devices().setGamepadAxis(index, deviceState::dpadY, static_cast<float>(pad.down - pad.up));
    };
    static constexpr int buttonNumbers[SDL_CONTROLLER_BUTTON_MAX] = {
            // in SDL's order: A B X Y, back, guide, start, sticks, shoulders, d-pad …
            0, 1, 2, 3, 6, 10, 7, 8, 9, 4, 5, -1, -1, -1, -1, 11, 12, 13, 14, 15, 16};
    switch (e.button) {
    case SDL_CONTROLLER_BUTTON_DPAD_UP: return setDirection(pad.up);
    case SDL_CONTROLLER_BUTTON_DPAD_DOWN: return setDirection(pad.down);
    case SDL_CONTROLLER_BUTTON_DPAD_LEFT: return setDirection(pad.left);
    case SDL_CONTROLLER_BUTTON_DPAD_RIGHT: return setDirection(pad.right);
    default:
        if (e.button < SDL_CONTROLLER_BUTTON_MAX)
            devices().setKey(deviceState::firstGamepadKey + index * deviceState::buttonsPerGamepad + buttonNumbers[e.button], isDown);
    }
}

static void handlePadAxis(const SDL_ControllerAxisEvent& e) {
    static constexpr deviceState::padAxis axes[] = {deviceState::leftX, deviceState::leftY, deviceState::rightX, deviceState::rightY,
            deviceState::leftTrigger, deviceState::rightTrigger};
    if (e.axis >= std::size(axes)) return;
    const bool isDownPositive = e.axis == SDL_CONTROLLER_AXIS_LEFTY || e.axis == SDL_CONTROLLER_AXIS_RIGHTY;
    devices().setGamepadAxis(gamepadIndexOf(e.which), axes[e.axis], static_cast<float>(e.value) / (isDownPositive ? -32767.f : 32767.f));
}

/// Remembers the window and its size, which places of mouse and fingers need.
static void updateWindow(Uint32 windowId) {
    SDL_Window* w = SDL_GetWindowFromID(windowId);
    if (!w) return;
    int units[2], pixels[2];
    SDL_GetWindowSize(w, &units[0], &units[1]);
    SDL_GetWindowSizeInPixels(w, &pixels[0], &pixels[1]);
    deviceState& d = devices();
    const vector2 newSize{static_cast<float>(pixels[0]), static_cast<float>(pixels[1])}, oldSize = std::exchange(d.windowPixels, newSize);
    if (newSize != oldSize)
        d.setMousePosition(currentCursorMode() == cursorMode::locked
                        ? newSize / 2
                        : d.latestMousePosition + vector2{0, newSize.y - oldSize.y});  // it stays as far from the top
    d.pixelsPerWindowUnit = {d.windowPixels.x / std::max(units[0], 1), d.windowPixels.y / std::max(units[1], 1)};
    setCursorWindow(w);
}

static void syncMousePosition(int x, int y) {
    deviceState& d = devices();
    if (currentCursorMode() == cursorMode::locked) return;
    const vector2 at{x * d.pixelsPerWindowUnit.x, d.windowPixels.y - y * d.pixelsPerWindowUnit.y};
    if (!uiIgnoresMouse()) d.setMousePosition(at);
    else if (distance(at, d.latestMousePosition) > 2 * d.pixelsPerWindowUnit.x) setCursorPositionYDown(cursorPositionYDown());
}

/// SDL names fingers by any number; the game counts them.
static std::optional<SDL_FingerID> fingerIds[deviceState::maxFingers];

static int trackFingerIndex(const SDL_TouchFingerEvent& e) {
    auto i = std::find(std::begin(fingerIds), std::end(fingerIds), e.fingerId);
    if (i == std::end(fingerIds) && e.type == SDL_FINGERDOWN) i = std::find(std::begin(fingerIds), std::end(fingerIds), std::nullopt);
    if (i == std::end(fingerIds)) return -1;
    if (e.type == SDL_FINGERUP) i->reset();
    else *i = e.fingerId;
    return static_cast<int>(i - std::begin(fingerIds));
}

static bool initializeInput() {
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER | SDL_INIT_SENSOR);
    readKeyLabels();
    for (int i = 0; i < SDL_NumSensors(); ++i)
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL) SDL_SensorOpen(i);
    return true;
}

void handleDeviceEvent(const SDL_Event& e) {
    static bool isUnfocused = false;  // motion of a locked mouse arrives then, too, and must not count
    static const bool isInitialized = initializeInput();
    (void)isInitialized;
    deviceState& d = devices();
    // A finger is a finger on a phone and the mouse anywhere else, never both.
    switch (e.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        if (!e.key.repeat) d.setKey(static_cast<int>(keyOf(e.key.keysym)), e.type == SDL_KEYDOWN);
        break;
    case SDL_KEYMAPCHANGED: readKeyLabels(); break;
    case SDL_MOUSEMOTION:
        if (d.touchPlatform && e.motion.which == SDL_TOUCH_MOUSEID) break;
        updateWindow(e.motion.windowID);
        if (!takeWarpEcho(e.motion.x, e.motion.y) && !isUnfocused)
            d.addMouseMotion({static_cast<float>(e.motion.xrel), static_cast<float>(-e.motion.yrel)});
        syncMousePosition(e.motion.x, e.motion.y);
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        if (d.touchPlatform && e.button.which == SDL_TOUCH_MOUSEID) break;
        updateWindow(e.button.windowID);
        syncMousePosition(e.button.x, e.button.y);
        const int button = e.button.button == SDL_BUTTON_RIGHT ? 1 : e.button.button == SDL_BUTTON_MIDDLE ? 2 : e.button.button - 1;
        setMouseButton(button, e.type == SDL_MOUSEBUTTONDOWN);
        break;
    }
    case SDL_MOUSEWHEEL: d.addWheelMotion(e.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -e.wheel.preciseY : e.wheel.preciseY); break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
        if (!d.touchPlatform) break;
        updateWindow(e.tfinger.windowID);
        const touchPhase phase = e.type == SDL_FINGERDOWN ? touchPhase::Began
                : e.type == SDL_FINGERUP                  ? touchPhase::Ended
                                                          : touchPhase::Moved;
        d.setTouch(trackFingerIndex(e.tfinger), phase, {e.tfinger.x * d.windowPixels.x, (1 - e.tfinger.y) * d.windowPixels.y});
        break;
    }
    case SDL_CONTROLLERDEVICEADDED: openGamepad(e.cdevice.which); break;
    case SDL_CONTROLLERDEVICEREMOVED: closeGamepad(e.cdevice.which); break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP: handlePadButton(e.cbutton); break;
    case SDL_CONTROLLERAXISMOTION: handlePadAxis(e.caxis); break;
    case SDL_SENSORUPDATE: d.acceleration = vector3{e.sensor.data[0], e.sensor.data[1], e.sensor.data[2]} / -SDL_STANDARD_GRAVITY; break;
    case SDL_WINDOWEVENT:
        if (e.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
            isUnfocused = true;
            d.setWindowFocus(false);
            std::fill(std::begin(fingerIds), std::end(fingerIds), std::nullopt);  // nobody tells when they are lifted now
        } else if (e.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) isUnfocused = false, d.setWindowFocus(true);
        updateWindow(e.window.windowID);
        break;
    default: break;
    }
}
