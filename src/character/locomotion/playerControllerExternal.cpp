// What AI, vehicles, devices, menus, actions and ragdoll tell the controller.
#include "abilities/powers/otherPowers.h"
#include "blocks/reparent.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/inside/playerController.h"
#include "damage/health.h"
#include "input/playerInputManager.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/movement/AINavMeshMoveInfo.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/skinnedRenderer.h"
#include "platform/physics/collider.h"
#include "ui/characterStateIconSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// AI and navigation

void playerController::Move(shared<AINavMeshMoveInfo> inputInfo) {
    if (!inputInfo) return;
    inner->navMeshMoveInput = inputInfo->moveInput = withLengthAtMost(inputInfo->moveInput, 1);
    if (inputInfo->jumpInput && inner->acceptsNavigationInput()) setJumpActive(false);
    lookInCameraDirection = inputInfo->lookAtTarget;
    inner->AIStrafeModeActive = inputInfo->strafeModeActive;
    inner->AIEnableInputMovementOnStrafe = inputInfo->AIEnableInputMovementOnStrafe;
}

static void stopOverridingInput(const playerController& character) {
    if (character.playerInput) character.playerInput->overrideInputValues({}, false);
}

void playerController::setPlayerNavMeshEnabledState(bool state) {
    playerNavMeshEnabled = state;
    resetPlayerControllerInput();
    if (!state) stopOverridingInput(*this);
}

void playerController::changeControlInputType(bool byAI) {
    setUsedByAIState(byAI);
    if (byAI) resetPlayerControllerInput();
}

void playerController::setUsedByAIState(bool state) {
    usedByAI = state;
    inner->navMeshMoveInput = {};  // from whoever moved it before
    if (!state) stopOverridingInput(*this);
}

void playerController::overrideCharacterControlState(bool state) {
    setUsedByAIState(!state);
    characterControlOverrideActive = state;
}

void playerController::stopOverride() { overrideCharacterControlState(false); }

void playerController::setAIElementsEnabledState(bool state) {
    if (AIElements) AIElements->setActive(state);
}

void playerController::setCharacterStateIcon(const std::string& stateName) {
    if (characterStateIconManager) characterStateIconManager->setCharacterStateIcon(stateName);
}

void playerController::disableCharacterStateIcon() {
    if (characterStateIconManager) characterStateIconManager->disableCharacterStateIcon();
}

// The body

bool playerController::checkIfPlayerDeadFromHealthComponent() const { return healthManager && healthManager->dead; }

void playerController::setMainColliderState(bool state) {
    if (state && !canRagdollMove) return;
    inner->unheld.capsule = state;
    inner->applyHolds(held::capsule);
}

bool playerController::isMainColliderEnabled() const { return mainCollider && mainCollider->isEnabled(); }

void playerController::reactivateColliderIfPossible() {
    if (!isMainColliderEnabled()) return;
    mainCollider->setEnabled(false);
    mainCollider->setEnabled(true);
}

void playerController::destroyCharacterAtOnce() {
    for (const ref<sceneObject>& o : {playerManagersParentSceneObject, playerCameraSceneObject, ref<sceneObject>(&object())})
        world().destroy(o);
}

void playerController::enableOrDisablePlayerControllerScript(bool state) {
    setEnabled(state);
    if (!state && !usedByAI) stopOverridingInput(*this);  // he may steer something
    if (state || !animator) return;
    inner->resetForwardAndTurn();
    for (int parameter : {inner->parameters.jump, inner->parameters.jumpLeg, inner->parameters.horizontal, inner->parameters.vertical})
        animator->setFloat(parameter, 0);
    inner->setParameter(inner->parameters.moving, false);
    inner->setParameter(inner->parameters.aimingModeActive, false);
}

