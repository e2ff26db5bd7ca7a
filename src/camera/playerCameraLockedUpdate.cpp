// A fixed view, each frame: it follows, looks, and does what the player asks of it.
#include "blocks/lookInput.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"

/// The way that goes in this time at so much of it a second; without a speed it is there.
static float share(float speed, float deltaTime) { return speed > 0 ? clamp01(speed * deltaTime) : 1; }

void playerCamera::updateFixedView(float deltaTime) {
    if (targetToFollow) playerCameraTransform->setPosition(targetToFollow->position());
    if (cameraCanBeUsed && !dead) checkCameraPosition();        // of the free rig: who aims looks along it
    followPlayerPositionOnLockedCamera(deltaTime);
    updateMovementReference();
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    const vector2 way = lookWayOnFixedView();
    if (!lockedCameraMoving) {
        if (view.lookAtPlayerPosition) lookAtPlayer(deltaTime);
        if (!playerAiming && view.cameraCanRotate) turnByLook(way, deltaTime);
        if (!playerAiming && view.canMoveCamera) slideByLook(way, deltaTime);
    }
    if (useEventOnMovingLockedCamera) checkEventOnMoveCamera(way);
    if (!lockedCameraMoving) {
        if (view.canRotateCameraHorizontally) turnHorizontally(way, deltaTime);
        moveCloserOrFarther(deltaTime);
    }
    if (playerAiming) {
        if (!currentLockedCameraCursor) return;
        const vector2 aim = aimInput();
        using2_5ViewActive ? aimFromTheSide(aim) : useTopDownView ? aimFromAbove(aim) : aimOnPlainView(aim);
        return;
    }
    if (using2_5ViewActive || useTopDownView) endAimOnLine();
    setLookDirection = false;
    if (!lockedCameraMoving) lookWithoutAim();
}
vector2 playerCamera::lookWayOnFixedView() const {
    if (!playerInput || !isUsable() || !cameraRotationInputEnabled) return {};
    return lookInput(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), realFrameTime());
}

/// After a cut who runs on keeps his way until the stick is let go and pushed anew, or he stands.
void playerCamera::updateMovementReference() {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    if (lockedCameraChanged && !lockedCameraMoving) {
        const bool moves = playerControllerManager && playerControllerManager->isPlayerMoving(0), pushes = playerControllerManager && playerControllerManager->isPlayerUsingInput();
        if (!(playerControllerManager && playerControllerManager->isPlayerMoving(0.6f)) && !pushes) inputNotPressed = true;
        if ((inputNotPressed && (pushes || !moves)) || !view.changeLockedCameraDirectionOnInputReleased) {
            lockedCameraChanged = inputNotPressed = false;
            lockedCameraCanFollow = true;
        }
    }
    if (lockedCameraCanFollow) setCurrentAxisTransformValues(lockedCameraPosition);     // whatever turns the picture turns the keys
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
    currentLockedLimitLookAngle = {pitch, yaw};
}
void playerCamera::lookAtPlayer(float deltaTime) {
    calculateLockedCameraLookAtPlayerPosition();
    const float part = share(currentLockedCameraAxisInfo->lookAtPlayerPositionSpeed, deltaTime);
    lockedCameraPosition->setLocalRotation(slerp(lockedCameraPosition->localRotation(), rotation::fromEuler(currentLockedLimitLookAngle.x, 0, 0), part));
    lockedCameraAxis->setLocalRotation(slerp(lockedCameraAxis->localRotation(), rotation::fromEuler(0, currentLockedLimitLookAngle.y, 0), part));
}

// The player turns it, slides it, goes round, comes closer

