// Two firearms in one slot, as the weapons manager makes and splits them.
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Of two alike the one that is equipped.
inventoryQuickAccessSlotsSystem::thing inventoryQuickAccessSlotsSystem::firearmInPockets(const std::string& name) const {
    thing found;
    const auto isOne = [&](const inventoryInfo& its) { return its.amount > 0 && its.isFireWeapon() && its.Name == name; };
    if (mainInventoryManager) for (const auto& s : mainInventoryManager->inventoryList) if (isOne(*s) && (!found || s->isEquiped)) found = s;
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

void inventoryQuickAccessSlotsSystem::updateSingleWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName) {
    const auto right = firearm(newRighWeaponName);
    if (!right) return;
    makePair(false);
    const int index = placeOfKey(right->getWeaponNumberKey());
    if (index < 0 || index >= static_cast<int>(quickAccessSlotInfoList.size())) return;
    if (const thing held = quickAccessSlotInfoList[index]->inventoryInfoAssigned) put(quickAccessSlotInfoList[index], held);
    const place free = firstEmpty();
    if (!free) mainPlayerWeaponsManager->unequipWeapon(newLeftWeaponName, false);
    else if (const thing left = firearmInPockets(newLeftWeaponName)) put(free, left);
}
void inventoryQuickAccessSlotsSystem::updateSingleWeaponSlotInfoWithoutAddingAnotherSlot(const std::string& newRighWeaponName) {
    makePair(false);
    const auto its = firearm(newRighWeaponName);
    const thing held = firearmInPockets(newRighWeaponName);
    if (its && held) updateQuickAccessSlotInfo(placeOfKey(its->getWeaponNumberKey()), held, {}, {});
}
/// Both leave the slots that they had. Who lay in the pair's slot before finds another, as far as there is room.
void inventoryQuickAccessSlotsSystem::updateDualWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName) {
    const auto right = firearm(newRighWeaponName), left = firearm(newLeftWeaponName);
    const thing held = firearmInPockets(newRighWeaponName);
    const int index = right ? placeOfKey(right->getWeaponNumberKey()) : -1;
    if (!left || !held || index < 0 || index >= static_cast<int>(quickAccessSlotInfoList.size())) return;
    const place its = quickAccessSlotInfoList[index];
    std::vector<std::string> before;
    if (its->secondarySlotActive) before = {its->firstElementName, its->secondElementName};
    std::erase_if(before, [&](const std::string& name) { return name.empty() || name == newRighWeaponName || name == newLeftWeaponName; });

    makePair(false);
    for (const std::string& name : {newRighWeaponName, newLeftWeaponName}) {
        const place old = placeOf(name);
        if (const thing what = old && old->Name == name ? old->inventoryInfoAssigned : firearmInPockets(name)) forget(what);
    }
    makePair(true);
    put(its, held, left);
    const auto isFree = [](const place& slot) { return !slot->slotActive; };
    if (before.size() == 2 && std::count_if(quickAccessSlotInfoList.begin(), quickAccessSlotInfoList.end(), isFree) == 1)
        if (const thing old = firearmInPockets(before[0])) return put(firstEmpty(), old, firearm(before[1])), makePair(false);
    makePair(false);
    for (const std::string& name : before) if (const place free = firstEmpty()) if (const thing old = firearmInPockets(name)) put(free, old);
}
