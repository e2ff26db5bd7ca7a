// Two firearms in one slot, as the weapons manager makes and splits them.
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Of two alike the one that is equipped.
inventoryQuickAccessSlotsSystem::sharedItem inventoryQuickAccessSlotsSystem::firearmRecord(const std::string& name) const {
    sharedItem found;
    const auto isMatch = [&](const inventoryInfo& record) { return record.amount > 0 && record.isFireWeapon() && record.Name == name; };
    if (mainInventoryManager)
        for (const auto& s : mainInventoryManager->inventoryList)
            if (isMatch(*s) && (!found || s->isEquiped)) found = s;
    return found;
}

bool inventoryQuickAccessSlotsSystem::checkIfWeaponSharesPocketInWeaponSlots(const std::string& weaponName) {
    for (const auto& slot : quickAccessSlotInfoList) {
        if (!slot->slotActive || slot->secondarySlotActive || !slot->inventoryInfoAssigned->isFireWeapon()) continue;
        if (!mainPlayerWeaponsManager || !mainPlayerWeaponsManager->checkIfWeaponIsOnSamePocket(weaponName, slot->Name)) continue;
        if (showDebugPrint) logInformation(weaponName + " " + slot->Name);
        return true;
    }
    return false;
}

std::string inventoryQuickAccessSlotsSystem::getFirstSingleWeaponSlot(const std::string& weaponNameToAvoid) {
    for (const auto& slot : quickAccessSlotInfoList) {
        const bool isSingle = slot->slotActive && !slot->secondarySlotActive && slot->inventoryInfoAssigned->isFireWeapon();
        if (isSingle && (weaponNameToAvoid.empty() || slot->Name != weaponNameToAvoid)) return slot->Name;
    }
    return {};
}

void inventoryQuickAccessSlotsSystem::updateSingleWeaponSlotInfo(const std::string& newRighWeaponName,
        const std::string& newLeftWeaponName) {
    const auto right = weaponSystemOf(newRighWeaponName);
    if (!right) return;
    setPairing(false);
    const int index = slotIndexOfKey(right->getWeaponNumberKey());
    if (index < 0 || index >= static_cast<int>(quickAccessSlotInfoList.size())) return;
    if (const sharedItem rightRecord = quickAccessSlotInfoList[index]->inventoryInfoAssigned)
        assignSlot(quickAccessSlotInfoList[index], rightRecord);
    const quickSlot free = firstEmptySlot();
    if (!free) mainPlayerWeaponsManager->unequipWeapon(newLeftWeaponName, false);
    else if (const sharedItem leftRecord = firearmRecord(newLeftWeaponName)) assignSlot(free, leftRecord);
}

void inventoryQuickAccessSlotsSystem::updateSingleWeaponSlotInfoWithoutAddingAnotherSlot(const std::string& newRighWeaponName) {
    setPairing(false);
    const auto weapon = weaponSystemOf(newRighWeaponName);
    const sharedItem record = firearmRecord(newRighWeaponName);
    if (weapon && record) updateQuickAccessSlotInfo(slotIndexOfKey(weapon->getWeaponNumberKey()), record, {}, {});
}

/// Both leave the slots that they had. Who lay in the pair's slot before finds another, as far as there is room.
void inventoryQuickAccessSlotsSystem::updateDualWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName) {
    const auto right = weaponSystemOf(newRighWeaponName), left = weaponSystemOf(newLeftWeaponName);
    const sharedItem rightRecord = firearmRecord(newRighWeaponName);
    const int index = right ? slotIndexOfKey(right->getWeaponNumberKey()) : -1;
    if (!left || !rightRecord || index < 0 || index >= static_cast<int>(quickAccessSlotInfoList.size())) return;
    const quickSlot pairSlot = quickAccessSlotInfoList[index];
    std::vector<std::string> displacedNames;
    if (pairSlot->secondarySlotActive) displacedNames = {pairSlot->firstElementName, pairSlot->secondElementName};
    std::erase_if(displacedNames,
            [&](const std::string& name) { return name.empty() || name == newRighWeaponName || name == newLeftWeaponName; });

    setPairing(false);
    for (const std::string& name : {newRighWeaponName, newLeftWeaponName}) {
        const quickSlot previousSlot = quickSlotOf(name);
        if (const sharedItem record =
                        previousSlot && previousSlot->Name == name ? previousSlot->inventoryInfoAssigned : firearmRecord(name))
            removeFromBar(record);
    }
    setPairing(true);
    assignSlot(pairSlot, rightRecord, left);
    const auto isFree = [](const quickSlot& slot) { return !slot->slotActive; };
    if (displacedNames.size() == 2 && std::count_if(quickAccessSlotInfoList.begin(), quickAccessSlotInfoList.end(), isFree) == 1)
        if (const sharedItem displacedRecord = firearmRecord(displacedNames[0]))
            return assignSlot(firstEmptySlot(), displacedRecord, weaponSystemOf(displacedNames[1])), setPairing(false);
    setPairing(false);
    for (const std::string& name : displacedNames)
        if (const quickSlot free = firstEmptySlot())
            if (const sharedItem displacedRecord = firearmRecord(name)) assignSlot(free, displacedRecord);
}
