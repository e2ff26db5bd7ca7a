// Brings a character back to its plain state, and switches off all that moves it.
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/lastingPower.h"
#include "abilities/powers/otherPowers.h"
#include "blocks/assignMissing.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/feet/footStepManager.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/IKSystem.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerController.h"
#include "core/overrideElementControlSystem.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/scannerSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/closeObjectsGrabber.h"
#include "melee/grab/grabObjects.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "ui/menuPause.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/dialog/dialogSystem.h"
#include "world/tutorials/playerTutorialSystem.h"

void playerStatesManager::checkPlayerStates(bool disableWeaponsValue, bool disableAimModeValue, bool disableGrabModeValue,
        bool disableScannerModeValue, bool resetAnimatorStateValue, bool disableGravityPowerValue, bool disablePowersValue,
        bool disablePlayerModesValue) {
    if (disableWeaponsValue) disableWeapons();
    if (disableAimModeValue) disableAimMode();
    if (disableGrabModeValue) disableGrabMode();
    if (disableScannerModeValue) disableScannerMode();
    if (resetAnimatorStateValue) resetAnimatorState();
    if (disableGravityPowerValue) disableGravityPower();
    if (disablePowersValue) disablePowers();
    if (disablePlayerModesValue) disablePlayerModes();
}

void playerStatesManager::disableWeapons() {
    if (!weaponsManager) return;
    weaponsManager->checkIfDisableCurrentWeapon();
    weaponsManager->resetWeaponFiringAndAimingIfPlayerDisabled();
}

void playerStatesManager::disableAimMode() {
    if (powersManager) powersManager->letGo();
}

void playerStatesManager::disableGrabMode() {
    for (const auto& tool : object().all<closeObjectsGrabber>()) tool->letGo();
    if (!grabManager || !grabManager->isGrabbedObject()) return;
    grabManager->checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
    grabManager->setGrabObjectsInputPausedState(false);
}

void playerStatesManager::disableScannerMode() {
    if (scannerManager && scannerManager->scannerModeIsActivated) scannerManager->disableScanner();
}

void playerStatesManager::resetAnimatorState() {
    if (playerManager) playerManager->resetAnimatorState();
}

void playerStatesManager::disableGravityPower() {
    if (!playerManager) return;
    playerManager->disableExternalControllers();
    if (powersManager) powersManager->leaveWall();
    if (gravityManager && playerManager->isGravityPowerActive()) gravityManager->stopGravityPower();
}

void playerStatesManager::disablePowers() {
    if (powersManager && powersManager->running) powersManager->stopRun();
    cancelLastingPowers(*this);
    if (mainPlayerAbilitiesSystem) mainPlayerAbilitiesSystem->deactivateAllAbilites();
}

void playerStatesManager::letGoOfEverything() {
    if (pauseManager) pauseManager->closeAllIngameMenus();
    disableVehicleDrivenRemotely();
    if (usingDevicesManager) usingDevicesManager->checkIfStopUseDevice();
    const ref<sceneObject> character = playerManager ? &playerManager->object() : &object();
    if (const auto actions = partOf(character, &playerComponentsManager::mainPlayerActionSystem)) actions->stopAllActions();
    if (const auto tutorial = partOf(character, &playerComponentsManager::mainPlayerTutorialSystem)) tutorial->closeTutorial();
    if (const auto dialog = partOf(character, &playerComponentsManager::mainDialogSystem); dialog && !dialog->dialogInProcess)
        dialog->leave(dialog->currentDialogContentSystem);
    checkPlayerStates();
}

template <class T>
static void setPartEnabled(const ref<T>& part, bool state) {
    if (part) part->setEnabled(state);
}

void playerStatesManager::setAllControllerComponentsState(bool state) {
    const ref<sceneObject> character = playerManager ? &playerManager->object() : &object();
    if (!mainRagdollActivator) mainRagdollActivator = partOf(character, &playerComponentsManager::mainRagdollActivator);
    if (!mainFootStepManager) mainFootStepManager = partOf(character, &playerComponentsManager::mainFootStepManager);
    assignMissing(*character, mainUpperBodyRotationSystem, mainFindObjectivesSystem, mainAINavMesh);

    if (playerManager) {
        playerManager->setMainColliderState(state);
        playerManager->enableOrDisablePlayerControllerScript(state);
    }
    setPartEnabled(playerCameraManager, state);
    setPartEnabled(gravityManager, state);
    setPartEnabled(powersManager, state);
    if (const auto itsHealth = partOf(character, &playerComponentsManager::mainHealth)) itsHealth->checkIfEnabledStateCanChange(state);
    setPartEnabled(usingDevicesManager, state);
    setPartEnabled(combatManager, state);
    if (state) setPartEnabled(mainRagdollActivator, true);
    else if (mainRagdollActivator) mainRagdollActivator->checkIfDisableRagdollActivatorComponent();
    setPartEnabled(mainFootStepManager, state);
    if (IKSystemManager) {
        IKSystemManager->stopAllMovementRoutines();
        IKSystemManager->disableAllIKStates();
        IKSystemManager->setEnabled(state);
    }
    setPartEnabled(weaponsManager, state);
    setPartEnabled(mainUpperBodyRotationSystem, state);
    setPartEnabled(mainFindObjectivesSystem, state);
    setPartEnabled(mainAINavMesh, state);
    (state ? eventToEnableComponents : eevntToDisableComponents)();
}

void playerStatesManager::disableVehicleDrivenRemotely() {
    if (!playerManager) return;
    if (playerManager->isDrivingRemotely() && usingDevicesManager) usingDevicesManager->letGo();
    if (playerManager->isOverridingElement() && overrideElementManager) overrideElementManager->letGo();
}
