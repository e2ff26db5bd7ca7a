#include "ui/menus/pauseOrResumePlayerControllerAndCameraSystem.h"
#include "blocks/glide.h"
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "character/ik/headTrack.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "ui/menuPause.h"

void pauseOrResumePlayerControllerAndCameraSystem::start() { if (assignPlayerManually) getCurrentPlayer(currentPlayer); }
/// A mission that goes must not keep the player.
void pauseOrResumePlayerControllerAndCameraSystem::switchedOff() { if (playerComponentsPaused && !world().isClosing()) pauseOrPlayPlayerComponents(false); }

void pauseOrResumePlayerControllerAndCameraSystem::getCurrentPlayer(ref<sceneObject> player) {
    if (!currentPlayer) playerComponentsPaused = false;    // nobody is left to give back
    const auto parts = player ? player->get<playerComponentsManager>() : nullptr;
    if (!parts || (playerComponentsPaused && player != currentPlayer)) return;   // who is paused is given back first
    currentPlayer = player;
    playerControllerManager = parts->getPlayerController();
    playerCameraManager = parts->getPlayerCamera();
    playerCameraSceneObject = playerCameraManager ? &playerCameraManager->object() : nullptr;
    const auto eye = playerCameraManager ? playerCameraManager->getMainCamera() : nullptr;
    mainCamera = eye ? &eye->object().transform : nullptr;
    headBobManager = parts->getHeadBob();
    statesManager = parts->getPlayerStatesManager();
    pauseManager = parts->getPauseManager();
    playerInput = parts->getPlayerInputManager();
    mainHeadTrack = parts->getHeadTrack();
    playerAssignedProperly = playerControllerManager != nullptr;
}
void pauseOrResumePlayerControllerAndCameraSystem::findPlayerOnScene() { if (searchPlayerOnSceneIfNotAssigned) getCurrentPlayer(MVX_Utils::findMainPlayerOnScene()); }

void pauseOrResumePlayerControllerAndCameraSystem::pauseOrPlayPlayerComponents(bool state) {
    if (assignPlayerManually && !playerAssignedProperly) getCurrentPlayer(currentPlayer);  // before its own start
    if (!currentPlayer || !playerAssignedProperly) findPlayerOnScene();
    if (!currentPlayer || !playerAssignedProperly || !playerControllerManager) {
        playerComponentsPaused = false;        // nobody is left to give back
        return logWarning("WARNING: no player controller has been assigned to the mission. Make sure to use a trigger to activate the mission or assign the player manually", this);
    }
    if (playerComponentsPaused == state)
        return logInformation(std::string("Trying to ") + (state ? "pause" : "resume") + " the player when it is already " + (state ? "paused" : "resumed") +
                              ", avoiding function call to keep the player in same state", this);
    playerComponentsPaused = state;
    if (state) {                               // giving back follows what was taken
        const auto other = otherPauser();      // it knows what the player did before
        playerIsDriving = playerControllerManager->isPlayerDriving();
        usingDevicePreviously = other ? other->usingDevicePreviously : playerControllerManager->isUsingDevice();
        if (other) headScaleChanged = other->headScaleChanged, figureWasShown = other->figureWasShown, menusUsedDevice = other->menusUsedDevice;
    } else if (const auto other = otherPauser()) {
        attachCamera();
        stopResumePlayerAfterTimeDelay();
        playerControllerManager->letGoAll(this);
        for (const auto thing : {&takenThings::cursor, &takenThings::allHUD, &takenThings::secondaryHUD, &takenThings::vehicleHUD, &takenThings::touchControls, &takenThings::escape})
            (*other).taken.*thing = (*other).taken.*thing || taken.*thing;
        taken = {};
        if (useEventOnResume) eventOnResume();
        return;
    }
    if (playerInput) playerInput->setAvoidInputActiveState(state);
    if (!state) attachCamera();
    pauseCharacter(state);
    if (pauseManager) pauseScreen(state);
    if (playerInput) playerInput->setInputPausedForExternalComponentsState(state);
    stopResumePlayerAfterTimeDelay();
    if (state && resumePlayerAfterDelay) resumePlayerAfterTimeDelay();
    if (!state) {
        if (useEventOnResume) eventOnResume();
        return;
    }
    const auto eye = mainCamera;
    if (cameraIsMoved) detachCamera();
    if (!useEventOnPause) return;
    eventToSendCamera(eye ? ref<sceneObject>(&eye->object()) : nullptr);
    eventOnPause();
}

ref<pauseOrResumePlayerControllerAndCameraSystem> pauseOrResumePlayerControllerAndCameraSystem::otherPauser() const {
    for (const auto& one : world().all<pauseOrResumePlayerControllerAndCameraSystem>())
        if (one != this && one->playerComponentsPaused && one->playerControllerManager == playerControllerManager) return one;
    return {};
}

