#include "input/touch/MouseOperations.h"
#include "platform/input/devices.h"

void MouseOperations::SetCursorPosition(int X, int Y) { setCursorPositionYDown({static_cast<float>(X), static_cast<float>(Y)}); }

MouseOperations::MousePoint MouseOperations::GetCursorPosition() {
    const vector2 position = cursorPositionYDown();
    return {toInt(position.x), toInt(position.y)};
}

void MouseOperations::MouseEvent(MouseEventFlags value) {
    using enum MouseEventFlags;
    lastEventFrame = gameTime().frame;
    if (value == LeftDown || value == LeftUp) isLeftHeld = value == LeftDown;
    switch (value) {
    case MouseEventFlags::LeftDown:
        return setMouseButton(clickButton = static_cast<int>(uiClickKey()) - static_cast<int>(keyCode::Mouse0), true);
    case MouseEventFlags::LeftUp: return setMouseButton(clickButton, false);
    case MouseEventFlags::RightDown: return setMouseButton(1, true);
    case MouseEventFlags::RightUp: return setMouseButton(1, false);
    case MouseEventFlags::MiddleDown: return setMouseButton(2, true);
    case MouseEventFlags::MiddleUp: return setMouseButton(2, false);
    case MouseEventFlags::Move:
    case MouseEventFlags::Absolute: break;  // SetCursorPosition does that
    }
}