void playerController::setCharacterMeshObjectState(bool state) {
    if (checkCharacterMeshIfGeneratedOnStart && !std::exchange(inner->characterMeshesCollected, true)
            && objectToCheckCharacterIfGeneratedOnStart)
        for (transform* child : objectToCheckCharacterIfGeneratedOnStart->transform.children())
            if (child->object().get<skinnedRenderer>()) extraCharacterMeshSceneObject.push_back(&child->object());
    if (characterMeshSceneObject) characterMeshSceneObject->setActive(state);
    for (const auto& o : std::vector(extraCharacterMeshSceneObject))
        if (o) o->setActive(state);
    if (const auto meleeWeapons = object().get<meleeWeaponsGrabbedManager>())
        meleeWeapons->enableOrDisableMeleeWeaponMeshesOnCharacterBody(state);
}

void playerController::showBodyInOwnView(bool state) {
    inner->unheld.bodyInOwnView = state;
    const bool shown = state || isHeld(held::bodyShown);
    const bool isSplitScreen = playerCameraManager && playerCameraManager->layerOfOwnBody >= 0 && playerCameraManager->mainCamera;
    if (isSplitScreen) {
        const unsigned ownLayerBit = 1u << playerCameraManager->layerOfOwnBody;
        auto& visibleLayers = playerCameraManager->mainCamera->layers.bits;
        visibleLayers = isHeld(held::bodyShown) || (state && !isHeld(held::bodyInOwnView)) ? visibleLayers | ownLayerBit
                                                                                           : visibleLayers & ~ownLayerBit;
    }
    setCharacterMeshObjectState(shown || isSplitScreen);
}

void playerController::changeHeadScale(bool hidesHead) {
    if (drivingRemotely) return;
    headScaleChanged = hidesHead;
    if (head) head->setLocalScale(hidesHead && !isHeld(held::bodyShown) ? vector3::zero : vector3::one);
}

// Devices, menus, vehicles

void playerController::setUsingDeviceState(bool state) {
    inner->unheld.usingDevice = state;
    inner->applyHolds(held::usingDevice);
    lastTimeMoved = now();
}

void playerController::setGamePausedState(bool state) {
    gamePaused = state;
    lastTimeMoved = now();
}

void playerController::setDrivingState(bool state, ref<sceneObject> vehicle, const std::string& vehicleName) {
    driving = state;
    currentVehicle = state ? vehicle : ref<sceneObject>();
    currentVehicleName = state ? vehicleName : "";
    if (driving && !drivingRemotely) inner->setPosture(posture::standing);  // who had to crouch beside it gets off upright
    if (usingAnimator && animator) inner->resetForwardAndTurn();
    if (!playerCameraManager) return;
    playerCameraManager->setDrivingState(driving);
    if (driving && playerCameraManager->lookingAtTarget && playerCameraManager->isCameraTypeFree())
        playerCameraManager->setLookAtTargetState(false, nullptr);  // in there no key ends it
}

void playerController::setPlayerAndCameraParent(ref<transform> newParent) {
    if (playerCameraManager) playerCameraManager->setPlayerAndCameraParent(newParent);
    else {
        attachToCarrier(playerTransform, newParent);
        if (!newParent) playerTransform->setRotation(alignedToNormal(currentNormal, *playerTransform));
    }
    playerSetAsChildOfParent = bool(newParent);
}

void playerController::setLadderFoundState(bool state) {
    ladderFound = state;
    if (!state) jumpInput = false;
    else if (wallRunningActive) setWallRunningActiveState(false);
}

// Actions

void playerController::activateCustomAction(const std::string& actionName) {
    if (mainPlayerActionSystem) mainPlayerActionSystem->activateCustomAction(actionName);
}

void playerController::stopCustomAction(const std::string& actionName) {
    if (mainPlayerActionSystem) mainPlayerActionSystem->stopCustomAction(actionName);
}

std::string playerController::getCurrentActionName() const {
    return mainPlayerActionSystem ? mainPlayerActionSystem->currentActionName : "";
}

std::string playerController::getCurrentActionCategoryActive() const {
    return mainPlayerActionSystem ? mainPlayerActionSystem->currentActionCategoryActive : "";
}

bool playerController::isPlayerUsingWeapons() const { return weaponsManager && weaponsManager->isUsingWeapons(); }

bool playerController::isPlayerUsingPowers() const { return powersManager && powersManager->usingPowers; }