void pauseOrResumePlayerControllerAndCameraSystem::pauseCharacter(bool state) {
    const auto body = playerControllerManager;
    if (playerIsDriving) {                     // in first person the head is hidden
        if (state && !otherPauser()) headScaleChanged = body->isHeadScaleChanged();
        if (headScaleChanged) body->changeHeadScale(!state);
        return;
    }
    if (!usingDevicePreviously) {
        using held = playerController::held;
        if (mainHeadTrack) mainHeadTrack->setSmoothHeadTrackDisableState(state);
        for (const held what : {held::movement, held::headTracking, held::headBob, held::usingDevice, held::look}) state ? body->hold(what, this) : body->letGo(what, this);
        if (headBobManager) {
            if (state) headBobManager->stopAllHeadbobMovements();
            if (!state || cameraIsMoved) headBobManager->playOrPauseHeadBob(!state);
        }
        if (statesManager) statesManager->checkPlayerStates(false, true, false, true, false, false, true, true);
    }
    checkCharacterMesh(state);
}
void pauseOrResumePlayerControllerAndCameraSystem::checkCharacterMesh(bool state) {
    if (!activatePlayerMeshModel) return;
    if (playerControllerManager->isPlayerOnFirstPerson()) playerControllerManager->showBodyInOwnView(state);
    const auto figure = playerControllerManager->getGravityCenter();
    if (!figure || !usingDevicePreviously) return;
    if (state && !otherPauser()) figureWasShown = figure->object().isActive();
    figure->object().setActive(state || figureWasShown);
}
void pauseOrResumePlayerControllerAndCameraSystem::pauseScreen(bool state) {
    if (state) {
        const bool feet = !playerIsDriving && !usingDevicePreviously;
        taken = {unlockCursor, feet && disableAllPlayerHUD, feet && !disableAllPlayerHUD && disableSecondaryPlayerHUD, playerIsDriving && disableAllPlayerHUD,
                 !usingDevicePreviously && disableTouchControls && pauseManager->isUsingTouchControls(), pauseEscapeMenu};
    }
    if (taken.cursor) {
        pauseManager->showOrHideCursor(state);
        if (state && !otherPauser()) menusUsedDevice = pauseManager->usingDevice;
        pauseManager->usingDeviceState(state || (menusUsedDevice && playerControllerManager->isUsingDevice()));
        pauseManager->usingSubMenuState(state);
    }
    if (taken.vehicleHUD) pauseManager->enableOrDisableVehicleHUD(!state);
    if (taken.allHUD) pauseManager->enableOrDisablePlayerHUD(!state);
    if (taken.secondaryHUD) pauseManager->enableOrDisableSecondaryPlayerHUD(!state);
    if (taken.touchControls) pauseManager->enableOrDisableTouchControlsExternally(!state);
    if (!usingDevicePreviously) pauseManager->enableOrDisableDynamicElementsOnScreen(!state);
    if (taken.escape) pauseManager->setPauseGameInputPausedState(state);
    if (!state) taken = {};
}

void pauseOrResumePlayerControllerAndCameraSystem::resumePlayerAfterTimeDelay() { resumeRoutine = resumeAfterDelay(); }
routine pauseOrResumePlayerControllerAndCameraSystem::resumeAfterDelay() {
    co_await seconds(delayToResumePlayer);
    pauseOrPlayPlayerComponents(false);
}

// The camera

void pauseOrResumePlayerControllerAndCameraSystem::detachCamera() {
    if (!mainCamera || previousCameraParent) return;
    previousCameraParent = mainCamera->parent();
    previousCameraPosition = mainCamera->localPosition();
    mainCamera->setParent({});
}
/// Whoever goes on without a flight has the camera back at once.
void pauseOrResumePlayerControllerAndCameraSystem::attachCamera() {
    cameraRoutine.stop();
    const auto parent = std::exchange(previousCameraParent, nullptr);
    if (!parent || !mainCamera) return;
    mainCamera->setParent(parent);
    mainCamera->setLocalPose(previousCameraPosition, {});
}
void pauseOrResumePlayerControllerAndCameraSystem::resetCameraPosition() { if (cameraIsMoved && previousCameraParent && mainCamera) cameraRoutine = flyCameraBack(); }
routine pauseOrResumePlayerControllerAndCameraSystem::flyCameraBack() {
    setCameraDirection();
    logInformation("new parent " + previousCameraParent->object().name, this);
    mainCamera->setParent(previousCameraParent);
    glide way = glide::atSpeed(distance(mainCamera->position(), previousCameraParent->position()), resetCameraPositionSpeed);
    while (mainCamera) {
        const float share = way.share();
        mainCamera->setLocalPose(lerp(mainCamera->localPosition(), previousCameraPosition, share), lerp(mainCamera->localRotation(), {}, share));
        const bool arrived = angleBetween(mainCamera->localRotation(), {}) < 0.2f && distance(mainCamera->localPosition(), previousCameraPosition) < 0.01f;
        co_await nextFrame();
        if (arrived || way.isLate()) break;
    }
    pauseOrPlayPlayerComponents(false);
}
void pauseOrResumePlayerControllerAndCameraSystem::setCameraDirection() {
    if (!setCameraDirectionAtEnd || !playerCameraManager || !cameraDirection || !pivotDirection) return;
    playerCameraSceneObject->transform.setRotation(cameraDirection->rotation());
    const auto turned = pivotDirection->localRotation();
    if (const auto pivot = playerCameraManager->getPivotCameraTransform()) pivot->setLocalRotation(turned);
    const float pitch = toEuler(turned).x;
    playerCameraManager->setLookAngleValue({0, pitch > 180 ? pitch - 360 : pitch});
}
