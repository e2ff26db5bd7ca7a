#pragma once
#include "platform/scene/asset.h"
#include <vector>

/// A setting of the player's own, by name.
struct playerPrefsCustomInfo {
    std::string Name;
    bool valueIsFloat = false;
    float floatValue = 0;
    bool boolValue = false;
};

/// Such settings in a file, for tools.
class playerPrefsCustomData : public asset {
public:
    std::vector<shared<playerPrefsCustomInfo>> playerPrefsCustomInfoList;
};
