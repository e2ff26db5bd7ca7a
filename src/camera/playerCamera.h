#pragma once
#include "camera/cameraStateInfo.h"
#include "platform/physics/rayHit.h"
#include "platform/scene/component.h"

class cameraCaptureSystem;
class camera;
class characterStateIconSystem;
class collider;
class gameManager;
class grabObjects;
class gravitySystem;
class headBob;
class otherPowers;
class playerController;
class playerInputManager;
class playerNavMeshSystem;
class playerWeaponsManager;
class scannerSystem;
class setTransparentSurfaces;

/// One character's camera. Its rig is a short chain: root (follows the character, turns left and right) › lean pivot ›
/// pitch pivot › holder (the distance) › camera. Named states say where each part belongs; the rig glides from one to
/// the next and never jumps. Each frame it follows the character; when everything has moved it turns with the player's
/// look, keeps out of walls and leans.
class playerCamera : public component {
public:
    enum class typeOfCamera { free, locked };
    enum class sideToAim { Right = 1, Left = -1 };
    enum class cameraRotationType { vertical, horizontal, free };

    struct cameraSettings {
        layerMask layer{1};                             ///< What the camera keeps out of.
        bool useAcelerometer = false;                   ///< Tilting the device turns the view while aiming.
        bool zoomEnabled = false, moveAwayCameraEnabled = false;
        bool enableMoveAwayInAir = true;                ///< The view widens while running and boosting.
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
        std::string Name;                               ///< The camera state taken on entering it.
        vector2 cameraDistanceRange;
        bool changeCameraIfDistanceChanged = false;     ///< Beyond the next distance it leads on to its neighbour.
        float minCameraDistanceToChange = 0;
        bool changeToAboveCameraState = false;          ///< The one before it; otherwise the one after it.
        bool changeCameraFromAboveStateWithName = false, changeCameraFromBelowStateWithName = false;
        bool isFirstPerson = false, isCurrentCameraState = false;
        event<> eventFromAboveCameraState, eventFromBelowCameraState;
    };

    // The rig
    ref<transform> playerCameraTransform;               ///< The root; its own object when empty.
    ref<transform> pivotCameraTransform, pivotLeanTransform, pivotLeanChildTransform, mainCameraTransform;
    ref<camera> mainCamera;
    std::vector<ref<camera>> cameraList;                ///< All that belong to the player, for split screen.
    ref<transform> lookAtTargetTransform, lockedCameraElementsParent;
    ref<transform> targetToFollow;                      ///< The character; its hips when dead; a seat as a passenger.
    ref<sceneObject> playerControllerSceneObject;
    ref<transform> hipsTransform;
    ref<collider> mainCollider;

    // The character's other parts
    ref<playerInputManager> playerInput;
    ref<playerController> playerControllerManager;
    ref<otherPowers> powersManager;
    ref<gravitySystem> gravityManager;
    ref<headBob> headBobManager;
    ref<grabObjects> grabObjectsManager;
    ref<scannerSystem> scannerManager;
    ref<playerWeaponsManager> weaponsManager;
    ref<playerNavMeshSystem> playerNavMeshManager;
    ref<characterStateIconSystem> characterStateIconManager;
    ref<gameManager> mainGameManager;
    ref<cameraCaptureSystem> mainCameraCaptureSystem;
    ref<setTransparentSurfaces> setTransparentSurfacesManager;

    // States
    std::string defaultThirdPersonStateName = "Third Person", defaultFirstPersonStateName = "First Person";
    std::string defaultThirdPersonCrouchStateName = "Third Person Crouch", defaultFirstPersonCrouchStateName = "First Person Crouch";
    std::string defaultThirdPersonAimRightStateName = "Aim Right", defaultThirdPersonAimLeftStateName = "Aim Left";
    std::string defaultMoveCameraAwayStateName = "Move Away", defaultLockedCameraStateName = "Locked Camera";
    std::string defaultAICameraStateName = "AI Camera", defaultVehiclePassengerStateName = "Vehicle Passenger";
    std::string previousFreeCameraStateName;
    std::string customDefaultThirdPersonAimRightStateName, customDefaultThirdPersonAimLeftStateName;
    std::string currentStateName = "Third Person";      ///< In data: the state to begin with.
    std::string defaultStateName;
    std::vector<std::shared_ptr<cameraStateInfo>> playerCameraStates;
    std::shared_ptr<cameraStateInfo> lerpState;         ///< A copy of the state last chosen …
    std::shared_ptr<cameraStateInfo> currentState;      ///< … and the one in use, which glides after it. Both from the start on.
    float smoothBetweenState = 0.1f;                    ///< The share of the way that it glides in each physics step.
    bool useEventsOnCameraStateChange = false;
    std::vector<std::shared_ptr<cameraStateEventInfo>> cameraStateEventInfoList;
    cameraSettings settings;

