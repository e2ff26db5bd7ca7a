#pragma once
#include "platform/scene/scene.h"

/// For tools: a pickup made of a weapon does without these parts.
class weaponPartstToRemoveOnPickupCreation : public component {
public:
    std::vector<ref<sceneObject>> objectListToRemove;

    void removeWeaponObjects() {
        for (const auto& part : std::exchange(objectListToRemove, {})) {
            if (!part) continue;
            logInformation("destroy " + part->name);
            world().destroyNow(part);
        }
    }
};
