#pragma once
#include "weapons/projectiles/projectileSystem.h"

/// Sticks in the nearest limb of the living, and flies on through the dead. Its `abilityFunctionName` is "checkObjectDetected".
class nanoBlade : public projectileSystem {
public:
    void checkObjectDetected(ref<collider> col);
};
