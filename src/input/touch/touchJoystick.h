#pragma once
#include "platform/input/devices.h"
#include "platform/scene/component.h"

/// An analogue stick on the screen.
class touchJoystick : public component {
public:
    vector2 currentAxisValue;
    bool touching = false;                     ///< A finger holds it.

    static bool checkTouchPlatform();          ///< The game runs on a phone.
    static touchRecord convertMouseIntoFinger();  ///< Finger 11.
    vector2 getRawAxis() const;                ///< The sign of each component.
    void setJoystickColorVisibleState(bool state);
};
