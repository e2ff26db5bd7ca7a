// What the animator is told, and how its root motion moves the body.
#include "abilities/powers/otherPowers.h"
#include "character/actions/playerActionSystem.h"
#include "character/feet/footStepManager.h"
#include "character/locomotion/inside/playerController.h"
#include "character/locomotion/movementLimits.h"
#include "core/MVX_Utils.h"

void playerController::internals::resolveAnimatorParameters() {
    parameters = {.forward = animatorId(owner.forwardAnimatorName),
            .turn = animatorId(owner.turnAnimatorName),
            .horizontal = animatorId(owner.horizontalAnimatorName),
            .vertical = animatorId(owner.verticalAnimatorName),
            .horizontalStrafe = animatorId(owner.horizontalStrafeAnimatorName),
            .verticalStrafe = animatorId(owner.verticalStrafeAnimatorName),
            .jump = animatorId(owner.jumpAnimatorName),
            .jumpLeg = animatorId(owner.jumpLegAnimatorName),
            .movementID = animatorId(owner.movementIDAnimatorName),
            .playerModeID = animatorId(owner.playerModeIDAnimatorName),
            .movementSpeed = animatorId(owner.movementSpeedAnimatorName),
            .playerStatusID = animatorId(owner.playerStatusIDAnimatorName),
            .idleID = animatorId(owner.idleIDAnimatorName),
            .strafeID = animatorId(owner.strafeIDAnimatorName),
            .crouchID = animatorId(owner.crouchIDAnimatorName),
            .airID = animatorId(owner.airIDAnimatorName),
            .airSpeed = animatorId(owner.airSpeedAnimatorName),
            .shieldActive = animatorId(owner.shieldActiveAnimatorName),
            .inputAmount = animatorId(owner.inputAmountName),
            .onGround = {animatorId(owner.onGroundAnimatorName)},
            .crouch = {animatorId(owner.crouchAnimatorName)},
            .moving = {animatorId(owner.movingAnimatorName)},
            .strafeModeActive = {animatorId(owner.strafeModeActiveAnimatorName)},
            .movementInputActive = {animatorId(owner.movementInputActiveAnimatorName)},
            .movementRelativeToCamera = {animatorId(owner.movementRelativeToCameraAnimatorName)},
            .lastTimeInputPressed = {animatorId(owner.lastTimeInputPressedAnimatorName)},
            .carryingWeapon = {animatorId(owner.carryingWeaponAnimatorName)},
            .aimingModeActive = {animatorId(owner.aimingModeActiveAnimatorName)}};
}

void playerController::internals::setParameter(flagParameter& parameter, bool value) {
    if (parameter.wasSent && parameter.value == value) return;
    parameter.wasSent = true;
    parameter.value = value;
    owner.animator->setBool(parameter.id, value);
}

// The animation pass

void playerController::rootMotion(const rootMotionInfo& motion) {
    if (!gravityPowerActive && inner->movesWithAnimator()) inner->moveInAnimationPass(motion);
    if (actionActive && mainPlayerActionSystem) mainPlayerActionSystem->updateActionRootMotion();
}

void playerController::internals::moveInAnimationPass(const rootMotionInfo& motion) {
    owner.playerTransform->setRotation(motion.rootRotation);
    const float deltaTime = frameTime();
    if (deltaTime <= 0 || !(owner.playerOnGround || (owner.actionActive && !owner.actionCanHappenOnAir))) return;

    const vector3 up = owner.playerTransform->up();
    if (owner.actionActive && !owner.actionActiveWithMovement)
        owner.characterVelocity = up * std::min(dot(owner.mainRigidbody->velocity(), up), 0.f);  // the action moves the body itself
    else if (wantsRootMotion() || owner.actionActive) {
        owner.characterVelocity = motion.deltaPosition * (owner.moveSpeedMultiplier / deltaTime);
        // Out of the air the legs first have to find their pace; who runs on does not lose his.
        const float landingBlend = (now() - owner.lastTimeGround) / 0.2f;
        if (landingBlend < 1 && !owner.actionActive && !(owner.currentMoveInput == vector3::zero))
            owner.characterVelocity = lerp(planarLandingVelocity, owner.characterVelocity, landingBlend);
        if (owner.actionActiveWithMovement) owner.characterVelocity = slideAlongCharacters(owner, owner.characterVelocity);
        if (owner.actionActiveWithMovement && !owner.actionActive)
            owner.characterVelocity = stopAtEdge(owner, owner.characterVelocity * deltaTime) / deltaTime;  // fists
    } else {
        const float speed = movementSpeedWithoutRootMotion();
        lerpNoRootMovementSpeed = lerp(lerpNoRootMovementSpeed, speed, deltaTime * bulletTimeFactor() * owner.noRootLerpSpeed);
        owner.characterVelocity = movesRelativeToLockedCamera() ? withLengthAtMost(lockedCameraMoveInput * lerpNoRootMovementSpeed, speed)
                                                                : owner.currentMoveInput * lerpNoRootMovementSpeed;
        owner.characterVelocity *= bulletTimeFactor();
    }
    vector3 velocity = owner.characterVelocity + currentExtraCharacterVelocity;
    if (owner.actionActive && !owner.allowDownVelocityDuringAction) velocity += up * std::max(-dot(velocity, up), 0.f);
    owner.mainRigidbody->setVelocity(velocity);
}

