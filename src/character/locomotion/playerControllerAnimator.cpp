// What the animator is told, and how its root motion moves the body.
#include "abilities/powers/otherPowers.h"
#include "character/actions/playerActionSystem.h"
#include "character/feet/footStepManager.h"
#include "character/locomotion/armsLength.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"

void playerController::nameParameters() {
    parameters = {
        .forward = animatorId(forwardAnimatorName), .turn = animatorId(turnAnimatorName),
        .horizontal = animatorId(horizontalAnimatorName), .vertical = animatorId(verticalAnimatorName),
        .horizontalStrafe = animatorId(horizontalStrafeAnimatorName), .verticalStrafe = animatorId(verticalStrafeAnimatorName),
        .jump = animatorId(jumpAnimatorName), .jumpLeg = animatorId(jumpLegAnimatorName),
        .movementID = animatorId(movementIDAnimatorName), .playerModeID = animatorId(playerModeIDAnimatorName),
        .movementSpeed = animatorId(movementSpeedAnimatorName), .playerStatusID = animatorId(playerStatusIDAnimatorName),
        .idleID = animatorId(idleIDAnimatorName), .strafeID = animatorId(strafeIDAnimatorName), .crouchID = animatorId(crouchIDAnimatorName),
        .airID = animatorId(airIDAnimatorName), .airSpeed = animatorId(airSpeedAnimatorName),
        .shieldActive = animatorId(shieldActiveAnimatorName), .inputAmount = animatorId(inputAmountName),
        .onGround = {animatorId(onGroundAnimatorName)}, .crouch = {animatorId(crouchAnimatorName)}, .moving = {animatorId(movingAnimatorName)},
        .strafeModeActive = {animatorId(strafeModeActiveAnimatorName)}, .movementInputActive = {animatorId(movementInputActiveAnimatorName)},
        .movementRelativeToCamera = {animatorId(movementRelativeToCameraAnimatorName)},
        .lastTimeInputPressed = {animatorId(lastTimeInputPressedAnimatorName)},
        .carryingWeapon = {animatorId(carryingWeaponAnimatorName)}, .aimingModeActive = {animatorId(aimingModeActiveAnimatorName)}};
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

    const vector3 up = playerTransform->up();
    if (actionActive && !actionActiveWithMovement) characterVelocity = up * std::min(dot(mainRigidbody->velocity(), up), 0.f);  // whoever acts with the body places it, too
    else if (movedByRootMotion() || actionActive) {
        characterVelocity = motion.deltaPosition * (moveSpeedMultiplier / time);
        // Out of the air the legs first have to find their pace; who runs on does not lose his.
        const float sinceLanding = (now() - lastTimeGround) / 0.2f;
        if (sinceLanding < 1 && !actionActive && !(currentMoveInput == vector3::zero)) characterVelocity = lerp(landingVelocity, characterVelocity, sinceLanding);
        if (actionActiveWithMovement) characterVelocity = upToOthers(*this, characterVelocity);
    } else {
        const float speed = movementSpeedWithoutRootMotion(), pace = paceOf(*this);
        lerpNoRootMovementSpeed = lerp(lerpNoRootMovementSpeed, speed, time * pace * noRootLerpSpeed);
        characterVelocity = isOnLockedRelativeMovement() ? withLengthAtMost(lockedCameraMoveInput * lerpNoRootMovementSpeed, speed) : currentMoveInput * lerpNoRootMovementSpeed;
        characterVelocity *= pace;
    }
    vector3 velocity = characterVelocity + currentExtraCharacterVelocity;
    if (actionActive && !allowDownVelocityDuringAction) velocity += up * std::max(-dot(velocity, up), 0.f);
    mainRigidbody->setVelocity(velocity);
}
float playerController::movementSpeedWithoutRootMotion() const {
    if (now() < lastTimeGround + 0.2f) return 0;  // it does not slide on touching down
    const float turning = currentMovementSpeed * std::fabs(turnAmount);
    if (crouchSlidingActive) return noAnimatorCurrentMovementSpeed;
    if (crouching) return noRootCrouchMovementSpeed - (strafeModeActive ? 0 : turning);
    if (running) return strafeModeActive ? noRootRunStrafeMovementSpeed : noRootSprintMovementSpeed - turning;
    if (strafeModeActive) return noRootWalkStrafeMovementSpeed;
    if (walkSpeed < 0.5f) return noRootWalkMovementSpeed - turning;
    if (forwardAmount < 0.5f) return noRootWalkMovementSpeed / walkSpeed - turning;
    return walkSpeed * noRootRunMovementSpeed - turning;
}
void playerController::setExtraCharacterVelocity(vector3 extraValue) { currentExtraCharacterVelocity = canRagdollMove ? extraValue : vector3{}; }

