// Jump, air, landing and falls.
#include "blocks/pushOnce.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/health.h"
#include "weapons/manager/playerWeaponsManager.h"

// Asking for a jump

void playerController::inputJump() { if (heedsActions() && canJumpActive && !isHeld(held::jump)) setJumpActive(false); }
void playerController::inputReleaseJumpButton() { releaseJumpButton(); }
void playerController::releaseJumpButton() { if (addJumpForceWhileButtonPressed) jumpButtonHoldActive = false; }

void playerController::setJumpActive(bool activateJumpOnAir) {
    if (wallRunningActive) {
        if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->setJumpActiveForExternalForce();
        return;
    }
    if (!enabledRegularJump) return;
    jumpInput = !ladderFound && !activateJumpOnAir;
    const bool isInAir = !playerOnGround && !gravityPowerActive && !isWeightless() && !characterRotatingToSurface;  // turned over, he would jump back
    const bool mayJumpAgain = ladderFound || (enabledDoubleJump && jumpsAmount < maxNumberJumpsInAir);
    if (isInAir && mayJumpAgain && now() > lastJumpTime + readyToDoubleJumpTime) doubleJump = true;
    if (activateJumpOnAir) doubleJump = true;
    if (addJumpForceWhileButtonPressed && (playerOnGround || useJumpForceOnAirJumpEnabled)) {
        lastTimeJumpButtonHoldActive.set();
        jumpButtonHoldActive = true;
    }
}
void playerController::updateHeldJump() {
    if (!jumpButtonHoldActive) return;
    if (lastTimeJumpButtonHoldActive.isOver(addJumpForceDuration)) jumpButtonHoldActive = false;
    else if (lastTimeJumpButtonHoldActive.isOver(minWaitToAddJumpForceAfterButtonPressed))
        mainRigidbody->addForce(currentNormal * jumpForceAmontWhileButtonPressed, forceMode::acceleration);
}

// On ground

void playerController::updateOnGround() {
    if (!onGroundChecked && length(mainRigidbody->velocity()) > length(fallVelocity)) fallVelocity = mainRigidbody->velocity();
    if (!movesByAnimation()) mainRigidbody->setVelocity(endingOnGround(mainRigidbody->velocity()));
    const vector3 velocity = endingOnGround(currentVelocity);
    const bool stands = currentMoveInput == vector3::zero && !actionActiveWithMovement && !applyAnimatorVelocityWithoutMoving;
    currentVelocity = stands ? playerTransformUp * std::min(dot(velocity, playerTransformUp), 0.f) : velocity;
    if (!onGroundChecked) land();
    settlePosture();
    startJumpIfReady();
    updateRootMotionPauseAfterLanding();
    updateFrictionMaterial();
    if (!playerOnGround) return;               // a jump is to be heard, not the next step
    setCurrentFootStepsState();
    if (updateHeadbobState) setCurrentHeadBobState();
}
/// A fall ends on the ground, not in it.
vector3 playerController::endingOnGround(vector3 velocity) const {
    const float tooFast = -dot(velocity, playerTransformUp) - std::max(distanceToGround, 0.f) / frameTime();
    return velocity + playerTransformUp * std::max(tooFast, 0.f);
}
void playerController::startJumpIfReady() {
    const bool ready = !movesByAnimation() ? playerOnGround
        : (animator->isInState("Grounded", baseLayerIndex) || (playerOnGround && now() > lastTimeGround + 0.5f));
    const bool asked = std::exchange(jumpInput, false), pushed = std::exchange(thrown, false);
    if (!asked || (!pushed && (!ready || now() <= lastTimeAir + readyToJumpTime))) return;  // one asked for in the air is forgotten
    const bool getsUp = firstPersonActive ? getUpIfJumpOnCrouchInFirstPerson : getUpIfJumpOnCrouchInThirdPerson;
    if (crouching && getsUp && !playerCanGetUpFromCrouch()) return;

    if (playerOnGround) sendFootStepState(footStepState::Jumping);
    if (usingAnimator) animator->setFloat(parameters.jump, 0);
    setOnGroundState(false);
    currentVelocity = (currentMoveInput * (movesByAnimation() ? airSpeed : noAnimatorAirSpeed) + playerTransformUp * jumpPower) * paceOf(*this);
    jump = true;
    lastJumpTime = now();
    if (updateHeadbobState) sendHeadBobState(headbobState::Jump_Start);
    if (weaponsManager) weaponsManager->setWeaponsJumpStartPositionState(true);
    if (crouching && getsUp) setPosture(firstPersonActive ? posture::standing : posture::gettingUp);
}

