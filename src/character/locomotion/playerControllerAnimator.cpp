// What the animator is told, and how its root motion moves the body.
#include "abilities/powers/otherPowers.h"
#include "character/actions/playerActionSystem.h"
#include "character/feet/footStepManager.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerController::nameParameters() {
    parameters_ = {
        animatorId(forwardAnimatorName), animatorId(turnAnimatorName), animatorId(horizontalAnimatorName), animatorId(verticalAnimatorName),
        animatorId(horizontalStrafeAnimatorName), animatorId(verticalStrafeAnimatorName), animatorId(jumpAnimatorName), animatorId(jumpLegAnimatorName),
        animatorId(movementIDAnimatorName), animatorId(playerModeIDAnimatorName), animatorId(movementSpeedAnimatorName),
        animatorId(playerStatusIDAnimatorName), animatorId(idleIDAnimatorName), animatorId(strafeIDAnimatorName), animatorId(crouchIDAnimatorName),
        animatorId(airIDAnimatorName), animatorId(airSpeedAnimatorName), animatorId(shieldActiveAnimatorName), animatorId(inputAmountName),
        {animatorId(onGroundAnimatorName)}, {animatorId(crouchAnimatorName)}, {animatorId(movingAnimatorName)}, {animatorId(strafeModeActiveAnimatorName)},
        {animatorId(movementInputActiveAnimatorName)}, {animatorId(movementRelativeToCameraAnimatorName)}, {animatorId(lastTimeInputPressedAnimatorName)},
        {animatorId(carryingWeaponAnimatorName)}, {animatorId(aimingModeActiveAnimatorName)}};
}
void playerController::tell(flagParameter& parameter, bool value) {
    if (parameter.told && parameter.value == value) return;
    parameter.told = true;
    parameter.value = value;
    animator->setBool(parameter.id, value);
}

// The animation pass

void playerController::rootMotion(const rootMotionInfo& motion) {
    if (!gravityPowerActive && movesByAnimation()) moveByAnimation(motion);
    if (actionActive && mainPlayerActionSystem) mainPlayerActionSystem->updateActionRootMotion();
}
void playerController::moveByAnimation(const rootMotionInfo& motion) {
    playerTransform->setRotation(motion.rootRotation);
    const float time = frameTime();
    if (time <= 0 || !(playerOnGround || (actionActive && !actionCanHappenOnAir))) return;

    if (useRootMotionActive || actionActive) {
        characterVelocity = motion.deltaPosition * (moveSpeedMultiplier / time);
        // Out of the air the legs first have to find their pace; who runs on does not lose his.
        const float sinceLanding = (now() - lastTimeGround) / 0.2f;
        if (sinceLanding < 1 && !actionActive && !(currentMoveInput == vector3::zero)) characterVelocity = lerp(landingVelocity_, characterVelocity, sinceLanding);
    } else {
        const float speed = movementSpeedWithoutRootMotion();
        lerpNoRootMovementSpeed_ = lerp(lerpNoRootMovementSpeed_, speed, time * noRootLerpSpeed);
        characterVelocity = isOnLockedRelativeMovement() ? withLengthAtMost(lockedCameraMoveInput_ * lerpNoRootMovementSpeed_, speed) : currentMoveInput * lerpNoRootMovementSpeed_;
    }
    vector3 velocity = characterVelocity + currentExtraCharacterVelocity_;
    if (actionActive && !allowDownVelocityDuringAction) velocity.y = std::max(velocity.y, 0.f);
    mainRigidbody->setVelocity(velocity);
}
float playerController::movementSpeedWithoutRootMotion() const {
    if (now() < lastTimeGround + 0.2f) return 0;  // it does not slide on touching down
    const float turning = currentMovementSpeed_ * std::fabs(turnAmount_);
    if (crouching) return noRootCrouchMovementSpeed - (strafeModeActive ? 0 : turning);
    if (running) return strafeModeActive ? noRootRunStrafeMovementSpeed : noRootSprintMovementSpeed - turning;
    if (strafeModeActive) return noRootWalkStrafeMovementSpeed;
    if (walkSpeed < 0.5f) return noRootWalkMovementSpeed - turning;
    if (forwardAmount_ < 0.5f) return noRootWalkMovementSpeed / walkSpeed - turning;
    return walkSpeed * noRootRunMovementSpeed - turning;
}
void playerController::setExtraCharacterVelocity(vector3 extraValue) { currentExtraCharacterVelocity_ = canRagdollMove ? extraValue : vector3{}; }

