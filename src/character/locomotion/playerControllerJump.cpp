// Jump, air, landing and falls.
#include "blocks/forceModes.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/locomotion/inside/playerController.h"
#include "damage/health.h"
#include "weapons/manager/playerWeaponsManager.h"

// Asking for a jump

void playerController::inputJump() {
    const bool isAccepted = inner->acceptsActionInput() && canJumpActive && !isHeld(held::jump);
    if (isAccepted) setJumpActive(false);
    const bool falls = !playerOnGround && !doubleJump && !gravityPowerActive && inner->isPulledByGravity();
    // pressed a little too early, it waits
    if (forgivesHands && (isAccepted ? falls : actionActive && !playerIsBusy())) inner->lastTimeJumpBuffered.setToNow();
}

void playerController::inputReleaseJumpButton() { releaseJumpButton(); }

void playerController::releaseJumpButton() {
    if (addJumpForceWhileButtonPressed) inner->jumpButtonHoldActive = false;
}

void playerController::setJumpActive(bool activateJumpOnAir) {
    if (wallRunningActive) {
        if (wallRunnigEnabled && wallRunningExternalControllerBehavior)
            wallRunningExternalControllerBehavior->setJumpActiveForExternalForce();
        return;
    }
    if (!enabledRegularJump) return;
    jumpInput = !ladderFound && !activateJumpOnAir;
    // turned over, he would jump back
    const bool isInAir = !playerOnGround && !gravityPowerActive && !inner->isWeightless() && !characterRotatingToSurface;
    const bool mayJumpAgain = ladderFound || (enabledDoubleJump && jumpsAmount < maxNumberJumpsInAir);
    if ((isInAir && mayJumpAgain) || activateJumpOnAir) doubleJump = true;
    if (addJumpForceWhileButtonPressed && (playerOnGround || useJumpForceOnAirJumpEnabled)) {
        inner->lastTimeJumpButtonHoldActive.setToNow();
        inner->jumpButtonHoldActive = true;
    }
}

void playerController::internals::extendJump() {
    if (!jumpButtonHoldActive) return;
    if (lastTimeJumpButtonHoldActive.hasElapsed(owner.addJumpForceDuration)) jumpButtonHoldActive = false;
    else if (lastTimeJumpButtonHoldActive.hasElapsed(owner.minWaitToAddJumpForceAfterButtonPressed))
        owner.mainRigidbody->addForce(owner.currentNormal * owner.jumpForceAmontWhileButtonPressed, forceMode::acceleration);
}

// On ground

void playerController::internals::updateWhileGrounded() {
    if (!onGroundChecked && length(owner.mainRigidbody->velocity()) > length(fallVelocity)) fallVelocity = owner.mainRigidbody->velocity();
    if (!movesWithAnimator()) owner.mainRigidbody->setVelocity(clampFallToGround(owner.mainRigidbody->velocity()));
    const vector3 velocity = clampFallToGround(owner.currentVelocity);
    const bool stands =
            owner.currentMoveInput == vector3::zero && !owner.actionActiveWithMovement && !owner.applyAnimatorVelocityWithoutMoving;
    owner.currentVelocity = stands ? playerTransformUp * std::min(dot(velocity, playerTransformUp), 0.f) : velocity;
    if (!onGroundChecked) land();
    finishAirPosture();
    // in the last moment of an action or a fall
    if (acceptsActionInput() && lastTimeJumpBuffered.elapsed() < 0.25) lastTimeJumpBuffered.clear(), owner.inputJump();
    startJumpIfReady();
    updateFrictionMaterial();
    if (!owner.playerOnGround) return;  // a jump is to be heard, not the next step
    owner.setCurrentFootStepsState();
    if (owner.updateHeadbobState) owner.setCurrentHeadBobState();
}

/// A fall ends on the ground, not in it.
vector3 playerController::internals::clampFallToGround(vector3 velocity) const {
    const float excessSpeed = -dot(velocity, playerTransformUp) - std::max(owner.distanceToGround, 0.f) / frameTime();
    return velocity + playerTransformUp * std::max(excessSpeed, 0.f);
}

