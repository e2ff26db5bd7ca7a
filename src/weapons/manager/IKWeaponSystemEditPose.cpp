// Held up while its attachments are changed, with the free hand out of the way.
#include "blocks/easedMove.h"
#include "weapons/manager/IKWeaponSystem.h"

// Raises the weapon to an edit pose and brings it back, with the left hand moved aside and
// returned by a routine of its own. The flag editingAttachments is set before either starts,
// because the IK check and the hand's target both depend on it. The quick variant begins the same
// change and then snaps weapon and hand to their ends, while stopEditAttachment leaves the edit
// for both views at once.
bool IKWeaponSystem::checkIfIKHandsIsActive() { return inFirstPerson || editingAttachments || !checkIfDeactivateIKIfNotAimingActive(); }

ref<transform> IKWeaponSystem::getThirdPersonAttachmentCameraPosition() const { return poses(false).attachmentCameraPosition; }

void IKWeaponSystem::enableOrDisableEditAttachment(bool state) {
    stopWeaponMovement();
    disableOtherWeaponsStates();
    editingAttachments = state;
    // True only in third person, when the weapon rests in the hand without IK. Raising it then
    // needs IK switched on first, and the separate move of the left hand is left out.
    const bool firstPerson = inFirstPerson, isHeldWithoutIK = !firstPerson && checkIfDeactivateIKIfNotAimingActive();
    currentEditAttachmentPositionTransform = state ? poses(firstPerson).editAttachmentPosition : carryPosition(firstPerson);
    if (isHeldWithoutIK && state) switchToHandIK();  // the hand holds it up
    startMotion(motionType::edit, editPoseRoutine(state));
    if (!isHeldWithoutIK) moveHandForAttachment();
    resetSwayValue();
    setLastTimeMoved();
}

routine IKWeaponSystem::editPoseRoutine(bool state) {
    // On leaving the edit with IK off, editingAttachments is already false, so the check fails in
    // third person and the weapon goes back to the hand without easing.
    if (checkIfIKHandsIsActive())
        co_await easeTo(currentEditAttachmentPositionTransform, viewInfo(inFirstPerson)->editAttachmentMovementSpeed);
    endMotion();
    if (!state && isAttachedToHand()) adjustWeaponPositionToDeactivateIKOnHands();
}

void IKWeaponSystem::quickEnableOrDisableEditAttachment(bool state) {
    enableOrDisableEditAttachment(state);
    endMotion();
    if (!isAttachedToHand()) placeAt(currentEditAttachmentPositionTransform);
    stopResetSwayValue();
    resetWeaponMeshTransform();
    snapLeftHand(inFirstPerson);
}

void IKWeaponSystem::stopEditAttachment() {
    // Reads and clears the flag in one step: a call outside an edit does nothing, and both snaps
    // below already take the hands to their normal places.
    if (!std::exchange(editingAttachments, false)) return;
    snapLeftHand(true);  // the view may be another one by now
    snapLeftHand(false);
    if (carryingWeapon && !inFirstPerson) updateGrip();
    snapToTarget();
    if (isAttachedToHand()) adjustWeaponPositionToDeactivateIKOnHands();
    resetWeaponMeshTransform();
    setLastTimeMoved();
}

// The left hand, which stays where it is when each hand or only one holds a weapon

void IKWeaponSystem::moveHandForAttachment() {
    const bool firstPerson = inFirstPerson;
    if (!viewInfo(firstPerson)->leftHandMesh || isOneOfPair() || usingWeaponAsOneHandWield) return;
    if (!firstPerson) setElbowsIKTargetValue(!editingAttachments, !editingAttachments);
    handAttachmentRoutine = moveHandForAttachmentRoutine();
}

/// What is worn on the free hand in first person.
static void attachHandExtras(const IKWeaponInfo& info, const ref<transform>& newParent) {
    if (info.extraLeftHandMesh) info.extraLeftHandMesh->transform.setParent(newParent);
}

/// Answers where the hand belongs below its parent.
vector3 IKWeaponSystem::retargetLeftHand(bool firstPerson) {
    const IKWeaponInfo& info = *viewInfo(firstPerson);
    transform& hand = info.leftHandMesh->transform;
    // In third person the hand changes parent before its target is worked out, as the offset
    // returned is local to the new parent. In first person it keeps its parent and takes the extra
    // mesh along instead.
    if (!firstPerson) hand.setParent(editingAttachments ? info.leftHandEditPosition : info.leftHandParent);
    else if (editingAttachments) attachHandExtras(info, &hand);
    // Third person needs no offset here, because the hand now hangs below the edit position
    // itself.
    if (editingAttachments) return firstPerson && info.leftHandEditPosition ? info.leftHandEditPosition->localPosition() : vector3();
    return info.usingSecondPositionForHand && info.secondPositionForHand ? info.secondPositionForHand->localPosition() : vector3();
}

void IKWeaponSystem::snapLeftHand(bool firstPerson) {
    // A move still under way would go on pulling the hand after it has been snapped.
    handAttachmentRoutine.stop();
    if (!viewInfo(firstPerson)->leftHandMesh) return;
    const vector3 targetPosition = retargetLeftHand(firstPerson);
    transform& hand = viewInfo(firstPerson)->leftHandMesh->transform;
    hand.setLocalPose(targetPosition, firstPerson ? hand.localRotation() : rotation());
    if (firstPerson && !editingAttachments) attachHandExtras(*viewInfo(firstPerson), viewInfo(firstPerson)->extraLeftHandMeshParent);
}

routine IKWeaponSystem::moveHandForAttachmentRoutine() {
    // The view is fixed for the whole move, so a change of view halfway doesn't make it switch to
    // the other hand.
    const bool firstPerson = inFirstPerson;
    const vector3 targetPosition = retargetLeftHand(firstPerson);
    transform& hand = viewInfo(firstPerson)->leftHandMesh->transform;
    const rotation targetRotation = firstPerson ? hand.localRotation() : rotation();
    easedMove easing = easedMove::atSpeed(distance(hand.localPosition(), targetPosition), viewInfo(firstPerson)->editAttachmentHandSpeed);
    for (float lerpFactor = 0; lerpFactor < 1;) {
        lerpFactor = easing.nextLerpFactor();
        // Each step starts from where the hand is now, not from where it began: factors of 0.25,
        // 0.5 and 1 over a distance of 8 leave 6, 3 and 0. The last factor lands it exactly on the
        // target.
        hand.setLocalPose(lerp(hand.localPosition(), targetPosition, lerpFactor), slerp(hand.localRotation(), targetRotation, lerpFactor));
        if (lerpFactor < 1) co_await nextFrame();
    }
    // The extra mesh rides on the hand until the hand is home, and only then returns to its own
    // parent.
    if (firstPerson && !editingAttachments) attachHandExtras(*viewInfo(firstPerson), viewInfo(firstPerson)->extraLeftHandMeshParent);
}
