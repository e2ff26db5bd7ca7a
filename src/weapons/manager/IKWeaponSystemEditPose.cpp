// Held up while its attachments are changed, with the free hand out of the way.
#include "blocks/glide.h"
#include "weapons/manager/IKWeaponSystem.h"

bool IKWeaponSystem::checkIfIKHandsIsActive() { return inFirstPerson || editingAttachments || !checkIfDeactivateIKIfNotAimingActive(); }
ref<transform> IKWeaponSystem::getThirdPersonAttachmentCameraPosition() const { return poses(false).attachmentCameraPosition; }

void IKWeaponSystem::enableOrDisableEditAttachment(bool state) {
    stopWeaponMovement();
    disableOtherWeaponsStates();
    editingAttachments = state;
    const bool first = inFirstPerson, ridesInHand = !first && checkIfDeactivateIKIfNotAimingActive();
    currentEditAttachmentPositionTransform = state ? poses(first).editAttachmentPosition : carryPlace(first);
    if (ridesInHand && state) takeOffBone();            // the hand holds it up
    startMotion(motions::edit, editRoutine(state));
    if (!ridesInHand) moveHandForAttachment();
    resetSwayValue();
    setLastTimeMoved();
}
routine IKWeaponSystem::editRoutine(bool state) {
    if (checkIfIKHandsIsActive()) co_await glideTo(currentEditAttachmentPositionTransform, view(inFirstPerson)->editAttachmentMovementSpeed);
    endMotion();
    if (!state && hangsOnHand()) adjustWeaponPositionToDeactivateIKOnHands();
}
void IKWeaponSystem::quickEnableOrDisableEditAttachment(bool state) {
    enableOrDisableEditAttachment(state);
    endMotion();
    if (!hangsOnHand()) standAt(currentEditAttachmentPositionTransform);
    stopResetSwayValue();
    resetWeaponMeshTransform();
    placeFreeHand(inFirstPerson);
}
void IKWeaponSystem::stopEditAttachment() {
    if (!std::exchange(editingAttachments, false)) return;
    placeFreeHand(true);                                // the view may be another one by now
    placeFreeHand(false);
    if (carryingWeapon && !inFirstPerson) settleHands();
    arriveAtOnce();
    if (hangsOnHand()) adjustWeaponPositionToDeactivateIKOnHands();
    resetWeaponMeshTransform();
    setLastTimeMoved();
}

// The free hand; of a pair neither is, and a weapon in one hand leaves the other alone

void IKWeaponSystem::moveHandForAttachment() {
    const bool first = inFirstPerson;
    if (!view(first)->leftHandMesh || isPairHeld() || usingWeaponAsOneHandWield) return;
    if (!first) setElbowsIKTargetValue(!editingAttachments, !editingAttachments);
    handAttachmentRoutine = moveHandForAttachmentRoutine();
}
/// What is worn on it, before the camera.
static void hangWorn(const IKWeaponInfo& info, const ref<transform>& on) {
    if (info.extraLeftHandMesh) info.extraLeftHandMesh->transform.setParent(on);
}
/// Its place below its present parent.
vector3 IKWeaponSystem::hangFreeHand(bool first) {
    const IKWeaponInfo& info = *view(first);
    transform& hand = info.leftHandMesh->transform;
    if (!first) hand.setParent(editingAttachments ? info.leftHandEditPosition : info.leftHandParent);
    else if (editingAttachments) hangWorn(info, &hand);
    if (editingAttachments) return first && info.leftHandEditPosition ? info.leftHandEditPosition->localPosition() : vector3();
    return info.usingSecondPositionForHand && info.secondPositionForHand ? info.secondPositionForHand->localPosition() : vector3();
}
void IKWeaponSystem::placeFreeHand(bool first) {
    handAttachmentRoutine.stop();
    if (!view(first)->leftHandMesh) return;
    const vector3 place = hangFreeHand(first);
    transform& hand = view(first)->leftHandMesh->transform;
    hand.setLocalPose(place, first ? hand.localRotation() : rotation());
    if (first && !editingAttachments) hangWorn(*view(first), view(first)->extraLeftHandMeshParent);
}
routine IKWeaponSystem::moveHandForAttachmentRoutine() {
    const bool first = inFirstPerson;
    const vector3 place = hangFreeHand(first);
    transform& hand = view(first)->leftHandMesh->transform;
    const rotation turned = first ? hand.localRotation() : rotation();
    glide way = glide::atSpeed(distance(hand.localPosition(), place), view(first)->editAttachmentHandSpeed);
    for (float share = 0; share < 1;) {
        share = way.share();
        hand.setLocalPose(lerp(hand.localPosition(), place, share), slerp(hand.localRotation(), turned, share));
        if (share < 1) co_await nextFrame();
    }
    if (first && !editingAttachments) hangWorn(*view(first), view(first)->extraLeftHandMeshParent);
}
