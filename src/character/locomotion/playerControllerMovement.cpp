// The physics step: from the movement axes to the velocity of the body.
#include "abilities/powers/otherPowers.h"
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"

void playerController::step() {
    if (!mainRigidbody) return;  // nothing to move
    currentFixedUpdateDeltaTime_ = getCurrentDeltaTime();
    playerTransformUp_ = playerTransform->up();
    playerTransformForward_ = playerTransform->forward();
    playerTransformRight_ = playerTransform->right();

    readAxes();
    chooseMoveVector();
    if (useObstacleDetectionToAvoidMovement && playerOnGround) checkObstacleToAvoidMovement();
    isMoving = isPlayerMoving(0.1f);
    currentMoveInput = withLengthAtMost(currentMoveInput, 1);
    if (!gravityPowerActive && (movesByAnimation() || !playerOnGround)) currentVelocity = mainRigidbody->velocity();

    updateTurnAndForwardAmount();
    updateFacing();
    addExtraRotation();

    if (movesByAnimation()) {
        checkOnGround();
        updateAnimator();
    } else {
        moveWithoutAnimator();
        if (!gravityPowerActive) currentVelocity = mainRigidbody->velocity();
        checkOnGround();
    }
    if (playerOnGround) updateOnGround();
    else updateInAir();
    updateHeldJump();

    if (currentExternalControllerBehavior) currentExternalControllerBehavior->updateControllerBehavior();

    if (!gravityPowerActive) {
        if (movesByAnimation() || !playerOnGround) mainRigidbody->setVelocity(currentVelocity);
        if (std::exchange(externalForce_.active, false)) mainRigidbody->setVelocity(mainRigidbody->velocity() + externalForce_.value);
    }
    if (useLandMark) updateLandMark();
}

void playerController::readAxes() {
    if (!canMove || usedByAI || playerNavMeshEnabled || moveIputPaused || !playerInput) axisValues = {};
    else {
        axisValues = playerInput->getPlayerMovementAxis();
        horizontalInput = axisValues.x;
        verticalInput = axisValues.y;
    }
    if (!canMove || moveIputPaused) rawAxisValues = {};
    else if (playerInput) rawAxisValues = playerInput->getPlayerRawMovementAxis();
}

void playerController::chooseMoveVector() {
    if (playerCameraManager && (lockedCameraActive || playerNavMeshEnabled)) currentLockedCameraTransform_ = playerCameraManager->lockedMainCameraTransform;
    if (usedByAI || playerNavMeshEnabled) readNavigationInput();
    else {
        if (lockedCameraActive) chooseLockedCameraAxes();
        else chooseFreeCameraAxes();
        if (overrideMainCameraTransformActive_ && overrideMainCameraTransform_) {
            currentForwardDirection_ = overrideMainCameraTransform_->forward();
            currentRightDirection_ = overrideMainCameraTransform_->right();
        }
        moveInput = (currentForwardDirection_ * verticalInput + currentRightDirection_ * horizontalInput) * walkSpeed;
    }
    currentMoveInput = moveInput;
}

/// Who is moved by AI or by a click on the ground brings its move vector along. Its axes are those of the level it walks on.
void playerController::readNavigationInput() {
    const vector3 level = rotation::between(currentNormal, vector3::up) * navMeshMoveInput_;
    const vector2 axes{level.x, level.z};
    if (playerInput) {  // so that others who ask the input see the same axes
        playerInput->overrideInputValues(axes, true);
        axisValues = playerInput->getPlayerMovementAxisWithoutCheckingEnabled();
        rawAxisValues = playerInput->getPlayerRawMovementAxisWithoutCheckingEnabled();
    } else axisValues = rawAxisValues = axes;

    moveInput = navMeshMoveInput_;
    if (!isPlayerAiming() && !AIStrafeModeActive_) {
        horizontalInput = axes.x;
        verticalInput = axes.y;
    } else if (!AIEnableInputMovementOnStrafe_) {
        horizontalInput = 0;
        verticalInput = length(moveInput);
    } else {
        const vector3 local = playerTransform->directionToLocal(navMeshMoveInput_);
        horizontalInput = local.x;
        verticalInput = local.z;
    }
}

