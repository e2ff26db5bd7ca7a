#pragma once
#include "platform/scene/component.h"

class projectileSystem;

/// Catches projectiles, and can throw them back. It stands on a collider of the layer for that.
class armorSurfaceSystem : public component {
public:
    bool armorActive = true;
    ref<sceneObject> armorOwner;                       ///< Whose they are when they fly back; its own object when empty.
    std::vector<ref<projectileSystem>> projectilesStored;

    void addProjectile(ref<projectileSystem> newProjectile);
    bool thereAreProjectilesStored() const;
    void throwProjectilesStored(vector3 throwDirection);   ///< At whoever fired them; who is gone leaves them this point to fly to.
    void removeProjectilesStored();                    ///< Nothing holds them any more.
    bool isArmorEnabled() const { return armorActive; }

protected:
    void start() override { if (!armorOwner) armorOwner = &object(); }
};
