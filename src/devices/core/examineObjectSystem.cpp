#include "devices/core/examineObjectSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/lookInput.h"
#include "character/locomotion/playerControllerHeld.h"
#include "devices/core/examineObjectSystemPlayerManagement.h"
#include "devices/core/moveDeviceToCamera.h"
#include "input/playerInputManager.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"

void examineObjectSystem::created() {
    if (!objectTransform) objectTransform = &object().transform;
    assignMissing(object(), moveDeviceToCameraManager, electronicDeviceManager, mainCollider, mainAudioSource);
}

void examineObjectSystem::connectToPlayer() {
    if (electronicDeviceManager && electronicDeviceManager->getCurrentPlayer()) currentPlayer = electronicDeviceManager->getCurrentPlayer();
    usingDevicesManager = partOf(currentPlayer, &playerComponentsManager::mainUsingDevicesSystem);
    playerInput = partOf(currentPlayer, &playerComponentsManager::mainPlayerInputManager);
    examineObjectSystemPlayerManager = partOf(currentPlayer, &playerComponentsManager::mainExamineObjectSystemPlayerManagement);
    if (examineObjectSystemPlayerManager) examineObjectSystemPlayerManager->setcurrentExanimeObject(this);
    deviceCamera = usingDevicesManager ? usingDevicesManager->getExaminateDevicesCamera() : nullptr;
    if (objectUsesCanvas && mainCanvas) mainCanvas->setDrawnBy(deviceCamera);
}

void examineObjectSystem::setExamineDeviceState(bool state) {
    if (state == usingDevice) return;
    usingDevice = state;
    touching = false;
    rotatingFinger_ = -1;
    if (state) connectToPlayer();
    else {
        showExamineMessage(false);
        rotationPaused = false;
        pauseOrResumePlayerInteractionButton(false);
    }
    if (activateActionScreen && playerInput) playerInput->enableOrDisableActionScreen(actionScreenName, state);
    if (examineObjectSystemPlayerManager) examineObjectSystemPlayerManager->setExaminingObjectState(state);
}

void examineObjectSystem::switchedOff() {
    if (!world().isClearing()) setExamineDeviceState(false);
}

void examineObjectSystem::showExamineMessage(bool state) {
    if (!state && !showingMessage) return;
    showingMessage = state;
    if (state) connectToPlayer();
    if (!usingDevicesManager) return;
    if (state) showText(examineMessage, 0);
    else usingDevicesManager->stopShowObjectMessage();
}

/// Words without a time stay until they are sent away, or the thing is.
void examineObjectSystem::showText(const std::string& text, float duration) {
    if (!usingDevicesManager) return;
    usingDevicesManager->checkShowObjectMessage(text, duration);
    showingMessage = duration <= 0;
}

// Turning

void examineObjectSystem::frame() {
    if (hasUseJustEnded()) setExamineDeviceState(false);
    if (!usingDevice) return;
    for (const touchRecord& touch : std::vector(userTouches())) {
        if (touch.phase == touchPhase::Began && rotatingFinger_ < 0 && !isOnCanvasTrigger(touch.position)) {
            rotatingFinger_ = touch.fingerId;
            lastFingerPosition_ = touch.position;
        } else if (touch.fingerId != rotatingFinger_) continue;
        else if (touch.phase == touchPhase::Ended || touch.phase == touchPhase::Canceled) rotatingFinger_ = -1;
        else rotateByDrag(touch);
    }
    touching = rotatingFinger_ >= 0;
}

/// A ray from the eyes: what lies there may be a sheet that takes the press.
bool examineObjectSystem::isOnCanvasTrigger(vector2 pixels) const {
    if (!objectUsesCanvas || !useTriggerOnTopOfCanvas || !triggerOnTopOfCanvas || !deviceCamera) return false;
    const ray pointerRay = deviceCamera->screenRay(pixels);
    rayHit hit;
    return castRay(pointerRay.origin, pointerRay.direction, hit, 20, layerMask::all) && hit.object == triggerOnTopOfCanvas;
}

/// A mouse or a stick turns it by the look. On a touch screen the zone for that is off
/// here, so the finger's own way counts: the screen's height is 50 units of the look.
void examineObjectSystem::rotateByDrag(const touchRecord& finger) {
    const vector2 fingerDelta = (finger.position - std::exchange(lastFingerPosition_, finger.position)) * (50 / screenSize().y);
    if (!canTurn() || !playerInput || !deviceCamera) return;
    const vector2 look = playerInput->isUsingTouchControls()
            ? fingerDelta
            : lookDeltaFor(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), inputFrameTime());
    const vector2 degrees = look * (rotationSpeed * degreesToRadians * 10);
    const transform& eye = deviceCamera->object().transform;
    const rotation yaw = rotation::about(eye.up(), horizontalRotationEnabled ? -degrees.x : 0),
                   pitch = rotation::about(eye.right(), verticalRotationEnabled ? degrees.y : 0);
    objectTransform->setRotation(pitch * yaw * objectTransform->rotation());
}

