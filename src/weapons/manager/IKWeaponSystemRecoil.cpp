/*
 * Throws the weapon back on a shot and returns it, either with a clip of the first-person animator
 * or by moving the rig. startRecoil() chooses between them; without a clip, the backward routine
 * picks a kicked-back pose, adds random spread and hands over to the forward one, which ends the
 * motion. Both take their poses from recoilTarget(), so view, aim, sight and crouch are judged in
 * one place. shootAnimatorActive outlives a motion and keeps weaponOnRecoil set until the clip is
 * reported complete.
 */
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/weaponAnimatorSystem.h"

void IKWeaponSystem::startRecoil(bool isThirdPersonView) {
    if (!viewInfo(!isThirdPersonView)->weaponHasRecoil || !weaponTransform) return;
    disableOtherWeaponsStates();
    if (!isThirdPersonView && useWeaponAnimatorFirstPerson) {
        // A weapon may have a clip for aimed fire and none for fire from the hip, or the reverse;
        // without one for the present case the rig does the recoil.
        const bool hasRecoilClip =
                aiming ? mainWeaponAnimatorSystem->useAnimationForRecoilWithAim : mainWeaponAnimatorSystem->useAnimationForRecoilWithoutAim;
        if (hasRecoilClip) checkShootAnimatorState(true);
    }
    if (shootAnimatorActive) {
        // The clip moves the weapon by itself, so no recoil motion starts; unaimed, the rig is
        // just brought back to its carry position.
        if (!aiming) returnToCarryPosition();
        return;
    }
    stopWeaponMovement();
    startMotion(motionType::recoil, recoilMovementBack(isThirdPersonView));
}

void IKWeaponSystem::startRecoilFromExternalFunction() { startRecoil(!inFirstPerson); }

void IKWeaponSystem::endRecoil(bool isThirdPersonView) {
    stopWeaponMovement();
    // Runs the return alone, whatever part of the recoil was under way.
    startMotion(motionType::recoil, recoilMovementForward(isThirdPersonView));
}

/// Where a shot throws it, and where it comes back to. In third person it is aimed whenever it fires.
ref<transform> IKWeaponSystem::recoilTarget(bool isThirdPersonView, bool isKickedBack) const {
    if (isThirdPersonView) return isKickedBack ? poses(false).aimRecoilPosition : poses(false).aimPosition;
    const IKWeaponInfo& info = *firstPersonWeaponInfo;
    // A sight has its own pair of poses, so it is asked before the plain aimed pair; otherwise the
    // weapon would come back to the wrong line of sight.
    if (aiming && info.useSightPosition && weaponSystemManager->isUsingSight())
        return isKickedBack ? info.sightRecoilPosition : info.sightPosition;
    if (aiming) return isKickedBack ? info.aimRecoilPosition : info.aimPosition;
    const weaponPoses& viewPoses = poses(true);
    if (!isKickedBack) return carryPosition(true);
    return crouchingActive && viewPoses.crouchRecoilPosition ? viewPoses.crouchRecoilPosition : viewPoses.walkRecoilPosition;
}

routine IKWeaponSystem::recoilMovementBack(bool isThirdPersonView) {
    const IKWeaponInfo& info = *viewInfo(!isThirdPersonView);
    setTargetPose(recoilTarget(isThirdPersonView, true));
    if (info.useExtraRandomRecoil) {
        const bool aimsInFirstPerson = aiming && !isThirdPersonView;
        const vector3 positionAmount = info.extraRandomRecoilPosition, rotationAmount = info.extraRandomRecoilRotation;
        // It spreads to both sides but kicks just up and back: amounts of 0.02, 0.03 and 0.05 give
        // x from -0.02 to 0.02, y from 0 to 0.03 and z from -0.05 to 0.
        if (info.useExtraRandomRecoilPosition)
            weaponPositionTarget += vector3{randomFloat(-positionAmount.x, positionAmount.x), randomFloat(0, positionAmount.y),
                                            randomFloat(-positionAmount.z, 0)}
                    * (aimsInFirstPerson ? currentSwayInfo->swayPositionPercentageAiming : 1);
        if (info.useExtraRandomRecoilRotation)
            weaponRotationTarget = rotation::fromEuler(toEuler(weaponRotationTarget)
                    + vector3{randomFloat(-rotationAmount.x, 0), randomFloat(-rotationAmount.y, rotationAmount.y),
                              randomFloat(-rotationAmount.z, rotationAmount.z)}
                            * (aimsInFirstPerson ? currentSwayInfo->swayRotationPercentageAiming : 1));
    }
    // The setting is doubled: a recoilSpeed of 5 becomes a rate of 10 and takes 0.1 s.
    co_await moveWeaponToPositionRoutine(info.recoilSpeed * 2);
    co_await nextFrame();  // it is seen there at any frame rate
    co_await recoilMovementForward(isThirdPersonView);
}

routine IKWeaponSystem::recoilMovementForward(bool isThirdPersonView) {
    setTargetPose(recoilTarget(isThirdPersonView, false));
    co_await moveWeaponToPositionRoutine(viewInfo(!isThirdPersonView)->endRecoilSpeed * 2);
    endMotion();
}

void IKWeaponSystem::checkShootAnimatorState(bool state) {
    if (!useWeaponAnimatorFirstPerson) return;
    mainWeaponAnimatorSystem->setShootState(state);  // may clear both
    // Set after the call, so the state asked for here stands even if the animator cleared the
    // flags meanwhile.
    weaponOnRecoil = shootAnimatorActive = state;
}

void IKWeaponSystem::shootAnimatorStateComplete() {
    if (useWeaponAnimatorFirstPerson) weaponOnRecoil = shootAnimatorActive = false;
}

// The view of who fires

void IKWeaponSystem::setShotCameraNoise() {
    if (!useShotCameraNoise) return;
    const float vertical = randomFloat(verticalShotCameraNoiseAmount.x, verticalShotCameraNoiseAmount.y);
    // In both ranges x is the least and y the most; the horizontal value goes first.
    weaponsManager->setShotCameraNoise({randomFloat(horizontalShotCameraNoiseAmount.x, horizontalShotCameraNoiseAmount.y), vertical});
}

void IKWeaponSystem::checkWeaponCameraShake() { weaponSystemManager->checkWeaponCameraShake(); }

void IKWeaponSystem::setCameraPositionMouseWheelEnabledState(bool state) { weaponsManager->setCameraPositionMouseWheelEnabledState(state); }
