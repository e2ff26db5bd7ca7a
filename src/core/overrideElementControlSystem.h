#pragma once
#include "platform/scene/component.h"

/// Lets a player steer another thing from afar.
class overrideElementControlSystem : public component {
public:
    void stopOverride();
};
