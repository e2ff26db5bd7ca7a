// What moves the weapon: one motion at a time, and the three ways to a pose.
#include "blocks/easedMove.h"
#include "core/BezierSpline.h"
#include "weapons/manager/IKWeaponSystem.h"

void IKWeaponSystem::startMotion(motions next, routine newRoutine) {
    if (next == motions::draw && motion == next) weaponMovement.stop();  // turned round on its way
    else endMotion();
    motion = next;
    endsInHand = carrying;
    const bool movesHands = next == motions::draw || next == motions::reload || next == motions::regrip,
               changesGrip = next == motions::wield || next == motions::edit;
    moving = movesHands || changesGrip || (next == motions::aim && !inFirstPerson);
    aimingWeaponInProcess = next == motions::aim;
    jumpingOnProcess = next == motions::jump;
    weaponOnRecoil = next == motions::recoil || shootAnimatorActive;
    reloadingWeapon = next == motions::reload;
    meleeAtacking = next == motions::meleeAttack;
    weaponMovement = std::move(newRoutine);
    if (!object().isActiveInScene()) snapToTarget();
}

void IKWeaponSystem::endMotion() {
    weaponMovement.stop();
    const motions ended = std::exchange(motion, motions::none);
    moving = aimingWeaponInProcess = jumpingOnProcess = weaponInJumpStart = weaponInJumpEnd = reloadingWeapon = meleeAtacking = false;
    weaponOnRecoil = shootAnimatorActive;  // its clip goes on
    if (ended == motions::draw) finishDrawOrKeep();
    if (ended == motions::reload && reloadAnimatorActive) checkReloadAnimatorState(false);  // its clips end with it
    const bool isEditorClosed = ended == motions::edit && !editingAttachments;
    const bool isBackInHands = ended == motions::aim || ended == motions::wield || ended == motions::regrip || isEditorClosed;
    if (!inFirstPerson && isBackInHands) updateHandTargets();
}

void IKWeaponSystem::snapToTarget() {
    endMotion();
    disableOtherWeaponsStates();
    if (!carryingWeapon || isAttachedToHand()) return;
    setTargetPose(aiming ? poses(inFirstPerson).aimPosition : carryPosition(inFirstPerson));
    weaponTransform->setLocalPose(weaponPositionTarget, weaponRotationTarget);
}

void IKWeaponSystem::stopWeaponMovement() {
    endMotion();
    if (resetingWeaponSwayValue) stopResetSwayValue();
}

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
    for (float fraction = 0; fraction < 1;) {
        fraction = easing.nextLerpFactor();
        const transform& parent = *weapon.parent();  // the target may hang on another one
        weapon.setLocalPose(slerp(weapon.localPosition(), parent.pointToLocal(target->position()), fraction),
                slerp(weapon.localRotation(), inverse(parent.rotation()) * target->rotation(), fraction));
        if (fraction < 1) co_await nextFrame();
    }
}

routine IKWeaponSystem::followSpline(ref<BezierSpline> spline, float duration, float rotationSpeed, bool backward) {
    transform& weapon = *weaponTransform;
    for (float travelled = duration > 0 ? 0 : 1;;) {
        travelled = std::min(travelled + (duration > 0 ? frameTime() / duration : 1), 1.f);
        const float splinePosition = backward ? 1 - travelled : travelled;
        weapon.setPosition(spline->GetPoint(splinePosition));
        weapon.setLocalRotation(slerp(weapon.localRotation(), rotation::fromEuler(spline->GetLookDirection(splinePosition)),
                frameTime() * rotationSpeed));
        if (travelled >= 1) break;
        co_await nextFrame();
    }
}
