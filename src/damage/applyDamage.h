#pragma once
#include "platform/scene/sceneObject.h"

/// Through here passes all damage.
class applyDamage {
public:
    /// The character or vehicle that a part belongs to; empty when it is none's.
    static ref<sceneObject> getCharacterOrVehicle(ref<sceneObject> objectToCheck);
    /// Tells every NPC within the radius of a noise.
    static void sendNoiseSignal(float noiseRadius, vector3 noisePosition, layerMask noiseLayer, float noiseDecibels, bool showNoiseDetectionGizmo);
};