    // Look
    float firstPersonVerticalRotationSpeed = 5, firstPersonHorizontalRotationSpeed = 5;     ///< Degrees for each unit of look input.
    float thirdPersonVerticalRotationSpeed = 5, thirdPersonHorizontalRotationSpeed = 5;
    float currentVerticalRotationSpeed = 5, currentHorizontalRotationSpeed = 5;
    vector2 lookAngle;                                  ///< The turn of this frame; the pitch, degrees.
    bool useSmoothCameraRotation = false, useSmoothCameraRotationThirdPerson = false, useSmoothCameraRotationFirstPerson = false;
    float smoothCameraRotationSpeedVerticalThirdPerson = 10, smoothCameraRotationSpeedHorizontalThirdPerson = 10;
    float smoothCameraRotationSpeedVerticalFirstPerson = 10, smoothCameraRotationSpeedHorizontalFirstPerson = 10;
    bool horizontalCameraLimitActiveOnGround = true, horizontalCameraLimitActiveOnAir = true;   ///< The pitch keeps its limits.
    bool resetCameraRotationAfterTime = false;          ///< Without look input it turns back behind the character.
    float timeToResetCameraRotation = 5, resetCameraRotationSpeed = 2;
    bool resetVerticalCameraRotationActive = false;
    bool canRotateForwardOnZeroGravityModeOn = false;
    float rotateForwardOnZeroGravitySpeed = 2;
    float AccelerometerUpdateInterval = 0.01f, LowPassKernelWidthInSeconds = 0.001f;
    bool useEventOnMovingLockedCamera = false, useEventOnFreeCamereToo = false;
    event<> eventOnStartMovingLockedCamera, eventOnKeepMovingLockedCamera, eventOnStopMovingLockedCamera;
    bool cameraCanBeUsed = true, cameraCanRotate = true, cameraRotationInputEnabled = true, cameraActionsInputEnabled = true;
    cameraRotationType cameraRotationMode = cameraRotationType::free;

    // Following
    float movementLerpSpeed = 5;
    bool useSmoothCameraFollow = false;
    float smoothCameraFollowSpeed = 0.1f, smoothCameraFollowSpeedOnAim = 0.02f;   ///< Seconds.
    float smoothCameraFollowMaxDistance = 5, smoothCameraFollowMaxDistanceSpeed = 0.5f;
    bool regularMovementOnBulletTime = false, useUnscaledTimeOnBulletTime = false;

    // Walls and leaning
    float maxCheckDist = 0.1f;                          ///< How far it stays off walls.
    float extraCameraCollisionDistance = 0;
    bool cameraCollisionAlwaysActive = true;
    bool leanInputEnabled = true;

    // Views, aiming, zoom
    bool firstPersonActive = false;
    bool changeCameraViewEnabled = true, pausePlayerCameraViewChange = false;
    bool useEventOnThirdFirstPersonViewChange = false;
    event<> setFirstPersonEvent, setThirdPersonEvent, setFirstPersonInEditorEvent, setThirdPersonInEditorEvent;
    bool changeCameraSideActive = true;                 ///< While aiming the view input changes shoulders.
    float zoomSpeed = 120, fovChangeSpeed = 30;
    float firstPersonVerticalRotationSpeedZoomIn = 2.5f, firstPersonHorizontalRotationSpeedZoomIn = 2.5f;
    float thirdPersonVerticalRotationSpeedZoomIn = 2.5f, thirdPersonHorizontalRotationSpeedZoomIn = 2.5f;
    bool moveCameraPositionWithMouseWheelActive = false, cameraPositionMouseWheelEnabled = true;
    float moveCameraPositionBackwardWithMouseWheelSpeed = 0.3f, moveCameraPositionForwardWithMouseWheelSpeed = 0.3f;
    float minDistanceToChangeToFirstPerson = 0.1f, maxExtraDistanceOnThirdPerson = 1;
    bool useCameraMouseWheelStates = false;
    std::vector<std::shared_ptr<cameraMouseWheelStates>> cameraMouseWheelStatesList;