// In the air

void playerController::updateInAir() {
    thrown = false;
    fallVelocity = mainRigidbody->velocity();
    updateAirVelocity();
    if (currentSurfaceBelowPlayer && !jump && !checkOnGroundStatePaused) currentVelocity = endingOnGround(currentVelocity);  // who shall fall through it falls
    if (onGroundChecked) takeOff();
    updateFrictionMaterial();
    if (updateHeadbobState && !wallRunningActive) {
        sendHeadBobState(headbobState::Air);
        noteMovementForDynamicIdle();
    }
}
void playerController::updateAirVelocity() {
    const bool flies = gravityPowerActive || usingJetpack || flyModeActive, movesOtherwise = flies || swimModeActive || characterRotatingToSurface;
    const bool isTaken = !canRagdollMove || isHeld(held::gravity);
    if (movesOtherwise || isTaken || isWeightless() || wallRunningActive) setLastTimeFalling();        // a fall begins when nothing carries him any more
    if (movesOtherwise) {
        if (characterRotatingToSurface) currentVelocity = {}, mainRigidbody->setVelocity({});
        return;
    }
    const float step = currentFixedUpdateDeltaTime;
    if (isWeightless()) updateWeightlessVelocity();
    else {
        if (movesByAnimation() && !wallRunningActive) {
            if (std::exchange(externalForceOnAirActive, false)) currentVelocity = lerp(currentVelocity, externalForceOnAirValue, step * externalForceOnAirControlValue);
            else currentVelocity = lerp(currentVelocity, currentMoveInput * (airSpeed * paceOf(*this)) + project(currentVelocity, playerTransformUp), step * airControl);
        }
        checkIfActivateWallRunningState();
    }
    if (std::exchange(slowingFallInput, false)) slowingFall = true;
    if (isCharacterPulledDown()) pullDown();
    if (std::exchange(doubleJump, false)) {
        currentVelocity += (currentMoveInput * (usingAnimator ? airSpeed : noAnimatorAirSpeed) + playerTransformUp * jumpPower) * paceOf(*this);
        if (!ladderFound) ++jumpsAmount;
        lastDoubleJumpTime = now();
        sendFootStepState(footStepState::Walking);         // anew: seen and heard like the first one
        sendFootStepState(footStepState::Jumping);
        if (movesByAnimation()) {
            animator->setFloat(parameters.jump, jumpPower);
            animator->crossFade("Airborne", 0.1f);
        }
    }
}
void playerController::pullDown() {
    mainRigidbody->addForce(playerTransformUp * (getGravityForce() * getGravityMultiplier() * paceOf(*this) * paceOf(*this)), forceMode::acceleration);
}
void playerController::takeOff() {
    if (gravityManager) gravityManager->onGroundOrOnAir(false);
    onGroundChecked = false;
    setLastTimeFalling();
    if (!jump && movesByAnimation()) animator->setFloat(parameters.jump, -jumpPower);        // who steps off an edge doesn't push himself off
    if (weaponsManager) weaponsManager->setWeaponsJumpStartPositionState(true);
    currentJumpLeg = 0;
    if (!isWeightless()) return;
    setCheckOnGrundStatePausedFFOrZGState(true);
    setFootStepManagerState(true);
}

// Landing

