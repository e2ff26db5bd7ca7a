// Attachments that a character finds, and the panels of those that fire.
#include "inventory/inventoryInfo.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

bool playerWeaponsManager::pickupAttachment(const std::string& weaponName, const std::string& attachmentName) {
    if (const auto weapon = getIKWeaponSystem(weaponName)) {
        if (weapon->wasRemoved) weapon->readWeaponState(inventoryInfo());  // the next one starts anew
        return weapon->pickupAttachment(attachmentName);
    }
    if (!useUniversalAttachments) return false;
    if (!usingDualWeapon) return currentIKWeapon && currentIKWeapon->pickupAttachment(attachmentName);
    return currentRightIKWeapon->pickupAttachment(attachmentName) || currentLeftIkWeapon->pickupAttachment(attachmentName);
}

void playerWeaponsManager::showCantPickAttacmentMessage(const std::string& attachmentName) {
    showObjectMessage(attachmentName + " " + cantPickAttachmentMessage, weaponMessageDuration, weaponsMessageWindow);
}

void playerWeaponsManager::enableAllAttachmentsInCurrentWeapon() {
    if (!inner->mainHandWeapon()) selectInitialWeapon();
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.enableAllAttachments(); });
}

void playerWeaponsManager::setAttachmentPanelState(bool state) {
    if (attachmentPanel) attachmentPanel->setActive(state);
}

void playerWeaponsManager::setRightWeaponAttachmentPanelState(bool state) {
    if (rightAttachmentPanel) rightAttachmentPanel->setActive(state);
}

void playerWeaponsManager::setLeftWeaponAttachmentPanelState(bool state) {
    if (leftAttachmentPanel) leftAttachmentPanel->setActive(state);
}

void playerWeaponsManager::setAttachmentIcon(ref<texture> newIcon) {
    if (currentAttachmentIcon) currentAttachmentIcon->setTexture(newIcon);
}

void playerWeaponsManager::setAttachmentPanelAmmoText(const std::string& ammoText) {
    if (attachmentAmmoText) attachmentAmmoText->setText(ammoText);
}
