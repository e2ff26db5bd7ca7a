#pragma once
#include "camera/cameraAxis.h"
#include "camera/playerCameraSettings.h"

/// What a camera rig is doing now, where other parts of the game read or write it. What nobody else needs stands
/// private in the rig.
struct playerCameraState {
    using typeOfCamera = playerCameraSettings::typeOfCamera;
    using sideToAim = playerCameraSettings::sideToAim;

    // States
    std::string currentStateName = "Third Person";      ///< In data: the state to begin with.
    std::string defaultStateName;
    std::string previousFreeCameraStateName;
    std::string customDefaultThirdPersonAimRightStateName, customDefaultThirdPersonAimLeftStateName;
    std::shared_ptr<cameraStateInfo> lerpState;         ///< A copy of the state last chosen …
    std::shared_ptr<cameraStateInfo> currentState;      ///< … and the one in use, which glides after it. Both from the start on.

    // Who controls it
    bool cameraCanBeUsed = true, cameraCanRotate = true, cameraRotationInputEnabled = true, cameraActionsInputEnabled = true;
    bool usedByAI = false, dead = false, driving = false;
    bool playerNavMeshEnabled = false;
    ref<sceneObject> previousCharacterControl;          ///< Whom the player controlled before, and what was seen then.
    vector3 previousCharacterControlCameraPosition;
    rotation previousCharacterControlCameraRotation;
    bool previousCharacterControlInFirstPersonView = false;

    // Look
    float currentVerticalRotationSpeed = 5, currentHorizontalRotationSpeed = 5;
    vector2 lookAngle;                                  ///< The turn of this frame; the pitch, degrees.
    vector3 navMeshCurrentLookPos;                      ///< Where an automatic turn leads.
    bool resetVerticalCameraRotationActive = false;
    bool zeroGravityModeOn = false, freeFloatingModeOn = false, onGround = false;
    float lastTimeMoved = 0, lastTimeCameraRotated = 0, lastTimeAiming = 0;
    std::string currentCameraShakeStateName;

    // Views, aiming, zoom
    bool firstPersonActive = false;                     ///< In data: the view to begin with.
    bool crouching = false, aimingInThirdPerson = false, checkToKeepAfterAimingFromShooting = false, aimingFromShooting = false;
    sideToAim aimSide = sideToAim::Right;
    bool usingZoomOn = false, usingZoomOff = false, fieldOfViewChanging = false;
    bool collisionSurfaceFound = false;                 ///< Something keeps the camera from its place.

    // Lock-on and locked zones
    typeOfCamera cameraType = typeOfCamera::free;
    bool cameraCurrentlyLocked = false, lookingAtTarget = false;
    ref<transform> targetToLook, lockedMainCameraTransform;
    std::shared_ptr<cameraAxis> currentLockedCameraAxisInfo;
    bool temporalCameraViewToLockedCameraActive = false, activatingLockedCameraByInputActive = false;  ///< A free look out of a locked zone.
    bool usingLockedZoomOn = false;
    bool using2_5ViewActive = false, moveInXAxisOn2_5d = false;
    ref<transform> lookCameraDirection, lookDirectionTransform;  ///< Seen from the side: the picture's axes, and where the character aims.
    vector3 originalLockedCameraPivotPosition;
    vector3 extraPositionOffset;                        ///< Of what a locked camera follows.

    // The player's interface
    vector2 mainCanvasSizeDelta, halfMainCanvasSizeDelta;
    bool usingScreenSpaceCamera = false;
};