    // What it is doing, where others read or write it
    typeOfCamera cameraType = typeOfCamera::free;
    bool cameraCurrentlyLocked = false, usedByAI = false, dead = false, driving = false, onGround = false;
    bool crouching = false, aimingInThirdPerson = false, checkToKeepAfterAimingFromShooting = false, aimingFromShooting = false;
    sideToAim aimSide = sideToAim::Right;
    bool usingZoomOn = false, usingZoomOff = false, fieldOfViewChanging = false;
    bool zeroGravityModeOn = false, freeFloatingModeOn = false;
    bool playerNavMeshEnabled = false;
    vector3 navMeshCurrentLookPos;                      ///< Where an automatic turn leads.
    float lastTimeMoved = 0, lastTimeCameraRotated = 0;

    // Lock-on and locked zones
    bool lookingAtTarget = false;
    ref<transform> targetToLook, lockedMainCameraTransform;
    float lookAtTargetSpeed = 5, lookCloserAtTargetSpeed = 3, lookAtTargetSpeed2_5dView = 5, lookAtTargetSpeedOthersLockedViews = 5;
    bool using2_5ViewActive = false, moveInXAxisOn2_5d = false;
    vector3 originalLockedCameraPivotPosition;
    vector2 mainCanvasSizeDelta;
    bool usingScreenSpaceCamera = false;

    // States
    void setCameraState(const std::string& stateName);
    void setCameraStateOnlyOnThirdPerson(const std::string& stateName);
    void setDefaultCameraStateOnlyOnThirdPerson() { setCameraStateOnlyOnThirdPerson(defaultThirdPersonStateName); }
    void resetCurrentCameraStateAtOnce();
    void slerpCameraState(std::shared_ptr<cameraStateInfo> to, std::shared_ptr<cameraStateInfo> from, float lerpSpeed);
    void slerpCameraStateAtOnce(std::shared_ptr<cameraStateInfo> to, std::shared_ptr<cameraStateInfo> from) { slerpCameraState(to, from, 0); }
    void configureCurrentLerpState(vector3 pivotOffset, vector3 cameraOffset);
    void configureCameraAndPivotPositionAtOnce();
    void resetMainCameraTransformLocalPosition();
    void resetPivotCameraTransformLocalPosition();
    std::string getCurrentStateName() const { return currentStateName; }
    std::string getDefaultThirdPersonStateName() const { return defaultThirdPersonStateName; }
    std::string getDefaultVehiclePassengerStateName() const { return defaultVehiclePassengerStateName; }
    bool isCurrentCameraStateHeadTrackActive() const { return currentState && currentState->headTrackActive; }
    bool isCurrentCameraLookInPlayerDirection() const { return currentState && currentState->lookInPlayerDirection; }
    float getOriginalCameraFov() const { return currentState ? currentState->initialFovValue : 60; }
    float getCurrentDeltaTime();                        ///< Of all its movements; in slow motion it may keep real speed.
    ref<transform> getCameraTransform() const { return mainCameraTransform; }
    ref<transform> getPivotCameraTransform() const { return pivotCameraTransform; }
    ref<camera> getMainCamera() const { return mainCamera; }
    ref<sceneObject> getPlayerControllerSceneObject() const { return playerControllerSceneObject; }
    void setHipsTransform(ref<transform> newHips) { hipsTransform = newHips; }
    bool isCameraTypeFree() const { return cameraType == typeOfCamera::free; }
    void updateComponent() {}
    void updateCameraStateValuesOnEditor(int stateIndex);

