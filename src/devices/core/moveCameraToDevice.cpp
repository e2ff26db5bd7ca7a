#include "devices/core/moveCameraToDevice.h"
#include "blocks/reparent.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/headTrack.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "platform/ui/scenePointer.h"

/// Somebody may come near while the one before him is still here.
void moveCameraToDevice::setCurrentPlayer(ref<sceneObject> player) {
    currentPlayer = player;
    if (!borrowed.isBorrowed() && !mainCamera) borrowed.setPlayer(player);
}

void moveCameraToDevice::moveCamera(bool state) { state ? startUse() : endUse(!smoothCameraMovement); }

void moveCameraToDevice::stopMovement() {
    cameraState.stop();
    deviceEnabled = false;
}

void moveCameraToDevice::switchedOff() {
    if (!world().isClearing()) endUse(true);
}

void moveCameraToDevice::startUse() {
    if (borrowed.player != currentPlayer) {
        endUse(true);
        borrowed.setPlayer(currentPlayer);
    }
    if (!currentPlayer) return;
    deviceEnabled = true;
    if (cameraMovementActive) borrowCamera();
    alignPlayer(alignPlayerWithCameraPositionOnStartUseDevice, alignPlayerWithCameraRotationOnStartUseDevice);
    if (resetPlayerCameraDirection && borrowed.camera) resetCameraDirection();
    if (secondMoveCameraToDevice) return;
    borrowedPlayer::options wanted{.hidesBody = disablePlayerMeshSceneObject,
            .showsBody = enablePlayerMeshSceneObjectIfFirstPersonActive && keepWeaponsIfCarrying && !disablePlayerMeshSceneObject,
            .freesHands = true,
            .holstersWeapon = keepWeaponsIfCarrying,
            .holstersOnlyInFirstPerson = keepOnlyIfPlayerIsOnFirstPerson,
            .holstersInstantly = disableWeaponsDirectlyOnStart,
            .drawsWeaponAgain = drawWeaponsIfPreviouslyCarrying,
            .hidesWeaponsCamera = disableWeaponsCamera,
            .showsCursor = unlockCursor,
            .hidesAllHUD = disableAllPlayerHUD,
            .hidesSecondaryHUD = disableSecondaryPlayerHUD,
            .hidesDynamicElements = true,
            .hidesTouchZones = true,
            .hidesTouchControls = disableTouchControls};
    if (setNewMouseCursorControllerSpeed) wanted.cursorSpeed = newMouseCursroControllerSpeed;
    borrowed.borrow(wanted, this);
}

void moveCameraToDevice::endUse(bool atOnce) {
    deviceEnabled = false;
    if (!borrowed.isBorrowed() && !mainCamera) return;
    if (setPlayerCameraRotationOnExit && borrowed.camera) setExitCameraRotation();
    if (cameraMovementActive) alignPlayer(alignPlayerWithCameraPositionOnStopUseDevice, alignPlayerWithCameraRotationOnStopUseDevice);
    returnCamera(atOnce || !object().isActiveInScene() || !(borrowed.player && borrowed.player->isActiveInScene()));
    borrowed.release();
}

// The camera, there and back

/// Who stands before a thing can press what there is on it, and nobody else.
static void setScenePointerEnabled(const ref<camera>& viewCamera, bool state) {
    if (const auto pointer = viewCamera ? viewCamera->object().get<scenePointer>() : nullptr) pointer->setEnabled(state);
}

void moveCameraToDevice::borrowCamera() {
    const auto viewCamera = borrowed.camera ? borrowed.camera->getMainCamera() : nullptr;
    const auto newParent = deviceViewpoint();
    if (!viewCamera || !newParent) return;
    const ref<transform> cameraTransform = &viewCamera->object().transform;
    mainCamera = viewCamera;
    setScenePointerEnabled(viewCamera, true);
    borrowed.camera->lendCamera(this, newParent);
    if (!smoothCameraMovement) cameraTransform->setLocalPose({}, {});
    for (const auto& worldCanvas : object().allBelow<canvas>(true))
        if (worldCanvas->kind() == canvas::kinds::world && !worldCanvas->drawnBy()) worldCanvas->setDrawnBy(viewCamera);
    if (smoothCameraMovement) cameraState = flagCameraMoving(animateTo(cameraTransform, newParent, {}));
    headTrackTargeTransform = borrowed.headTracking && borrowed.headTracking->useHeadTrackTarget
            ? borrowed.headTracking->getHeadTrackTargetTransform()
            : nullptr;
    if (!headTrackTargeTransform) return;
    reparentKeepingSize(headTrackTargeTransform, newParent);
    headTrackTargeTransform->setOutlivesParent(true);  // a viewpoint may stand outside its device, and go alone
    if (!smoothCameraMovement) headTrackTargeTransform->setLocalPose({}, {});
    else headTrackTargetRoutine = animateTo(headTrackTargeTransform, newParent, {});
}

