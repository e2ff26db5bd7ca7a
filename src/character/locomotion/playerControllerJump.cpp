// Jump, air, landing and falls.
#include "blocks/pushOnce.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/locomotion/inside/playerController.h"
#include "damage/health.h"
#include "weapons/manager/playerWeaponsManager.h"

// Asking for a jump

void playerController::inputJump() {
    const bool isHeeded = inner->heedsActions() && canJumpActive && !isHeld(held::jump);
    if (isHeeded) setJumpActive(false);
    const bool falls = !playerOnGround && !doubleJump && !gravityPowerActive && inner->isCharacterPulledDown();
    if (forgivesHands && (isHeeded ? falls : actionActive && !playerIsBusy())) inner->lastTimeJumpAskedInVain.set();
}
void playerController::inputReleaseJumpButton() { releaseJumpButton(); }
void playerController::releaseJumpButton() { if (addJumpForceWhileButtonPressed) inner->jumpButtonHoldActive = false; }

void playerController::setJumpActive(bool activateJumpOnAir) {
    if (wallRunningActive) {
        if (wallRunnigEnabled && wallRunningExternalControllerBehavior) wallRunningExternalControllerBehavior->setJumpActiveForExternalForce();
        return;
    }
    if (!enabledRegularJump) return;
    jumpInput = !ladderFound && !activateJumpOnAir;
    const bool isInAir = !playerOnGround && !gravityPowerActive && !inner->isWeightless() && !characterRotatingToSurface;  // turned over, he would jump back
    const bool mayJumpAgain = ladderFound || (enabledDoubleJump && jumpsAmount < maxNumberJumpsInAir);
    if ((isInAir && mayJumpAgain) || activateJumpOnAir) doubleJump = true;
    if (addJumpForceWhileButtonPressed && (playerOnGround || useJumpForceOnAirJumpEnabled)) {
        inner->lastTimeJumpButtonHoldActive.set();
        inner->jumpButtonHoldActive = true;
    }
}
void playerController::inside::updateHeldJump() {
    if (!jumpButtonHoldActive) return;
    if (lastTimeJumpButtonHoldActive.isOver(his.addJumpForceDuration)) jumpButtonHoldActive = false;
    else if (lastTimeJumpButtonHoldActive.isOver(his.minWaitToAddJumpForceAfterButtonPressed))
        his.mainRigidbody->addForce(his.currentNormal * his.jumpForceAmontWhileButtonPressed, forceMode::acceleration);
}

// On ground

void playerController::inside::updateOnGround() {
    if (!onGroundChecked && length(his.mainRigidbody->velocity()) > length(fallVelocity)) fallVelocity = his.mainRigidbody->velocity();
    if (!movesByAnimation()) his.mainRigidbody->setVelocity(endingOnGround(his.mainRigidbody->velocity()));
    const vector3 velocity = endingOnGround(his.currentVelocity);
    const bool stands = his.currentMoveInput == vector3::zero && !his.actionActiveWithMovement && !his.applyAnimatorVelocityWithoutMoving;
    his.currentVelocity = stands ? playerTransformUp * std::min(dot(velocity, playerTransformUp), 0.f) : velocity;
    if (!onGroundChecked) land();
    settlePosture();
    if (heedsActions() && lastTimeJumpAskedInVain.passed() < 0.25) lastTimeJumpAskedInVain.forget(), his.inputJump();    // in the last moment of an act or a fall
    startJumpIfReady();
    updateFrictionMaterial();
    if (!his.playerOnGround) return;           // a jump is to be heard, not the next step
    his.setCurrentFootStepsState();
    if (his.updateHeadbobState) his.setCurrentHeadBobState();
}
/// A fall ends on the ground, not in it.
vector3 playerController::inside::endingOnGround(vector3 velocity) const {
    const float tooFast = -dot(velocity, playerTransformUp) - std::max(his.distanceToGround, 0.f) / frameTime();
    return velocity + playerTransformUp * std::max(tooFast, 0.f);
}
void playerController::inside::startJumpIfReady() {
    const bool ready = !movesByAnimation() || his.animator->isInState("Grounded", his.baseLayerIndex) || now() > his.lastTimeGround + 0.5f;
    const bool pushed = std::exchange(thrown, false);
    if (!his.jumpInput || (!pushed && (!ready || now() <= his.lastTimeAir + his.readyToJumpTime))) return;
    his.jumpInput = false;
    const bool getsUp = his.firstPersonActive ? his.getUpIfJumpOnCrouchInFirstPerson : his.getUpIfJumpOnCrouchInThirdPerson;
    if (his.crouching && getsUp && !his.playerCanGetUpFromCrouch()) return;

    sendFootStepState(footStepState::Jumping);
    if (his.usingAnimator) his.animator->setFloat(parameters.jump, 0);
    his.setOnGroundState(false);
    his.currentVelocity = leap();
    his.jump = true;
    his.roseToAim = false;                              // he has left his cover
    his.lastJumpTime = now();
    if (his.updateHeadbobState) sendHeadBobState(headbobState::Jump_Start);
    if (his.weaponsManager) his.weaponsManager->setWeaponsJumpStartPositionState(true);
    if (his.crouching && getsUp) setPosture(his.firstPersonActive ? posture::standing : posture::gettingUp);
}
vector3 playerController::inside::leap() const {
    return (his.currentMoveInput * (movesByAnimation() ? his.airSpeed : his.noAnimatorAirSpeed) + playerTransformUp * his.jumpPower) * pace();
}

