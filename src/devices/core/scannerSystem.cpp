/*
 * Lets the player wear a visor and scan what he looks at through it. In step a ray finds an
 * element, which stays the target while it is on the screen, and holding the input, or the
 * automatic mode, fills the slider until it counts as scanned. beforeDrawing then places the icon
 * and the weak spot marks. reset drops the target with all that was read from it, and setVisorOn
 * calls it at each change. Field of view and visor parts follow scannerModeIsActivated, so that
 * flag has to change first.
 */
#include "devices/core/scannerSystem.h"
#include "blocks/playForwardOrBack.h"
#include "blocks/screenParts.h"
#include "blocks/screenPoint.h"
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
    // The original distance is kept apart, because zooming changes distanceToScan.
    distanceToScan = originalScanDistance = infiniteScanDistance ? endless : scanDistance;
    if (scanIconRect) iconCanvas = scanIconRect->object().getAbove<canvas>();
    enableOrDisableScannerCameraComponents(false);
    setActiveIfPresent(scanIcon, false);
    disableHealtWeakSpotList();
}

bool scannerSystem::playerIsBusy() const {
    return playerControllerManager && (playerControllerManager->playerIsBusy() || playerControllerManager->isPlayerDead());
}

// The visor, on and off

void scannerSystem::inputHoldScanner() {
    // The flag does two things: step scans while it is set, and the release counts only if it was.
    if (scannerSystemEnabled && !playerIsBusy()) holdScannerInputActive = true;
}

/// Only if the press itself counted: it may have ended a talk instead.
void scannerSystem::inputReleaseScanner() {
    const bool canWearVisor =
            mainPlayerCamera && (mainPlayerCamera->isFirstPersonActive() || mainPlayerCamera->isChangeCameraViewEnabled());
    // it can be taken off in every view
    const bool wasPressed = std::exchange(holdScannerInputActive, false), canToggle = canWearVisor || scannerModeIsActivated;
    // The flag was cleared above whatever the other tests say, so a release ends the scanning even
    // when it may not toggle the visor.
    if (scannerSystemEnabled && wasPressed && !playerIsBusy() && canToggle) activateScanner();
}

void scannerSystem::activateScanner() {
    enableScanner();
    // With an element in view enableScanner changes nothing, so the visor stays on; this reset
    // then sends an unfinished scan back to zero.
    if (scannedObject) reset();
}

void scannerSystem::enableScanner() {
    const bool aims = playerControllerManager && playerControllerManager->isPlayerAimingInThirdPerson(),
               usesDevice = playerControllerManager && playerControllerManager->isUsingDevice();
    if (!scannerSystemEnabled || !mainPlayerCamera || !mainPlayerCamera->isCameraTypeFree()) return;
    if (aims || usesDevice || lookingObject) return;
    setVisorOn(!scannerModeIsActivated);
    // Has to follow setVisorOn, whose new mode decides which field of view is aimed at.
    checkScannerCameraFov();
    checkEventsOnEnableDisableScanner();
}

/// The camera can't change its view while the visor is on: it goes to first person before that, and back afterwards.
void scannerSystem::setVisorOn(bool state) {
    if (state) {
        // A return still owed comes first. Otherwise the first person view forced by the last
        // visor would be noted as the player's own, and he would not get back to third person.
        restoreViewIfPending();
        isFirstPersonView = mainPlayerCamera->isFirstPersonActive();
        if (!isFirstPersonView) mainPlayerCamera->changeCameraToThirdOrFirstView();
        scannerModeIsActivated = true;
    } else leaveVisorMode();
    reset();
    hideIcon();
}

void scannerSystem::leaveVisorMode() {
    // The hold is dropped as well, so letting go of the input after this does not put the visor on
    // again.
    scannerModeIsActivated = lookingObject = holdScannerInputActive = false;
    // Put on in third person, isFirstPersonView is false and a return is owed; put on in first
    // person, there is none.
    isViewRestorePending = !isFirstPersonView;
    if (object().isActiveInScene()) restoreViewIfPending();  // else once he is active again: parts of him are switched off by now
}

void scannerSystem::restoreViewIfPending() {
    // The flag is cleared as it is read, so the view is restored once, however often this is
    // called.
    if (std::exchange(isViewRestorePending, false) && mainPlayerCamera) mainPlayerCamera->leaveFirstPerson();
}

void scannerSystem::disableScanner() {
    if (!scannerModeIsActivated) return;
    setVisorOn(false);
    // Stopped before the field of view is set, or the routine would go on moving it. Everything is
    // put back at once here, since checkFovRoutine starts nothing on an inactive object.
    changeFovRoutine.stop();
    if (scannerMainCamera) scannerMainCamera->fieldOfView = originalScannerCameraFov;
    enableOrDisableScannerCameraComponents(false);
    checkEventsOnEnableDisableScanner();
}