void moveCameraToDevice::returnCamera(bool atOnce) {
    const auto viewCamera = std::exchange(mainCamera, nullptr);
    if (!secondMoveCameraToDevice) setScenePointerEnabled(viewCamera, false);
    for (const auto& worldCanvas : object().allBelow<canvas>(true))
        if (viewCamera && worldCanvas->drawnBy() == viewCamera) worldCanvas->setDrawnBy({});
    if (viewCamera && borrowed.camera && borrowed.camera->returnCamera(this)) {
        const ref<transform> cameraTransform = &viewCamera->object().transform;
        if (atOnce) cameraState.stop(), cameraTransform->setLocalPose({}, {});
        else cameraState = flagCameraMoving(animateBack(cameraTransform, cameraTransform->parent(), {}, borrowed.controller));
    }
    const auto target = std::exchange(headTrackTargeTransform, nullptr);
    if (!target || !borrowed.headTracking) return;
    const auto originalParent = borrowed.headTracking->getHeadTrackTargetParent();
    const vector3 localPosition = borrowed.headTracking->getOriginalHeadTrackTargetPosition();
    reparentKeepingSize(target, originalParent);
    if (atOnce) headTrackTargetRoutine.stop(), target->setLocalPose(localPosition, {});
    else headTrackTargetRoutine = animateBack(target, originalParent, localPosition, {});
}

/// Until it is there, or somebody takes it elsewhere.
routine moveCameraToDevice::animateTo(ref<transform> objectTransform, ref<transform> parent, vector3 localPosition) {
    const vector3 from = objectTransform->localPosition();
    const vector3 angles = objectTransform->localEulerAngles(),
                  startAngles{deltaAngle(0, angles.x), deltaAngle(0, angles.y),
                          deltaAngle(0, angles.z)};  // each by itself, or the world would tip over
    const bool firstPerson = borrowed.camera && borrowed.camera->isFirstPersonActive();
    const float speed = firstPerson ? cameraMovementSpeedFirstPerson : cameraMovementSpeedThirdPerson;
    const float rate = useFixedLerpMovement ? fixedLerpMovementSpeed : speed / std::max(distance(from, localPosition), 0.01f);
    for (float progress = 0; progress < 1 && objectTransform && parent && objectTransform->parent() == parent;) {
        progress += rate > 0 ? frameTime() * rate : 1;
        objectTransform->setLocalPose(lerp(from, localPosition, progress), rotation::fromEuler(startAngles * std::max(1 - progress, 0.f)));
        co_await nextFrame();
    }
}

routine moveCameraToDevice::flagCameraMoving(routine movement) {
    const scopedFlag moving(movingCamera, cameraState);
    co_await std::move(movement);
}

namespace {
/// Steps and blows don't shake a camera on its way home.
struct headBobPause {
    ref<playerController> controller;
    ref<transform> eye;

    headBobPause(ref<playerController> c, ref<transform> e) : controller(c), eye(e) {
        if (controller) controller->hold(playerController::held::headBob, eye);
    }

    headBobPause(const headBobPause&) = delete;

    ~headBobPause() {
        if (controller) controller->letGo(playerController::held::headBob, eye);
    }
};
}

routine moveCameraToDevice::animateBack(ref<transform> objectTransform, ref<transform> parent, vector3 localPosition,
        ref<playerController> controller) {
    const snapOnScopeExit arrivalSnap{objectTransform, parent, localPosition};
    const headBobPause steady(controller, objectTransform);
    co_await animateTo(objectTransform, parent, localPosition);
}

// Where the player stands and looks

void moveCameraToDevice::alignPlayer(bool alignPosition, bool alignRotation) {
    const auto target = customAlignPlayerTransform ? customAlignPlayerTransform : deviceViewpoint();
    if (!target || !borrowed.player) return;
    transform& playerTransform = borrowed.player->transform;
    const auto rig = borrowed.camera ? borrowed.camera->playerCameraTransform : nullptr;
    if (alignPosition) {
        playerTransform.move(projectOnPlane(target->position() - playerTransform.position(), playerTransform.up()));
        if (rig) rig->setPosition(playerTransform.position());
    }
    if (alignRotation) {
        const vector3 up = playerTransform.up(), ahead = projectOnPlane(target->forward(), up);
        // some look straight down
        playerTransform.setRotation(length(ahead) > 0.1f ? rotation::looking(ahead, up) : alignedToNormal(up, *target));
        if (rig) rig->setRotation(playerTransform.rotation());
    }
}

void moveCameraToDevice::resetCameraDirection() {
    borrowed.camera->setLookAngleValue({});
    borrowed.camera->resetCurrentCameraStateAtOnce();
    if (const auto pivot = borrowed.camera->getPivotCameraTransform()) pivot->setLocalRotation({});
}

void moveCameraToDevice::setExitCameraRotation() {
    playerCamera& rig = *borrowed.camera;
    const bool firstPerson = rig.isFirstPersonActive();
    const auto yawTransform = firstPerson ? playerCameraTransformFirstPerson : playerCameraTransformThirdPerson;
    const auto pitchTransform = firstPerson ? playerPivotTransformFirstPerson : playerPivotTransformThirdPerson;
    const auto pivot = rig.getPivotCameraTransform();
    if (!yawTransform || !pitchTransform || !pivot) return;
    rig.playerCameraTransform->setRotation(yawTransform->rotation());
    pivot->setLocalRotation(pitchTransform->localRotation());
    rig.setLookAngleValue({0, deltaAngle(0, pivot->localEulerAngles().x)});
    rig.setCurrentCameraUpRotationValue(0);
}

void moveCameraToDevice::enableFreeInteractionState() {
    if (carryWeaponOnLowerPositionActive) borrowed.setWeaponLowered(true, this);
}

void moveCameraToDevice::disableFreeInteractionState() {
    if (carryWeaponOnLowerPositionActive) borrowed.setWeaponLowered(false, this);
}

/// Given back with all else, if the thing ends before it says so.
void moveCameraToDevice::setCurrentPlayerUseDeviceButtonEnabledState(bool state) {
    if (const auto controller = borrowed.controller) controller->hold({playerController::held::useKey}, this, !state);
}
