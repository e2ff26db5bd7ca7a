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

/// The button for fingers takes things, too.
static bool isThingInReach(const ref<grabObjects>& hands) { return hands && hands->grabObjectIcon && hands->grabObjectIcon->isActive(); }

void usingDevicesSystem::step() {
    checkIfUseIsOver();
    if (usedByAI) return;
    firstPersonActive = playerCameraManager && playerCameraManager->isFirstPersonActive();
    checkIfRemoveDeviceFromList();
    const int chosen = examiningObject || driving ? -1 : getclosestDevice(true, true);
    if (chosen >= 0) {
        const deviceInfo& its = *deviceList[chosen];
        followLabel(its);
        enableOrDisableTouchButton(its.label && its.label->showTouchIconButton);       // again, after it was in use
        searchParts();
    } else if (!driving) enableOrDisableTouchButton(isThingInReach(grabObjectsManager));
    const bool isShown = iconButtonCanBeShown && !playerControllerManager->isHeld(playerController::held::useIcon) && canUse(target());
    currentDeviceInfo = chosen < 0 || !isShown ? nullptr : secondaryDeviceFound ? secondaryDeviceInfo : deviceList[chosen];
    if (!currentDeviceInfo) enableOrDisableIconButton(false);
}
void usingDevicesSystem::switchedOff() {
    if (world().isClosing()) return;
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
void usingDevicesSystem::removeCurrentVehicle(ref<sceneObject> vehicle) { if (!driving && currentVehicle == vehicle) currentVehicle = nullptr; }
void usingDevicesSystem::removeVehicleFromList() { if (currentVehicle) removeDeviceFromList(currentVehicle); }
void usingDevicesSystem::disableIcon() {
    choose(nullptr);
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