void playerController::updateRootMotionPauseAfterLanding() {
    if (!rootMotionPause.checking) return;
    const bool over = firstPersonActive || now() > rootMotionPause.since + durationDisableRootMotionTemporalyOnLandThirdPerson;
    if (rootMotionPause.paused ? over : firstPersonActive) rootMotionPause = {};
    else if (!rootMotionPause.paused && now() > lastTimeGround + waitToDisableRootMotionTemporalyOnLandThirdPerson) rootMotionPause = {true, true, now()};
}
bool playerController::movedByRootMotion() const {
    if (crouchSlidingActive) return false;     // its speed is its own
    return useRootMotionActive && !rootMotionPause.paused && !(deactivateRootMotionOnStrafeActiveOnLockedView && strafeModeActive);
}

// Each physics step

/// Who flies against a wall stays upright: lying, he would be stuck in it.
static bool getsNowhere(const playerController& c) { return length(c.mainRigidbody->velocity()) < 0.4f; }

void playerController::updateAnimator() {
    animator->useRootMotion = applyRootMotionAlwaysActive || isHeld(held::rootMotion) || (movedByRootMotion() && playerOnGround);
    if (running && isSprintEnabled()) forwardAmount *= 2;
    if (swimModeActive) forwardAmount *= std::min(length(mainRigidbody->velocity()), 1.f);     // he bobs: by degrees, or he would snap to and fro
    updateForwardAndTurn();
    updateAnimatorFlags();
    updateAnimatorAxes();
    if (!playerOnGround) updateAnimatorInAir();
    if (usingJetpack || flyModeActive || turnAndForwardAnimatorValuesPaused) stopForwardAndTurn();
    updateAnimatorLeg();
    tell(parameters.aimingModeActive, isPlayerAiming() && !usingFreeFireMode && !checkToKeepWeaponAfterAimingWeaponFromShooting);
    updateAnimatorSpeed();
    updateAnimatorIdentifiers();
}
void playerController::stopForwardAndTurn() {
    animator->setFloat(parameters.forward, 0);
    animator->setFloat(parameters.turn, 0);
}

void playerController::updateForwardAndTurn() {
    const float step = currentFixedUpdateDeltaTime;
    const bool aiming = isPlayerAiming(), input = isPlayerUsingInput();
    const bool keepsWeapon = usingFreeFireMode || checkToKeepWeaponAfterAimingWeaponFromShooting || !lastTimeCheckToKeepWeapon.isOver(0.2);
    const bool isSeenFromAside = lockedCameraActive && isPlayerMovingOn2_5dWorld();
    const bool goesForward = !aiming || isSeenFromAside || (!lookInCameraDirectionActive && keepsWeapon);
    if (goesForward) animator->setFloat(parameters.forward, forwardAmount, animatorForwardInputLerpSpeed, step);
    else animator->setFloat(parameters.forward, 0);

    tankModeActive = false;
    if (isTankModeActive()) {
        if (!aiming) {
            animator->setFloat(parameters.turn, 0);
            tankModeActive = tankModeCurrentlyEnabled;
            return;
        }
        if (input) turnAmount = 0;
    } else {
        const bool looksAhead = strafesOnlyWhenMoving() && !aiming;
        if (strafeModeActive && (looksAhead || input)) {
            turnAmount = 0;
            lastTimePlayerUserInput = now();
        }
        if (lastTimePlayerUserInput > 0) {
            if (input) turnAmount = 0;
            else lastTimePlayerUserInput = 0;
        }
    }
    if (overrideTurnAmountActive) turnAmount = overrideTurnAmount;
    turnAmount = clamp(turnAmount, -1, 1);
    animator->setFloat(parameters.turn, turnAmount, animatorTurnInputLerpSpeed, step);
}

