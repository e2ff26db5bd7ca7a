#pragma once
#include "platform/scene/component.h"

/// Turns the input actions of one character into calls.
class playerInputManager : public component {
public:
    bool useOnlyKeyboard = false;

    bool keyboardActive = false, usingGamepad = false, usingTouchControls = false;
    float rightTouchSensitivity = 1;

    vector2 getPlayerMouseAxis();
    vector2 getPlayerMovementAxis();
    vector2 getPlayerRawMovementAxis();
    vector2 getPlayerMovementAxisWithoutCheckingEnabled();
    vector2 getPlayerRawMovementAxisWithoutCheckingEnabled();
    void overrideInputValues(vector2 newInputValues, bool overrideState);
    void switchPlayerID(int newID);
    void checkPanelsActiveOnGamepadOrKeyboard(bool checkKeyboard);
};
