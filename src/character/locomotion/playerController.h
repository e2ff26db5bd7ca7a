#pragma once
#include "blocks/holdList.h"
#include "blocks/timestamp.h"
#include "character/locomotion/playerControllerSettings.h"
#include "character/locomotion/playerControllerState.h"
#include "platform/animation/animator.h"
#include "platform/physics/rayHit.h"
#include "platform/physics/rigidBody.h"

class capsuleCollider;
class characterStateIconSystem;
class collider;
class footStepManager;
class gravitySystem;
class headBob;
class health;
class IKSystem;
class otherPowers;
class playerActionSystem;
class playerCamera;
class playerInputManager;
class playerWeaponsManager;
struct AINavMeshMoveInfo;

/// Moves every character, player or not: walking, running, jumping, crouching, turning, falling, on any surface.
/// Its settings and its state stand in two headers of their own; names are flat for data and for other parts.
///
/// Each physics step: axes → move vector → turning → movement and ground → animator → ground or air → installed way
/// of moving → velocity of the body (playerControllerMovement.cpp). Each frame: clocks, gates and facing flags
/// (playerControllerFrame.cpp). With an animator the animation pass moves the body (playerControllerAnimator.cpp).
class playerController : public component, public playerControllerSettings, public playerControllerState {
public:
    playerController();
    ~playerController() override;

    // Its parts and surroundings, set in data; some may be missing.
    ref<playerInputManager> playerInput;
    ref<otherPowers> powersManager;
    ref<playerWeaponsManager> weaponsManager;
    ref<health> healthManager;
    ref<IKSystem> IKSystemManager;
    ref<sceneObject> playerCameraSceneObject;  ///< The camera rig: heading and up.
    ref<transform> mainCameraTransform;        ///< The camera itself.
    ref<playerCamera> playerCameraManager;
    ref<::animator> animator;
    ref<footStepManager> stepManager;
    ref<rigidBody> mainRigidbody;
    ref<gravitySystem> gravityManager;
    ref<characterStateIconSystem> characterStateIconManager;
    ref<capsuleCollider> capsule;
    ref<collider> mainCollider;  ///< The one that ragdoll and devices switch.
    ref<sceneObject> AIElements;
    ref<headBob> headBobManager;
    ref<playerActionSystem> mainPlayerActionSystem;
    ref<externalControllerBehavior> wallRunningExternalControllerBehavior;
    ref<transform> autoCrouchRayPosition, forwardSurfaceRayPosition;
    ref<transform> landMark, landMark1, landMark2;
    ref<sceneObject> characterMeshSceneObject;
    std::vector<ref<sceneObject>> extraCharacterMeshSceneObject;  ///< What he wears: hidden with the body in first person.
    event<bool> characterMeshesListToDisableOnEvent;
    ref<sceneObject> objectToCheckCharacterIfGeneratedOnStart;
    ref<transform> playerTransform, playerCameraTransform, head;
    ref<sceneObject> playerManagersParentSceneObject;

    // Movement
    void checkObstacleToAvoidMovement();

    // Ground, slopes and stairs
    ref<sceneObject> getCurrentSurfaceBelowPlayer() const { return currentSurfaceBelowPlayer; }

    bool isPlayerOnGround() const { return playerOnGround; }

    void checkOnGround();
    void setOnGroundState(bool state);  ///< A paused check makes it false.

    void setPlayerOnGroundState(bool state) { playerOnGround = state; }

    void setCheckOnGroungPausedState(bool state) { checkOnGroungPaused = state; }

    void setcheckOnGroundStatePausedState(bool state) { checkOnGroundStatePaused = state; }

    void setCheckOnGrundStatePausedFFOrZGState(bool state);
    /// The first solid thing in the way of a ray or ball on which he can stand; players can't on fallen bodies.
    bool findFloor(vector3 from, float radius, vector3 direction, rayHit&, float length, layerMask) const;
    void setStairsValues(float stairsMin, float stairsMax, float stairsAdherence);

    void setMovingOnPlatformActiveState(bool state) { movingOnPlatformActive = state; }

    bool isMovingOnPlatformActive() const { return movingOnPlatformActive; }

    void setHighFrictionMaterial();
    void setZeroFrictionMaterial();

    void setPhysicMaterialAssigmentPausedState(bool state) { physicMaterialAssigmentPaused = state; }

