#include "devices/core/scannerSystem.h"
#include "blocks/runClip.h"
#include "blocks/screenParts.h"
#include "blocks/screenPlace.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/characterDamageReceiver.h"
#include "damage/health.h"
#include "devices/core/scanElementInfo.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiSlider.h"
#include "vehicles/hub/vehicleDamageReceiver.h"
#include "vehicles/hub/vehicleHUDManager.h"

void scannerSystem::start() {
    if (scannerMainCamera) originalScannerCameraFov = scannerMainCamera->fieldOfView;
    distanceToScan = originalScanDistance = infiniteScanDistance ? endless : scanDistance;
    if (scanIconRect) sheet = scanIconRect->object().getAbove<canvas>();
    enableOrDisableScannerCameraComponents(false);
    show(scanIcon, false);
    disableHealtWeakSpotList();
}
bool scannerSystem::playerIsBusy() const { return playerControllerManager && (playerControllerManager->playerIsBusy() || playerControllerManager->isPlayerDead()); }

// The visor, on and off

void scannerSystem::inputHoldScanner() { if (scannerSystemEnabled && !playerIsBusy()) holdScannerInputActive = true; }
/// A press that was refused stays so: it may have ended a talk.
void scannerSystem::inputReleaseScanner() {
    const bool mayWear = mainPlayerCamera && (mainPlayerCamera->isFirstPersonActive() || mainPlayerCamera->isChangeCameraViewEnabled());
    const bool wasPressed = std::exchange(holdScannerInputActive, false), maySwitch = mayWear || scannerModeIsActivated;      // off it comes in every view
    if (scannerSystemEnabled && wasPressed && !playerIsBusy() && maySwitch) activateScanner();
}
void scannerSystem::activateScanner() {
    enableScanner();
    if (scannedObject) reset();
}
void scannerSystem::enableScanner() {
    const bool aims = playerControllerManager && playerControllerManager->isPlayerAimingInThirdPerson(), usesThing = playerControllerManager && playerControllerManager->isUsingDevice();
    if (!scannerSystemEnabled || !mainPlayerCamera || !mainPlayerCamera->isCameraTypeFree()) return;
    if (aims || usesThing || lookingObject) return;
    wear(!scannerModeIsActivated);
    checkScannerCameraFov();
    checkEventsOnEnableDisableScanner();
}
/// The camera changes no view while the visor is on: first into the head, then the visor; and off in the other order.
void scannerSystem::wear(bool state) {
    if (state) {
        leaveHead();
        isFirstPersonView = mainPlayerCamera->isFirstPersonActive();
        if (!isFirstPersonView) mainPlayerCamera->changeCameraToThirdOrFirstView();
        scannerModeIsActivated = true;
    } else putOff();
    reset();
    hideIcon();
}
void scannerSystem::putOff() {
    scannerModeIsActivated = lookingObject = holdScannerInputActive = false;
    leavesHead = !isFirstPersonView;
    if (object().isActiveInScene()) leaveHead();           // else when he is back: half of him is off by now
}
void scannerSystem::leaveHead() { if (std::exchange(leavesHead, false) && mainPlayerCamera) mainPlayerCamera->leaveFirstPerson(); }
void scannerSystem::disableScanner() {
    if (!scannerModeIsActivated) return;
    wear(false);
    changeFovRoutine.stop();
    if (scannerMainCamera) scannerMainCamera->fieldOfView = originalScannerCameraFov;
    enableOrDisableScannerCameraComponents(false);
    checkEventsOnEnableDisableScanner();
}
void scannerSystem::switchedOff() { if (!world().isClosing()) disableScanner(); }

// What it sees

