#pragma once
#include "blocks/timestamp.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "platform/physics/rayHit.h"
#include "platform/physics/rigidBody.h"
#include "platform/time/routine.h"

class animator;
class playerCamera;
class playerController;
class playerWeaponsManager;

/// Runs along a wall beside a character in the air, for as long as it pushes forward. The controller asks it in each step
/// in the air whether a run begins, and lets it move the body during one.
class wallRunningSystem : public externalControllerBehavior {
public:
    bool wallRunningEnabled = true, wallRunningCanBeUsed = true;
    layerMask raycastLayermask{1};  ///< What counts as a wall.
    float raycastDistance = 0.6f;   ///< How near it has to be for a run to begin.
    float wallRunningSpeed = 0, wallSprintSpeed = 0;

    // Pushes: away from the wall, up, and forward
    vector3 wallRunningImpulseOnJump, wallRunningImpulseOnJumpCameraDirection;
    vector3 wallRunningStopMovemmentImpulse, wallRunningEndOfSurfaceImpulse;
    float maxVelocityChangeWallRunning = 0;  ///< 0: they are added as they are.
    bool useSurfaceAngleDiffToJumpInCameraDirection = false;
    vector2 surfaceAngleDiffRangeToWallRunning;  ///< Between view and run, degrees.

    // Height and time
    bool useDownMovementOnWallRunning = false;
    float downMovementOnWallRunningAmount = 0;  ///< In 0.02 seconds.
    float delayDownMovementOnWallRunning = 0;
    bool useUpAndDownMovementOnWallRunning = false;  ///< With the stick: away from the wall is down.
    float upAndDownMovementOnWallRunningDelay = 0, upAndDownMovementOnWallRunningAmount = 0.04f;  ///< Amount in 0.02 seconds.
    bool useStopWallRunnigAfterDelay = false;
    float stopWallRunningDelay = 1.5f;

    bool keepWeaponsOnWallRunning = false, drawWeaponsIfCarriedPreviously = false;
    std::string wallRunningRightActionName = "Wall Running Right", wallRunnigLeftActionName = "Wall Running Left",
                actionActiveAnimatorName = "Action Active";
    bool useCharacterCOMOffset = true;  ///< The body leans.
    float rotationOffsetOnCharacterCOM = 10, positionOffsetOnCharacterCOM = 0.15f, offsetAdjustmentSpeed = 5;
    float playerRotationToSurfaceSpeedThirdPerson = 5;
    bool setNewCameraStateOnThirdPerson = false;
    std::string newCameraStateOnThirdPersonRightSide, newCameraStateOnThirdPersonLeftSide;
    bool showDebugPrint = false;

    event<> eventOnWallRunningStartFirstPerson, eventOnWallRunningToRightFirstPerson, eventOnWallRunningToLeftFirstPerson,
            eventOnWallRunningEndFirstPerson;
    event<> eventOnWallRunningStartThirdPerson, eventOnWallRunningToRightThirdPerson, eventOnWallRunningToLeftThirdPerson,
            eventOnWallRunningEndThirdPerson;

    // Its parts and surroundings; some may be missing
    ref<playerController> mainPlayerController;
    ref<transform> playerTransform, playerCameraTransform;
    ref<rigidBody> mainRigidbody;
    ref<playerCamera> mainPlayerCamera;
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    ref<animator> mainAnimator;
    ref<transform> COM;  ///< The middle of the body, which leans.

    // What it does now
    bool wallRunningActive = false, isFirstPersonActive = false;
    bool wallRunningOnRightSide = false, wallRunningOnLeftSide = false;
    bool previouslyWallRunningOnRightSide = false, previouslyWallRunningOnLeftSide = false;  ///< The same wall again: it has to wait.
    bool autoUseDownMovementOnWallRunningActive = false, autoUseStopWallRunningAfterDelay = false;  ///< Said by a zone.

    void setWallRunningActiveState(bool state);
    void setWallRunningEnabledState(bool state);  ///< False ends a run.

    void setOriginalWallRunningEnabledState() { setWallRunningEnabledState(originalWallRunningEnabled); }

    void setWallRunningCanBeUsedState(bool state) { wallRunningCanBeUsed = state; }

    void setAutoUseDownMovementOnWallRunningActiveState(bool state) { autoUseDownMovementOnWallRunningActive = state; }

    void setAutoUseStopWallRunningAfterDelayState(bool state) { autoUseStopWallRunningAfterDelay = state; }

    void setJumpActive();  ///< Off the wall.
    void setWallRunningImpulseForce(vector3 forceAmount, bool useCameraDirection);
    void resetCOMRotation();

    void updateControllerBehavior() override;
    void checkIfActivateExternalForce() override;

    bool isBehaviorActive() override { return wallRunningActive; }

    void setExternalForceActiveState(bool state) override { setWallRunningActiveState(state); }

    void setExternalForceEnabledState(bool state) override { setWallRunningEnabledState(state); }

    void setJumpActiveForExternalForce() override { setJumpActive(); }

    void setExtraImpulseForce(vector3 forceAmount, bool useCameraDirection) override {
        setWallRunningImpulseForce(forceAmount, useCameraDirection);
    }

    void disableExternalControllerState() override {
        if (wallRunningActive) setWallRunningActiveState(false);
    }

protected:
    void start() override;
    void switchedOff() override;

private:
    bool isBodyFree() const;     // nothing else has the body
    vector2 localInput() const;  // to his right, ahead
    vector3 sideDirection(bool right) const;
    bool findWall(bool isRight, float maxDistance);
    bool isNearGround() const;
    bool isFacingWall() const;
    bool isWayBlocked() const;
    void tryStartRun(bool isRight);
    void forgetLastWall();
    bool hasJustRunOntoWall() const;

    void moveAlongWall();
    void updateExtraHeight();
    void faceAlongWall();
    void lean();
    void leaveWall(vector3 impulse);
    void beginRun();
    void changeCameraState();
    void logDebug(const std::string& text) const;
    routine recoverAfterRun();
    routineSlot resetCOMRoutine;

    rayHit wallRunningHit;
    vector3 currentMovementDirection;  // the point that the body moves toward
    float playerYPositionOnWallRunningStart = 0, extraYPosition = 0;
    timestamp lastTimeWallRunningActive, lastTimeWallRunningDisabled, lastTimeWallRunningOnRightSide;  // the third: same wall again
    float originalCOMYPosition = 0;
    bool originalWallRunningEnabled = true, carryingWeaponsPreviously = false;
    std::string previousCameraState;
    int actionActiveAnimatorID = 0;
    float half = 0.5f;  // threshold of the stick; also seconds until it forgets the last wall
};
