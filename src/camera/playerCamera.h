#pragma once
#include "camera/playerCameraLocked.h"
#include "camera/playerCameraLockOn.h"
#include "camera/playerCameraState.h"
#include "platform/math/shapes.h"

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
/// look, keeps out of walls and leans. Its settings and its state stand in headers of their own, as does what belongs to
/// lock-on and to fixed views: there the camera hangs in a second rig, and the first one goes on unseen, for who aims.
class playerCamera : public component,
                     public playerCameraSettings,
                     public playerCameraState,
                     public playerCameraLockOn,
                     public playerCameraLocked {
public:
    using typeOfCamera = playerCameraLocked::typeOfCamera;
    using sideToAim = playerCameraSettings::sideToAim;

    playerCamera();
    ~playerCamera() override;

    // The rig
    ref<transform> playerCameraTransform;  ///< The root; its own object when empty.
    ref<transform> pivotCameraTransform, pivotLeanTransform, pivotLeanChildTransform, mainCameraTransform;
    ref<camera> mainCamera;
    int layerOfOwnBody = -1;               ///< In split screen: only this one's view leaves it out in first person.
    std::vector<ref<camera>> cameraList;   ///< All that belong to the player, for split screen.
    ref<transform> lookAtTargetTransform;  ///< Looks from the shoulder at the target.
    ref<transform> targetToFollow;         ///< The character; its hips when dead; a seat as a passenger.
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
    void setCameraState(const std::string& stateName);  ///< Chosen anew: it ends what others hold.
    /// A state for as long as somebody wants it: that of the newest holder counts, and the last one to let go leaves the
    /// state that was chosen before, or the one that a holder names as it lets go. A destroyed holder holds nothing.
    void hold(const std::string& stateName, ref<component> holder);
    void letGo(ref<component> holder, const std::string& nextStateName = "");
    void changeDefaultThirdPersonState(const std::string& stateName);  ///< Whoever is seen that way, or will be again, changes along.
    void setCameraStateOnlyOnThirdPerson(const std::string& stateName);

    void setDefaultCameraStateOnlyOnThirdPerson() { setCameraStateOnlyOnThirdPerson(defaultThirdPersonStateName); }

    void resetCurrentCameraStateAtOnce();
    void slerpCameraState(shared<cameraStateInfo> state, shared<cameraStateInfo> target, float fraction);

    void slerpCameraStateAtOnce(shared<cameraStateInfo> state, shared<cameraStateInfo> target) { slerpCameraState(state, target, 0); }

    void configureCurrentLerpState(vector3 pivotOffset, vector3 cameraOffset);
    void configureCameraAndPivotPositionAtOnce();
    void resetMainCameraTransformLocalPosition();
    void resetPivotCameraTransformLocalPosition();

    std::string getCurrentStateName() const { return currentStateName; }

    std::string getDefaultThirdPersonStateName() const { return defaultThirdPersonStateName; }

    std::string getDefaultVehiclePassengerStateName() const { return defaultVehiclePassengerStateName; }

    bool isCurrentCameraStateHeadTrackActive() const { return currentState && currentState->headTrackActive; }

    bool isCurrentCameraLookInPlayerDirection() const { return currentState && currentState->lookInPlayerDirection; }

    float getOriginalCameraFov() const;  ///< Of the fixed view, or of the state, without any zoom.
    float getCurrentDeltaTime();         ///< Of all its movements; in slow motion it may keep real speed.

    ref<transform> getCameraTransform() const { return mainCameraTransform; }

    ref<transform> getPivotCameraTransform() const { return pivotCameraTransform; }

    ref<camera> getMainCamera() const { return mainCamera; }

    ref<sceneObject> getPlayerControllerSceneObject() const { return playerControllerSceneObject; }

    void setHipsTransform(ref<transform> newHips) { hipsTransform = newHips; }

    bool isCameraTypeFree() const { return cameraType == typeOfCamera::free; }

    bool isPointAndClickView() const { return previousLockedCameraAxisInfo && previousLockedCameraAxisInfo->usePointAndClickSystem; }

    void updateCameraStateValuesOnEditor(int stateIndex);

    // Look
    void clampLookAngle(float deltaTimeToUse);
    void checkCurrentRotationSpeed();
    void changeRotationSpeedValue(float newVerticalRotationValue, float newHorizontalRotationValue);
    void setOriginalRotationSpeed();
    void onGroundOrOnAir(bool isOnGround);
    void lookInPlayerDirection(float rotationSpeedToUse, bool rotatePlayerCameraTransform, bool rotatePivotCameraTransform);
    void resetCameraRotation();

    void inputResetCameraRotation() {
        if (acceptsKeys()) resetCameraRotation();
    }

    void setResetVerticalCameraRotationActiveState(bool state) { resetVerticalCameraRotationActive = state, pitchAfterReset = 0; }

    void lookTowardFloor();

    void setResetCameraRotationAfterTimeState(bool state) { resetCameraRotationAfterTime = state; }

    void setLookAngleValue(vector2 newValue) { lookAngle = newValue; }

    void setCurrentCameraUpRotationValue(float newValue) { currentCameraUpRotation = newValue; }

    void setZeroGravityModeOnState(bool state) { zeroGravityModeOn = state; }

    void setfreeFloatingModeOnState(bool state) { freeFloatingModeOn = state; }

    void setForwardRotationValue(float value) { targetForwardRotationAngle = value; }

    vector3 getLookDirectionTransformRotationValue(vector3 forwardDirection) const;  ///< Which of the two ways, seen from the side.

    void Rotate(vector3 currentLookPost) { navMeshCurrentLookPos = currentLookPost; }

    void setPlayerNavMeshEnabledState(bool state) { playerNavMeshEnabled = state; }

    void checkEventOnMoveCamera(vector2 currentAxisValues);
    void calibrateAccelerometer();

    vector3 getAccelerometer(vector3 direction) const { return accelerometerCalibration * direction; }

    vector3 lowpass();

    void setUseAcelerometerState(bool state) { settings.useAcelerometer = state; }

    void setLastTimeMoved() { lastTimeMoved = now(); }

    float getLastTimeMoved() const { return lastTimeMoved; }

    void setLastTimeCameraRotated() { lastTimeCameraRotated = now(); }

    bool isCameraRotating() const { return isMoving; }

    bool isPlayerAiming() const { return playerAiming; }

    float getHorizontalInput() const { return horizontalInput; }

    float getVerticalInput() const { return verticalInput; }

    void changeCameraRotationState(bool state) { cameraCanRotate = state; }

    void setCameraRotationInputEnabled(bool state) { cameraRotationInputEnabled = state; }

    void enableCameraRotationInput() { cameraRotationInputEnabled = true; }

    void disableCameraRotationInput() { cameraRotationInputEnabled = false; }

    void inputToogleCameraRotationInputState() {
        if (acceptsKeys()) cameraRotationInputEnabled = !cameraRotationInputEnabled;
    }

    // Following
    void death(bool state, bool followHips);

    void setUseSmoothCameraFollowState(bool state) { useSmoothCameraFollow = state; }

    void setOriginalUseSmoothCameraFollowState() { useSmoothCameraFollow = originalUseSmoothCameraFollowValue; }

    void activateUseSmoothCameraFollowStateDuration(float duration);

    // Walls and leaning
    void checkCameraPosition();

    void enableOrDisableRightLean(bool state) { lean(state, true); }

    void enableOrDisableLeftLean(bool state) { lean(state, false); }

    void inputEnableOrDisableRightLean(bool state) {
        if (canLean(state)) lean(state, true);
    }

    void inputEnableOrDisableLeftLean(bool state) {
        if (canLean(state)) lean(state, false);
    }

    void disableLean();
    void setLeanState();
    void removeMainCameraPivotFromLeanPivot();

    void enableOrDisableLeanInput(bool state) { leanInputEnabled = state; }

    // First and third person, crouching, aiming
    void changeCameraView();
    bool leaveFirstPerson();     ///< For an act. True: he looked through his own eyes, or would after this fixed view.
    void returnToFirstPerson();  ///< After a fixed view, if he is on one. Nobody led by the game does.

    void activateFirstPersonCamera() { setFirstPersonView(true); }

    void deactivateFirstPersonCamera() { setFirstPersonView(false); }

    void updatePlayerStatesToView();
    void checkCharacterStateIconForViewChange();
    void changeCameraToThirdOrFirstView();  ///< Not while aiming in third person or scanning.

    void changeCameraToThirdOrFirstView(bool state) {
        if (state != firstPersonActive) changeCameraToThirdOrFirstView();
    }

    void changeTypeView();
    void inputChangeCameraView();
    bool playerIsBusy() const;

    bool isChangeCameraViewEnabled() const { return changeCameraViewEnabled && !isPausePlayerCameraViewChangeActive(); }

    bool isPausePlayerCameraViewChangeActive() const;

    void enableOrDisableChangeCameraView(bool state) { changeCameraViewEnabled = state; }

    void setOriginalchangeCameraViewEnabledValue() { changeCameraViewEnabled = originalChangeCameraViewEnabled; }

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
    void changeAimSide(int side);
    void setAimModeSide(bool changesSide);  ///< True: the other shoulder.
    void setUseCustomThirdPersonAimActiveState(bool state, const std::string& newRightName, const std::string& newLeftName);

    void setCheckToKeepAfterAimingFromShootingState(bool state) { checkToKeepAfterAimingFromShooting = state; }

    void setAimingFromShootingState(bool state) { aimingFromShooting = state; }

    void moveAwayCamera();

    void inputMoveCamerAway() {
        if (acceptsKeys() && isCameraTypeFree() && isControllable() && settings.moveAwayCameraEnabled) moveAwayCamera();
    }

    // Field of view, zoom, distance
    void setMainCameraFov(float targetValue, float speed) { setMainCameraFovStartAndEnd(targetValue, targetValue, speed); }

    void stopFovChangeRoutine() { fieldOfViewChanging = false; }

    void setMainCameraFovStartAndEnd(float startTargetValue, float endTargetValue, float speed);  ///< To one value, then to the other.

    void stopCameraFovStartAndEndRoutine() { fieldOfViewChanging = false; }

    void quickChangeFovValue(float newValue);

    void setOriginalCameraFov() { setMainCameraFov(getOriginalCameraFov(), zoomSpeed); }

    float getMainCameraCurrentFov() const;

    bool isFOVChanging() const { return fieldOfViewChanging; }

    void changeCameraFov(bool widens);
    void setZoom(bool state);
    void inputZoom();
    void disableZoom();
    void setZoomStateDuration(bool stateNow, float duration, bool nextState);

    /// The zoom stays; whether its key works is now as `nextState` said.
    void stopZoomStateDuration() { zoomStateDurationRoutine.stop(); }

    void setZoomEnabledState(bool state) { settings.zoomEnabled = state; }

    bool isUsingZoom() const { return usingZoomOn || usingLockedZoomOn; }

    void setUsingZoomOnValue(bool value);
    void setScannerManagerState(bool state);
    void moveCameraCloserOrFartherFromPlayer(bool farther);

    void inputMoveCameraCloserOrFartherFromPlayer(bool farther) {
        if (acceptsKeys()) moveCameraCloserOrFartherFromPlayer(farther);
    }

    bool updateCurrentMousWheelCameraState(int newIndex);
    void updateCurrentMouseWheelCameraStateByDistance();

    void setMoveCameraPositionWithMouseWheelActiveState(bool state) { moveCameraPositionWithMouseWheelActive = state; }

    void setOriginalMoveCameraPositionWithMouseWheelActiveState() {
        moveCameraPositionWithMouseWheelActive = originalMoveCameraPositionWithMouseWheelActive;
    }

    void setCameraPositionMouseWheelEnabledState(bool state) { cameraPositionMouseWheelEnabled = state; }

    bool originalMoveCameraPositionWithMouseWheelActive = false;

    // Shakes and noise
    void startShakeCamera() { setShakeCameraState(true, "Shaking"); }

    void setShakeCameraState(bool state, const std::string& stateName);

    void setShakingCameraActiveState(bool state) { settings.shakingCameraActive = state; }

    void accelerateShake(bool value) { settings.accelerateShaking = value; }

    bool isCameraShaking() const { return settings.shakingCameraActive; }

    void stopShakeCamera();
    void setShotCameraNoise(vector2 noiseAmount);  ///< The kick of a shot.
    void setCameraNoiseState(const std::string& cameraNoiseName);

    void disableCameraNoiseState() { currentCameraNoiseState = nullptr; }

    // The head's movement
    void setFirstOrThirdHeadBobView(bool isFirstPerson);
    void playOrPauseHeadBob(bool state);
    void stopAllHeadbobMovements();
    void pauseHeadBodWithDelay(float delayAmount);

    ref<headBob> getHeadBobManager() const { return headBobManager; }

    void setHeadbobState(const std::string& headBobStateName);
    void setDefaultHeadbobState();

    // Control from outside
    void setLookHeldState(bool state);   ///< Somebody holds it; only the player's controller knows who.
    void pauseOrPlayCamera(bool state);  ///< False: it takes no input and stays as it is, but still follows.
    bool canBeUsedUnlessHeld() const;

    bool cameraCanBeUsedActive() const { return isControllable(); }

    bool isViewBusy() const { return isSwitchingCharacter || lockedCameraMoving || isCameraLent(); }

    void setCameraActionsInputEnabledState(bool state) { cameraActionsInputEnabled = state; }

    void enableCameraActionsInput() { cameraActionsInputEnabled = true; }

    void disableCameraActionsInput() { cameraActionsInputEnabled = false; }

    void setUsedByAIState(bool state) { usedByAI = state; }

    void enableOrDisableMainCamera(bool state);
    void enableOrDisableCameraAudioListener(bool state);

    void startOverride() { usedByAI = false; }

    void stopOverride() { overrideTurretControlState(false); }

    void overrideTurretControlState(bool state);
    void setOverrideCameraPosition(bool state);

    void setDrivingState(bool state) { driving = state; }

    void setTargetToFollow(ref<transform> newTargetToFollow);
    void setOriginalTargetToFollow();

    void setVehicleCameraMovementRoutine(routine newRoutine) { vehicleCameraMovementRoutine = std::move(newRoutine); }

    routineSlot& getVehicleCameraMovementRoutine() { return vehicleCameraMovementRoutine; }

    void setPlayerAndCameraParent(ref<transform> newParent);
    /// The camera, for a device, a cutscene, a vehicle: it hangs below what the newest borrower names, or in the world.
    /// A vehicle gets it when all others have returned it (until then false), and loses it to a fixed view.
    bool lendCamera(ref<component> borrower, ref<transform> parent, bool isVehicle = false);
    bool returnCamera(ref<component> borrower);  ///< To the one before, or its own rig. True: it hangs there, but has not moved yet.
    void setExtraRotationToCamera();             ///< A quick look behind.
    void inputSetExtraCameraRotation();

    // From one character to another
    void enableOrDisableAICamera(bool state);  ///< True: the game leads the character, and nobody looks.

    void enableAICamera() { enableOrDisableAICamera(true); }

    void disableAICamera() { enableOrDisableAICamera(false); }

    void setPreviousCharacterControl(ref<sceneObject> previousCharacter, vector3 cameraPosition, rotation cameraRotation,
            bool previousInFirstPerson);
    void adjustCameraToPreviousCharacter();
    void adjustCameraToPreviousCharacterSmoothly();

    // Its cameras, and the player's interface
    void updateCameraList();

    const std::vector<ref<camera>>& getCameraList() const { return cameraList; }

    void setCanvasInfo(vector2 newMainCanvasSizeDelta, bool newUsingScreenSpaceCamera, bool creatingCharactersOnEditor);

    vector2 getMainCanvasSizeDelta() const { return mainCanvasSizeDelta; }

    bool isUsingScreenSpaceCamera() const { return usingScreenSpaceCamera; }

    void takeCapture();

    void drawGizmos() {}  ///< For tools.

    // For tools that prepare a level: puts a template of fixed views, or of their limits, into it
    void addNewLockedCameraSystemToLevel() { placeInLevel(lockedCameraSystemTemplate); }

    void addNewLockedCameraLimitSystemToLevel() { placeInLevel(lockedCameraLimitSystemTemplate); }

    void addNewLockedCameraTemplateTypeLevel(int cameraIndex);

    void setTemporalLockedCameraTemplateNameToPlaceOnSceneFromEditor(const std::string& newName) {
        temporaLockedCameraTemplateNmeToPlaceOnScene = newName;
    }

    void setTemporalLockedCameraTemplateToPlaceOnSceneFromEditor();

    // Lock-on
    void setLookAtTargetState(bool state, ref<transform> objectToLook);  ///< The only way in and out; without an object it looks for one.
    void setLookAtTargetStateInput(bool state);
    void setLookAtTargetStateManual(bool state, ref<transform> objectToLook);
    void inputLookAtTarget();
    void inputCheckActivateStrafeModeIfNoTargetsToLookFound();

    void disableStrafeModeActivateFromNoTargetsFoundActive() { strafeModeActivateFromNoTargetsFoundActive = false; }

    bool getClosestTargetToLook();
    bool getClosestTargetToLookOnLockedCamera();
    void lookAtTarget();
    void checkChangeCurrentTargetToLook();
    /// Less than 0: a is closer to the middle of the picture.
    int sortTargetsListToLookTransformByDistance(ref<transform> a, ref<transform> b) const;
    vector2 getScreenCenter() const;
    void checkIfPlayerIsLookingAtDeadTarget(bool findsNext);
    void activateShowCameraCursorWhenNotAimingState();
    void checkTargetToLookShader(ref<transform> newObjectFound);
    void checkRemoveEventOnLockedOnStart(ref<transform> objectToCheck);
    void checkRemoveEventOnLockOnEnd();

    void checkEventOnLockedOnStart() {
        if (useEventsOnLockOn) eventOnLockOnStart();
    }

    void checkEventOnLockOnEnd() { checkRemoveEventOnLockOnEnd(); }  ///< Both kinds of events go out together.

    void setTargetToLook(ref<transform> newTarget) { targetToLook = newTarget; }

    ref<transform> getCurrentTargetToLook() const { return targetToLook; }

    bool istargetToLookLocated() const { return bool(targetToLook); }

    bool isPlayerLookingAtTarget() const { return lookingAtTarget; }

    void setLookAtTargetEnabledState(bool state) { lookAtTargetEnabled = state; }

    void setLookAtTargetEnabledStateDuration(bool stateNow, float duration, bool nextState);

    void stopLookAtTargetEnabledStateDuration() { lookAtTargetEnabledRoutine.stop(); }  ///< `nextState` holds at once.

    void setCanActivateLookAtTargetEnabledState(bool state) { canActivateLookAtTargetEnabled = state; }

    void setLookAtTargetSpeedValue(float newValue) { lookAtTargetSpeed = newValue; }

    void setOriginallookAtTargetSpeedValue() { lookAtTargetSpeed = originalLockOnSettings.lookAtTargetSpeed; }

    void setMaxDistanceToFindTargetValue(float newValue) { maxDistanceToFindTarget = newValue; }

    void setOriginalmaxDistanceToFindTargetValue() { maxDistanceToFindTarget = originalLockOnSettings.maxDistanceToFindTarget; }

    void setLookAtBodyPartsOnCharactersState(bool state) { lookAtBodyPartsOnCharacters = state; }

    void setOriginalLookAtBodyPartsOnCharactersState() { lookAtBodyPartsOnCharacters = originalLockOnSettings.lookAtBodyPartsOnCharacters; }

    void setUseLookTargetIconState(bool state) { useLookTargetIcon = state; }

    void setOriginalUseLookTargetIconValue() { useLookTargetIcon = originalLockOnSettings.useLookTargetIcon; }

    void setMaxDistanceToCameraCenter(bool useMaxDistance, float maxDistance);

    void setLookAtTargetOnLockedCameraState() { searchingToTargetOnLockedCamera = true; }

    // Reticles
    void checkUpdateReticleActiveState(bool state);  ///< A weapon shows its own, or hides it.
    void updateReticleActive();
    void enableOrDisableMainCameraReticle(bool state);
    void enableOrDisableCustomReticle(bool state, const std::string& reticleName);

    void enableCustomReticle(const std::string& reticleName) { enableOrDisableCustomReticle(true, reticleName); }

    void disableCustomReticle(const std::string& reticleName) { enableOrDisableCustomReticle(false, reticleName); }

    void disableAllCustomReticle() { enableOrDisableCustomReticle(false, ""); }

    // Fixed views: in and out
    void setCameraToFreeOrLocked(typeOfCamera state, shared<cameraAxis> lockedCameraInfo);
    void lockedCameraMovement(bool isBeingSetToLocked);
    void stopLockedCameraMovementRoutine();
    void callLockedCameraEventOnEnter(shared<cameraAxis> view);
    void callLockedCameraEventOnExit(shared<cameraAxis> view);
    void setCurrentAxisTransformValues(ref<transform> newValues);

    void sethorizontalCameraLimitActiveOnAirState(bool state) { horizontalCameraLimitActiveOnAir = state; }

    bool isTopdownViewEnabled() const { return useTopDownView; }

    bool is2_5ViewActive() const { return using2_5ViewActive; }

    bool isMoveInXAxisOn2_5d() const { return moveInXAxisOn2_5d; }

    vector3 getOriginalLockedCameraPivotPosition() const { return originalLockedCameraPivotPosition; }

    ref<transform> getCurrentLookDirection2_5d() const { return lookCameraDirection; }

    ref<transform> getCurrentLookDirectionTopDown() const { return lookCameraDirection; }

    ref<transform> getLockedCameraTransform() const { return lockedMainCameraTransform; }

    ref<transform> getCurrentLockedCameraTransform() const { return lockedCameraPosition; }

    ref<transform> getCurrentLockedCameraAxis() const { return lockedCameraAxis; }

    bool isTemporalCameraViewToLockedCameraActive() const { return temporalCameraViewToLockedCameraActive; }

    void setClampAimDirectionsState(bool state) { clampAimDirections = state; }

    // Fixed views: what the player does to them
    void setLockedCameraRotationActiveToLeft(bool holdingButton);
    void setLockedCameraRotationActiveToRight(bool holdingButton);
    void stopRotateLockedCameraFixedRotationAmount();
    void inputRotateLockedCameraToRight(bool holdingButton);
    void inputRotateLockedCameraToLeft(bool holdingButton);
    void inputMoveLockedCameraZoom(bool moveForward);

    void inputMoveLockedCameraZoomOn() { inputMoveLockedCameraZoom(true); }

    void inputMoveLockedCameraZoomOff() { inputMoveLockedCameraZoom(false); }

    void inputMoveSetRotateToLeftState(bool keyDown);  ///< Rolls, while weightless.
    void inputMoveSetRotateToRightState(bool keyDown);

    // Fixed views: aiming
    void setManualAimState(bool state);

    void setManualAimStateOnLockedCamera(bool state) {
        if (!isCameraTypeFree()) setManualAimState(state);
    }

    void setCurrentLockedCameraCursor(ref<uiRect> currentCursor);  ///< None: the one in use goes back to its place.
    ray getCameraRaycastDirection() const;
    vector2 getIconPosition(vector3 worldPosition) const;  ///< On the HUD's canvas, from its middle.

    // Fixed views: following
    void calculateLockedCameraLookAtPlayerPosition();
    void followPlayerPositionOnLockedCamera(float deltaTimeToUse);
    vector3 getPositionToLimit(bool isFollowing);
    vector3 calculateBoundPosition(bool keepsFocusArea);
    static vector3 projectOnSegment(vector3 v1, vector3 v2, vector3 playerPosition);
    void setCameraLimit(bool useCameraLimitValue, const cameraLimitBox& newLimit, vector3 newCameraLimitPosition);
    void setNewCameraForwardPosition(float newCameraForwardPosition);  ///< From the side: closer or farther.
    void setFollowingMultipleTargetsState(bool state, bool activatingFunctionFromEditor);
    void setMultipleTargetsToFollowList(const std::vector<ref<transform>>& newMultipleTargetsToFollowList,
            bool activatingFunctionFromEditor);

    void setextraPositionOffsetValue(vector3 newOffset) { extraPositionOffset = newOffset; }

    void setLockedMainCameraTransformRotation(vector3 normal);  ///< The character stands on another surface.
    void setLockedCameraAxisPositionOnGravityChange(vector3 newPosition);
    void movePlayerToDefaultHorizontalValue2_5d();

    bool isLeadingPlayerOntoLine() const { return leadingPlayerOntoLine; }

protected:
    static ref<sceneObject> placeInLevel(ref<sceneObject> original);
    void start() override;
    void frame() override;
    void step() override;
    void lateFrame() override;
    void beforeDrawing() override;
    void switchedOff() override;
    void removedFromScene() override;

    // Views from the side and from above
    void prepareFixedView();  ///< As a fixed view begins: no offsets, and the distance that was asked for before.
    void aimFromTheSide(vector2 lookDelta);
    void aimFromAbove(vector2 lookDelta);
    void resetAfterAim();  ///< What an aim has left behind.
    void updateRigWithoutAim();
    vector3 addLookAhead(vector3 followed);  ///< It looks ahead of who walks.

private:
    bool acceptsKeys() const;  // nobody holds its keys

    bool isControllable() const { return cameraCanBeUsed && !isTurningAround && !isSwitchingCharacter; }

    bool isCameraLent() const;                                // somebody has it, and brings it back
    enum class viewPhase { free, arriving, fixed, leaving };  // changed where views are switched; the flags follow it
    viewPhase currentViewPhase = viewPhase::free;

    bool isOnFixedView() const { return currentViewPhase == viewPhase::arriving || currentViewPhase == viewPhase::fixed; }

    ref<transform> character() const {
        return playerControllerSceneObject ? ref<transform>(&playerControllerSceneObject->transform) : targetToFollow;
    }

    bool canLean(bool state) const { return !state || (acceptsKeys() && leanInputEnabled); }  // letting go always counts

    void lean(bool state, bool toRight);
    void setFirstPersonView(bool firstPerson);

    float horizontalInput = 0, verticalInput = 0, currentCameraUpRotation = 0, targetForwardRotationAngle = 0;
    rotation accelerometerCalibration;
    bool isMoving = false, playerAiming = false, leadingPlayerOntoLine = false;
    bool isTurningAround = false, isSwitchingCharacter = false;  // on its way by itself, without the player's look
    shared<cameraNoiseState> currentCameraNoiseState;            // none: the look is steady

    struct {
        float lookAtTargetSpeed, maxDistanceToFindTarget, maxDistanceToCameraCenter;
        bool useMaxDistanceToCameraCenter, lookAtBodyPartsOnCharacters, useLookTargetIcon;
    } originalLockOnSettings{};

    bool originalUseSmoothCameraFollowValue = false, originalChangeCameraViewEnabled = true;
    routineSlot zoomStateDurationRoutine, lookAtTargetEnabledRoutine, vehicleCameraMovementRoutine;

    struct internals;  // all the rest: inside/playerCamera.h
    std::unique_ptr<internals> inner;
};
