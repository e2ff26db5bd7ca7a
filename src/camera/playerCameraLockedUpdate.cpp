// A fixed view, each frame: it follows, looks, and does what the player asks of it.
#include "blocks/lookInput.h"
#include "camera/inside/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"

/// Without a speed it is there at once.
static float lerpFactor(float speed, float deltaTime) { return speed > 0 ? clamp01(speed * deltaTime) : 1; }

void playerCamera::internals::updateFixedView(float deltaTime) {
    if (rig.targetToFollow) rig.playerCameraTransform->setPosition(rig.targetToFollow->position());
    if (rig.cameraCanBeUsed && !rig.dead) rig.checkCameraPosition();  // of the free rig: who aims looks along it
    rig.followPlayerPositionOnLockedCamera(deltaTime);
    updateMovementReference();
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    const vector2 lookDelta = fixedViewLookDelta();
    if (!rig.lockedCameraMoving) {
        if (view.lookAtPlayerPosition) lookAtPlayer(deltaTime);
        if (!rig.playerAiming && view.cameraCanRotate) turnByLook(lookDelta, deltaTime);
        if (!rig.playerAiming && view.canMoveCamera) slideByLook(lookDelta, deltaTime);
    }
    if (rig.useEventOnMovingLockedCamera) rig.checkEventOnMoveCamera(lookDelta);
    if (!rig.lockedCameraMoving) {
        if (view.canRotateCameraHorizontally) orbitHorizontally(lookDelta, deltaTime);
        moveCloserOrFarther(deltaTime);
    }
    if (rig.playerAiming) {
        if (!rig.currentLockedCameraCursor) return;
        const vector2 aim = aimDelta();
        rig.using2_5ViewActive ? rig.aimFromTheSide(aim) : rig.useTopDownView ? rig.aimFromAbove(aim) : aimWithCursor(aim);
        return;
    }
    if (rig.using2_5ViewActive || rig.useTopDownView) rig.resetAfterAim();
    setLookDirection = false;
    if (!rig.lockedCameraMoving) rig.updateRigWithoutAim();
}

vector2 playerCamera::internals::fixedViewLookDelta() const {
    if (!rig.playerInput || !rig.isControllable() || !rig.cameraRotationInputEnabled) return {};
    return lookDeltaFor(rig.playerInput->getPlayerMouseAxis(), rig.playerInput->getPlayerMouseMotion(), realFrameTime());
}

vector3 playerCamera::internals::groundNormal() const { return rig.gravityManager ? rig.gravityManager->currentNormal : vector3::up; }

rotation playerCamera::internals::rotationBetweenGrounds(vector3 from, vector3 to) {
    return rotation::between(dot(from, to) < -0.1f ? -from : from, to);
}

/// Also for who has just left a fixed view and still holds his key.
void playerCamera::internals::alignMovementReferenceToGround() {
    if (angleBetween(movementReferenceNormal, groundNormal()) < 0.01f) return;
    rig.lockedMainCameraTransform->setRotation(rotationBetweenGrounds(movementReferenceNormal, groundNormal())
            * rig.lockedMainCameraTransform->rotation());
    movementReferenceNormal = groundNormal();
    lockedCameraChanged = true;
    lockedCameraCanFollow = false;
}

/// After a cut or on another surface, a runner keeps his way until the stick is let go and pushed anew, or he stands.
void playerCamera::internals::updateMovementReference() {
    if (lockedCameraChanged && !rig.lockedCameraMoving) {
        const bool stands = !rig.playerControllerManager || !rig.playerControllerManager->isPlayerMoving(0),
                   usesInput = rig.playerControllerManager && rig.playerControllerManager->isPlayerUsingInput();
        if (!(rig.playerControllerManager && rig.playerControllerManager->isPlayerMoving(0.6f)) && !usesInput) inputNotPressed = true;
        if (inputNotPressed && (usesInput || stands)) {
            lockedCameraChanged = inputNotPressed = false;
            lockedCameraCanFollow = true;
        }
    }
    if (lockedCameraCanFollow) rig.setCurrentAxisTransformValues(rig.lockedCameraPosition);  // movement input follows the view
}

// Looking at the player

void playerCamera::calculateLockedCameraLookAtPlayerPosition() {
    if (!targetToFollow) return;
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    vector3 from = lockedCameraPosition->position();
    if (view.usePositionOffset) from = from + lockedCameraAxis->directionToWorld(view.positionOffset);
    const vector3 toPlayer = lockedCameraPivot->directionToLocal(targetToFollow->position() - from);
    float pitch = -std::atan2(toPlayer.y, std::hypot(toPlayer.x, toPlayer.z)) * radiansToDegrees,
          yaw = std::atan2(toPlayer.x, toPlayer.z) * radiansToDegrees;
    if (view.useRotationLimits) {
        pitch = clamp(pitch, view.rotationLimitsX.x, pitch < 0 ? 0 : view.rotationLimitsX.y);
        yaw = clamp(yaw, view.rotationLimitsY.x, view.rotationLimitsY.y);
    }
    inner->currentLockedLimitLookAngle = {pitch, yaw};
}

