/*
 * Hides a player in a fixed place and turns his input into looking, moving the view and zooming
 * while he is inside. checkIfDetected decides beforehand whether the device can be used;
 * enableOrDisableHideState then calls hide or leave. Both finish with applyHideState, which reads
 * hidingCharacter, so the flag has to be set before that call. While it is true, frame first ends
 * hiding if the player is gone or found, then renews his invisibility, and last updates the view
 * if the camera is free. The pose saved in start is the centre from which the view's offsets are
 * measured.
 */
#include "npc/brain/hideCharacterFixedPlaceSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/getFrom.h"
#include "blocks/lookInput.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/moveCameraToDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/playerInputManager.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/hideCharacterFixedPlaceSystemPlayerManagement.h"

using held = playerController::held;

void hideCharacterFixedPlaceSystem::start() {
    assignMissing(object(), deviceAdapter, cameraMover);
    // deltaAngle gives a signed angle: a camera tilted to 350 degrees is stored as -10.
    if (cameraTransform) originalCameraRotationX = deltaAngle(0, cameraTransform->localEulerAngles().x);
    if (!pivotTransform) return;
    originalPivotRotationY = deltaAngle(0, pivotTransform->localEulerAngles().y);
    originalCameraLocalPosition = pivotTransform->localPosition();
}

void hideCharacterFixedPlaceSystem::setCurrentPlayer(ref<sceneObject> player) {
    currentPlayer = player;
    controller = partOf(player, &playerComponentsManager::mainPlayerController);
    cameraController = partOf(player, &playerComponentsManager::mainPlayerCamera);
    input = partOf(player, &playerComponentsManager::mainPlayerInputManager);
    usingDevicesManager = partOf(player, &playerComponentsManager::mainUsingDevicesSystem);
    playerHidingManager = getFrom<hideCharacterFixedPlaceSystemPlayerManagement>(player);
}

// In and out

bool hideCharacterFixedPlaceSystem::isPlayerDetected() const {
    const auto faction = partOf(currentPlayer, &playerComponentsManager::mainCharacterFactionManager);
    return faction && faction->isCharacterDetectedAsEnemyByOtherFaction(currentPlayer);
}

void hideCharacterFixedPlaceSystem::checkIfDetected() {
    // While someone hides, the check is skipped, so the device isn't disabled for a player who
    // wants to get out.
    if (hidingCharacter || !deviceAdapter) return;
    // If the device has no current player, the one from the last call is checked again.
    if (const auto player = deviceAdapter->getCurrentPlayer()) setCurrentPlayer(player);
    if (!currentPlayer) return;
    characterIsDetected = isPlayerDetected();
    deviceAdapter->setDeviceCanBeUsedState(!characterIsDetected);
}

void hideCharacterFixedPlaceSystem::hide() {
    // This is the result of the last checkIfDetected; detection isn't tested anew here.
    if (characterIsDetected) return;
    if (deviceAdapter) setCurrentPlayer(deviceAdapter->getCurrentPlayer());
    // Without a controller hidingCharacter stays false, so the next use tries to hide again
    // instead of leaving.
    if (!controller) return;
    hidingCharacter = true;
    if (playerHidingManager) playerHidingManager->setcurrentFixedHideSystem(this);
    // With setHiddenFov the zoom starts from the value that the camera is about to reach, not from
    // its present one.
    if (cameraController) currentFovValue = setHiddenFov ? hiddenFov : cameraController->getMainCameraCurrentFov();
    if (cameraController && cameraController->isCameraTypeFree() && setHiddenFov) cameraController->setMainCameraFov(hiddenFov, zoomSpeed);
    if (const auto states = partOf(currentPlayer, &playerComponentsManager::mainPlayerStatesManager)) states->checkPlayerStates();
    // Each hold is taken in the name of this place, so leave can release them with letGoAll
    // without knowing which were taken. With checkIfDetectedWhileHidden these three aren't held.
    if (!checkIfDetectedWhileHidden) controller->hold({held::capsule, held::gravity, held::groundCheck}, this);
    if (cameraMover && cameraMover->disablePlayerMeshSceneObject) controller->hold(held::body, this);  // hidden in split screen, too
    applyHideState();
}

void hideCharacterFixedPlaceSystem::leave() {
    hidingCharacter = false;
    if (cameraController && cameraController->isCameraTypeFree()) cameraController->setOriginalCameraFov();
    if (controller) controller->letGoAll(this);
    applyHideState();
}