void playerController::internals::startJumpIfReady() {
    const bool ready =
            !movesWithAnimator() || owner.animator->isInState("Grounded", owner.baseLayerIndex) || now() > owner.lastTimeGround + 0.5f;
    const bool isImmediate = std::exchange(isJumpImmediate, false);
    if (!owner.jumpInput || (!isImmediate && (!ready || now() <= owner.lastTimeAir + owner.readyToJumpTime))) return;
    owner.jumpInput = false;
    const bool getsUp = owner.firstPersonActive ? owner.getUpIfJumpOnCrouchInFirstPerson : owner.getUpIfJumpOnCrouchInThirdPerson;
    if (owner.crouching && getsUp && !owner.playerCanGetUpFromCrouch()) return;

    sendFootStepState(footStepState::Jumping);
    if (owner.usingAnimator) owner.animator->setFloat(parameters.jump, 0);
    owner.setOnGroundState(false);
    owner.currentVelocity = jumpVelocity();
    owner.jump = true;
    owner.roseToAim = false;  // he has left his cover
    owner.lastJumpTime = now();
    if (owner.updateHeadbobState) sendHeadBobState(headbobState::Jump_Start);
    if (owner.weaponsManager) owner.weaponsManager->setWeaponsJumpStartPositionState(true);
    if (owner.crouching && getsUp) setPosture(owner.firstPersonActive ? posture::standing : posture::uprightInAir);
}

vector3 playerController::internals::jumpVelocity() const {
    return (owner.currentMoveInput * (movesWithAnimator() ? owner.airSpeed : owner.noAnimatorAirSpeed)
                   + playerTransformUp * owner.jumpPower)
            * bulletTimeFactor();
}

// In the air

void playerController::internals::updateInAir() {
    if (std::exchange(isJumpImmediate, false)) owner.jumpInput = false;  // in the air the push alone counts
    fallVelocity = owner.mainRigidbody->velocity();
    updateAirVelocity();
    if (owner.currentSurfaceBelowPlayer && !owner.jump && !owner.checkOnGroundStatePaused)
        owner.currentVelocity = clampFallToGround(owner.currentVelocity);  // unless he falls through a one-way platform
    if (onGroundChecked) leaveGround();
    updateFrictionMaterial();
    if (owner.updateHeadbobState && !owner.wallRunningActive) {
        sendHeadBobState(headbobState::Air);
        noteMovementForDynamicIdle();
    }
}

void playerController::internals::updateAirVelocity() {
    const bool flies = owner.gravityPowerActive || owner.usingJetpack || owner.flyModeActive,
               movesOtherwise = flies || owner.swimModeActive || owner.characterRotatingToSurface;
    const bool isSuspended = !owner.canRagdollMove || owner.isHeld(held::gravity);
    // a fall begins when nothing carries him any more
    if (movesOtherwise || isSuspended || isWeightless() || owner.wallRunningActive) owner.setLastTimeFalling();
    if (movesOtherwise) {
        if (owner.characterRotatingToSurface) owner.currentVelocity = {}, owner.mainRigidbody->setVelocity({});
        return;
    }
    // in the step that leads over an edge
    if (onGroundChecked && owner.jumpInput && isPulledByGravity()) return isJumpImmediate = true, startJumpIfReady();
    const float step = currentFixedUpdateDeltaTime;
    const bool hasAirControl = movesWithAnimator() && !owner.wallRunningActive;
    if (hasAirControl && externalForceOnAirActive)
        owner.currentVelocity = lerp(owner.currentVelocity, externalForceOnAirValue, step * externalForceOnAirControlValue);
    else if (isWeightless()) updateWeightlessVelocity();
    else if (hasAirControl)
        owner.currentVelocity = lerp(owner.currentVelocity,
                owner.currentMoveInput * (owner.airSpeed * bulletTimeFactor()) + project(owner.currentVelocity, playerTransformUp),
                step * owner.airControl);
    if (!isWeightless()) owner.checkIfActivateWallRunningState();
    if (std::exchange(slowingFallInput, false)) owner.slowingFall = true;
    if (isPulledByGravity())
        owner.mainRigidbody->addForce(playerTransformUp
                        * (owner.getGravityForce() * owner.getGravityMultiplier() * bulletTimeFactor() * bulletTimeFactor()),
                forceMode::acceleration);
    if (owner.doubleJump && now() > owner.lastJumpTime + owner.readyToDoubleJumpTime) jumpAgain();  // one asked for sooner waits until then
}

