// Not built yet: whoever builds a thing deletes its line here.
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// Defines the attachment-editor members of three classes: weaponAttachmentSystem, IKWeaponSystem
// and playerWeaponsManager. None of them calls another, so a request to open the editor on the
// manager does not travel on to the attachment system or the weapon. The bool arguments are
// dropped, and opening twice or cancelling without opening does no harm to state.
void weaponAttachmentSystem::openOrCloseWeaponAttachmentEditor(bool) {}
void weaponAttachmentSystem::cancelWeaponAttachmentEditor() {}
// False, so a caller that picks between a smooth and a direct change takes its false branch.
bool weaponAttachmentSystem::canUseSmoothTransition() const { return {}; }
void weaponAttachmentSystem::adjustThirdPersonCamera() {}
void weaponAttachmentSystem::beforeDrawing() {}
void weaponAttachmentSystem::updateEditor() {}
void weaponAttachmentSystem::instantiateAttachmentIcons() {}
void weaponAttachmentSystem::activateAttachmentUIPanels() {}
void weaponAttachmentSystem::checkNumberKeys() {}
void weaponAttachmentSystem::checkHoverInfo() {}
routine weaponAttachmentSystem::adjustThirdPersonCameraRoutine() { co_return; }
void IKWeaponSystem::enableOrDisableEditAttachment(bool) {}
void IKWeaponSystem::quickEnableOrDisableEditAttachment(bool) {}
void IKWeaponSystem::stopEditAttachment() {}
void IKWeaponSystem::moveHandForAttachment() {}
// Not const, unlike canUseSmoothTransition, so it can't be called through a const IKWeaponSystem.
bool IKWeaponSystem::checkIfIKHandsIsActive() { return {}; }
ref<transform> IKWeaponSystem::getThirdPersonAttachmentCameraPosition() const { return {}; }
// Opening and closing both end at once, so code that waits for this routine is not held up by its
// body.
routine IKWeaponSystem::editRoutine(bool) { co_return; }
routine IKWeaponSystem::moveHandForAttachmentRoutine() { co_return; }
void playerWeaponsManager::inputEditWeaponAttachments() {}
void playerWeaponsManager::editWeaponAttachments() {}
void playerWeaponsManager::openOrCloseWeaponAttachmentEditor(bool, bool) {}
void playerWeaponsManager::cancelWeaponAttachmentEditor(bool) {}
void playerWeaponsManager::setChangeTypeOfViewState() {}
void playerWeaponsManager::checkPressedAttachmentButton(ref<uiButton>) {}