void playerCamera::turnByLook(vector2 way, float deltaTime) {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    vector2& turned = currentLockedLoonAngle;
    turned.x = clamp(turned.x + way.x * currentHorizontalRotationSpeed, view.rangeAngleY.x, view.rangeAngleY.y);
    turned.y = clamp(turned.y - way.y * currentVerticalRotationSpeed, view.rangeAngleX.x, view.rangeAngleX.y);
    if (length(way) > 0) lastTimeLockedSpringRotation.set();
    if (view.smoothRotation && view.useSpringRotation && lastTimeLockedSpringRotation.isOver(view.springRotationDelay)) turned = {};
    const float part = view.smoothRotation ? share(view.rotationSpeed, deltaTime) : 1;
    const auto turn = [&](transform& own, vector3 angles) { own.setLocalRotation(slerp(own.localRotation(), rotation::fromEuler(angles), part)); };
    const vector3 camera = view.cameraPosition->localEulerAngles(), axis = view.axis->localEulerAngles();      // how else the level has turned them
    turn(*lockedCameraPosition, {view.originalCameraRotationX + turned.y, camera.y, camera.z});
    turn(*lockedCameraAxis, {axis.x, view.originalPivotRotationY + turned.x, axis.z});
}
void playerCamera::slideByLook(vector2 way, float deltaTime) {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    vector3& slid = currentLockedMoveCameraPosition;
    slid.x = clamp(slid.x + way.x * view.moveCameraSpeed, view.moveCameraLimitsX.x, view.moveCameraLimitsX.y);
    slid.y = clamp(slid.y + way.y * view.moveCameraSpeed, view.moveCameraLimitsY.x, view.moveCameraLimitsY.y);
    if (length(way) > 0) lastTimeLockedSpringMovement.set();
    if (view.smoothCameraMovement && view.useSpringMovement && lastTimeLockedSpringMovement.isOver(view.springMovementDelay)) slid = {};
    const vector3 place = view.originalCameraAxisLocalPosition + lockedCameraPivot->directionToLocal(lockedCameraPosition->right()) * slid.x + vector3::up * slid.y;
    const bool glides = view.smoothCameraMovement && view.smoothCameraSpeed > 0;
    lockedCameraAxis->setLocalPosition(glides ? moveToward(lockedCameraAxis->localPosition(), place, deltaTime * view.smoothCameraSpeed) : place);
}
void playerCamera::turnHorizontally(vector2 way, float deltaTime) {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    if (!isUsable() || rotateLockedCameraFixedAmountRoutine.running()) return;
    float turn = 0;
    if (view.useMouseInputToRotateCameraHorizontally || useMouseInputToRotateCameraHorizontally) turn = playerAiming ? 0 : way.x * 0.02f;
    else if (rotatingLockedCameraToLeft || rotatingLockedCameraToRight) turn = deltaTime * lockedCameraRotationDirection;
    if (turn == 0) return;
    turnFixedView(turn * view.horizontalCameraRotationSpeed);
}
/// Pivot and reference turn by the same angle, wherever each of them looked.
void playerCamera::turnFixedView(float angle) { for (const auto& t : {lockedMainCameraTransform, lockedCameraPivot}) t->turn({0, angle, 0}); }
void playerCamera::moveCloserOrFarther(float deltaTime) {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    transform& eye = *lockedCameraPosition;
    if (view.useDistanceToTransformToMoveCameraCloserOrFarther && view.transformToCalculateDistance && targetToFollow) {
        float far = distance(view.transformToCalculateDistance->position(), targetToFollow->position()) * view.cameraDistanceMultiplier;
        if (view.useClampCameraBackwardDirection) far = clamp(far, 0, view.clampCameraBackwardDirection);
        if (view.useDistanceDirectlyProportional) far = -far;
        if (far > 0 && view.useClampCameraForwardDirection) far = 0;
        eye.setLocalPosition(lerp(eye.localPosition(), view.originalCameraLocalPosition + vector3{0, 0, far}, share(view.moveCameraCloserOrFartherSpeed, deltaTime)));
    }
    if (!view.useZoomByMovingCamera || !view.canUseZoom) return;
    float& value = lockedCameraZoomMovingCameraValue;
    value = clamp(value, view.zoomCameraOffsets.x, view.zoomCameraOffsets.y);
    const vector3 place = view.originalCameraLocalPosition + view.originalCameraForward * (view.zoomByMovingCameraDirectlyProportional ? -value : value);
    eye.setLocalPosition(lerp(eye.localPosition(), place, share(view.zoomByMovingCameraSpeed, deltaTime)));
}
void playerCamera::resetLockedCameraInput() {
    currentLockedLoonAngle = {};
    currentLockedMoveCameraPosition = {};
    lastTimeLockedSpringRotation.forget();
    lastTimeLockedSpringMovement.forget();
    lockedCameraZoomMovingCameraValue = 0;
    usingLockedZoomOn = rotatingLockedCameraToLeft = rotatingLockedCameraToRight = useMouseInputToRotateCameraHorizontally = false;
}

