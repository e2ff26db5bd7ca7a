// What hands and elbows hold, and how strongly. The body's IK reads it and moves them.
#include "character/ik/IKSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Both hands on the weapon, and the one that holds it as one of a pair.
template <class F>
static void forEachHand(const IKWeaponInfo& info, const dualWeaponInfo& dualInfo, F&& set) {
    // Just the first entry of the pair's list is written, and an empty list is passed over. An
    // entry may not be null in either list, as both are dereferenced.
    if (!dualInfo.handsInfo.empty()) set(*dualInfo.handsInfo.front());
    for (const auto& hand : info.handsInfo) set(*hand);
}

// Writes the target into the weapon's own entries and into the one for a pair, so whichever list
// is in use finds the same value.
void IKWeaponSystem::setHandsIKTargetValue(float leftValue, float rightValue) {
    forEachHand(*thirdPersonWeaponInfo, dualInfoOf(*thirdPersonWeaponInfo),
            [&](IKWeaponsPosition& hand) { hand.targetValue = hand.isRight() ? rightValue : leftValue; });
}

void IKWeaponSystem::setElbowsIKTargetValue(float leftValue, float rightValue) {
    forEachHand(*thirdPersonWeaponInfo, dualInfoOf(*thirdPersonWeaponInfo),
            [&](IKWeaponsPosition& hand) { hand.elbowInfo.targetValue = hand.isRight() ? rightValue : leftValue; });
}

// Sets HandIKWeight itself, where the two setters above write targetValue, and goes through
// activeHands() instead of both lists.
void IKWeaponSystem::setIKWeight(float leftValue, float rightValue) {
    for (const auto& hand : activeHands()) hand->HandIKWeight = hand->isRight() ? rightValue : leftValue;
}

void IKWeaponSystem::resetElbowIKPositions() {
    for (const auto& hand : thirdPersonWeaponInfo->handsInfo) {
        const IKWeaponsPositionElbow& elbow = hand->elbowInfo;
        if (!elbow.position || !elbow.elbowOriginalPosition) continue;
        // The zero pose below counts from the parent, so the parent has to be set first. The elbow
        // target then lies exactly on elbowOriginalPosition.
        elbow.position->setParent(elbow.elbowOriginalPosition);
        elbow.position->setLocalPose({}, {});
    }
}

bool IKWeaponSystem::isWeaponHandsOnPositionToAim() {
    const auto& all = thirdPersonWeaponInfo->handsInfo;
    // Exactly two entries must be in place: one hand there gives 1 and so false. The entries for a
    // pair are not counted here.
    return std::count_if(all.begin(), all.end(), [](const auto& hand) { return hand->handInPositionToAim; }) == 2;
}

static bool isHandInPosition(const dualWeaponInfo& dualInfo) {
    return !dualInfo.handsInfo.empty() && dualInfo.handsInfo.front()->handInPositionToAim;
}

bool IKWeaponSystem::isRightWeaponHandOnPositionToAim() { return isHandInPosition(thirdPersonWeaponInfo->rightHandDualWeaopnInfo); }

bool IKWeaponSystem::isLeftWeaponHandOnPositionToAim() { return isHandInPosition(thirdPersonWeaponInfo->leftHandDualWeaponInfo); }

bool IKWeaponSystem::isDeactivateIKIfNotAimingActive() {
    return isUsingDualWeapon() ? dualInfoOf(*thirdPersonWeaponInfo).deactivateIKIfNotAiming
                               : thirdPersonWeaponInfo->deactivateIKIfNotAiming;
}

// A crouch counts as if the flag were set. setHandIKActive() and updateGrip() ask this one, while
// enableOrDisableIKOnHands() asks for the bare flag, so a crouch does not stop it.
bool IKWeaponSystem::checkIfDeactivateIKIfNotAimingActive() {
    return (weaponsManager && weaponsManager->isPlayerCrouching()) || isDeactivateIKIfNotAimingActive();
}

