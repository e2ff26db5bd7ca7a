// Before the camera, where no hands are seen but its own; and out and away at once, in both views.
#include "character/ik/IKSystem.h"
#include "core/BezierSpline.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/weaponAnimatorSystem.h"

void IKWeaponSystem::resetWeaponPositionInFirstPerson() { standAt(poses(true).keepPosition); }

void IKWeaponSystem::drawOrKeepWeaponFirstPerson(bool state) {
    if (state && !carryingWeapon && !moving) resetWeaponPositionInFirstPerson();
    const bool begins = prepareDraw(state);
    if (state) crouchingActive = firstPersonWeaponInfo->useCrouchPosition && weaponsManager->isPlayerCrouching();
    if (begins) startMotion(motions::draw, drawOrKeepWeaponFirstPersonRoutine());
    setLastTimeMoved();
    leaveStance();
}
routine IKWeaponSystem::drawOrKeepWeaponFirstPersonRoutine() {
    const bool draws = carrying;
    const ref<transform> end = draws ? carryPlace(true) : poses(true).keepPosition;
    if (draws) {
        enableOrDisableWeaponMesh(true);
        enableOrDisableFirstPersonArms(true);
        weaponSystemManager->changeHUDPosition(false);
    }
    if (useWeaponAnimatorFirstPerson && mainWeaponAnimatorSystem) {
        const ref<weaponAnimatorSystem> clips = mainWeaponAnimatorSystem;
        draws ? clips->setDrawState(true) : clips->setHolsterState(true);
        if (draws) standAt(end);
        const float length = draws ? clips->drawDuration : clips->holsterDuration;
        co_await seconds(length);
    } else {
        const float speed = firstPersonWeaponInfo->drawWeaponMovementSpeed / (draws ? 1 : 2);
        co_await glideTo(end, speed);
    }
    endMotion();
}
void IKWeaponSystem::settleBeforeCamera() {
    carryingWeapon = takesOut;
    if (takesOut) return standAt(carryPlace(true));
    if (useWeaponAnimatorFirstPerson && mainWeaponAnimatorSystem) mainWeaponAnimatorSystem->setWeaponInFirstPersonStateActiveState(false);
    hangOn(weaponSystemManager->getWeaponParent());
    resetWeaponPositionInFirstPerson();
    resetWeaponMeshTransform();
    enableOrDisableWeaponMesh(false);
    enableOrDisableFirstPersonArms(false);
    if (!weaponsManager->isUsingWeapons()) weaponsManager->enableOrDisableWeaponsCamera(false);
    setWeaponParent(false);
}

void IKWeaponSystem::aimOrDrawWeaponFirstPerson(bool state) {
    if (!currentWeapon) return;
    const IKWeaponInfo& info = *firstPersonWeaponInfo;
    stopWeaponMovement();
    aiming = state;
    if (!state) headFor(crouchingActive && info.crouchPosition ? info.crouchPosition : info.walkPosition);
    else headFor(info.useSightPosition && weaponSystemManager->isUsingSight() ? info.sightPosition : info.aimPosition);
    startMotion(motions::aim, aimOrDrawWeaponFirstPersonRoutine());
    setLastTimeMoved();
    disableOtherWeaponsStates();
    setPlayerControllerMovementValues();
    if (state) resetSwayValue();
}
routine IKWeaponSystem::aimOrDrawWeaponFirstPersonRoutine() {
    const bool hasClips = useWeaponAnimatorFirstPerson && mainWeaponAnimatorSystem;
    if (hasClips) mainWeaponAnimatorSystem->setAimState(aiming);
    if (hasClips && !mainWeaponAnimatorSystem->useAimExtraMovement) headFor(carryPlace(true));      // the clips do the rest
    co_await moveWeaponToPositionRoutine(firstPersonWeaponInfo->aimMovementSpeed);
    endMotion();
}

// At once

