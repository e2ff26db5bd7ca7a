// What the animator is told, and how its root motion moves the body.
#include "abilities/powers/otherPowers.h"
#include "character/actions/playerActionSystem.h"
#include "character/feet/footStepManager.h"
#include "character/locomotion/armsLength.h"
#include "character/locomotion/inside/playerController.h"
#include "core/MVX_Utils.h"

void playerController::inside::nameParameters() {
    parameters = {
        .forward = animatorId(his.forwardAnimatorName), .turn = animatorId(his.turnAnimatorName),
        .horizontal = animatorId(his.horizontalAnimatorName), .vertical = animatorId(his.verticalAnimatorName),
        .horizontalStrafe = animatorId(his.horizontalStrafeAnimatorName), .verticalStrafe = animatorId(his.verticalStrafeAnimatorName),
        .jump = animatorId(his.jumpAnimatorName), .jumpLeg = animatorId(his.jumpLegAnimatorName),
        .movementID = animatorId(his.movementIDAnimatorName), .playerModeID = animatorId(his.playerModeIDAnimatorName),
        .movementSpeed = animatorId(his.movementSpeedAnimatorName), .playerStatusID = animatorId(his.playerStatusIDAnimatorName),
        .idleID = animatorId(his.idleIDAnimatorName), .strafeID = animatorId(his.strafeIDAnimatorName), .crouchID = animatorId(his.crouchIDAnimatorName),
        .airID = animatorId(his.airIDAnimatorName), .airSpeed = animatorId(his.airSpeedAnimatorName),
        .shieldActive = animatorId(his.shieldActiveAnimatorName), .inputAmount = animatorId(his.inputAmountName),
        .onGround = {animatorId(his.onGroundAnimatorName)}, .crouch = {animatorId(his.crouchAnimatorName)}, .moving = {animatorId(his.movingAnimatorName)},
        .strafeModeActive = {animatorId(his.strafeModeActiveAnimatorName)}, .movementInputActive = {animatorId(his.movementInputActiveAnimatorName)},
        .movementRelativeToCamera = {animatorId(his.movementRelativeToCameraAnimatorName)},
        .lastTimeInputPressed = {animatorId(his.lastTimeInputPressedAnimatorName)},
        .carryingWeapon = {animatorId(his.carryingWeaponAnimatorName)}, .aimingModeActive = {animatorId(his.aimingModeActiveAnimatorName)}};
}
void playerController::inside::tell(flagParameter& parameter, bool value) {
    if (parameter.told && parameter.value == value) return;
    parameter.told = true;
    parameter.value = value;
    his.animator->setBool(parameter.id, value);
}

// The animation pass

