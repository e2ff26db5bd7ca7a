#include "ui/menus/pauseOrResumePlayerControllerAndCameraSystem.h"
#include "blocks/easedMove.h"
#include "blocks/reparent.h"
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/headTrack.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "platform/graphics/camera.h"

void pauseOrResumePlayerControllerAndCameraSystem::start() {
    if (assignPlayerManually) getCurrentPlayer(currentPlayer);
}

/// A mission that ends must not leave the player paused.
void pauseOrResumePlayerControllerAndCameraSystem::switchedOff() {
    if (playerComponentsPaused && !world().isClearing()) pauseOrPlayPlayerComponents(false);
}

void pauseOrResumePlayerControllerAndCameraSystem::getCurrentPlayer(ref<sceneObject> player) {
    if (!currentPlayer) playerComponentsPaused = false;  // nobody is left to give back
    const auto parts = player ? player->get<playerComponentsManager>() : nullptr;
    if (!parts || (playerComponentsPaused && player != currentPlayer)) return;  // who is paused is given back first
    currentPlayer = player;
    borrowed.setPlayer(player);
    playerControllerManager = borrowed.controller;
    playerCameraManager = borrowed.camera;
    playerCameraSceneObject = playerCameraManager ? &playerCameraManager->object() : nullptr;
    const auto viewCamera = playerCameraManager ? playerCameraManager->getMainCamera() : nullptr;
    mainCamera = viewCamera ? &viewCamera->object().transform : nullptr;
    headBobManager = borrowed.headBobbing;
    statesManager = parts->getPlayerStatesManager();
    pauseManager = borrowed.pauseManager;
    playerInput = borrowed.input;
    mainHeadTrack = borrowed.headTracking;
    playerAssignedProperly = playerControllerManager != nullptr;
}

void pauseOrResumePlayerControllerAndCameraSystem::findPlayerOnScene() {
    if (searchPlayerOnSceneIfNotAssigned) getCurrentPlayer(MVX_Utils::findMainPlayerOnScene());
}

void pauseOrResumePlayerControllerAndCameraSystem::pauseOrPlayPlayerComponents(bool state) {
    if (assignPlayerManually && !playerAssignedProperly) getCurrentPlayer(currentPlayer);  // before its own start
    if (!currentPlayer || !playerAssignedProperly) findPlayerOnScene();
    if (!currentPlayer || !playerAssignedProperly || !playerControllerManager) {
        playerComponentsPaused = false;  // nobody is left to give back
        return logWarning(
                "WARNING: no player controller has been assigned to the mission. Make sure to use a trigger to activate the mission or assign the player manually",
                this);
    }
    if (playerComponentsPaused == state)
        return logInformation(std::string("Trying to ") + (state ? "pause" : "resume") + " the player when it is already "
                        + (state ? "paused" : "resumed") + ", avoiding function call to keep the player in same state",
                this);
    playerComponentsPaused = state;
    stopResumePlayerAfterTimeDelay();
    if (!state) {
        cameraRoutine.stop();
        if (playerCameraManager && playerCameraManager->returnCamera(this)) mainCamera->setLocalPose({}, {});
        borrowed.release();
        setOnFootPartsPaused(false);
        if (useEventOnResume) eventOnResume();
        return;
    }
    borrowPlayer();
    setOnFootPartsPaused(true);
    if (resumePlayerAfterDelay) resumePlayerAfterTimeDelay();
    const auto cameraTransform = mainCamera;
    if (cameraIsMoved && playerCameraManager) playerCameraManager->lendCamera(this, nullptr);
    if (!useEventOnPause) return;
    eventToSendCamera(cameraTransform ? ref<sceneObject>(&cameraTransform->object()) : nullptr);
    eventOnPause();
}

/// A vehicle's seat or a device holds most of this already. Who is paused by another cutscene uses no device.
void pauseOrResumePlayerControllerAndCameraSystem::borrowPlayer() {
    const playerController& controller = *playerControllerManager;
    playerIsDriving = controller.isPlayerDriving();
    usingDevicePreviously = controller.isUsingDevice() && !controller.isHeld(playerController::held::busy);
    headScaleChanged = controller.isHeadScaleChanged();  // in first person a driver has no head
    const bool onFoot = !playerIsDriving && !usingDevicePreviously;
    borrowed.borrow({.freezesPlayer = onFoot,
                            .usesDevice = false,
                            .stopsHeadTracking = onFoot,
                            .showsBody = playerIsDriving ? headScaleChanged : activatePlayerMeshModel,
                            .blocksAllInput = true,
                            .blocksPauseKey = pauseEscapeMenu,
                            .showsCursor = unlockCursor,
                            .countsAsMenu = unlockCursor,
                            .hidesAllHUD = onFoot && disableAllPlayerHUD,
                            .hidesSecondaryHUD = onFoot && disableSecondaryPlayerHUD,
                            .hidesVehicleHUD = playerIsDriving && disableAllPlayerHUD,
                            .hidesDynamicElements = !usingDevicePreviously,
                            .hidesTouchControls = !usingDevicePreviously && disableTouchControls},
            this);
}

/// What can't be held.
void pauseOrResumePlayerControllerAndCameraSystem::setOnFootPartsPaused(bool state) {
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
    if (playerCameraManager && playerCameraManager->returnCamera(this)) cameraRoutine = flyCameraBack();
    else pauseOrPlayPlayerComponents(false);  // another one moves it on
}

routine pauseOrResumePlayerControllerAndCameraSystem::flyCameraBack() {
    const snapOnScopeExit snapBack{mainCamera, mainCamera->parent()};
    logInformation("new parent " + snapBack.parent->object().name, this);
    easedMove easing = easedMove::atSpeed(distance(mainCamera->position(), snapBack.parent->position()), resetCameraPositionSpeed);
    while (snapBack.isStillAttached() && !easing.isOverdue()) {
        const float fraction = easing.nextLerpFactor();
        mainCamera->setLocalPose(lerp(mainCamera->localPosition(), {}, fraction), lerp(mainCamera->localRotation(), {}, fraction));
        const bool arrived = angleBetween(mainCamera->localRotation(), {}) < 0.2f && length(mainCamera->localPosition()) < 0.01f;
        co_await nextFrame();
        if (arrived) break;
    }
    pauseOrPlayPlayerComponents(false);
}

void pauseOrResumePlayerControllerAndCameraSystem::setCameraDirection() {
    if (!setCameraDirectionAtEnd || !playerCameraManager || !cameraDirection || !pivotDirection) return;
    transform& rig = playerCameraSceneObject->transform;  // it stands as its player does, who may be on a wall
    const vector3 up = rig.up(), ahead = projectOnPlane(cameraDirection->forward(), up);
    rig.setRotation(length(ahead) > 0.001f ? rotation::looking(ahead, up) : alignedToNormal(up, *cameraDirection));
    const auto pivotRotation = pivotDirection->localRotation();
    if (const auto pivot = playerCameraManager->getPivotCameraTransform()) pivot->setLocalRotation(pivotRotation);
    const float pitch = toEuler(pivotRotation).x;
    playerCameraManager->setLookAngleValue({0, pitch > 180 ? pitch - 360 : pitch});
}