void IKWeaponSystem::setDeactivateIKIfNotAimingState(bool state) {
    IKWeaponInfo& info = *thirdPersonWeaponInfo;
    // All three copies change together, so isDeactivateIKIfNotAimingActive() gives the same answer
    // whether or not the weapon is one of a pair.
    info.deactivateIKIfNotAiming = info.rightHandDualWeaopnInfo.deactivateIKIfNotAiming =
            info.leftHandDualWeaponInfo.deactivateIKIfNotAiming = state;
}

void IKWeaponSystem::attachTo(const ref<transform>& parent) { weaponTransform->setParent(parent ? parent : &object().transform); }

void IKWeaponSystem::attachToHand() {
    for (const auto& hand : drawingHands()) {
        // The weapon is about to become a child of this hand. A hand that still followed the
        // weapon's grip would chase its own movement.
        hand->stopFollowingGrip();
        attachTo(hand->handTransform);
    }
    setHandsIKTargetValue(0, 0);
    setElbowsIKTargetValue(0, 0);
}

// Hands follow the grip again and the weapon returns under the rig, but the IK targets stay as
// they were, so the caller has to set them.
void IKWeaponSystem::switchToHandIK() {
    for (const auto& hand : drawingHands()) hand->followGrip();
    attachTo(nullptr);
}

void IKWeaponSystem::holdWithDrawingHand() {
    for (const auto& hand : drawingHands()) hand->followGrip();
    const bool isRight = drawsWithRightHand();
    // The bool becomes a weight: drawing with the right hand gives left 0 and right 1.
    setHandsIKTargetValue(!isRight, isRight);
    setElbowsIKTargetValue(!isRight, isRight);
}

void IKWeaponSystem::releaseElbows() {
    setElbowsIKTargetValue(0, 0);
    for (const auto& hand : activeHands())
        if (!hand->usedToDrawWeapon && hand->elbowInfo.position) hand->elbowInfo.position->setParent(&object().transform);
}

bool IKWeaponSystem::isAttachedToHand() const {
    const auto drawing = drawingHands();
    // The answer comes from the parent and not from a flag. The null check comes first because a
    // weapon without a parent would otherwise match a missing hand.
    return std::any_of(drawing.begin(), drawing.end(),
            [&](const auto& hand) { return hand->handTransform && weaponTransform->parent() == hand->handTransform.get(); });
}

void IKWeaponSystem::updateGrip() {
    if (!carrying) return;  // they are letting go
    // Aiming overrides the flag and the crouch. Crouched and not aiming, the weapon hangs on the
    // hand with both targets at 0; crouched and aiming, control goes on to the IK grips below.
    if (!aiming && checkIfDeactivateIKIfNotAimingActive()) return attachToHand();
    if (usingWeaponAsOneHandWield) return holdWithDrawingHand();
    setHandsIKTargetValue(1, 1);
    setElbowsIKTargetValue(1, 1);
}

void IKWeaponSystem::checkDeactivateIKIfNotAiming() {
    if (!checkIfDeactivateIKIfNotAimingActive()) return;
    attachToHand();
    // attachToHand() has set the targets to 0; the weights are cleared too, so that nothing is
    // left to fade out. The pose comes last because it is local to the hand.
    for (const auto& hand : activeHands()) hand->HandIKWeight = hand->elbowInfo.elbowIKWeight = 0;
    adjustWeaponPositionToDeactivateIKOnHands();
}

void IKWeaponSystem::adjustWeaponPositionToDeactivateIKOnHands() { placeAt(poses(false).weaponPositionInHandForDeactivateIK); }

// Let go of and taken back while the character acts or crouches

void IKWeaponSystem::releaseHandsForAction() {
    if (!handsBusyWithAct) return;
    setHandIKActive(false);
    // The weights are cleared even when setHandIKActive() returns early, as it does for a weapon
    // that already hangs on the hand.
    setIKWeight(0, 0);
}

void IKWeaponSystem::enableOrDisableIKOnWeaponsDuringAction(bool state) {
    handsBusyWithAct = !state;
    // Two things can keep the hands away, an act and a pause, and each has its flag. If the act
    // ends during a pause, just the flag changes, and enableOrDisableIKOnHands(true) later takes
    // the weapon back.
    if (!IKPausedOnHandsActive) setHandIKActive(state);
}

