#pragma once
#include "platform/time/clock.h"

/// The system's pointer: where it is, and clicks that no mouse made.
class MouseOperations {
public:
    /// Pixels from the top left of the window.
    struct MousePoint {
        int X = 0, Y = 0;
    };
    enum class MouseEventFlags {
        Move = 1,
        LeftDown = 2,
        LeftUp = 4,
        RightDown = 8,
        RightUp = 0x10,
        MiddleDown = 0x20,
        MiddleUp = 0x40,
        Absolute = 0x8000
    };

    static void SetCursorPosition(int X, int Y);

    static void SetCursorPosition(MousePoint point) { SetCursorPosition(point.X, point.Y); }

    static MousePoint GetCursorPosition();
    static void MouseEvent(MouseEventFlags value);  ///< A button goes down or up where the pointer is.

    /// While held, and in the frame after it.
    static bool hasSimulatedClick() { return isLeftHeld || (lastEventFrame > 0 && gameTime().frame <= lastEventFrame + 1); }

private:
    inline static std::uint64_t lastEventFrame = 0;
    inline static bool isLeftHeld = false;
    inline static int clickButton = 0;  // what `LeftDown` sent
};
