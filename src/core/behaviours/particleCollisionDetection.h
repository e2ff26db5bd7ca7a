#pragma once
#include "core/eventParameters.h"
#include "platform/scene/component.h"

class particles;

/// Raises events when the particles of its object hit something.
class particleCollisionDetection : public component {
public:
    bool detectionEnabled = true;
    bool useLayermaskOnObjectsDetected = false;
    layerMask layermaskToCheck = layerMask::all;
    ref<particles> mainParticleSystem;
    bool debugCollisionPrintActive = false;
    bool useEventOnCollision = true;
    eventParameters::eventToCallWithVector3 eventOnCollision;  ///< With the place of the first hit.
    bool useEventOnCollisionWithSceneObject = false;
    eventParameters::eventToCallWithSceneObject eventOnCollisionWithSceneObject;

    void setDetectionEnabledState(bool state) { detectionEnabled = state; }

protected:
    void particlesHit(const particleHits&) override;
};
