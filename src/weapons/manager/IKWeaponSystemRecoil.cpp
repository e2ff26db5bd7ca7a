#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/weaponAnimatorSystem.h"

void IKWeaponSystem::startRecoil(bool isThirdPersonView) {
    if (!view(!isThirdPersonView)->weaponHasRecoil || !weaponTransform) return;
    disableOtherWeaponsStates();
    if (!isThirdPersonView && useWeaponAnimatorFirstPerson) {
        const bool hasClip = aiming ? mainWeaponAnimatorSystem->useAnimationForRecoilWithAim : mainWeaponAnimatorSystem->useAnimationForRecoilWithoutAim;
        if (hasClip) checkShootAnimatorState(true);
    }
    if (shootAnimatorActive) {
        if (!aiming) leaveToClips();
        return;
    }
    stopWeaponMovement();
    startMotion(motions::kick, recoilMovementBack(isThirdPersonView));
}
void IKWeaponSystem::startRecoilFromExternalFunction() { startRecoil(!inFirstPerson); }
void IKWeaponSystem::endRecoil(bool isThirdPersonView) {
    stopWeaponMovement();
    startMotion(motions::kick, recoilMovementForward(isThirdPersonView));
}

/// Where a shot throws it, and where it comes back to. In third person it is aimed whenever it fires.
ref<transform> IKWeaponSystem::recoilPlace(bool isThirdPersonView, bool back) const {
    if (isThirdPersonView) return back ? poses(false).aimRecoilPosition : poses(false).aimPosition;
    const IKWeaponInfo& info = *firstPersonWeaponInfo;
    if (aiming && info.useSightPosition && weaponSystemManager->isUsingSight()) return back ? info.sightRecoilPosition : info.sightPosition;
    if (aiming) return back ? info.aimRecoilPosition : info.aimPosition;
    const weaponPoses& places = poses(true);
    if (!back) return carryPlace(true);
    return crouchingActive && places.crouchRecoilPosition ? places.crouchRecoilPosition : places.walkRecoilPosition;
}
routine IKWeaponSystem::recoilMovementBack(bool isThirdPersonView) {
    const IKWeaponInfo& info = *view(!isThirdPersonView);
    headFor(recoilPlace(isThirdPersonView, true));
    if (info.useExtraRandomRecoil) {
        const bool isSteady = aiming && !isThirdPersonView;
        const vector3 way = info.extraRandomRecoilPosition, turn = info.extraRandomRecoilRotation;
        if (info.useExtraRandomRecoilPosition)
            weaponPositionTarget += vector3{randomFloat(-way.x, way.x), randomFloat(0, way.y), randomFloat(-way.z, 0)} * (isSteady ? currentSwayInfo->swayPositionPercentageAiming : 1);
        if (info.useExtraRandomRecoilRotation)
            weaponRotationTarget = rotation::fromEuler(toEuler(weaponRotationTarget)
                + vector3{randomFloat(-turn.x, 0), randomFloat(-turn.y, turn.y), randomFloat(-turn.z, turn.z)} * (isSteady ? currentSwayInfo->swayRotationPercentageAiming : 1));
    }
    co_await moveWeaponToPositionRoutine(info.recoilSpeed * 2);
    co_await nextFrame();                               // it is seen there at any frame rate
    co_await recoilMovementForward(isThirdPersonView);
}
routine IKWeaponSystem::recoilMovementForward(bool isThirdPersonView) {
    headFor(recoilPlace(isThirdPersonView, false));
    co_await moveWeaponToPositionRoutine(view(!isThirdPersonView)->endRecoilSpeed * 2);
    endMotion();
}

void IKWeaponSystem::checkShootAnimatorState(bool state) {
    if (!useWeaponAnimatorFirstPerson) return;
    mainWeaponAnimatorSystem->setShootState(state);     // ends the last shot's
    weaponOnRecoil = shootAnimatorActive = state;
}
void IKWeaponSystem::shootAnimatorStateComplete() {
    if (useWeaponAnimatorFirstPerson) weaponOnRecoil = shootAnimatorActive = false;
}

// The view of who fires

void IKWeaponSystem::setShotCameraNoise() {
    if (!useShotCameraNoise) return;
    const float vertical = randomFloat(verticalShotCameraNoiseAmount.x, verticalShotCameraNoiseAmount.y);
    weaponsManager->setShotCameraNoise({randomFloat(horizontalShotCameraNoiseAmount.x, horizontalShotCameraNoiseAmount.y), vertical});
}
void IKWeaponSystem::checkWeaponCameraShake() { weaponSystemManager->checkWeaponCameraShake(); }
void IKWeaponSystem::setCameraPositionMouseWheelEnabledState(bool state) { weaponsManager->setCameraPositionMouseWheelEnabledState(state); }
