#pragma once
#include <string>
#include <unordered_map>

/// Which number each gamepad button has on the models that number theirs otherwise. "default" is every other model.
struct JoystickData {
    using buttonNumbers = std::unordered_map<int, int>;
    using numbersByModel = std::unordered_map<std::string, buttonNumbers>;
    static const buttonNumbers joystick_default;
    static const numbersByModel register_default, register_windows, register_osx, register_linux;
};
