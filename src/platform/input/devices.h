#pragma once
// What the player's hands do: keys, mouse, fingers, gamepads. All of it stands still during a frame.
// Inside a physics step the same calls tell what happened since the last step, so a step misses nothing either.
#include "platform/math/math.h"
#include <string>
#include <string_view>
#include <vector>

#define buttonsOfGamepad(n, first)                                                                                                       \
    Joystick##n##Button0 = first, Joystick##n##Button1, Joystick##n##Button2, Joystick##n##Button3, Joystick##n##Button4,                \
    Joystick##n##Button5, Joystick##n##Button6, Joystick##n##Button7, Joystick##n##Button8, Joystick##n##Button9, Joystick##n##Button10, \
    Joystick##n##Button11, Joystick##n##Button12, Joystick##n##Button13, Joystick##n##Button14, Joystick##n##Button15,                   \
    Joystick##n##Button16, Joystick##n##Button17, Joystick##n##Button18, Joystick##n##Button19

/// Keys, mouse buttons and gamepad buttons. Files store the numbers: they stay as they are.
enum class keyCode {
    None = 0,
    Backspace = 8,
    Tab = 9,
    Clear = 12,
    Return = 13,
    Pause = 19,
    Escape = 27,
    Space = 32,
    Exclaim,
    DoubleQuote,
    Hash,
    Dollar,
    Percent,
    Ampersand,
    Quote,
    LeftParen,
    RightParen,
    Asterisk,
    Plus,
    Comma,
    Minus,
    Period,
    Slash,
    Alpha0 = 48,
    Alpha1,
    Alpha2,
    Alpha3,
    Alpha4,
    Alpha5,
    Alpha6,
    Alpha7,
    Alpha8,
    Alpha9,
    Colon = 58,
    Semicolon,
    Less,
    Equals,
    Greater,
    Question,
    At,
    LeftBracket = 91,
    Backslash,
    RightBracket,
    Caret,
    Underscore,
    BackQuote,
    A = 97,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    LeftCurlyBracket = 123,
    Pipe,
    RightCurlyBracket,
    Tilde,
    Delete,
    Keypad0 = 256,
    Keypad1,
    Keypad2,
    Keypad3,
    Keypad4,
    Keypad5,
    Keypad6,
    Keypad7,
    Keypad8,
    Keypad9,
    KeypadPeriod = 266,
    KeypadDivide,
    KeypadMultiply,
    KeypadMinus,
    KeypadPlus,
    KeypadEnter,
    KeypadEquals,
    UpArrow = 273,
    DownArrow,
    RightArrow,
    LeftArrow,
    Insert,
    Home,
    End,
    PageUp,
    PageDown,
    F1 = 282,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    F13,
    F14,
    F15,
    Numlock = 300,
    CapsLock,
    ScrollLock,
    RightShift,
    LeftShift,
    RightControl,
    LeftControl,
    RightAlt,
    LeftAlt,
    RightCommand = 309,
    LeftCommand,
    LeftWindows,
    RightWindows,
    AltGr,
    Help = 315,
    Print,
    SysReq,
    Break,
    Menu,
    Mouse0 = 323,
    Mouse1,
    Mouse2,
    Mouse3,
    Mouse4,
    Mouse5,
    Mouse6,  // left, right, middle, further ones
    buttonsOfGamepad(1, 350),
    buttonsOfGamepad(2, 370),
    buttonsOfGamepad(3, 390),
    buttonsOfGamepad(4, 410),
    buttonsOfGamepad(5, 430),
    buttonsOfGamepad(6, 450),
    buttonsOfGamepad(7, 470),
    buttonsOfGamepad(8, 490)
};
#undef buttonsOfGamepad

const std::vector<keyCode>& allKeys();  ///< Ascending by number.
std::string_view keyName(keyCode);      ///< "A", "LeftShift", "Alpha5", "Joystick1Button3"; empty when there is no such key.
/// None when there is no such key. Also understands any case, the digits "0" to "9" and "joystick 1 button 3".
keyCode keyNamed(std::string_view);

/// A gamepad's button: gamepads count from 1, their buttons from 0.
constexpr keyCode gamepadButton(int gamepad, int button) {
    constexpr int first = static_cast<int>(keyCode::Joystick1Button0), buttonCount = static_cast<int>(keyCode::Joystick2Button0) - first;
    return static_cast<keyCode>(first + (gamepad - 1) * buttonCount + button);
}

bool keyIsDown(keyCode);
bool keyWentDown(keyCode);  ///< In this frame. A press shorter than a frame is down in one frame and up in the next.
bool keyWentUp(keyCode);

inline bool keyIsDown(std::string_view name) { return keyIsDown(keyNamed(name)); }

inline bool keyWentDown(std::string_view name) { return keyWentDown(keyNamed(name)); }

inline bool keyWentUp(std::string_view name) { return keyWentUp(keyNamed(name)); }

bool anyKeyWentDown();

/// "Horizontal" and "Vertical" (keys), "Mouse X", "Mouse Y" (motion), "Mouse ScrollWheel" (notches); of gamepad 1: "Horizontal X1",
/// "Vertical Y1", "Mouse X1", "Mouse Y1" (its sticks), "Left Trigger 1", "Right Trigger 1", "DPad X1", "DPad Y1" (up is
/// negative). Exactly 0 at rest; 0 for any other name.
float axisValue(std::string_view name);
float rawAxisValue(std::string_view name);  ///< The keys' axes at once, not gliding to their value.

vector2 mousePosition();  ///< Pixels from the bottom left of the window.

enum class touchPhase { Began, Moved, Stationary, Ended, Canceled };

struct touchRecord {
    touchPhase phase = touchPhase::Canceled;
    int fingerId = -1;  ///< 0 to 9; the same from its beginning to its end.
    vector2 position;   ///< Pixels from the bottom left of the window.
};

const std::vector<touchRecord>& touches();  ///< In the order in which they began.
touchRecord touchAt(int index);             ///< A cancelled one without a finger when there are not so many.
bool isTouchPlatform();                     ///< Android or iPhone.

const std::vector<std::string>& gamepadNames();  ///< Gamepad 1 first; an empty name is a free place.
vector3 deviceAcceleration();                    ///< Of a phone, in g: (0, -1, 0) when it is held upright. Zero without a sensor.

/// The system's pointer.
enum class cursorMode { free, locked, confined };
void setCursorMode(cursorMode);  ///< Locked: it stays in the middle of the window, and its motion can still be read.
cursorMode currentCursorMode();
void setCursorVisible(bool);
bool cursorIsVisible();
vector2 cursorPositionYDown();               ///< Pixels from the top left of the window, y down.
void setCursorPositionYDown(vector2);        ///< Is no motion of the mouse.
void setMouseButton(int button, bool down);  ///< Of the mouse, or of a pointer steered by a gamepad.
/// Of two players one steers the pointer by gamepad: the other one's mouse neither moves it nor presses what is under it.
void setUiIgnoresMouse(bool);
bool uiIgnoresMouse();
keyCode uiClickKey();  ///< Clicks on the UI: `Mouse0`, or `Mouse6` while the mouse is ignored.
bool gameHasFocus();
