// Not built yet: whoever builds a thing deletes its line here.
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// Lets the weapon template and inventory tools be called without creating or assigning anything.
void IKWeaponSystem::createWeaponTemplate() {}
void IKWeaponSystem::assignWeaponTemplate() {}
void IKWeaponSystem::createInventoryWeapon() {}
void IKWeaponSystem::createInventoryWeaponExternally(const std::string&, ref<texture>) {}
void IKWeaponSystem::createInventoryWeaponAmmo() {}
void IKWeaponSystem::createInventoryWeaponAmmoExternally(const std::string&) {}
// Copies nothing into a buffer, so a paste after it leaves the given transform as it was; the pair
// doesn't carry values across.
void IKWeaponSystem::copyTransformValuesToBuffer(ref<transform>) {}
void IKWeaponSystem::pasteTransformValuesToBuffer(ref<transform>) {}
