#pragma once
#include "platform/math/math.h"
#include <string>

/// Where the camera of a named state stands, how far it looks up and down, and how wide.
struct cameraStateInfo {
    std::string Name;
    vector3 camPositionOffset;          ///< Of the camera from the pivot; behind it z is negative.
    vector3 pivotPositionOffset;        ///< Of the pivot from the character's feet.
    vector3 pivotParentPositionOffset;  ///< Of the rig from the character, along the rig's own axes.
    vector2 yLimits;                    ///< Lowest and highest pitch, degrees; looking down is positive.
    float initialFovValue = 0, fovTransitionSpeed = 10;
    float maxFovValue = 0;   ///< While running or boosting.
    float minFovValue = 17;  ///< While zoomed in.
    bool showGizmo = false;
    color gizmoColor;
    vector3 originalCamPositionOffset;  ///< As configured; the mouse wheel moves the camera about it.

    bool leanEnabled = false;
    float maxLeanAngle = 0, leanSpeed = 0, leanResetSpeed = 0, leanRaycastDistance = 0, leanAngleOnSurfaceFound = 0, leanHeight = 0;

    bool headTrackActive = true;
    bool lookInPlayerDirection = false;  ///< Turns by itself to where the character faces.
    float lookInPlayerDirectionSpeed = 0;
    bool allowRotationWithInput = false;
    float timeToResetRotationAfterInput = 0;
    bool useYLimitsOnLookAtTargetActive = false;
    vector2 YLimitsOnLookAtTargetActive{-20, 30};
    bool cameraCollisionActive = true;
    float pivotRotationOffset = 0;  ///< Pitch to begin with, and to return to.

    /// Moves the offsets and limits that fraction of the way; the rest is taken at once. 0: all at once.
    void assignCameraStateValues(const cameraStateInfo& from, float lerpFactor);
};