void playerController::updateRootMotionPauseAfterLanding() {
    if (!rootMotionPause_.checking) return;
    const bool over = firstPersonActive || now() > rootMotionPause_.since + durationDisableRootMotionTemporalyOnLandThirdPerson;
    if (rootMotionPause_.paused ? over : firstPersonActive) {
        if (rootMotionPause_.paused) setOriginalUseRootMotionActiveState();
        rootMotionPause_ = {};
    } else if (!rootMotionPause_.paused && now() > lastTimeGround + waitToDisableRootMotionTemporalyOnLandThirdPerson) {
        useRootMotionActive = false;
        rootMotionPause_ = {true, true, now()};
    }
}
void playerController::setDeactivateRootMotionOnStrafeActiveOnLockedViewState(bool state) {
    deactivateRootMotionOnStrafeActiveOnLockedView = state;
    previousStrafeModeActive_ = false;
    if (!state || strafeModeActive) useRootMotionActive = !state && original_.useRootMotionActive;
}

// Each physics step

void playerController::updateAnimator() {
    animator->useRootMotion = applyRootMotionAlwaysActive || (useRootMotionActive && playerOnGround);
    if (running && isSprintEnabled()) forwardAmount_ *= 2;
    updateForwardAndTurn();
    updateAnimatorFlags();
    updateAnimatorAxes();
    if (!playerOnGround) updateAnimatorInAir();
    if (usingJetpack || flyModeActive || turnAndForwardAnimatorValuesPaused) stopForwardAndTurn();
    updateAnimatorLeg();
    tell(parameters_.aimingModeActive, isPlayerAiming() && !usingFreeFireMode && !checkToKeepWeaponAfterAimingWeaponFromShooting);
    updateAnimatorSpeed();
    updateAnimatorIdentifiers();
}
void playerController::stopForwardAndTurn() {
    animator->setFloat(parameters_.forward, 0);
    animator->setFloat(parameters_.turn, 0);
}

void playerController::updateForwardAndTurn() {
    const float step = currentFixedUpdateDeltaTime_;
    const bool aiming = isPlayerAiming(), input = isPlayerUsingInput();
    const bool keepsWeapon = usingFreeFireMode || checkToKeepWeaponAfterAimingWeaponFromShooting || now() < lastTimeCheckToKeepWeapon_ + 0.2f;
    const bool goesForward = !aiming || (lockedCameraActive && isPlayerMovingOn2_5dWorld()) || (!lookInCameraDirectionActive_ && keepsWeapon);
    if (goesForward) animator->setFloat(parameters_.forward, forwardAmount_, animatorForwardInputLerpSpeed, step);
    else animator->setFloat(parameters_.forward, 0);

    tankModeActive_ = false;
    if (isTankModeActive()) {
        if (!aiming) {
            animator->setFloat(parameters_.turn, 0);
            tankModeActive_ = tankModeCurrentlyEnabled_;
            return;
        }
        if (input) turnAmount_ = 0;
    } else {
        if (strafeModeActive) {
            turnAmount_ = 0;
            if ((lookAlwaysInCameraDirection && lookOnlyIfMoving && !aiming) || input) lastTimePlayerUserInput_ = now();
        }
        if (lastTimePlayerUserInput_ > 0) {
            if (input) turnAmount_ = 0;
            else lastTimePlayerUserInput_ = 0;
        }
    }
    if (overrideTurnAmountActive_) turnAmount_ = overrideTurnAmount_;
    turnAmount_ = clamp(turnAmount_, -1, 1);
    animator->setFloat(parameters_.turn, turnAmount_, animatorTurnInputLerpSpeed, step);
}