void examineObjectSystem::inputSetZoomValue(bool zoomIn) {
    if (canTurn() && zoomCanBeUsed && moveDeviceToCameraManager) moveDeviceToCameraManager->changeDeviceZoom(zoomIn);
}

void examineObjectSystem::inputResetRotation() {
    if (canTurn() && zoomCanBeUsed && moveDeviceToCameraManager) moveDeviceToCameraManager->resetRotation();
}

void examineObjectSystem::inputResetRotationAndPosition() {
    if (canTurn() && zoomCanBeUsed && moveDeviceToCameraManager) moveDeviceToCameraManager->resetRotationAndPosition();
}

// Leaving

void examineObjectSystem::stopExamineDevice() {
    if (usingDevicesManager && usingDevicesManager->isUsing(&object())) usingDevicesManager->useDevice();
}

void examineObjectSystem::disableInteraction(bool removeFromList) {
    if (moveDeviceToCameraManager) moveDeviceToCameraManager->setIgnoreDeviceTriggerEnabledState(true);
    if (mainCollider) mainCollider->setEnabled(false);
    if (removeFromList && usingDevicesManager) usingDevicesManager->removeDeviceFromListExternalCall(&object());
}

void examineObjectSystem::disableAndRemoveExamineDevice() { disableInteraction(true); }

void examineObjectSystem::pauseOrResumePlayerInteractionButton(bool state) {
    if (const auto controller = partOf(currentPlayer, &playerComponentsManager::mainPlayerController))
        controller->hold({playerController::held::useKey}, this, state && usingDevice);
}

// Its places

void examineObjectSystem::setExaminePlaceEnabledState(ref<transform> examinePlaceToCheck) {
    const auto found =
            std::ranges::find(examinePlaceList, examinePlaceToCheck, [](const auto& place) { return place->examinePlaceTransform; });
    if (found != examinePlaceList.end()) (*found)->elementPlaceDisabled = true;
}

void examineObjectSystem::checkExaminePlaceInfo(ref<transform> examinePlaceToCheck) {
    const auto found = std::ranges::find_if(examinePlaceList,
            [&](const auto& place) { return !place->elementPlaceDisabled && place->examinePlaceTransform == examinePlaceToCheck; });
    if (found == examinePlaceList.end()) return;
    if (pressPlacesInOrder && found - examinePlaceList.begin() != currentPlacePressedIndex) {
        const bool isSolved = currentPlacePressedIndex >= std::ssize(examinePlaceList);
        for (int i = 0; i < currentPlacePressedIndex && !isSolved; ++i)
            if (examinePlaceList[i]->disableElementPlaceAfterPress) examinePlaceList[i]->elementPlaceDisabled = false;
        currentPlacePressedIndex = 0;
        if (useIncorrectPlacePressedMessage) showText(incorrectPlacePressedMessage, incorrectPlacePressedMessageDuration);
        return;
    }
    if (pressPlacesInOrder) ++currentPlacePressedIndex;
    pressPlace(*found);
}

void examineObjectSystem::pressPlace(const shared<examinePlaceInfo>& place) {
    const ref<component> self = this;
    const shared<examinePlaceInfo> info = place;  // the events may do anything
    if (info->showMessageOnPress) showText(info->messageOnPress, info->messageDuration);
    if (info->stopUseObjectOnPress) stopExamineDevice();
    if (!self) return;
    if (info->disableObjectInteractionOnPress) disableInteraction(info->removeObjectFromDevicesList);
    if (info->useEventOnPress) {
        if (info->sendPlayerOnEvent) info->eventToSendPlayer(currentPlayer);
        info->eventOnPress();
    }
    if (!self) return;
    if (info->resumePlayerInteractionButtonOnPress) pauseOrResumePlayerInteractionButton(false);
    if (info->pausePlayerInteractionButtonOnPress) pauseOrResumePlayerInteractionButton(true);
    if (info->disableElementPlaceAfterPress) info->elementPlaceDisabled = true;
    if (info->useSoundOnPress && mainAudioSource) mainAudioSource->playOnce(info->soundOnPress);
}
