#include "devices/core/examineObjectSystem.h"
#include "blocks/fill.h"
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
    fillFrom(object(), moveDeviceToCameraManager, electronicDeviceManager, mainCollider, mainAudioSource);
}
void examineObjectSystem::getPlayerComponents() {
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
    finger_ = -1;
    if (state) getPlayerComponents();
    else {
        showExamineMessage(false);
        rotationPaused = false;
        pauseOrResumePlayerInteractionButton(false);
    }
    if (activateActionScreen && playerInput) playerInput->enableOrDisableActionScreen(actionScreenName, state);
    if (examineObjectSystemPlayerManager) examineObjectSystemPlayerManager->setExaminingObjectState(state);
}
void examineObjectSystem::switchedOff() { if (!world().isClosing()) setExamineDeviceState(false); }
void examineObjectSystem::showExamineMessage(bool state) {
    if (!state && !showingMessage) return;
    showingMessage = state;
    if (state) getPlayerComponents();
    if (!usingDevicesManager) return;
    if (state) say(examineMessage, 0);
    else usingDevicesManager->stopShowObjectMessage();
}
/// Words without a time stay until they are sent away, or the thing is.
void examineObjectSystem::say(const std::string& words, float time) {
    if (!usingDevicesManager) return;
    usingDevicesManager->checkShowObjectMessage(words, time);
    showingMessage = time <= 0;
}

// Turning

void examineObjectSystem::frame() {
    if (useIsOver()) setExamineDeviceState(false);
    if (!usingDevice) return;
    for (const touchRecord& its : std::vector(pointers())) {
        if (its.phase == touchPhase::Began && finger_ < 0 && !isOnTrigger(its.position)) {
            finger_ = its.fingerId;
            fingerWas_ = its.position;
        } else if (its.fingerId != finger_) continue;
        else if (its.phase == touchPhase::Ended || its.phase == touchPhase::Canceled) finger_ = -1;
        else turn(its);
    }
    touching = finger_ >= 0;
}
/// A ray from the eyes: what lies there may be a sheet that takes the press.
bool examineObjectSystem::isOnTrigger(vector2 pixels) const {
    if (!objectUsesCanvas || !useTriggerOnTopOfCanvas || !triggerOnTopOfCanvas || !deviceCamera) return false;
    const ray view = deviceCamera->screenRay(pixels);
    rayHit hit;
    return castRay(view.origin, view.direction, hit, 20, layerMask::all) && hit.object == triggerOnTopOfCanvas;
}
/// By the look; at a device the zone for it is off, so a finger counts by its own way: across the screen's height like half a metre of a mouse.
void examineObjectSystem::turn(const touchRecord& finger) {
    const vector2 way = (finger.position - std::exchange(fingerWas_, finger.position)) * (50 / screenSize().y);
    if (!canTurn() || !playerInput || !deviceCamera) return;
    const vector2 look = playerInput->isUsingTouchControls() ? way : lookInput(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), handTime());
    const vector2 degrees = look * (rotationSpeed * degreesToRadians * 10);
    const transform& eye = deviceCamera->object().transform;
    const rotation aside = rotation::about(eye.up(), horizontalRotationEnabled ? -degrees.x : 0), over = rotation::about(eye.right(), verticalRotationEnabled ? degrees.y : 0);
    objectTransform->setRotation(over * aside * objectTransform->rotation());
}
void examineObjectSystem::inputSetZoomValue(bool zoomIn) { if (canTurn() && zoomCanBeUsed && moveDeviceToCameraManager) moveDeviceToCameraManager->changeDeviceZoom(zoomIn); }
void examineObjectSystem::inputResetRotation() { if (canTurn() && zoomCanBeUsed && moveDeviceToCameraManager) moveDeviceToCameraManager->resetRotation(); }
void examineObjectSystem::inputResetRotationAndPosition() { if (canTurn() && zoomCanBeUsed && moveDeviceToCameraManager) moveDeviceToCameraManager->resetRotationAndPosition(); }

// Leaving

void examineObjectSystem::stopExamineDevice() { if (usingDevicesManager && usingDevicesManager->isUsing(&object())) usingDevicesManager->useDevice(); }
void examineObjectSystem::disableInteraction(bool leavesList) {
    if (moveDeviceToCameraManager) moveDeviceToCameraManager->setIgnoreDeviceTriggerEnabledState(true);
    if (mainCollider) mainCollider->setEnabled(false);
    if (leavesList && usingDevicesManager) usingDevicesManager->removeDeviceFromListExternalCall(&object());
}
void examineObjectSystem::disableAndRemoveExamineDevice() { disableInteraction(true); }
void examineObjectSystem::pauseOrResumePlayerInteractionButton(bool state) {
    if (const auto body = partOf(currentPlayer, &playerComponentsManager::mainPlayerController)) body->hold({playerController::held::useKey}, this, state && usingDevice);
}

// Its places

void examineObjectSystem::setExaminePlaceEnabledState(ref<transform> examinePlaceToCheck) {
    const auto its = std::ranges::find(examinePlaceList, examinePlaceToCheck, [](const auto& place) { return place->examinePlaceTransform; });
    if (its != examinePlaceList.end()) (*its)->elementPlaceDisabled = true;
}
void examineObjectSystem::checkExaminePlaceInfo(ref<transform> examinePlaceToCheck) {
    const auto its = std::ranges::find_if(examinePlaceList, [&](const auto& place) { return !place->elementPlaceDisabled && place->examinePlaceTransform == examinePlaceToCheck; });
    if (its == examinePlaceList.end()) return;
    if (pressPlacesInOrder && its - examinePlaceList.begin() != currentPlacePressedIndex) {
        currentPlacePressedIndex = 0;
        if (useIncorrectPlacePressedMessage) say(incorrectPlacePressedMessage, incorrectPlacePressedMessageDuration);
        return;
    }
    if (pressPlacesInOrder) ++currentPlacePressedIndex;
    press(*its);
}
void examineObjectSystem::press(const shared<examinePlaceInfo>& place) {
    const ref<component> self = this;
    const shared<examinePlaceInfo> its = place;           // the events may do anything
    if (its->showMessageOnPress) say(its->messageOnPress, its->messageDuration);
    if (its->stopUseObjectOnPress) stopExamineDevice();
    if (!self) return;
    if (its->disableObjectInteractionOnPress) disableInteraction(its->removeObjectFromDevicesList);
    if (its->useEventOnPress) {
        if (its->sendPlayerOnEvent) its->eventToSendPlayer(currentPlayer);
        its->eventOnPress();
    }
    if (!self) return;
    if (its->resumePlayerInteractionButtonOnPress) pauseOrResumePlayerInteractionButton(false);
    if (its->pausePlayerInteractionButtonOnPress) pauseOrResumePlayerInteractionButton(true);
    if (its->disableElementPlaceAfterPress) its->elementPlaceDisabled = true;
    if (its->useSoundOnPress && mainAudioSource) mainAudioSource->playOnce(its->soundOnPress);
}
