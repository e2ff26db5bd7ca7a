#pragma once
#include "platform/scene/component.h"

/// What a thing is made of, for blades and arrows that meet it.
class meleeAttackSurfaceInfo : public component {
public:
    std::string surfaceName;
};