float playerController::internals::movementSpeedWithoutRootMotion() const {
    if (now() < owner.lastTimeGround + 0.2f) return 0;  // it does not slide on touching down
    const float turnSlowdown = currentMovementSpeed * std::fabs(turnAmount);
    if (owner.crouchSlidingActive) return noAnimatorCurrentMovementSpeed;
    if (owner.crouching) return owner.noRootCrouchMovementSpeed - (owner.strafeModeActive ? 0 : turnSlowdown);
    if (owner.running) return owner.strafeModeActive ? owner.noRootRunStrafeMovementSpeed : owner.noRootSprintMovementSpeed - turnSlowdown;
    if (owner.strafeModeActive) return owner.noRootWalkStrafeMovementSpeed;
    if (owner.walkSpeed < 0.5f) return owner.noRootWalkMovementSpeed - turnSlowdown;
    if (forwardAmount < 0.5f) return owner.noRootWalkMovementSpeed / owner.walkSpeed - turnSlowdown;
    return owner.walkSpeed * owner.noRootRunMovementSpeed - turnSlowdown;
}

void playerController::setExtraCharacterVelocity(vector3 extraValue) {
    inner->currentExtraCharacterVelocity = canRagdollMove ? extraValue : vector3{};
}

bool playerController::internals::wantsRootMotion() const {
    if (owner.crouchSlidingActive) return false;  // its speed is its own
    const float elapsed = now() - owner.lastTimeGround - owner.waitToDisableRootMotionTemporalyOnLandThirdPerson;
    const bool isAfterLanding =
            !owner.firstPersonActive && elapsed > 0 && elapsed <= owner.durationDisableRootMotionTemporalyOnLandThirdPerson;
    const bool isDisabled = (owner.disableRootMotionTemporalyOnLandThirdPerson && isAfterLanding)
            || (owner.deactivateRootMotionOnStrafeActiveOnLockedView && owner.strafeModeActive);
    return owner.useRootMotionActive && !isDisabled;
}

// Each physics step

/// Flying, he has met a wall then: he stays upright, since lying he would be stuck in it.
static bool isHardlyMoving(const playerController& c) { return length(c.mainRigidbody->velocity()) < 0.4f; }

void playerController::internals::updateAnimator() {
    owner.animator->useRootMotion =
            owner.applyRootMotionAlwaysActive || owner.isHeld(held::rootMotion) || (wantsRootMotion() && owner.playerOnGround);
    if (owner.running && owner.isSprintEnabled()) forwardAmount *= 2;
    // he bobs: gradually, or he would snap to and fro
    if (owner.swimModeActive) forwardAmount *= std::min(length(owner.mainRigidbody->velocity()), 1.f);
    updateAnimatorTurn();
    updateAnimatorFlags();
    updateAnimatorAxes();
    if (!owner.playerOnGround) updateJumpParameter();
    if (owner.usingJetpack || owner.flyModeActive || owner.turnAndForwardAnimatorValuesPaused) resetForwardAndTurn();
    updateJumpLeg();
    setParameter(parameters.aimingModeActive,
            owner.isPlayerAiming() && !owner.usingFreeFireMode && !owner.checkToKeepWeaponAfterAimingWeaponFromShooting);
    updateAnimatorSpeed();
    updateAnimatorPoseIDs();
}