void playerController::rootMotion(const rootMotionInfo& motion) {
    if (!gravityPowerActive && inner->movesByAnimation()) inner->moveByAnimation(motion);
    if (actionActive && mainPlayerActionSystem) mainPlayerActionSystem->updateActionRootMotion();
}
void playerController::inside::moveByAnimation(const rootMotionInfo& motion) {
    his.playerTransform->setRotation(motion.rootRotation);
    const float time = frameTime();
    if (time <= 0 || !(his.playerOnGround || (his.actionActive && !his.actionCanHappenOnAir))) return;

    const vector3 up = his.playerTransform->up();
    if (his.actionActive && !his.actionActiveWithMovement) his.characterVelocity = up * std::min(dot(his.mainRigidbody->velocity(), up), 0.f);  // whoever acts with the body places it, too
    else if (movedByRootMotion() || his.actionActive) {
        his.characterVelocity = motion.deltaPosition * (his.moveSpeedMultiplier / time);
        // Out of the air the legs first have to find their pace; who runs on does not lose his.
        const float sinceLanding = (now() - his.lastTimeGround) / 0.2f;
        if (sinceLanding < 1 && !his.actionActive && !(his.currentMoveInput == vector3::zero)) his.characterVelocity = lerp(landingVelocity, his.characterVelocity, sinceLanding);
        if (his.actionActiveWithMovement) his.characterVelocity = upToOthers(his, his.characterVelocity);
        if (his.actionActiveWithMovement && !his.actionActive) his.characterVelocity = upToEdge(his, his.characterVelocity * time) / time;       // fists
    } else {
        const float speed = movementSpeedWithoutRootMotion();
        lerpNoRootMovementSpeed = lerp(lerpNoRootMovementSpeed, speed, time * pace() * his.noRootLerpSpeed);
        his.characterVelocity = isOnLockedRelativeMovement() ? withLengthAtMost(lockedCameraMoveInput * lerpNoRootMovementSpeed, speed) : his.currentMoveInput * lerpNoRootMovementSpeed;
        his.characterVelocity *= pace();
    }
    vector3 velocity = his.characterVelocity + currentExtraCharacterVelocity;
    if (his.actionActive && !his.allowDownVelocityDuringAction) velocity += up * std::max(-dot(velocity, up), 0.f);
    his.mainRigidbody->setVelocity(velocity);
}
float playerController::inside::movementSpeedWithoutRootMotion() const {
    if (now() < his.lastTimeGround + 0.2f) return 0;  // it does not slide on touching down
    const float turning = currentMovementSpeed * std::fabs(turnAmount);
    if (his.crouchSlidingActive) return noAnimatorCurrentMovementSpeed;
    if (his.crouching) return his.noRootCrouchMovementSpeed - (his.strafeModeActive ? 0 : turning);
    if (his.running) return his.strafeModeActive ? his.noRootRunStrafeMovementSpeed : his.noRootSprintMovementSpeed - turning;
    if (his.strafeModeActive) return his.noRootWalkStrafeMovementSpeed;
    if (his.walkSpeed < 0.5f) return his.noRootWalkMovementSpeed - turning;
    if (forwardAmount < 0.5f) return his.noRootWalkMovementSpeed / his.walkSpeed - turning;
    return his.walkSpeed * his.noRootRunMovementSpeed - turning;
}
void playerController::setExtraCharacterVelocity(vector3 extraValue) { inner->currentExtraCharacterVelocity = canRagdollMove ? extraValue : vector3{}; }

bool playerController::inside::movedByRootMotion() const {
    if (his.crouchSlidingActive) return false;  // its speed is its own
    const float late = now() - his.lastTimeGround - his.waitToDisableRootMotionTemporalyOnLandThirdPerson;
    const bool isAfterLanding = !his.firstPersonActive && late > 0 && late <= his.durationDisableRootMotionTemporalyOnLandThirdPerson;
    const bool rests = (his.disableRootMotionTemporalyOnLandThirdPerson && isAfterLanding) || (his.deactivateRootMotionOnStrafeActiveOnLockedView && his.strafeModeActive);
    return his.useRootMotionActive && !rests;
}

// Each physics step

/// Who flies against a wall stays upright: lying, he would be stuck in it.
static bool getsNowhere(const playerController& c) { return length(c.mainRigidbody->velocity()) < 0.4f; }

void playerController::inside::updateAnimator() {
    his.animator->useRootMotion = his.applyRootMotionAlwaysActive || his.isHeld(held::rootMotion) || (movedByRootMotion() && his.playerOnGround);
    if (his.running && his.isSprintEnabled()) forwardAmount *= 2;
    if (his.swimModeActive) forwardAmount *= std::min(length(his.mainRigidbody->velocity()), 1.f);  // he bobs: by degrees, or he would snap to and fro
    updateForwardAndTurn();
    updateAnimatorFlags();
    updateAnimatorAxes();
    if (!his.playerOnGround) updateAnimatorInAir();
    if (his.usingJetpack || his.flyModeActive || his.turnAndForwardAnimatorValuesPaused) stopForwardAndTurn();
    updateAnimatorLeg();
    tell(parameters.aimingModeActive, his.isPlayerAiming() && !his.usingFreeFireMode && !his.checkToKeepWeaponAfterAimingWeaponFromShooting);
    updateAnimatorSpeed();
    updateAnimatorIdentifiers();
}
void playerController::inside::stopForwardAndTurn() {
    tell(parameters.forward, 0);
    tell(parameters.turn, 0);
}

