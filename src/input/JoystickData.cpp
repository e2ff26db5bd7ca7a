#include "input/JoystickData.h"

const JoystickData::buttonNumbers JoystickData::joystick_default = [] {
    buttonNumbers identityMap;
    for (int button = 0; button < 16; ++button) identityMap[button] = button;
    return identityMap;
}();
const JoystickData::numbersByModel JoystickData::register_default{{"default", joystick_default}},
        JoystickData::register_windows{{"default", joystick_default}}, JoystickData::register_osx, JoystickData::register_linux;
