#include "devices/core/moveCameraToDevice.h"
#include "blocks/riding.h"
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
    if (!borrowed.isTaken() && !mainCamera) borrowed.know(player);
}
void moveCameraToDevice::moveCamera(bool state) { state ? begin() : end(!smoothCameraMovement); }
void moveCameraToDevice::stopMovement() {
    cameraState.stop();
    deviceEnabled = false;
}
void moveCameraToDevice::switchedOff() { if (!world().isClosing()) end(true); }

void moveCameraToDevice::begin() {
    if (borrowed.player != currentPlayer) {
        end(true);
        borrowed.know(currentPlayer);
    }
    if (!currentPlayer) return;
    deviceEnabled = true;
    if (cameraMovementActive) lendCamera();
    alignPlayer(alignPlayerWithCameraPositionOnStartUseDevice, alignPlayerWithCameraRotationOnStartUseDevice);
    if (resetPlayerCameraDirection && borrowed.camera) resetCameraDirection();
    if (secondMoveCameraToDevice) return;
    borrowedPlayer::wishes wanted{
        .hidesBody = disablePlayerMeshSceneObject, .showsBody = enablePlayerMeshSceneObjectIfFirstPersonActive && keepWeaponsIfCarrying && !disablePlayerMeshSceneObject,
        .freesHands = true, .keepsWeapon = keepWeaponsIfCarrying, .onlyInFirstPerson = keepOnlyIfPlayerIsOnFirstPerson, .atOnce = disableWeaponsDirectlyOnStart,
        .drawsWeaponAgain = drawWeaponsIfPreviouslyCarrying, .hidesWeaponsCamera = disableWeaponsCamera, .cursor = unlockCursor,
        .hidesAllHUD = disableAllPlayerHUD, .hidesSecondaryHUD = disableSecondaryPlayerHUD, .hidesMarks = true, .hidesTouchZones = true, .hidesTouchControls = disableTouchControls};
    if (setNewMouseCursorControllerSpeed) wanted.cursorSpeed = newMouseCursroControllerSpeed;
    borrowed.take(wanted, this);
}
void moveCameraToDevice::end(bool atOnce) {
    deviceEnabled = false;
    if (!borrowed.isTaken() && !mainCamera) return;
    if (setPlayerCameraRotationOnExit && borrowed.camera) turnCameraForExit();
    if (cameraMovementActive) alignPlayer(alignPlayerWithCameraPositionOnStopUseDevice, alignPlayerWithCameraRotationOnStopUseDevice);
    bringCameraHome(atOnce || !object().isActiveInScene() || !(borrowed.player && borrowed.player->isActiveInScene()));
    borrowed.giveBack();
}

// The camera, there and back

/// Who stands before a thing can press what there is on it, and nobody else.
static void reachThings(const ref<camera>& eye, bool state) { if (const auto hand = eye ? eye->object().get<scenePointer>() : nullptr) hand->setEnabled(state); }

void moveCameraToDevice::lendCamera() {
    const auto eye = borrowed.camera ? borrowed.camera->getMainCamera() : nullptr;
    const auto there = viewpoint();
    if (!eye || !there) return;
    const ref<transform> t = &eye->object().transform;
    mainCamera = eye;
    reachThings(eye, true);
    borrowed.camera->lendView(this, there);
    if (!smoothCameraMovement) t->setLocalPose({}, {});
    for (const auto& sheet : object().allBelow<canvas>(true)) if (sheet->kind() == canvas::kinds::world && !sheet->drawnBy()) sheet->setDrawnBy(eye);
    if (smoothCameraMovement) cameraState = flyCamera(fly(t, there, {}));
    headTrackTargeTransform = borrowed.eyes && borrowed.eyes->useHeadTrackTarget ? borrowed.eyes->getHeadTrackTargetTransform() : nullptr;
    if (!headTrackTargeTransform) return;
    hangOn(headTrackTargeTransform, there);
    headTrackTargeTransform->setOutlivesParent(true);      // a viewpoint may stand outside its device, and go alone
    if (!smoothCameraMovement) headTrackTargeTransform->setLocalPose({}, {});
    else headTrackTargetRoutine = fly(headTrackTargeTransform, there, {});
}
void moveCameraToDevice::bringCameraHome(bool atOnce) {
    const auto eye = std::exchange(mainCamera, nullptr);
    if (!secondMoveCameraToDevice) reachThings(eye, false);
    for (const auto& sheet : object().allBelow<canvas>(true)) if (eye && sheet->drawnBy() == eye) sheet->setDrawnBy({});
    if (eye && borrowed.camera && borrowed.camera->returnView(this)) {
        const ref<transform> t = &eye->object().transform;
        if (atOnce) cameraState.stop(), t->setLocalPose({}, {});
        else cameraState = flyCamera(flyHome(t, t->parent(), {}, borrowed.controller));
    }
    const auto target = std::exchange(headTrackTargeTransform, nullptr);
    if (!target || !borrowed.eyes) return;
    const auto home = borrowed.eyes->getHeadTrackTargetParent();
    const vector3 place = borrowed.eyes->getOriginalHeadTrackTargetPosition();
    hangOn(target, home);
    if (atOnce) headTrackTargetRoutine.stop(), target->setLocalPose(place, {});
    else headTrackTargetRoutine = flyHome(target, home, place, {});
}

