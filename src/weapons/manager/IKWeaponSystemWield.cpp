// One weapon, held in the hand that draws it or in both.
#include "weapons/manager/IKWeaponSystem.h"

void IKWeaponSystem::setCurrentWeaponAsOneHandWield() {
    IKWeaponInfo& info = *thirdPersonWeaponInfo;
    usingWeaponAsOneHandWield = info.usingWeaponAsOneHandWield = true;
    for (const auto& hand : info.handsInfo) {
        if (hand->usedToDrawWeapon) hand->transformFollowByHand = hand->position;
        else hand->ignoreIKWeight = hand->handInPositionToAim = true;
    }
    const bool right = drawsWithRightHand();
    setUsingRightHandDualWeaponState(right);
    if (checkIfDeactivateIKIfNotAimingActive()) return;
    info.usedOnRightHand = right;
    info.dualWeaponActive = true;
    if (!carryingWeapon) return;
    if (isAttachedToHand()) detachFromHand();
    startMotion(motions::wield, setCurrentWeaponAsOneHandWieldRoutine());
}

routine IKWeaponSystem::setCurrentWeaponAsOneHandWieldRoutine() {
    const bool right = drawsWithRightHand();
    setHandsIKTargetValue(!right, right);
    setElbowsIKTargetValue(!right, right);
    co_await seconds(0.2f);
    moving = false;  // it may fire on the way
    setTargetPose(poses(false).walkPosition);
    co_await moveWeaponToPositionRoutine(thirdPersonWeaponInfo->changeOneOrTwoHandWieldSpeed);
    endMotion();
}

void IKWeaponSystem::setCurrentWeaponAsTwoHandsWield() {
    IKWeaponInfo& info = *thirdPersonWeaponInfo;
    for (const auto& hand : info.handsInfo) {
        if (hand->usedToDrawWeapon) continue;
        hand->ignoreIKWeight = false;
        hand->transformFollowByHand = hand->position;
    }
    setUsingRightHandDualWeaponState(false);
    usingWeaponAsOneHandWield = info.usingWeaponAsOneHandWield = info.usedOnRightHand = info.dualWeaponActive = false;
    if (!carryingWeapon || checkIfDeactivateIKIfNotAimingActive()) return;
    if (isAttachedToHand()) detachFromHand();
    startMotion(motions::wield, setCurrentWeaponAsTwoHandsWieldRoutine());
}

routine IKWeaponSystem::setCurrentWeaponAsTwoHandsWieldRoutine() {
    setTargetPose(thirdPersonWeaponInfo->walkPosition);
    co_await moveWeaponToPositionRoutine(thirdPersonWeaponInfo->changeOneOrTwoHandWieldSpeed);
    endMotion();
}
