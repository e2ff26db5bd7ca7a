#include "devices/core/moveDeviceToCamera.h"
#include "blocks/fill.h"
#include "blocks/glide.h"
#include "blocks/lookInput.h"
#include "blocks/riding.h"
#include "blocks/screenParts.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "devices/core/examineObjectSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"
#include "ui/menuPause.h"

void moveDeviceToCamera::created() {
    if (!deviceSceneObject) deviceSceneObject = &object();
    fillFrom(object(), examineObjectManager);
    if (objectHasActiveRigidbody) fillFrom(*deviceSceneObject, mainRigidbody);
    originalDistanceFromCamera = distanceFromCamera;
}
void moveDeviceToCamera::start() { if (useListOfDisabledObjects) for (const auto& part : disabledObjectList) show(part, false); }

/// Somebody may come near while it is still before another one's eyes.
void moveDeviceToCamera::setCurrentPlayer(ref<sceneObject> player) {
    currentPlayer = player;
    if (!borrowed.isTaken()) borrowed.know(player);
}
void moveDeviceToCamera::moveCamera(bool state) { state ? begin() : end(!smoothCameraMovement); }
void moveDeviceToCamera::switchedOff() { if (!world().isClosing()) end(true); }
/// Its camera is gone, or somebody has taken the thing from there.
void moveDeviceToCamera::frame() {
    if (!deviceEnabled || (deviceSceneObject && lens && deviceSceneObject->transform.parent() == lens)) return;
    setThingFree(&object());
    end(true);
}

void moveDeviceToCamera::begin() {
    if (borrowed.player != currentPlayer || (isAway && examiner != partOf(currentPlayer, &playerComponentsManager::mainUsingDevicesSystem))) {
        end(true);
        borrowed.know(currentPlayer);
    }
    const auto eye = borrowed.camera ? borrowed.camera->getMainCamera() : nullptr;
    if (!eye || !deviceSceneObject) return;
    deviceEnabled = true;
    distanceFromCamera = originalDistanceFromCamera;
    borrowedPlayer::wishes wanted{
        .hidesBody = disablePlayerMeshSceneObject, .freesHands = true, .keepsWeapon = keepWeaponsIfCarrying,
            .onlyInFirstPerson = keepOnlyIfPlayerIsOnFirstPerson, .atOnce = disableWeaponsDirectlyOnStart,
        .drawsWeaponAgain = drawWeaponsIfPreviouslyCarrying, .cursor = true, .hidesAllHUD = disableAllPlayerHUD, .hidesSecondaryHUD = disableSecondaryPlayerHUD,
            .hidesMarks = true, .hidesTouchZones = true};
    if (setNewMouseCursorControllerSpeed) wanted.cursorSpeed = newMouseCursroControllerSpeed;
    borrowed.take(wanted, this);
    lift(&eye->object().transform);
    aimFor({0, 0, distanceFromCamera}, rotation());
    if (activateExaminateObjectSystem && examineObjectManager) examineObjectManager->setExamineDeviceState(true);
}
void moveDeviceToCamera::end(bool atOnce) {
    const bool wasThere = std::exchange(deviceEnabled, false);
    const auto isThere = [](const ref<sceneObject>& who) { return who && who->isActiveInScene(); };
    const bool isSeen = isThere(&object()) && isThere(borrowed.player) && lens && isThere(&lens->object());
    if (wasThere && useBlurUIPanel && borrowed.menus) borrowed.menus->changeBlurUIPanelValue(false, nullptr, true);
    borrowed.giveBack();
    if (isAway) {
        if (wasThere || atOnce) hangHome();
        if (atOnce || !isSeen) {
            cameraState.stop();
            if (deviceSceneObject) deviceSceneObject->transform.setLocalPose(devicePositionTarget, *deviceRotationTarget);
            arriveHome();
        } else if (wasThere) cameraState = fly(devicePositionTarget, deviceRotationTarget);
    }
    if (wasThere && examineObjectManager) examineObjectManager->setExamineDeviceState(false);
}

// The thing, there and back

