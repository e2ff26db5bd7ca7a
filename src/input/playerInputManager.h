#pragma once
#include "platform/scene/component.h"

/// Turns the input actions of one character into calls.
class playerInputManager : public component {
public:
    bool useOnlyKeyboard = false;

    void switchPlayerID(int newID);
    void checkPanelsActiveOnGamepadOrKeyboard(bool checkKeyboard);
};
