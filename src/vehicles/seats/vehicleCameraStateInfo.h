#pragma once
#include "camera/externalShakeInfo.h"
#include "platform/scene/transform.h"

/// One view of a vehicle's camera: a pivot, and a camera behind it.
struct vehicleCameraStateInfo {
    std::string name;
    bool enabled = false;  ///< The key for another view finds it.
    ref<transform> pivotTransform, cameraTransform;
    bool firstPersonCamera = false;
    bool useRotationInput = false;               ///< The player looks around.
    vector2 xLimits, yLimits;                    ///< How far up and down, and in first person to the left and right; degrees.
    bool rotateMainCameraOnFirstPerson = false;  ///< One looks to the side without end.
    bool cameraFixed = false;                    ///< It turns after the vehicle by itself.
    bool useIdentityRotation = false;            ///< It never turns, and stands upright on the vehicle's ground.
    bool smoothTransition = false;
    bool canUnlockCursor = false;
    bool useCameraSteer = false;             ///< The vehicle goes where one looks.
    bool useDeadZoneForCameraSteer = false;  ///< Not before one looks so far aside:
    float deadZoneAngle = 0;
    bool useNewCameraFov = false;
    float newCameraFov = 0;
    bool canUseZoom = true;
    float zoomSpeed = 120, zoomFovValue = 17;
    float verticalRotationSpeedZoomIn = 2.5f, horizontalRotationSpeedZoomIn = 2.5f;
    float originalDist = 0;  ///< As data has them, found at the start.
    vector3 originalPivotPosition;
};

/// How hits shake the picture, in each view.
struct shakeSettingsInfo : shakePerView {
    bool useDamageShake = false;
};