void playerController::internals::jumpAgain() {
    owner.doubleJump = false;
    // a fall no faster than after a jump is cancelled, a faster one only slowed
    const float fallSpeed = -dot(owner.currentVelocity, playerTransformUp);
    if (fallSpeed > 0 && fallSpeed <= owner.jumpPower * 1.25f * bulletTimeFactor()) owner.currentVelocity += playerTransformUp * fallSpeed;
    owner.currentVelocity += jumpVelocity();
    if (!owner.ladderFound) ++owner.jumpsAmount;
    owner.lastDoubleJumpTime = now();
    sendFootStepState(footStepState::Walking);  // anew: seen and heard like the first one
    sendFootStepState(footStepState::Jumping);
    if (!movesWithAnimator()) return;
    owner.animator->setFloat(parameters.jump, owner.jumpPower);
    owner.animator->crossFade("Airborne", 0.1f);
}

void playerController::internals::leaveGround() {
    if (owner.gravityManager) owner.gravityManager->onGroundOrOnAir(false);
    onGroundChecked = false;
    owner.setLastTimeFalling();
    // who steps off an edge doesn't push himself off
    if (!owner.jump && movesWithAnimator()) owner.animator->setFloat(parameters.jump, -owner.jumpPower);
    if (owner.weaponsManager) owner.weaponsManager->setWeaponsJumpStartPositionState(true);
    currentJumpLeg = 0;
    if (!isWeightless()) return;
    owner.setCheckOnGrundStatePausedFFOrZGState(true);
    owner.setFootStepManagerState(true);
}

// Landing

void playerController::internals::land() {
    if (owner.gravityManager) owner.gravityManager->onGroundOrOnAir(true);
    if (owner.running && !owner.firstPersonActive) owner.setRunnningState(true);
    onGroundChecked = true;
    // one asked for in the air is forgotten, but not in its last moment
    owner.jumpInput = std::exchange(owner.doubleJump, false) || isJumpImmediate;
    if (owner.updateHeadbobState) {
        sendHeadBobState(headbobState::Jump_End);
        sendFootStepState(footStepState::Air_Landing);
    }
    owner.jumpsAmount = 0;
    if (owner.weaponsManager) owner.weaponsManager->setWeaponsJumpEndPositionState(true);
    if (!owner.isDead && owner.canRagdollMove && owner.fallDamageEnabled && !owner.gravityPowerActive) applyFallDamage();
    if (isWeightless()) owner.setFootStepManagerState(false);
    owner.lastTimeGround = now();
    planarLandingVelocity = projectOnPlane(owner.currentVelocity, playerTransformUp);
    if (owner.wallRunningActive) owner.setWallRunningActiveState(false);
    jumpButtonHoldActive = false;
}

