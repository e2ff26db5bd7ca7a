// Jump, air, landing and falls.
#include "abilities/powers/otherPowers.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "weapons/manager/playerWeaponsManager.h"

// Asking for a jump

void playerController::inputJump() { if (playerActionsInputEnabled && inputCanBeUsed && isEnabled() && canJumpActive) setJumpActive(false); }
void playerController::inputReleaseJumpButton() { if (playerActionsInputEnabled && inputCanBeUsed && isEnabled() && canJumpActive) releaseJumpButton(); }
void playerController::releaseJumpButton() { if (addJumpForceWhileButtonPressed) jumpButtonHoldActive_ = false; }

void playerController::setJumpActive(bool activateJumpOnAir) {
    if (wallRunningActive) {
        if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->setJumpActiveForExternalForce();
        return;
    }
    if (!enabledRegularJump) return;
    jumpInput = !ladderFound && !activateJumpOnAir;
    if (!playerOnGround && !gravityPowerActive && (ladderFound || enabledDoubleJump) && !isWeightless()
        && now() > lastJumpTime + readyToDoubleJumpTime && (jumpsAmount < maxNumberJumpsInAir || ladderFound)) doubleJump = true;
    if (activateJumpOnAir) doubleJump = true;
    if (addJumpForceWhileButtonPressed && (playerOnGround || useJumpForceOnAirJumpEnabled)) {
        lastTimeJumpButtonHoldActive_ = now();
        jumpButtonHoldActive_ = true;
    }
}
void playerController::updateHeldJump() {
    if (!jumpButtonHoldActive_) return;
    if (now() > lastTimeJumpButtonHoldActive_ + addJumpForceDuration) jumpButtonHoldActive_ = false;
    else if (now() > lastTimeJumpButtonHoldActive_ + minWaitToAddJumpForceAfterButtonPressed)
        mainRigidbody->addForce(currentNormal * (jumpForceAmontWhileButtonPressed * mainRigidbody->mass()));
}

// On ground

void playerController::updateOnGround() {
    if (!onGroundChecked_ && length(mainRigidbody->velocity()) > length(fallVelocity_)) fallVelocity_ = mainRigidbody->velocity();
    if (!movesByAnimation()) mainRigidbody->setVelocity(endingOnGround(mainRigidbody->velocity()));
    const vector3 velocity = endingOnGround(currentVelocity);
    const bool stands = currentMoveInput == vector3::zero && !actionActiveWithMovement && !applyAnimatorVelocityWithoutMoving;
    currentVelocity = stands ? playerTransformUp_ * std::min(dot(velocity, playerTransformUp_), 0.f) : velocity;
    startJumpIfReady();
    if (!onGroundChecked_) land();
    updateRootMotionPauseAfterLanding();
    setCurrentFootStepsState();
    updateFrictionMaterial();
    if (updateHeadbobState) setCurrentHeadBobState();
}
/// A fall ends on the ground, not in it.
vector3 playerController::endingOnGround(vector3 velocity) const {
    const float tooFast = -dot(velocity, playerTransformUp_) - std::max(distanceToGround, 0.f) / currentFixedUpdateDeltaTime_;
    return velocity + playerTransformUp_ * std::max(tooFast, 0.f);
}
void playerController::startJumpIfReady() {
    const bool ready = !movesByAnimation() ? playerOnGround
        : (animator->isInState("Grounded", baseLayerIndex) || (playerOnGround && now() > lastTimeGround + 0.5f));
    const bool asked = std::exchange(jumpInput, false);
    if (!asked || !ready || now() <= lastTimeAir + readyToJumpTime) return;  // one asked for in the air is forgotten
    const bool getsUp = firstPersonActive ? getUpIfJumpOnCrouchInFirstPerson : getUpIfJumpOnCrouchInThirdPerson;
    if (crouching && getsUp && !playerCanGetUpFromCrouch()) return;

    if (playerOnGround) sendFootStepState(footStepState::Jumping);
    if (usingAnimator) animator->setFloat(parameters_.jump, 0);
    setOnGroundState(false);
    currentVelocity = currentMoveInput * (movesByAnimation() ? airSpeed : noAnimatorAirSpeed) + playerTransformUp_ * jumpPower;
    jump = true;
    lastJumpTime = now();
    if (updateHeadbobState) sendHeadBobState(headbobState::Jump_Start);
    if (weaponsManager) weaponsManager->setWeaponsJumpStartPositionState(true);

    disableCrouchState_ = getsUp;
    if (disableCrouchState_ && crouching) {
        setCrouchComponentsState(false);
        if (firstPersonActive) crouching = false;  // in third person on landing
    }
}

