#pragma once
#include "platform/input/devices.h"
#include "platform/scene/component.h"

/// Only for tests: records as a table of controls and a saved game hold them.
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
        std::vector<std::shared_ptr<control>> controls;
    };
    std::vector<std::shared_ptr<group>> groups;
};

struct savedMission {
    std::string title;
    float progress = 0;
    std::int64_t savedAt = 0;
    std::vector<bool> done;
    std::vector<std::string> notes;
};

/// It can hold its own kind.
struct savedBranch {
    int number = 0;
    std::vector<std::shared_ptr<savedBranch>> branches;
};