void playerController::internals::applyFallDamage() {
    const float speed = length(fallVelocity) / bulletTimeFactor(), airTime = std::fabs(now() - owner.lastTimeFalling);
    if (owner.checkFallStatePaused || owner.isHeld(held::fallDamage)
            || speed <= (owner.firstPersonActive ? owner.minPlayerVelocityToApplyDamageFirstPerson
                                                 : owner.minPlayerVelocityToApplyDamageThirdPerson))
        return;
    if (owner.applyFallDamageEnabled && owner.healthManager && airTime > owner.maxTimeInAirBeforeGettingDamage) {
        float maxDamage = owner.healthManager->healthAmount;  // a fall kills, but not more than that
        if (!owner.ignoreShieldOnFallDamage && owner.healthManager->useShield) maxDamage += owner.healthManager->getCurrentShieldAmount();
        const float damage = clamp(airTime * speed * owner.fallingDamageMultiplier, 0, maxDamage);
        hitInfo hit;
        hit.damageAmount = damage;
        hit.fromDirection = -normalized(fallVelocity);
        hit.damagePosition = owner.playerTransform->position() + playerTransformUp;
        hit.attacker = &owner.object();  // without `projectile` each counts
        hit.ignoreShield = owner.ignoreShieldOnFallDamage;
        hit.damageCanBeBlocked = false;
        hit.damageReactionID = -2;
        hit.damageTypeID = owner.damageTypeIDOnFallDamage;
        if (damage > 0) owner.healthManager->setDamage(hit);
    }
    if (owner.callEventOnFallDamage && !(owner.isDead && owner.callEventOnlyIfPlayerAlive) && airTime > owner.minTimeOnAirToUseEvent)
        owner.eventOnFallDamage();
}

// Slowing a fall

void playerController::internals::updateSlowFallDelay() {
    if (owner.inputCanBeUsed && !owner.playerOnGround && !owner.gravityPowerActive && owner.holdJumpSlowDownFallEnabled)
        waitTimeToSlowDown = owner.lastJumpTime + 0.2f;
}

void playerController::inputStartSlowDownFall() {
    if (!inner->acceptsActionInput() || !holdJumpSlowDownFallEnabled || slowFallExternallyActive || now() <= inner->waitTimeToSlowDown)
        return;
    // a leap goes a little higher, no more
    const bool rises = playerOnGround || dot(mainRigidbody->velocity(), playerTransform->up()) > -0.1f;
    gravityMultiplier = std::max(slowDownGravityMultiplier, rises ? original.gravityMultiplier * 0.75f : 0);
    inner->fallSlowedByKey = true;
    if (!slowingFall) inner->slowingFallInput = true;
}

void playerController::inputStopSlowDownFall() {
    if (std::exchange(inner->fallSlowedByKey, false)) resetGravityMultiplier();
}

// Jump pads, ejection and values from outside

void playerController::useJumpPlatform(vector3 direction, forceMode mode) {
    jumpInput = inner->isJumpImmediate = true;
    if (mode == forceMode::velocityChange) setPlayerVelocityToZero();
    addForceAtOnce(*mainRigidbody, direction, ignoringMass(mode));
}

void playerController::useJumpPlatformWithKeyButton(bool isOnPlatform, float newJumpPower) {
    isOnPlatform ? holdWithValue(held::jumpPower, this, newJumpPower) : letGo(held::jumpPower, this);
}

void playerController::ejectPlayerFromVehicle(float force) {
    jumpInput = inner->isJumpImmediate = true;
    mainRigidbody->addForce(currentNormal * force, forceMode::velocityChange);
}

void playerController::setGravityMultiplierValue(bool setOriginal, float newValue) {
    gravityMultiplier = currentGravityMultiplier = setOriginal ? original.gravityMultiplier : newValue;
}

void playerController::setGravityForceValue(bool setOriginal, float newValue) {
    gravityForce = setOriginal ? original.gravityForce : newValue;
}

void playerController::setPlayerControllerMovementValues(float moveSpeedMultiplierValue, float animSpeedMultiplierValue,
        float jumpPowerValue, float airSpeedValue, float airControlValue) {
    moveSpeedMultiplier = moveSpeedMultiplierValue;
    animSpeedMultiplier = animSpeedMultiplierValue;
    inner->unheld.jumpPower = jumpPowerValue, inner->applyHolds(held::jumpPower);
    airSpeed = noAnimatorAirSpeed = airSpeedValue;
    airControl = airControlValue;
}

void playerController::resetPlayerControllerMovementValues() {
    setPlayerControllerMovementValues(original.moveSpeedMultiplier, original.animSpeedMultiplier, original.jumpPower, original.airSpeed,
            original.airControl);
    noAnimatorAirSpeed = original.noAnimatorAirSpeed;
}
