// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/effects/timeBullet.h"
#include "abilities/powers/otherPowers.h"
#include "camera/dynamicSplitScreenSystem.h"
#include "camera/playerCamera.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerController.h"
#include "core/overrideElementControlSystem.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "damage/ragdollActivator.h"
#include "devices/core/scannerSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/brain/friendListManager.h"
#include "platform/platform.h"
#include "save/saveGameSystem.h"
#include "ui/menuPause.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/map/mapCreator.h"
#include "world/missions/eventObjectFoundOnCaptureSystem.h"
#include <set>

class weaponObjectInfo;

static void notBuilt(const char* what) {
    static std::set<std::string> said;
    if (said.insert(what).second) logInformation(std::string("not built yet: ") + what);
}

using text = const std::string&;

ref<sceneObject> applyDamage::getCharacterOrVehicle(ref<sceneObject>) { notBuilt("applyDamage.getCharacterOrVehicle"); return {}; }
void artificialObjectGravity::setGravityForceValue(bool, float) { notBuilt("artificialObjectGravity.setGravityForceValue"); }
void artificialObjectGravity::setUseCenterPointActiveState(bool, ref<transform>) { notBuilt("artificialObjectGravity.setUseCenterPointActiveState"); }
void dynamicSplitScreenSystem::setDynamicSplitScreenActiveState(bool) { notBuilt("dynamicSplitScreenSystem.setDynamicSplitScreenActiveState"); }
void dynamicSplitScreenSystem::setDynamicSplitScreenActiveState(bool, ref<sceneObject>, ref<sceneObject>, bool) { notBuilt("dynamicSplitScreenSystem.setDynamicSplitScreenActiveState"); }
void eventObjectFoundOnCaptureSystem::callEventOnCapture() { notBuilt("eventObjectFoundOnCaptureSystem.callEventOnCapture"); }
void findObjectivesSystem::addPlayerAsPartner(ref<sceneObject>) { notBuilt("findObjectivesSystem.addPlayerAsPartner"); }
void findObjectivesSystem::clearFullEnemiesList() { notBuilt("findObjectivesSystem.clearFullEnemiesList"); }
void findObjectivesSystem::removeCharacterAsTargetOnSameFaction() { notBuilt("findObjectivesSystem.removeCharacterAsTargetOnSameFaction"); }
void findObjectivesSystem::removePartner() { notBuilt("findObjectivesSystem.removePartner"); }
void findObjectivesSystem::resetAITargets() { notBuilt("findObjectivesSystem.resetAITargets"); }
void friendListManager::removeAllFriends() { notBuilt("friendListManager.removeAllFriends"); }
void grabObjects::checkIfDropObject() { notBuilt("grabObjects.checkIfDropObject"); }
void grabObjects::checkIfDropObject(ref<sceneObject>) { notBuilt("grabObjects.checkIfDropObject"); }
void grabObjects::checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon() { notBuilt("grabObjects.checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon"); }
bool grabObjects::isGrabbedObject() { notBuilt("grabObjects.isGrabbedObject"); return false; }
void grabObjects::keepOrCarryGrabbebObject(bool) { notBuilt("grabObjects.keepOrCarryGrabbebObject"); }
void grabbedObjectMeleeAttackSystem::drawOrKeepMeleeWeapon() { notBuilt("grabbedObjectMeleeAttackSystem.drawOrKeepMeleeWeapon"); }
void grabbedObjectMeleeAttackSystem::drawOrKeepMeleeWeaponWithoutCheckingInputActive() { notBuilt("grabbedObjectMeleeAttackSystem.drawOrKeepMeleeWeaponWithoutCheckingInputActive"); }
std::string grabbedObjectMeleeAttackSystem::getCurrentMeleeWeaponName() { notBuilt("grabbedObjectMeleeAttackSystem.getCurrentMeleeWeaponName"); return {}; }
bool grabbedObjectMeleeAttackSystem::isSecondaryAbilityActiveOnCurrentWeapon() { notBuilt("grabbedObjectMeleeAttackSystem.isSecondaryAbilityActiveOnCurrentWeapon"); return false; }
ref<sceneObject> gravitySystem::getCurrentSurfaceBelowPlayer() { notBuilt("gravitySystem.getCurrentSurfaceBelowPlayer"); return {}; }
bool gravitySystem::isCurcumnavigating() { notBuilt("gravitySystem.isCurcumnavigating"); return false; }
void gravitySystem::stopGravityPower() { notBuilt("gravitySystem.stopGravityPower"); }
void health::checkIfEnabledStateCanChange(bool) { notBuilt("health.checkIfEnabledStateCanChange"); }
void IKDrivingSystem::setPlayerToStartGameOnThisVehicle(ref<sceneObject>) { notBuilt("IKDrivingSystem.setPlayerToStartGameOnThisVehicle"); }
void IKSystem::disableAllIKStates() { notBuilt("IKSystem.disableAllIKStates"); }
void IKSystem::stopAllMovementRoutines() { notBuilt("IKSystem.stopAllMovementRoutines"); }
void mapCreator::addNewPlayer(ref<mapSystem>, ref<sceneObject>, bool) { notBuilt("mapCreator.addNewPlayer"); }
ref<weaponObjectInfo> meleeWeaponsGrabbedManager::getWeaponGrabbedByName(text) { notBuilt("meleeWeaponsGrabbedManager.getWeaponGrabbedByName"); return {}; }
void menuPause::addNewCanvasToList(ref<canvas>) { notBuilt("menuPause.addNewCanvasToList"); }
void menuPause::enableOrDisableDynamicElementsOnScreen(bool) { notBuilt("menuPause.enableOrDisableDynamicElementsOnScreen"); }
void menuPause::enableOrDisablePlayerMenu(bool, bool) { notBuilt("menuPause.enableOrDisablePlayerMenu"); }
void menuPause::openOrClosePlayerMenu(bool, ref<transform>, bool) { notBuilt("menuPause.openOrClosePlayerMenu"); }
void menuPause::setCanvasInfo(bool) { notBuilt("menuPause.setCanvasInfo"); }
void menuPause::setIngameMenuOpenedState(text, bool, bool) { notBuilt("menuPause.setIngameMenuOpenedState"); }
void menuPause::setMenuPausedState(bool) { notBuilt("menuPause.setMenuPausedState"); }
void otherPowers::deactivateAimMode() { notBuilt("otherPowers.deactivateAimMode"); }
void otherPowers::stopRun() { notBuilt("otherPowers.stopRun"); }
void overrideElementControlSystem::stopOverride() { notBuilt("overrideElementControlSystem.stopOverride"); }
bool playerAbilitiesSystem::checkIfAbilitiesOnUseOrCooldown(text) { notBuilt("playerAbilitiesSystem.checkIfAbilitiesOnUseOrCooldown"); return false; }
void playerAbilitiesSystem::deactivateAllAbilites() { notBuilt("playerAbilitiesSystem.deactivateAllAbilites"); }
void playerAbilitiesSystem::enableOrDisableAbilityGroupByName(const std::vector<std::string>&, bool) { notBuilt("playerAbilitiesSystem.enableOrDisableAbilityGroupByName"); }
void playerAbilitiesSystem::inputSelectAndPressDownNewAbilityTemporally(text, bool) { notBuilt("playerAbilitiesSystem.inputSelectAndPressDownNewAbilityTemporally"); }
void playerCamera::enableOrDisableCameraAudioListener(bool) { notBuilt("playerCamera.enableOrDisableCameraAudioListener"); }
void playerCamera::setFollowingMultipleTargetsState(bool, bool) { notBuilt("playerCamera.setFollowingMultipleTargetsState"); }
void playerCamera::setMultipleTargetsToFollowList(const std::vector<ref<transform>>&, bool) { notBuilt("playerCamera.setMultipleTargetsToFollowList"); }
void playerCamera::setPreviousCharacterControl(ref<sceneObject>, vector3, rotation, bool) { notBuilt("playerCamera.setPreviousCharacterControl"); }
bool playerController::checkWeaponsState() { notBuilt("playerController.checkWeaponsState"); return true; }
void playerController::enableOrDisablePlayerControllerScript(bool) { notBuilt("playerController.enableOrDisablePlayerControllerScript"); }
void playerController::resetAnimatorState() { notBuilt("playerController.resetAnimatorState"); }
void playerController::setMainColliderState(bool) { notBuilt("playerController.setMainColliderState"); }
void playerController::setNormalVelocity() { notBuilt("playerController.setNormalVelocity"); }
void playerInputManager::checkPanelsActiveOnGamepadOrKeyboard(bool) { notBuilt("playerInputManager.checkPanelsActiveOnGamepadOrKeyboard"); }
void playerInputManager::switchPlayerID(int) { notBuilt("playerInputManager.switchPlayerID"); }
void playerWeaponsManager::checkIfDisableCurrentWeapon() { notBuilt("playerWeaponsManager.checkIfDisableCurrentWeapon"); }
void playerWeaponsManager::resetWeaponFiringAndAimingIfPlayerDisabled() { notBuilt("playerWeaponsManager.resetWeaponFiringAndAimingIfPlayerDisabled"); }
void ragdollActivator::checkIfDisableRagdollActivatorComponent() { notBuilt("ragdollActivator.checkIfDisableRagdollActivatorComponent"); }
void saveGameSystem::checkComponentsToInitialize() { notBuilt("saveGameSystem.checkComponentsToInitialize"); }
void saveGameSystem::checkGameInfoToLoad(int, text, text) { notBuilt("saveGameSystem.checkGameInfoToLoad"); }
void saveGameSystem::saveGameInfoFromEditor(int, text, text) { notBuilt("saveGameSystem.saveGameInfoFromEditor"); }
void saveGameSystem::saveGameWhenReturningHomeMenu() { notBuilt("saveGameSystem.saveGameWhenReturningHomeMenu"); }
void scannerSystem::disableScanner() { notBuilt("scannerSystem.disableScanner"); }
void timeBullet::activateTimeBulletXSeconds(float, float) { notBuilt("timeBullet.activateTimeBulletXSeconds"); }
void timeBullet::setBulletTimeState(bool, float) { notBuilt("timeBullet.setBulletTimeState"); }
void usingDevicesSystem::useDevice() { notBuilt("usingDevicesSystem.useDevice"); }
