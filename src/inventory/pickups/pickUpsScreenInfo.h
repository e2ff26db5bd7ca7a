#pragma once
#include "platform/scene/component.h"

/// Tells the player what was picked up.
class pickUpsScreenInfo : public component {
public:
    void recieveInfo(const std::string& info);
};
