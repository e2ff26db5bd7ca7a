#pragma once
#include "platform/scene/sceneObject.h"

/// Through here passes all damage.
class applyDamage {
public:
    /// The character or vehicle that a part belongs to; empty when it is none's.
    static ref<sceneObject> getCharacterOrVehicle(ref<sceneObject> objectToCheck);
};
