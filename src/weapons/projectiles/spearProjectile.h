#pragma once
#include "weapons/projectiles/projectileSystem.h"

class ragdollActivator;

/// Whom it kills in one shot it takes along, until a wall stops both. Its `abilityFunctionName` is "checkObjectDetected".
class spearProjectile : public projectileSystem {
public:
    layerMask layer{1};                       ///< Walls.
    float rayDistance = 1;                    ///< This close to a wall the body is pinned.
    float extraDistanceRaycast = 5;           ///< This near, it flies as fast as it was thrown …
    float carryinRagdollSpeedMultiplier = 0;  ///< … and before at this share of it.
    bool carryingRagdoll = false, surfaceFound = false, firstSurfaceDetected = false;
    ref<ragdollActivator> currentRagdoll;
    ref<transform> currentRagdollRootMotion;
    vector3 previousVelocity, surfacePoint;

    void checkObjectDetected(ref<collider> col);
    void resetProjectile() override;

protected:
    void frame() override;
    void switchedOff() override;

private:
    void carryRagdoll(ref<ragdollActivator>);
    void dropRagdoll();
    float wallDistance() const;
};
