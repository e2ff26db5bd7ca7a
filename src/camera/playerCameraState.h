#pragma once
#include "camera/playerCameraSettings.h"

/// What a camera rig is doing now. Everybody may read it; the rig alone writes it, others ask it to. What nobody else needs
/// stands private in the rig.
struct playerCameraState {
    using sideToAim = playerCameraSettings::sideToAim;

    // States
    std::string currentStateName = "Third Person";  ///< In data: the state to begin with.
    std::string defaultStateName;
    std::string customDefaultThirdPersonAimRightStateName, customDefaultThirdPersonAimLeftStateName;
    shared<cameraStateInfo> lerpState;     ///< A copy of the state last chosen …
    shared<cameraStateInfo> currentState;  ///< … and the one in use, which glides after it. Both from the start on.

    // Who controls it
    bool cameraCanBeUsed = true, cameraCanRotate = true, cameraRotationInputEnabled = true, cameraActionsInputEnabled = true;
    bool usedByAI = false, dead = false, driving = false;
    bool playerNavMeshEnabled = false;
    ref<sceneObject> previousCharacterControl;  ///< Whom the player controlled before, and what was seen then.
    vector3 previousCharacterControlCameraPosition;
    rotation previousCharacterControlCameraRotation;
    bool previousCharacterControlInFirstPersonView = false;

    // Look
    float currentVerticalRotationSpeed = 5, currentHorizontalRotationSpeed = 5;
    vector2 lookAngle;              ///< x: the turn of this frame; y: the pitch. Degrees.
    vector3 navMeshCurrentLookPos;  ///< Where an automatic turn leads.
    bool resetVerticalCameraRotationActive = false;
    float pitchAfterReset = 0;
    bool zeroGravityModeOn = false, freeFloatingModeOn = false, onGround = false;
    float lastTimeMoved = 0, lastTimeCameraRotated = 0, lastTimeAiming = 0;
    std::string currentCameraShakeStateName;

    // Views, aiming, zoom
    bool firstPersonActive = false;  ///< In data: the view to begin with.
    bool crouching = false, aimingInThirdPerson = false, checkToKeepAfterAimingFromShooting = false, aimingFromShooting = false;
    sideToAim aimSide = sideToAim::Right;
    bool usingZoomOn = false, usingZoomOff = false, fieldOfViewChanging = false;
    bool collisionSurfaceFound = false;  ///< Something keeps the camera from its place.

    // The player's interface
    vector2 mainCanvasSizeDelta, halfMainCanvasSizeDelta;
    bool usingScreenSpaceCamera = false;
};