void playerController::internals::resetForwardAndTurn() {
    setParameter(parameters.forward, 0);
    setParameter(parameters.turn, 0);
}

void playerController::internals::updateAnimatorTurn() {
    const bool aiming = owner.isPlayerAiming(), hasInput = owner.isPlayerUsingInput();
    const bool isFreeFiring =
            owner.usingFreeFireMode || owner.checkToKeepWeaponAfterAimingWeaponFromShooting || !lastTimeCheckToKeepWeapon.hasElapsed(0.2);
    const bool isSideView = owner.lockedCameraActive && owner.isPlayerMovingOn2_5dWorld();
    const bool usesForwardAmount = !aiming || isSideView || (!lookInCameraDirectionActive && isFreeFiring);
    if (usesForwardAmount) setParameter(parameters.forward, forwardAmount, owner.animatorForwardInputLerpSpeed);
    else setParameter(parameters.forward, 0);

    tankModeActive = tankModeCurrentlyEnabled && !aiming;
    if (tankModeActive) return setParameter(parameters.turn, 0);
    if (!hasInput) lastTimePlayerUserInput = 0;  // who has begun to step aside does so until he lets go
    else if (owner.strafeModeActive) lastTimePlayerUserInput = now();
    const bool keepsFacing = tankModeCurrentlyEnabled ? hasInput : lastTimePlayerUserInput > 0;
    const bool looksAhead = owner.strafeModeActive && strafesOnlyWhenMoving() && !aiming;
    if (keepsFacing || looksAhead) turnAmount = 0;
    if (overrideTurnAmountActive) turnAmount = overrideTurnAmount;
    turnAmount = clamp(turnAmount, -1, 1);
    setParameter(parameters.turn, turnAmount, owner.animatorTurnInputLerpSpeed);
}

/// In first person he faces what he looks at, wherever he goes.
static bool facesView(const playerController& c) { return c.strafeModeActive || c.firstPersonActive; }

void playerController::internals::updateAnimatorFlags() {
    if (owner.horizontalInput != 0 || owner.verticalInput != 0) lastTimeInput.setToNow();
    setParameter(parameters.lastTimeInputPressed,
            owner.useTankControls || owner.obstacleToAvoidMovementFound || lastTimeInput.hasElapsed(owner.minTimeToSetIdleOnStrafe));

    auto& groundOverride = owner.animatorGroundOverride;
    if (owner.playerOnGroundAnimatorStateOnOverrideOnGroundWithTime && now() > groundOverride.startTime + groundOverride.duration)
        groundOverride.active = false;
    setParameter(parameters.onGround, groundOverride.active ? owner.playerOnGroundAnimatorStateOnOverrideOnGround : owner.playerOnGround);
    setParameter(parameters.crouch, owner.crouching);

    scrollModeActive = owner.lockedCameraActive && owner.isPlayerMovingOn2_5dWorld();
    setParameter(parameters.strafeModeActive, facesView(owner) && !(scrollModeActive && owner.isPlayerAiming()));
    setParameter(parameters.moving, owner.isMoving && !owner.obstacleToAvoidMovementFound);
    setParameter(parameters.movementInputActive, owner.playerUsingInput && !owner.obstacleToAvoidMovementFound);
    setParameter(parameters.movementRelativeToCamera, movesRelativeToLockedCamera());
    setParameter(parameters.carryingWeapon, owner.isPlayerUsingWeapons());

    setParameter(parameters.movementID, owner.isPlayerAiming() ? 1 : 0, 0.1f);
    setParameter(parameters.playerModeID, scrollModeActive ? 2 : tankModeActive ? 1 : 0, 0.1f);
}