// In the air

void playerController::inside::updateInAir() {
    if (std::exchange(thrown, false)) his.jumpInput = false;   // there he only flies
    fallVelocity = his.mainRigidbody->velocity();
    updateAirVelocity();
    if (his.currentSurfaceBelowPlayer && !his.jump && !his.checkOnGroundStatePaused) his.currentVelocity = endingOnGround(his.currentVelocity);  // who shall fall through it falls
    if (onGroundChecked) takeOff();
    updateFrictionMaterial();
    if (his.updateHeadbobState && !his.wallRunningActive) {
        sendHeadBobState(headbobState::Air);
        noteMovementForDynamicIdle();
    }
}
void playerController::inside::updateAirVelocity() {
    const bool flies = his.gravityPowerActive || his.usingJetpack || his.flyModeActive, movesOtherwise = flies || his.swimModeActive || his.characterRotatingToSurface;
    const bool isTaken = !his.canRagdollMove || his.isHeld(held::gravity);
    if (movesOtherwise || isTaken || isWeightless() || his.wallRunningActive) his.setLastTimeFalling();     // a fall begins when nothing carries him any more
    if (movesOtherwise) {
        if (his.characterRotatingToSurface) his.currentVelocity = {}, his.mainRigidbody->setVelocity({});
        return;
    }
    if (onGroundChecked && his.jumpInput && isCharacterPulledDown()) return thrown = true, startJumpIfReady();      // in the step that leads over an edge
    const float step = currentFixedUpdateDeltaTime;
    const bool steers = movesByAnimation() && !his.wallRunningActive;
    if (steers && externalForceOnAirActive) his.currentVelocity = lerp(his.currentVelocity, externalForceOnAirValue, step * externalForceOnAirControlValue);
    else if (isWeightless()) updateWeightlessVelocity();
    else if (steers) his.currentVelocity = lerp(his.currentVelocity, his.currentMoveInput * (his.airSpeed * pace()) + project(his.currentVelocity, playerTransformUp), step * his.airControl);
    if (!isWeightless()) his.checkIfActivateWallRunningState();
    if (std::exchange(slowingFallInput, false)) his.slowingFall = true;
    if (isCharacterPulledDown())
        his.mainRigidbody->addForce(playerTransformUp * (his.getGravityForce() * his.getGravityMultiplier() * pace() * pace()), forceMode::acceleration);
    if (his.doubleJump && now() > his.lastJumpTime + his.readyToDoubleJumpTime) jumpAgain();       // asked for sooner, it waits so long
}
void playerController::inside::jumpAgain() {
    his.doubleJump = false;
    const float fall = -dot(his.currentVelocity, playerTransformUp);           // as after a leap it ends; a long one is only slowed
    if (fall > 0 && fall <= his.jumpPower * 1.25f * pace()) his.currentVelocity += playerTransformUp * fall;
    his.currentVelocity += leap();
    if (!his.ladderFound) ++his.jumpsAmount;
    his.lastDoubleJumpTime = now();
    sendFootStepState(footStepState::Walking);             // anew: seen and heard like the first one
    sendFootStepState(footStepState::Jumping);
    if (!movesByAnimation()) return;
    his.animator->setFloat(parameters.jump, his.jumpPower);
    his.animator->crossFade("Airborne", 0.1f);
}
void playerController::inside::takeOff() {
    if (his.gravityManager) his.gravityManager->onGroundOrOnAir(false);
    onGroundChecked = false;
    his.setLastTimeFalling();
    if (!his.jump && movesByAnimation()) his.animator->setFloat(parameters.jump, -his.jumpPower);   // who steps off an edge doesn't push himself off
    if (his.weaponsManager) his.weaponsManager->setWeaponsJumpStartPositionState(true);
    currentJumpLeg = 0;
    if (!isWeightless()) return;
    his.setCheckOnGrundStatePausedFFOrZGState(true);
    his.setFootStepManagerState(true);
}

// Landing

