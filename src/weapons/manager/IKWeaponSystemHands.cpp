// What hands and elbows hold, and how strongly. The body's IK reads it and moves them.
#include "character/ik/IKSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// One value for the left, one for the right: of the hand that holds one of a pair, and of both hands on the weapon.
template <class F> static void forSides(const IKWeaponInfo& info, const dualWeaponInfo& side, F&& set) {
    if (!side.handsInfo.empty()) set(*side.handsInfo.front());
    for (const auto& hand : info.handsInfo) set(*hand);
}
void IKWeaponSystem::setHandsIKTargetValue(float leftValue, float rightValue) {
    forSides(*thirdPersonWeaponInfo, side(*thirdPersonWeaponInfo), [&](IKWeaponsPosition& hand) { hand.targetValue = hand.isRight() ? rightValue : leftValue; });
}
void IKWeaponSystem::setElbowsIKTargetValue(float leftValue, float rightValue) {
    forSides(*thirdPersonWeaponInfo, side(*thirdPersonWeaponInfo), [&](IKWeaponsPosition& hand) { hand.elbowInfo.targetValue = hand.isRight() ? rightValue : leftValue; });
}
void IKWeaponSystem::setIKWeight(float leftValue, float rightValue) {
    for (const auto& hand : hands()) hand->HandIKWeight = hand->isRight() ? rightValue : leftValue;
}
void IKWeaponSystem::resetElbowIKPositions() {
    for (const auto& hand : thirdPersonWeaponInfo->handsInfo) {
        const IKWeaponsPositionElbow& elbow = hand->elbowInfo;
        if (!elbow.position || !elbow.elbowOriginalPosition) continue;
        elbow.position->setParent(elbow.elbowOriginalPosition);
        elbow.position->setLocalPose({}, {});
    }
}

bool IKWeaponSystem::isWeaponHandsOnPositionToAim() {
    const auto& all = thirdPersonWeaponInfo->handsInfo;
    return std::count_if(all.begin(), all.end(), [](const auto& hand) { return hand->handInPositionToAim; }) == 2;
}
static bool hasIt(const dualWeaponInfo& side) { return !side.handsInfo.empty() && side.handsInfo.front()->handInPositionToAim; }
bool IKWeaponSystem::isRightWeaponHandOnPositionToAim() { return hasIt(thirdPersonWeaponInfo->rightHandDualWeaopnInfo); }
bool IKWeaponSystem::isLeftWeaponHandOnPositionToAim() { return hasIt(thirdPersonWeaponInfo->leftHandDualWeaponInfo); }

bool IKWeaponSystem::isDeactivateIKIfNotAimingActive() {
    return isUsingDualWeapon() ? side(*thirdPersonWeaponInfo).deactivateIKIfNotAiming : thirdPersonWeaponInfo->deactivateIKIfNotAiming;
}
bool IKWeaponSystem::checkIfDeactivateIKIfNotAimingActive() { return (weaponsManager && weaponsManager->isPlayerCrouching()) || isDeactivateIKIfNotAimingActive(); }
void IKWeaponSystem::setDeactivateIKIfNotAimingState(bool state) {
    IKWeaponInfo& info = *thirdPersonWeaponInfo;
    info.deactivateIKIfNotAiming = info.rightHandDualWeaopnInfo.deactivateIKIfNotAiming = info.leftHandDualWeaponInfo.deactivateIKIfNotAiming = state;
}

void IKWeaponSystem::hangOn(const ref<transform>& parent) { weaponTransform->setParent(parent ? parent : &object().transform); }
void IKWeaponSystem::rideInHand() {
    for (const auto& hand : drawHands()) {
        hand->rest();
        hangOn(hand->handTransform);
    }
    setHandsIKTargetValue(0, 0);
    setElbowsIKTargetValue(0, 0);
}
void IKWeaponSystem::takeOffBone() {
    for (const auto& hand : drawHands()) hand->hold();
    hangOn(nullptr);
}
void IKWeaponSystem::aimWithDrawHand() {
    for (const auto& hand : drawHands()) hand->hold();
    const bool right = drawsWithRightHand();
    setHandsIKTargetValue(!right, right);
    setElbowsIKTargetValue(!right, right);
}
void IKWeaponSystem::letGoOfElbows() {
    setElbowsIKTargetValue(0, 0);
    for (const auto& hand : hands()) if (!hand->usedToDrawWeapon && hand->elbowInfo.position) hand->elbowInfo.position->setParent(&object().transform);
}
bool IKWeaponSystem::hangsOnHand() const {
    const auto drawing = drawHands();
    return std::any_of(drawing.begin(), drawing.end(), [&](const auto& hand) { return hand->handTransform && weaponTransform->parent() == hand->handTransform.get(); });
}
void IKWeaponSystem::settleHands() {
    if (!carrying) return;                              // they are letting go
    if (!aiming && checkIfDeactivateIKIfNotAimingActive()) return rideInHand();
    if (usingWeaponAsOneHandWield) return aimWithDrawHand();
    setHandsIKTargetValue(1, 1);
    setElbowsIKTargetValue(1, 1);
}

