#pragma once
#include "platform/scene/layers.h"
#include "weapons/firing/shotSettings.h"

/// What one flight knows: each has its own.
struct projectileInfo : shotSettings {
    projectileInfo() {
        impactForceToVehiclesMultiplier = explosionForceToVehiclesMultiplier = 0;
        canDamageProjectileOwner = applyExplosionForceToVehicles = false;
    }

    ref<sceneObject> target;   ///< Whom it steers to.
    ref<sceneObject> owner;    ///< Who fired it, or threw it back.
    vector3 forwardDirection;  ///< Of the view at the shot.

    bool useCustomIgnoreTags = false;
    std::vector<std::string> customTagsToIgnoreList;
    layerMask targetToDamageLayer = layersCalled("Can Be Hit"), targetForScorchLayer{1};
    int impactDecalIndex = 0;
    bool useRemoteEventOnObjectsFound = false;
    std::vector<std::string> remoteEventNameList;
    bool useRemoteEventOnObjectsFoundOnExplosion = false;
    std::string remoteEventNameOnExplosion;
    bool projectilesPoolEnabled = false;
    int maxAmountOfPoolElementsOnWeapon = 0;
};