void playerController::chooseLockedCameraAxes() {
    const vector3 cameraForward = currentLockedCameraTransform_ ? currentLockedCameraTransform_->forward() : vector3::forward;
    const vector3 cameraRight = currentLockedCameraTransform_ ? currentLockedCameraTransform_->right() : vector3::right;
    if (isPlayerMovingOn2_5dWorld()) {
        currentForwardDirection_ = {};
        currentRightDirection_ = cameraRight;
        return;
    }
    if (!canMoveWhileAimLockedCamera && isPlayerAiming()) resetPlayerControllerInput();
    if (useTankControls) {
        currentForwardDirection_ = playerTransformForward_;
        currentRightDirection_ = playerTransformRight_;
    } else if (isPlayerLookingAtTarget() && playerOnGround) {
        currentForwardDirection_ = cameraPivotForward();
        currentRightDirection_ = mainCameraTransform->right();
    } else {
        currentForwardDirection_ = cameraForward;
        currentRightDirection_ = cameraRight;
    }
}

void playerController::chooseFreeCameraAxes() {
    const bool mayMoveWhileAiming = firstPersonActive ? canMoveWhileAimFirstPerson : canMoveWhileAimThirdPerson;
    if (isPlayerAiming() && !usingFreeFireMode && !mayMoveWhileAiming) resetPlayerControllerInput();

    if (checkCameraDirectionFromLockedToFree_) {  // a held stick keeps its meaning until it is let go or pushed anew
        const bool rawInput = isPlayerUsingInput();
        if (!isPlayerMoving(0.6f) && !rawInput) inputNotPressed_ = true;
        if (inputNotPressed_ && (rawInput || (horizontalInput == 0 && verticalInput == 0))) inputNotPressed_ = checkCameraDirectionFromLockedToFree_ = false;
        if (currentLockedCameraTransform_) {
            currentForwardDirection_ = currentLockedCameraTransform_->forward();
            currentRightDirection_ = currentLockedCameraTransform_->right();
        }
    } else if (ignoreCameraDirectionOnMovement) {
        currentForwardDirection_ = lastForwardDirection_;
        currentRightDirection_ = lastRightDirection_;
    } else {
        currentForwardDirection_ = cameraPivotForward();
        currentRightDirection_ = mainCameraTransform ? mainCameraTransform->right() : playerTransformRight_;
    }
}

void playerController::checkObstacleToAvoidMovement() {
    const vector3 way = normalized(isOnLockedRelativeMovement() ? lockedCameraMoveInput_ : moveInput);
    const vector3 from = ground_.currentPlayerPosition + ground_.currentPlayerUp * (currentHeight * 0.5f + obstacleDetectionRaycastHeightOffset);
    const vector3 aside = playerTransformRight_ * obstacleDetectionRaycastDistanceRightAndLeft;
    rayHit hit;
    obstacleToAvoidMovementFound = false;
    if (way == vector3::zero) return;
    for (vector3 origin : {from + aside, from - aside})
        if (findSolid(origin, way, hit, obstacleDetectionToAvoidMovementRaycastDistance, obstacleDetectionToAvoidMovementLayermask)) obstacleToAvoidMovementFound = true;
    if (obstacleToAvoidMovementFound) currentMoveInput = {};
}

// Without an animator the body is pushed toward the velocity it should have.

void playerController::moveWithoutAnimator() {
    if (playerOnGround) moveOnGroundWithoutAnimator();
    else moveInAirWithoutAnimator();
}
void playerController::applyVelocityChange(vector3 target) {
    velocityChange = withLengthAtMost(target - mainRigidbody->velocity(), maxVelocityChange);
    mainRigidbody->addForce(velocityChange, forceMode::velocityChange);
}

