// Crouching, and sliding on from a run.
#include "abilities/powers/otherPowers.h"
#include "camera/playerCamera.h"
#include "character/locomotion/inside/playerController.h"
#include "damage/health.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/queries.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerController::crouch() {
    if (gravityPowerActive || !checkWeaponsState()) return;
    const bool slides = firstPersonActive && crouchSlidingEnabled && running;
    if (playerOnGround) {
        if (!crouching) inner->setPosture(slides ? posture::sliding : posture::crouching);
        else if (playerCanGetUpFromCrouch()) inner->setPosture(posture::standing);
    } else if (slides && crouchSlidingOnAirEnabled) {
        if (crouchSlidingActive) stopCrouchSliding();
        else inner->setPosture(inner->currentPosture == posture::crouching ? posture::sliding : posture::slidingInAir);
    } else if (inner->currentPosture == posture::uprightInAir) inner->setPosture(posture::standing);  // to aim there
}

void playerController::inputCrouch() {
    if (!inner->acceptsActionInput() || usingSubMenu || playerMenuActive) return;
    const bool handsBusy = !firstPersonActive && !crouching && isPlayerUsingWeapons() && weaponsManager->checkIfWeaponStateIsBusy();
    if (handsBusy) return;
    if (firstPersonActive || !weaponsManager || !weaponsManager->checkToKeepWeaponAfterAimingWeaponFromShooting) return crouch();
    weaponsManager->disableFreeFireModeAfterStopFiring();  // it is still up after a shot
    setCrouchState(true);
}

void playerController::setCrouchState(bool state) {
    if (crouching != state) crouch();
}

bool playerController::riseToAim() {
    const bool wasCrouching = crouching && playerOnGround;
    setCrouchState(false);
    roseToAim = roseToAim || (wasCrouching && !crouching);
    return !crouching;
}

void playerController::crouchAfterAim() {
    const bool isReloading = weaponsManager && weaponsManager->currentWeaponSystem
            && weaponsManager->currentWeaponSystem->isWeaponReloading();  // behind his cover
    const bool isFree = canMove && !isDead && (!actionActive || isReloading);
    if (std::exchange(roseToAim, false) && isFree && !running) setCrouchState(true);
}

void playerController::enableOrDisableSwimMode(bool state) {
    swimModeActive = state;
    if (state) inner->setPosture(posture::standing);
}

void playerController::checkIfActivateCrouchState() {
    if (crouching || playerCanGetUpFromCrouch()) return;
    setPlayerOnGroundState(true);  // in the air nobody crouches
    crouch();
}

/// The one way from posture to posture: flags, body, eyes, aim point and hands follow, and who hears of a slide finds them so.
void playerController::internals::setPosture(posture next) {
    const bool wasLow = isCapsuleLow(), wasCrouching = owner.crouching, wasSliding = owner.crouchSlidingActive;
    currentPosture = next;
    owner.crouching = next == posture::crouching || next == posture::sliding || next == posture::uprightInAir;
    owner.crouchSlidingActive = next == posture::sliding || next == posture::slidingInAir;
    if (isCapsuleLow() != wasLow) owner.setCrouchComponentsState(isCapsuleLow());
    if (owner.crouching != wasCrouching && !owner.firstPersonActive && owner.weaponsManager)
        owner.weaponsManager->enableOrDisableIKOnHands(!owner.crouching);
    if (owner.crouchSlidingActive == wasSliding) return;
    lastTimeCrouchSlidingActive.setToNow();
    owner.crouchSlidingActive ? owner.eventOnCrouchSlidingStart() : owner.eventOnCrouchSlidingEnd();
}

void playerController::stopCrouchSliding() {
    if (crouchSlidingActive) inner->setPosture(crouching || !playerCanGetUpFromCrouch() ? posture::crouching : posture::standing);
}

/// What began in the air ends on the ground.
void playerController::internals::finishAirPosture() {
    if (currentPosture == posture::slidingInAir) setPosture(posture::sliding);
    else if (currentPosture == posture::uprightInAir) setPosture(posture::standing);
}

bool playerController::playerCanGetUpFromCrouch() const {
    const float radius = inner->originalRadius * 0.5f;
    const vector3 up = playerTransform->up();
    rayHit hit;
    return !findSolid(playerTransform->position() + up * radius, radius, up, hit, originalHeight - radius, layer);
}

bool playerController::checkWeaponsState() const {
    if (firstPersonActive) return true;
    if (powersManager && powersManager->isAimingPower()) return false;
    return !weaponsManager
            || (!weaponsManager->isAimingWeapons() && (canCrouchWhenUsingWeaponsOnThirdPerson || !weaponsManager->isUsingWeapons()));
}

void playerController::setCrouchComponentsState(bool isLow) {
    if (playerCameraManager) playerCameraManager->crouch(isLow);
    if (healthManager) healthManager->changePlaceToShootPosition(isLow);
    scaleCapsule(isLow);
    if (running && !firstPersonActive) setRunnningState(true);
    lastTimeMoved = now();
}

void playerController::scaleCapsule(bool isLow) { setPlayerColliderCapsuleScale(isLow ? capsuleHeightOnCrouch : originalHeight); }

void playerController::setPlayerColliderCapsuleScale(float capsuleHeight) {
    if (!capsule) return;
    capsule->setHeight(capsuleHeight);
    capsule->setCenter(vector3::up * (capsuleHeight * 0.5f));
    currentHeight = capsuleHeight;
}

void playerController::setOriginalPlayerColliderCapsuleScaleIfCrouchNotActive() {
    if (!inner->isCapsuleLow()) scaleCapsule(false);
    else if (healthManager) healthManager->changePlaceToShootPosition(true);
}
