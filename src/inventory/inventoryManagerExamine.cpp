// Looking at a thing from all sides: one of the player's own, or one that lies about, before it is taken.
#include "blocks/screenParts.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuPanelsSystem.h"
#include "inventory/pickups/pickUpObject.h"
#include "platform/graphics/camera.h"
#include "ui/menuPause.h"

void inventoryManager::examineCurrentObject(bool state) {
    // there is nothing to look at
    if (state == examiningObject || (state && (!currentInventoryObject || currentInventoryObject->amount < 1))) return;
    const bool wasExaminingPickup = menuMode == menuModes::examiningPickup;
    if (wasExaminingPickup) return openOrCloseInventory(false);
    resetAndDisableNumberOfObjectsToUseMenu();
    setMenuMode(state ? menuModes::examining : menuModes::browsing);
    ::setActiveIfPresent(examineObjectPanel, state);
    if (currentInventoryObject) {
        writeText(examineObjectName, currentInventoryObject->Name);
        writeText(examineObjectDescription, currentInventoryObject->objectInfo);
    }
    ::setActiveIfPresent(takeObjectInExaminePanelButton, false);
    const auto frontPanel = state ? examineObjectPanel : inventoryPanel;
    if (pauseManager && frontPanel && isBackgroundBlurred) pauseManager->changeBlurUIPanelValue(true, &frontPanel->transform, true);
    if (inventoryCamera) inventoryCamera->fieldOfView = itemFov() + (state ? extraCameraFovOnExamineObjects : 0);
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
    if (combiningObjects) setMenuMode(menuModes::browsing);  // a pickup can't be combined
    const sharedItem previewed = std::make_shared<inventoryInfo>(*inventoryObjectToPickup);
    previewed->button = nullptr;
    setObjectInfo(previewed);
    examineCurrentObject(true);
    setMenuMode(menuModes::examiningPickup);
    ::setActiveIfPresent(takeObjectInExaminePanelButton, true);
    adjustCameraFovToSeeInventoryObject();
    writeText(examineObjectName, previewed->Name + " x " + toText(previewed->amount));
}

void inventoryManager::confirmToPickCurrentObjectInExaminingPanel() {
    if (currentPickupObject) {
        if (usingDevicesManager) currentPickupObject->setCurrentUser(&usingDevicesManager->object());  // others may have passed by it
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

void inventoryManager::placeObjectInCameraPosition() { objectInCameraPositionRoutine = slidePreviewIn(); }

void inventoryManager::placeObjectInCameraRotation() { objectInCameraRotationRoutine = spinPreviewIn(); }

routine inventoryManager::slidePreviewIn() {
    if (!objectInCamera || !lookObjectsPosition) co_return;
    objectInCamera->transform.setLocalPosition(lookObjectsPosition->forward() * distanceToPlaceObjectInCamera);
    while (objectInCamera && objectInCamera->transform.localPosition() != vector3()) {
        co_await nextFrame();
        const float maxStep = placeObjectInCameraSpeed > 0 ? placeObjectInCameraSpeed * menuDeltaTime() : distanceToPlaceObjectInCamera;
        if (objectInCamera) objectInCamera->transform.setLocalPosition(moveToward(objectInCamera->transform.localPosition(), {}, maxStep));
    }
}

routine inventoryManager::spinPreviewIn() {
    const float totalAngle = 360.f * static_cast<float>(numberOfRotationsObjectInCamera), duration = placeObjectInCameraRotationSpeed;
    float elapsed = 0;
    for (float remainingAngle = totalAngle; objectInCamera && remainingAngle > 0.01f;) {
        elapsed = std::min(elapsed + menuDeltaTime(), duration);
        remainingAngle -= remainingAngle * (duration > 0 ? elapsed / duration : 1);
        objectInCamera->transform.setLocalEulerAngles({0, remainingAngle, 0});
        co_await nextFrame();
    }
    if (objectInCamera) objectInCamera->transform.setLocalRotation({});
}