// In the air

void playerController::updateInAir() {
    fallVelocity_ = mainRigidbody->velocity();
    updateAirVelocity();
    if (currentSurfaceBelowPlayer && !jump) currentVelocity = endingOnGround(currentVelocity);
    if (onGroundChecked_) takeOff();
    updateFrictionMaterial();
    if (updateHeadbobState && !wallRunningActive) {
        sendHeadBobState(headbobState::Air);
        noteMovementForDynamicIdle();
    }
}
void playerController::updateAirVelocity() {
    if (gravityPowerActive || usingJetpack || flyModeActive || swimModeActive || characterRotatingToSurface) {
        if (characterRotatingToSurface) currentVelocity = {}, mainRigidbody->setVelocity({});
        return;
    }
    const float step = currentFixedUpdateDeltaTime_;
    if (isWeightless()) updateWeightlessVelocity();
    else {
        if (movesByAnimation()) {
            if (std::exchange(externalForceOnAir_.active, false)) currentVelocity = lerp(currentVelocity, externalForceOnAir_.value, step * externalForceOnAir_.control);
            else currentVelocity = lerp(currentVelocity, currentMoveInput * airSpeed + project(currentVelocity, playerTransformUp_), step * airControl);
        }
        checkIfActivateWallRunningState();
    }
    if (std::exchange(slowingFallInput_, false)) slowingFall = true;
    if (isCharacterPulledDown()) pullDown();
    if (std::exchange(doubleJump, false)) {
        currentVelocity += currentMoveInput * (usingAnimator ? airSpeed : noAnimatorAirSpeed) + playerTransformUp_ * jumpPower;
        if (!ladderFound) ++jumpsAmount;
        lastDoubleJumpTime = now();
    }
}
void playerController::pullDown() {
    mainRigidbody->addForce(playerTransformUp_ * (gravityForce * mainRigidbody->mass()));
    mainRigidbody->addForce(playerTransformUp_ * (gravityForce * gravityMultiplier - gravityForce));
}
void playerController::takeOff() {
    if (gravityManager) gravityManager->onGroundOrOnAir(false);
    onGroundChecked_ = false;
    setLastTimeFalling();
    if (weaponsManager) weaponsManager->setWeaponsJumpStartPositionState(true);
    currentJumpLeg_ = 0;
    if (!isWeightless()) return;
    setCheckOnGrundStatePausedFFOrZGState(true);
    setFootStepManagerState(true);
}

// Landing

