#pragma once
#include "platform/scene/component.h"

class projectileSystem;

/// Catches projectiles, and can throw them back. Its collider must be on the layer that their `armorSurfaceLayer` names.
class armorSurfaceSystem : public component {
public:
    bool armorActive = true;
    ref<sceneObject> armorOwner;  ///< Whose they are when they fly back; its own object when empty.
    std::vector<ref<projectileSystem>> projectilesStored;

    void addProjectile(ref<projectileSystem> newProjectile);
    bool thereAreProjectilesStored() const;
    void throwProjectilesStored(vector3 fallbackTarget);  ///< Back at whoever fired them; toward this point if he is gone.
    void removeProjectilesStored();                       ///< Destroys them.

    bool isArmorEnabled() const { return armorActive; }

protected:
    void start() override {
        if (!armorOwner) armorOwner = &object();
    }
};
