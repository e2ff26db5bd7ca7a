// Not built yet: whoever builds a thing deletes its line here.
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/pickups/weaponPickups.h"
#include "weapons/pickups/weaponsOnInventory.h"

// Answers the questions of owning weapons and ammo without keeping any count. Every pickup check
// says no, and the confirm bodies hand nothing over, so a pickup changes neither weapons nor
// rounds. Adding and using ammo are likewise without effect, whichever is called first.
void playerWeaponsManager::changeToNextWeaponWithAmmo() {}
void playerWeaponsManager::setWeaponRemainAmmoFromInventory(ref<playerWeaponSystem>) {}
void playerWeaponsManager::useAmmoFromInventory(const std::string&, int) {}
bool weaponPickup::checkIfCanBePicked() { return {}; }
void weaponPickup::confirmTakePickup() {}
bool ammoPickup::checkIfCanBePicked() { return {}; }
void ammoPickup::confirmTakePickup() {}
bool weaponAttachmentPickup::checkIfCanBePicked() { return {}; }
void weaponAttachmentPickup::confirmTakePickup() {}
void weaponOnInventory::eventOnPickObject(ref<sceneObject>) {}
void weaponOnInventory::eventOnDropObject(ref<sceneObject>) {}
// False whether the bool asks to equip or to unequip, so the result doesn't show which was
// requested.
bool weaponOnInventory::setObjectEquippedStateOnInventory(ref<sceneObject>, bool) { return {}; }
void ammoOnInventory::activateCombineObjectActionOnInventory(ref<sceneObject>, std::shared_ptr<inventoryInfo>) {}
void weaponAttachmentOnInventory::activateCombineObjectActionOnInventory(ref<sceneObject>, std::shared_ptr<inventoryInfo>) {}
void weaponAmmoUsingPlayerStat::useWeaponAmmo() {}
void weaponInventoryTemplateCreationSystem::createInventoryTemplateObject() {}
void ammoInventoryTemplateCreationSystem::createInventoryTemplateObject() {}
void weaponAttachmentInventoryTemplateCreationSystem::createInventoryTemplateObject() {}
bool playerWeaponsManager::hasAmmoLimit(const std::string&) { return {}; }
bool playerWeaponsManager::hasMaximumAmmoAmount(const std::string&) { return {}; }
// Gives 0 while hasAmmoLimit and hasMaximumAmmoAmount are both false. Ask hasAmmoLimit before
// using this as a cap: for a pickup of 30, min(30, 0) would leave 0 rounds.
int playerWeaponsManager::getAmmoAmountToMaximumLimit(const std::string&) { return {}; }
// Takes the amount first and the name second, the reverse of useAmmoFromInventory.
void playerWeaponsManager::AddAmmo(int, const std::string&) {}
void playerWeaponsManager::addAmmoToCurrentWeapon(float) {}
void playerWeaponsManager::addAmmoForAllWeapons(float) {}
// Returns an empty string for every ammo name, so test for empty before looking a weapon up by the
// result.
std::string playerWeaponsManager::getWeaponNameByAmmoName(const std::string&) { return {}; }
void playerWeaponsManager::checkIfWeaponUseAmmoFromInventory() {}