    // Jump, air and landing
    void inputJump();
    void inputReleaseJumpButton();
    void inputStartSlowDownFall();
    void inputStopSlowDownFall();

    void activateJump() { setJumpActive(false); }

    void setJumpActive(bool activateJumpOnAir);
    void releaseJumpButton();

    void setJumpsAmountValue(int newValue) { jumpsAmount = newValue; }

    void enableOrDisableDoubleJump(bool state) { enabledDoubleJump = state; }

    void setMaxNumberJumpsInAir(float amount) { maxNumberJumpsInAir = toInt(amount); }

    void enableOrDisableJump(bool state) { enabledRegularJump = state; }

    void setcanJumpActiveState(bool state) { canJumpActive = state; }

    void setHoldJumpSlowDownFallEnabledState(bool state) { holdJumpSlowDownFallEnabled = state; }

    void setSlowFallExternallyActiveState(bool state) { slowFallExternallyActive = state; }

    bool isSlowFallExternallyActive() const { return slowFallExternallyActive; }

    void useJumpPlatform(vector3 direction, forceMode mode);
    void useJumpPlatformWithKeyButton(bool isOnPlatform, float newJumpPower);
    void ejectPlayerFromVehicle(float force);
    void setGravityMultiplierValue(bool setOriginal, float newValue);

    void setGravityMultiplierValueFromExternalFunction(float newValue) { gravityMultiplier = newValue; }

    void resetGravityMultiplier() { gravityMultiplier = currentGravityMultiplier; }  ///< After a fall that was slowed or sped up.

    float getGravityMultiplier() const;
    float getGravityForce() const;
    void setGravityForceValue(bool setOriginal, float newValue);

    void setOriginalGravityForceValue() { gravityForce = original.gravityForce; }

    void setGravityForcePuase(bool state) { gravityForcePaused = state; }

    bool isGravityForcePaused() const;

    void setLastTimeFalling() { lastTimeFalling = now(); }

    float getLastTimeFalling() const { return lastTimeFalling; }

    float getLastJumpTime() const { return lastJumpTime; }

    float getLastDoubleJumpTime() const { return lastDoubleJumpTime; }

    void setCheckFallStatePausedState(bool state) { checkFallStatePaused = state; }

    void setAirSpeedValue(float newValue) { airSpeed = newValue; }

    void setAirControlValue(float newValue) { airControl = newValue; }

    void setOriginalAirSpeed() { airSpeed = original.airSpeed; }

    void setOriginalAirControl() { airControl = original.airControl; }

    void setPlayerControllerMovementValues(float moveSpeedMultiplierValue, float animSpeedMultiplierValue, float jumpPowerValue,
            float airSpeedValue, float airControlValue);
    void resetPlayerControllerMovementValues();

    // Animator and root motion
    void setApplyRootMotionAlwaysActiveState(bool state) { applyRootMotionAlwaysActive = state; }

    void setUseRootMotionActiveState(bool state) { useRootMotionActive = state; }

    void setOriginalUseRootMotionActiveState() { useRootMotionActive = original.useRootMotionActive; }

    void setDeactivateRootMotionOnStrafeActiveOnLockedViewState(bool state) { deactivateRootMotionOnStrafeActiveOnLockedView = state; }

    void setApplyAnimatorVelocityWithoutMovingState(bool state) { applyAnimatorVelocityWithoutMoving = state; }

    void setExtraCharacterVelocity(vector3 extraValue);

    void setActionCanHappenOnAirState(bool state) { actionCanHappenOnAir = state; }

    void setAllowDownVelocityDuringActionState(bool state) { allowDownVelocityDuringAction = state; }

    void setAnimatorSpeedUpdatePausedState(bool state) { animatorSpeedUpdatePaused = state; }

    void setOverrideAnimationSpeedActiveState(bool state) { overrideAnimationSpeedActive = state; }

    bool isAnimationStopped() const;

    void setAnimationStoppedState(bool state) { animationStopped = state; }  ///< Whatever speed others give it meanwhile counts afterwards.

    void updateCurrentAnimatorSpeed(float newSpeed) { currentAnimatorSpeed = newSpeed; }

    void setReducedVelocity(float newValue) { animSpeedMultiplier = newValue; }

    void setNormalVelocity() { animSpeedMultiplier = original.animSpeedMultiplier; }

    float getAnimSpeedMultiplier() const { return animSpeedMultiplier; }