void playerController::updateAnimatorFlags() {
    if (horizontalInput != 0 || verticalInput != 0) lastTimeInput_ = now();
    tell(parameters_.lastTimeInputPressed, useTankControls || obstacleToAvoidMovementFound || now() > lastTimeInput_ + minTimeToSetIdleOnStrafe);

    if (onGroundOverride_.active && playerOnGroundAnimatorStateOnOverrideOnGroundWithTime && now() > onGroundOverride_.since + onGroundOverride_.duration) onGroundOverride_.active = false;
    tell(parameters_.onGround, onGroundOverride_.active ? playerOnGroundAnimatorStateOnOverrideOnGround : playerOnGround);
    tell(parameters_.crouch, crouching);

    scrollModeActive_ = lockedCameraActive && isPlayerMovingOn2_5dWorld();
    tell(parameters_.strafeModeActive, strafeModeActive && !scrollModeActive_);
    tell(parameters_.moving, isMoving && !obstacleToAvoidMovementFound);
    tell(parameters_.movementInputActive, playerUsingInput && !obstacleToAvoidMovementFound);
    tell(parameters_.movementRelativeToCamera, isOnLockedRelativeMovement());
    tell(parameters_.carryingWeapon, isPlayerUsingWeapons());

    const float step = currentFixedUpdateDeltaTime_;
    animator->setFloat(parameters_.movementID, isPlayerAiming() ? 1 : 0, 0.1f, step);
    animator->setFloat(parameters_.playerModeID, scrollModeActive_ ? 2 : tankModeActive_ ? 1 : 0, 0.1f, step);
}

void playerController::updateAnimatorAxes() {
    const float step = currentFixedUpdateDeltaTime_;
    float horizontal = horizontalInput, vertical = verticalInput;
    if (isOnLockedRelativeMovement() && currentLockedCameraTransform_) {
        const float speed = isPlayerAiming() ? 1 : walkSpeed;
        lockedCameraMoveInput_ = (currentLockedCameraTransform_->forward() * verticalInput + currentLockedCameraTransform_->right() * horizontalInput) * speed;
        const vector3 local = playerTransform->directionToLocal(lockedCameraMoveInput_);
        horizontal = local.x;
        vertical = local.z;
    } else if (tankModeActive_) {
        if (running && isSprintEnabled()) verticalInput *= 2;
        else if (verticalInput > 0) verticalInput = clamp(verticalInput, 0, isPlayerAiming() ? 1 : walkSpeed);
        vertical = verticalInput;
    }
    if ((flyModeActive || swimModeActive) && !firstPersonActive && !characterRotatingToSurface && isMoving && isPlayerAiming()) horizontal = vertical = 0;
    animator->setFloat(parameters_.horizontal, horizontal, useTankControls ? inputTankControlsHorizontalLerpSpeed : inputHorizontalLerpSpeed, step);
    animator->setFloat(parameters_.vertical, vertical, useTankControls ? inputTankControlsVerticalLerpSpeed : inputVerticalLerpSpeed, step);
    if (obstacleToAvoidMovementFound) horizontal = vertical = 0;
    animator->setFloat(parameters_.horizontalStrafe, horizontal, useTankControls ? inputTankControlsHorizontalStrafeLerpSpeed : inputStrafeHorizontalLerpSpeed, step);
    animator->setFloat(parameters_.verticalStrafe, vertical, useTankControls ? inputTankControlsVerticalStrafeLerpSpeed : inputStrafeVerticalLerpSpeed, step);

    currentMovementSpeed_ = strafeModeActive && running ? defaultStrafeRunSpeed : defaultStrafeWalkSpeed;
    animator->setFloat(parameters_.movementSpeed, currentMovementSpeed_, strafeLerpSpeed, step);
}

void playerController::updateAnimatorInAir() {
    if (gravityPowerActive || isWeightless()) { animator->setFloat(parameters_.jump, 0); return; }
    const float speed = jumpLegExternallyActiveState ? -9 : dot(mainRigidbody->velocity(), playerTransformUp_);
    animator->setFloat(parameters_.jump, speed, 0.1f, currentFixedUpdateDeltaTime_ * 0.5f);
}
/// Which leg leads, so that a jump starts from the foot that is on the ground.
void playerController::updateAnimatorLeg() {
    const float step = currentFixedUpdateDeltaTime_;
    const float leg = (repeat(animator->normalizedTime(baseLayerIndex) + runCycleLegOffset, 1) < 0.5f ? 1 : -1) * forwardAmount_;
    if (playerOnGround) { animator->setFloat(parameters_.jumpLeg, leg); return; }
    if (zeroGravityModeOn) animator->setFloat(parameters_.jumpLeg, currentJumpLeg_ = 1);
    else if (freeFloatingModeOn) {
        if (currentJumpLeg_ == 0) currentJumpLeg_ = leg;
        animator->setFloat(parameters_.jumpLeg, currentJumpLeg_ = lerp(currentJumpLeg_, 1, step));
    }
    if (!gravityPowerActive && !jumpLegExternallyActiveState) return;
    const bool armed = isPlayerUsingWeapons() || (powersManager && powersManager->isAimingPower());
    currentJumpLeg_ = lerp(currentJumpLeg_, armed ? 1 : 0, step * 0.5f);
    animator->setFloat(parameters_.jumpLeg, currentJumpLeg_, 0.1f, step * 0.5f);
}

