#include "devices/core/moveDeviceToCamera.h"
#include "blocks/assignMissing.h"
#include "blocks/easedMove.h"
#include "blocks/lookInput.h"
#include "blocks/reparent.h"
#include "blocks/screenParts.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "devices/core/examineObjectSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"
#include "ui/menuPause.h"

void moveDeviceToCamera::created() {
    if (!deviceSceneObject) deviceSceneObject = &object();
    assignMissing(object(), examineObjectManager);
    if (objectHasActiveRigidbody) assignMissing(*deviceSceneObject, mainRigidbody);
    originalDistanceFromCamera = distanceFromCamera;
}

void moveDeviceToCamera::start() {
    if (useListOfDisabledObjects)
        for (const auto& part : disabledObjectList) setActiveIfPresent(part, false);
}

/// Somebody may come near while it is still before another one's eyes.
void moveDeviceToCamera::setCurrentPlayer(ref<sceneObject> player) {
    currentPlayer = player;
    if (!borrowed.isBorrowed()) borrowed.setPlayer(player);
}

void moveDeviceToCamera::moveCamera(bool state) { state ? startUse() : endUse(!smoothCameraMovement); }

void moveDeviceToCamera::switchedOff() {
    if (!world().isClearing()) endUse(true);
}

/// Ends the use if the camera is gone or somebody took the thing.
void moveDeviceToCamera::frame() {
    if (!deviceEnabled || (deviceSceneObject && cameraTransform && deviceSceneObject->transform.parent() == cameraTransform)) return;
    setDeviceUnused(&object());
    endUse(true);
}

void moveDeviceToCamera::startUse() {
    if (borrowed.player != currentPlayer
            || (isOutOfPlace && userDevicesSystem != partOf(currentPlayer, &playerComponentsManager::mainUsingDevicesSystem))) {
        endUse(true);
        borrowed.setPlayer(currentPlayer);
    }
    const auto viewCamera = borrowed.camera ? borrowed.camera->getMainCamera() : nullptr;
    if (!viewCamera || !deviceSceneObject) return;
    deviceEnabled = true;
    distanceFromCamera = originalDistanceFromCamera;
    borrowedPlayer::options wanted{.hidesBody = disablePlayerMeshSceneObject,
            .freesHands = true,
            .holstersWeapon = keepWeaponsIfCarrying,
            .holstersOnlyInFirstPerson = keepOnlyIfPlayerIsOnFirstPerson,
            .holstersInstantly = disableWeaponsDirectlyOnStart,
            .drawsWeaponAgain = drawWeaponsIfPreviouslyCarrying,
            .showsCursor = true,
            .hidesAllHUD = disableAllPlayerHUD,
            .hidesSecondaryHUD = disableSecondaryPlayerHUD,
            .hidesDynamicElements = true,
            .hidesTouchZones = true};
    if (setNewMouseCursorControllerSpeed) wanted.cursorSpeed = newMouseCursroControllerSpeed;
    borrowed.borrow(wanted, this);
    attachToCamera(&viewCamera->object().transform);
    moveTo({0, 0, distanceFromCamera}, rotation());
    if (activateExaminateObjectSystem && examineObjectManager) examineObjectManager->setExamineDeviceState(true);
}

void moveDeviceToCamera::endUse(bool atOnce) {
    const bool wasInUse = std::exchange(deviceEnabled, false);
    const auto isActive = [](const ref<sceneObject>& target) { return target && target->isActiveInScene(); };
    const bool isReturnVisible =
            isActive(&object()) && isActive(borrowed.player) && cameraTransform && isActive(&cameraTransform->object());
    if (wasInUse && useBlurUIPanel && borrowed.pauseManager) borrowed.pauseManager->changeBlurUIPanelValue(false, nullptr, true);
    borrowed.release();
    if (isOutOfPlace) {
        if (wasInUse || atOnce) restoreParent();
        if (atOnce || !isReturnVisible) {
            cameraState.stop();
            if (deviceSceneObject) deviceSceneObject->transform.setLocalPose(devicePositionTarget, *deviceRotationTarget);
            finishReturn();
        } else if (wasInUse) cameraState = animateTo(devicePositionTarget, deviceRotationTarget);
    }
    if (wasInUse && examineObjectManager) examineObjectManager->setExamineDeviceState(false);
}

