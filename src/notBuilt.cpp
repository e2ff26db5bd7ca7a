// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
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
#include <set>

// Logs each name once for the whole run: insert() reports true only for a name that is new to the
// set. A function called every frame therefore leaves one line, not thousands. The name is the
// key, so two functions given the same text would share a single line.
static void notBuilt(const char* what) {
    static std::set<std::string> said;
    if (said.insert(what).second) logInformation(std::string("not built yet: ") + what);
}

using text = const std::string&;

// Parameters stay unnamed from here on because no body reads them. The projectile is taken by
// value and let go on return, so nothing here keeps it alive. A second definition of the same
// function would clash when linking, which is why a line must go once the real one exists.
void armorSurfaceSystem::addProjectile(ref<projectileSystem>) { notBuilt("armorSurfaceSystem.addProjectile"); }
void checkpointSystem::respawnPlayer(ref<sceneObject>) { notBuilt("checkpointSystem.respawnPlayer"); }
// False means that there is no checkpoint to go back to, which agrees with respawnPlayer moving
// nobody.
bool checkpointSystem::thereIsLasCheckpoint() { notBuilt("checkpointSystem.thereIsLasCheckpoint"); return false; }
void eventObjectFoundOnCaptureSystem::callEventOnCapture() { notBuilt("eventObjectFoundOnCaptureSystem.callEventOnCapture"); }
// Locking, opening and unlocking change no state, so their order doesn't matter here. Each logs
// under its own name, so the log shows which of them was asked for.
void hologramDoor::lockHologram() { notBuilt("hologramDoor.lockHologram"); }
void hologramDoor::openHologramDoorByExternalInput() { notBuilt("hologramDoor.openHologramDoorByExternalInput"); }
void hologramDoor::unlockHologram() { notBuilt("hologramDoor.unlockHologram"); }
// The bool is not stored. A later call with the opposite value has nothing to undo and needs no
// matching pair.
void IKDrivingSystem::openOrCloseControlsMenu(bool) { notBuilt("IKDrivingSystem.openOrCloseControlsMenu"); }
void IKDrivingSystem::setCameraAndWeaponsPauseState(bool) { notBuilt("IKDrivingSystem.setCameraAndWeaponsPauseState"); }
// The object passed in is left as it is: it is neither moved nor bound to the vehicle.
void IKDrivingSystem::setPlayerToStartGameOnThisVehicle(ref<sceneObject>) { notBuilt("IKDrivingSystem.setPlayerToStartGameOnThisVehicle"); }
// Adding a player registers nothing, neither with the map passed in nor with the creator itself.
void mapCreator::addNewPlayer(ref<mapSystem>, ref<sceneObject>, bool) { notBuilt("mapCreator.addNewPlayer"); }
// No entry is made for the text, so removeMapObject has none to take away and may be called
// without an add before it.
void mapObjectInformation::addMapObject(text) { notBuilt("mapObjectInformation.addMapObject"); }
void mapObjectInformation::removeMapObject() { notBuilt("mapObjectInformation.removeMapObject"); }
void mapSystem::enableOrDisableMiniMap(bool) { notBuilt("mapSystem.enableOrDisableMiniMap"); }
void moveDeviceToCamera::moveCamera(bool) { notBuilt("moveDeviceToCamera.moveCamera"); }
// The player is not remembered, so moveCamera behaves the same whether or not this was called
// first.
void moveDeviceToCamera::setCurrentPlayer(ref<sceneObject>) { notBuilt("moveDeviceToCamera.setCurrentPlayer"); }
void otherPowers::changeCameraToThirdOrFirstView(bool) { notBuilt("otherPowers.changeCameraToThirdOrFirstView"); }
void otherPowers::deactivateAimMode() { notBuilt("otherPowers.deactivateAimMode"); }
void otherPowers::enableOrDisableIKOnPowersDuringAction(bool) { notBuilt("otherPowers.enableOrDisableIKOnPowersDuringAction"); }
// The three energy getters agree on 0: nothing stored, no room left, no maximum. Whoever shows a
// share of the maximum must test for zero first, as 0 / 0 in floats is not a number.
float otherPowers::getCurrentEnergyAmount() { notBuilt("otherPowers.getCurrentEnergyAmount"); return 0; }
// Not a getter, for all its name: it takes an amount and returns nothing. The amount is discarded,
// and getCurrentEnergyAmount still answers 0 afterwards.
void otherPowers::getEnergy(float) { notBuilt("otherPowers.getEnergy"); }
float otherPowers::getEnergyAmountToLimit() { notBuilt("otherPowers.getEnergyAmountToLimit"); return 0; }
float otherPowers::getMaxEnergyAmount() { notBuilt("otherPowers.getMaxEnergyAmount"); return 0; }
// Holding and releasing share this function by its bool, while inputHoldShootPower has no
// argument. They log separately, and neither shoots.
void otherPowers::inputHoldOrReleaseShootPower(bool) { notBuilt("otherPowers.inputHoldOrReleaseShootPower"); }
void otherPowers::inputHoldShootPower() { notBuilt("otherPowers.inputHoldShootPower"); }
void otherPowers::inputSetAimPowerState(bool) { notBuilt("otherPowers.inputSetAimPowerState"); }
// The amount is dropped without a check against what is left, so a caller can't learn from this
// call whether there was enough.
void otherPowers::removeEnergy(float) { notBuilt("otherPowers.removeEnergy"); }
void otherPowers::setActionActiveState(bool) { notBuilt("otherPowers.setActionActiveState"); }
void otherPowers::setAimModeSide(bool) { notBuilt("otherPowers.setAimModeSide"); }
// An unknown name is no error here: the text is not looked up, and nothing tells the caller
// whether the power exists.
void otherPowers::setCurrentPowerByName(text) { notBuilt("otherPowers.setCurrentPowerByName"); }
void oxygenSystem::addAuxOxygenAmount(float) { notBuilt("oxygenSystem.addAuxOxygenAmount"); }
void oxygenSystem::getOxygen(float) { notBuilt("oxygenSystem.getOxygen"); }
// Zero reads as no room for more. Someone who asks before refilling is told that it is full, which
// fits a refill that changes nothing.
float oxygenSystem::getOxygenAmountToLimit() { notBuilt("oxygenSystem.getOxygenAmountToLimit"); return 0; }
void oxygenSystem::refillOxygen(float) { notBuilt("oxygenSystem.refillOxygen"); }
// False for whatever name is given, so a caller that waits for an ability to finish is never held
// up by this answer.
bool playerAbilitiesSystem::checkIfAbilitiesOnUseOrCooldown(text) { notBuilt("playerAbilitiesSystem.checkIfAbilitiesOnUseOrCooldown"); return false; }
void playerAbilitiesSystem::deactivateAllAbilites() { notBuilt("playerAbilitiesSystem.deactivateAllAbilites"); }
// Takes the names as a list by reference. An empty list is as good as a full one, since it isn't
// walked through.
void playerAbilitiesSystem::enableOrDisableAbilityGroupByName(const std::vector<std::string>&, bool) { notBuilt("playerAbilitiesSystem.enableOrDisableAbilityGroupByName"); }
void playerAbilitiesSystem::inputPressUpUseCurrentAbility() { notBuilt("playerAbilitiesSystem.inputPressUpUseCurrentAbility"); }
// The temporary selection stores no earlier ability, so there is none to bring back when the
// button is let go.
void playerAbilitiesSystem::inputSelectAndPressDownNewAbilityTemporally(text, bool) { notBuilt("playerAbilitiesSystem.inputSelectAndPressDownNewAbilityTemporally"); }
void playerAbilitiesSystem::setCurrentAbilityByName(text) { notBuilt("playerAbilitiesSystem.setCurrentAbilityByName"); }
void playerExperienceSystem::getExperienceAmount(int, ref<transform>, bool, text) { notBuilt("playerExperienceSystem.getExperienceAmount"); }
void playerExperienceSystem::getSkillPoints(int) { notBuilt("playerExperienceSystem.getSkillPoints"); }
// Neither the multiplier nor the second number is kept, so experience given afterwards is not
// scaled by them.
void playerExperienceSystem::setExperienceMultiplier(float, float) { notBuilt("playerExperienceSystem.setExperienceMultiplier"); }
// The parameter types must match the declaration in the class one by one. A change to the order or
// type there stops this line from compiling, so both have to be edited together.
void playerScreenObjectivesSystem::addElementToPlayerList(ref<sceneObject>, bool, bool, float, bool, bool, bool, bool, text, bool, color, bool, int, float, bool) { notBuilt("playerScreenObjectivesSystem.addElementToPlayerList"); }
// False even straight after addElementToPlayerList with the same object. A caller that checks
// before adding will add again each time, and notBuilt keeps that down to one log line.
bool playerScreenObjectivesSystem::objectAlreadyOnList(ref<sceneObject>) { notBuilt("playerScreenObjectivesSystem.objectAlreadyOnList"); return false; }
void playerScreenObjectivesSystem::pauseOrResumeShowObjectives(bool) { notBuilt("playerScreenObjectivesSystem.pauseOrResumeShowObjectives"); }
void playerScreenObjectivesSystem::removeElementFromListByPlayer(ref<sceneObject>) { notBuilt("playerScreenObjectivesSystem.removeElementFromListByPlayer"); }
void playerStatsSystem::addOrRemovePlayerStateAmount(text, float) { notBuilt("playerStatsSystem.addOrRemovePlayerStateAmount"); }
// The opposite of the oxygen and stamina limits, which read as full: here a stat is never at its
// maximum. A caller that checks this first goes on to addOrRemovePlayerStateAmount, which only
// logs.
bool playerStatsSystem::isStatOnMaxAmount(text) { notBuilt("playerStatsSystem.isStatOnMaxAmount"); return false; }
void playerStatsSystem::updateStatValue(text, float) { notBuilt("playerStatsSystem.updateStatValue"); }
// Nothing is subtracted, and with no return value the caller can't tell whether the stat covered
// the amount.
void playerStatsSystem::usePlayerStat(text, float) { notBuilt("playerStatsSystem.usePlayerStat"); }
void powersAndAbilitiesSystem::enableGeneralPower(text) { notBuilt("powersAndAbilitiesSystem.enableGeneralPower"); }
void saveGameSystem::checkComponentsToInitialize() { notBuilt("saveGameSystem.checkComponentsToInitialize"); }
// No slot is looked up and no scene loaded. Control comes straight back, so code after the call
// runs on in the present game.
void saveGameSystem::checkGameInfoToLoad(int, text, text) { notBuilt("saveGameSystem.checkGameInfoToLoad"); }
void saveGameSystem::reloadLastCheckpoint() { notBuilt("saveGameSystem.reloadLastCheckpoint"); }
// Nothing is written, so the number and both texts are lost when the call returns.
void saveGameSystem::saveGameInfoFromEditor(int, text, text) { notBuilt("saveGameSystem.saveGameInfoFromEditor"); }
void saveGameSystem::saveGameWhenReturningHomeMenu() { notBuilt("saveGameSystem.saveGameWhenReturningHomeMenu"); }
void scannerSystem::disableScanner() { notBuilt("scannerSystem.disableScanner"); }
void scannerSystem::enableOrDisableScannerZoom(bool) { notBuilt("scannerSystem.enableOrDisableScannerZoom"); }
void staminaSystem::addAuxStaminaAmount(float) { notBuilt("staminaSystem.addAuxStaminaAmount"); }
void staminaSystem::getStamina(float) { notBuilt("staminaSystem.getStamina"); }
// Like the oxygen limit, 0 says that no more fits in. getStamina discards what it is given, so the
// two don't contradict each other.
float staminaSystem::getStaminaAmountToLimit() { notBuilt("staminaSystem.getStaminaAmountToLimit"); return 0; }
// The two vectors are not kept, so deactivateGravityPower has no former direction to restore.
void vehicleGravityControl::activateGravityPower(vector3, vector3) { notBuilt("vehicleGravityControl.activateGravityPower"); }
void vehicleGravityControl::deactivateGravityPower() { notBuilt("vehicleGravityControl.deactivateGravityPower"); }
// The damage is not added up anywhere, so no number of calls leads on to destroyVehicle.
void vehicleHUDManager::damageVehicle(float) { notBuilt("vehicleHUDManager.damageVehicle"); }
void vehicleHUDManager::destroyVehicle() { notBuilt("vehicleHUDManager.destroyVehicle"); }
void vehicleHUDManager::destroyVehicleAtOnce() { notBuilt("vehicleHUDManager.destroyVehicleAtOnce"); }
void vehicleHUDManager::getAmmo(text, int) { notBuilt("vehicleHUDManager.getAmmo"); }
// An empty ref, whatever the name. Test it before use, as with the driver and the collider below.
ref<soundSource> vehicleHUDManager::getAudioSourceElement(text) { notBuilt("vehicleHUDManager.getAudioSourceElement"); return {}; }
// No driver, even after someone has got in. It goes together with isVehicleFull, which says that
// there is still a seat.
ref<sceneObject> vehicleHUDManager::getCurrentDriver() { notBuilt("vehicleHUDManager.getCurrentDriver"); return {}; }
void vehicleHUDManager::getEnergy(float) { notBuilt("vehicleHUDManager.getEnergy"); }
void vehicleHUDManager::getFuel(float) { notBuilt("vehicleHUDManager.getFuel"); }
void vehicleHUDManager::getHealth(float) { notBuilt("vehicleHUDManager.getHealth"); }
ref<collider> vehicleHUDManager::getVehicleCollider() { notBuilt("vehicleHUDManager.getVehicleCollider"); return {}; }
bool vehicleHUDManager::isVehicleFull() { notBuilt("vehicleHUDManager.isVehicleFull"); return false; }
void vehicleHUDManager::killCharacterWithHealthManagement() { notBuilt("vehicleHUDManager.killCharacterWithHealthManagement"); }
void vehicleHUDManager::removeEnergy(float) { notBuilt("vehicleHUDManager.removeEnergy"); }
void vehicleHUDManager::removeFuel(float) { notBuilt("vehicleHUDManager.removeFuel"); }
// The hit is only passed by reference and not read, so neither the vehicle nor its driver loses
// health through this call.
void vehicleHUDManager::setDamageWithHealthManagement(const hitInfo&) { notBuilt("vehicleHUDManager.setDamageWithHealthManagement"); }
void vehicleHUDManager::setPlayerCameraParentAndPosition(ref<transform>, ref<playerCamera>) { notBuilt("vehicleHUDManager.setPlayerCameraParentAndPosition"); }
// The weapon is shared only for the length of the call, and its ammunition count is left as it
// was.
void vehicleWeaponSystem::addAuxRemainAmmo(std::shared_ptr<vehicleWeapons>, int) { notBuilt("vehicleWeaponSystem.addAuxRemainAmmo"); }
// Zero here and false from canIncreaseRemainAmmo say the same thing: this weapon takes no more. A
// pickup that asks either of them gets one answer.
int vehicleWeaponSystem::ammoAmountToMaximumLimit(std::shared_ptr<vehicleWeapons>) { notBuilt("vehicleWeaponSystem.ammoAmountToMaximumLimit"); return 0; }
bool vehicleWeaponSystem::canIncreaseRemainAmmo(std::shared_ptr<vehicleWeapons>) { notBuilt("vehicleWeaponSystem.canIncreaseRemainAmmo"); return false; }
// Asked by name, the weapon is not available, has no limit and is not at its maximum. The last two
// alone would suggest room for ammunition, so availability is the one to ask first.
bool vehicleWeaponSystem::checkIfWeaponIsAvailable(text) { notBuilt("vehicleWeaponSystem.checkIfWeaponIsAvailable"); return false; }
bool vehicleWeaponSystem::hasAmmoLimit(text) { notBuilt("vehicleWeaponSystem.hasAmmoLimit"); return false; }
bool vehicleWeaponSystem::hasMaximumAmmoAmount(text) { notBuilt("vehicleWeaponSystem.hasMaximumAmmoAmount"); return false; }

