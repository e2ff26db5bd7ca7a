#pragma once
#include "camera/cameraStateInfo.h"
#include "platform/scene/component.h"

/// What designers set on a camera rig, beside its named states. Distances in metres, times in seconds, angles in
/// degrees, speeds a second. The rig keeps the first value of whatever can be changed in play and restored.
struct playerCameraSettings {
    enum class sideToAim { Right = 1, Left = -1 };
    enum class cameraRotationType { vertical, horizontal, free };

    struct cameraSettings {
        layerMask layer{1};            ///< What the camera keeps out of.
        bool useAcelerometer = false;  ///< Tilting the device turns the view while aiming.
        bool zoomEnabled = false, moveAwayCameraEnabled = false;
        bool enableMoveAwayInAir = true;  ///< The view widens while running and boosting.
        bool enableShakeCamera = true;
        bool showCameraGizmo = true;
        float gizmoRadius = 0;
        color gizmoLabelColor, linesColor;
        bool shakingCameraActive = false, accelerateShaking = false;
    };

    struct cameraStateEventInfo {
        std::string Name;
        event<> eventOnCameraStart, eventOnCameraEnd;
    };

    /// One range of distances that the mouse wheel goes through, from near to far.
    struct cameraMouseWheelStates {
        std::string Name;  ///< The camera state taken on entering it.
        vector2 cameraDistanceRange;
        bool changeCameraIfDistanceChanged = false;  ///< Beyond the next distance it leads on to its neighbour.
        float minCameraDistanceToChange = 0;
        bool changeToAboveCameraState = false;  ///< The one before it; otherwise the one after it.
        bool changeCameraFromAboveStateWithName = false, changeCameraFromBelowStateWithName = false;
        bool isFirstPerson = false, isCurrentCameraState = false;
        event<> eventFromAboveCameraState, eventFromBelowCameraState;
    };

    /// A slow drift of the look, for a drunk or a tired character.
    struct cameraNoiseState {
        std::string Name;
        vector2 noiseAmount, noiseSpeed;  ///< Sideways and up.
        vector2 currentNoise;
        float roughness = 0;  ///< How fast it goes through its pattern.
    };

    // States
    std::string defaultThirdPersonStateName = "Third Person", defaultFirstPersonStateName = "First Person";
    std::string defaultThirdPersonCrouchStateName = "Third Person Crouch", defaultFirstPersonCrouchStateName = "First Person Crouch";
    std::string defaultThirdPersonAimRightStateName = "Aim Right", defaultThirdPersonAimLeftStateName = "Aim Left";
    std::string defaultMoveCameraAwayStateName = "Move Away", defaultLockedCameraStateName = "Locked Camera";
    std::string defaultAICameraStateName = "AI Camera", defaultVehiclePassengerStateName = "Vehicle Passenger";
    std::vector<shared<cameraStateInfo>> playerCameraStates;
    float smoothBetweenState = 0.1f;  ///< The share of the way that it glides in each physics step.
    bool useEventsOnCameraStateChange = false;
    std::vector<shared<cameraStateEventInfo>> cameraStateEventInfoList;
    cameraSettings settings;

    // Look
    float firstPersonVerticalRotationSpeed = 5, firstPersonHorizontalRotationSpeed = 5;  ///< Degrees for each unit of look input.
    float thirdPersonVerticalRotationSpeed = 5, thirdPersonHorizontalRotationSpeed = 5;
    bool useSmoothCameraRotation = false, useSmoothCameraRotationThirdPerson = false, useSmoothCameraRotationFirstPerson = false;
    float smoothCameraRotationSpeedVerticalThirdPerson = 10, smoothCameraRotationSpeedHorizontalThirdPerson = 10;
    float smoothCameraRotationSpeedVerticalFirstPerson = 10, smoothCameraRotationSpeedHorizontalFirstPerson = 10;
    bool horizontalCameraLimitActiveOnGround = true, horizontalCameraLimitActiveOnAir = true;  ///< The pitch keeps its limits.
    bool resetCameraRotationAfterTime = false;  ///< Without look input it turns back behind the character.
    float timeToResetCameraRotation = 5, resetCameraRotationSpeed = 2;
    bool canRotateForwardOnZeroGravityModeOn = false;
    float rotateForwardOnZeroGravitySpeed = 2;
    float AccelerometerUpdateInterval = 0.01f, LowPassKernelWidthInSeconds = 0.001f;
    bool useEventOnMovingLockedCamera = false, useEventOnFreeCamereToo = false;
    event<> eventOnStartMovingLockedCamera, eventOnKeepMovingLockedCamera, eventOnStopMovingLockedCamera;
    cameraRotationType cameraRotationMode = cameraRotationType::free;
    bool setExtraCameraRotationEnabled = true;  ///< The look behind.
    float extraCameraRotationAmount = 180, extraCameraRotationSpeed = 3;
    bool useCameraForwardDirection = true;  ///< The look behind counts from the view, not the body.
    std::vector<shared<cameraNoiseState>> cameraNoiseStateList;

    // Following
    float movementLerpSpeed = 5;
    bool useSmoothCameraFollow = false;
    float smoothCameraFollowSpeed = 0.1f, smoothCameraFollowSpeedOnAim = 0.02f;  ///< How long it lags behind.
    float smoothCameraFollowMaxDistance = 5, smoothCameraFollowMaxDistanceSpeed = 0.5f;
    bool regularMovementOnBulletTime = false, useUnscaledTimeOnBulletTime = false;

    // Walls and leaning
    float maxCheckDist = 0.1f;               ///< How far it stays off walls.
    float extraCameraCollisionDistance = 0;  ///< How far beyond its place it notices them.
    bool cameraCollisionAlwaysActive = true;
    bool leanInputEnabled = true;

    // Views, aiming, zoom
    bool changeCameraViewEnabled = true, pausePlayerCameraViewChange = false;
    bool useEventOnThirdFirstPersonViewChange = false;
    event<> setFirstPersonEvent, setThirdPersonEvent, setFirstPersonInEditorEvent, setThirdPersonInEditorEvent;
    bool changeCameraSideActive = true;  ///< While aiming the view input changes shoulders.
    float zoomSpeed = 120, fovChangeSpeed = 30;
    float firstPersonVerticalRotationSpeedZoomIn = 2.5f, firstPersonHorizontalRotationSpeedZoomIn = 2.5f;
    float thirdPersonVerticalRotationSpeedZoomIn = 2.5f, thirdPersonHorizontalRotationSpeedZoomIn = 2.5f;
    bool moveCameraPositionWithMouseWheelActive = false, cameraPositionMouseWheelEnabled = true;
    float moveCameraPositionBackwardWithMouseWheelSpeed = 0.3f, moveCameraPositionForwardWithMouseWheelSpeed = 0.3f;
    float minDistanceToChangeToFirstPerson = 0.1f, maxExtraDistanceOnThirdPerson = 1;
    bool useCameraMouseWheelStates = false;
    std::vector<shared<cameraMouseWheelStates>> cameraMouseWheelStatesList;

    // The player takes over another character
    bool adjustCameraToPreviousCharacterDirectionActive = false;
    bool useSmoothCameraTransitionBetweenCharacters = false;
    float smoothCameraTransitionBetweenCharactersSpeed = 0;
    bool setNewCharacterAlwaysInThirdPerson = false, setNewCharacterAlwaysInFirstPerson = false;
    bool setNewCharacterAlwaysInPreviousCharacterView = false;
};