    void setNewAnimSpeedMultiplierDuringXTime(float seconds);  ///< Keeps the speed that the caller set for so long.
    void stopSetNewAnimSpeedMultiplierDuringXTimeRoutine();
    void setPlayerStatusIDValue(int newValue);

    void resetPlayerStatusID() { setPlayerStatusIDValue(0); }

    void setCurrentIdleIDValue(int newValue);
    void setCurrentStrafeIDValue(int newValue);
    void setCurrentCrouchIDValue(int newValue);
    void setCurrentAirIDValue(int newValue);

    void setCurrentAirSpeedValue(int newValue) { currentAirSpeed = newValue; }

    void setCurrentShieldActiveValue(int newValue) { currentShieldActive = newValue; }

    int getCurrentStrafeIDValue() const { return currentStrafeID; }

    int getCurrentCrouchIDValue() const { return currentCrouchID; }

    int getCurrentAirID() const { return currentAirID; }

    void updatePlayerStatusIDOnAnimator();
    void updateIdleIDOnAnimator();
    void updateStrafeIDOnAnimator();

    void setPlayerOnGroundAnimatorStateOnOverrideOnGround(bool state) { playerOnGroundAnimatorStateOnOverrideOnGround = state; }

    void setPlayerOnGroundAnimatorStateOnOverrideOnGroundWithTime(bool state) {
        playerOnGroundAnimatorStateOnOverrideOnGroundWithTime = state;
    }

    void overrideOnGroundAnimatorValue(float newOverrideOnGroundDuration);

    void disableOverrideOnGroundAnimatorValue() { animatorGroundOverride.active = false; }

    void setOnGroundAnimatorIDValue(bool state);
    void resetAnimatorState();

    void setPauseResetAnimatorStateFOrGroundAnimatorState(bool state) { pauseResetAnimatorStateFOrGroundAnimator = state; }

    void setTurnAndForwardAnimatorValuesPausedState(bool state) { turnAndForwardAnimatorValuesPaused = state; }

    void setJumpLegExternallyActiveState(bool state) { jumpLegExternallyActiveState = state; }

    void checkAnimatorIsEnabled(bool isFirstPerson);  ///< In first person the animator rests, unless a setting keeps it.

    void setUseFirstPersonPhysicsInThirdPersonActiveState(bool state) { useFirstPersonPhysicsInThirdPersonActive = state; }

    void setAnimatorState(bool state);

    ref<::animator> getCharacterAnimator() const { return animator; }

    ref<transform> getCharacterHumanBone(int boneToFind) const;

    // Other ways of moving
    /// Ends climbing, swimming, flying and the like, without a push or a drop.
    void disableExternalControllers();
    /// What moves the body from now on. The one before is disabled.
    void setExternalControllerBehavior(ref<externalControllerBehavior> newExternalControllerBehavior);

    ref<externalControllerBehavior> getCurrentExternalControllerBehavior() const { return currentExternalControllerBehavior; }

    void setWallRunningActiveState(bool state);
    void updateWallRunningState();
    void checkIfActivateWallRunningState();
    void setWallRunningImpulseForce(vector3 forceAmount, bool useCameraDirection);
    void setWallRunningEnabledState(bool state);

    // Turning and facing
    void setOverrideTurnAmount(float newTurnAmount, bool newOverrideTurnAmountActiveState);
    void rotateCharacterTowardDirection(ref<transform> directionTransform, float minRotationAngle, float minRotationAmount,
            float maxRotationAmount);
    void stopRotateCharacterTowardDirectionRoutine();

    void setAddExtraRotationPausedState(bool state) { addExtraRotationPaused = state; }

    void setNewStationaryTurnSpeedValue(float newValue) { stationaryTurnSpeed = newValue; }

    void setOriginalStationaryTurnSpeed() { stationaryTurnSpeed = original.stationaryTurnSpeed; }

    void setLookInCameraDirectionState(bool state) { lookInCameraDirection = state; }

    void setIgnoreCameraDirectionOnMovementState(bool state);

    void setIgnoreCameraDirectionOnStrafeMovementState(bool state) { ignoreCameraDirectionOnStrafeMovement = state; }

    void overrideMainCameraTransformDirection(ref<transform> newCameraDirection, bool overrideState);
    vector3 getCurrentForwardDirection() const;
    vector3 getCurrentRightDirection() const;
    bool hasToLookInCameraDirection() const;
    bool hasToLookInCameraDirectionOnFreeFire() const;
    bool isLookingInCameraDirection() const;
    void updateStrafeModeActiveState();

