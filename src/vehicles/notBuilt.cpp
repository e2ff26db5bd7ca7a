// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "blocks/notBuilt.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/models/vehicleGravityControl.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"

using text = const std::string&;

void vehicleHUDManager::killCharacterWithHealthManagement() { notBuilt("vehicleHUDManager.killCharacterWithHealthManagement"); }
void vehicleHUDManager::setDamageWithHealthManagement(const hitInfo&) { notBuilt("vehicleHUDManager.setDamageWithHealthManagement"); }
void vehicleHUDManager::damageVehicle(float) { notBuilt("vehicleHUDManager.damageVehicle"); }
void vehicleHUDManager::destroyVehicle() { notBuilt("vehicleHUDManager.destroyVehicle"); }
void vehicleHUDManager::getEnergy(float) { notBuilt("vehicleHUDManager.getEnergy"); }
void vehicleHUDManager::getAmmo(text, int) { notBuilt("vehicleHUDManager.getAmmo"); }
void vehicleHUDManager::getFuel(float) { notBuilt("vehicleHUDManager.getFuel"); }
void vehicleHUDManager::getHealth(float) { notBuilt("vehicleHUDManager.getHealth"); }
void vehicleHUDManager::removeEnergy(float) { notBuilt("vehicleHUDManager.removeEnergy"); }
void vehicleHUDManager::removeFuel(float) { notBuilt("vehicleHUDManager.removeFuel"); }
ref<collider> vehicleHUDManager::getVehicleCollider() { notBuilt("vehicleHUDManager.getVehicleCollider"); return {}; }
ref<soundSource> vehicleHUDManager::getAudioSourceElement(text) { notBuilt("vehicleHUDManager.getAudioSourceElement"); return {}; }
void vehicleHUDManager::destroyVehicleAtOnce() { notBuilt("vehicleHUDManager.destroyVehicleAtOnce"); }
bool vehicleHUDManager::isVehicleFull() { notBuilt("vehicleHUDManager.isVehicleFull"); return false; }
ref<sceneObject> vehicleHUDManager::getCurrentDriver() { notBuilt("vehicleHUDManager.getCurrentDriver"); return {}; }
void vehicleHUDManager::setPlayerCameraParentAndPosition(ref<transform>, ref<playerCamera>) { notBuilt("vehicleHUDManager.setPlayerCameraParentAndPosition"); }

void vehicleGravityControl::activateGravityPower(vector3, vector3) { notBuilt("vehicleGravityControl.activateGravityPower"); }
void vehicleGravityControl::deactivateGravityPower() { notBuilt("vehicleGravityControl.deactivateGravityPower"); }

void IKDrivingSystem::setCameraAndWeaponsPauseState(bool) { notBuilt("IKDrivingSystem.setCameraAndWeaponsPauseState"); }
void IKDrivingSystem::setPlayerToStartGameOnThisVehicle(ref<sceneObject>) { notBuilt("IKDrivingSystem.setPlayerToStartGameOnThisVehicle"); }
void IKDrivingSystem::openOrCloseControlsMenu(bool) { notBuilt("IKDrivingSystem.openOrCloseControlsMenu"); }

bool vehicleWeaponSystem::checkIfWeaponIsAvailable(text) { notBuilt("vehicleWeaponSystem.checkIfWeaponIsAvailable"); return false; }
bool vehicleWeaponSystem::hasAmmoLimit(text) { notBuilt("vehicleWeaponSystem.hasAmmoLimit"); return false; }
bool vehicleWeaponSystem::hasMaximumAmmoAmount(text) { notBuilt("vehicleWeaponSystem.hasMaximumAmmoAmount"); return false; }
void vehicleWeaponSystem::addAuxRemainAmmo(std::shared_ptr<vehicleWeapons>, int) { notBuilt("vehicleWeaponSystem.addAuxRemainAmmo"); }
int vehicleWeaponSystem::ammoAmountToMaximumLimit(std::shared_ptr<vehicleWeapons>) { notBuilt("vehicleWeaponSystem.ammoAmountToMaximumLimit"); return 0; }
bool vehicleWeaponSystem::canIncreaseRemainAmmo(std::shared_ptr<vehicleWeapons>) { notBuilt("vehicleWeaponSystem.canIncreaseRemainAmmo"); return false; }
