// Rounds that come from outside: given by name or to what is in hand, and taken from the inventory. The firearms count them.
#include "inventory/inventoryManager.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

// Asked by pickups, of weapons that the character has

ref<playerWeaponSystem> playerWeaponsManager::internals::findOwnedGun(const std::string& weaponName) const {
    for (const auto& weapon : manager.weaponsList)
        if (weapon->weaponEnabled && weapon->getWeaponSystemName() == weaponName) return weapon->weaponSystemManager;
    return nullptr;
}

bool playerWeaponsManager::hasAmmoLimit(const std::string& weaponName) {
    const auto gun = inner->findOwnedGun(weaponName);
    return gun && gun->hasAmmoLimit();
}

bool playerWeaponsManager::hasMaximumAmmoAmount(const std::string& weaponName) {
    const auto gun = inner->findOwnedGun(weaponName);
    return gun && gun->hasMaximumAmmoAmount();
}

int playerWeaponsManager::getAmmoAmountToMaximumLimit(const std::string& weaponName) {
    const auto gun = inner->findOwnedGun(weaponName);
    return gun ? gun->ammoAmountToMaximumLimit() : -1;
}

std::string playerWeaponsManager::getWeaponNameByAmmoName(const std::string& ammoName) {
    for (const auto& weapon : weaponsList)
        if (lowerCase(weapon->getWeaponSystemAmmoName()) == lowerCase(ammoName)) return weapon->getWeaponSystemName();
    return {};
}

// Given

void playerWeaponsManager::internals::addRounds(IKWeaponSystem& weapon, int amount) {
    weapon.weaponSystemManager->receiveRounds(amount);
    if (manager.playerInventoryManager) manager.playerInventoryManager->updateQuickAccesSlotAmount(weapon.getWeaponSystemKeyNumber() - 1);
}

void playerWeaponsManager::AddAmmo(int amount, const std::string& weaponName) {
    const ref<IKWeaponSystem> weapon = getIKWeaponSystem(weaponName);
    if (!weapon) return;
    weapon->weaponSystemManager->getAmmo(amount);
    if (playerInventoryManager) playerInventoryManager->updateQuickAccesSlotAmount(weapon->getWeaponSystemKeyNumber() - 1);
    updateAmmo();
}

void playerWeaponsManager::addAmmoToCurrentWeapon(float amount) {
    if (!inner->mainHandWeapon()) selectInitialWeapon();
    if (!inner->mainHandWeapon()) return;
    inner->forEachCurrentWeapon([&](IKWeaponSystem& weapon) { inner->addRounds(weapon, static_cast<int>(amount)); });
    updateAmmo();
}

void playerWeaponsManager::addAmmoForAllWeapons(float amount) {
    for (const auto& weapon : weaponsList)
        if (weapon->weaponEnabled) inner->addRounds(*weapon, static_cast<int>(amount));
    updateAmmo();
}

// Taken from the inventory

void playerWeaponsManager::checkIfWeaponUseAmmoFromInventory() {
    if (isUsingWeapons())
        inner->forEachCurrentWeapon([&](IKWeaponSystem& weapon) { setWeaponRemainAmmoFromInventory(weapon.weaponSystemManager); });
}

void playerWeaponsManager::setWeaponRemainAmmoFromInventory(ref<playerWeaponSystem> weaponSystemToCheck) {
    if (!playerInventoryManager || !weaponSystemToCheck || !weaponSystemToCheck->isUseRemainAmmoFromInventoryActive()) return;
    weaponSystemToCheck->setRemainAmmoAmount(playerInventoryManager->reserveAmmoOf(weaponSystemToCheck->getWeaponSystemAmmoName()));
}

void playerWeaponsManager::useAmmoFromInventory(const std::string& ammoName, int amount) {
    if (playerInventoryManager) playerInventoryManager->useAmmoFromInventory(ammoName, amount);
}

// Empty

/// On the next keys, in their order; of a pair one with rounds is enough.
void playerWeaponsManager::changeToNextWeaponWithAmmo() {
    if (usingDualWeapon || !currentIKWeapon) return;
    const auto hasRounds = [&](const IKWeaponSystem& weapon) {
        const auto partner = weapon.weaponConfiguredAsDualWeapon ? getWeaponSystemByName(weapon.linkedDualWeaponName) : nullptr;
        return weapon.weaponSystemManager->hasAnyAmmo() || (partner && partner->hasAnyAmmo());
    };
    ref<IKWeaponSystem> next;
    int key = currentIKWeapon->getWeaponSystemKeyNumber();
    for (int i = 0; i < weaponsSlotsAmount && !next; ++i) {
        key = key >= weaponsSlotsAmount ? 1 : key + 1;
        for (const auto& weapon : weaponsList)
            if (!next && weapon->weaponEnabled && weapon->getWeaponSystemKeyNumber() == key && hasRounds(*weapon)) next = weapon;
    }
    if (!next || next == currentIKWeapon) return;
    const bool isPairNext = next->weaponConfiguredAsDualWeapon;
    const std::string nextDescription = isPairNext ? "dual weapon " + next->getWeaponSystemName() + " and " + next->linkedDualWeaponName
                                                   : "weapon " + next->getWeaponSystemName();
    if (showDebugLog) logInformation("Ammo of the weapon " + currentWeaponName + " is over. Changing to " + nextDescription);
    inner->deselectCurrentWeapon();
    choosedWeapon = getWeaponIndexByName(next->getWeaponSystemName());
    isPairNext ? checkIfChangeWeapon(false) : inner->changeToChosen();
}