    // Crouch and slide
    void crouch();  ///< Down or up, if there is room.
    void inputCrouch();
    void setCrouchState(bool state);
    bool riseToAim();       ///< False: there is no room.
    void crouchAfterAim();  ///< When the aim is over, if he rose for it.
    void checkIfActivateCrouchState();
    bool playerCanGetUpFromCrouch() const;

    bool isCrouching() const { return crouching; }

    void setCrouchSlidingEnabledState(bool state) { crouchSlidingEnabled = state; }

    void stopCrouchSliding();
    void setCrouchComponentsState(bool isLow);
    void scaleCapsule(bool isLow);
    void setPlayerColliderCapsuleScale(float capsuleHeight);

    void setOriginalPlayerColliderCapsuleScale() { scaleCapsule(false); }

    void setOriginalPlayerColliderCapsuleScaleIfCrouchNotActive();

    float getCharacterHeight() const { return originalHeight; }

    bool checkWeaponsState() const;

    // Time, input gates, stopping and resuming
    float getCurrentDeltaTime();
    float getCurrentScaleTime() const;
    bool canUseInput() const;

    void setPlayerActionsInputEnabledState(bool state) { playerActionsInputEnabled = state; }

    void enablePlayerActionsInput() { playerActionsInputEnabled = true; }

    void disablePlayerActionsInput() { playerActionsInputEnabled = false; }

    void setMoveInputPausedState(bool state) {
        moveIputPaused = state;
        resetPlayerControllerInput();  // or he would walk on
    }

    bool isPlayerUsingInput() const { return isPlayerUsingHorizontalInput() || isPlayerUsingVerticalInput(); }

    bool isPlayerUsingHorizontalInput() const { return rawAxisValues.x != 0; }

    bool isPlayerUsingVerticalInput() const { return rawAxisValues.y != 0; }

    bool isPlayerMoving(float movingTolerance) const {
        return isPlayerMovingHorizontal(movingTolerance) || isPlayerMovingVertical(movingTolerance);
    }

    bool isPlayerMovingHorizontal(float movingTolerance) const { return std::fabs(horizontalInput) > movingTolerance; }

    bool isPlayerMovingVertical(float movingTolerance) const { return std::fabs(verticalInput) > movingTolerance; }

    vector2 getAxisValues() const { return axisValues; }

    vector2 getRawAxisValues() const { return rawAxisValues; }

    float getHorizontalInput() const { return horizontalInput; }

    float getVerticalInput() const { return verticalInput; }

    vector3 getMoveInputDirection() const { return currentMoveInput; }
    /// Held by menus, actions, falls and whoever else needs the character still or its body for himself. The plain setters say
    /// what is wanted; holders overrule them, and the last one to let go leaves what was last wanted.
    enum class held : int;  ///< What there is to hold: playerControllerHeld.h.

    void hold(held what, ref<component> by) { holdWithValue(what, by, 0); }

    void holdWithValue(held what, ref<component> by, float value);
    void hold(std::initializer_list<held> list, ref<component> by, bool state = true);  ///< False lets go.
    void letGo(held what, ref<component> by);
    void letGoAll(ref<component> by);

    bool isHeld(held what) const { return holders.isHeld(what); }

    bool canPlayerMove() const { return canMove; }

    bool acceptsMoveInput() const;  ///< By whoever controls it.
    void setCanMoveState(bool state);
    void changeScriptState(bool state);        ///< Stops or resumes it at once, with all that was under way.
    void smoothChangeScriptState(bool state);  ///< Stopping lets it coast.
    void smoothResetPlayerControllerInput();

    void resetPlayerControllerInput() { horizontalInput = verticalInput = 0; }

    void resetOtherInputFields();

    // Weightless modes, dash and forces
    void setZeroGravityModeOnState(bool state);
    void setfreeFloatingModeOnState(bool state);

    void setPushPlayerWhenZeroGravityModeIsEnabledState(bool state) { pushPlayerWhenZeroGravityModeIsEnabled = state; }

    bool isPlayerOnZeroGravityMode() const { return zeroGravityModeOn; }

    bool isPlayerOnFreeFloatingMode() const { return freeFloatingModeOn; }

    bool isPlayerOnFFOrZeroGravityModeOn() const { return zeroGravityModeOn || freeFloatingModeOn; }

