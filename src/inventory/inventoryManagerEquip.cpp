// Equipping. Managers of their own hold the weapons: when one puts
// a weapon away, `unEquipObjectByName` only brings its record up to date.
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryObject.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/ui/uiImage.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void inventoryManager::equipCurrentObject() {
    if (currentInventoryObject && !isPickupBeingExamined(currentInventoryObject)) equip(currentInventoryObject);
}

void inventoryManager::unEquipCurrentObject() {
    if (currentInventoryObject && !isPickupBeingExamined(currentInventoryObject)) unequip(currentInventoryObject);
}

void inventoryManager::equipObjectByName(const std::string& objectName) {
    ensureInitialized();
    for (const auto& s : std::vector(inventoryList))
        if (s->canBeEquiped && !s->isEquiped && s->Name == objectName) return void(equip(s));
}

bool inventoryManager::equip(sharedItem record) {
    if (!record->canBeEquiped) return false;
    const std::string name = record->Name;
    const sharedItem equippedFirearm = record->isFireWeapon() ? equippedRecord(name) : nullptr;
    if (equippedFirearm && equippedFirearm != record && isOwnRecord(*record)) unequip(equippedFirearm);  // two of a kind take turns
    if (record->isMeleeWeapon) {
        if (!mainMeleeWeaponsGrabbedManager) return false;
        if (!mainMeleeWeaponsGrabbedManager->getWeaponTemplateByName(name))
            logWarning("cannot hold the " + name + ": no entry of meleeWeaponTemplateInfoList is called so",
                    &*mainMeleeWeaponsGrabbedManager);
        if (!mainMeleeWeaponsGrabbedManager->equipMeleeWeapon(name, false)) return false;
    } else if (record->isWeapon) {
        currentIKWeaponSystem = weaponsManager ? weaponsManager->equipWeapon(name, initializingInventory, activatingDualWeaponSlot,
                                        currentRighWeaponName, currentLeftWeaponName)
                                               : nullptr;
        if (!currentIKWeaponSystem) {
            if (weaponsManager && !weaponsManager->checkIfWeaponExists(name))
                logWarning("cannot hold the " + name + ": no weapon below its \"weapons\" is called so", &*weaponsManager);
            return false;
        }
    } else {
        const auto behavior = inventoryObjectOf(*record);
        if (!behavior || !behavior->setObjectEquippedStateOnInventoryOnNewBehavior(character(), true)) return false;
    }
    if (!isOwnRecord(*record))
        record = equippedFirearm ? equippedFirearm : firstRecordOf(name);  // it was a copy, of what has just been taken
    if (!record) return false;
    const bool newlyEquipped = !std::exchange(record->isEquiped, true);
    if (record->menuIconElement) ::setActiveIfPresent(record->menuIconElement->equipedIcon, true);
    linkToWeapon(*record);
    if (newlyEquipped && record->mainWeaponObjectInfo) record->mainWeaponObjectInfo->readWeaponState(*record);
    if (!record->isFireWeapon() || storePickedWeaponsOnInventory)
        if (const auto bar = mainInventoryQuickAccessSlotsSystem) bar->addToBar(record);
    if (record == currentInventoryObject) setEquipButtonState(false);
    checkInventoryOptionsOnSlot(inventoryOptionsOnSlotPanelActive);
    const bool changesMode = record->isMeleeWeapon
            ? changeToMeleeWeaponsModeWhenPickingMeleeWeapon && !mainMeleeWeaponsGrabbedManager->isDrawnOrNoted(name)
            : record->isWeapon && changeToFireWeaponsModeWhenPickingFireWeapon;
    if (changesMode && !initializingInventory) checkQuickAccessSlotToSelectByName(name);
    return true;
}

void inventoryManager::unequip(sharedItem item) {
    if (!item->canBeEquiped) return;
    if (item->isMeleeWeapon) {
        if (mainMeleeWeaponsGrabbedManager) mainMeleeWeaponsGrabbedManager->unEquipMeleeWeapon(item->Name, false);
    } else if (item->isWeapon) {
        if (weaponsManager) weaponsManager->unequipWeapon(item->Name, false);
    } else {
        const auto behavior = inventoryObjectOf(*item);
        if (!behavior || !behavior->setObjectEquippedStateOnInventoryOnNewBehavior(character(), false)) return;
    }
    handleUnequipped(item);
}

inventoryManager::sharedItem inventoryManager::equippedRecord(const std::string& name) const {
    for (const auto& s : inventoryList)
        if (s->canBeEquiped && s->isEquiped && s->Name == name) return s;
    return nullptr;
}

void inventoryManager::unEquipObjectByName(const std::string& objectToUnequipName) {
    if (const sharedItem item = equippedRecord(objectToUnequipName)) handleUnequipped(item);
}

void inventoryManager::handleUnequipped(sharedItem item) {
    if (std::exchange(item->isEquiped, false) && item->mainWeaponObjectInfo) item->mainWeaponObjectInfo->writeWeaponState(*item);
    if (item->menuIconElement) ::setActiveIfPresent(item->menuIconElement->equipedIcon, false);
    if (!item->isFireWeapon() || storePickedWeaponsOnInventory) clearQuickSlotOf(item);
    if (item == currentInventoryObject) setEquipButtonState(true);
    checkInventoryOptionsOnSlot(inventoryOptionsOnSlotPanelActive);
}

void inventoryManager::clearQuickSlotOf(const sharedItem& record) {
    if (const auto bar = mainInventoryQuickAccessSlotsSystem) bar->removeFromBar(record);
}

void inventoryManager::setEquipButtonState(bool canEquip) {
    ::setActiveIfPresent(equipButton, canEquip);
    ::setActiveIfPresent(unequipButton, !canEquip);
    if (equipButtonImage) equipButtonImage->setColor(canEquip ? buttonUsable : buttonNotUsable);
    if (unequipButtonImage) unequipButtonImage->setColor(canEquip ? buttonNotUsable : buttonUsable);
}
