// What is fitted to the weapon, and where the free hand holds it then.
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/manager/IKWeaponSystem.h"

// Links the weapon to its attachment system and passes attachment requests on to it, keeping
// weaponUsesAttachment in step with whether there is one. Attachments can also ask for a second
// place for the free hand: the setters store it for each view, and checkHandsPosition then puts
// the left hand of the current view there. During attachment editing that last step is skipped,
// since the hand is held elsewhere until the edit ends.
void IKWeaponSystem::setWeaponAttachmentSystem(ref<weaponAttachmentSystem> attachmentSystem) {
    mainWeaponAttachmentSystem = attachmentSystem;
    weaponUsesAttachment = attachmentSystem.operator bool();
    if (attachmentSystem) attachmentSystem->assignWeaponToAttachment(this);
}

void IKWeaponSystem::checkIfWeaponAttachmentAssigned() {
    // A system that is already set wins; otherwise one is looked for below this object. Even a
    // known one goes through the setter, so it gets this weapon assigned again.
    setWeaponAttachmentSystem(mainWeaponAttachmentSystem ? mainWeaponAttachmentSystem : object().getBelow<weaponAttachmentSystem>(true));
    logInformation((weaponUsesAttachment ? "Weapon Attachment found on the weapon " : "No Weapon Attachment found on the weapon ")
            + getWeaponSystemName());
}

bool IKWeaponSystem::pickupAttachment(const std::string& attachmentName) {
    return mainWeaponAttachmentSystem && mainWeaponAttachmentSystem->pickupAttachment(attachmentName);
}

void IKWeaponSystem::enableAllAttachments() {
    if (mainWeaponAttachmentSystem) mainWeaponAttachmentSystem->enableAllAttachments();
}

bool IKWeaponSystem::checkAttachmentsHUD() {
    if (mainWeaponAttachmentSystem) mainWeaponAttachmentSystem->checkAttachmentsHUD();
    return mainWeaponAttachmentSystem.operator bool();
}

void IKWeaponSystem::setUsingSecondPositionHandState(bool state) {
    thirdPersonWeaponInfo->usingSecondPositionForHand = firstPersonWeaponInfo->usingSecondPositionForHand = state;
}

void IKWeaponSystem::setNewSecondPositionHandTransformFirstPerson(ref<transform> newTransform) {
    firstPersonWeaponInfo->secondPositionForHand = newTransform;
    if (!editingAttachments) checkHandsPosition();
}

void IKWeaponSystem::setNewSecondPositionHandTransformThirdPerson(ref<transform> newTransform) {
    thirdPersonWeaponInfo->secondPositionForHand = newTransform;
    if (!editingAttachments) checkHandsPosition();
}

void IKWeaponSystem::checkHandsPosition() {
    if (!thirdPersonWeaponInfo->leftHandMesh || !firstPersonWeaponInfo->leftHandMesh) return;
    const IKWeaponInfo& info = *viewInfo(inFirstPerson);
    transform& hand = info.leftHandMesh->transform;
    // The second position counts only when its flag is set and a transform is given; otherwise the
    // hand goes to a zero offset below its parent.
    hand.setLocalPosition(info.usingSecondPositionForHand && info.secondPositionForHand ? info.secondPositionForHand->localPosition()
                                                                                        : vector3());
    if (!inFirstPerson) hand.setLocalRotation({});
}
