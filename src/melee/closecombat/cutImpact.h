#pragma once
#include "platform/math/math.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/ref.h"
#include <string>
#include <vector>

class material;
class sceneObject;

/// What a blade or a beam does to what it meets: it hurts and pushes things that it doesn't cut.
struct cutImpact {
    ref<material> defaultSliceMaterial;          ///< Of cut faces, where the surface names none.
    float forceToApplyToCutPart = 0;             ///< Drives the pieces apart.
    ::forceMode forceMode = ::forceMode::force;  ///< Of all pushes.
    bool activateDamageOnSlice = false;
    float damageAmountToApplyOnSlice = 0;
    bool ignoreShieldOnDamage = true;
    bool canActivateReactionSystemTemporally = false;
    int damageReactionID = -1, damageTypeID = -1;
    bool applyForcesOnObjectsDetected = false;
    float addForceMultiplier = 0;  ///< For each kilogram.
    bool applyImpactForceToVehicles = false;
    float impactForceToVehiclesMultiplier = 0;
    bool checkObjectLayerAndTagToApplyForces = false;  ///< Only these are pushed:
    layerMask targetToApplyForceLayer = layerMask::all;
    std::vector<std::string> tagetToApplyForceTagList;

protected:
    struct cutInfo {
        vector3 forward, position;  ///< Of the blade.
        vector3 pushDirection;
        ref<sceneObject> attacker, blade;
    };

    void damageAndPush(const ref<sceneObject>& target, const cutInfo&) const;
    void push(const ref<sceneObject>& target, vector3 direction) const;
};