void playerController::updateAnimatorFlags() {
    if (horizontalInput != 0 || verticalInput != 0) lastTimeInput.set();
    tell(parameters.lastTimeInputPressed, useTankControls || obstacleToAvoidMovementFound || lastTimeInput.isOver(minTimeToSetIdleOnStrafe));

    if (onGroundOverride.active && playerOnGroundAnimatorStateOnOverrideOnGroundWithTime && now() > onGroundOverride.since + onGroundOverride.duration) onGroundOverride.active = false;
    tell(parameters.onGround, onGroundOverride.active ? playerOnGroundAnimatorStateOnOverrideOnGround : playerOnGround);
    tell(parameters.crouch, crouching);

    scrollModeActive = lockedCameraActive && isPlayerMovingOn2_5dWorld();
    tell(parameters.strafeModeActive, strafeModeActive && !(scrollModeActive && isPlayerAiming()));
    tell(parameters.moving, isMoving && !obstacleToAvoidMovementFound);
    tell(parameters.movementInputActive, playerUsingInput && !obstacleToAvoidMovementFound);
    tell(parameters.movementRelativeToCamera, isOnLockedRelativeMovement());
    tell(parameters.carryingWeapon, isPlayerUsingWeapons());

    const float step = currentFixedUpdateDeltaTime;
    animator->setFloat(parameters.movementID, isPlayerAiming() ? 1 : 0, 0.1f, step);
    animator->setFloat(parameters.playerModeID, scrollModeActive ? 2 : tankModeActive ? 1 : 0, 0.1f, step);
}

void playerController::updateAnimatorAxes() {
    const float step = currentFixedUpdateDeltaTime;
    float horizontal = horizontalInput, vertical = verticalInput;
    if (isOnLockedRelativeMovement() && currentLockedCameraTransform) {
        const float speed = isPlayerAiming() ? 1 : walkSpeed;
        lockedCameraMoveInput = (currentLockedCameraTransform->forward() * verticalInput + currentLockedCameraTransform->right() * horizontalInput) * speed;
        const vector3 local = playerTransform->directionToLocal(lockedCameraMoveInput);
        horizontal = local.x;
        vertical = local.z;
    } else if (tankModeActive) {
        if (running && isSprintEnabled()) vertical *= 2;
        else vertical = std::min(vertical, isPlayerAiming() ? 1 : walkSpeed);
    }
    if (isPlayerAiming()) {                             // he may walk or run, but what he holds slows him down
        const float most = holders.least(held::walkSpeed, 1);
        horizontal *= most, vertical *= most;
    }
    const bool floats = (flyModeActive || swimModeActive) && !characterRotatingToSurface;
    if (floats && !firstPersonActive && isMoving && isPlayerAiming()) horizontal = vertical = 0;
    animator->setFloat(parameters.horizontal, horizontal, useTankControls ? inputTankControlsHorizontalLerpSpeed : inputHorizontalLerpSpeed, step);
    animator->setFloat(parameters.vertical, vertical, useTankControls ? inputTankControlsVerticalLerpSpeed : inputVerticalLerpSpeed, step);
    if (obstacleToAvoidMovementFound) horizontal = vertical = 0;
    animator->setFloat(parameters.horizontalStrafe, horizontal, useTankControls ? inputTankControlsHorizontalStrafeLerpSpeed : inputStrafeHorizontalLerpSpeed, step);
    animator->setFloat(parameters.verticalStrafe, vertical, useTankControls ? inputTankControlsVerticalStrafeLerpSpeed : inputStrafeVerticalLerpSpeed, step);

    const bool onlyLooks = (isPlayerLookingAtTarget() || !usedByAI) && !isPlayerAiming() && !lockedCameraActive;     // at a foe, or where a spell shall go: that slows nobody down
    currentMovementSpeed = strafeModeActive && (running || onlyLooks) ? defaultStrafeRunSpeed : defaultStrafeWalkSpeed;
    animator->setFloat(parameters.movementSpeed, currentMovementSpeed, strafeLerpSpeed, step);
}

void playerController::updateAnimatorInAir() {
    if (gravityPowerActive || isWeightless()) { animator->setFloat(parameters.jump, 0); return; }
    const float speed = jumpLegExternallyActiveState ? -9 : dot(mainRigidbody->velocity(), playerTransformUp);
    animator->setFloat(parameters.jump, speed, 0.1f, currentFixedUpdateDeltaTime * 0.5f);
}
/// Which leg leads, so that a jump starts from the foot that is on the ground.
void playerController::updateAnimatorLeg() {
    const float step = currentFixedUpdateDeltaTime;
    const float leg = (repeat(animator->normalizedTime(baseLayerIndex) + runCycleLegOffset, 1) < 0.5f ? 1 : -1) * forwardAmount;
    if (playerOnGround) { animator->setFloat(parameters.jumpLeg, leg); return; }
    if (zeroGravityModeOn) animator->setFloat(parameters.jumpLeg, currentJumpLeg = 1);
    else if (freeFloatingModeOn) {
        if (currentJumpLeg == 0) currentJumpLeg = leg;
        animator->setFloat(parameters.jumpLeg, currentJumpLeg = lerp(currentJumpLeg, 1, step));
    }
    if (!gravityPowerActive && !jumpLegExternallyActiveState) return;
    const bool armed = isPlayerUsingWeapons() || (powersManager && powersManager->isAimingPower());
    currentJumpLeg = lerp(currentJumpLeg, armed ? 1 : 0, step * 0.5f);
    animator->setFloat(parameters.jumpLeg, currentJumpLeg, 0.1f, step * 0.5f);
}

