// What moves the weapon: one motion at a time, and the three ways to a pose.
#include "blocks/easedMove.h"
#include "core/BezierSpline.h"
#include "weapons/manager/IKWeaponSystem.h"

void IKWeaponSystem::startMotion(motionType next, routine newRoutine) {
    // A draw turned into a keep, or the reverse, just stops the routine. endMotion() would run
    // finishDrawOrKeep() for a movement that is not finished.
    if (next == motionType::drawOrKeep && motion == next) weaponMovement.stop();  // turned round on its way
    else endMotion();
    motion = next;
    motionEndsInHand = carrying;
    const bool movesHands = next == motionType::drawOrKeep || next == motionType::reload || next == motionType::regrip,
               changesGrip = next == motionType::changeHands || next == motionType::edit;
    // Aiming counts as moving from outside but not in first person, so there other steps that ask
    // this flag are not held up by it.
    moving = movesHands || changesGrip || (next == motionType::aim && !inFirstPerson);
    aimingWeaponInProcess = next == motionType::aim;
    jumpingOnProcess = next == motionType::jump;
    weaponOnRecoil = next == motionType::recoil || shootAnimatorActive;
    reloadingWeapon = next == motionType::reload;
    meleeAtacking = next == motionType::meleeAttack;
    weaponMovement = std::move(newRoutine);
    // An inactive object goes straight to the end of the motion, including the follow-up work in
    // endMotion(), instead of waiting for frames.
    if (!object().isActiveInScene()) snapToTarget();
}

void IKWeaponSystem::endMotion() {
    weaponMovement.stop();
    // The motion is cleared before the follow-up calls below, so if one of them comes back here it
    // finds none and does not finish the same motion twice.
    const motionType ended = std::exchange(motion, motionType::none);
    moving = aimingWeaponInProcess = jumpingOnProcess = weaponInJumpStart = weaponInJumpEnd = reloadingWeapon = meleeAtacking = false;
    weaponOnRecoil = shootAnimatorActive;  // its clip goes on
    if (ended == motionType::drawOrKeep) finishDrawOrKeep();
    if (ended == motionType::reload && reloadAnimatorActive) checkReloadAnimatorState(false);  // its clips end with it
    const bool isEditingOver = ended == motionType::edit && !editingAttachments;
    const bool needsGripUpdate =
            ended == motionType::aim || ended == motionType::changeHands || ended == motionType::regrip || isEditingOver;
    if (!inFirstPerson && needsGripUpdate) updateGrip();
}

void IKWeaponSystem::snapToTarget() {
    endMotion();
    disableOtherWeaponsStates();
    // On the hand the local pose counts from the hand, so the rig's poses would put the weapon in
    // the wrong place.
    if (!carryingWeapon || isAttachedToHand()) return;
    setTargetPose(aiming ? poses(inFirstPerson).aimPosition : carryPosition(inFirstPerson));
    weaponTransform->setLocalPose(weaponPositionTarget, weaponRotationTarget);
}

void IKWeaponSystem::stopWeaponMovement() {
    endMotion();
    if (resetingWeaponSwayValue) stopResetSwayValue();
}

// Copies the local pose, so later movement of the target is not followed. A null target stands for
// the weapon's present pose.
void IKWeaponSystem::setTargetPose(const ref<transform>& target) {
    weaponPositionTarget = (target ? target : weaponTransform)->localPosition();
    weaponRotationTarget = (target ? target : weaponTransform)->localRotation();
}

void IKWeaponSystem::placeAt(const ref<transform>& target) {
    if (target) weaponTransform->setLocalPose(target->localPosition(), target->localRotation());
}

routine IKWeaponSystem::moveWeaponToPositionRoutine(float rate) {
    transform& weapon = *weaponTransform;
    const vector3 startPosition = weapon.localPosition();
    const rotation startRotation = weapon.localRotation();
    // The rate is a share of the way per second: at 4 and frames of 0.05 s, t grows by 0.2 and
    // arrives in five steps. A rate of 0 starts at 1 and lands at once.
    for (float t = rate > 0 ? 0 : 1;;) {
        t = std::min(t + frameTime() * rate, 1.f);
        weapon.setLocalPose(lerp(startPosition, weaponPositionTarget, t), slerp(startRotation, weaponRotationTarget, t));
        if (t >= 1) break;
        co_await nextFrame();
    }
}

routine IKWeaponSystem::easeTo(ref<transform> target, float speed) {
    if (!target) co_return;
    transform& weapon = *weaponTransform;
    easedMove easing = easedMove::atSpeed(distance(weapon.position(), target->position()), speed);
    for (float lerpFactor = 0; lerpFactor < 1;) {
        lerpFactor = easing.nextLerpFactor();
        const transform& parent = *weapon.parent();  // the target may hang on another one
        // The target's world pose is converted to the weapon's parent again in each pass, so a
        // target that moves is still met at the end.
        weapon.setLocalPose(slerp(weapon.localPosition(), parent.pointToLocal(target->position()), lerpFactor),
                slerp(weapon.localRotation(), inverse(parent.rotation()) * target->rotation(), lerpFactor));
        if (lerpFactor < 1) co_await nextFrame();
    }
}

routine IKWeaponSystem::followSpline(ref<BezierSpline> spline, float duration, float rotationSpeed, bool backward) {
    transform& weapon = *weaponTransform;
    for (float progress = duration > 0 ? 0 : 1;;) {
        // A duration of 0 reaches the end in the first pass without being divided by. Backward, a
        // progress of 0.25 reads the spline at 0.75.
        progress = std::min(progress + (duration > 0 ? frameTime() / duration : 1), 1.f);
        const float splinePosition = backward ? 1 - progress : progress;
        weapon.setPosition(spline->GetPoint(splinePosition));
        // The rotation closes part of the gap per frame, so it trails the spline and need not have
        // arrived when the position has.
        weapon.setLocalRotation(slerp(weapon.localRotation(), rotation::fromEuler(spline->GetLookDirection(splinePosition)),
                frameTime() * rotationSpeed));
        if (progress >= 1) break;
        co_await nextFrame();
    }
}
