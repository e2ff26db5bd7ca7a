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
void pauseOrResumePlayerControllerAndCameraSystem::frame() { dropLeftCamera(); }
/// A mission that goes must not keep the player.
void pauseOrResumePlayerControllerAndCameraSystem::switchedOff() {
    if (world().isClosing()) return;
    dropLeftCamera();
    if (playerComponentsPaused) pauseOrPlayPlayerComponents(false);
}

void pauseOrResumePlayerControllerAndCameraSystem::getCurrentPlayer(ref<sceneObject> player) {
    if (!currentPlayer) playerComponentsPaused = false;    // nobody is left to give back
    const auto parts = player ? player->get<playerComponentsManager>() : nullptr;
    if (!parts || (playerComponentsPaused && player != currentPlayer)) return;   // who is paused is given back first
    dropLeftCamera();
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
    stopResumePlayerAfterTimeDelay();
    if (!state) {
        letGo();
        if (useEventOnResume) eventOnResume();
        return;
    }
    noteWhatPlayerDoes();
    holdPlayer();
    if (resumePlayerAfterDelay) resumePlayerAfterTimeDelay();
    const auto eye = mainCamera;
    if (cameraIsMoved) detachCamera();
    if (!useEventOnPause) return;
    eventToSendCamera(eye ? ref<sceneObject>(&eye->object()) : nullptr);
    eventOnPause();
}

ref<pauseOrResumePlayerControllerAndCameraSystem> pauseOrResumePlayerControllerAndCameraSystem::other(bool movesCamera) const {
    for (const auto& one : world().all<pauseOrResumePlayerControllerAndCameraSystem>())
        if (one != this && one->playerComponentsPaused && one->playerControllerManager == playerControllerManager && (!movesCamera || one->previousCameraParent)) return one;
    return {};
}
/// Whoever is here already knows what it was before.
void pauseOrResumePlayerControllerAndCameraSystem::noteWhatPlayerDoes() {
    const auto body = playerControllerManager;
    const auto figure = body->getGravityCenter();
    const auto before = other();
    playerIsDriving = body->isPlayerDriving();
    usingDevicePreviously = before ? before->usingDevicePreviously : body->isUsingDevice();
    headScaleChanged = before ? before->headScaleChanged : body->isHeadScaleChanged();
    figureWasShown = before ? before->figureWasShown : !figure || figure->object().isActive();
}
void pauseOrResumePlayerControllerAndCameraSystem::holdPlayer() {
    using held = playerController::held;
    if (!playerIsDriving && !usingDevicePreviously)
        for (const held what : {held::movement, held::headTracking, held::headBob, held::usingDevice, held::look}) playerControllerManager->hold(what, this);
    if (playerInput) for (const auto what : {playerInputManager::held::avoidInputActive, playerInputManager::held::inputPausedForExternalComponents}) playerInput->hold(what, this);
    pauseCharacter(true);
    if (pauseManager) holdScreen();
}
void pauseOrResumePlayerControllerAndCameraSystem::holdScreen() {
    using held = menuPause::held;
    const bool onFoot = !playerIsDriving && !usingDevicePreviously;
    const std::initializer_list<std::pair<held, bool>> wishes = {
        {held::cursor, unlockCursor}, {held::device, unlockCursor}, {held::subMenu, unlockCursor}, {held::pauseKey, pauseEscapeMenu},
        {held::vehicleHUD, playerIsDriving && disableAllPlayerHUD}, {held::HUD, onFoot && disableAllPlayerHUD}, {held::secondaryHUD, onFoot && !disableAllPlayerHUD && disableSecondaryPlayerHUD},
        {held::touchControls, !usingDevicePreviously && disableTouchControls}, {held::dynamicElements, !usingDevicePreviously}};
    for (const auto& [what, wanted] : wishes) if (wanted) pauseManager->hold(what, this);
}
void pauseOrResumePlayerControllerAndCameraSystem::letGo() {
    attachCamera();
    playerControllerManager->letGoAll(this);
    if (playerInput) for (const auto what : {playerInputManager::held::avoidInputActive, playerInputManager::held::inputPausedForExternalComponents}) playerInput->hold(what, this, false);
    if (!other()) pauseCharacter(false);
    if (pauseManager) pauseManager->letGoAll(this);
}

/// What can't be held. A seat or a device that was left meanwhile has put the body right itself.
void pauseOrResumePlayerControllerAndCameraSystem::pauseCharacter(bool state) {
    const auto body = playerControllerManager;
    if (playerIsDriving) {                     // in first person the head is hidden
        if (headScaleChanged && (state || body->isPlayerDriving())) body->changeHeadScale(!state);
        return;
    }
    if (!usingDevicePreviously) {
        if (mainHeadTrack) mainHeadTrack->setSmoothHeadTrackDisableState(state);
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
    const auto body = playerControllerManager;
    if (body->isPlayerOnFirstPerson()) body->showBodyInOwnView(state);
    const auto figure = body->getGravityCenter();
    if (figure && usingDevicePreviously) figure->object().setActive(state || figureWasShown || !body->isUsingDevice());
}

void pauseOrResumePlayerControllerAndCameraSystem::resumePlayerAfterTimeDelay() { resumeRoutine = resumeAfterDelay(); }
routine pauseOrResumePlayerControllerAndCameraSystem::resumeAfterDelay() {
    co_await seconds(delayToResumePlayer);
    pauseOrPlayPlayerComponents(false);
}

// The camera

/// Of several that move it, all know where it belongs, and the last one brings it there.
void pauseOrResumePlayerControllerAndCameraSystem::detachCamera() {
    if (!mainCamera || previousCameraParent) return;
    const auto mover = other(true);
    previousCameraParent = mover ? mover->previousCameraParent : mainCamera->parent();
    previousCameraPosition = mover ? mover->previousCameraPosition : mainCamera->localPosition();
    mainCamera->setParent({});
}
/// Whoever goes on without a flight has the camera back at once.
void pauseOrResumePlayerControllerAndCameraSystem::attachCamera() {
    cameraRoutine.stop();
    const auto parent = std::exchange(previousCameraParent, nullptr);
    if (!parent || !mainCamera || other(true)) return;
    mainCamera->setParent(parent);
    mainCamera->setLocalPose(previousCameraPosition, {});
}
/// It went with a player who was destroyed, but hangs below nobody.
void pauseOrResumePlayerControllerAndCameraSystem::dropLeftCamera() { if (mainCamera && !playerCameraManager && !mainCamera->parent()) world().destroy(&mainCamera->object()); }
void pauseOrResumePlayerControllerAndCameraSystem::resetCameraPosition() {
    if (!cameraIsMoved || !playerComponentsPaused) return;
    if (previousCameraParent && mainCamera && !other(true)) cameraRoutine = flyCameraBack();
    else pauseOrPlayPlayerComponents(false);   // another one moves it on
}
routine pauseOrResumePlayerControllerAndCameraSystem::flyCameraBack() {
    setCameraDirection();
    logInformation("new parent " + previousCameraParent->object().name, this);
    mainCamera->setParent(previousCameraParent);
    glide way = glide::atSpeed(distance(mainCamera->position(), previousCameraParent->position()), resetCameraPositionSpeed);
    while (mainCamera && mainCamera->parent() == previousCameraParent) {   // or another film takes it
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