    bool isPauseCheckOnGroundStateZGActive() const { return pauseCheckOnGroundStateZG; }

    bool isMovementSpeedIncreased() const { return movementSpeedIncreased; }

    void inputSetMoveVerticallyState(bool state);
    void inputSetChangeZeroGravityMovementSpeeState(bool state);
    void inputSetChangeFreeFloatingMovementSpeeState(bool state);
    void changeZeroGravityMovementVelocity(bool speedsUp);
    void changeFreeFloatingMovementVelocity(bool speedsUp);
    void inputAirDash();
    void doAirDash();

    void setAirDashEnabledState(bool state) { airDashEnabled = state; }

    void addExternalForce(vector3 forceDireciton);
    void externalForce(vector3 direction);  ///< Added once, at the end of the next step.
    void setExternalForceOnAir(vector3 direction, float externalForceOnAirControl);
    void setRigidbodyVelocityToZero();
    void setPlayerVelocityToZero();

    void setCurrentVelocityValue(vector3 newValue) { currentVelocity = newValue; }

    void setVelocityChangeValue(vector3 newValue) { velocityChange = newValue; }

    void setPauseAllPlayerDownForces(bool state) { pauseAllPlayerDownForces = state; }

    bool isPauseAllPlayerDownForcesActive() const { return pauseAllPlayerDownForces; }

    void setIgnoreExternalActionsActiveState(bool state) { ignoreExternalActionsActiveState = state; }

    bool isIgnoreExternalActionsActiveState() const { return ignoreExternalActionsActiveState; }

    void setUsingAbilityActiveState(bool state) { usingAbilityActive = state; }

    bool isUsingAbilityActive() const { return usingAbilityActive; }

    void setGravityPowerActiveState(bool state) { gravityPowerActive = state; }

    bool isGravityPowerActive() const { return gravityPowerActive; }

    void setChoosingGravityDirectionState(bool state) { choosingGravityDirection = state; }

    bool isChoosingGravityDirection() const { return choosingGravityDirection; }

    void setCurrentNormalCharacter(vector3 newNormal) { currentNormal = newNormal; }

    vector3 getCurrentNormal() const;  ///< Of its gravity.
    ref<transform> getGravityCenter() const;

    bool isPlayerRotatingToSurface() const { return characterRotatingToSurface; }

    void setUseLandMarkState(bool state);
    void updateLandMark();

    // AI, navigation, and who controls it
    void Move(shared<AINavMeshMoveInfo> inputInfo);  ///< Limits its `moveInput` to 1, for the caller too.
    void setPlayerNavMeshEnabledState(bool state);

    bool isPlayerNavMeshEnabled() const { return playerNavMeshEnabled; }

    void changeControlInputType(bool byAI);
    void setUsedByAIState(bool state);

    bool isCharacterUsedByAI() const { return usedByAI; }

    void overrideCharacterControlState(bool state);

    void startOverride() { overrideCharacterControlState(true); }

    void stopOverride();

    bool isCharacterControlOverrideActive() const { return characterControlOverrideActive; }

    void setAIElementsEnabledState(bool state);

    void setVisibleToAIState(bool state) { visibleToAI = state; }

    bool isCharacterInVisibleState() const { return visibleToAI; }

    bool isCharacterVisibleToAI() const { return visibleToAI && !stealthModeActive; }

    void setStealthModeActiveState(bool state) { stealthModeActive = state; }

    bool isCharacterInStealthMode() const { return stealthModeActive; }

    void setCharacterStateIcon(const std::string& stateName);
    void disableCharacterStateIcon();

    // Identity, death and the body
    int getPlayerID() const { return playerID; }

    void setPlayerID(int newID) { playerID = newID; }

    void setPlayerDeadState(bool state) { isDead = state; }

    bool isPlayerDead() const { return isDead; }

    bool checkIfPlayerDeadFromHealthComponent() const;

    void setCanRagdollMoveState(bool state) { canRagdollMove = state; }

    bool canPlayerRagdollMove() const { return canRagdollMove; }

    ref<collider> getMainCollider() const { return mainCollider; }

    void setMainColliderState(bool state);       ///< A ragdoll does not get it back.
    void setMainColliderSolidState(bool state);  ///< False: it passes through things, but zones still notice it.
    bool isMainColliderEnabled() const;
    void reactivateColliderIfPossible();  ///< Off and on: triggers notice it anew.
    void destroyCharacterAtOnce();
    void enableOrDisablePlayerControllerScript(bool state);
    void setCharacterMeshObjectState(bool state);
    void showBodyInOwnView(bool state);  ///< Others who share the screen see it all the same.

