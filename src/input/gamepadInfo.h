#pragma once
#include "platform/scene/ref.h"
#include <string>
#include <vector>

/// What one action remembers of the triggers and the direction pad of one gamepad, which are axes: `using…` until their
/// release was reported, `…Down` until the press may be reported again.
struct gamepadAxisInfo {
    std::string Name;  ///< The action's.
    bool usingDPadXNegative = false, DPadXNegativeDown = false;
    bool usingDPadXPositive = false, DPadXPositiveDown = false;
    bool usingDPadYNegative = false, DPadYNegativeDown = false;
    bool usingDPadYPositive = false, DPadYPositiveDown = false;
    bool usingLeftTrigger = false, leftTriggerDown = false;
    bool usingRightTrigger = false, rightTriggerDown = false;
    int pressFrame = 0, releaseFrame = 0;  ///< The last ones: whoever asks in that frame hears of it.
};

/// The same for a group of actions.
struct multiGamepadAxisInfo {
    std::string Name;
    std::vector<gamepadAxisInfo> gamepadAxisInfoList;
};

/// A gamepad. Without a name it is unplugged: later ones keep their numbers.
struct gamepadInfo {
    int gamepadNumber = 0;  ///< From 1; also the number of the player who holds it.
    std::string gamepadName;
    std::vector<multiGamepadAxisInfo> multiGamepadAxisInfoList;
    std::vector<std::string> joystickButtonStringList;  ///< "joystick 1 button 0" …
    std::vector<std::string> axisButtonStringList;      ///< Left trigger, right trigger, direction pad x, y.
};

/// The connected gamepads, and what each action remembers of their axes.
struct connectedGamepads {
    std::vector<shared<gamepadInfo>> gamepadList;

#define axisButtonFlag(get, set, flag)                                                                                               \
    bool get(int numberPlayer, int multiAxesIndex, int axesIndex) { return axisInfo(numberPlayer, multiAxesIndex, axesIndex).flag; } \
    void set(int numberPlayer, bool state, int multiAxesIndex, int axesIndex) {                                                      \
        axisInfo(numberPlayer, multiAxesIndex, axesIndex).flag = state;                                                              \
    }
    axisButtonFlag(getGamePadLeftTriggersInfo, setGamepadLeftTriggersInfo, usingLeftTrigger) axisButtonFlag(getGamePadLeftTriggersInfoDown,
            setGamepadLeftTriggersInfoDown, leftTriggerDown) axisButtonFlag(getGamePadRightTriggersInfo, setGamepadRightTriggersInfo,
            usingRightTrigger) axisButtonFlag(getGamePadRightTriggersInfoDown, setGamepadRightTriggersInfoDown,
            rightTriggerDown) axisButtonFlag(getGamePadDPadXInfoNegative, setGamepadDPadXInfoNegative,
            usingDPadXNegative) axisButtonFlag(getGamePadDPadXInfoNegativeDown, setGamepadDPadXInfoNegativeDown, DPadXNegativeDown)
            axisButtonFlag(getGamePadDPadXInfoPositive, setGamepadDPadXInfoPositive, usingDPadXPositive)
                    axisButtonFlag(getGamePadDPadXInfoPositiveDown, setGamepadDPadXInfoPositiveDown, DPadXPositiveDown)
                            axisButtonFlag(getGamePadDPadYInfoNegative, setGamepadDPadYInfoNegative, usingDPadYNegative)
                                    axisButtonFlag(getGamePadDPadYInfoNegativeDown, setGamepadDPadYInfoNegativeDown, DPadYNegativeDown)
                                            axisButtonFlag(getGamePadDPadYInfoPositive, setGamepadDPadYInfoPositive, usingDPadYPositive)
                                                    axisButtonFlag(getGamePadDPadYInfoPositiveDown, setGamepadDPadYInfoPositiveDown,
                                                            DPadYPositiveDown)
#undef axisButtonFlag

                                                            protected
        : gamepadAxisInfo& axisInfo(int numberPlayer, int multiAxesIndex, int axesIndex);  ///< Throws when there is none.
};