void playerController::land() {
    if (gravityManager) gravityManager->onGroundOrOnAir(true);
    if (running && !firstPersonActive) setRunnningState(true);
    onGroundChecked = true;
    if (updateHeadbobState) {
        sendHeadBobState(headbobState::Jump_End);
        sendFootStepState(footStepState::Air_Landing);
    }
    jumpsAmount = 0;
    if (weaponsManager) weaponsManager->setWeaponsJumpEndPositionState(true);
    if (!isDead && canRagdollMove && fallDamageEnabled && !gravityPowerActive) checkFallDamage();
    if (isWeightless()) setFootStepManagerState(false);
    lastTimeGround = now();
    landingVelocity = projectOnPlane(currentVelocity, playerTransformUp);
    if (wallRunningActive) setWallRunningActiveState(false);
    if (disableRootMotionTemporalyOnLandThirdPerson && !firstPersonActive) rootMotionPause = {true, false, 0};
    jumpButtonHoldActive = false;
}
void playerController::checkFallDamage() {
    const float speed = length(fallVelocity) / paceOf(*this), inAir = std::fabs(now() - lastTimeFalling);
    if (checkFallStatePaused || isHeld(held::falls) || speed <= (firstPersonActive ? minPlayerVelocityToApplyDamageFirstPerson : minPlayerVelocityToApplyDamageThirdPerson)) return;
    if (applyFallDamageEnabled && healthManager && inAir > maxTimeInAirBeforeGettingDamage) {
        float most = healthManager->healthAmount;  // a fall kills, but not more than that
        if (!ignoreShieldOnFallDamage && healthManager->useShield) most += healthManager->getCurrentShieldAmount();
        const float damage = clamp(inAir * speed * fallingDamageMultiplier, 0, most);
        hitInfo hit;
        hit.damageAmount = damage;
        hit.fromDirection = -normalized(fallVelocity);
        hit.damagePosition = playerTransform->position() + playerTransformUp;
        hit.attacker = &object();              // each fall counts: no projectile
        hit.ignoreShield = ignoreShieldOnFallDamage;
        hit.damageCanBeBlocked = false;
        hit.damageReactionID = -2;
        hit.damageTypeID = damageTypeIDOnFallDamage;
        if (damage > 0) healthManager->setDamage(hit);
    }
    if (callEventOnFallDamage && !(isDead && callEventOnlyIfPlayerAlive) && inAir > minTimeOnAirToUseEvent) eventOnFallDamage();
}

// Slowing a fall

void playerController::updateSlowFallWindow() {
    if (inputCanBeUsed && !playerOnGround && !gravityPowerActive && holdJumpSlowDownFallEnabled) waitTimeToSlowDown = lastJumpTime + 0.2f;
}
void playerController::inputStartSlowDownFall() {
    if (!heedsActions() || !holdJumpSlowDownFallEnabled || slowFallExternallyActive || now() <= waitTimeToSlowDown) return;
    const bool rises = playerOnGround || dot(mainRigidbody->velocity(), playerTransform->up()) > -0.1f;      // a leap goes a little higher, no more
    gravityMultiplier = std::max(slowDownGravityMultiplier, rises ? original.gravityMultiplier * 0.75f : 0);
    fallSlowedByKey = true;
    if (!slowingFall) slowingFallInput = true;
}
void playerController::inputStopSlowDownFall() {
    if (std::exchange(fallSlowedByKey, false)) resetGravityMultiplier();
}

// Jump pads, ejection and values from outside

void playerController::useJumpPlatform(vector3 direction, forceMode mode) {
    jumpInput = thrown = true;
    if (mode == forceMode::velocityChange) setPlayerVelocityToZero();
    pushOnce(*mainRigidbody, direction, forEveryMass(mode));
}
void playerController::useJumpPlatformWithKeyButton(bool state, float newJumpPower) { jumpPower = state ? newJumpPower : original.jumpPower; }
void playerController::ejectPlayerFromVehicle(float force) {
    jumpInput = thrown = true;
    mainRigidbody->addForce(currentNormal * force, forceMode::velocityChange);
}
void playerController::setGravityMultiplierValue(bool setOriginal, float newValue) {
    gravityMultiplier = currentGravityMultiplier = setOriginal ? original.gravityMultiplier : newValue;
}
void playerController::setGravityForceValue(bool setOriginal, float newValue) { gravityForce = setOriginal ? original.gravityForce : newValue; }
void playerController::setPlayerControllerMovementValues(float moveSpeedMultiplierValue, float animSpeedMultiplierValue, float jumpPowerValue, float airSpeedValue, float airControlValue) {
    moveSpeedMultiplier = moveSpeedMultiplierValue;
    animSpeedMultiplier = animSpeedMultiplierValue;
    jumpPower = jumpPowerValue;
    airSpeed = noAnimatorAirSpeed = airSpeedValue;
    airControl = airControlValue;
}
void playerController::resetPlayerControllerMovementValues() {
    setPlayerControllerMovementValues(original.moveSpeedMultiplier, original.animSpeedMultiplier, original.jumpPower, original.airSpeed, original.airControl);
    noAnimatorAirSpeed = original.noAnimatorAirSpeed;
}
