#include "ui/menus/pauseOrResumePlayerControllerAndCameraSystem.h"
#include "blocks/glide.h"
#include "blocks/riding.h"
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "character/ik/headTrack.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "platform/graphics/camera.h"

void pauseOrResumePlayerControllerAndCameraSystem::start() { if (assignPlayerManually) getCurrentPlayer(currentPlayer); }
/// A mission that goes must not keep the player.
void pauseOrResumePlayerControllerAndCameraSystem::switchedOff() {
    if (playerComponentsPaused && !world().isClosing()) pauseOrPlayPlayerComponents(false);
}

void pauseOrResumePlayerControllerAndCameraSystem::getCurrentPlayer(ref<sceneObject> player) {
    if (!currentPlayer) playerComponentsPaused = false;    // nobody is left to give back
    const auto parts = player ? player->get<playerComponentsManager>() : nullptr;
    if (!parts || (playerComponentsPaused && player != currentPlayer)) return;   // who is paused is given back first
    currentPlayer = player;
    borrowed.know(player);
    playerControllerManager = borrowed.controller;
    playerCameraManager = borrowed.camera;
    playerCameraSceneObject = playerCameraManager ? &playerCameraManager->object() : nullptr;
    const auto eye = playerCameraManager ? playerCameraManager->getMainCamera() : nullptr;
    mainCamera = eye ? &eye->object().transform : nullptr;
    headBobManager = borrowed.head;
    statesManager = parts->getPlayerStatesManager();
    pauseManager = borrowed.menus;
    playerInput = borrowed.keys;
    mainHeadTrack = borrowed.eyes;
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
    stopResumePlayerAfterTimeDelay();
    if (!state) {
        cameraRoutine.stop();
        if (playerCameraManager && playerCameraManager->returnView(this)) mainCamera->setLocalPose({}, {});
        borrowed.giveBack();
        restOnFoot(false);
        if (useEventOnResume) eventOnResume();
        return;
    }
    takePlayer();
    restOnFoot(true);
    if (resumePlayerAfterDelay) resumePlayerAfterTimeDelay();
    const auto eye = mainCamera;
    if (cameraIsMoved && playerCameraManager) playerCameraManager->lendView(this, nullptr);
    if (!useEventOnPause) return;
    eventToSendCamera(eye ? ref<sceneObject>(&eye->object()) : nullptr);
    eventOnPause();
}

/// A seat or a device has most of what a film would take; who is in another film uses none.
void pauseOrResumePlayerControllerAndCameraSystem::takePlayer() {
    const playerController& body = *playerControllerManager;
    playerIsDriving = body.isPlayerDriving();
    usingDevicePreviously = body.isUsingDevice() && !body.isHeld(playerController::held::busy);
    headScaleChanged = body.isHeadScaleChanged();      // in first person a driver has no head
    const bool onFoot = !playerIsDriving && !usingDevicePreviously;
    borrowed.take({
        .stands = onFoot, .usesThing = false, .restsHead = onFoot, .showsBody = playerIsDriving ? headScaleChanged : activatePlayerMeshModel,
        .closesAllKeys = true, .closesPauseKey = pauseEscapeMenu, .cursor = unlockCursor, .isMenu = unlockCursor,
        .hidesAllHUD = onFoot && disableAllPlayerHUD, .hidesSecondaryHUD = onFoot && disableSecondaryPlayerHUD, .hidesVehicleHUD = playerIsDriving && disableAllPlayerHUD,
        .hidesMarks = !usingDevicePreviously, .hidesTouchControls = !usingDevicePreviously && disableTouchControls}, this);
}
/// What can't be held.
void pauseOrResumePlayerControllerAndCameraSystem::restOnFoot(bool state) {
    if (playerIsDriving || usingDevicePreviously) return;
    if (mainHeadTrack) mainHeadTrack->setSmoothHeadTrackDisableState(state);
    if (headBobManager && cameraIsMoved) headBobManager->playOrPauseHeadBob(!state);
    if (statesManager) statesManager->checkPlayerStates(false, true, false, true, false, false, true, true);
}

void pauseOrResumePlayerControllerAndCameraSystem::resumePlayerAfterTimeDelay() { resumeRoutine = resumeAfterDelay(); }
routine pauseOrResumePlayerControllerAndCameraSystem::resumeAfterDelay() {
    co_await seconds(delayToResumePlayer);
    pauseOrPlayPlayerComponents(false);
}

// The camera

void pauseOrResumePlayerControllerAndCameraSystem::resetCameraPosition() {
    if (!cameraIsMoved || !playerComponentsPaused) return;
    setCameraDirection();
    if (playerCameraManager && playerCameraManager->returnView(this)) cameraRoutine = flyCameraBack();
    else pauseOrPlayPlayerComponents(false);   // another one moves it on
}
routine pauseOrResumePlayerControllerAndCameraSystem::flyCameraBack() {
    const landing way{mainCamera, mainCamera->parent()};
    logInformation("new parent " + way.home->object().name, this);
    glide flight = glide::atSpeed(distance(mainCamera->position(), way.home->position()), resetCameraPositionSpeed);
    while (way.isOnItsWay() && !flight.isLate()) {
        const float share = flight.share();
        mainCamera->setLocalPose(lerp(mainCamera->localPosition(), {}, share), lerp(mainCamera->localRotation(), {}, share));
        const bool arrived = angleBetween(mainCamera->localRotation(), {}) < 0.2f && length(mainCamera->localPosition()) < 0.01f;
        co_await nextFrame();
        if (arrived) break;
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
