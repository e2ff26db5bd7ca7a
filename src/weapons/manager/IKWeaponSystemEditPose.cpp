// Held up while its attachments are changed, with the free hand out of the way.
#include "blocks/easedMove.h"
#include "weapons/manager/IKWeaponSystem.h"

bool IKWeaponSystem::checkIfIKHandsIsActive() { return inFirstPerson || editingAttachments || !checkIfDeactivateIKIfNotAimingActive(); }
ref<transform> IKWeaponSystem::getThirdPersonAttachmentCameraPosition() const { return poses(false).attachmentCameraPosition; }

void IKWeaponSystem::enableOrDisableEditAttachment(bool state) {
    stopWeaponMovement();
    disableOtherWeaponsStates();
    editingAttachments = state;
    const bool first = inFirstPerson, isInHandOnly = !first && checkIfDeactivateIKIfNotAimingActive();
    currentEditAttachmentPositionTransform = state ? poses(first).editAttachmentPosition : carryPosition(first);
    if (isInHandOnly && state) detachFromHand();            // the hand holds it up
    startMotion(motions::edit, editRoutine(state));
    if (!isInHandOnly) moveHandForAttachment();
    resetSwayValue();
    setLastTimeMoved();
}
routine IKWeaponSystem::editRoutine(bool state) {
    if (checkIfIKHandsIsActive()) co_await easeTo(currentEditAttachmentPositionTransform, viewInfo(inFirstPerson)->editAttachmentMovementSpeed);
    endMotion();
    if (!state && isAttachedToHand()) adjustWeaponPositionToDeactivateIKOnHands();
}
void IKWeaponSystem::quickEnableOrDisableEditAttachment(bool state) {
    enableOrDisableEditAttachment(state);
    endMotion();
    if (!isAttachedToHand()) snapTo(currentEditAttachmentPositionTransform);
    stopResetSwayValue();
    resetWeaponMeshTransform();
    snapFreeHand(inFirstPerson);
}
void IKWeaponSystem::stopEditAttachment() {
    if (!std::exchange(editingAttachments, false)) return;
    snapFreeHand(true);                                // the view may be another one by now
    snapFreeHand(false);
    if (carryingWeapon && !inFirstPerson) updateHandTargets();
    snapToTarget();
    if (isAttachedToHand()) adjustWeaponPositionToDeactivateIKOnHands();
    resetWeaponMeshTransform();
    setLastTimeMoved();
}

// The free hand; of a pair neither is, and a weapon in one hand leaves the other alone

void IKWeaponSystem::moveHandForAttachment() {
    const bool first = inFirstPerson;
    if (!viewInfo(first)->leftHandMesh || isOneOfPair() || usingWeaponAsOneHandWield) return;
    if (!first) setElbowsIKTargetValue(!editingAttachments, !editingAttachments);
    handAttachmentRoutine = moveHandForAttachmentRoutine();
}
/// What is worn on it, before the camera.
static void attachHandExtras(const IKWeaponInfo& info, const ref<transform>& on) {
    if (info.extraLeftHandMesh) info.extraLeftHandMesh->transform.setParent(on);
}
/// Its place below its present parent.
vector3 IKWeaponSystem::reparentFreeHand(bool first) {
    const IKWeaponInfo& info = *viewInfo(first);
    transform& hand = info.leftHandMesh->transform;
    if (!first) hand.setParent(editingAttachments ? info.leftHandEditPosition : info.leftHandParent);
    else if (editingAttachments) attachHandExtras(info, &hand);
    if (editingAttachments) return first && info.leftHandEditPosition ? info.leftHandEditPosition->localPosition() : vector3();
    return info.usingSecondPositionForHand && info.secondPositionForHand ? info.secondPositionForHand->localPosition() : vector3();
}
void IKWeaponSystem::snapFreeHand(bool first) {
    handAttachmentRoutine.stop();
    if (!viewInfo(first)->leftHandMesh) return;
    const vector3 place = reparentFreeHand(first);
    transform& hand = viewInfo(first)->leftHandMesh->transform;
    hand.setLocalPose(place, first ? hand.localRotation() : rotation());
    if (first && !editingAttachments) attachHandExtras(*viewInfo(first), viewInfo(first)->extraLeftHandMeshParent);
}
routine IKWeaponSystem::moveHandForAttachmentRoutine() {
    const bool first = inFirstPerson;
    const vector3 place = reparentFreeHand(first);
    transform& hand = viewInfo(first)->leftHandMesh->transform;
    const rotation targetRotation = first ? hand.localRotation() : rotation();
    easedMove easing = easedMove::atSpeed(distance(hand.localPosition(), place), viewInfo(first)->editAttachmentHandSpeed);
    for (float share = 0; share < 1;) {
        share = easing.advance();
        hand.setLocalPose(lerp(hand.localPosition(), place, share), slerp(hand.localRotation(), targetRotation, share));
        if (share < 1) co_await nextFrame();
    }
    if (first && !editingAttachments) attachHandExtras(*viewInfo(first), viewInfo(first)->extraLeftHandMeshParent);
}
