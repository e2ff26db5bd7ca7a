#pragma once
#include "weapons/projectiles/projectileSystem.h"

/// Hurts and pushes what it meets, and may go through several things. Its `abilityFunctionName` is "checkObjectDetected".
class plasmaCutterProjectile : public projectileSystem {
public:
    ::forceMode forceMode = ::forceMode::force;
    bool cutMultipleTimesActive = false;       ///< It flies on, as long as it has cut less than the limit.
    int cutLimit = 0, currentNumberOfCuts = 0;
    ref<transform> cutPositionTransform;       ///< Where it cuts; its own place when empty, as below.
    ref<transform> cutDirectionTransform;      ///< Pushes forward.
    bool activateDamageOnSlice = false;
    float damageAmountToApplyOnSlice = 0;
    bool ignoreShieldOnDamage = true;
    bool canActivateReactionSystemTemporally = false;
    int damageReactionID = -1, damageTypeID = -1;
    bool applyForcesOnObjectsDetected = false;
    float addForceMultiplier = 0;              ///< For each kilogram.
    bool applyImpactForceToVehicles = false;
    float impactForceToVehiclesMultiplier = 0;
    bool checkObjectLayerAndTagToApplyForces = false;   ///< Only these are pushed:
    layerMask targetToApplyForceLayer;
    std::vector<std::string> tagetToApplyForceTagList;

    void checkObjectDetected(ref<collider> col);
    void processObject(ref<sceneObject> obj, ref<collider> objectCollider, vector3 slicePosition);
    void checkForceToApplyOnObject(ref<sceneObject> obj);
    void resetProjectile() override;

private:
    const transform& placeOf(const ref<transform>&) const;
};
