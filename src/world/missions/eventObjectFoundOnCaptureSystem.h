#pragma once
#include "platform/math/shapes.h"
#include "platform/physics/rayHit.h"
#include "platform/scene/component.h"

/// An object that wants to be photographed, or found by a ray.
class eventObjectFoundOnCaptureSystem : public component {
public:
    bool eventEnabled = true;
    bool callEventMultipleTimes = false;  ///< Otherwise once.
    bool eventTriggered = false;
    event<> eventToCallOnCapture;

    void callEventOnCapture();
};

/// Tells the first thing in the way that it has been photographed. It looks through triggers, unless they wait for that themselves.
void notifyPhotographed(const ray& view, float length, layerMask);

/// Looks along a ray when it is asked to, and tells what it meets.
class eventObjectFoundOnRaycastSystem : public component {
public:
    bool checkObjectsEnabled = true;
    ref<transform> raycastTransform;
    float rayDistanceToCheckObjectFound = 0;
    layerMask layerToCheckObjectFound{1};
    bool useEventToCallObjecObjectDetected = false;
    event<> eventToCallOnObjectDetected;
    rayHit hit;

    void checkObjectWithRaycast();

    void setRaycastTransform(ref<transform> newTransform) { raycastTransform = newTransform; }
};