void playerController::internals::updateAnimatorAxes() {
    float horizontal = owner.horizontalInput, vertical = owner.verticalInput;
    if (movesRelativeToLockedCamera() && currentLockedCameraTransform) {
        const float speed = owner.isPlayerAiming() ? 1 : owner.walkSpeed;
        lockedCameraMoveInput = (currentLockedCameraTransform->forward() * owner.verticalInput
                                        + currentLockedCameraTransform->right() * owner.horizontalInput)
                * speed;
        const vector3 local = owner.playerTransform->directionToLocal(lockedCameraMoveInput);
        horizontal = local.x;
        vertical = local.z;
    } else if (tankModeActive) {
        if (owner.running && owner.isSprintEnabled()) vertical *= 2;
        else vertical = std::min(vertical, owner.walkSpeed);
    }
    if (owner.isPlayerAiming()) {  // he may walk or run, but what he holds slows him down
        const float speedFactor = owner.holders.lowestValue(held::walkSpeed, 1);
        horizontal *= speedFactor, vertical *= speedFactor;
    }
    const bool floats = (owner.flyModeActive || owner.swimModeActive) && !owner.characterRotatingToSurface;
    if (floats && !owner.firstPersonActive && owner.isMoving && owner.isPlayerAiming()) horizontal = vertical = 0;
    setParameter(parameters.horizontal, horizontal,
            owner.useTankControls ? owner.inputTankControlsHorizontalLerpSpeed : owner.inputHorizontalLerpSpeed);
    setParameter(parameters.vertical, vertical,
            owner.useTankControls ? owner.inputTankControlsVerticalLerpSpeed : owner.inputVerticalLerpSpeed);
    if (owner.obstacleToAvoidMovementFound) horizontal = vertical = 0;
    setParameter(parameters.horizontalStrafe, horizontal,
            owner.useTankControls ? owner.inputTankControlsHorizontalStrafeLerpSpeed : owner.inputStrafeHorizontalLerpSpeed);
    setParameter(parameters.verticalStrafe, vertical,
            owner.useTankControls ? owner.inputTankControlsVerticalStrafeLerpSpeed : owner.inputStrafeVerticalLerpSpeed);

    // at a foe, or where a spell shall go: that slows nobody down
    const bool looksWithoutAiming =
            (owner.isPlayerLookingAtTarget() || !owner.usedByAI) && !owner.isPlayerAiming() && !owner.lockedCameraActive;
    currentMovementSpeed =
            facesView(owner) && (owner.running || looksWithoutAiming) ? owner.defaultStrafeRunSpeed : owner.defaultStrafeWalkSpeed;
    setParameter(parameters.movementSpeed, currentMovementSpeed, owner.strafeLerpSpeed);
}

void playerController::internals::updateJumpParameter() {
    if (owner.gravityPowerActive || isWeightless()) {
        setParameter(parameters.jump, 0);
        return;
    }
    const float speed = owner.jumpLegExternallyActiveState ? -9 : dot(owner.mainRigidbody->velocity(), playerTransformUp);
    setParameter(parameters.jump, speed, 0.2f);
}

/// Which leg leads, so that a jump starts from the foot that is on the ground.
void playerController::internals::updateJumpLeg() {
    const float deltaTime = currentFixedUpdateDeltaTime;
    const float leadingLeg =
            (wrap(owner.animator->normalizedTime(owner.baseLayerIndex) + owner.runCycleLegOffset, 1) < 0.5f ? 1 : -1) * forwardAmount;
    if (owner.playerOnGround) {
        setParameter(parameters.jumpLeg, leadingLeg);
        return;
    }
    if (owner.zeroGravityModeOn) setParameter(parameters.jumpLeg, currentJumpLeg = 1);
    else if (owner.freeFloatingModeOn) {
        if (currentJumpLeg == 0) currentJumpLeg = leadingLeg;
        setParameter(parameters.jumpLeg, currentJumpLeg = lerp(currentJumpLeg, 1, deltaTime));
    }
    if (!owner.gravityPowerActive && !owner.jumpLegExternallyActiveState) return;
    const bool armed = owner.isPlayerUsingWeapons() || (owner.powersManager && owner.powersManager->isAimingPower());
    currentJumpLeg = lerp(currentJumpLeg, armed ? 1 : 0, deltaTime * 0.5f);
    setParameter(parameters.jumpLeg, currentJumpLeg, 0.2f);
}