void scannerSystem::step() {
    leaveHead();
    if (holdScannerInputActive) executeScanner();
    if (objectToScanLocated && !isInSight()) {
        hideIcon();
        reset();
    } else if (objectToScanLocated && useAutoScanner) executeScanner();
    if (scannerModeIsActivated) look();
}
/// Its middle: people have their place at their feet.
static vector3 middleOf(const sceneObject& thing) {
    const auto shape = thing.get<collider>();
    return shape && shape->placing() ? shape->box().center : thing.transform.position();
}
/// Still there, strictly in the player's own view, and near its middle if that is wanted; the depth counts like the way across.
bool scannerSystem::isInSight() const {
    if (!scannedObject || !scannedObject->isActiveInScene()) return false;
    const screenPlace seen(middleOf(*scannedObject), mainCamera, nullptr);
    if (!seen.isOnScreen || !useMaxDistanceToCameraCenter) return seen.isOnScreen;
    const vector2 size = mainCamera->pixelSize(), aside = (seen.inView - vector2{0.5f, 0.5f}) * 720;
    return length(vector3{aside.x * size.x / size.y, aside.y, seen.depth}) <= maxDistanceToCameraCenter;
}
void scannerSystem::look() {
    rayHit hit;
    const ref<transform> own = playerControllerManager ? ref<transform>(&playerControllerManager->object().transform) : nullptr;
    const bool meets = mainCameraTransform && findSolid(mainCameraTransform->position(), mainCameraTransform->forward(), hit, distanceToScan, layer, {own});
    lookingObject = meets && hit.object->get<scanElementInfo>();
    if (!lookingObject || scannedObject == hit.object) return;
    if (scannedObject) return reset();                     // the next step takes the new one
    scannedObject = hit.object;
    objectToScanLocated = true;
    setScannedObjectInfo();
}
void scannerSystem::executeScanner() {
    if (!scannedObject || !currentObjectToScan) return;
    if (currentObjectToScan->isScanned()) return objectChecked();
    write(scanStatus, scanningString);
    if (!slider) return;
    slider->setValue(slider->value() + frameTime() * scanSpeed);
    if (slider->value() < slider->maxValue()) return;
    const ref<component> self = this;
    currentObjectToScan->scanObject();
    if (self && currentObjectToScan) objectChecked();
}
void scannerSystem::objectChecked() {
    if (slider) slider->setValue(slider->maxValue());
    write(objectInfo, currentObjectToScan->dataObject.info);
    write(objectName, currentObjectToScan->dataObject.name);
    write(scanStatus, scanCompleteString);
}
void scannerSystem::reset() {
    if (slider) slider->setValue(0);
    write(scanStatus, scanVisorActiveString);
    write(objectInfo, emptyScannerInfoString);
    write(objectName, "");
    scannedObject = currentSceneObjectInScanner = nullptr;
    currentObjectToScan = nullptr;
    currentScannedObjectHealth = nullptr;
    currentScannedVehicle = nullptr;
    if (useWeakSpotScanner) disableHealtWeakSpotList();
    objectToScanLocated = false;
}

// Weak spots

void scannerSystem::setScannedObjectInfo() {
    currentObjectToScan = scannedObject->get<scanElementInfo>();
    currentSceneObjectInScanner = currentObjectToScan ? currentObjectToScan->dataSceneObject : nullptr;
    if (!useWeakSpotScanner || !currentSceneObjectInScanner) return;
    const sceneObject& its = *currentSceneObjectInScanner;
    const auto part = its.get<characterDamageReceiver>();
    const auto itself = its.get<health>();
    currentScannedObjectHealth = itself ? itself : part ? part->getHealthManager() : nullptr;
    if (currentScannedObjectHealth && !currentScannedObjectHealth->advancedSettings.weakSpots.empty()) return addHealthWeakSpotList();
    currentScannedObjectHealth = nullptr;
    const auto plate = its.get<vehicleDamageReceiver>();
    const auto hub = its.get<vehicleHUDManager>();
    currentScannedVehicle = hub ? hub : plate ? plate->getHUDManager() : nullptr;
    if (currentScannedVehicle && !currentScannedVehicle->advancedSettings.damageReceiverList.empty()) addHealthWeakSpotList();
}
void scannerSystem::addHealthWeakSpotList() {
    if (!healthInfoParent) return;
    healthInfoParent->object().setActive(true);
    std::size_t count = 0;
    const auto list = [&](const auto& spots, const std::string& name, float amount) {
        for (const auto& spot : spots) addMark(count++, spot->spotTransform, spot->killedWithOneShoot, spot->damageMultiplier);
        write(objectScannedHealthNameText, name);
        write(objectScannedHealthAmountText, toText(amount));
    };
    if (const auto& its = currentScannedObjectHealth) list(its->advancedSettings.weakSpots, its->getCharacterName(), its->getCurrentHealthAmount());
    else if (const auto& car = currentScannedVehicle) list(car->advancedSettings.damageReceiverList, car->getVehicleName(), car->getCurrentHealthAmount());
    for (; count < healtWeakSpotList.size(); ++count) {
        healtWeakSpotList[count]->used = false;
        show(healtWeakSpotList[count]->healthElementSceneObject, false);
    }
}
void scannerSystem::addMark(std::size_t index, const ref<transform>& target, bool killsAtOnce, float multiplier) {
    if (index == healtWeakSpotList.size()) {
        const auto made = oneMore(healthElement, &healthInfoParent->object());
        const auto parts = made ? made->get<weakSpotInfo>() : nullptr;
        healtWeakSpotList.push_back(std::make_shared<healthElementInfo>(parts ? parts->elementInfo : healthElementInfo()));
    }
    healthElementInfo& mark = *healtWeakSpotList[index];
    mark.used = true;
    mark.target = target;
    write(mark.healthSpot, killsAtOnce ? "Death" : "x" + toText(multiplier));
}
void scannerSystem::disableHealtWeakSpotList() {
    for (const auto& mark : healtWeakSpotList) {
        mark->used = false;
        show(mark->healthElementSceneObject, false);
    }
    if (healthInfoParent) healthInfoParent->object().setActive(false);
}