    // Look
    void clampLookAngle(float deltaTimeToUse);
    void checkCurrentRotationSpeed();
    void changeRotationSpeedValue(float newVerticalRotationValue, float newHorizontalRotationValue);
    void setOriginalRotationSpeed();
    void onGroundOrOnAir(bool state);
    void lookInPlayerDirection(float rotationSpeedToUse, bool rotatePlayerCameraTransform, bool rotatePivotCameraTransform);
    void resetCameraRotation();
    void inputResetCameraRotation() { if (cameraActionsInputEnabled) resetCameraRotation(); }
    void setResetVerticalCameraRotationActiveState(bool state) { resetVerticalCameraRotationActive = state; }
    void setResetCameraRotationAfterTimeState(bool state) { resetCameraRotationAfterTime = state; }
    void setLookAngleValue(vector2 newValue) { lookAngle = newValue; }
    void setCurrentCameraUpRotationValue(float newValue) { currentCameraUpRotation_ = newValue; }
    void setZeroGravityModeOnState(bool state) { zeroGravityModeOn = state; }
    void setfreeFloatingModeOnState(bool state) { freeFloatingModeOn = state; }
    void setForwardRotationValue(float value) { targetForwardRotationAngle_ = value; }
    void Rotate(vector3 currentLookPost) { navMeshCurrentLookPos = currentLookPost; }
    void setPlayerNavMeshEnabledState(bool state) { playerNavMeshEnabled = state; }
    void checkEventOnMoveCamera(vector2 currentAxisValues);
    void calibrateAccelerometer();
    vector3 getAccelerometer(vector3 direction) const { return calibration_ * direction; }
    vector3 lowpass();
    void setUseAcelerometerState(bool state) { settings.useAcelerometer = state; }
    void setLastTimeMoved() { lastTimeMoved = now(); }
    float getLastTimeMoved() const { return lastTimeMoved; }
    void setLastTimeCameraRotated() { lastTimeCameraRotated = now(); }
    bool isCameraRotating() const { return isMoving_; }
    bool isPlayerAiming() const { return playerAiming_; }
    float getHorizontalInput() const { return horizontalInput_; }
    float getVerticalInput() const { return verticalInput_; }
    void changeCameraRotationState(bool state) { cameraCanRotate = state; }
    void setCameraRotationInputEnabled(bool state) { cameraRotationInputEnabled = state; }
    void enableCameraRotationInput() { cameraRotationInputEnabled = true; }
    void disableCameraRotationInput() { cameraRotationInputEnabled = false; }
    void inputToogleCameraRotationInputState() { if (cameraActionsInputEnabled) cameraRotationInputEnabled = !cameraRotationInputEnabled; }

    // Following
    void death(bool state, bool followHips);
    void setUseSmoothCameraFollowState(bool state) { useSmoothCameraFollow = state; }
    void setOriginalUseSmoothCameraFollowState() { useSmoothCameraFollow = originalUseSmoothCameraFollowValue_; }
    void activateUseSmoothCameraFollowStateDuration(float duration);

    // Walls and leaning
    void checkCameraPosition();
    void enableOrDisableRightLean(bool state) { lean(state, true); }
    void enableOrDisableLeftLean(bool state) { lean(state, false); }
    void inputEnableOrDisableRightLean(bool state) { if (cameraActionsInputEnabled && leanInputEnabled) lean(state, true); }
    void inputEnableOrDisableLeftLean(bool state) { if (cameraActionsInputEnabled && leanInputEnabled) lean(state, false); }
    void disableLean();
    void setLeanState();
    void removeMainCameraPivotFromLeanPivot();
    void enableOrDisableLeanInput(bool state) { leanInputEnabled = state; }