/// Until it is there, or somebody takes it elsewhere.
routine moveCameraToDevice::fly(ref<transform> thing, ref<transform> to, vector3 place) {
    const vector3 from = thing->localPosition();
    const vector3 angles = thing->localEulerAngles(), turned{deltaAngle(0, angles.x), deltaAngle(0, angles.y), deltaAngle(0, angles.z)};     // each by itself, or the world would tip over
    const bool firstPerson = borrowed.camera && borrowed.camera->isFirstPersonActive();
    const float metres = firstPerson ? cameraMovementSpeedFirstPerson : cameraMovementSpeedThirdPerson;
    const float flights = useFixedLerpMovement ? fixedLerpMovementSpeed : metres / std::max(distance(from, place), 0.01f);
    for (float way = 0; way < 1 && thing && to && thing->parent() == to;) {
        way += flights > 0 ? frameTime() * flights : 1;
        thing->setLocalPose(lerp(from, place, way), rotation::fromEuler(turned * std::max(1 - way, 0.f)));
        co_await nextFrame();
    }
}
routine moveCameraToDevice::flyCamera(routine way) {
    const whileRunning moving(movingCamera, cameraState);
    co_await std::move(way);
}

namespace {
/// Steps and blows don't shake a camera on its way home.
struct steadiness {
    ref<playerController> shaker;
    ref<transform> eye;
    steadiness(ref<playerController> s, ref<transform> e) : shaker(s), eye(e) { if (shaker) shaker->hold(playerController::held::headBob, eye); }
    steadiness(const steadiness&) = delete;
    ~steadiness() { if (shaker) shaker->letGo(playerController::held::headBob, eye); }
};
}
routine moveCameraToDevice::flyHome(ref<transform> thing, ref<transform> home, vector3 place, ref<playerController> shaker) {
    const landing arrives{thing, home, place};
    const steadiness steady(shaker, thing);
    co_await fly(thing, home, place);
}

// Where the player stands and looks

void moveCameraToDevice::alignPlayer(bool position, bool turn) {
    const auto goal = customAlignPlayerTransform ? customAlignPlayerTransform : viewpoint();
    if (!goal || !borrowed.player) return;
    transform& body = borrowed.player->transform;
    const auto rig = borrowed.camera ? borrowed.camera->playerCameraTransform : nullptr;
    if (position) {
        body.move(projectOnPlane(goal->position() - body.position(), body.up()));
        if (rig) rig->setPosition(body.position());
    }
    if (turn) {
        const vector3 up = body.up(), ahead = projectOnPlane(goal->forward(), up);
        body.setRotation(length(ahead) > 0.1f ? rotation::looking(ahead, up) : turnedToward(up, *goal));   // some look straight down
        if (rig) rig->setRotation(body.rotation());
    }
}
void moveCameraToDevice::resetCameraDirection() {
    borrowed.camera->setLookAngleValue({});
    borrowed.camera->resetCurrentCameraStateAtOnce();
    if (const auto pivot = borrowed.camera->getPivotCameraTransform()) pivot->setLocalRotation({});
}
void moveCameraToDevice::turnCameraForExit() {
    playerCamera& rig = *borrowed.camera;
    const bool firstPerson = rig.isFirstPersonActive();
    const auto ahead = firstPerson ? playerCameraTransformFirstPerson : playerCameraTransformThirdPerson;
    const auto upAndDown = firstPerson ? playerPivotTransformFirstPerson : playerPivotTransformThirdPerson;
    const auto pivot = rig.getPivotCameraTransform();
    if (!ahead || !upAndDown || !pivot) return;
    rig.playerCameraTransform->setRotation(ahead->rotation());
    pivot->setLocalRotation(upAndDown->localRotation());
    rig.setLookAngleValue({0, deltaAngle(0, pivot->localEulerAngles().x)});
    rig.setCurrentCameraUpRotationValue(0);
}

void moveCameraToDevice::enableFreeInteractionState() { if (carryWeaponOnLowerPositionActive) borrowed.lowerWeapon(true, this); }
void moveCameraToDevice::disableFreeInteractionState() { if (carryWeaponOnLowerPositionActive) borrowed.lowerWeapon(false, this); }
/// Given back with all else, if the thing ends before it says so.
void moveCameraToDevice::setCurrentPlayerUseDeviceButtonEnabledState(bool state) {
    if (const auto body = borrowed.controller) body->hold({playerController::held::useKey}, this, !state);
}
