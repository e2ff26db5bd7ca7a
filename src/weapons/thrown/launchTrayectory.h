/*
 * Holds the settings and state of an aiming arc that is redrawn while parableEnabled is set.
 * Switching the component off goes through changeParableState too, so the line goes with it.
 */
#pragma once
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

class lineDrawer;
class playerCamera;

/// Draws the arc from a hand or a muzzle to where one looks.
class launchTrayectory : public component {
public:
    layerMask layer = layersCalled("Can Be Hit");
    // Both start at 0 and have to be set before an arc can be seen: a width above 0 and at least 2
    // points.
    float width = 0, numberOfPoints = 0;
    bool animateTexture = false;
    float animationSpeed = 0, tillingOffset = 0;
    color textureColor;
    bool raycastCheckingEnabled = true;
    // If off, the line is hidden whenever the cast hits nothing.
    bool useMaxDistanceWhenNoSurfaceFound = false;
    float maxDistanceWhenNoSurfaceFound = 0;
    bool checkIfLockedCameraActive = false;
    bool showGizmo = false;  ///< For editors.
    ref<playerCamera> mainPlayerCamera;
    // Nothing is drawn until all three are set.
    ref<transform> shootPosition, character, mainCameraTransform;
    ref<::lineDrawer> lineRenderer;
    bool parableEnabled = false;

    void changeParableState(bool state);

    void setMainCameraTransform(ref<transform> newCameraTransform) { mainCameraTransform = newCameraTransform; }

protected:
    void created() override;
    void beforeDrawing() override;

    void switchedOff() override { changeParableState(false); }

private:
    bool findArcEnd(vector3 start, vector3& end) const;
    void updateLineMaterial(float hitDistance);
    vector3 getParablePoint(vector3 start, vector3 end, float t) const;
    // Carried from frame to frame, so the texture moves on smoothly.
    float currentAnimationOffset = 0;
};