    // First and third person, crouching, aiming
    void changeCameraView();
    void activateFirstPersonCamera() { enterView(true); }
    void deactivateFirstPersonCamera() { enterView(false); }
    void updatePlayerStatesToView();
    void checkCharacterStateIconForViewChange();
    void changeCameraToThirdOrFirstView();              ///< Not while aiming in third person or scanning.
    void changeCameraToThirdOrFirstView(bool state) { if (state != firstPersonActive) changeCameraToThirdOrFirstView(); }
    void changeTypeView();
    void inputChangeCameraView();
    bool playerIsBusy() const;
    bool isChangeCameraViewEnabled() const { return changeCameraViewEnabled && !pausePlayerCameraViewChange; }
    bool isPausePlayerCameraViewChangeActive() const { return pausePlayerCameraViewChange; }
    void enableOrDisableChangeCameraView(bool state) { changeCameraViewEnabled = state; }
    void setOriginalchangeCameraViewEnabledValue() { changeCameraViewEnabled = originalChangeCameraViewEnabled_; }
    void enableOrDisableAllChangeCameraEnabledView(bool state) { changeCameraViewEnabled = moveCameraPositionWithMouseWheelActive = state; }
    void setOriginalAllChangeCameraViewEnabledState();
    void setPausePlayerCameraViewChangeState(bool state) { pausePlayerCameraViewChange = state; }
    bool isFirstPersonActive() const { return firstPersonActive; }
    bool isCameraPlacedInFirstPerson() const;
    void setFirstOrThirdPersonInEditor(bool state) { state ? setFirstPersonInEditor() : setThirdPersonInEditor(); }
    void setFirstPersonInEditor() { setFirstPersonInEditorEvent(); }
    void setThirdPersonInEditor() { setThirdPersonInEditorEvent(); }
    void crouch(bool isCrouching);
    void activateAiming();
    void deactivateAiming();
    void changeAimSide(int value);
    void setAimModeSide(bool state);                    ///< True: the other shoulder.
    void setUseCustomThirdPersonAimActiveState(bool state, const std::string& newRightName, const std::string& newLeftName);
    void setCheckToKeepAfterAimingFromShootingState(bool state) { checkToKeepAfterAimingFromShooting = state; }
    void setAimingFromShootingState(bool state) { aimingFromShooting = state; }
    void moveAwayCamera();
    void inputMoveCamerAway() { if (cameraActionsInputEnabled && isCameraTypeFree() && cameraCanBeUsed && settings.moveAwayCameraEnabled) moveAwayCamera(); }

    // Field of view, zoom, distance
    void setMainCameraFov(float targetValue, float speed);
    void stopFovChangeRoutine();
    void setMainCameraFovStartAndEnd(float startTargetValue, float endTargetValue, float speed);
    void stopCameraFovStartAndEndRoutine() { cameraFovStartAndEndRoutine_.stop(); }
    void quickChangeFovValue(float newValue);
    void setOriginalCameraFov() { setMainCameraFov(getOriginalCameraFov(), zoomSpeed); }
    float getMainCameraCurrentFov() const;
    bool isFOVChanging() const { return fieldOfViewChanging; }
    void changeCameraFov(bool state);
    void setZoom(bool state);
    void inputZoom();
    void disableZoom();
    void setZoomStateDuration(bool currentState, float duration, bool nextState);
    void setZoomEnabledState(bool state) { settings.zoomEnabled = state; }
    bool isUsingZoom() const { return usingZoomOn; }
    void setUsingZoomOnValue(bool value);
    void setScannerManagerState(bool state);
    void moveCameraCloserOrFartherFromPlayer(bool movingDirection);   ///< True: farther.
    void inputMoveCameraCloserOrFartherFromPlayer(bool movingDirection) { if (cameraActionsInputEnabled) moveCameraCloserOrFartherFromPlayer(movingDirection); }
    bool updateCurrentMousWheelCameraState(int newIndex);
    void updateCurrentMouseWheelCameraStateByDistance();
    void setMoveCameraPositionWithMouseWheelActiveState(bool state) { moveCameraPositionWithMouseWheelActive = state; }
    void setOriginalMoveCameraPositionWithMouseWheelActiveState() { moveCameraPositionWithMouseWheelActive = originalMoveCameraPositionWithMouseWheelActive; }
    void setCameraPositionMouseWheelEnabledState(bool state) { cameraPositionMouseWheelEnabled = state; }
    bool originalMoveCameraPositionWithMouseWheelActive = false;

    // Shakes
    void stopShakeCamera();
    void startShakeCamera();
    void accelerateShake(bool value);
    void setShakeCameraState(bool state, const std::string& stateName);