void moveDeviceToCamera::lift(const ref<transform>& eye) {
    const ref<transform> thing = &deviceSceneObject->transform;
    if (!std::exchange(isAway, true)) {
        noteHome();
        passes = borrowed.controller ? borrowed.controller->getMainCollider() : nullptr;
        setColliderListState(false);
        setLayerListState(false);
        setRigidbodyState(true);
    }
    lens = eye;
    hangOn(thing, eye);
    thing->setOutlivesParent(true);                    // the player may be gone before he has put it back
    examiner = partOf(borrowed.player, &playerComponentsManager::mainUsingDevicesSystem);
    showToExaminer(true);
}
void moveDeviceToCamera::noteHome() {
    const transform& thing = deviceSceneObject->transform;
    home.parent = objectHasActiveRigidbody ? nullptr : thing.parent();
    home.hadParent = bool(home.parent);
    home.placeInWorld = thing.position();
    home.turnInWorld = thing.rotation();
    home.place = home.hadParent ? thing.localPosition() : home.placeInWorld;
    home.turn = home.hadParent ? thing.localRotation() : home.turnInWorld;
}
/// Without the table that it lay on it stays where that was.
void moveDeviceToCamera::hangHome() {
    if (!deviceSceneObject) return;
    const bool isThere = bool(home.parent) == home.hadParent;
    hangOn(&deviceSceneObject->transform, home.parent);
    devicePositionTarget = isThere ? home.place : home.placeInWorld;
    deviceRotationTarget = isThere ? home.turn : home.turnInWorld;
}
void moveDeviceToCamera::arriveHome() {
    isAway = false;
    lens = nullptr;
    setColliderListState(true);
    setLayerListState(true);
    setRigidbodyState(false);
    showToExaminer(false);
}
/// The next thing may be before the same eyes when this one comes home.
void moveDeviceToCamera::showToExaminer(bool state) {
    const auto eyes = state ? examiner : std::exchange(examiner, nullptr);
    if (!eyes) return;
    const auto others = world().all<moveDeviceToCamera>();
    if (!state && std::ranges::any_of(others, [&](const auto& other) { return other->deviceEnabled && other->examiner == eyes; })) return;
    eyes->setExamineteDevicesCameraState(state, useBlurUIPanel);
    if (!useBlurUIPanel) return;
    show(eyes->getExamineObjectRenderTexturePanel(), state);
    if (state && borrowed.menus) borrowed.menus->changeBlurUIPanelValue(true, eyes->getExamineObjectBlurPanelParent(), true);
}

void moveDeviceToCamera::setColliderListState(bool state) {
    const auto meetsPlayer = [&](const ref<collider>& part) { if (part && passes) part->ignore(passes, !state); };
    for (const auto& part : colliderListToDisable) if (part) part->setEnabled(state);
    if (deviceSceneObject) for (const auto& part : deviceSceneObject->allBelow<collider>(true)) if (!part->isTrigger) meetsPlayer(part);
    for (const auto& button : colliderListButtons) meetsPlayer(button);
    if (deviceTrigger) deviceTrigger->setEnabled(state && !ignoreDeviceTriggerEnabled);
}
void moveDeviceToCamera::setLayerListState(bool state) {
    if (state) {
        for (const auto& part : layerList) if (part.sceneObject) part.sceneObject->setLayer(part.layerNumber);
        return layerList.clear();
    }
    const int examined = layerNamed(layerToExaminateDevices);
    const auto note = [&](const auto& self, const transform& part) -> void {
        layerList.push_back({&part.object(), part.object().layer()});
        if (examined >= 0) part.object().setLayer(examined);
        for (const transform* below : part.children()) self(self, *below);
    };
    if (layerList.empty() && deviceSceneObject) note(note, deviceSceneObject->transform);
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

void moveDeviceToCamera::aimFor(vector3 place, std::optional<rotation> turn) {
    devicePositionTarget = place;
    deviceRotationTarget = turn;
    if (smoothCameraMovement) return checkCameraPosition();
    transform& thing = deviceSceneObject->transform;
    thing.setLocalPose(place, turn.value_or(thing.localRotation()));
}
void moveDeviceToCamera::checkCameraPosition() { if (isAway) cameraState = fly(devicePositionTarget, deviceRotationTarget); }
routine moveDeviceToCamera::fly(vector3 place, std::optional<rotation> turn) {
    const ref<transform> thing = &deviceSceneObject->transform;
    const vector3 from = thing->localPosition();
    const rotation turned = thing->localRotation();
    const bool firstPerson = borrowed.controller && borrowed.controller->isPlayerOnFirstPerson();
    glide way = glide::atSpeed(distance(from, place), firstPerson ? cameraMovementSpeedFirstPerson : cameraMovementSpeedThirdPerson);
    for (float passed = 0; thing;) {
        if (useFixedLerpMovement) {
            passed += fixedLerpMovementSpeed > 0 ? frameTime() * fixedLerpMovementSpeed : 1;
            thing->setLocalPose(lerp(from, place, passed), turn ? slerp(turned, *turn, passed) : thing->localRotation());
        } else {
            passed = way.share();
            thing->setLocalPose(slerp(thing->localPosition(), place, passed), turn ? slerp(thing->localRotation(), *turn, passed) : thing->localRotation());
        }
        if (passed >= 1) break;
        co_await nextFrame();
    }
    if (!deviceEnabled) arriveHome();
}
void moveDeviceToCamera::changeDeviceZoom(bool zoomIn) {
    if (!deviceEnabled) return;
    const float wanted = distanceFromCamera + (zoomIn ? 1 : -1) * handTime() * zoomSpeed;
    distanceFromCamera = std::max(std::min(wanted, maxZoomDistance), minZoomDistance);
    aimFor({0, 0, distanceFromCamera}, {});
}
void moveDeviceToCamera::resetRotation() { if (deviceEnabled) aimFor(deviceSceneObject->transform.localPosition(), rotation()); }
void moveDeviceToCamera::resetRotationAndPosition() {
    if (!deviceEnabled) return;
    distanceFromCamera = originalDistanceFromCamera;
    aimFor({0, 0, distanceFromCamera}, rotation());
}
