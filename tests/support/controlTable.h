#pragma once
#include "platform/input/devices.h"
#include "platform/scene/component.h"

/// Only for tests: records inside a component, as a table of controls holds them.
class controlTable : public component {
public:
    enum class padButton { A, B, X, Y, None = -1 };

    struct control {
        std::string Name;
        bool enabled = true;
        padButton button = padButton::A;
        int panel = 0;
        std::string touchName;
        keyCode key = keyCode::A;
    };

    struct group {
        std::string groupName;
        bool active = true;
        std::vector<shared<control>> controls;
    };

    std::vector<shared<group>> groups;
};
