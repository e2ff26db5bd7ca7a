/*
 * Runs a hand-held phone whose own camera can draw into a texture shown on its screen. Turning it
 * on prepares that texture, shows the parts and looks up the player's components; while it is on,
 * the zoom can swing from frame to frame, and takePhoto stores a capture and informs the systems
 * interested in what was in view. The player lookup depends on a weapons manager that may not be
 * there yet, so both setSmartphoneState and takePhoto attempt it, and users of its results allow
 * for nulls.
 */
#include "devices/core/smartphoneDevice.h"
#include "blocks/aimRay.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "camera/cameraCaptureSystem.h"
#include "camera/playerCamera.h"
#include "core/MVX_Utils.h"
#include "core/overrideElementControlSystem.h"
#include "core/playerComponentsManager.h"
#include "devices/core/cameraPerspectiveSystem.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/ui/uiRawImage.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/missions/eventObjectFoundOnCaptureSystem.h"

void smartphoneDevice::created() {
    assignMissing(object(), weaponManager, mainAudioSource, mainEventObjectFoundOnRaycastSystem);
    if (!smartphoneMainCamera && smartphoneCamera) smartphoneMainCamera = smartphoneCamera->get<camera>();
}

// componentsInitialized is set only after a weapons manager has been found, so a call that comes
// too early changes nothing lasting and the next one tries again. After that the player's
// components are not looked up anew.
void smartphoneDevice::initializeComponents() {
    if (componentsInitialized) return;
    if (!mainPlayerWeaponsManager && weaponManager) mainPlayerWeaponsManager = weaponManager->getPlayerWeaponsManger();
    if (!mainPlayerWeaponsManager) return;  // nobody has it yet
    componentsInitialized = true;
    const auto player = mainPlayerWeaponsManager->getPlayerSceneObject();
    cameraCaptureManager = partOf(player, &playerComponentsManager::mainCameraCaptureSystem);
    mainOverrideElementControlSystem = partOf(player, &playerComponentsManager::mainOverrideElementControlSystem);
    if (const auto rig = partOf(player, &playerComponentsManager::mainPlayerCamera)) {
        playerCameraTransform = &rig->object().transform;
        if (rig->getMainCamera()) raycastTransform = &rig->getMainCamera()->object().transform;
    }
    if (mainEventObjectFoundOnRaycastSystem) mainEventObjectFoundOnRaycastSystem->setRaycastTransform(raycastTransform);
}

/// Unless its data names one.
void smartphoneDevice::ensureRenderTexture() {
    // A target that is already there is kept, so once the phone has made its own texture, turning
    // it on again makes no second one.
    if (!smartphoneMainCamera || smartphoneMainCamera->target || !smartphoneScreenCanvas) return;
    renderTexture = asset::make<texture>("phone");
    renderTexture->makeRenderTarget(360, 640);
    smartphoneMainCamera->target = renderTexture;
    if (const auto screen = smartphoneScreenCanvas->getBelow<uiRawImage>(true)) screen->setTexture(renderTexture);
}

void smartphoneDevice::removedFromScene() { asset::discard(renderTexture); }

void smartphoneDevice::updatePartsVisibility() {
    for (const auto& part : {smartphoneScreenCanvas, smartphoneScreenCenter, smartphoneCamera}) setActiveIfPresent(part, isActivated);
}

void smartphoneDevice::setSmartphoneState(bool state) {
    isActivated = state;
    if (state) ensureRenderTexture();
    updatePartsVisibility();
    changingZoom = false;
    initializeComponents();
    // Comes after initializeComponents, which may only just have found the manager. Turning off
    // leaves the layers as they are.
    if (state && mainPlayerWeaponsManager)
        for (const auto& part : {smartphoneScreenCanvas, smartphoneScreenCenter})
            if (part) mainPlayerWeaponsManager->setWeaponPartLayer(part);
    if (useEventsOnSmartphoneTurnOnOff) (state ? eventOnSmartphoneTurnedOn : eventOnSmartphoneTurnedOff)();
}

// The flash is put out here as well, because flash() darkens it only after its wait.
void smartphoneDevice::switchedOff() {
    changingZoom = false;
    setActiveIfPresent(cameraFlash, false);
}

void smartphoneDevice::setScreenAngle(float degrees) {
    const ref<transform> eye = smartphoneCamera ? ref<transform>(&smartphoneCamera->transform) : nullptr;
    for (const auto& part : {mainScreenCenter, screenCenter, eye})
        if (part) part->setLocalEulerAngles({0, 0, degrees});
}

void smartphoneDevice::setFirstOrThirdPersonViewState(bool state) {
    firstPersonActive = state;
    if (useEventsOnCameraViewChange) (state ? eventOnCameraViewChangeToFirstPerson : eventOnCameraViewChangeToThirdPerson)();
}

void smartphoneDevice::setCurrentPerspectiveSystem(ref<cameraPerspectiveSystem> perspective) {
    currentPerspectiveSystem = perspective;
    perspectiveSystemLocated = bool(perspective);
}

void smartphoneDevice::frame() {
    if (!isActivated || !canUseZoom || !changingZoom || !smartphoneMainCamera) return;
    float& fieldOfView = smartphoneMainCamera->fieldOfView;
    fieldOfView += frameTime() * zoomSpeed * zoomDirection;
    // Turns round after passing a limit, without clamping, so the view may overshoot by up to one
    // frame's step. With a maximum of 60, a speed of 30 and a frame of 0.1 s, 59 becomes 62 and
    // the direction flips; the next such frame brings it back to 59.
    if (zoomDirection > 0 ? fieldOfView > maxZoomAmout : fieldOfView < minZoomAmount) zoomDirection = -zoomDirection;
}

// A photograph

void smartphoneDevice::playSound() {
    if (!usePhotoSound || !mainAudioSource) return;
    MVX_Utils::checkAudioSourcePitch(mainAudioSource);
    mainAudioSource->playOnce(photoSound);
}

void smartphoneDevice::checkFlash() {
    if (canUseFlash && object().isActiveInScene()) flashRoutine = flash();
}

routine smartphoneDevice::flash() {
    setActiveIfPresent(cameraFlash, true);
    co_await seconds(flashDuration);
    setActiveIfPresent(cameraFlash, false);
}

void smartphoneDevice::takePhoto() {
    if (!canMakePhotos) return;
    initializeComponents();
    playSound();
    checkFlash();
    if (storeCapturesEnabled && cameraCaptureManager) cameraCaptureManager->takeCapture(smartphoneMainCamera);
    // A reference to this phone, tested after calls that run other code: they may lead to its
    // destruction, and then no member may be touched.
    const ref<component> self = this;
    if (currentPerspectiveSystem && weaponManager)
        currentPerspectiveSystem->checkCurrentPlayerPosition(playerCameraTransform, weaponManager->getMainCameraTransform(),
                smartphoneMainCamera);
    if (!self) return;
    if (checkObjectFoundOnCapture && raycastTransform && mainPlayerWeaponsManager)
        notifyPhotographed(aimRay(*raycastTransform, mainPlayerWeaponsManager->object().transform.position()),
                rayDistanceToCheckObjectFound, layerToCheckObjectFound);  // past the player
    if (!self) return;
    changingZoom = false;
    if (useEventOnCapture) eventOnCapture();
    // Listeners of eventOnCapture have just run, so self is tested again before the members are
    // read.
    if (self && useOverrideSystemOnCapture && mainOverrideElementControlSystem)
        mainOverrideElementControlSystem->checkElementToControl(raycastTransform);
}