    void setCharacterMeshesListToDisableOnEventState(bool state) { characterMeshesListToDisableOnEvent(state); }

    ref<sceneObject> getCharacterMeshSceneObject() const { return characterMeshSceneObject; }

    void setCharacterMeshSceneObject(ref<sceneObject> newObject) { characterMeshSceneObject = newObject; }

    void changeHeadScale(bool hidesHead);

    bool isHeadScaleChanged() const { return headScaleChanged; }

    // Devices, menus, vehicles
    void setUsingDeviceState(bool state);

    bool isUsingDevice() const { return usingDevice; }

    void setUsingSubMenuState(bool state) { usingSubMenu = state; }

    bool isUsingSubMenu() const { return usingSubMenu; }

    void setPlayerMenuActiveState(bool state) { playerMenuActive = state; }

    bool isPlayerMenuActive() const { return playerMenuActive; }

    void setGamePausedState(bool state);

    bool isGamePaused() const { return gamePaused; }

    void setDrivingState(bool state, ref<sceneObject> vehicle, const std::string& vehicleName);

    bool isPlayerDriving() const { return driving; }

    ref<sceneObject> getCurrentVehicle() const { return currentVehicle; }

    std::string getCurrentVehicleName() const { return currentVehicleName; }

    void setTemporalVehicle(ref<sceneObject> newVehicle) { currentTemporaVehicle = newVehicle; }

    ref<sceneObject> getTemporalVehicle() const { return currentTemporaVehicle; }

    void setDrivingRemotelyState(bool state) { drivingRemotely = state; }

    bool isDrivingRemotely() const { return drivingRemotely; }

    void setOverridingElementState(bool state) { overridingElement = state; }

    bool isOverridingElement() const { return overridingElement; }

    bool canCharacterGetOnVehicles() const { return canGetOnVehicles; }

    bool canCharacterDrive() const { return canDrive; }

    void setActionToGetOnVehicleActiveState(bool state) { actionToGetOnVehicleActive = state; }

    bool isActionToGetOnVehicleActive() const { return actionToGetOnVehicleActive; }

    void setActionToGetOffFromVehicleActiveState(bool state) { actionToGetOffFromVehicleActive = state; }

    bool isActionToGetOffFromVehicleActive() const { return actionToGetOffFromVehicleActive; }

    void setPlayerAndCameraParent(ref<transform> newParent);

    void setPlayerSetAsChildOfParentState(bool state) { playerSetAsChildOfParent = state; }

    bool isPlayerSetAsChildOfParent() const { return playerSetAsChildOfParent; }

    // Actions
    void activateCustomAction(const std::string& actionName);
    void stopCustomAction(const std::string& actionName);
    std::string getCurrentActionName() const;
    std::string getCurrentActionCategoryActive() const;
    void setActionActiveState(bool state);

    bool isActionActive() const { return actionActive; }

    void setChangeScriptStateAfterFinishActionState(bool state) { changeScriptStateAfterFinishActionState = state; }

    void setActionActiveWithMovementState(bool state);

    // What the ways of moving and the weapons report
    void equipJetpack(bool state) { jetPackEquiped = state; }

    bool isJetpackEquiped() const { return jetPackEquiped; }

    void setUsingJetpackState(bool state) { usingJetpack = state; }

    bool isUsingJetpack() const { return usingJetpack; }

    void enableOrDisableFlyingMode(bool state) { flyModeActive = state; }

    bool isFlyingActive() const { return flyModeActive; }

    void enableOrDisableFlyModeTurbo(bool) {}

    void enableOrDisableSwimMode(bool state);  ///< Nobody swims crouched.

    bool isSwimModeActive() const { return swimModeActive; }

    void setWallRunningActiveValue(bool state) { wallRunningActive = state; }

    bool isWallRunningActive() const { return wallRunningActive; }

    void setLadderFoundState(bool state);

    bool isLadderFound() const { return ladderFound; }

    void enableOrDisableSphereMode(bool state) { sphereModeActive = state && canUseSphereMode; }

    bool isSphereModeActive() const { return sphereModeActive; }

    bool isPlayerUsingWeapons() const;
    bool isPlayerUsingPowers() const;

