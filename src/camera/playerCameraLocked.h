#pragma once
#include "camera/cameraAxis.h"
#include "camera/cameraLimitBox.h"
#include "platform/reflection/liveFlag.h"

class uiRect;

/// A camera on a fixed view of the level: the second rig that it hangs in, the view in use, what the player has done to
/// it, and where the character aims on it.
struct playerCameraLocked {
    enum class typeOfCamera { free, locked };

    // The fixed rig: a copy of the view's own chain, pivot › axis › camera. It stays in the world when the character moves.
    ref<transform> lockedCameraElementsParent, lockedCameraPivot, lockedCameraAxis, lockedCameraPosition, auxLockedCameraAxis;
    ref<transform> lockedMainCameraTransform;          ///< Where forward and right are for who walks.
    ref<transform> lookCameraParent, lookCameraPivot;  ///< At the player …
    ref<transform> lookCameraDirection;                ///< … and the point that the character aims at, from the side and from above.
    ref<transform> clampAimDirectionTransform, lookDirectionTransform;  ///< That point in one of a few directions; where the aim begins.

    // The view in use
    typeOfCamera cameraType = typeOfCamera::free;
    bool cameraCurrentlyLocked = false, lockedCameraMoving = false;  ///< From the first lock to the return; on its way.
    shared<cameraAxis> currentLockedCameraAxisInfo;   ///< The last one handed over, also while the player looks round freely.
    shared<cameraAxis> previousLockedCameraAxisInfo;  ///< The one that is applied.
    /// A free look out of a locked zone.
    bool temporalCameraViewToLockedCameraActive = false, activatingLockedCameraByInputActive = false;
    std::string previousFreeCameraStateName;  ///< Empty on a free camera.
    liveFlag using2_5ViewActive, moveInXAxisOn2_5d, useTopDownView;
    vector3 originalLockedCameraPivotPosition;

    // What the player has done to it
    bool usingLockedZoomOn = false;
    float lockedCameraZoomMovingCameraValue = 0;
    bool rotatingLockedCameraToLeft = false, rotatingLockedCameraToRight = false;
    bool useMouseInputToRotateCameraHorizontally = false;  ///< Also where the view itself does not have it.

    // Following
    cameraLimitBox cameraLimit;
    bool useCameraLimit = false;
    vector3 currentCameraLimitPosition;
    vector3 extraPositionOffset;  ///< Of what it follows.

    // For tools: templates of fixed views to put into a level
    struct lockedCameraTemplatesTypes {
        std::string Name;
        ref<sceneObject> lockedCameraTemplate;
    };

    std::vector<shared<lockedCameraTemplatesTypes>> lockedCameraTemplatesTypesList;
    ref<sceneObject> lockedCameraSystemTemplate, lockedCameraLimitSystemTemplate;
    std::string temporaLockedCameraTemplateNmeToPlaceOnScene;

    bool followingMultipleTargets = false;
    std::vector<ref<transform>> multipleTargetsToFollowList;
    bool useMultipleTargetFov = false;  ///< The picture widens when they part; otherwise the camera rises.
    float multipleTargetsMinFov = 20, multipleTargetsMaxFov = 70, multipleTargetsFovSpeed = 40;
    float multipleTargetsYPositionSpeed = 0;  ///< Metres between them at which it has gone …
    float multipleTargetsMaxHeight = 30;      ///< … this far back.
    float multipleTargetsHeightMultiplier = 0.5f, maxMultipleTargetHeight = 30, minMultipleTargetHeight = -1;

    // Aiming
    ref<uiRect> currentLockedCameraCursor;
    layerMask layerToCheckPossibleTargetsBelowCursor{1};
    ref<sceneObject> currentTargetDetected;  ///< Under the cursor, from above.
    ref<transform> currentTargetToAim;
    bool clampAimDirections = false;
    int numberOfAimDirections = 8;
    float minDistanceToCenterClampAim = 1.2f;                    ///< Nearer than this one aims straight ahead.
    vector2 moveCameraLimitsXTopDown, moveCameraLimitsYTopDown;  ///< Of a cursor that is there without an aim.
};
