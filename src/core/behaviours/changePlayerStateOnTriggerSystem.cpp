#include "core/behaviours/changePlayerStateOnTriggerSystem.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/powers/otherPowers.h"
#include "camera/playerCamera.h"
#include "camera/setTransparentSurfaces.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/setGravity.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "core/remoteEventSystem.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabObjects.h"
#include "weapons/manager/playerWeaponsManager.h"

void changePlayerStateOnTriggerSystem::changePlayerState() {
    if (!changePlayerStatesEnabled || !currentPlayer || !findComponents()) return;
    if (changePlayerMode && mainPlayerStatesManager) mainPlayerStatesManager->setPlayerModeByName(playerModeName);
    changeJumps();
    if (playerCameraManager) changeView();
    if (weaponsManager) changeWeapons();
    if (gravityManager) changeGravity();
    if (setPlayerInputActionState && playerInput)
        playerInput->setPlayerInputActionState(playerInputActionState, multiAxesInputName, axesInputName);
    if (playerCameraManager) changeLookAndZoom();
    changeLocomotion();
    changePowers();
    callEvents();
}

bool changePlayerStateOnTriggerSystem::findComponents() {
    const auto components = currentPlayer->get<playerComponentsManager>();
    if (!components || !components->getPlayerController()) return false;
    mainPlayerComponentsManager = components;
    playerControllerManager = components->getPlayerController();
    playerCameraManager = components->getPlayerCamera();
    weaponsManager = components->getPlayerWeaponsManager();
    gravityManager = components->getGravitySystem();
    playerInput = components->getPlayerInputManager();
    grabObjectsManager = components->getGrabObjects();
    mainPlayerAbilitySystem = components->getPlayerAbilitiesSystem();
    currentRemoteEventSystem = components->getRemoteEventSystem();
    mainOtherPowers = components->getOtherPowers();
    mainPlayerStatesManager = components->getPlayerStatesManager();
    return true;
}

void changePlayerStateOnTriggerSystem::changeJumps() const {
    if (setJumpEnabledState) playerControllerManager->enableOrDisableJump(jumpEnabledState);
    if (setDoubleJumpState) playerControllerManager->enableOrDisableDoubleJump(doubleJumpState);
}

void changePlayerStateOnTriggerSystem::changeView() const {
    playerCamera& cameraRig = *playerCameraManager;
    if (setCameraViewState) cameraRig.changeCameraToThirdOrFirstView(setCameraToFirstPerson);
    if (setActionToChangeBetweenViewsState) cameraRig.enableOrDisableChangeCameraView(actionToChangeBetweenViewsState);
    if (setCameraStateName && !cameraRig.isFirstPersonActive()) cameraRig.setCameraState(cameraStateName);
    if (resetCameraRotationState) cameraRig.resetCameraRotation();
}

void changePlayerStateOnTriggerSystem::changeWeapons() const {
    playerWeaponsManager& weapons = *weaponsManager;
    if (drawWeapon && drawCurrentWeapon) weapons.checkIfDrawSingleOrDualWeapon();
    if (drawWeapon && drawCertainWeapon) weapons.selectWeaponByName(weaponNameToDraw, true);
    if (keepWeapon) weapons.checkIfKeepSingleOrDualWeapon();
    if (setCarryWeaponOnLowerPositionState) {
        weapons.setCarryWeaponInLowerPositionActiveState(carryWeaponOnLowerPositionState);
        if (grabObjectsManager) grabObjectsManager->enableOrDisableGeneralCursorFromExternalComponent(!carryWeaponOnLowerPositionState);
    }
    if (setCanFireWeaponsState) weapons.setFireWeaponsInputActiveState(canFireWeaponsState);
}

void changePlayerStateOnTriggerSystem::changeGravity() const {
    if (setGravityPowerState) gravityManager->setGravityPowerEnabledState(gravityPowerState);
    if (setZeroGravityModeState) gravityManager->setZeroGravityModeOnState(zeroGravityModeState);
    if (setFreeFloatingModeState) gravityManager->setfreeFloatingModeOnState(freeFloatingModeState);
    if (setGravityDirection && setGravityManager) setGravityManager->checkTriggerType(playerControllerManager->getMainCollider(), true);
}

