// What moves the weapon: one motion at a time, and the three ways to a pose.
#include "blocks/glide.h"
#include "core/BezierSpline.h"
#include "weapons/manager/IKWeaponSystem.h"

void IKWeaponSystem::startMotion(motions next, routine course) {
    if (next == motions::draw && motion == next) weaponMovement.stop();     // turned round on its way
    else endMotion();
    motion = next;
    takesOut = carrying;
    const bool changesHands = next == motions::draw || next == motions::reload || next == motions::takeBack, isShown = next == motions::wield || next == motions::edit;
    moving = changesHands || isShown || (next == motions::aim && !inFirstPerson);
    aimingWeaponInProcess = next == motions::aim;
    jumpingOnProcess = next == motions::jump;
    weaponOnRecoil = next == motions::kick || shootAnimatorActive;
    reloadingWeapon = next == motions::reload;
    meleeAtacking = next == motions::blow;
    weaponMovement = std::move(course);
    if (!object().isActiveInScene()) arriveAtOnce();
}
void IKWeaponSystem::endMotion() {
    weaponMovement.stop();
    const motions ended = std::exchange(motion, motions::none);
    moving = aimingWeaponInProcess = jumpingOnProcess = weaponInJumpStart = weaponInJumpEnd = reloadingWeapon = meleeAtacking = false;
    weaponOnRecoil = shootAnimatorActive;               // its clip goes on
    if (ended == motions::draw) settleDraw();
    if (ended == motions::reload && reloadAnimatorActive) checkReloadAnimatorState(false);       // its clips end with it
    const bool isShut = ended == motions::edit && !editingAttachments;
    const bool isBackInHands = ended == motions::aim || ended == motions::wield || ended == motions::takeBack || isShut;
    if (!inFirstPerson && isBackInHands) settleHands();
}
void IKWeaponSystem::arriveAtOnce() {
    endMotion();
    disableOtherWeaponsStates();
    if (!carryingWeapon || hangsOnHand()) return;
    headFor(aiming ? poses(inFirstPerson).aimPosition : carryPlace(inFirstPerson));
    weaponTransform->setLocalPose(weaponPositionTarget, weaponRotationTarget);
}
void IKWeaponSystem::stopWeaponMovement() {
    endMotion();
    if (resetingWeaponSwayValue) stopResetSwayValue();
}

void IKWeaponSystem::headFor(const ref<transform>& place) {
    weaponPositionTarget = (place ? place : weaponTransform)->localPosition();
    weaponRotationTarget = (place ? place : weaponTransform)->localRotation();
}
void IKWeaponSystem::standAt(const ref<transform>& place) { if (place) weaponTransform->setLocalPose(place->localPosition(), place->localRotation()); }
routine IKWeaponSystem::moveWeaponToPositionRoutine(float movementSpeed) {
    transform& weapon = *weaponTransform;
    const vector3 from = weapon.localPosition();
    const rotation turnedFrom = weapon.localRotation();
    for (float t = movementSpeed > 0 ? 0 : 1;;) {
        t = std::min(t + frameTime() * movementSpeed, 1.f);
        weapon.setLocalPose(lerp(from, weaponPositionTarget, t), slerp(turnedFrom, weaponRotationTarget, t));
        if (t >= 1) break;
        co_await nextFrame();
    }
}
routine IKWeaponSystem::glideTo(ref<transform> place, float speed) {
    if (!place) co_return;
    transform& weapon = *weaponTransform;
    glide way = glide::atSpeed(distance(weapon.position(), place->position()), speed);
    for (float share = 0; share < 1;) {
        share = way.share();
        const transform& parent = *weapon.parent();     // the marks of a curve are no neighbours
        weapon.setLocalPose(slerp(weapon.localPosition(), parent.pointToLocal(place->position()), share), slerp(weapon.localRotation(), inverse(parent.rotation()) * place->rotation(), share));
        if (share < 1) co_await nextFrame();
    }
}
routine IKWeaponSystem::followSpline(ref<BezierSpline> spline, float duration, float turning, bool backward) {
    transform& weapon = *weaponTransform;
    for (float way = duration > 0 ? 0 : 1;;) {
        way = std::min(way + (duration > 0 ? frameTime() / duration : 1), 1.f);
        const float at = backward ? 1 - way : way;
        weapon.setPosition(spline->GetPoint(at));
        weapon.setLocalRotation(slerp(weapon.localRotation(), rotation::fromEuler(spline->GetLookDirection(at)), frameTime() * turning));
        if (way >= 1) break;
        co_await nextFrame();
    }
}