// The thing, there and back

void moveDeviceToCamera::attachToCamera(const ref<transform>& eye) {
    const ref<transform> objectTransform = &deviceSceneObject->transform;
    if (!std::exchange(isOutOfPlace, true)) {
        storeOriginalPose();
        playerCollider = borrowed.controller ? borrowed.controller->getMainCollider() : nullptr;
        setColliderListState(false);
        setLayerListState(false);
        setRigidbodyState(true);
    }
    cameraTransform = eye;
    reparentKeepingSize(objectTransform, eye);
    objectTransform->setOutlivesParent(true);  // the player may be gone before he has put it back
    userDevicesSystem = partOf(borrowed.player, &playerComponentsManager::mainUsingDevicesSystem);
    setExamineCameraEnabled(true);
}

/// Or has it fallen off that, and stays where it lies?
static bool liesOnItsParent(const transform& thing) {
    const vector3 inside = thing.position() + vector3::up * 0.1f;  // its place may be at its foot, on the deck itself
    rayHit ground;
    return findSolid(inside, -vector3::up, ground, 1, layerMask::all, {&thing.object().transform})
            && ground.object->transform.isSameOrBelow(thing.parent());
}

void moveDeviceToCamera::storeOriginalPose() {
    const transform& objectTransform = deviceSceneObject->transform;
    original.parent = objectHasActiveRigidbody && !liesOnItsParent(objectTransform) ? nullptr : objectTransform.parent();
    original.hadParent = bool(original.parent);
    original.worldPosition = objectTransform.position();
    original.worldRotation = objectTransform.rotation();
    original.localPosition = original.hadParent ? objectTransform.localPosition() : original.worldPosition;
    original.localRotation = original.hadParent ? objectTransform.localRotation() : original.worldRotation;
}

/// If its old parent is gone, it returns to where it was.
void moveDeviceToCamera::restoreParent() {
    if (!deviceSceneObject) return;
    const bool isParentIntact = bool(original.parent) == original.hadParent;
    reparentKeepingSize(&deviceSceneObject->transform, original.parent);
    devicePositionTarget = isParentIntact ? original.localPosition : original.worldPosition;
    deviceRotationTarget = isParentIntact ? original.localRotation : original.worldRotation;
}

void moveDeviceToCamera::finishReturn() {
    isOutOfPlace = false;
    cameraTransform = nullptr;
    setColliderListState(true);
    setLayerListState(true);
    setRigidbodyState(false);
    setExamineCameraEnabled(false);
}

/// The next thing may be before the same eyes when this one comes home.
void moveDeviceToCamera::setExamineCameraEnabled(bool state) {
    const auto devicesSystem = state ? userDevicesSystem : std::exchange(userDevicesSystem, nullptr);
    if (!devicesSystem) return;
    const auto devices = world().all<moveDeviceToCamera>();
    if (!state && std::ranges::any_of(devices, [&](const auto& device) {
            return device->deviceEnabled && device->userDevicesSystem == devicesSystem;
        }))
        return;
    devicesSystem->setExamineteDevicesCameraState(state, useBlurUIPanel);
    if (!useBlurUIPanel) return;
    setActiveIfPresent(devicesSystem->getExamineObjectRenderTexturePanel(), state);
    if (state && borrowed.pauseManager)
        borrowed.pauseManager->changeBlurUIPanelValue(true, devicesSystem->getExamineObjectBlurPanelParent(), true);
}

void moveDeviceToCamera::setColliderListState(bool state) {
    const auto updateIgnored = [&](const ref<collider>& part) {
        if (part && playerCollider) part->ignore(playerCollider, !state);
    };
    for (const auto& part : colliderListToDisable)
        if (part) part->setEnabled(state);
    if (deviceSceneObject)
        for (const auto& part : deviceSceneObject->allBelow<collider>(true))
            if (!part->isTrigger) updateIgnored(part);
    for (const auto& button : colliderListButtons) updateIgnored(button);
    if (deviceTrigger) deviceTrigger->setEnabled(state && !ignoreDeviceTriggerEnabled);
}

