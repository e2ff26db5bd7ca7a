// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "blocks/notBuilt.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"

using text = const std::string&;

bool vehicleWeaponSystem::checkIfWeaponIsAvailable(text) { notBuilt("vehicleWeaponSystem.checkIfWeaponIsAvailable"); return false; }
bool vehicleWeaponSystem::hasAmmoLimit(text) { notBuilt("vehicleWeaponSystem.hasAmmoLimit"); return false; }
bool vehicleWeaponSystem::hasMaximumAmmoAmount(text) { notBuilt("vehicleWeaponSystem.hasMaximumAmmoAmount"); return false; }
void vehicleWeaponSystem::addAuxRemainAmmo(std::shared_ptr<vehicleWeapons>, int) { notBuilt("vehicleWeaponSystem.addAuxRemainAmmo"); }
int vehicleWeaponSystem::ammoAmountToMaximumLimit(std::shared_ptr<vehicleWeapons>) { notBuilt("vehicleWeaponSystem.ammoAmountToMaximumLimit"); return 0; }
bool vehicleWeaponSystem::canIncreaseRemainAmmo(std::shared_ptr<vehicleWeapons>) { notBuilt("vehicleWeaponSystem.canIncreaseRemainAmmo"); return false; }
void vehicleWeaponSystem::getAmmo(text, int) { notBuilt("vehicleWeaponSystem.getAmmo"); }
void vehicleWeaponSystem::changeWeaponState(bool) { notBuilt("vehicleWeaponSystem.changeWeaponState"); }
void vehicleWeaponSystem::getCameraInfo(ref<transform>, bool) { notBuilt("vehicleWeaponSystem.getCameraInfo"); }
void vehicleWeaponSystem::setVehicleWeaponsComponents() { notBuilt("vehicleWeaponSystem.setVehicleWeaponsComponents"); }