void playerController::inside::land() {
    if (his.gravityManager) his.gravityManager->onGroundOrOnAir(true);
    if (his.running && !his.firstPersonActive) his.setRunnningState(true);
    onGroundChecked = true;
    his.jumpInput = std::exchange(his.doubleJump, false) || thrown;      // one asked for in the air is forgotten, but not in its last moment
    if (his.updateHeadbobState) {
        sendHeadBobState(headbobState::Jump_End);
        sendFootStepState(footStepState::Air_Landing);
    }
    his.jumpsAmount = 0;
    if (his.weaponsManager) his.weaponsManager->setWeaponsJumpEndPositionState(true);
    if (!his.isDead && his.canRagdollMove && his.fallDamageEnabled && !his.gravityPowerActive) checkFallDamage();
    if (isWeightless()) his.setFootStepManagerState(false);
    his.lastTimeGround = now();
    landingVelocity = projectOnPlane(his.currentVelocity, playerTransformUp);
    if (his.wallRunningActive) his.setWallRunningActiveState(false);
    jumpButtonHoldActive = false;
}
void playerController::inside::checkFallDamage() {
    const float speed = length(fallVelocity) / pace(), inAir = std::fabs(now() - his.lastTimeFalling);
    if (his.checkFallStatePaused || his.isHeld(held::falls) || speed <= (his.firstPersonActive ? his.minPlayerVelocityToApplyDamageFirstPerson : his.minPlayerVelocityToApplyDamageThirdPerson)) return;
    if (his.applyFallDamageEnabled && his.healthManager && inAir > his.maxTimeInAirBeforeGettingDamage) {
        float most = his.healthManager->healthAmount;  // a fall kills, but not more than that
        if (!his.ignoreShieldOnFallDamage && his.healthManager->useShield) most += his.healthManager->getCurrentShieldAmount();
        const float damage = clamp(inAir * speed * his.fallingDamageMultiplier, 0, most);
        hitInfo hit;
        hit.damageAmount = damage;
        hit.fromDirection = -normalized(fallVelocity);
        hit.damagePosition = his.playerTransform->position() + playerTransformUp;
        hit.attacker = &his.object();          // each fall counts: no projectile
        hit.ignoreShield = his.ignoreShieldOnFallDamage;
        hit.damageCanBeBlocked = false;
        hit.damageReactionID = -2;
        hit.damageTypeID = his.damageTypeIDOnFallDamage;
        if (damage > 0) his.healthManager->setDamage(hit);
    }
    if (his.callEventOnFallDamage && !(his.isDead && his.callEventOnlyIfPlayerAlive) && inAir > his.minTimeOnAirToUseEvent) his.eventOnFallDamage();
}

// Slowing a fall

void playerController::inside::updateSlowFallWindow() {
    if (his.inputCanBeUsed && !his.playerOnGround && !his.gravityPowerActive && his.holdJumpSlowDownFallEnabled) waitTimeToSlowDown = his.lastJumpTime + 0.2f;
}
void playerController::inputStartSlowDownFall() {
    if (!inner->heedsActions() || !holdJumpSlowDownFallEnabled || slowFallExternallyActive || now() <= inner->waitTimeToSlowDown) return;
    const bool rises = playerOnGround || dot(mainRigidbody->velocity(), playerTransform->up()) > -0.1f;      // a leap goes a little higher, no more
    gravityMultiplier = std::max(slowDownGravityMultiplier, rises ? original.gravityMultiplier * 0.75f : 0);
    inner->fallSlowedByKey = true;
    if (!slowingFall) inner->slowingFallInput = true;
}
void playerController::inputStopSlowDownFall() {
    if (std::exchange(inner->fallSlowedByKey, false)) resetGravityMultiplier();
}

// Jump pads, ejection and values from outside

void playerController::useJumpPlatform(vector3 direction, forceMode mode) {
    jumpInput = inner->thrown = true;
    if (mode == forceMode::velocityChange) setPlayerVelocityToZero();
    pushOnce(*mainRigidbody, direction, forEveryMass(mode));
}
void playerController::useJumpPlatformWithKeyButton(bool state, float newJumpPower) { state ? holdAt(held::jumpPower, this, newJumpPower) : letGo(held::jumpPower, this); }
void playerController::ejectPlayerFromVehicle(float force) {
    jumpInput = inner->thrown = true;
    mainRigidbody->addForce(currentNormal * force, forceMode::velocityChange);
}
void playerController::setGravityMultiplierValue(bool setOriginal, float newValue) {
    gravityMultiplier = currentGravityMultiplier = setOriginal ? original.gravityMultiplier : newValue;
}
void playerController::setGravityForceValue(bool setOriginal, float newValue) { gravityForce = setOriginal ? original.gravityForce : newValue; }
void playerController::setPlayerControllerMovementValues(float moveSpeedMultiplierValue, float animSpeedMultiplierValue, float jumpPowerValue, float airSpeedValue, float airControlValue) {
    moveSpeedMultiplier = moveSpeedMultiplierValue;
    animSpeedMultiplier = animSpeedMultiplierValue;
    inner->askedFor.jumpPower = jumpPowerValue, inner->apply(held::jumpPower);
    airSpeed = noAnimatorAirSpeed = airSpeedValue;
    airControl = airControlValue;
}
void playerController::resetPlayerControllerMovementValues() {
    setPlayerControllerMovementValues(original.moveSpeedMultiplier, original.animSpeedMultiplier, original.jumpPower, original.airSpeed, original.airControl);
    noAnimatorAirSpeed = original.noAnimatorAirSpeed;
}