void playerController::inside::updateForwardAndTurn() {
    const bool aiming = his.isPlayerAiming(), input = his.isPlayerUsingInput();
    const bool keepsWeapon = his.usingFreeFireMode || his.checkToKeepWeaponAfterAimingWeaponFromShooting || !lastTimeCheckToKeepWeapon.isOver(0.2);
    const bool isSeenFromAside = his.lockedCameraActive && his.isPlayerMovingOn2_5dWorld();
    const bool goesForward = !aiming || isSeenFromAside || (!lookInCameraDirectionActive && keepsWeapon);
    if (goesForward) tell(parameters.forward, forwardAmount, his.animatorForwardInputLerpSpeed);
    else tell(parameters.forward, 0);

    tankModeActive = tankModeCurrentlyEnabled && !aiming;
    if (tankModeActive) return tell(parameters.turn, 0);
    if (!input) lastTimePlayerUserInput = 0;            // who has begun to step aside does so until he lets go
    else if (his.strafeModeActive) lastTimePlayerUserInput = now();
    const bool keepsFacing = tankModeCurrentlyEnabled ? input : lastTimePlayerUserInput > 0;
    const bool looksAhead = his.strafeModeActive && strafesOnlyWhenMoving() && !aiming;
    if (keepsFacing || looksAhead) turnAmount = 0;
    if (overrideTurnAmountActive) turnAmount = overrideTurnAmount;
    turnAmount = clamp(turnAmount, -1, 1);
    tell(parameters.turn, turnAmount, his.animatorTurnInputLerpSpeed);
}

/// By his own eyes he faces what he looks at, wherever he goes.
static bool stepsAside(const playerController& c) { return c.strafeModeActive || c.firstPersonActive; }

void playerController::inside::updateAnimatorFlags() {
    if (his.horizontalInput != 0 || his.verticalInput != 0) lastTimeInput.set();
    tell(parameters.lastTimeInputPressed, his.useTankControls || his.obstacleToAvoidMovementFound || lastTimeInput.isOver(his.minTimeToSetIdleOnStrafe));

    auto& pretended = his.onGroundOverride;
    if (his.playerOnGroundAnimatorStateOnOverrideOnGroundWithTime && now() > pretended.since + pretended.duration) pretended.active = false;
    tell(parameters.onGround, pretended.active ? his.playerOnGroundAnimatorStateOnOverrideOnGround : his.playerOnGround);
    tell(parameters.crouch, his.crouching);

    scrollModeActive = his.lockedCameraActive && his.isPlayerMovingOn2_5dWorld();
    tell(parameters.strafeModeActive, stepsAside(his) && !(scrollModeActive && his.isPlayerAiming()));
    tell(parameters.moving, his.isMoving && !his.obstacleToAvoidMovementFound);
    tell(parameters.movementInputActive, his.playerUsingInput && !his.obstacleToAvoidMovementFound);
    tell(parameters.movementRelativeToCamera, isOnLockedRelativeMovement());
    tell(parameters.carryingWeapon, his.isPlayerUsingWeapons());

    tell(parameters.movementID, his.isPlayerAiming() ? 1 : 0, 0.1f);
    tell(parameters.playerModeID, scrollModeActive ? 2 : tankModeActive ? 1 : 0, 0.1f);
}