// Called so often, or by so many who do without, that nobody need hear of it.
void dashSystem::activateDashStateWithCustomDirection(vector3) {}
// Only sets the flag that stopHacking looks at; no panel is opened.
void hackTerminal::activeHack() { usingPanel = true; }
void hackTerminal::moveHackTerminal(bool) {}
// The flag is cleared before the failure is reported, so a handler that calls stopHacking again
// doesn't report it twice. Without activeHack before it, nothing happens: one start and two stops
// give one failure.
void hackTerminal::stopHacking() { if (std::exchange(usingPanel, false)) incorrectlyHackedFunction(); }  // nobody can win yet
void objectToPlaceSystem::setObjectInGrabbedState(bool) {}
void otherPowers::death(bool) {}  // nobody has powers yet
// Silent, like its neighbours: no call to notBuilt, so the log won't show that the cursor was
// asked for.
void otherPowers::enableOrDisablePowerCursor(bool) {}
void playerTeleportSystem::resumeIfTeleportActive() {}
// The player stays where he is and no teleport is left running, which is why
// resumeIfTeleportActive has nothing to take up again.
void playerTeleportSystem::teleportPlayer(ref<transform>, vector3, bool, bool, float, float, float, bool, bool, bool, bool, float) {}
void railMechanism::setUsingRailState(bool) {}
void staminaSystem::activeStaminaStateWithCustomAmount(text, float, float) {}