void scannerSystem::switchedOff() {
    // When the whole world is being cleared, nothing is put back.
    if (!world().isClearing()) disableScanner();
}

// What it sees

void scannerSystem::step() {
    // Catches up on a return that had to wait while the object was inactive.
    restoreViewIfPending();
    if (holdScannerInputActive) executeScanner();
    // A target off the screen is dropped before the automatic scan could go on with it. A new one
    // is looked for last, so its scan begins with the next step.
    if (objectToScanLocated && !isTargetOnScreen()) {
        hideIcon();
        reset();
    } else if (objectToScanLocated && useAutoScanner) executeScanner();
    if (scannerModeIsActivated) updateTarget();
}

/// The middle of its collider, since the position of a character is at his feet.
static vector3 centerOf(const sceneObject& object) {
    const auto shape = object.get<collider>();
    // Without an active collider there is no box to go by, and the position has to do.
    return shape && shape->activationId() ? shape->box().center : object.transform.position();
}

/// Still there, strictly in the player's own view, and near its middle if that is wanted; the depth counts like the way across.
bool scannerSystem::isTargetOnScreen() const {
    if (!scannedObject || !scannedObject->isActiveInScene()) return false;
    const screenPoint projected(centerOf(*scannedObject), mainCamera, nullptr);
    if (!projected.isOnScreen || !useMaxDistanceToCameraCenter) return projected.isOnScreen;
    const vector2 size = mainCamera->pixelSize(), centerOffset = (projected.viewportPosition - vector2{0.5f, 0.5f}) * 720;
    // The offset is measured on a picture 720 high. On a screen of 1600 x 800 a target at viewport
    // (0.6, 0.5) is 0.1 * 720 * 2 = 144 off across; at a depth of 20 the length is about 145.
    return length(vector3{centerOffset.x * size.x / size.y, centerOffset.y, projected.depth}) <= maxDistanceToCameraCenter;
}

void scannerSystem::updateTarget() {
    rayHit hit;
    const ref<transform> playerTransform = playerControllerManager ? ref<transform>(&playerControllerManager->object().transform) : nullptr;
    const bool isHit = mainCameraTransform
            && findSolid(mainCameraTransform->position(), mainCameraTransform->forward(), hit, distanceToScan, layer, {playerTransform});
    // The ray's hit itself must carry the element: a wall in front of one hides it.
    lookingObject = isHit && hit.object->get<scanElementInfo>();
    // Looking away does not drop the target here; step does that when it leaves the screen.
    if (!lookingObject || scannedObject == hit.object) return;
    if (scannedObject) return reset();  // the next step takes the new one
    scannedObject = hit.object;
    objectToScanLocated = true;
    setScannedObjectInfo();
}

void scannerSystem::executeScanner() {
    if (!scannedObject || !currentObjectToScan) return;
    // An element scanned earlier shows its text at once, without filling the slider again.
    if (currentObjectToScan->isScanned()) return objectChecked();
    writeText(scanStatus, scanningString);
    if (!slider) return;
    // At a scanSpeed of 50, a frame of 0.02 s adds 1, so a slider from 0 to 100 takes two seconds.
    slider->setValue(slider->value() + frameTime() * scanSpeed);
    if (slider->value() < slider->maxValue()) return;
    // scanObject may raise an event whose listeners can remove this scanner or reset its target.
    // Both are checked afterwards, self first, because the other is a member of it.
    const ref<component> self = this;
    currentObjectToScan->scanObject();
    if (self && currentObjectToScan) objectChecked();
}

// Needs currentObjectToScan, which executeScanner has checked.
void scannerSystem::objectChecked() {
    if (slider) slider->setValue(slider->maxValue());
    writeText(objectInfo, currentObjectToScan->dataObject.info);
    writeText(objectName, currentObjectToScan->dataObject.name);
    writeText(scanStatus, scanCompleteString);
}

void scannerSystem::reset() {
    if (slider) slider->setValue(0);
    writeText(scanStatus, scanVisorActiveString);
    writeText(objectInfo, emptyScannerInfoString);
    writeText(objectName, "");
    scannedObject = currentSceneObjectInScanner = nullptr;
    currentObjectToScan = nullptr;
    currentScannedObjectHealth = nullptr;
    currentScannedVehicle = nullptr;
    // The marks are shown only with this option, so only then is there anything to hide.
    if (useWeakSpotScanner) disableHealtWeakSpotList();
    objectToScanLocated = false;
}

