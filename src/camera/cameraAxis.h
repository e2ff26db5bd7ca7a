#pragma once
#include "platform/scene/component.h"

class camera2_5dZoneLimitSystem;

/// One fixed view of a level, and how it behaves while a player's camera is locked to it. The camera hangs below the axis,
/// the axis below the pivot: the pivot follows, the axis turns sideways, the camera up and down. Whoever holds the record
/// may change it while it is in use.
struct cameraAxis {
    enum class numberOfAimDirection { two = 2, four = 4, eight = 8 };

    std::string name;
    ref<transform> axis, cameraPosition;  ///< Its place in the level; the camera's below that.
    ref<transform> lockedCameraPivot;     ///< The point that follows the player.
    bool useDifferentCameraFov = false;
    float fovValue = 0;  ///< 0: the free camera's.
    ref<transform> cameraTriggerParentTransform;
    std::vector<ref<transform>> triggerTransform;  ///< The places that lead to this view.

    // Following the player
    bool followPlayerPosition = false;
    bool followPlayerPositionSmoothly = false;
    float followPlayerPositionSpeed = 0;         ///< Straight: metres a second. Otherwise the time it lags behind.
    bool useLerpToFollowPlayerPosition = false;  ///< Straight, at one speed.
    bool useSeparatedVerticalHorizontalSpeed = false;
    float verticalFollowPlayerPositionSpeed = 0, horizontalFollowPlayerPositionSpeed = 0;  ///< The times they lag behind.

    // Looking at the player
    bool lookAtPlayerPosition = false;
    float lookAtPlayerPositionSpeed = 0;  ///< The share of the way in a second.
    bool useRotationLimits = false;
    vector2 rotationLimitsX{-90, 90}, rotationLimitsY{-90, 90};  ///< Up and down; to the sides, from the pivot.
    bool usePositionOffset = false;
    vector3 positionOffset;  ///< Of the point that it looks from, along the axis.

    // Coming here, and the first view of a level
    bool smoothCameraTransition = false;  ///< It glides; otherwise the picture changes at once.
    float cameraTransitionSpeed = 0;      ///< A glide takes 1 / speed seconds.
    ref<transform> cameraParentTransform;
    bool startGameWithThisView = false;
    ref<sceneObject> playerForView;  ///< The scene's main player if nobody is named.
    bool useMultiplePlayers = false;
    std::vector<ref<sceneObject>> playerForViewList;
    bool smoothTransitionAtStart = false, previoslyUseSmoohtTransitionState = false;

    // The player turns the camera
    bool cameraCanRotate = false;
    vector2 rangeAngleX{-90, 90}, rangeAngleY{-90, 90};  ///< Up and down; to the sides.
    bool useSpringRotation = false;                      ///< It returns when the hand rests.
    float springRotationDelay = 0;
    bool smoothRotation = false;
    float rotationSpeed = 0;                                        ///< The share of the way in a second.
    float originalPivotRotationY = 0, originalCameraRotationX = 0;  ///< How the level has it.

    // Zoom
    bool canUseZoom = false;
    float zoomValue = 0;                                 ///< Its field of view while zoomed in; 0: the free camera's.
    bool useZoomByMovingCamera = false;                  ///< The zoom brings the camera closer instead.
    vector2 zoomCameraOffsets;                           ///< The nearest and the farthest.
    float zoomByMovingCameraSpeed = 0;                   ///< The share of the way in a second.
    float zoomByMovingCameraAmount = 1;                  ///< For each use of the zoom.
    bool zoomByMovingCameraDirectlyProportional = true;  ///< More is farther away.

    // The player slides the camera
    bool canMoveCamera = false;
    float moveCameraSpeed = 0;
    vector2 moveCameraLimitsX{-2, 2}, moveCameraLimitsY{-2, 2};
    bool smoothCameraMovement = false;
    float smoothCameraSpeed = 0;  ///< Metres a second.
    bool useSpringMovement = false;
    float springMovementDelay = 0;

    // How the level has it
    vector3 originalCameraAxisLocalPosition;
    vector3 originalLockedCameraPivotPosition;                   ///< In the world; seen from the side, the line to walk on goes through it.
    vector3 originalCameraLocalPosition, originalCameraForward;  ///< The second in the axis's space.

    bool followFixedCameraPosition = false;  ///< The axis rides on something.
    bool changeLockedCameraDirectionOnInputReleased =
            true;               ///< Who runs on as the view changes keeps his direction until he lets go of the stick.
    bool useWaypoints = false;  ///< It follows along a rail.
    bool useRaycastToPlaceWaypoints = false;
    std::vector<ref<transform>> waypointList;
    ref<transform> waypointParentTransform;
    bool useZeroCameraTransition = false;  ///< It begins at the player, not where the level has its pivot.

    // From the side and from above it looks ahead of the player; the speeds are the times these shifts take
    bool useHorizontalOffsetOnFaceSide = false;  ///< Of one who stands.
    float horizontalOffsetOnFaceSide = 0, inputToleranceOnFaceSide = 0, horizontalOffsetOnFaceSideSpeed = 0;
    bool useHorizontalOffsetOnFaceSideOnMoving = false;
    float horizontalOffsetOnFaceSideOnMoving = 0, inputToleranceOnFaceSideOnMoving = 0, horizontalOffsetOnFaceSideOnMovingSpeed = 0;

