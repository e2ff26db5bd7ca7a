#pragma once
#include "platform/scene/component.h"

/// What an object sounds like underfoot: "Wood".
class footStepSurfaceSystem : public component {
public:
    std::string surfaceName;

    std::string getSurfaceName() const { return surfaceName; }
};