void IKWeaponSystem::enableOrDisableIKOnHands(bool state) {
    if (!carryingWeapon || !carrying || isDeactivateIKIfNotAimingActive()) return;
    IKPausedOnHandsActive = !state;
    if (!state || !handsBusyWithAct) setHandIKActive(state);
}

void IKWeaponSystem::setHandIKActive(bool state) {
    // Taking back needs a weapon that hangs on the hand, and letting go one that does not, so a
    // repeated call does nothing.
    if (!carryingWeapon || !carrying || inFirstPerson || state != isAttachedToHand()) return;
    if (state && !aiming && checkIfDeactivateIKIfNotAimingActive()) return;
    if (aiming) weaponsManager->enableOrDisableIKUpperBodyExternally(state);
    // A running motion would go on writing the local pose, and its end may call updateGrip(), so
    // it is ended before parent and target change.
    stopWeaponMovement();
    actionActive = !state;
    if (state) {
        setTargetPose(aiming ? poses(false).aimPosition : carryPosition(false));
        startMotion(motionType::regrip, regripRoutine());
    } else {
        attachToHand();
        if (IKPausedOnHandsActive && !aiming) adjustWeaponPositionToDeactivateIKOnHands();  // as it lies in one hand
        else alignGripToPalm();
    }
    disableOtherWeaponsStates();
    setPlayerControllerMovementValues();
    if (aiming) resetSwayValue();
}

/// In a crouch he held it differently: its grip goes back into his palm.
void IKWeaponSystem::alignGripToPalm() {
    for (const auto& hand : drawingHands()) {
        const transform &palm = *hand->handTransform, &grip = *hand->position;
        // Turns the weapon by what the grip lacks. With palm at 90 degrees, grip at 30 and weapon
        // at 10 about one axis, the weapon goes to 70 and the grip, 20 further on, to 90.
        weaponTransform->setRotation(palm.rotation() * inverse(grip.rotation()) * weaponTransform->rotation());
        // Turning the weapon has moved its grip, so the distance to the palm is measured after the
        // rotation.
        weaponTransform->setPosition(weaponTransform->position() + palm.position() - grip.position());
    }
}

routine IKWeaponSystem::regripRoutine() {
    const IKWeaponInfo& info = *thirdPersonWeaponInfo;
    // The parent is changed before the move, which reads its start as a local pose.
    attachTo(aiming && info.useWeaponRotationPoint ? info.weaponRotationPointHolder : nullptr);
    holdWithDrawingHand();
    co_await moveWeaponToPositionRoutine(info.aimMovementSpeed);
    // Ends the motion that this routine runs as, so it stands last. For a regrip it leads to
    // updateGrip(), which brings in the second hand where the grip allows.
    endMotion();
}

void IKWeaponSystem::setActionActiveState(bool state) {
    actionActive = state;
    if (state) return;
    setReloadingWithAnimationActiveState(false);
    if (handsBusyWithAct) enableOrDisableIKOnWeaponsDuringAction(true);
}

void IKWeaponSystem::setReloadingWithAnimationActiveState(bool state) {
    weaponsManager->setReloadingWithAnimationActiveState(state);
    weaponSystemManager->setReloadingWithAnimationActiveState(state);
}

void IKWeaponSystem::activateCustomAction(const std::string& actionName) { weaponsManager->activateCustomAction(actionName); }

void IKWeaponSystem::placeMagazineInPlayerHand(ref<transform> magazineTransform, ref<transform> magazineInHandTransform) {
    for (const auto& hand : thirdPersonWeaponInfo->handsInfo) {
        // The magazine goes to the hand that does not draw the weapon. Without a reference pose it
        // gets the new parent and nothing more.
        if (hand->usedToDrawWeapon || !hand->handTransform) continue;
        magazineTransform->setParent(hand->handTransform);
        if (magazineInHandTransform)
            magazineTransform->setLocalPose(magazineInHandTransform->localPosition(), magazineInHandTransform->localRotation());
    }
}
