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
    if (!changePlayerStatesEnabled || !currentPlayer || !findParts()) return;
    if (changePlayerMode && mainPlayerStatesManager) mainPlayerStatesManager->setPlayerModeByName(playerModeName);
    changeJumps();
    if (playerCameraManager) changeView();
    if (weaponsManager) changeWeapons();
    if (gravityManager) changeGravity();
    if (setPlayerInputActionState && playerInput) playerInput->setPlayerInputActionState(playerInputActionState, multiAxesInputName, axesInputName);
    if (playerCameraManager) changeLook();
    changeWalk();
    changePowers();
    raiseEvents();
}
bool changePlayerStateOnTriggerSystem::findParts() {
    const auto parts = currentPlayer->get<playerComponentsManager>();
    if (!parts || !parts->getPlayerController()) return false;
    mainPlayerComponentsManager = parts;
    playerControllerManager = parts->getPlayerController();
    playerCameraManager = parts->getPlayerCamera();
    weaponsManager = parts->getPlayerWeaponsManager();
    gravityManager = parts->getGravitySystem();
    playerInput = parts->getPlayerInputManager();
    grabObjectsManager = parts->getGrabObjects();
    mainPlayerAbilitySystem = parts->getPlayerAbilitiesSystem();
    currentRemoteEventSystem = parts->getRemoteEventSystem();
    mainOtherPowers = parts->getOtherPowers();
    mainPlayerStatesManager = parts->getPlayerStatesManager();
    return true;
}

void changePlayerStateOnTriggerSystem::changeJumps() const {
    if (setJumpEnabledState) playerControllerManager->enableOrDisableJump(jumpEnabledState);
    if (setDoubleJumpState) playerControllerManager->enableOrDisableDoubleJump(doubleJumpState);
}
void changePlayerStateOnTriggerSystem::changeView() const {
    playerCamera& eye = *playerCameraManager;
    if (setCameraViewState) eye.changeCameraToThirdOrFirstView(setCameraToFirstPerson);
    if (setActionToChangeBetweenViewsState) eye.enableOrDisableChangeCameraView(actionToChangeBetweenViewsState);
    if (setCameraStateName && !eye.isFirstPersonActive()) eye.setCameraState(cameraStateName);
    if (resetCameraRotationState) eye.resetCameraRotation();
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
    if (setGravityPowerState) gravityManager->gravityPowerEnabled = gravityPowerState;
    if (setZeroGravityModeState) gravityManager->setZeroGravityModeOnState(zeroGravityModeState);
    if (setFreeFloatingModeState) gravityManager->setfreeFloatingModeOnState(freeFloatingModeState);
    if (setGravityDirection && setGravityManager) setGravityManager->checkTriggerType(playerControllerManager->getMainCollider(), true);
}

void changePlayerStateOnTriggerSystem::changeLook() const {
    playerCamera& eye = *playerCameraManager;
    if (setUseLookTargetIconState) eye.setUseLookTargetIconState(useLookTargetIconState);
    if (setLookAtPointState) lookAtPoint();
    if (setOriginalUseLookTargetIconState) eye.setOriginalUseLookTargetIconValue();
    if (setCameraZoomState) zoom();
    const auto seeThrough = mainPlayerComponentsManager->getSetTransparentSurfaces();
    if (setTransparentSurfaceDetectionState && seeThrough) seeThrough->setCheckSurfaceActiveState(transparentSurfaceDetectionState);
}
/// Also where the player may not lock on.
void changePlayerStateOnTriggerSystem::lookAtPoint() const {
    playerCamera& eye = *playerCameraManager;
    eye.stopLookAtTargetEnabledStateDuration();
    const bool before = eye.lookAtTargetEnabled;
    eye.setLookAtTargetEnabledState(true);
    if (setMaxDistanceToFindTarget) eye.setMaxDistanceToFindTargetValue(maxDistanceToFindTarget);
    eye.setLookAtTargetStateManual(lookAtPointState, pointToLook);
    eye.setLookAtTargetEnabledState(before);
    if (setLookAtPointSpeed) eye.setLookAtTargetSpeedValue(lookAtPointSpeed);
    if (useDurationToLookAtPoint) eye.setLookAtTargetEnabledStateDuration(false, durationToLookAtPoint, before || enableLookAtPointStateAfterDuration);
    if (setMaxDistanceToFindTarget) eye.setOriginalmaxDistanceToFindTargetValue();
}

void changePlayerStateOnTriggerSystem::zoom() const {
    playerCamera& eye = *playerCameraManager;
    eye.stopZoomStateDuration();
    eye.setZoom(cameraZoomState);
    if (useCameraZoomDuration) eye.setZoomStateDuration(false, cameraZoomDuration, eye.settings.zoomEnabled || enableCameraZoonInputAfterDuration);
}

void changePlayerStateOnTriggerSystem::changeWalk() const {
    playerController& body = *playerControllerManager;
    if (setSprintEnabledState) {
        if (setOriginalSprintEnabledState) body.setOriginalSprintEnabledValue();
        else {
            if (!sprintEnabledState && body.isPlayerRunning()) body.stopSprint();
            body.setSprintEnabledState(sprintEnabledState);
        }
    }
    if (setWalkSpeedValue) setOriginalWalkSpeedValue ? body.setOriginalWalkSpeed() : body.setWalkSpeedValue(walkSpeedValue);
    if (setIncreaseWalkSpeedEnabled) setOriginalIncreaseWalkSpeedEnabledValue ? body.setOriginalIncreaseWalkSpeedEnabledValue() : body.setIncreaseWalkSpeedEnabled(increaseWalkSpeedEnabled);
    if (setIncreaseWalkSpeedValue) body.setIncreaseWalkSpeedValue(increaseWalkSpeedValue);
    if (setStairsAdherenceValue) body.setStairsValues(stairsMinValue, stairsMaxValue, stairsGroundAdherence);
    if (changeRootMotionActive) body.setUseRootMotionActiveState(useRootMotionActive);
}
void changePlayerStateOnTriggerSystem::changePowers() const {
    if (setAbility && mainPlayerAbilitySystem) mainPlayerAbilitySystem->setCurrentAbilityByName(abilityNameToSet);
    if (setCurrentPower && mainOtherPowers) mainOtherPowers->setCurrentPowerByName(currentPowerName);
}
void changePlayerStateOnTriggerSystem::raiseEvents() {
    if (useRemoteEventOnObjectsFound) remoteEventSystem::callAll(currentRemoteEventSystem, removeEventNameList);
    if (sendPlayerOnEvent) playerSendEvent(currentPlayer);
    if (useEventOnTrigger) eventOnTrigger();
    if (disableTriggerAfterEnter) object().setActive(false);
}
