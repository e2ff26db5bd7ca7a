#pragma once
#include "platform/scene/component.h"

/// A button on the screen that stands for an input action.
class touchButtonListener : public component {
public:
    bool pressedDown = false, pressedUp = false;  ///< In this frame.
    bool pressed = false;

    void setButtonColorVisibleState(bool state);
    void setButtonIconComponent();
};
