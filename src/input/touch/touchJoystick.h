#pragma once
#include "platform/scene/component.h"

/// An analogue stick on the screen.
class touchJoystick : public component {
public:
    static bool checkTouchPlatform();          ///< The game runs on a phone.
};
