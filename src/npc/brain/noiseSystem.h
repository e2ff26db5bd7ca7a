#pragma once
#include "platform/scene/component.h"

/// On a thing that can be heard when it hits something.
class noiseSystem : public component {
public:
    bool useNoise = false;
};