    void setPlayerUsingMeleeWeaponsState(bool state) { playerUsingMeleeWeapons = state; }

    bool isPlayerUsingMeleeWeapons() const { return playerUsingMeleeWeapons; }

    ref<playerCamera> getPlayerCameraManager() const { return playerCameraManager; }

    ref<sceneObject> getPlayerCameraSceneObject() const { return playerCameraSceneObject; }

    ref<sceneObject> getPlayerManagersParentSceneObject() const { return playerManagersParentSceneObject; }

    ref<rigidBody> getRigidbody() const { return mainRigidbody; }

    ref<playerInputManager> getPlayerInput() const { return playerInput; }

    void setHeadTrackCanBeUsedState(bool state);

    bool canHeadTrackBeUsed() const { return headTrackCanBeUsed; }

    bool isObstacleToAvoidMovementFound() const { return obstacleToAvoidMovementFound; }

    // Running and walk speed
    void inputStartToRun();
    void inputStopToRun();
    void checkIfCanRun();
    void checkIfStopRun();
    void stopRun();

    void stopSprint() { stopRun(); }

    void setRunnningState(bool state);

    bool isPlayerRunning() const { return running; }

    bool playerCanRunNow() const;

    bool isSprintEnabled() const { return sprintEnabled && sprintCanBeUsed; }

    void setSprintEnabledState(bool state);

    void setSprintCanBeUsedState(bool state) { sprintCanBeUsed = state; }

    void setOriginalSprintEnabledValue();
    void changeSprintFovThirdPerson(bool widens);

    bool playerIsBusy() const { return usingDevice || usingSubMenu || playerMenuActive; }

    void setNoAnimatorCanRunState(bool newState, bool setOriginalValue) {
        noAnimatorCanRun = setOriginalValue ? original.noAnimatorCanRun : newState;
    }

    void setAnimatorCanRunState(bool newState, bool setOriginalValue) { canRunThirdPersonActive = newState || setOriginalValue; }

    void inputSetIncreaseMovementSpeedState(bool state);
    void setIncreaseMovementSpeedState(bool state);
    void inputToggleWalkAndRun();
    void setWalkSpeedValue(float newValue);

    void setWalkByDefaultState(bool state) { setWalkSpeedValue(state ? 0.5f : 1); }

    void setIncreaseWalkSpeedValue(float newValue);
    void setIncreaseWalkSpeedEnabled(bool state);
    void setOriginalIncreaseWalkSpeedEnabledValue();

    void setOriginalWalkSpeed() { setWalkSpeedValue(original.walkSpeed); }

    void setAnimatorGeneralMovementSpeed(float newValue, bool setOriginalValue) {
        setWalkSpeedValue(setOriginalValue ? original.walkSpeed : newValue);
    }

    /// `multiplier` multiplies the speed that it began with; so do the next eight.
    void setNoAnimatorWalkMovementSpeed(float multiplier, bool setOriginalValue);
    void setNoAnimatorRunMovementSpeed(float multiplier, bool setOriginalValue);
    void setNoAnimatorCrouchMovementSpeed(float multiplier, bool setOriginalValue);
    void setNoAnimatorStrafeMovementSpeed(float multiplier, bool setOriginalValue);
    void setNoAnimatorWalkBackwardMovementSpeed(float multiplier, bool setOriginalValue);
    void setNoAnimatorRunBackwardMovementSpeed(float multiplier, bool setOriginalValue);
    void setNoAnimatorCrouchBackwardMovementSpeed(float multiplier, bool setOriginalValue);
    void setNoAnimatorStrafeBackwardMovementSpeed(float multiplier, bool setOriginalValue);
    void setNoAnimatorGeneralMovementSpeed(float multiplier, bool setOriginalValue);

    void setNoAnimatorSpeedValue(float newValue) { noAnimatorSpeed = newValue; }

    void setNoAnimatorMovementSpeedMultiplierValue(float newValue) { noAnimatorMovementSpeedMultiplier = newValue; }

    void setOriginalNoAnimatorMovementSpeedMultiplierValue() {
        noAnimatorMovementSpeedMultiplier = original.noAnimatorMovementSpeedMultiplier;
    }

    void setDisableStrafeModeExternallyIfIncreaseWalkSpeedActiveState(bool state) {
        disableStrafeModeExternallyIfIncreaseWalkSpeedActive = state;
    }