void playerController::internals::updateAnimatorSpeed() {
    if (!owner.animatorSpeedUpdatePaused)
        owner.currentAnimatorSpeed = owner.playerOnGround && !(owner.currentMoveInput == vector3::zero) ? owner.animSpeedMultiplier : 1;
    if (owner.overrideAnimationSpeedActive) owner.currentAnimatorSpeed = owner.animSpeedMultiplier;
    const float speed = owner.isAnimationStopped() ? 0 : owner.currentAnimatorSpeed * bulletTimeFactor();
    if (speed != previousAnimatorSpeed) owner.animator->speed = previousAnimatorSpeed = speed;
}

void playerController::internals::updateAnimatorPoseIDs() {
    setParameter(parameters.playerStatusID, owner.playerStatusID, owner.playerStatusIDLerpSpeed);
    const bool swims = owner.swimModeActive && owner.animator->isInState("Swimming");
    // from pose to pose it takes a stroke
    setParameter(parameters.idleID, owner.currentIdleID, swims ? 0.5f : owner.swimModeActive ? 0 : 0.1f);
    setParameter(parameters.strafeID, owner.currentStrafeID, 0.1f);
    setParameter(parameters.crouchID, owner.currentCrouchID, 0.1f);
    setParameter(parameters.airID, owner.currentAirID);  // eased, it would pass the poses between
    setParameter(parameters.airSpeed, owner.currentAirSpeed, 0.1f);
    setParameter(parameters.shieldActive, owner.currentShieldActive, 0.1f);
    setParameter(parameters.inputAmount, owner.isPlayerUsingInput() && !(owner.flyModeActive && isHardlyMoving(owner)) ? 1 : 0);
}

// From outside

void playerController::updatePlayerStatusIDOnAnimator() {
    if (animator) inner->setParameter(inner->parameters.playerStatusID, playerStatusID);
}

void playerController::updateIdleIDOnAnimator() {
    if (animator) inner->setParameter(inner->parameters.idleID, currentIdleID);
}

void playerController::updateStrafeIDOnAnimator() {
    if (animator) inner->setParameter(inner->parameters.strafeID, currentStrafeID);
}

void playerController::overrideOnGroundAnimatorValue(float newOverrideOnGroundDuration) {
    animatorGroundOverride = {true, newOverrideOnGroundDuration, now()};
}

void playerController::setOnGroundAnimatorIDValue(bool state) {
    if (animator) inner->setParameter(inner->parameters.onGround, state);
}

void playerController::resetAnimatorState() {
    if (crouching && playerOnGround) crouch();  // in the air it would begin to slide
    const bool keepsOnGroundValue = std::exchange(pauseResetAnimatorStateFOrGroundAnimator, false);
    if (!animator) return;
    inner->setParameter(inner->parameters.crouch, false);
    for (int parameter : {inner->parameters.jump, inner->parameters.jumpLeg, inner->parameters.turn, inner->parameters.forward})
        animator->setFloat(parameter, 0);
    if (!keepsOnGroundValue) inner->setParameter(inner->parameters.onGround, true);
}

void playerController::checkAnimatorIsEnabled(bool isFirstPerson) {
    if (!animator) return;
    if (!usingAnimatorInFirstMode) animator->setEnabled(!isFirstPerson);
    usingAnimator = animator->isEnabled();
    if (stepManager) stepManager->changeFootStespType(usingAnimator && !isFirstPerson);  // in first person his feet touch nothing
}

void playerController::setAnimatorState(bool state) {
    if (animator) animator->setEnabled(state);
}

ref<transform> playerController::getCharacterHumanBone(int boneToFind) const {
    return animator ? animator->bone(static_cast<bodyBone>(boneToFind)) : nullptr;
}

static routine overrideAnimationSpeed(playerController& character, float time) {
    character.overrideAnimationSpeedActive = true;
    co_await seconds(time);
    character.setNormalVelocity();
    character.overrideAnimationSpeedActive = false;
}

void playerController::setNewAnimSpeedMultiplierDuringXTime(float seconds) {
    inner->changeAnimSpeedMultiplierRoutine = overrideAnimationSpeed(*this, seconds);
}

void playerController::stopSetNewAnimSpeedMultiplierDuringXTimeRoutine() {
    if (inner->changeAnimSpeedMultiplierRoutine.running()) setNormalVelocity();
    inner->changeAnimSpeedMultiplierRoutine.stop();
    overrideAnimationSpeedActive = false;
}
