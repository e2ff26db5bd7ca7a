// Not built yet: whoever builds a thing deletes its line here.
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// The panel setters keep neither state nor icon nor text, so they can come in any order.
void playerWeaponsManager::setAttachmentPanelState(bool) {}
void playerWeaponsManager::setAttachmentIcon(ref<texture>) {}
void playerWeaponsManager::setAttachmentPanelAmmoText(const std::string&) {}
// The weapon is not bound to the attachments, and removing it needs no earlier assignment.
void weaponAttachmentSystem::assignWeaponToAttachment(ref<IKWeaponSystem>) {}
void weaponAttachmentSystem::removeWeaponFromAttachment() {}
// False reports that nothing was picked up. The two pickupAttachment functions further down answer
// the same, so the refusal is alike at each level.
bool weaponAttachmentSystem::pickupAttachment(const std::string&) { return {}; }
void weaponAttachmentSystem::enableAllAttachments() {}
// Neither index is checked or used, so no attachment changes whatever the numbers are.
void weaponAttachmentSystem::setAttachmentState(bool, int, int, const std::string&) {}
void weaponAttachmentSystem::checkPressedAttachmentButton(ref<uiButton>) {}
void weaponAttachmentSystem::setAttachmentsState(bool, bool) {}
void weaponAttachmentSystem::checkAttachmentsHUD() {}
void weaponAttachmentSystem::useEventOnPress() {}
void weaponAttachmentSystem::useEventOnPressDown() {}
void weaponAttachmentSystem::useEventOnPressUp() {}
// An empty list, not a null: it can be walked through or saved without a test and simply yields no
// places.
std::vector<std::shared_ptr<persistanceWeaponAttachmentPlaceInfo>> weaponAttachmentSystem::getPersistanceAttachmentWeaponInfoList() const { return {}; }
// Ignores the list, so values handed in here don't come back from the getter above.
void weaponAttachmentSystem::initializeAttachmentValues(const std::vector<std::shared_ptr<persistanceWeaponAttachmentPlaceInfo>>&) {}
void weaponAttachmentSystem::enableOrDisableAllAttachmentPlaces(bool) {}
void weaponAttachmentSystem::enableOrDisableAllAttachment(bool, int) {}
// Sets nothing up, so frame and switchedOff have no state to rely on or to clear.
void weaponAttachmentSystem::start() {}
void weaponAttachmentSystem::frame() {}
void weaponAttachmentSystem::switchedOff() {}
void weaponAttachmentSystem::setAttachmentInitialState() {}
// The clip is borrowed by reference, neither played nor kept.
void weaponAttachmentSystem::playSound(const ref<soundClip>&) {}
void IKWeaponSystem::setWeaponAttachmentSystem(ref<weaponAttachmentSystem>) {}
void IKWeaponSystem::checkIfWeaponAttachmentAssigned() {}
bool IKWeaponSystem::pickupAttachment(const std::string&) { return {}; }
void IKWeaponSystem::enableAllAttachments() {}
// False, whether or not an attachment was ever assigned.
bool IKWeaponSystem::checkAttachmentsHUD() { return {}; }
void IKWeaponSystem::setUsingSecondPositionHandState(bool) {}
// The hand's new place isn't stored for either view, so checkHandsPosition has nothing to compare
// with.
void IKWeaponSystem::setNewSecondPositionHandTransformFirstPerson(ref<transform>) {}
void IKWeaponSystem::setNewSecondPositionHandTransformThirdPerson(ref<transform>) {}
void IKWeaponSystem::checkHandsPosition() {}
void playerWeaponsManager::enableAllAttachmentsInCurrentWeapon() {}
// Both names go unread, and false tells the caller that the attachment was not taken.
bool playerWeaponsManager::pickupAttachment(const std::string&, const std::string&) { return {}; }
void playerWeaponsManager::showCantPickAttacmentMessage(const std::string&) {}
void playerWeaponsManager::setRightWeaponAttachmentPanelState(bool) {}
void playerWeaponsManager::setLeftWeaponAttachmentPanelState(bool) {}