void moveDeviceToCamera::setLayerListState(bool state) {
    if (state) {
        for (const auto& part : layerList)
            if (part.sceneObject) part.sceneObject->setLayer(part.layerNumber);
        return layerList.clear();
    }
    const int examineLayer = layerIndexNamed(layerToExaminateDevices);
    const auto moveToLayer = [&](const auto& self, const transform& part) -> void {
        layerList.push_back({&part.object(), part.object().layer()});
        if (examineLayer >= 0) part.object().setLayer(examineLayer);
        for (const transform* below : part.children()) self(self, *below);
    };
    if (layerList.empty() && deviceSceneObject) moveToLayer(moveToLayer, deviceSceneObject->transform);
}

void moveDeviceToCamera::setRigidbodyState(bool state) {
    if (!mainRigidbody || isFrozen == state) return;
    isFrozen = state;
    if (state) {
        originalKinematicValue = mainRigidbody->isKinematic();
        originalUseGravityValue = mainRigidbody->useGravity();
    }
    mainRigidbody->setUseGravity(!state && originalUseGravityValue);
    mainRigidbody->setKinematic(state || originalKinematicValue);
}

// Its way

void moveDeviceToCamera::moveTo(vector3 targetPosition, std::optional<rotation> targetRotation) {
    devicePositionTarget = targetPosition;
    deviceRotationTarget = targetRotation;
    if (smoothCameraMovement) return checkCameraPosition();
    transform& objectTransform = deviceSceneObject->transform;
    objectTransform.setLocalPose(targetPosition, targetRotation.value_or(objectTransform.localRotation()));
}

void moveDeviceToCamera::checkCameraPosition() {
    if (isOutOfPlace) cameraState = animateTo(devicePositionTarget, deviceRotationTarget);
}

routine moveDeviceToCamera::animateTo(vector3 targetPosition, std::optional<rotation> targetRotation) {
    const ref<transform> objectTransform = &deviceSceneObject->transform;
    const vector3 from = objectTransform->localPosition();
    const rotation startRotation = objectTransform->localRotation();
    const bool firstPerson = borrowed.controller && borrowed.controller->isPlayerOnFirstPerson();
    easedMove easing = easedMove::atSpeed(distance(from, targetPosition),
            firstPerson ? cameraMovementSpeedFirstPerson : cameraMovementSpeedThirdPerson);
    for (float lerpFactor = 0; objectTransform;) {
        if (useFixedLerpMovement) {
            lerpFactor += fixedLerpMovementSpeed > 0 ? frameTime() * fixedLerpMovementSpeed : 1;
            objectTransform->setLocalPose(lerp(from, targetPosition, lerpFactor),
                    targetRotation ? slerp(startRotation, *targetRotation, lerpFactor) : objectTransform->localRotation());
        } else {
            lerpFactor = easing.nextLerpFactor();
            objectTransform->setLocalPose(slerp(objectTransform->localPosition(), targetPosition, lerpFactor),
                    targetRotation ? slerp(objectTransform->localRotation(), *targetRotation, lerpFactor)
                                   : objectTransform->localRotation());
        }
        if (lerpFactor >= 1) break;
        co_await nextFrame();
    }
    if (!deviceEnabled) finishReturn();
}

void moveDeviceToCamera::changeDeviceZoom(bool zoomIn) {
    if (!deviceEnabled) return;
    const float newDistance = distanceFromCamera + (zoomIn ? 1 : -1) * inputFrameTime() * zoomSpeed;
    distanceFromCamera = std::max(std::min(newDistance, maxZoomDistance), minZoomDistance);
    moveTo({0, 0, distanceFromCamera}, {});
}

void moveDeviceToCamera::resetRotation() {
    if (deviceEnabled) moveTo(deviceSceneObject->transform.localPosition(), rotation());
}

void moveDeviceToCamera::resetRotationAndPosition() {
    if (!deviceEnabled) return;
    distanceFromCamera = originalDistanceFromCamera;
    moveTo({0, 0, distanceFromCamera}, rotation());
}
