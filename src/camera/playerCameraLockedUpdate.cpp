// A fixed view, each frame: it follows, looks, and does what the player asks of it.
#include "blocks/lookInput.h"
#include "camera/inside/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"

/// The way that goes in this time at so much of it a second; without a speed it is there.
static float share(float speed, float deltaTime) { return speed > 0 ? clamp01(speed * deltaTime) : 1; }

void playerCamera::inside::updateFixedView(float deltaTime) {
    if (rig.targetToFollow) rig.playerCameraTransform->setPosition(rig.targetToFollow->position());
    if (rig.cameraCanBeUsed && !rig.dead) rig.checkCameraPosition();        // of the free rig: who aims looks along it
    rig.followPlayerPositionOnLockedCamera(deltaTime);
    updateMovementReference();
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    const vector2 way = lookWayOnFixedView();
    if (!rig.lockedCameraMoving) {
        if (view.lookAtPlayerPosition) lookAtPlayer(deltaTime);
        if (!rig.playerAiming && view.cameraCanRotate) turnByLook(way, deltaTime);
        if (!rig.playerAiming && view.canMoveCamera) slideByLook(way, deltaTime);
    }
    if (rig.useEventOnMovingLockedCamera) rig.checkEventOnMoveCamera(way);
    if (!rig.lockedCameraMoving) {
        if (view.canRotateCameraHorizontally) turnHorizontally(way, deltaTime);
        moveCloserOrFarther(deltaTime);
    }
    if (rig.playerAiming) {
        if (!rig.currentLockedCameraCursor) return;
        const vector2 aim = aimInput();
        rig.using2_5ViewActive ? rig.aimFromTheSide(aim) : rig.useTopDownView ? rig.aimFromAbove(aim) : aimOnPlainView(aim);
        return;
    }
    if (rig.using2_5ViewActive || rig.useTopDownView) rig.endAimOnLine();
    setLookDirection = false;
    if (!rig.lockedCameraMoving) rig.lookWithoutAim();
}
vector2 playerCamera::inside::lookWayOnFixedView() const {
    if (!rig.playerInput || !rig.isUsable() || !rig.cameraRotationInputEnabled) return {};
    return lookInput(rig.playerInput->getPlayerMouseAxis(), rig.playerInput->getPlayerMouseMotion(), realFrameTime());
}

vector3 playerCamera::inside::ground() const { return rig.gravityManager ? rig.gravityManager->currentNormal : vector3::up; }
rotation playerCamera::inside::ontoGround(vector3 from, vector3 to) { return rotation::between(dot(from, to) < -0.1f ? -from : from, to); }
/// Also for who has just left a fixed view and holds his key still.
void playerCamera::inside::turnKeysWithGround() {
    if (angleBetween(groundOfKeys, ground()) < 0.01f) return;
    rig.lockedMainCameraTransform->setRotation(ontoGround(groundOfKeys, ground()) * rig.lockedMainCameraTransform->rotation());
    groundOfKeys = ground();
    lockedCameraChanged = true;
    lockedCameraCanFollow = false;
}
/// After a cut, and onto another surface, who runs on keeps his way until the stick is let go and pushed anew, or he stands.
void playerCamera::inside::updateMovementReference() {
    if (lockedCameraChanged && !rig.lockedCameraMoving) {
        const bool moves = rig.playerControllerManager && rig.playerControllerManager->isPlayerMoving(0), pushes = rig.playerControllerManager && rig.playerControllerManager->isPlayerUsingInput();
        if (!(rig.playerControllerManager && rig.playerControllerManager->isPlayerMoving(0.6f)) && !pushes) inputNotPressed = true;
        if (inputNotPressed && (pushes || !moves)) {
            lockedCameraChanged = inputNotPressed = false;
            lockedCameraCanFollow = true;
        }
    }
    if (lockedCameraCanFollow) rig.setCurrentAxisTransformValues(rig.lockedCameraPosition);     // whatever turns the picture turns the keys
}

// Looking at the player

void playerCamera::calculateLockedCameraLookAtPlayerPosition() {
    if (!targetToFollow) return;
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    vector3 from = lockedCameraPosition->position();
    if (view.usePositionOffset) from = from + lockedCameraAxis->directionToWorld(view.positionOffset);
    const vector3 way = lockedCameraPivot->directionToLocal(targetToFollow->position() - from);
    float pitch = -std::atan2(way.y, std::hypot(way.x, way.z)) * radiansToDegrees, yaw = std::atan2(way.x, way.z) * radiansToDegrees;
    if (view.useRotationLimits) {
        pitch = clamp(pitch, view.rotationLimitsX.x, pitch < 0 ? 0 : view.rotationLimitsX.y);
        yaw = clamp(yaw, view.rotationLimitsY.x, view.rotationLimitsY.y);
    }
    inner->currentLockedLimitLookAngle = {pitch, yaw};
}
void playerCamera::inside::lookAtPlayer(float deltaTime) {
    rig.calculateLockedCameraLookAtPlayerPosition();
    const float part = share(rig.currentLockedCameraAxisInfo->lookAtPlayerPositionSpeed, deltaTime);
    rig.lockedCameraPosition->setLocalRotation(slerp(rig.lockedCameraPosition->localRotation(), rotation::fromEuler(currentLockedLimitLookAngle.x, 0, 0), part));
    rig.lockedCameraAxis->setLocalRotation(slerp(rig.lockedCameraAxis->localRotation(), rotation::fromEuler(0, currentLockedLimitLookAngle.y, 0), part));
}