    void setWalkBydefaultFromEditor();
    void setRunAndWalkToggleBydefaultFromEditor();

    // Footsteps and head bob
    void setCurrentFootStepsState();
    void setFootStepManagerState(bool pauses);  ///< True switches them off.
    void setCurrentHeadBobState();

    void resetHeadBodState() { currentHeadbobState = headbobState::None; }

    void setHeadBobPausedState(bool state) { headBobPaused = state; }

    void setLastTimeMoved() { lastTimeMoved = now(); }

    void stopShakeCamera();

    // Strafe, aiming and view
    void activateOrDeactivateStrafeMode(bool state);

    void activateStrafeMode() { activateOrDeactivateStrafeMode(true); }

    void deactivateStrafeMode() { activateOrDeactivateStrafeMode(false); }

    void setLookAlwaysInCameraDirectionState(bool state) { lookAlwaysInCameraDirection = state; }

    bool isLookAlwaysInCameraDirectionActive() const;

    void setOriginalLookAlwaysInCameraDirectionState() { lookAlwaysInCameraDirection = original.lookAlwaysInCameraDirection; }

    void setLookOnlyIfMovingState(bool state) { lookOnlyIfMoving = state; }

    void setOriginalLookOnlyIfMovingState() { lookOnlyIfMoving = original.lookOnlyIfMoving; }

    void setLookInCameraDirectionIfLookingAtTargetState(bool state) { lookInCameraDirectionIfLookingAtTarget = state; }

    bool isStrafeModeActive() const { return strafeModeActive; }

    void setStrafeModeFromEditor(bool state);
    void enableOrDisableAiminig(bool state);
    void enableOrDisableAimingInThirdPerson(bool state);

    void enableOrDisableAimingInFirstPerson(bool state) { aimingInFirstPerson = state; }

    void checkOtherStatesOnAirID(bool otherStateActive);

    bool isPlayerAiming() const { return aimingInThirdPerson || aimingInFirstPerson; }

    bool isPlayerAimingInThirdPerson() const { return aimingInThirdPerson; }

    bool isPlayerAimingInFirstPerson() const { return aimingInFirstPerson; }

    void setUsingFreeFireModeState(bool state) { usingFreeFireMode = state; }

    void setCheckToKeepWeaponAfterAimingWeaponFromShootingState(bool state);

    bool isCheckToKeepWeaponAfterAimingWeaponFromShooting() const { return checkToKeepWeaponAfterAimingWeaponFromShooting; }

    bool isPlayerLookingAtTarget() const;
    bool istargetToLookLocated() const;
    ref<transform> getCurrentTargetToLook() const;
    void setFirstPersonViewActiveState(bool state);

    bool isPlayerOnFirstPerson() const { return firstPersonActive; }

    void setLockedCameraState(bool state, bool useTankControlsValue, bool useRelativeMovementToLockedCameraValue);

    bool isLockedCameraStateActive() const { return lockedCameraActive; }

    bool isTankModeActive() const { return useTankControls && lockedCameraActive; }

    void set3dOr2_5dWorldType(bool movingOn3dWorld) {
        lockedPlayerMovement = movingOn3dWorld ? lockedPlayerMovementMode::world3d : lockedPlayerMovementMode::world2_5d;
    }

    bool isPlayerMovingOn3dWorld() const { return lockedPlayerMovement == lockedPlayerMovementMode::world3d; }

    bool isPlayerMovingOn2_5dWorld() const { return !isPlayerMovingOn3dWorld(); }

protected:
    void created() override;
    void switchedOn() override;
    void start() override;
    void step() override;
    void frame() override;
    void rootMotion(const rootMotionInfo&) override;
    void switchedOff() override;

private:
    // What is read and written above; all the rest stands in inside/playerController.h
    holdList<held> holders;
    playerControllerSettings original;   // as they were when the game began
    float currentGravityMultiplier = 2;  // what `resetGravityMultiplier` returns to
    float currentAnimatorSpeed = -2;

    struct {
        bool active = false;
        float duration = 0, startTime = 0;
    } animatorGroundOverride;

    bool animationStopped = false, animatorSpeedUpdatePaused = false, pauseResetAnimatorStateFOrGroundAnimator = false;
    bool movementSpeedIncreased = false;
    headbobState currentHeadbobState = headbobState::None;
    enum class posture : int;
    struct internals;
    std::unique_ptr<internals> inner;
};