void playerController::updateAnimatorSpeed() {
    if (!animatorSpeedUpdatePaused_) currentAnimatorSpeed_ = playerOnGround && !(currentMoveInput == vector3::zero) ? animSpeedMultiplier : 1;
    if (overrideAnimationSpeedActive) currentAnimatorSpeed_ = animSpeedMultiplier;
    const float speed = currentAnimatorSpeed_ * (regularMovementOnBulletTime ? getCurrentScaleTime() : 1);
    if (speed != previousAnimatorSpeed_) animator->speed = previousAnimatorSpeed_ = speed;
}
void playerController::updateAnimatorIdentifiers() {
    const float step = currentFixedUpdateDeltaTime_;
    const auto send = [&](int parameter, float value, float damping = 0.1f) { animator->setFloat(parameter, value, damping, step); };
    send(parameters_.playerStatusID, static_cast<float>(playerStatusID), playerStatusIDLerpSpeed);
    send(parameters_.idleID, static_cast<float>(currentIdleID));
    send(parameters_.strafeID, static_cast<float>(currentStrafeID));
    send(parameters_.crouchID, static_cast<float>(currentCrouchID));
    send(parameters_.airID, static_cast<float>(currentAirID));
    send(parameters_.airSpeed, static_cast<float>(currentAirSpeed));
    send(parameters_.shieldActive, static_cast<float>(currentShieldActive));
    send(parameters_.inputAmount, isPlayerUsingInput() ? 1 : 0);
}

// From outside

void playerController::updatePlayerStatusIDOnAnimator() { if (animator) animator->setFloat(parameters_.playerStatusID, static_cast<float>(playerStatusID)); }
void playerController::updateIdleIDOnAnimator() { if (animator) animator->setFloat(parameters_.idleID, static_cast<float>(currentIdleID)); }
void playerController::updateStrafeIDOnAnimator() { if (animator) animator->setFloat(parameters_.strafeID, static_cast<float>(currentStrafeID)); }
void playerController::overrideOnGroundAnimatorValue(float newOverrideOnGroundDuration) { onGroundOverride_ = {true, newOverrideOnGroundDuration, now()}; }
void playerController::setOnGroundAnimatorIDValue(bool state) { if (animator) tell(parameters_.onGround, state); }
void playerController::resetAnimatorState() {
    if (crouching) crouch();
    const bool keepGround = std::exchange(pauseResetAnimatorStateFOrGroundAnimator_, false);
    if (!animator) return;
    tell(parameters_.crouch, false);
    for (int parameter : {parameters_.jump, parameters_.jumpLeg, parameters_.turn, parameters_.forward}) animator->setFloat(parameter, 0);
    if (!keepGround) tell(parameters_.onGround, true);
}
void playerController::checkAnimatorIsEnabled(bool state) {
    if (!animator) return;
    if (!usingAnimatorInFirstMode) animator->setEnabled(!state);
    usingAnimator = animator->isEnabled();
    if (stepManager) stepManager->changeFootStespType(usingAnimator);
}
void playerController::setAnimatorState(bool state) { if (animator) animator->setEnabled(state); }
ref<transform> playerController::getCharacterHumanBone(int boneToFind) const { return animator ? animator->bone(static_cast<bodyBone>(boneToFind)) : nullptr; }

void playerController::setNewAnimSpeedMultiplierDuringXTime(float seconds) {
    stopSetNewAnimSpeedMultiplierDuringXTimeRoutine();
    changeAnimSpeedMultiplierRoutine_ = keepAnimationSpeed(seconds);
}
void playerController::stopSetNewAnimSpeedMultiplierDuringXTimeRoutine() {
    changeAnimSpeedMultiplierRoutine_.stop();
    overrideAnimationSpeedActive = false;
}
routine playerController::keepAnimationSpeed(float time) {
    overrideAnimationSpeedActive = true;
    co_await seconds(time);
    setNormalVelocity();
    overrideAnimationSpeedActive = false;
}
