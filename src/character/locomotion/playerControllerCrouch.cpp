// Crouching, and sliding on from a run.
#include "abilities/powers/otherPowers.h"
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "platform/physics/capsuleCollider.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerController::crouch() {
    if (gravityPowerActive || !checkWeaponsState()) return;
    const bool slides = firstPersonActive && crouchSlidingEnabled && running;
    if (playerOnGround) {
        crouching = !crouching || !playerCanGetUpFromCrouch();
        if (!firstPersonActive && weaponsManager) weaponsManager->enableOrDisableIKOnHands(!crouching);
        setCrouchComponentsState(crouching);
        if (slides) crouching ? startCrouchSliding() : stopCrouchSliding();
    } else if (slides && crouchSlidingOnAirEnabled) {
        if (crouchingOnAir) return stopCrouchSliding();
        crouchingOnAir = true;
        setCrouchComponentsState(true);
        crouchSlidingOnAirActive = true;
        startCrouchSliding();
    }
}
void playerController::inputCrouch() {
    if (!playerActionsInputEnabled || !inputCanBeUsed || !isEnabled() || usingSubMenu || playerMenuActive) return;
    const bool handsBusy = !firstPersonActive && !crouching && isPlayerUsingWeapons() && weaponsManager->checkIfWeaponStateIsBusy();
    if (!handsBusy) crouch();
}
void playerController::setCrouchState(bool state) { if (crouching != state) crouch(); }
void playerController::checkIfActivateCrouchState() { if (!playerCanGetUpFromCrouch()) crouch(); }

void playerController::startCrouchSliding() {
    crouchSlidingActive = true;
    lastTimeCrouchSlidingActive = now();
    eventOnCrouchSlidingStart();
}
void playerController::stopCrouchSliding() {
    if (!crouchSlidingActive && !crouchingOnAir) return;
    eventOnCrouchSlidingEnd();
    crouchSlidingActive = false;
    if (crouchingOnAir && !crouching && playerCanGetUpFromCrouch()) setCrouchComponentsState(false);
    crouchSlidingOnAirActive = crouchingOnAir = false;
}

bool playerController::playerCanGetUpFromCrouch() const {
    const float radius = originalRadius * 0.5f;
    const vector3 up = playerTransform->up();
    rayHit hit;
    return !findSolid(playerTransform->position() + up * radius, radius, up, hit, originalHeight - radius, layer);
}
bool playerController::checkWeaponsState() const {
    if (firstPersonActive) return true;
    if (powersManager && powersManager->isAimingPower()) return false;
    return !weaponsManager || (!weaponsManager->isAimingWeapons() && (canCrouchWhenUsingWeaponsOnThirdPerson || !weaponsManager->isUsingWeapons()));
}

void playerController::setCrouchComponentsState(bool state) {
    if (playerCameraManager) playerCameraManager->crouch(state);
    if (healthManager) healthManager->changePlaceToShootPosition(state);
    scaleCapsule(state);
    lastTimeMoved = now();
}
void playerController::scaleCapsule(bool state) { setPlayerColliderCapsuleScale(state ? capsuleHeightOnCrouch : originalHeight); }
void playerController::setPlayerColliderCapsuleScale(float capsuleHeight) {
    if (!capsule) return;
    capsule->setHeight(capsuleHeight);
    capsule->setCenter(vector3::up * (capsuleHeight * 0.5f));
    currentHeight = capsuleHeight;
}
void playerController::setOriginalPlayerColliderCapsuleScaleIfCrouchNotActive() {
    if (!crouching) scaleCapsule(false);
    else if (healthManager) healthManager->changePlaceToShootPosition(true);
}
