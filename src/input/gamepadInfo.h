#pragma once
#include <memory>
#include <string>
#include <vector>

/// What one action remembers of the triggers and the direction pad of one gamepad, which are axes: `using…` until their
/// release was told, `…Down` until the press may be told again.
struct gamepadAxisInfo {
    std::string Name;                          ///< The action's.
    bool usingDPadXNegative = false, DPadXNegativeDown = false;
    bool usingDPadXPositive = false, DPadXPositiveDown = false;
    bool usingDPadYNegative = false, DPadYNegativeDown = false;
    bool usingDPadYPositive = false, DPadYPositiveDown = false;
    bool usingLeftTrigger = false, leftTriggerDown = false;
    bool usingRightTrigger = false, rightTriggerDown = false;
};

/// The same for a group of actions.
struct multiGamepadAxisInfo {
    std::string Name;
    std::vector<gamepadAxisInfo> gamepadAxisInfoList;
};

/// A connected gamepad.
struct gamepadInfo {
    int gamepadNumber = 0;                     ///< From 1; also the number of the player who holds it.
    std::string gamepadName;
    std::vector<multiGamepadAxisInfo> multiGamepadAxisInfoList;
    std::vector<std::string> joystickButtonStringList;  ///< "joystick 1 button 0" …
    std::vector<std::string> axisButtonStringList;      ///< Left trigger, right trigger, direction pad x, y.
};