void hideCharacterFixedPlaceSystem::applyHideState() {
    updateVisibilityToAI();
    resetCameraInputValues();
    callHideSignals();
    if (playerHidingManager) playerHidingManager->setPlayerHidingState(hidingCharacter);
    if (activateActionScreen && input) input->enableOrDisableActionScreen(actionScreenName, hidingCharacter);
}

void hideCharacterFixedPlaceSystem::updateVisibilityToAI() {
    if (controller) controller->setVisibleToAIState(!hidingCharacter);
    setCharacterState();
}

void hideCharacterFixedPlaceSystem::switchedOff() {
    // Whoever is inside has to be let go, or he would stay invisible to AI with parts of his
    // controller held. This is skipped when the whole world is being cleared.
    if (hidingCharacter && !world().isClearing()) leave();
}

void hideCharacterFixedPlaceSystem::setCharacterState() {
    if (useCharacterStateIcon && controller)
        controller->setCharacterStateIcon(hidingCharacter ? notVisibleCharacterStateName : visibleCharacterStateName);
}

// The routine has its own copy of hidden, so after the delay the event still matches the state at
// the time of the call, even if hidingCharacter has changed since.
routine hideCharacterFixedPlaceSystem::callVisibilityEvent(bool hidden) {
    const float delay = hidden ? hideEventDelay : visibleEventDelay;
    co_await seconds(delay);
    (hidden ? hidenEvent : visbleEvent)();
}

void hideCharacterFixedPlaceSystem::showUnableToHideMessage() {
    if (useMessageWhenUnableToHide && usingDevicesManager)
        usingDevicesManager->checkShowObjectMessage(unableToHideMessage, showMessageTime);
}

// The view out of it

void hideCharacterFixedPlaceSystem::frame() {
    if (!hidingCharacter) return;
    const bool isPlayerGone = !currentPlayer || !currentPlayer->isActiveInScene();
    if (isPlayerGone || (checkIfDetectedWhileHidden && isPlayerDetected())) {
        if (deviceAdapter) deviceAdapter->stopUseDeviceToPlayer();  // which calls `leave`
        // Needed when there is no device, or when stopping it didn't lead to leave; otherwise the
        // flag is already false.
        if (hidingCharacter) leave();
        return;
    }
    if (controller && controller->isCharacterInVisibleState()) updateVisibilityToAI();  // a `hideFromEnemiesSystem` made him visible
    const bool canLook = cameraController && cameraController->isCameraTypeFree();
    // The view stands still when no frame time passes, and while cameraMover moves the camera,
    // since acceptsInput is false then.
    if (frameTime() > 0 && canLook && input && acceptsInput()) {
        updateLook();
        moveView();
        updateZoom();
    }
}

// Jumps to the centre without smoothing. The zoom states are dropped because a key released after
// leaving is ignored by acceptsZoom, and would otherwise still zoom at the next visit.
void hideCharacterFixedPlaceSystem::resetCameraInputValues() {
    currentLookAngle = currentMoveCameraPosition = {};
    increaseZoom = decreaseZoom = false;
    if (cameraTransform) cameraTransform->setLocalEulerAngles({originalCameraRotationX, 0, 0});
    if (pivotTransform) pivotTransform->setLocalPose(originalCameraLocalPosition, rotation::fromEuler(0, originalPivotRotationY, 0));
}

/// The share of the way to go in this frame, for exponential smoothing at any frame rate.
static float smoothingFactor(float speed) { return 1 - std::exp(-speed * inputFrameTime()); }

void hideCharacterFixedPlaceSystem::updateLook() {
    const vector2 lookDelta = cameraCanRotate
            ? lookDeltaFor(input->getPlayerMouseAxis(), input->getPlayerMouseMotion(), inputFrameTime()) * rotationSpeed
            : vector2();
    // The ranges are named after the axis of rotation: sideways input turns the pivot about y, so
    // rangeAngleY limits it.
    currentLookAngle.x = clamp(currentLookAngle.x + lookDelta.x, rangeAngleY.x, rangeAngleY.y);
    // Vertical input is subtracted: 5 degrees of it from the centre give a pitch of -5.
    currentLookAngle.y = clamp(currentLookAngle.y - lookDelta.y, rangeAngleX.x, rangeAngleX.y);
    // Any look input restarts the wait. Once it is over, only the target angle returns to zero;
    // the smoothing below brings the view back.
    if (lookDelta != vector2()) lastTimeSpringRotation.setToNow();
    else if (useSpringRotation && canResetCameraRotation && lastTimeSpringRotation.hasElapsed(springRotationDelay)) currentLookAngle = {};
    // At speed 5 a frame of 0.02 s covers about 9.5% of the remaining way, and two frames of 0.01
    // s cover the same in total.
    const float factor = smoothingFactor(smoothCameraRotationSpeed);
    if (cameraTransform)
        cameraTransform->setLocalRotation(lerp(cameraTransform->localRotation(),
                rotation::fromEuler(originalCameraRotationX + currentLookAngle.y, 0, 0), factor));
    if (pivotTransform)
        pivotTransform->setLocalRotation(lerp(pivotTransform->localRotation(),
                rotation::fromEuler(0, originalPivotRotationY + currentLookAngle.x, 0), factor));
}