void IKWeaponSystem::quickDrawWeaponThirdPerson() {
    const bool areHandsNeeded = actNeedsHands;
    stopWeaponMovement();
    prepareDraw(true);
    actNeedsHands = areHandsNeeded;                     // the view has changed in the middle of an act
    leaveHolster();
    standAt(poses(false).walkPosition);
    carryingWeapon = true;
    leaveStance();
    checkDeactivateIKIfNotAiming();
    resetElbowIKPositions();
}
void IKWeaponSystem::quickKeepWeaponThirdPerson() {
    endReload();
    stopWeaponMovement();
    aiming = carrying = false;
    park();
    for (const auto& hand : hands())
        if (hand->waypointFollower && hand->handTransform) hand->waypointFollower->setPosition(hand->handTransform->position());
    leaveStance();
}
void IKWeaponSystem::quickKeepWeaponThirdPersonAction() {
    quickKeepWeaponThirdPerson();
    for (const auto& hand : hands()) hand->HandIKWeight = 0;
}
void IKWeaponSystem::quickKeepWeaponFirstPerson() {
    endReload();
    stopWeaponMovement();
    aiming = carrying = takesOut = false;
    settleBeforeCamera();
    leaveStance();
}
/// Who puts it away has loaded it.
void IKWeaponSystem::endReload() {
    if (!reloadingWeapon) return;
    endMotion();
    weaponSystemManager->stopReloadAction();
}

// Reloading

bool IKWeaponSystem::isReloadingWeapon() { return reloadingWeapon || weaponSystemManager->isReloadingWithAnimationActive(); }
void IKWeaponSystem::reloadWeaponFirstPerson() {
    if (!firstPersonWeaponInfo->useReloadMovement) return;
    if (aiming) {
        weaponsManager->aimCurrentWeapon(false);
        weaponsManager->disableAimModeInputPressedState();
    }
    startMotion(motions::reload, reloadRoutine());
    leaveStance();
}
routine IKWeaponSystem::reloadRoutine() {
    const weaponPoses& places = poses(true);
    checkReloadAnimatorState(true);
    const bool hasPlace = reloadAnimatorActive && mainWeaponAnimatorSystem->useReloadPosition;
    const ref<transform> begin = hasPlace ? mainWeaponAnimatorSystem->reloadPosition : places.walkPosition;
    co_await glideTo(begin, 1);
    if (reloadAnimatorActive) co_return;                // its clips say when it is over
    const ref<BezierSpline> curve = places.reloadSpline;
    if (curve) co_await followSpline(curve, places.reloadDuration, places.reloadLookDirectionSpeed, false);
    const ref<transform> end = carryPlace(true);
    co_await glideTo(end, firstPersonWeaponInfo->drawWeaponMovementSpeed);
    endMotion();
}
void IKWeaponSystem::reloadAnimatorStateComplete() {
    if (!useWeaponAnimatorFirstPerson) return;
    reloadAnimatorActive = false;
    if (motion == motions::reload) endMotion();
    if (mainWeaponAnimatorSystem->useReloadPosition) aimOrDrawWeaponFirstPerson(false);
}
void IKWeaponSystem::setNewReloadTimeFirstPerson(float newValue) { weaponSystemManager->setNewReloadTimeFirstPerson(newValue); }
void IKWeaponSystem::reloadSingleProjectile() { weaponSystemManager->reloadSingleProjectile(); }
void IKWeaponSystem::pauseOrResumePlaySoundOnWeapon(bool state) { weaponSystemManager->pauseOrResumePlaySoundOnWeapon(state); }

// Its own clips

void IKWeaponSystem::checkIdleAnimatorState(bool state) { if (useWeaponAnimatorFirstPerson) mainWeaponAnimatorSystem->setIdleState(state); }
void IKWeaponSystem::checkWalkAnimatorState(bool state) { if (useWeaponAnimatorFirstPerson) mainWeaponAnimatorSystem->setWalkState(state); }
void IKWeaponSystem::checkRunAnimatorState(bool state) { if (useWeaponAnimatorFirstPerson) mainWeaponAnimatorSystem->setRunState(state); }
void IKWeaponSystem::checkReloadAnimatorState(bool state) {
    if (!useWeaponAnimatorFirstPerson) return;
    reloadAnimatorActive = state;
    mainWeaponAnimatorSystem->setReloadState(state);
}
