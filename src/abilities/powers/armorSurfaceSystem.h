#pragma once
#include "platform/scene/component.h"

class projectileSystem;

/// Catches projectiles, and can throw them back.
class armorSurfaceSystem : public component {
public:
    void addProjectile(ref<projectileSystem> newProjectile);
};