// Weak spots

void scannerSystem::setScannedObjectInfo() {
    // The element may name another object than the one hit; health and vehicle are looked up on
    // that one.
    currentObjectToScan = scannedObject->get<scanElementInfo>();
    currentSceneObjectInScanner = currentObjectToScan ? currentObjectToScan->dataSceneObject : nullptr;
    if (!useWeakSpotScanner || !currentSceneObjectInScanner) return;
    const sceneObject& scanned = *currentSceneObjectInScanner;
    const auto receiver = scanned.get<characterDamageReceiver>();
    const auto ownHealth = scanned.get<health>();
    // The object's own health goes before the one its damage receiver leads to.
    currentScannedObjectHealth = ownHealth ? ownHealth : receiver ? receiver->getHealthManager() : nullptr;
    if (currentScannedObjectHealth && !currentScannedObjectHealth->advancedSettings.weakSpots.empty()) return addHealthWeakSpotList();
    // Health without weak spots is forgotten, because addHealthWeakSpotList looks at health first
    // and would pass over the vehicle.
    currentScannedObjectHealth = nullptr;
    const auto vehicleReceiver = scanned.get<vehicleDamageReceiver>();
    const auto hub = scanned.get<vehicleHUDManager>();
    currentScannedVehicle = hub ? hub : vehicleReceiver ? vehicleReceiver->getHUDManager() : nullptr;
    if (currentScannedVehicle && !currentScannedVehicle->advancedSettings.damageReceiverList.empty()) addHealthWeakSpotList();
}

void scannerSystem::addHealthWeakSpotList() {
    if (!healthInfoParent) return;
    healthInfoParent->object().setActive(true);
    std::size_t markIndex = 0;
    // Generic, since the weak spots of characters and the damage receivers of vehicles come in
    // separate lists, read here by the same field names.
    const auto showHealthInfo = [&](const auto& spots, const std::string& name, float amount) {
        for (const auto& spot : spots) setWeakSpotMark(markIndex++, spot->spotTransform, spot->killedWithOneShoot, spot->damageMultiplier);
        writeText(objectScannedHealthNameText, name);
        writeText(objectScannedHealthAmountText, toText(amount));
    };
    if (const auto& scannedHealth = currentScannedObjectHealth)
        showHealthInfo(scannedHealth->advancedSettings.weakSpots, scannedHealth->getCharacterName(),
                scannedHealth->getCurrentHealthAmount());
    else if (const auto& car = currentScannedVehicle)
        showHealthInfo(car->advancedSettings.damageReceiverList, car->getVehicleName(), car->getCurrentHealthAmount());
    // Marks are reused from target to target: if 5 exist and the new one has 3 spots, 0 to 2 are
    // filled and 3 and 4 hidden.
    for (; markIndex < healtWeakSpotList.size(); ++markIndex) {
        healtWeakSpotList[markIndex]->used = false;
        setActiveIfPresent(healtWeakSpotList[markIndex]->healthElementSceneObject, false);
    }
}

void scannerSystem::setWeakSpotMark(std::size_t index, const ref<transform>& target, bool isLethal, float damageMultiplier) {
    // The index rises by one from 0, so it is at most the size and the list grows by one mark at a
    // time. Without a usable template an empty mark is added, which keeps index and list in step.
    if (index == healtWeakSpotList.size()) {
        const auto markObject = copyTemplate(healthElement, &healthInfoParent->object());
        const auto spotInfo = markObject ? markObject->get<weakSpotInfo>() : nullptr;
        healtWeakSpotList.push_back(std::make_shared<healthElementInfo>(spotInfo ? spotInfo->elementInfo : healthElementInfo()));
    }
    healthElementInfo& mark = *healtWeakSpotList[index];
    mark.used = true;
    mark.target = target;
    writeText(mark.healthSpot, isLethal ? "Death" : "x" + toText(damageMultiplier));
}

void scannerSystem::disableHealtWeakSpotList() {
    // The marks are hidden but kept, for the next target to use.
    for (const auto& mark : healtWeakSpotList) {
        mark->used = false;
        setActiveIfPresent(mark->healthElementSceneObject, false);
    }
    if (healthInfoParent) healthInfoParent->object().setActive(false);
}

// On the screen

void scannerSystem::beforeDrawing() {
    matchPlayerFov();
    placeIcon();
    // A mark whose target is gone still goes through the same call, with an empty point, rather
    // than being skipped and left where it was.
    for (const auto& mark : healtWeakSpotList)
        if (mark->used)
            (mark->target ? screenPoint(mark->target->position(), mainCamera, iconCanvas) : screenPoint())
                    .placeOrHideIcon(mark->healthElementRectTransform);
}