void IKWeaponSystem::checkDeactivateIKIfNotAiming() {
    if (!checkIfDeactivateIKIfNotAimingActive()) return;
    rideInHand();
    for (const auto& hand : hands()) hand->HandIKWeight = hand->elbowInfo.elbowIKWeight = 0;
    adjustWeaponPositionToDeactivateIKOnHands();
}
void IKWeaponSystem::adjustWeaponPositionToDeactivateIKOnHands() { standAt(poses(false).weaponPositionInHandForDeactivateIK); }

// Let go of and taken back while the character acts or crouches

void IKWeaponSystem::stayOffForAct() {
    if (!actNeedsHands) return;
    letGoOrTakeBack(false);
    setIKWeight(0, 0);
}
void IKWeaponSystem::enableOrDisableIKOnWeaponsDuringAction(bool state) {
    actNeedsHands = !state;
    if (!IKPausedOnHandsActive) letGoOrTakeBack(state);
}
void IKWeaponSystem::enableOrDisableIKOnHands(bool state) {
    if (!carryingWeapon || !carrying || isDeactivateIKIfNotAimingActive()) return;
    IKPausedOnHandsActive = !state;
    if (!state || !actNeedsHands) letGoOrTakeBack(state);
}
void IKWeaponSystem::letGoOrTakeBack(bool state) {
    if (!carryingWeapon || !carrying || inFirstPerson || state != hangsOnHand()) return;
    if (state && !aiming && checkIfDeactivateIKIfNotAimingActive()) return;
    if (aiming) weaponsManager->enableOrDisableIKUpperBodyExternally(state);
    stopWeaponMovement();
    actionActive = !state;
    if (state) {
        headFor(aiming ? poses(false).aimPosition : carryPlace(false));
        startMotion(motions::takeBack, takeBackRoutine());
    } else {
        rideInHand();
        if (IKPausedOnHandsActive && !aiming) adjustWeaponPositionToDeactivateIKOnHands();     // as it lies in one hand
        else gripAsWithBothHands();
    }
    disableOtherWeaponsStates();
    setPlayerControllerMovementValues();
    if (aiming) resetSwayValue();
}
/// Who gets up for an act has had it in another grip until now.
void IKWeaponSystem::gripAsWithBothHands() {
    for (const auto& hand : drawHands()) {
        const transform &palm = *hand->handTransform, &grip = *hand->position;
        weaponTransform->setRotation(palm.rotation() * inverse(grip.rotation()) * weaponTransform->rotation());
        weaponTransform->setPosition(weaponTransform->position() + palm.position() - grip.position());
    }
}
routine IKWeaponSystem::takeBackRoutine() {
    const IKWeaponInfo& info = *thirdPersonWeaponInfo;
    hangOn(aiming && info.useWeaponRotationPoint ? info.weaponRotationPointHolder : nullptr);
    aimWithDrawHand();
    co_await moveWeaponToPositionRoutine(info.aimMovementSpeed);
    endMotion();
}
void IKWeaponSystem::setActionActiveState(bool state) {
    actionActive = state;
    if (state) return;
    setReloadingWithAnimationActiveState(false);
    if (actNeedsHands) enableOrDisableIKOnWeaponsDuringAction(true);
}
void IKWeaponSystem::setReloadingWithAnimationActiveState(bool state) {
    weaponsManager->setReloadingWithAnimationActiveState(state);
    weaponSystemManager->setReloadingWithAnimationActiveState(state);
}
void IKWeaponSystem::activateCustomAction(const std::string& actionName) { weaponsManager->activateCustomAction(actionName); }
void IKWeaponSystem::placeMagazineInPlayerHand(ref<transform> magazineTransform, ref<transform> magazineInHandTransform) {
    for (const auto& hand : thirdPersonWeaponInfo->handsInfo) {
        if (hand->usedToDrawWeapon || !hand->handTransform) continue;
        magazineTransform->setParent(hand->handTransform);
        if (magazineInHandTransform) magazineTransform->setLocalPose(magazineInHandTransform->localPosition(), magazineInHandTransform->localRotation());
    }
}
