#pragma once
#include "platform/scene/component.h"

/// Raises its event when enough keys are held together, or pressed in the right order.
class pressMultipleKeysActionInputSystem : public component {
public:
    bool checkPressKeysEnabled = true;
    int numberOfKeysToPress = 0;
    bool resetNumberOfKeysPressedAtEnd = false;
    bool pressKeysInOrder = false;  ///< A note for designers: the operation that is bound decides.
    bool resetNumberOfKeysPressedIfNotCorrectOrder = false;
    int currentNumberOfKeysPressed = 0;
    event<> eventToUseOnKeysPressed;

    void setPressedKeyState(bool state);               ///< Of any key: true when it goes down, false when it goes up.
    void setPressedKeyStateInOrder(int pressedKeyID);  ///< The key's place in the sequence, from 0.

private:
    void triggerIfComplete();
};
