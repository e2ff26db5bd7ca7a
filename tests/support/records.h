#pragma once
#include "platform/scene/ref.h"
#include <cstdint>
#include <string>
#include <vector>

/// Only for tests: records as saved games hold them.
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
    std::vector<shared<savedBranch>> branches;
};