// The player turns it, slides it, goes round, comes closer

void playerCamera::inside::turnByLook(vector2 way, float deltaTime) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    vector2& turned = currentLockedLoonAngle;
    turned.x = clamp(turned.x + way.x * rig.currentHorizontalRotationSpeed, view.rangeAngleY.x, view.rangeAngleY.y);
    turned.y = clamp(turned.y - way.y * rig.currentVerticalRotationSpeed, view.rangeAngleX.x, view.rangeAngleX.y);
    if (length(way) > 0) lastTimeLockedSpringRotation.set();
    if (view.smoothRotation && view.useSpringRotation && lastTimeLockedSpringRotation.isOver(view.springRotationDelay)) turned = {};
    const float part = view.smoothRotation ? share(view.rotationSpeed, deltaTime) : 1;
    const auto turn = [&](transform& own, vector3 angles) { own.setLocalRotation(slerp(own.localRotation(), rotation::fromEuler(angles), part)); };
    const vector3 camera = view.cameraPosition->localEulerAngles(), axis = view.axis->localEulerAngles();      // how else the level has turned them
    turn(*rig.lockedCameraPosition, {view.originalCameraRotationX + turned.y, camera.y, camera.z});
    turn(*rig.lockedCameraAxis, {axis.x, view.originalPivotRotationY + turned.x, axis.z});
}
void playerCamera::inside::slideByLook(vector2 way, float deltaTime) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    vector3& slid = currentLockedMoveCameraPosition;
    slid.x = clamp(slid.x + way.x * view.moveCameraSpeed, view.moveCameraLimitsX.x, view.moveCameraLimitsX.y);
    slid.y = clamp(slid.y + way.y * view.moveCameraSpeed, view.moveCameraLimitsY.x, view.moveCameraLimitsY.y);
    if (length(way) > 0) lastTimeLockedSpringMovement.set();
    if (view.smoothCameraMovement && view.useSpringMovement && lastTimeLockedSpringMovement.isOver(view.springMovementDelay)) slid = {};
    const vector3 place = view.originalCameraAxisLocalPosition + rig.lockedCameraPivot->directionToLocal(rig.lockedCameraPosition->right()) * slid.x + vector3::up * slid.y;
    const bool glides = view.smoothCameraMovement && view.smoothCameraSpeed > 0;
    rig.lockedCameraAxis->setLocalPosition(glides ? moveToward(rig.lockedCameraAxis->localPosition(), place, deltaTime * view.smoothCameraSpeed) : place);
}
void playerCamera::inside::turnHorizontally(vector2 way, float deltaTime) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    if (!rig.isUsable() || rotateLockedCameraFixedAmountRoutine.running()) return;
    float turn = 0;
    if (view.useMouseInputToRotateCameraHorizontally || rig.useMouseInputToRotateCameraHorizontally) turn = rig.playerAiming ? 0 : way.x * 0.02f;
    else if (rig.rotatingLockedCameraToLeft || rig.rotatingLockedCameraToRight) turn = deltaTime * lockedCameraRotationDirection;
    if (turn == 0) return;
    turnFixedView(turn * view.horizontalCameraRotationSpeed);
}
/// Pivot and reference turn by the same angle, wherever each of them looked.
void playerCamera::inside::turnFixedView(float angle) { for (const auto& t : {rig.lockedMainCameraTransform, rig.lockedCameraPivot}) t->turn({0, angle, 0}); }
void playerCamera::inside::moveCloserOrFarther(float deltaTime) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    transform& eye = *rig.lockedCameraPosition;
    if (view.useDistanceToTransformToMoveCameraCloserOrFarther && view.transformToCalculateDistance && rig.targetToFollow) {
        float far = distance(view.transformToCalculateDistance->position(), rig.targetToFollow->position()) * view.cameraDistanceMultiplier;
        if (view.useClampCameraBackwardDirection) far = clamp(far, 0, view.clampCameraBackwardDirection);
        if (view.useDistanceDirectlyProportional) far = -far;
        if (far > 0 && view.useClampCameraForwardDirection) far = 0;
        eye.setLocalPosition(lerp(eye.localPosition(), view.originalCameraLocalPosition + vector3{0, 0, far}, share(view.moveCameraCloserOrFartherSpeed, deltaTime)));
    }
    if (!view.useZoomByMovingCamera || !view.canUseZoom) return;
    float& value = rig.lockedCameraZoomMovingCameraValue;
    value = clamp(value, view.zoomCameraOffsets.x, view.zoomCameraOffsets.y);
    const vector3 place = view.originalCameraLocalPosition + view.originalCameraForward * (view.zoomByMovingCameraDirectlyProportional ? -value : value);
    eye.setLocalPosition(lerp(eye.localPosition(), place, share(view.zoomByMovingCameraSpeed, deltaTime)));
}
void playerCamera::inside::resetLockedCameraInput() {
    currentLockedLoonAngle = {};
    currentLockedMoveCameraPosition = {};
    lastTimeLockedSpringRotation.forget();
    lastTimeLockedSpringMovement.forget();
    rig.lockedCameraZoomMovingCameraValue = 0;
    rig.usingLockedZoomOn = rig.rotatingLockedCameraToLeft = rig.rotatingLockedCameraToRight = rig.useMouseInputToRotateCameraHorizontally = false;
}