    // A box that the player pushes along; it follows that
    bool useBoundToFollowPlayer = false;
    float heightBoundTop = 0, widthBoundRight = 0, widthBoundLeft = 0, depthBoundFront = 0, depthBoundBackward = 0;
    vector3 boundOffset;

    bool useTankControls = false;

    // From the side: one walks along a line
    bool use2_5dView = false;
    ref<transform> pivot2_5d, lookDirection2_5d;
    bool useDefaultZValue2_5d = false;                                   ///< Whoever comes in walks onto the line.
    bool moveInXAxisOn2_5d = false;                                      ///< Along the world's x; otherwise along z.
    bool reverseMovementDirection = false;                               ///< Of the cursor.
    vector2 moveCameraLimitsX2_5d{-3, 3}, moveCameraLimitsY2_5d{-3, 3};  ///< Of the cursor, around the player.
    bool use2_5dVerticalOffsetOnMove = false;                            ///< Up and down on the stick look there.
    float verticalTopOffsetOnMove = 0, verticalBottomOffsetOnMove = 0, verticalOffsetOnMoveSpeed = 0;
    bool clampAimDirections = false;
    numberOfAimDirection numberOfAimDirections = numberOfAimDirection::eight;
    bool useCircleCameraLimit2_5d = false;  ///< The cursor stays in a circle instead.
    float circleCameraLimit2_5d = 0;
    bool scaleCircleCameraLimitWithDistanceToCamera2_5d = false;
    vector2 circleCameraLimitScaleClamp2_5d;            ///< The least and the greatest radius when scaled; 0, 0: no limit.
    float adjustPlayerPositionToFixed2_5dPosition = 5;  ///< Of the walk onto the line, metres a second.
    bool moveReticleInFixedCircleRotation2_5d = true;   ///< The cursor moves only on the circle's rim.

    // From above
    bool useTopDownView = false;
    ref<transform> topDownPivot, topDownLookDirection;
    float extraTopDownYRotation = 0;
    vector2 moveCameraLimitsXTopDown{-4, 4}, moveCameraLimitsYTopDown{-3, 3};
    bool use8DiagonalAim = false;
    bool useRelativeMovementToLockedCamera = true;
    bool useCircleCameraLimitTopDown = false;
    float circleCameraLimitTopDown = 0;
    bool scaleCircleCameraLimitWithDistanceToCamera = false;
    vector2 circleCameraLimitScaleClamp;
    bool moveReticleInFixedCircleRotationTopDown = true;

    bool changeRootMotionActive = false, useRootMotionActive = true;

    // Turning about the vertical, by two keys or the look
    bool canRotateCameraHorizontally = false;
    float horizontalCameraRotationSpeed = 0;  ///< Degrees a second.
    bool useMouseInputToRotateCameraHorizontally = false;
    bool useFixedRotationAmount = false;  ///< Each press turns so far.
    float fixedRotationAmountToRight = 0, fixedRotationAmountToLeft = 0, fixedRotationAmountSpeed = 0;

    // Cursor and lock-on
    bool checkPossibleTargetsBelowCursor = true;
    bool showCameraCursorWhenNotAiming = false;
    bool useCustomPivotHeightOffset = false;  ///< From above: aims from there, also up and down.
    float customPivotOffset = 1.52f;
    float reticleOffset = 0;  ///< How far below the cursor one hits, from above.
    bool useAimAssist = true;
    bool lookOnlyIfTargetOnScreen = false, lookOnlyIfTargetVisible = false;
    /// How far the look input moves the cursor: metres from the side and from above, else hundreds of pixels.
    float moveCameraCursorSpeed = 0.1f;
    bool canUseManualLockOn = false;

    bool deactivateRootMotionOnStrafeActiveOnLockedView = false;
    bool usePointAndClickSystem = false;
    bool useSignal = false, useSignalOnEnter = false;
    event<> signalOnEnter;
    bool useSignalOnExit = false;
    event<> signalOnExit;
    bool useTransparetSurfaceSystem = false;  ///< What stands before the player fades.

    // It moves away from the player, or closer, as he goes away from a place
    bool useDistanceToTransformToMoveCameraCloserOrFarther = false;
    ref<transform> transformToCalculateDistance;
    float moveCameraCloserOrFartherSpeed = 0;  ///< The share of the way in a second.
    bool useDistanceDirectlyProportional = false;
    bool useClampCameraForwardDirection = false, useClampCameraBackwardDirection = false;
    float clampCameraBackwardDirection = 0, cameraDistanceMultiplier = 1;

    bool useCameraLimitSystem = false;
    ref<camera2_5dZoneLimitSystem> mainCamera2_5dZoneLimitSystem;
    bool disablePreviousCameraLimitSystem = false;  ///< Otherwise the limits of the last view go on in this one.
    bool canChangeCameraToFreeViewByInput = false;  ///< The player may look round freely, and come back.
    bool rotatePlayerToward2dCameraOnZoneEnter = false;
};

/// Views that belong together.
struct cameraElement {
    std::string name;
    ref<transform> parentList;
    std::vector<shared<cameraAxis>> cameraTransformList;
    bool isCurrentCameraTransform = false;
    bool setCameraToFree = false;  ///< Its triggers lead back to the free camera.
    bool showGizmo = true;
};
