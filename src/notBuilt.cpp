// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks. Those that say nothing are called all the time.
#include "abilities/abilities/dashSystem.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/powers/armorSurfaceSystem.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/powers/playerTeleportSystem.h"
#include "abilities/powers/powersAndAbilitiesSystem.h"
#include "abilities/stats/oxygenSystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "abilities/stats/staminaSystem.h"
#include "devices/core/moveDeviceToCamera.h"
#include "devices/core/scannerSystem.h"
#include "devices/puzzles/hackTerminal.h"
#include "devices/world/hologramDoor.h"
#include "devices/world/objectToPlaceSystem.h"
#include "devices/world/railMechanism.h"
#include "save/checkpointSystem.h"
#include "save/saveGameSystem.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/models/vehicleGravityControl.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/mapSystem.h"
#include "world/map/playerScreenObjectivesSystem.h"
#include "world/missions/eventObjectFoundOnCaptureSystem.h"
#include "platform/log.h"
#include <set>
#include <utility>

static void notBuilt(const char* what) {
    static std::set<std::string> said;
    if (said.insert(what).second) logInformation(std::string("not built yet: ") + what);
}

using text = const std::string&;

void dashSystem::activateDashStateWithCustomDirection(vector3) {}

bool playerAbilitiesSystem::checkIfAbilitiesOnUseOrCooldown(text) { notBuilt("playerAbilitiesSystem.checkIfAbilitiesOnUseOrCooldown"); return false; }
void playerAbilitiesSystem::deactivateAllAbilites() { notBuilt("playerAbilitiesSystem.deactivateAllAbilites"); }
void playerAbilitiesSystem::enableOrDisableAbilityGroupByName(const std::vector<std::string>&, bool) { notBuilt("playerAbilitiesSystem.enableOrDisableAbilityGroupByName"); }
void playerAbilitiesSystem::inputSelectAndPressDownNewAbilityTemporally(text, bool) { notBuilt("playerAbilitiesSystem.inputSelectAndPressDownNewAbilityTemporally"); }
void playerAbilitiesSystem::inputPressUpUseCurrentAbility() { notBuilt("playerAbilitiesSystem.inputPressUpUseCurrentAbility"); }
void playerAbilitiesSystem::setCurrentAbilityByName(text) { notBuilt("playerAbilitiesSystem.setCurrentAbilityByName"); }

void armorSurfaceSystem::addProjectile(ref<projectileSystem>) { notBuilt("armorSurfaceSystem.addProjectile"); }

void otherPowers::deactivateAimMode() { notBuilt("otherPowers.deactivateAimMode"); }
void otherPowers::changeCameraToThirdOrFirstView(bool) { notBuilt("otherPowers.changeCameraToThirdOrFirstView"); }
void otherPowers::enableOrDisableIKOnPowersDuringAction(bool) { notBuilt("otherPowers.enableOrDisableIKOnPowersDuringAction"); }
void otherPowers::setActionActiveState(bool) { notBuilt("otherPowers.setActionActiveState"); }
void otherPowers::inputHoldOrReleaseShootPower(bool) { notBuilt("otherPowers.inputHoldOrReleaseShootPower"); }
void otherPowers::inputHoldShootPower() { notBuilt("otherPowers.inputHoldShootPower"); }
void otherPowers::inputSetAimPowerState(bool) { notBuilt("otherPowers.inputSetAimPowerState"); }
void otherPowers::setAimModeSide(bool) { notBuilt("otherPowers.setAimModeSide"); }
float otherPowers::getCurrentEnergyAmount() { notBuilt("otherPowers.getCurrentEnergyAmount"); return 0; }
void otherPowers::getEnergy(float) { notBuilt("otherPowers.getEnergy"); }
float otherPowers::getEnergyAmountToLimit() { notBuilt("otherPowers.getEnergyAmountToLimit"); return 0; }
float otherPowers::getMaxEnergyAmount() { notBuilt("otherPowers.getMaxEnergyAmount"); return 0; }
void otherPowers::removeEnergy(float) { notBuilt("otherPowers.removeEnergy"); }
void otherPowers::death(bool) {}
void otherPowers::enableOrDisablePowerCursor(bool) {}
void otherPowers::setCurrentPowerByName(text) { notBuilt("otherPowers.setCurrentPowerByName"); }

void playerTeleportSystem::teleportPlayer(ref<transform>, vector3, bool, bool, float, float, float, bool, bool, bool, bool, float) {}
void playerTeleportSystem::resumeIfTeleportActive() {}

void powersAndAbilitiesSystem::enableGeneralPower(text) { notBuilt("powersAndAbilitiesSystem.enableGeneralPower"); }

void oxygenSystem::addAuxOxygenAmount(float) { notBuilt("oxygenSystem.addAuxOxygenAmount"); }
void oxygenSystem::getOxygen(float) { notBuilt("oxygenSystem.getOxygen"); }
float oxygenSystem::getOxygenAmountToLimit() { notBuilt("oxygenSystem.getOxygenAmountToLimit"); return 0; }
void oxygenSystem::refillOxygen(float) { notBuilt("oxygenSystem.refillOxygen"); }