void changePlayerStateOnTriggerSystem::changeLookAndZoom() const {
    playerCamera& cameraRig = *playerCameraManager;
    if (setUseLookTargetIconState) cameraRig.setUseLookTargetIconState(useLookTargetIconState);
    if (setLookAtPointState) applyLookAtPoint();
    if (setOriginalUseLookTargetIconState) cameraRig.setOriginalUseLookTargetIconValue();
    if (setCameraZoomState) applyZoom();
    const auto transparentSurfaces = mainPlayerComponentsManager->getSetTransparentSurfaces();
    if (setTransparentSurfaceDetectionState && transparentSurfaces)
        transparentSurfaces->setCheckSurfaceActiveState(transparentSurfaceDetectionState);
}

/// Also where the player may not lock on.
void changePlayerStateOnTriggerSystem::applyLookAtPoint() const {
    playerCamera& cameraRig = *playerCameraManager;
    cameraRig.stopLookAtTargetEnabledStateDuration();
    const bool wasEnabled = cameraRig.lookAtTargetEnabled;
    cameraRig.setLookAtTargetEnabledState(true);
    if (setMaxDistanceToFindTarget) cameraRig.setMaxDistanceToFindTargetValue(maxDistanceToFindTarget);
    cameraRig.setLookAtTargetStateManual(lookAtPointState, pointToLook);
    cameraRig.setLookAtTargetEnabledState(wasEnabled);
    if (setLookAtPointSpeed) cameraRig.setLookAtTargetSpeedValue(lookAtPointSpeed);
    if (useDurationToLookAtPoint)
        cameraRig.setLookAtTargetEnabledStateDuration(false, durationToLookAtPoint, wasEnabled || enableLookAtPointStateAfterDuration);
    if (setMaxDistanceToFindTarget) cameraRig.setOriginalmaxDistanceToFindTargetValue();
}

void changePlayerStateOnTriggerSystem::applyZoom() const {
    playerCamera& cameraRig = *playerCameraManager;
    cameraRig.stopZoomStateDuration();
    cameraRig.setZoom(cameraZoomState);
    if (useCameraZoomDuration)
        cameraRig.setZoomStateDuration(false, cameraZoomDuration, cameraRig.settings.zoomEnabled || enableCameraZoonInputAfterDuration);
}

void changePlayerStateOnTriggerSystem::changeLocomotion() const {
    playerController& controller = *playerControllerManager;
    if (setSprintEnabledState) {
        if (setOriginalSprintEnabledState) controller.setOriginalSprintEnabledValue();
        else {
            if (!sprintEnabledState && controller.isPlayerRunning()) controller.stopSprint();
            controller.setSprintEnabledState(sprintEnabledState);
        }
    }
    if (setWalkSpeedValue) setOriginalWalkSpeedValue ? controller.setOriginalWalkSpeed() : controller.setWalkSpeedValue(walkSpeedValue);
    if (setIncreaseWalkSpeedEnabled)
        setOriginalIncreaseWalkSpeedEnabledValue ? controller.setOriginalIncreaseWalkSpeedEnabledValue()
                                                 : controller.setIncreaseWalkSpeedEnabled(increaseWalkSpeedEnabled);
    if (setIncreaseWalkSpeedValue) controller.setIncreaseWalkSpeedValue(increaseWalkSpeedValue);
    if (setStairsAdherenceValue) controller.setStairsValues(stairsMinValue, stairsMaxValue, stairsGroundAdherence);
    if (changeRootMotionActive) controller.setUseRootMotionActiveState(useRootMotionActive);
}

void changePlayerStateOnTriggerSystem::changePowers() const {
    if (setAbility && mainPlayerAbilitySystem) mainPlayerAbilitySystem->setCurrentAbilityByName(abilityNameToSet);
    if (setCurrentPower && mainOtherPowers) mainOtherPowers->setCurrentPowerByName(currentPowerName);
}

void changePlayerStateOnTriggerSystem::callEvents() {
    if (useRemoteEventOnObjectsFound) remoteEventSystem::callEvents(currentRemoteEventSystem, removeEventNameList);
    if (sendPlayerOnEvent) playerSendEvent(currentPlayer);
    if (useEventOnTrigger) eventOnTrigger();
    if (disableTriggerAfterEnter) object().setActive(false);
}