void playerController::land() {
    if (gravityManager) gravityManager->onGroundOrOnAir(true);
    onGroundChecked_ = true;
    if (updateHeadbobState) {
        sendHeadBobState(headbobState::Jump_End);
        sendFootStepState(footStepState::Air_Landing);
    }
    jumpsAmount = 0;
    if (weaponsManager) weaponsManager->setWeaponsJumpEndPositionState(true);
    if (!isDead && canRagdollMove && fallDamageEnabled && !gravityPowerActive) checkFallDamage();
    if (isWeightless()) setFootStepManagerState(false);
    lastTimeGround = now();
    landingVelocity_ = projectOnPlane(currentVelocity, playerTransformUp_);
    if (wallRunningActive) setWallRunningActiveState(false);
    if (crouchingOnAir_ && !crouching) {
        crouching = true;
        crouchingOnAir_ = crouchSlidingOnAirActive_ = false;
    } else if (!firstPersonActive && std::exchange(disableCrouchState_, false)) crouching = false;
    if (disableRootMotionTemporalyOnLandThirdPerson && !firstPersonActive) rootMotionPause_ = {true, false, 0};
    jumpButtonHoldActive_ = false;
}
void playerController::checkFallDamage() {
    const float speed = length(fallVelocity_), inAir = std::fabs(now() - lastTimeFalling);
    if (checkFallStatePaused || speed <= (firstPersonActive ? minPlayerVelocityToApplyDamageFirstPerson : minPlayerVelocityToApplyDamageThirdPerson)) return;
    if (applyFallDamageEnabled && healthManager && inAir > maxTimeInAirBeforeGettingDamage) {
        float most = healthManager->healthAmount;  // a fall kills, but not more than that
        if (!ignoreShieldOnFallDamage && healthManager->useShield) most += healthManager->getCurrentShieldAmount();
        const float damage = clamp(inAir * speed * fallingDamageMultiplier, 0, most);
        const ref<sceneObject> self = &object();
        if (damage > 0)
            healthManager->setDamage(damage, -normalized(fallVelocity_), playerTransform->position() + playerTransformUp_, self, self,
                /*damageConstant*/ false, /*searchClosestWeakSpot*/ false, ignoreShieldOnFallDamage, /*ignoreDamageInScreen*/ false,
                /*damageCanBeBlocked*/ false, /*canActivateReactionSystemTemporally*/ false, /*damageReactionID*/ -2, damageTypeIDOnFallDamage);
    }
    if (callEventOnFallDamage && !(isDead && callEventOnlyIfPlayerAlive) && inAir > minTimeOnAirToUseEvent) eventOnFallDamage();
}

// Slowing a fall

void playerController::updateSlowFallWindow() {
    if (inputCanBeUsed && !playerOnGround && !gravityPowerActive && holdJumpSlowDownFallEnabled) waitTimeToSlowDown_ = lastJumpTime + 0.2f;
}
void playerController::inputStartSlowDownFall() {
    if (!playerActionsInputEnabled || !inputCanBeUsed || !isEnabled() || !holdJumpSlowDownFallEnabled || now() <= waitTimeToSlowDown_) return;
    gravityMultiplier = slowDownGravityMultiplier;
    if (!slowingFall) slowingFallInput_ = true;
}
void playerController::inputStopSlowDownFall() {
    if (playerActionsInputEnabled && inputCanBeUsed && isEnabled() && holdJumpSlowDownFallEnabled) gravityMultiplier = currentGravityMultiplier_;
}

// Jump pads, ejection and values from outside

void playerController::useJumpPlatform(vector3 direction, forceMode mode) {
    jumpInput = true;
    if (mode == forceMode::velocityChange) setPlayerVelocityToZero();
    mainRigidbody->addForce(direction, mode);
}
void playerController::useJumpPlatformWithKeyButton(bool state, float newJumpPower) { jumpPower = state ? newJumpPower : original_.jumpPower; }
void playerController::ejectPlayerFromVehicle(float force) {
    jumpInput = true;
    mainRigidbody->addForce(currentNormal * force, forceMode::impulse);
}
void playerController::setGravityMultiplierValue(bool setOriginal, float newValue) {
    gravityMultiplier = currentGravityMultiplier_ = setOriginal ? original_.gravityMultiplier : newValue;
}
void playerController::setGravityForceValue(bool setOriginal, float newValue) { gravityForce = setOriginal ? original_.gravityForce : newValue; }
void playerController::setPlayerControllerMovementValues(float moveSpeedMultiplierValue, float animSpeedMultiplierValue, float jumpPowerValue, float airSpeedValue, float airControlValue) {
    moveSpeedMultiplier = moveSpeedMultiplierValue;
    animSpeedMultiplier = animSpeedMultiplierValue;
    jumpPower = jumpPowerValue;
    airSpeed = noAnimatorAirSpeed = airSpeedValue;
    airControl = airControlValue;
}
void playerController::resetPlayerControllerMovementValues() {
    setPlayerControllerMovementValues(original_.moveSpeedMultiplier, original_.animSpeedMultiplier, original_.jumpPower, original_.airSpeed, original_.airControl);
    noAnimatorAirSpeed = original_.noAnimatorAirSpeed;
}
