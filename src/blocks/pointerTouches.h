#pragma once
#include "platform/input/devices.h"
#include <span>

/// The mouse as a finger that never leaves the screen; its number is 11.
inline touchRecord mouseAsTouch() {
    const touchPhase phase = keyWentDown(uiClickKey()) ? touchPhase::Began
            : keyWentUp(uiClickKey())                  ? touchPhase::Ended
                                                       : touchPhase::Moved;
    return {phase, 11, mousePosition()};
}

/// All fingers of this frame; where the game has no touch screen, the mouse in their place.
inline std::span<const touchRecord> pointerTouches() {
    if (isTouchPlatform()) return touches();
    static touchRecord mouse;
    mouse = mouseAsTouch();
    return {&mouse, 1};
}
