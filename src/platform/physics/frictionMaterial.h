#pragma once
#include "platform/scene/asset.h"

/// How a surface holds on to others and throws them back.
class frictionMaterial : public asset {
public:
    float friction = 0.6f;  ///< 0 glides along anything, whatever the other surface is like.
    float bounciness = 0;   ///< 1 returns all of the speed. The bouncier of two surfaces decides.
};