void playerController::inside::updateAnimatorAxes() {
    float horizontal = his.horizontalInput, vertical = his.verticalInput;
    if (isOnLockedRelativeMovement() && currentLockedCameraTransform) {
        const float speed = his.isPlayerAiming() ? 1 : his.walkSpeed;
        lockedCameraMoveInput = (currentLockedCameraTransform->forward() * his.verticalInput + currentLockedCameraTransform->right() * his.horizontalInput) * speed;
        const vector3 local = his.playerTransform->directionToLocal(lockedCameraMoveInput);
        horizontal = local.x;
        vertical = local.z;
    } else if (tankModeActive) {
        if (his.running && his.isSprintEnabled()) vertical *= 2;
        else vertical = std::min(vertical, his.walkSpeed);
    }
    if (his.isPlayerAiming()) {                         // he may walk or run, but what he holds slows him down
        const float most = his.holders.least(held::walkSpeed, 1);
        horizontal *= most, vertical *= most;
    }
    const bool floats = (his.flyModeActive || his.swimModeActive) && !his.characterRotatingToSurface;
    if (floats && !his.firstPersonActive && his.isMoving && his.isPlayerAiming()) horizontal = vertical = 0;
    tell(parameters.horizontal, horizontal, his.useTankControls ? his.inputTankControlsHorizontalLerpSpeed : his.inputHorizontalLerpSpeed);
    tell(parameters.vertical, vertical, his.useTankControls ? his.inputTankControlsVerticalLerpSpeed : his.inputVerticalLerpSpeed);
    if (his.obstacleToAvoidMovementFound) horizontal = vertical = 0;
    tell(parameters.horizontalStrafe, horizontal, his.useTankControls ? his.inputTankControlsHorizontalStrafeLerpSpeed : his.inputStrafeHorizontalLerpSpeed);
    tell(parameters.verticalStrafe, vertical, his.useTankControls ? his.inputTankControlsVerticalStrafeLerpSpeed : his.inputStrafeVerticalLerpSpeed);

    const bool onlyLooks = (his.isPlayerLookingAtTarget() || !his.usedByAI) && !his.isPlayerAiming() && !his.lockedCameraActive;    // at a foe, or where a spell shall go: that slows nobody down
    currentMovementSpeed = stepsAside(his) && (his.running || onlyLooks) ? his.defaultStrafeRunSpeed : his.defaultStrafeWalkSpeed;
    tell(parameters.movementSpeed, currentMovementSpeed, his.strafeLerpSpeed);
}

void playerController::inside::updateAnimatorInAir() {
    if (his.gravityPowerActive || isWeightless()) { tell(parameters.jump, 0); return; }
    const float speed = his.jumpLegExternallyActiveState ? -9 : dot(his.mainRigidbody->velocity(), playerTransformUp);
    tell(parameters.jump, speed, 0.2f);
}
/// Which leg leads, so that a jump starts from the foot that is on the ground.
void playerController::inside::updateAnimatorLeg() {
    const float step = currentFixedUpdateDeltaTime;
    const float leg = (repeat(his.animator->normalizedTime(his.baseLayerIndex) + his.runCycleLegOffset, 1) < 0.5f ? 1 : -1) * forwardAmount;
    if (his.playerOnGround) { tell(parameters.jumpLeg, leg); return; }
    if (his.zeroGravityModeOn) tell(parameters.jumpLeg, currentJumpLeg = 1);
    else if (his.freeFloatingModeOn) {
        if (currentJumpLeg == 0) currentJumpLeg = leg;
        tell(parameters.jumpLeg, currentJumpLeg = lerp(currentJumpLeg, 1, step));
    }
    if (!his.gravityPowerActive && !his.jumpLegExternallyActiveState) return;
    const bool armed = his.isPlayerUsingWeapons() || (his.powersManager && his.powersManager->isAimingPower());
    currentJumpLeg = lerp(currentJumpLeg, armed ? 1 : 0, step * 0.5f);
    tell(parameters.jumpLeg, currentJumpLeg, 0.2f);
}