void playerController::updateAnimatorSpeed() {
    if (!animatorSpeedUpdatePaused) currentAnimatorSpeed = playerOnGround && !(currentMoveInput == vector3::zero) ? animSpeedMultiplier : 1;
    if (overrideAnimationSpeedActive) currentAnimatorSpeed = animSpeedMultiplier;
    const float speed = isAnimationStopped() ? 0 : currentAnimatorSpeed * paceOf(*this);
    if (speed != previousAnimatorSpeed) animator->speed = previousAnimatorSpeed = speed;
}
void playerController::updateAnimatorIdentifiers() {
    const float step = currentFixedUpdateDeltaTime;
    const auto send = [&](int parameter, float value, float damping = 0.1f) { animator->setFloat(parameter, value, damping, step); };
    send(parameters.playerStatusID, static_cast<float>(playerStatusID), playerStatusIDLerpSpeed);
    const bool swims = swimModeActive && animator->isInState("Swimming");
    send(parameters.idleID, static_cast<float>(currentIdleID), swims ? 0.5f : swimModeActive ? 0 : 0.1f);   // from pose to pose it takes a stroke
    send(parameters.strafeID, static_cast<float>(currentStrafeID));
    send(parameters.crouchID, static_cast<float>(currentCrouchID));
    animator->setFloat(parameters.airID, static_cast<float>(currentAirID));     // eased, it would pass the poses between
    send(parameters.airSpeed, static_cast<float>(currentAirSpeed));
    send(parameters.shieldActive, static_cast<float>(currentShieldActive));
    send(parameters.inputAmount, isPlayerUsingInput() && !(flyModeActive && getsNowhere(*this)) ? 1 : 0);
}

// From outside

void playerController::updatePlayerStatusIDOnAnimator() { if (animator) animator->setFloat(parameters.playerStatusID, static_cast<float>(playerStatusID)); }
void playerController::updateIdleIDOnAnimator() { if (animator) animator->setFloat(parameters.idleID, static_cast<float>(currentIdleID)); }
void playerController::updateStrafeIDOnAnimator() { if (animator) animator->setFloat(parameters.strafeID, static_cast<float>(currentStrafeID)); }
void playerController::overrideOnGroundAnimatorValue(float newOverrideOnGroundDuration) { onGroundOverride = {true, newOverrideOnGroundDuration, now()}; }
void playerController::setOnGroundAnimatorIDValue(bool state) { if (animator) tell(parameters.onGround, state); }
void playerController::resetAnimatorState() {
    if (crouching && playerOnGround) crouch();  // in the air it would begin to slide
    const bool keepGround = std::exchange(pauseResetAnimatorStateFOrGroundAnimator, false);
    if (!animator) return;
    tell(parameters.crouch, false);
    for (int parameter : {parameters.jump, parameters.jumpLeg, parameters.turn, parameters.forward}) animator->setFloat(parameter, 0);
    if (!keepGround) tell(parameters.onGround, true);
}
void playerController::checkAnimatorIsEnabled(bool state) {
    if (!animator) return;
    if (!usingAnimatorInFirstMode) animator->setEnabled(!state);
    usingAnimator = animator->isEnabled();
    if (stepManager) stepManager->changeFootStespType(usingAnimator);
}
void playerController::setAnimatorState(bool state) { if (animator) animator->setEnabled(state); }
ref<transform> playerController::getCharacterHumanBone(int boneToFind) const { return animator ? animator->bone(static_cast<bodyBone>(boneToFind)) : nullptr; }

void playerController::setNewAnimSpeedMultiplierDuringXTime(float seconds) { changeAnimSpeedMultiplierRoutine = keepAnimationSpeed(seconds); }
void playerController::stopSetNewAnimSpeedMultiplierDuringXTimeRoutine() {
    if (changeAnimSpeedMultiplierRoutine.running()) setNormalVelocity();
    changeAnimSpeedMultiplierRoutine.stop();
    overrideAnimationSpeedActive = false;
}
routine playerController::keepAnimationSpeed(float time) {
    overrideAnimationSpeedActive = true;
    co_await seconds(time);
    setNormalVelocity();
    overrideAnimationSpeedActive = false;
}
