// Looking at a thing from all sides: one of the player's own, or one that lies about, before it is taken.
#include "blocks/screenParts.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuPanelsSystem.h"
#include "inventory/pickups/pickUpObject.h"
#include "platform/graphics/camera.h"
#include "ui/menuPause.h"

void inventoryManager::examineCurrentObject(bool state) {
    if (state == examiningObject || (state && (!currentInventoryObject || currentInventoryObject->amount < 1))) return;    // there is nothing to look at
    const bool wasOffered = screen == screens::offered;
    if (wasOffered) return openOrCloseInventory(false);
    resetAndDisableNumberOfObjectsToUseMenu();
    setScreen(state ? screens::examining : screens::browsing);
    ::show(examineObjectPanel, state);
    if (currentInventoryObject) {
        write(examineObjectName, currentInventoryObject->Name);
        write(examineObjectDescription, currentInventoryObject->objectInfo);
    }
    ::show(takeObjectInExaminePanelButton, false);
    const auto behind = state ? examineObjectPanel : inventoryPanel;
    if (pauseManager && behind && hasBackdrop) pauseManager->changeBlurUIPanelValue(true, &behind->transform, true);
    if (inventoryCamera) inventoryCamera->fieldOfView = restingFov() + (state ? extraCameraFovOnExamineObjects : 0);
    if (state) {
        placeObjectInCameraPosition();
        placeObjectInCameraRotation();
    } else {
        stopObjectInCameraPositionMovevement();
        stopObjectInCameraRotationMovevement();
        if (objectInCamera) objectInCamera->transform.setLocalPose({}, {});
        if (mainInventoryMenuPanelsSystem) mainInventoryMenuPanelsSystem->restore();
    }
    checkInventoryOptionsOnSlot(inventoryOptionsOnSlotPanelActive && !state);
}
void inventoryManager::examineCurrentPickupObject(shared<inventoryInfo> inventoryObjectToPickup) {
    openOrCloseInventory(true);
    if (!inventoryOpened) return;
    if (combiningObjects) setScreen(screens::browsing);    // what lies there goes into no soup
    const slot seen = std::make_shared<inventoryInfo>(*inventoryObjectToPickup);
    seen->button = nullptr;
    setObjectInfo(seen);
    examineCurrentObject(true);
    setScreen(screens::offered);
    ::show(takeObjectInExaminePanelButton, true);
    adjustCameraFovToSeeInventoryObject();
    write(examineObjectName, seen->Name + " x " + toText(seen->amount));
}
void inventoryManager::confirmToPickCurrentObjectInExaminingPanel() {
    if (currentPickupObject) {
        if (usingDevicesManager) currentPickupObject->setCurrentUser(&usingDevicesManager->object());      // others may have passed by it
        currentPickupObject->pickObjectByButton();
    }
    examineCurrentObject(false);
}
void inventoryManager::inputConfirmToPickCurrentObjectInExaminingPanel() {
    if (!currentPickupObject) return;
    confirmToPickCurrentObjectInExaminingPanel();
    if (usingDevicesManager) usingDevicesManager->setPauseUseDeviceButtonForDurationState(0.5f);
}

// It comes from afar and turns

void inventoryManager::placeObjectInCameraPosition() { objectInCameraPositionRoutine = slideIn(); }
void inventoryManager::placeObjectInCameraRotation() { objectInCameraRotationRoutine = turnIn(); }
routine inventoryManager::slideIn() {
    if (!objectInCamera || !lookObjectsPosition) co_return;
    objectInCamera->transform.setLocalPosition(lookObjectsPosition->forward() * distanceToPlaceObjectInCamera);
    while (objectInCamera && objectInCamera->transform.localPosition() != vector3()) {
        co_await nextFrame();
        const float way = placeObjectInCameraSpeed > 0 ? placeObjectInCameraSpeed * clockStep() : distanceToPlaceObjectInCamera;
        if (objectInCamera) objectInCamera->transform.setLocalPosition(moveToward(objectInCamera->transform.localPosition(), {}, way));
    }
}
routine inventoryManager::turnIn() {
    const float whole = 360.f * static_cast<float>(numberOfRotationsObjectInCamera), duration = placeObjectInCameraRotationSpeed;
    float passed = 0;
    for (float left = whole; objectInCamera && left > 0.01f;) {
        passed = std::min(passed + clockStep(), duration);
        left -= left * (duration > 0 ? passed / duration : 1);
        objectInCamera->transform.setLocalEulerAngles({0, left, 0});
        co_await nextFrame();
    }
    if (objectInCamera) objectInCamera->transform.setLocalRotation({});
}