// Its keys

void playerCamera::inputRotateLockedCameraToRight(bool holdingButton) { if (!holdingButton || (heedsKeys() && isOnFixedView())) setLockedCameraRotationActiveToRight(holdingButton); }
void playerCamera::inputRotateLockedCameraToLeft(bool holdingButton) { if (!holdingButton || (heedsKeys() && isOnFixedView())) setLockedCameraRotationActiveToLeft(holdingButton); }
void playerCamera::setLockedCameraRotationActiveToLeft(bool holdingButton) { turnWhileHeld(holdingButton, false); }
void playerCamera::setLockedCameraRotationActiveToRight(bool holdingButton) { turnWhileHeld(holdingButton, true); }
/// The key pressed last counts; when it is let go, the other one does again.
void playerCamera::turnWhileHeld(bool holdingButton, bool right) {
    const bool byAmount = isOnFixedView() && currentLockedCameraAxisInfo && currentLockedCameraAxisInfo->useFixedRotationAmount;
    if (holdingButton && byAmount) {
        if (!rotateLockedCameraFixedAmountRoutine.running()) rotateLockedCameraFixedAmountRoutine = rotateLockedCameraFixedRotationAmount(right);
        return;
    }
    (right ? rotatingLockedCameraToRight : rotatingLockedCameraToLeft) = holdingButton;
    if (holdingButton) lockedCameraRotationDirection = right ? 1.f : -1.f;
    else if (rotatingLockedCameraToLeft != rotatingLockedCameraToRight) lockedCameraRotationDirection = rotatingLockedCameraToRight ? 1.f : -1.f;
}
routine playerCamera::rotateLockedCameraFixedRotationAmount(bool rotateToRight) {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    fixedTurnLeft = rotateToRight ? view.fixedRotationAmountToRight : view.fixedRotationAmountToLeft;
    const float speed = view.fixedRotationAmountSpeed;
    while (fixedTurnLeft != 0) {
        const float next = speed > 0 ? moveToward(fixedTurnLeft, 0, speed * getCurrentDeltaTime()) : 0;
        turnFixedView(std::exchange(fixedTurnLeft, next) - next);
        co_await nextFrame();
    }
}
void playerCamera::stopRotateLockedCameraFixedRotationAmount() {
    rotateLockedCameraFixedAmountRoutine.stop();
    fixedTurnLeft = 0;
}
void playerCamera::inputMoveLockedCameraZoom(bool moveForward) {
    if (heedsKeys() && isOnFixedView() && currentLockedCameraAxisInfo->canUseZoom)
        lockedCameraZoomMovingCameraValue += currentLockedCameraAxisInfo->zoomByMovingCameraAmount * (moveForward ? 1.f : -1.f);
}
void playerCamera::inputMoveSetRotateToLeftState(bool keyDown) { rollWeightless(keyDown ? 1.f : 0.f); }
void playerCamera::inputMoveSetRotateToRightState(bool keyDown) { rollWeightless(keyDown ? -1.f : 0.f); }
void playerCamera::rollWeightless(float angle) {
    const bool floatsFreely = zeroGravityModeOn && canRotateForwardOnZeroGravityModeOn && isCameraTypeFree();
    if (angle == 0 || (floatsFreely && heedsKeys() && isUsable())) targetForwardRotationAngle = angle;
}
