#include "devices/core/usingDevicesSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"

// Who the character is now: free, using something, driving, or led by the game.

void usingDevicesSystem::start() {
    if (!iconButtonRectTransform) return;
    originalDeviceIconPosition = iconButtonRectTransform->anchoredPosition;
    mainCanvas = iconButtonRectTransform->object().getAbove<canvas>();
}

/// The touch button also grabs things.
static bool isGrabIconShown(const ref<grabObjects>& grabSystem) {
    return grabSystem && grabSystem->grabObjectIcon && grabSystem->grabObjectIcon->isActive();
}

void usingDevicesSystem::step() {
    updateUseState();
    if (usedByAI) return;
    firstPersonActive = playerCameraManager && playerCameraManager->isFirstPersonActive();
    checkIfRemoveDeviceFromList();
    const int index = examiningObject || driving ? -1 : getclosestDevice(true, true);
    if (index >= 0) {
        const deviceInfo& device = *deviceList[index];
        allowIconIfRequested(device);
        enableOrDisableTouchButton(device.label && device.label->showTouchIconButton);  // again, after it was in use
        updateSecondaryDevice();
    } else if (!driving) enableOrDisableTouchButton(isGrabIconShown(grabObjectsManager));
    const bool canShowIcon =
            iconButtonCanBeShown && !playerControllerManager->isHeld(playerController::held::useIcon) && canUse(interactionTarget());
    currentDeviceInfo = index < 0 || !canShowIcon ? nullptr : secondaryDeviceFound ? secondaryDeviceInfo : deviceList[index];
    if (!currentDeviceInfo) enableOrDisableIconButton(false);
}

void usingDevicesSystem::switchedOff() {
    if (world().isClearing()) return;
    letGo();
    clearDeviceList();
    enableOrDisableIconButton(false);
    stopShowObjectMessage();
    stopSetPauseUseDeviceButtonForDurationState();
    holdingButton = false;
}

/// Whoever gets out finds what is around there.
void usingDevicesSystem::setDrivingState(bool state) {
    if (std::exchange(driving, state) && !state) playerControllerManager->reactivateColliderIfPossible();
    iconButtonCanBeShown = !state;
}

void usingDevicesSystem::removeCurrentVehicle(ref<sceneObject> vehicle) {
    if (!driving && currentVehicle == vehicle) currentVehicle = nullptr;
}

void usingDevicesSystem::removeVehicleFromList() {
    if (currentVehicle) removeDeviceFromList(currentVehicle);
}

void usingDevicesSystem::disableIcon() {
    chooseDevice(nullptr);
    enableOrDisableTouchButton(false);
    setDrivingState(false);
}

/// Who is led by the game goes on driving, but finds nothing to use; whoever comes back finds what is around.
void usingDevicesSystem::setUsedByAIState(bool state) {
    if (usedByAI == state) return;
    usedByAI = state;
    if (!state) return playerControllerManager->reactivateColliderIfPossible();
    enableOrDisableIconButton(false);
    if (driving) return;
    letGo();
    clearDeviceList();
}

void usingDevicesSystem::setExamineteDevicesCameraState(bool state, bool useExamineDevicesBlurPanel) {
    if (examinateDevicesCamera) examinateDevicesCamera->setEnabled(state);
    if (useExamineDevicesBlurPanel && examineObjectRenderCamera) examineObjectRenderCamera->setEnabled(state);
    examiningObject = state;
}