void playerCamera::internals::lookAtPlayer(float deltaTime) {
    rig.calculateLockedCameraLookAtPlayerPosition();
    const float factor = lerpFactor(rig.currentLockedCameraAxisInfo->lookAtPlayerPositionSpeed, deltaTime);
    rig.lockedCameraPosition->setLocalRotation(slerp(rig.lockedCameraPosition->localRotation(),
            rotation::fromEuler(currentLockedLimitLookAngle.x, 0, 0), factor));
    rig.lockedCameraAxis->setLocalRotation(slerp(rig.lockedCameraAxis->localRotation(),
            rotation::fromEuler(0, currentLockedLimitLookAngle.y, 0), factor));
}

// The player turns it, slides it, goes round, comes closer

void playerCamera::internals::turnByLook(vector2 lookDelta, float deltaTime) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    vector2& lookAngles = currentLockedLoonAngle;
    lookAngles.x = clamp(lookAngles.x + lookDelta.x * rig.currentHorizontalRotationSpeed, view.rangeAngleY.x, view.rangeAngleY.y);
    lookAngles.y = clamp(lookAngles.y - lookDelta.y * rig.currentVerticalRotationSpeed, view.rangeAngleX.x, view.rangeAngleX.y);
    if (length(lookDelta) > 0) lastTimeLockedSpringRotation.setToNow();
    if (view.smoothRotation && view.useSpringRotation && lastTimeLockedSpringRotation.hasElapsed(view.springRotationDelay)) lookAngles = {};
    const float factor = view.smoothRotation ? lerpFactor(view.rotationSpeed, deltaTime) : 1;
    const auto turn = [&](transform& part, vector3 angles) {
        part.setLocalRotation(slerp(part.localRotation(), rotation::fromEuler(angles), factor));
    };
    // other axes stay as in the scene
    const vector3 cameraAngles = view.cameraPosition->localEulerAngles(), axisAngles = view.axis->localEulerAngles();
    turn(*rig.lockedCameraPosition, {view.originalCameraRotationX + lookAngles.y, cameraAngles.y, cameraAngles.z});
    turn(*rig.lockedCameraAxis, {axisAngles.x, view.originalPivotRotationY + lookAngles.x, axisAngles.z});
}

void playerCamera::internals::slideByLook(vector2 lookDelta, float deltaTime) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    vector3& offset = currentLockedMoveCameraPosition;
    offset.x = clamp(offset.x + lookDelta.x * view.moveCameraSpeed, view.moveCameraLimitsX.x, view.moveCameraLimitsX.y);
    offset.y = clamp(offset.y + lookDelta.y * view.moveCameraSpeed, view.moveCameraLimitsY.x, view.moveCameraLimitsY.y);
    if (length(lookDelta) > 0) lastTimeLockedSpringMovement.setToNow();
    if (view.smoothCameraMovement && view.useSpringMovement && lastTimeLockedSpringMovement.hasElapsed(view.springMovementDelay))
        offset = {};
    const vector3 position = view.originalCameraAxisLocalPosition
            + rig.lockedCameraPivot->directionToLocal(rig.lockedCameraPosition->right()) * offset.x + vector3::up * offset.y;
    const bool glides = view.smoothCameraMovement && view.smoothCameraSpeed > 0;
    rig.lockedCameraAxis->setLocalPosition(glides
                    ? moveToward(rig.lockedCameraAxis->localPosition(), position, deltaTime * view.smoothCameraSpeed)
                    : position);
}

void playerCamera::internals::orbitHorizontally(vector2 lookDelta, float deltaTime) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    if (!rig.isControllable() || rotateLockedCameraFixedAmountRoutine.running()) return;
    float turn = 0;
    if (view.useMouseInputToRotateCameraHorizontally || rig.useMouseInputToRotateCameraHorizontally)
        turn = rig.playerAiming ? 0 : lookDelta.x * 0.02f;
    else if (rig.rotatingLockedCameraToLeft || rig.rotatingLockedCameraToRight) turn = deltaTime * lockedCameraRotationDirection;
    if (turn == 0) return;
    turnFixedView(turn * view.horizontalCameraRotationSpeed);
}

/// Pivot and reference turn by the same angle, wherever each of them looked.
void playerCamera::internals::turnFixedView(float angle) {
    for (const auto& t : {rig.lockedMainCameraTransform, rig.lockedCameraPivot}) t->turn({0, angle, 0});
}