// Its keys

void playerCamera::inputRotateLockedCameraToRight(bool holdingButton) { if (!holdingButton || (heedsKeys() && isOnFixedView())) setLockedCameraRotationActiveToRight(holdingButton); }
void playerCamera::inputRotateLockedCameraToLeft(bool holdingButton) { if (!holdingButton || (heedsKeys() && isOnFixedView())) setLockedCameraRotationActiveToLeft(holdingButton); }
void playerCamera::setLockedCameraRotationActiveToLeft(bool holdingButton) { inner->turnWhileHeld(holdingButton, false); }
void playerCamera::setLockedCameraRotationActiveToRight(bool holdingButton) { inner->turnWhileHeld(holdingButton, true); }
/// The key pressed last counts; when it is let go, the other one does again.
void playerCamera::inside::turnWhileHeld(bool holdingButton, bool right) {
    const bool byAmount = rig.isOnFixedView() && rig.currentLockedCameraAxisInfo && rig.currentLockedCameraAxisInfo->useFixedRotationAmount;
    if (holdingButton && byAmount) {
        if (!rotateLockedCameraFixedAmountRoutine.running()) rotateLockedCameraFixedAmountRoutine = rotateLockedCameraFixedRotationAmount(rig, right);
        return;
    }
    (right ? rig.rotatingLockedCameraToRight : rig.rotatingLockedCameraToLeft) = holdingButton;
    if (holdingButton) lockedCameraRotationDirection = right ? 1.f : -1.f;
    else if (rig.rotatingLockedCameraToLeft != rig.rotatingLockedCameraToRight) lockedCameraRotationDirection = rig.rotatingLockedCameraToRight ? 1.f : -1.f;
}
routine playerCamera::inside::rotateLockedCameraFixedRotationAmount(playerCamera& rig, bool rotateToRight) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    rig.inner->fixedTurnLeft = rotateToRight ? view.fixedRotationAmountToRight : view.fixedRotationAmountToLeft;
    const float speed = view.fixedRotationAmountSpeed;
    while (rig.inner->fixedTurnLeft != 0) {
        const float next = speed > 0 ? moveToward(rig.inner->fixedTurnLeft, 0, speed * rig.getCurrentDeltaTime()) : 0;
        rig.inner->turnFixedView(std::exchange(rig.inner->fixedTurnLeft, next) - next);
        co_await nextFrame();
    }
}
void playerCamera::stopRotateLockedCameraFixedRotationAmount() {
    inner->rotateLockedCameraFixedAmountRoutine.stop();
    inner->fixedTurnLeft = 0;
}
void playerCamera::inputMoveLockedCameraZoom(bool moveForward) {
    if (heedsKeys() && isOnFixedView() && currentLockedCameraAxisInfo->canUseZoom)
        lockedCameraZoomMovingCameraValue += currentLockedCameraAxisInfo->zoomByMovingCameraAmount * (moveForward ? 1.f : -1.f);
}
void playerCamera::inputMoveSetRotateToLeftState(bool keyDown) { inner->rollWeightless(keyDown ? 1.f : 0.f); }
void playerCamera::inputMoveSetRotateToRightState(bool keyDown) { inner->rollWeightless(keyDown ? -1.f : 0.f); }
void playerCamera::inside::rollWeightless(float angle) {
    const bool floatsFreely = rig.zeroGravityModeOn && rig.canRotateForwardOnZeroGravityModeOn && rig.isCameraTypeFree();
    if (angle == 0 || (floatsFreely && rig.heedsKeys() && rig.isUsable())) rig.targetForwardRotationAngle = angle;
}