void playerController::inside::updateAnimatorSpeed() {
    if (!his.animatorSpeedUpdatePaused) his.currentAnimatorSpeed = his.playerOnGround && !(his.currentMoveInput == vector3::zero) ? his.animSpeedMultiplier : 1;
    if (his.overrideAnimationSpeedActive) his.currentAnimatorSpeed = his.animSpeedMultiplier;
    const float speed = his.isAnimationStopped() ? 0 : his.currentAnimatorSpeed * pace();
    if (speed != previousAnimatorSpeed) his.animator->speed = previousAnimatorSpeed = speed;
}
void playerController::inside::updateAnimatorIdentifiers() {
    tell(parameters.playerStatusID, his.playerStatusID, his.playerStatusIDLerpSpeed);
    const bool swims = his.swimModeActive && his.animator->isInState("Swimming");
    tell(parameters.idleID, his.currentIdleID, swims ? 0.5f : his.swimModeActive ? 0 : 0.1f);   // from pose to pose it takes a stroke
    tell(parameters.strafeID, his.currentStrafeID, 0.1f);
    tell(parameters.crouchID, his.currentCrouchID, 0.1f);
    tell(parameters.airID, his.currentAirID);   // eased, it would pass the poses between
    tell(parameters.airSpeed, his.currentAirSpeed, 0.1f);
    tell(parameters.shieldActive, his.currentShieldActive, 0.1f);
    tell(parameters.inputAmount, his.isPlayerUsingInput() && !(his.flyModeActive && getsNowhere(his)) ? 1 : 0);
}

// From outside

void playerController::updatePlayerStatusIDOnAnimator() { if (animator) inner->tell(inner->parameters.playerStatusID, playerStatusID); }
void playerController::updateIdleIDOnAnimator() { if (animator) inner->tell(inner->parameters.idleID, currentIdleID); }
void playerController::updateStrafeIDOnAnimator() { if (animator) inner->tell(inner->parameters.strafeID, currentStrafeID); }
void playerController::overrideOnGroundAnimatorValue(float newOverrideOnGroundDuration) { onGroundOverride = {true, newOverrideOnGroundDuration, now()}; }
void playerController::setOnGroundAnimatorIDValue(bool state) { if (animator) inner->tell(inner->parameters.onGround, state); }
void playerController::resetAnimatorState() {
    if (crouching && playerOnGround) crouch();  // in the air it would begin to slide
    const bool keepGround = std::exchange(pauseResetAnimatorStateFOrGroundAnimator, false);
    if (!animator) return;
    inner->tell(inner->parameters.crouch, false);
    for (int parameter : {inner->parameters.jump, inner->parameters.jumpLeg, inner->parameters.turn, inner->parameters.forward}) animator->setFloat(parameter, 0);
    if (!keepGround) inner->tell(inner->parameters.onGround, true);
}
void playerController::checkAnimatorIsEnabled(bool state) {
    if (!animator) return;
    if (!usingAnimatorInFirstMode) animator->setEnabled(!state);
    usingAnimator = animator->isEnabled();
    if (stepManager) stepManager->changeFootStespType(usingAnimator && !state);        // by his own eyes his feet touch nothing
}
void playerController::setAnimatorState(bool state) { if (animator) animator->setEnabled(state); }
ref<transform> playerController::getCharacterHumanBone(int boneToFind) const { return animator ? animator->bone(static_cast<bodyBone>(boneToFind)) : nullptr; }

static routine keepAnimationSpeed(playerController& his, float time) {
    his.overrideAnimationSpeedActive = true;
    co_await seconds(time);
    his.setNormalVelocity();
    his.overrideAnimationSpeedActive = false;
}
void playerController::setNewAnimSpeedMultiplierDuringXTime(float seconds) { inner->changeAnimSpeedMultiplierRoutine = keepAnimationSpeed(*this, seconds); }
void playerController::stopSetNewAnimSpeedMultiplierDuringXTimeRoutine() {
    if (inner->changeAnimSpeedMultiplierRoutine.running()) setNormalVelocity();
    inner->changeAnimSpeedMultiplierRoutine.stop();
    overrideAnimationSpeedActive = false;
}