void scannerSystem::placeIcon() {
    if (!scannedObject || !scanIcon || !scanIconRect) return;
    const screenPoint projected(centerOf(*scannedObject), mainCamera, iconCanvas);
    // Off the screen the icon keeps its place; step hides it when it drops the target.
    if (!projected.isOnScreen) return;
    // The icon glides: at a speed of 600 and a frame of 0.02 s it moves at most 12 canvas units.
    scanIconRect->setAnchoredPosition(moveToward(scanIconRect->anchoredPosition(), projected.canvasPosition,
            frameTime() * scaneIconMovementSpeed));
    if (scanIcon->isActive()) return;
    scanIcon->setActive(true);
    if (!iconAnimation) return;
    // Set to its end first, because it is played backwards from there.
    iconAnimation->setNormalizedTime(scannerAnimationName, 1);
    playForwardOrBack(*iconAnimation, scannerAnimationName, false);
}

void scannerSystem::hideIcon() {
    // Back to zero, so the icon for the next target sets out from there and not from where the
    // last one was.
    if (scanIconRect) scanIconRect->setAnchoredPosition({});
    setActiveIfPresent(scanIcon, false);
}

// Its camera

/// The visor's picture lies over the player's own, whose field of view aiming and running change, too.
void scannerSystem::matchPlayerFov() {
    // A running change has precedence; otherwise both would write the same field of view in each
    // frame.
    if (scannerModeIsActivated && !changeFovRoutine.running() && scannerMainCamera && mainCamera)
        scannerMainCamera->fieldOfView = mainCamera->fieldOfView;
}

void scannerSystem::checkScannerCameraFov() {
    if (zoomActive) enableOrDisableScannerZoom(scannerModeIsActivated);
    else checkFovRoutine(scannerModeIsActivated ? initialCameraFov : originalScannerCameraFov);
}

void scannerSystem::enableOrDisableScannerZoom(bool state) {
    // Zoom stays active while the player's camera still zooms, even when state is false.
    zoomActive = state || (mainPlayerCamera && mainPlayerCamera->isUsingZoom());
    const float unzoomedFov = scannerModeIsActivated ? initialCameraFov : originalScannerCameraFov;
    checkScanDistance(state);
    // With state false and the player's camera still zoomed to 30, the visor goes to 30; with no
    // zoom left, to its initial value when worn and to the original one when not.
    checkFovRoutine(state ? zoomCameraFov : zoomActive && mainCamera ? mainCamera->fieldOfView : unzoomedFov);
}

void scannerSystem::checkScanDistance(bool state) {
    // With a distance of 50 and 30 extra, true gives 80, and false goes back to the original 50.
    if (scanDistanceAffectedByZoom) distanceToScan = state ? distanceToScan + scanDistanceExtraWithZoom : originalScanDistance;
}

void scannerSystem::checkFovRoutine(float targetValue) {
    if (scannerMainCamera && object().isActiveInScene()) changeFovRoutine = changeFov(targetValue);
}

routine scannerSystem::changeFov(float targetFov) {
    // The parts come on before the change when the visor is put on, and go off after it when it is
    // taken off, so the way back is seen, too.
    if (scannerModeIsActivated) enableOrDisableScannerCameraComponents(true);
    // The exact comparison ends the loop because moveToward stops on the target itself. With a
    // speed of 0 it would not get there, so the value is then set at once. From 60 to 40 at a
    // speed of 40 takes half a second.
    while (scannerMainCamera && scannerMainCamera->fieldOfView != targetFov) {
        scannerMainCamera->fieldOfView =
                fovChangeSpeed > 0 ? moveToward(scannerMainCamera->fieldOfView, targetFov, frameTime() * fovChangeSpeed) : targetFov;
        co_await nextFrame();
    }
    if (!scannerModeIsActivated) enableOrDisableScannerCameraComponents(false);
}

void scannerSystem::enableOrDisableScannerCamera(bool state) {
    // While paused, the camera stays as it is; the toggle below comes through here and is held
    // back, too.
    if (!pauseEnableOrDisableScannerCameraElement && scannerMainCamera) scannerMainCamera->setEnabled(state);
}

void scannerSystem::toggleScannerCameraElement() {
    if (scannerMainCamera) enableOrDisableScannerCamera(!scannerMainCamera->isEnabled());
}

void scannerSystem::enableOrDisableScannerCameraComponents(bool state) {
    for (const auto& part : {scannerCamera, scannerCameraUI, scannerHUD}) setActiveIfPresent(part, state);
}