void playerCamera::internals::moveCloserOrFarther(float deltaTime) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    transform& eye = *rig.lockedCameraPosition;
    if (view.useDistanceToTransformToMoveCameraCloserOrFarther && view.transformToCalculateDistance && rig.targetToFollow) {
        float depthOffset =
                distance(view.transformToCalculateDistance->position(), rig.targetToFollow->position()) * view.cameraDistanceMultiplier;
        if (view.useClampCameraBackwardDirection) depthOffset = clamp(depthOffset, 0, view.clampCameraBackwardDirection);
        if (view.useDistanceDirectlyProportional) depthOffset = -depthOffset;
        if (depthOffset > 0 && view.useClampCameraForwardDirection) depthOffset = 0;
        eye.setLocalPosition(lerp(eye.localPosition(), view.originalCameraLocalPosition + vector3{0, 0, depthOffset},
                lerpFactor(view.moveCameraCloserOrFartherSpeed, deltaTime)));
    }
    if (!view.useZoomByMovingCamera || !view.canUseZoom) return;
    float& zoomOffset = rig.lockedCameraZoomMovingCameraValue;
    zoomOffset = clamp(zoomOffset, view.zoomCameraOffsets.x, view.zoomCameraOffsets.y);
    const vector3 position = view.originalCameraLocalPosition
            + view.originalCameraForward * (view.zoomByMovingCameraDirectlyProportional ? -zoomOffset : zoomOffset);
    eye.setLocalPosition(lerp(eye.localPosition(), position, lerpFactor(view.zoomByMovingCameraSpeed, deltaTime)));
}

void playerCamera::internals::resetViewOffsets() {
    currentLockedLoonAngle = {};
    currentLockedMoveCameraPosition = {};
    lastTimeLockedSpringRotation.clear();
    lastTimeLockedSpringMovement.clear();
    rig.lockedCameraZoomMovingCameraValue = 0;
    rig.usingLockedZoomOn = rig.rotatingLockedCameraToLeft = rig.rotatingLockedCameraToRight = rig.useMouseInputToRotateCameraHorizontally =
            false;
}

// Its keys

void playerCamera::inputRotateLockedCameraToRight(bool holdingButton) {
    if (!holdingButton || (acceptsKeys() && isOnFixedView())) setLockedCameraRotationActiveToRight(holdingButton);
}

void playerCamera::inputRotateLockedCameraToLeft(bool holdingButton) {
    if (!holdingButton || (acceptsKeys() && isOnFixedView())) setLockedCameraRotationActiveToLeft(holdingButton);
}

void playerCamera::setLockedCameraRotationActiveToLeft(bool holdingButton) { inner->handleTurnKey(holdingButton, false); }

void playerCamera::setLockedCameraRotationActiveToRight(bool holdingButton) { inner->handleTurnKey(holdingButton, true); }

/// The key pressed last counts; when it is let go, the other one does again.
void playerCamera::internals::handleTurnKey(bool holdingButton, bool toRight) {
    const bool usesFixedAmount =
            rig.isOnFixedView() && rig.currentLockedCameraAxisInfo && rig.currentLockedCameraAxisInfo->useFixedRotationAmount;
    if (holdingButton && usesFixedAmount) {
        if (!rotateLockedCameraFixedAmountRoutine.running())
            rotateLockedCameraFixedAmountRoutine = rotateLockedCameraFixedRotationAmount(rig, toRight);
        return;
    }
    (toRight ? rig.rotatingLockedCameraToRight : rig.rotatingLockedCameraToLeft) = holdingButton;
    if (holdingButton) lockedCameraRotationDirection = toRight ? 1.f : -1.f;
    else if (rig.rotatingLockedCameraToLeft != rig.rotatingLockedCameraToRight)
        lockedCameraRotationDirection = rig.rotatingLockedCameraToRight ? 1.f : -1.f;
}

routine playerCamera::internals::rotateLockedCameraFixedRotationAmount(playerCamera& rig, bool rotateToRight) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    rig.inner->turnRemaining = rotateToRight ? view.fixedRotationAmountToRight : view.fixedRotationAmountToLeft;
    const float speed = view.fixedRotationAmountSpeed;
    while (rig.inner->turnRemaining != 0) {
        const float next = speed > 0 ? moveToward(rig.inner->turnRemaining, 0, speed * rig.getCurrentDeltaTime()) : 0;
        rig.inner->turnFixedView(std::exchange(rig.inner->turnRemaining, next) - next);
        co_await nextFrame();
    }
}

void playerCamera::stopRotateLockedCameraFixedRotationAmount() {
    inner->rotateLockedCameraFixedAmountRoutine.stop();
    inner->turnRemaining = 0;
}

void playerCamera::inputMoveLockedCameraZoom(bool moveForward) {
    if (acceptsKeys() && isOnFixedView() && currentLockedCameraAxisInfo->canUseZoom)
        lockedCameraZoomMovingCameraValue += currentLockedCameraAxisInfo->zoomByMovingCameraAmount * (moveForward ? 1.f : -1.f);
}

void playerCamera::inputMoveSetRotateToLeftState(bool keyDown) { inner->setRollDirection(keyDown ? 1.f : 0.f); }

void playerCamera::inputMoveSetRotateToRightState(bool keyDown) { inner->setRollDirection(keyDown ? -1.f : 0.f); }

void playerCamera::internals::setRollDirection(float direction) {
    const bool floatsFreely = rig.zeroGravityModeOn && rig.canRotateForwardOnZeroGravityModeOn && rig.isCameraTypeFree();
    if (direction == 0 || (floatsFreely && rig.acceptsKeys() && rig.isControllable())) rig.targetForwardRotationAngle = direction;
}