void hideCharacterFixedPlaceSystem::moveView() {
    if (!cameraCanMove || !pivotTransform) return;
    const vector2 moveInput = input->getPlayerMovementAxis();
    vector2& offset = currentMoveCameraPosition;
    // At full input and speed 10, a frame of 0.02 s adds 10, which the default limits cut to 2.
    // The pivot then follows at smoothMoveCameraSpeed, so at 5 units a second it needs 0.4 s.
    offset += moveInput * (moveCameraSpeed * inputFrameTime() / 0.02f);
    offset = {clamp(offset.x, moveCameraLimitsX.x, moveCameraLimitsX.y), clamp(offset.y, moveCameraLimitsY.x, moveCameraLimitsY.y)};
    if (moveInput != vector2()) lastTimeSpringMovement.setToNow();
    else if (useSpringMovement && canResetCameraPosition && lastTimeSpringMovement.hasElapsed(springMovementDelay)) offset = {};
    // The offset is turned by the original yaw, not the current one, so its direction doesn't
    // depend on where the player looks.
    const vector3 position =
            originalCameraLocalPosition + rotation::fromEuler(0, originalPivotRotationY, 0) * vector3(offset.x, offset.y, 0);
    pivotTransform->setLocalPosition(moveToward(pivotTransform->localPosition(), position, smoothMoveCameraSpeed * inputFrameTime()));
}

void hideCharacterFixedPlaceSystem::updateZoom() {
    if (!zoomEnabled) return;
    // While the camera is still changing its own field of view, as it may after hide, that value
    // is followed instead of overwritten.
    if (cameraController->fieldOfViewChanging) {
        currentFovValue = cameraController->getMainCameraCurrentFov();
        return;
    }
    // A turn of the wheel zooms for 0.1 s in total at any frame rate: frames of 0.03 s use 0.03
    // three times and then the last 0.01. At zoomSpeed 10 that makes 1 degree.
    const float zoomTime = mouseWheelUsedPreviously ? std::min(inputFrameTime(), wheelZoomTimeLeft) : inputFrameTime(),
                fovChange = zoomSpeed * zoomTime;
    // maxZoom is the lower limit, since a narrower view is a closer one. If both directions are
    // set they cancel out.
    currentFovValue = clamp(currentFovValue + (decreaseZoom ? fovChange : 0) - (increaseZoom ? fovChange : 0), maxZoom, minZoom);
    cameraController->quickChangeFovValue(currentFovValue);
    wheelZoomTimeLeft -= zoomTime;
    if (mouseWheelUsedPreviously && wheelZoomTimeLeft <= 0) mouseWheelUsedPreviously = increaseZoom = decreaseZoom = false;
}

// Its keys

bool hideCharacterFixedPlaceSystem::acceptsInput() const { return hidingCharacter && !(cameraMover && cameraMover->isCameraMoving()); }

void hideCharacterFixedPlaceSystem::changeResetCameraTransfrom() {
    // Each flag is flipped on its own, so a place that starts with one true and one false keeps
    // them opposite.
    canResetCameraRotation = !canResetCameraRotation;
    canResetCameraPosition = !canResetCameraPosition;
    lastTimeSpringRotation.clear();
    lastTimeSpringMovement.clear();
}

void hideCharacterFixedPlaceSystem::inputSetZoomValueByMouseWheel(bool state) {
    if (!acceptsZoom()) return;
    (state ? increaseZoom : decreaseZoom) = true;
    (state ? decreaseZoom : increaseZoom) = false;
    // A second turn sets the time back to 0.1 s instead of adding to it: after 0.04 s it makes
    // 0.14 s in total, not 0.2.
    wheelZoomTimeLeft = 0.1f;
    mouseWheelUsedPreviously = true;
}