    // Taking the camera from one character to another, and control from outside
    void setPlayerAndCameraParent(ref<transform> newParent);
    void setPreviousCharacterControl(ref<sceneObject> previousCharacter, vector3 cameraPosition, rotation cameraRotation, bool previousInFirstPerson);
    void enableOrDisableCameraAudioListener(bool state);
    void setFollowingMultipleTargetsState(bool state, bool fromEditor);
    void setMultipleTargetsToFollowList(const std::vector<ref<transform>>& targets, bool fromEditor);

    // Lock-on and locked zones
    bool istargetToLookLocated() const { return bool(targetToLook); }
    void setLockedMainCameraTransformRotation(vector3 normal);
    void updateReticleActive();
    void lookAtTarget();
    void checkChangeCurrentTargetToLook();

protected:
    void start() override;
    void frame() override;
    void step() override;
    void lateFrame() override;

private:
    friend class cameraProbe;                           // tests look at the rig
    bool isRigComplete() const { return pivotCameraTransform && mainCameraTransform && currentState; }
    bool isAliveAndUsable() const { return cameraCanBeUsed && !dead; }
    bool isSmoothRotation() const { return useSmoothCameraRotation && (firstPersonActive ? useSmoothCameraRotationFirstPerson : useSmoothCameraRotationThirdPerson); }
    bool isFollowingSmoothly() const { return useSmoothCameraFollow && !firstPersonActive; }
    bool isFloating() const { return zeroGravityModeOn && !onGround; }

    // Look: once a frame, when everything has moved
    void readLookInput();
    void turnByItself();
    void addDeviceTilt();
    void clampPitch(float deltaTime);
    void bringPitchBack(float deltaTime);
    void turnRig(float deltaTime);
    void turnRigSmoothly(float deltaTime);
    void turnRigWeightless(float deltaTime);

    void followTarget(float deltaTime);
    void followSmoothly(float deltaTime);
    void lean(bool state, bool right);
    void updateLean(float deltaTime);
    void enterView(bool firstPerson);
    float& targetDistance() { return lerpState->camPositionOffset.z; }
    void enterWheelBand(float distance);

    routine moveFieldOfView(float target, float speed);
    routine moveFieldOfViewThereAndBack(float there, float back, float speed);
    routine allowZoom(bool currentState, float duration, bool nextState);
    routine followSmoothlyFor(float duration);
    routineSlot changeFovRoutine_, cameraFovStartAndEndRoutine_, zoomStateDurationRoutine_, useSmoothCameraFollowRoutine_;

    vector2 axisValues_;
    float horizontalInput_ = 0, verticalInput_ = 0;
    bool isMoving_ = false, inputIsMotion_ = false;     // a mouse's way counts once, a stick's value over time
    bool adjustPivotAngle_ = false, resetingCameraActive_ = false, resetRotationLookAngleYActive_ = false;
    bool previouslyAimingThirdPerson_ = false;
    float currentCameraUpRotation_ = 0, forwardRotationAngle_ = 0, targetForwardRotationAngle_ = 0;
    vector2 playerLookAngle_;
    rotation currentCameraRotation_, currentForwardRotation_, calibration_;
    vector3 lowPassValue_, cameraVelocity_;
    float lastTimeInputUsedWhenLookInPlayerDirectionActive_ = 0, lastTimeAiming_ = 0;
    bool playerAiming_ = false, movingCameraState_ = false;
    bool smoothFollow_ = false, smoothReturn_ = false, smoothGo_ = false;
    bool leanActive_ = false, leanToRightActive_ = false, checkToRemoveMainCameraPivotFromLeanPivot_ = false;
    bool useCustomThirdPersonAimActive_ = false;
    int currentMouseWheelStateIndex_ = 0;
    std::string currentCameraShakeStateName_;

    struct { float firstVertical, firstHorizontal, thirdVertical, thirdHorizontal; } originalSpeeds_{};
    float originalSmoothCameraFollowSpeed_ = 0;
    bool originalUseSmoothCameraFollowValue_ = false, originalChangeCameraViewEnabled_ = true;
};
