// One weapon, held in the hand that draws it or in both.
#include "weapons/manager/IKWeaponSystem.h"

void IKWeaponSystem::setCurrentWeaponAsOneHandWield() {
    IKWeaponInfo& info = *thirdPersonWeaponInfo;
    usingWeaponAsOneHandWield = info.usingWeaponAsOneHandWield = true;
    for (const auto& hand : info.handsInfo) {
        if (hand->usedToDrawWeapon) hand->transformFollowByHand = hand->position;
        else hand->ignoreIKWeight = hand->handInPositionToAim = true;
    }
    const bool isRight = drawsWithRightHand();
    setUsingRightHandDualWeaponState(isRight);
    if (checkIfDeactivateIKIfNotAimingActive()) return;
    info.usedOnRightHand = isRight;
    info.dualWeaponActive = true;
    if (!carryingWeapon) return;
    if (isAttachedToHand()) switchToHandIK();
    startMotion(motionType::changeHands, setCurrentWeaponAsOneHandWieldRoutine());
}

routine IKWeaponSystem::setCurrentWeaponAsOneHandWieldRoutine() {
    const bool isRight = drawsWithRightHand();
    setHandsIKTargetValue(!isRight, isRight);
    setElbowsIKTargetValue(!isRight, isRight);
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
    if (isAttachedToHand()) switchToHandIK();
    startMotion(motionType::changeHands, setCurrentWeaponAsTwoHandsWieldRoutine());
}

routine IKWeaponSystem::setCurrentWeaponAsTwoHandsWieldRoutine() {
    setTargetPose(thirdPersonWeaponInfo->walkPosition);
    co_await moveWeaponToPositionRoutine(thirdPersonWeaponInfo->changeOneOrTwoHandWieldSpeed);
    endMotion();
}