// On the screen

void scannerSystem::beforeDrawing() {
    followView();
    placeIcon();
    for (const auto& mark : healtWeakSpotList)
        if (mark->used) (mark->target ? screenPlace(mark->target->position(), mainCamera, sheet) : screenPlace()).put(mark->healthElementRectTransform);
}
void scannerSystem::placeIcon() {
    if (!scannedObject || !scanIcon || !scanIconRect) return;
    const screenPlace place(middleOf(*scannedObject), mainCamera, sheet);
    if (!place.isOnScreen) return;
    scanIconRect->setAnchoredPosition(moveToward(scanIconRect->anchoredPosition(), place.onCanvas, frameTime() * scaneIconMovementSpeed));
    if (scanIcon->isActive()) return;
    scanIcon->setActive(true);
    if (!iconAnimation) return;
    iconAnimation->setNormalizedTime(scannerAnimationName, 1);
    runClip(*iconAnimation, scannerAnimationName, false);
}
void scannerSystem::hideIcon() {
    if (scanIconRect) scanIconRect->setAnchoredPosition({});
    show(scanIcon, false);
}

// Its camera

/// What only the visor shows lies over the player's own picture, which aiming and running widen or narrow, too.
void scannerSystem::followView() { if (scannerModeIsActivated && !changeFovRoutine.running() && scannerMainCamera && mainCamera) scannerMainCamera->fieldOfView = mainCamera->fieldOfView; }
void scannerSystem::checkScannerCameraFov() {
    if (zoomActive) enableOrDisableScannerZoom(scannerModeIsActivated);
    else checkFovRoutine(scannerModeIsActivated ? initialCameraFov : originalScannerCameraFov);
}
void scannerSystem::enableOrDisableScannerZoom(bool state) {
    zoomActive = state || (mainPlayerCamera && mainPlayerCamera->isUsingZoom());
    const float without = scannerModeIsActivated ? initialCameraFov : originalScannerCameraFov;
    checkScanDistance(state);
    checkFovRoutine(state ? zoomCameraFov : zoomActive && mainCamera ? mainCamera->fieldOfView : without);
}
void scannerSystem::checkScanDistance(bool state) { if (scanDistanceAffectedByZoom) distanceToScan = state ? distanceToScan + scanDistanceExtraWithZoom : originalScanDistance; }
void scannerSystem::checkFovRoutine(float targetValue) { if (scannerMainCamera && object().isActiveInScene()) changeFovRoutine = changeFov(targetValue); }
routine scannerSystem::changeFov(float target) {
    if (scannerModeIsActivated) enableOrDisableScannerCameraComponents(true);
    while (scannerMainCamera && scannerMainCamera->fieldOfView != target) {
        scannerMainCamera->fieldOfView = fovChangeSpeed > 0 ? moveToward(scannerMainCamera->fieldOfView, target, frameTime() * fovChangeSpeed) : target;
        co_await nextFrame();
    }
    if (!scannerModeIsActivated) enableOrDisableScannerCameraComponents(false);
}
void scannerSystem::enableOrDisableScannerCamera(bool state) { if (!pauseEnableOrDisableScannerCameraElement && scannerMainCamera) scannerMainCamera->setEnabled(state); }
void scannerSystem::toggleScannerCameraElement() { if (scannerMainCamera) enableOrDisableScannerCamera(!scannerMainCamera->isEnabled()); }
void scannerSystem::enableOrDisableScannerCameraComponents(bool state) { for (const auto& part : {scannerCamera, scannerCameraUI, scannerHUD}) show(part, state); }