void playerController::moveOnGroundWithoutAnimator() {
    if (!isMoving) currentMoveInput = {};
    chooseSpeedWithoutAnimator();
    const vector3 force = currentMoveInput * (noAnimatorSpeed * noAnimatorCurrentMovementSpeed_);
    applyVelocityChange(projectOnPlane(force, playerTransformUp_) * noAnimatorMovementSpeedMultiplier);
}
void playerController::chooseSpeedWithoutAnimator() {
    const bool forward = verticalInput >= 0;
    float& speed = noAnimatorCurrentMovementSpeed_;
    if (!running) {
        if (crouching) speed = forward ? noAnimatorCrouchMovementSpeed : noAnimatorCrouchBackwardMovementSpeed;
        else if (std::fabs(verticalInput) > 0.5f && std::fabs(horizontalInput) > 0.5f) speed = forward ? noAnimatorStrafeMovementSpeed : noAnimatorStrafeBackwardMovementSpeed;
        else speed = forward ? noAnimatorWalkMovementSpeed : noAnimatorWalkBackwardMovementSpeed;
    } else if (!noAnimatorCanRun) stopRun();
    else if (!forward) {
        if (!noAnimatorCanRunBackwards) stopRun();
        else speed = crouching ? noAnimatorRunCrouchBackwardMovementSpeed : noAnimatorRunBackwardMovementSpeed;
    } else if (!crouching) speed = noAnimatorRunMovementSpeed;
    else if (crouchSlidingActive) updateCrouchSlidingSpeed();
    else speed = noAnimatorRunCrouchMovementSpeed;
}
void playerController::updateCrouchSlidingSpeed() {
    noAnimatorCurrentMovementSpeed_ = noAnimatorCrouchSlidingSpeed;
    if (keepCrouchSlidingOnInclinatedSurface && hitAngle > minInclinitaonSurfaceAngleToCrouchcSliding) {
        rayHit hit;
        const vector3 ahead = playerTransform->position() + playerTransformForward_ * 0.5f;
        if (findSolid(ahead, -playerTransformUp_, hit, 1, layer) && std::fabs(heightOf(hit.point)) > 0.1f) lastTimeCrouchSlidingActive_ = now();
    }
    if (now() > lastTimeCrouchSlidingActive_ + noAnimatorCrouchSlidingLerpDelay) {
        currentNoAnimatorSlidingCrouchSpeed_ = lerp(currentNoAnimatorSlidingCrouchSpeed_, noAnimatorRunCrouchMovementSpeed, gameTime().fixedStep * noAnimatorCrouchSlidingLerpSpeed);
        noAnimatorCurrentMovementSpeed_ = currentNoAnimatorSlidingCrouchSpeed_;
    } else currentNoAnimatorSlidingCrouchSpeed_ = noAnimatorCrouchSlidingSpeed;
    if (now() > lastTimeCrouchSlidingActive_ + noAnimatorCrouchSlidingDuration) {
        stopCrouchSliding();
        if (getUpAfterCrouchSlidingEnd && crouching) crouch();
    }
}

void playerController::moveInAirWithoutAnimator() {
    if (std::exchange(externalForceOnAir_.active, false)) return applyVelocityChange(externalForceOnAir_.value);
    if (wallRunningActive || gravityPowerActive || pauseAllPlayerDownForces) return;
    float speed = noAnimatorAirSpeed;
    if (crouchSlidingOnAirActive_) {
        speed = noAnimatorCrouchSlidingOnAirSpeed;
        if (useNoAnimatorCrouchSlidingDurationOnAir && now() > lastTimeCrouchSlidingActive_ + noAnimatorCrouchSlidingDurationOnAir) stopCrouchSliding();
    }
    applyVelocityChange((currentMoveInput * speed + project(currentVelocity, playerTransformUp_)) * noAnimatorMovementSpeedMultiplier);
}

// How the character moves now

bool playerController::isCharacterPulledDown() const {
    return !gravityForcePaused && !isWeightless() && !wallRunningActive && !pauseAllPlayerDownForces;
}
vector3 playerController::cameraPivotForward() const {
    // The rig carries heading and up; the pitch of the pivot must not slow the walk.
    return playerCameraTransform ? playerCameraTransform->forward() : playerTransformForward_;
}
float playerController::heightOf(vector3 point) const { return dot(point - playerTransform->position(), playerTransformUp_); }

// Other ways of moving

void playerController::setWallRunningActiveState(bool state) {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->setExternalForceActiveState(state);
}
void playerController::updateWallRunningState() {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->updateControllerBehavior();
}
void playerController::checkIfActivateWallRunningState() {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->checkIfActivateExternalForce();
}
void playerController::setWallRunningImpulseForce(vector3 forceAmount, bool useCameraDirection) {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->setExtraImpulseForce(forceAmount, useCameraDirection);
}
void playerController::setWallRunningEnabledState(bool state) {
    if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->setExternalForceEnabledState(state);
}
