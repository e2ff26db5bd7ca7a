// Zero gravity and free floating: turning upright, and pushing off to a surface.
#include "blocks/easedMove.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"

void gravitySystem::setZeroGravityModeOnState(bool state) {
    changeZeroGravityMode(state);
    if (state) {
    } else if (!targetsRegularGravity()) deactivateGravityPower();
    else if (angleBetween(cameraRig().up(), regularGravity) > 0.01f) checkRotateToSurface(regularGravity, rotateToRegularGravitySpeed);
    notifyZeroGravityMode();
}

void gravitySystem::setZeroGravityModeOnStateWithOutRotation(bool state) {
    changeZeroGravityMode(state);
    notifyZeroGravityMode();
}

void gravitySystem::changeZeroGravityMode(bool state) {
    if (freeFloatingModeOn) setfreeFloatingModeOnState(false);
    zeroGravityModeOn = state;
    playerControllerManager->setZeroGravityModeOnState(state);
    if (playerCameraManager) playerCameraManager->setZeroGravityModeOnState(state);
}

void gravitySystem::notifyZeroGravityMode() {
    if (useEventsOnZeroGravityModeStateChange)
        zeroGravityModeOn ? evenOnZeroGravityModeStateEnabled() : eventOnZeroGravityModeStateDisabled();
}

void gravitySystem::setfreeFloatingModeOnState(bool state) {
    if (zeroGravityModeOn || (state && !canActivateFreeFloatingMode)) return;
    freeFloatingModeRoutine.stop();
    freeFloatingModeOn = state;
    playerControllerManager->setfreeFloatingModeOnState(state);
    if (playerCameraManager) playerCameraManager->setfreeFloatingModeOnState(state);
    if (useEventsOnFreeFloatingModeStateChange) state ? evenOnFreeFloatingModeStateEnabled() : eventOnFreeFloatingModeStateDisabled();
}

void gravitySystem::setfreeFloatingModeOnStateWithDelay(float delayAmount, bool state) {
    freeFloatingModeRoutine = changeFreeFloatingLater(delayAmount, state);
}

routine gravitySystem::changeFreeFloatingLater(float delay, bool state) {
    co_await seconds(delay);
    setfreeFloatingModeOnState(state);
}

void gravitySystem::updateFloatingNormal() {
    if (!zeroGravityModeOn || onGround || rotating) return;
    setCurrentNormal(playerTransform->up());
}

void gravitySystem::inputResetRotationOnZeroGravity() {
    const bool floats = zeroGravityModeOn && !onGround && !rotating && !isUsingRegularGravity(),
               canAct = !dead && !playerControllerManager->usingDevice;
    if (floats && canAct && canResetRotationOnZeroGravityMode)
        rotateCharacterInZeroGravityMode(regularGravity, resetRotationZeroGravitySpeed);
}

void gravitySystem::rotateCharacterInZeroGravityMode(vector3 normal, float rotSpeed) {
    cancelTurn();
    rotateCharacterState = turnFloating(normal, rotSpeed);
}

routine gravitySystem::turnFloating(vector3 normal, float speed) {
    beginTurnAbout(playerTransform->position() + playerTransform->up(), cameraRig().rotation(), normal);
    const rotation from = cameraRig().rotation(), to = alignedToNormal(normal, cameraRig()), lean = gravityCenter->localRotation();
    for (float t = 0; t < 1;) {
        t = speed > 0 ? t + frameTime() * speed : 1;
        externalGravityCenter->setRotation(lerp(from, to, t));
        gravityCenter->setLocalRotation(lerp(lean, {}, t));
        co_await nextFrame();
    }
    endTurn();
}

// Pushing off to the surface in front: a guided move

void gravitySystem::inputAdjustToSurfaceOnZeroGravity() {
    if (dead || playerControllerManager->usingDevice || !zeroGravityModeOn || onGround) return;
    if (rotating || !canAdjustToForwardSurface || !forwardSurfaceRayPosition) return;
    rayHit hit;
    if (findSolid(forwardSurfaceRayPosition->position(), forwardSurfaceRayPosition->forward(), hit, maxDistanceToAdjust, layer))
        teleportPlayer(hit.point + hit.normal * 0.6f, adjustToForwardSurfaceSpeed, hit.normal, resetRotationZeroGravitySpeed);
}

void gravitySystem::teleportPlayer(vector3 teleportPosition, float teleportSpeed, vector3 normal, float rotSpeed) {
    cancelTurn();
    rotateCharacterState = moveAndTurnTo(teleportPosition, teleportSpeed, normal, rotSpeed);
}

void gravitySystem::stopTeleporting() {
    if (teleportInProcess) cancelTurn();
}

routine gravitySystem::moveAndTurnTo(vector3 position, float speed, vector3 normal, float rotSpeed) {
    teleportInProcess = true;
    beginTurnAbout(playerTransform->position() + playerTransform->up(), cameraRig().rotation(), normal);
    setPlayerControlState(false);
    const rotation from = cameraRig().rotation(), to = alignedToNormal(normal, cameraRig());
    easedMove ease = easedMove::atSpeed(distance(externalGravityCenter->position(), position), speed);
    for (float turnFraction = 0; !ease.isOverdue(5);) {
        turnFraction = rotSpeed > 0 ? turnFraction + frameTime() * rotSpeed : 1;
        externalGravityCenter->setPosition(lerp(externalGravityCenter->position(), position, ease.nextLerpFactor()));
        externalGravityCenter->setRotation(lerp(from, to, turnFraction));
        const bool arrived = angleBetween(cameraRig().up(), normal) < 1 && distance(externalGravityCenter->position(), position) < 0.2f;
        co_await nextFrame();
        if (arrived) break;
    }
    teleportInProcess = false;
    setPlayerControlState(true);
    if (zeroGravityModeOn || freeFloatingModeOn) endTurn();  // there the normal follows the body
    else alignAndEndTurn(normal);
}

void gravitySystem::setPlayerControlState(bool state) {
    playerController& c = *playerControllerManager;
    using held = playerController::held;
    c.hold({held::movement, held::gravity, held::friction}, this, !state);
    c.setRigidbodyVelocityToZero();
    if (!state && !c.pauseCheckOnGroundStateZG) c.setCheckOnGrundStatePausedFFOrZGState(false);
}