void playerExperienceSystem::getExperienceAmount(int, ref<transform>, bool, text) { notBuilt("playerExperienceSystem.getExperienceAmount"); }
void playerExperienceSystem::getSkillPoints(int) { notBuilt("playerExperienceSystem.getSkillPoints"); }
void playerExperienceSystem::setExperienceMultiplier(float, float) { notBuilt("playerExperienceSystem.setExperienceMultiplier"); }

void playerStatsSystem::addOrRemovePlayerStateAmount(text, float) { notBuilt("playerStatsSystem.addOrRemovePlayerStateAmount"); }
void playerStatsSystem::usePlayerStat(text, float) { notBuilt("playerStatsSystem.usePlayerStat"); }
void playerStatsSystem::updateStatValue(text, float) { notBuilt("playerStatsSystem.updateStatValue"); }
bool playerStatsSystem::isStatOnMaxAmount(text) { notBuilt("playerStatsSystem.isStatOnMaxAmount"); return false; }

void staminaSystem::addAuxStaminaAmount(float) { notBuilt("staminaSystem.addAuxStaminaAmount"); }
void staminaSystem::getStamina(float) { notBuilt("staminaSystem.getStamina"); }
float staminaSystem::getStaminaAmountToLimit() { notBuilt("staminaSystem.getStaminaAmountToLimit"); return 0; }
void staminaSystem::activeStaminaStateWithCustomAmount(text, float, float) {}

void moveDeviceToCamera::moveCamera(bool) { notBuilt("moveDeviceToCamera.moveCamera"); }
void moveDeviceToCamera::setCurrentPlayer(ref<sceneObject>) { notBuilt("moveDeviceToCamera.setCurrentPlayer"); }

void scannerSystem::disableScanner() { notBuilt("scannerSystem.disableScanner"); }
void scannerSystem::enableOrDisableScannerZoom(bool) { notBuilt("scannerSystem.enableOrDisableScannerZoom"); }

void hackTerminal::activeHack() { usingPanel = true; }
void hackTerminal::stopHacking() { if (std::exchange(usingPanel, false)) incorrectlyHackedFunction(); }     // nobody can win yet
void hackTerminal::moveHackTerminal(bool) {}

void hologramDoor::openHologramDoorByExternalInput() { notBuilt("hologramDoor.openHologramDoorByExternalInput"); }
void hologramDoor::lockHologram() { notBuilt("hologramDoor.lockHologram"); }
void hologramDoor::unlockHologram() { notBuilt("hologramDoor.unlockHologram"); }

void objectToPlaceSystem::setObjectInGrabbedState(bool) {}

void railMechanism::setUsingRailState(bool) {}

bool checkpointSystem::thereIsLasCheckpoint() { notBuilt("checkpointSystem.thereIsLasCheckpoint"); return false; }
void checkpointSystem::respawnPlayer(ref<sceneObject>) { notBuilt("checkpointSystem.respawnPlayer"); }

void saveGameSystem::checkComponentsToInitialize() { notBuilt("saveGameSystem.checkComponentsToInitialize"); }
void saveGameSystem::checkGameInfoToLoad(int, text, text) { notBuilt("saveGameSystem.checkGameInfoToLoad"); }
void saveGameSystem::saveGameInfoFromEditor(int, text, text) { notBuilt("saveGameSystem.saveGameInfoFromEditor"); }
void saveGameSystem::saveGameWhenReturningHomeMenu() { notBuilt("saveGameSystem.saveGameWhenReturningHomeMenu"); }
void saveGameSystem::reloadLastCheckpoint() { notBuilt("saveGameSystem.reloadLastCheckpoint"); }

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

void mapCreator::addNewPlayer(ref<mapSystem>, ref<sceneObject>, bool) { notBuilt("mapCreator.addNewPlayer"); }

void mapObjectInformation::removeMapObject() { notBuilt("mapObjectInformation.removeMapObject"); }
void mapObjectInformation::addMapObject(text) { notBuilt("mapObjectInformation.addMapObject"); }

void mapSystem::enableOrDisableMiniMap(bool) { notBuilt("mapSystem.enableOrDisableMiniMap"); }

void playerScreenObjectivesSystem::pauseOrResumeShowObjectives(bool) { notBuilt("playerScreenObjectivesSystem.pauseOrResumeShowObjectives"); }
void playerScreenObjectivesSystem::addElementToPlayerList(ref<sceneObject>, bool, bool, float, bool, bool, bool, bool, text, bool, color, bool, int, float, bool) { notBuilt("playerScreenObjectivesSystem.addElementToPlayerList"); }
bool playerScreenObjectivesSystem::objectAlreadyOnList(ref<sceneObject>) { notBuilt("playerScreenObjectivesSystem.objectAlreadyOnList"); return false; }
void playerScreenObjectivesSystem::removeElementFromListByPlayer(ref<sceneObject>) { notBuilt("playerScreenObjectivesSystem.removeElementFromListByPlayer"); }

void eventObjectFoundOnCaptureSystem::callEventOnCapture() { notBuilt("eventObjectFoundOnCaptureSystem.callEventOnCapture"); }
