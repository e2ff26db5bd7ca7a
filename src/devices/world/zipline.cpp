#include "devices/world/zipline.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"
#include "ui/menuPause.h"

void zipline::created() {
    if (!trigger) trigger = object().get<collider>();
    if (!deviceManager) deviceManager = object().get<electronicDevice>();
    originalSpeed = speed;
}

void zipline::start() {
    if (movingTransform && finalPosition) {
        const transform& line = object().transform;  // it may hang on a wall
        const vector3 toEnd = line.directionToLocal(finalPosition->position() - movingTransform->position());
        const vector3 angles = toEuler(inverse(line.rotation()) * movingTransform->rotation());
        movingTransform->setRotation(line.rotation() * rotation::fromEuler(angles.x, toEuler(rotation::looking(toEnd)).y, angles.z));
    }
    if (ziplineConnected) return;
    if (initialPosition && middleLine) setCableLength(distance(initialPosition->position(), middleLine->position()));
    if (trigger) trigger->setEnabled(false);
}

void zipline::setCurrentPlayer(ref<sceneObject> player) {
    if (usingZipline) return;  // who comes meanwhile waits for the handle
    currentPlayer = player;
    mainPlayerComponentsManager = player ? player->get<playerComponentsManager>() : nullptr;
    if (!mainPlayerComponentsManager) return;
    playerControllerManager = mainPlayerComponentsManager->mainPlayerController;
    currentCamera = playerControllerManager ? playerControllerManager->getPlayerCameraSceneObject() : nullptr;
    playerInput = mainPlayerComponentsManager->mainPlayerInputManager;
    pauseManager = mainPlayerComponentsManager->mainPauseManager;
    currentIKSystem = mainPlayerComponentsManager->mainIKSystem;
    currentUsingDevicesSystem = mainPlayerComponentsManager->mainUsingDevicesSystem;
}

// On and off

void zipline::activateZipLine() {
    const bool state = adapterInUse().value_or(!usingZipline);
    if (state == usingZipline) return;
    const bool isReady = movingTransform && movingTransform->object().isActiveInScene() && initialPosition && finalPosition;
    if (state && !(isReady && currentPlayer && playerControllerManager)) {
        if (deviceManager) deviceManager->setUsingDeviceState(false);
        return;
    }
    stoppedByPlayer = usingZipline;
    usingZipline = state;
    changeZiplineState(state);
}

void zipline::changeZiplineState(bool state) {
    if (state) attachPlayer();
    else detachPlayer();
    stoppedByPlayer = false;
    speed = originalSpeed;
    if (movingTransform) checkZiplineMovement();
}

void zipline::attachPlayer() {
    using held = playerController::held;
    playerController& controller = *playerControllerManager;
    if (currentIKSystem && IKZipline) currentIKSystem->ziplineState(true, IKZipline);
    if (trigger) trigger->setEnabled(false);
    movingTransform->setPosition(initialPosition->position());
    controller.hold({held::movement, held::gravity, held::groundCheck, held::solidBody, held::headTracking, held::usingDevice,
                            held::animatedOffscreen},
            this);
    if (pauseManager) pauseManager->hold(menuPause::held::device, this);
    controller.setPlayerVelocityToZero();
    controller.setPlayerOnGroundState(false);
    controller.getRigidbody()->setKinematic(true);
    controller.setPlayerAndCameraParent(movingTransform);
    attachedParent = currentPlayer->transform.parent();
    currentPlayer->transform.setLocalRotation({});
    movingTransformTargetPosition = finalPosition->position();
}

void zipline::detachPlayer() {
    if (trigger) trigger->setEnabled(ziplineConnected && isEnabled());
    if (initialPosition) movingTransformTargetPosition = initialPosition->position();
    if (const auto& controller = playerControllerManager) {
        if (currentIKSystem) currentIKSystem->ziplineState(false, nullptr);
        const vector3 ahead = movingTransform ? movingTransform->forward() : vector3::zero, up = controller->object().transform.up();
        controller->getRigidbody()->setKinematic(false);
        if (const auto parent = controller->object().transform.parent(); !parent || parent == attachedParent)
            controller->setPlayerAndCameraParent(nullptr);
        controller->letGoAll(this);
        if (stoppedByPlayer) pendingThrow = {controller, (ahead - up * 0.5f) * (2 * speed)};
    }
    if (pauseManager) pauseManager->letGoAll(this);
    if (currentUsingDevicesSystem) {
        currentUsingDevicesSystem->disableIcon();
        currentUsingDevicesSystem->clearDeviceList();
    }
    if (deviceManager) deviceManager->setUsingDeviceState(false);
}

void zipline::dropPlayer() {
    if (std::exchange(usingZipline, false)) changeZiplineState(false);
}

/// Throws who has let go, unless he has died since or the game leads him.
void zipline::step() {
    const auto [controller, force] = std::exchange(pendingThrow, {});
    if (controller && controller->object().isActiveInScene() && !controller->isPlayerDead() && !controller->isCharacterUsedByAI())
        controller->useJumpPlatform(force, forceMode::impulse);
}

void zipline::switchedOff() {
    dropPlayer();
    pendingThrow = {};
    ziplineMovementRoutine.stop();
    if (movingTransform && initialPosition) movingTransform->setPosition(initialPosition->position());
    connectRoutine.stop();
    if (std::exchange(connecting, false)) setCableLength(fullCableLength());
}

// The ride

void zipline::frame() {
    if (!usingZipline) return;
    const bool canKeepRiding = currentPlayer && currentPlayer->isActiveInScene() && movingTransform && finalPosition;
    if (!canKeepRiding || hasUseJustEnded()) return dropPlayer();
    updateSpeed();
}

void zipline::updateSpeed() {
    axisValues = playerInput ? playerInput->getPlayerMovementAxis() : vector2();
    if (axisValues.y != 0) speed *= std::exp(signOf(axisValues.y) * frameTime());
    speed = std::max(speed, minSpeed);
    if (maxSpeed > 0) speed = std::min(speed, maxSpeed);
}

routine zipline::ziplineMovment() {
    while (movingTransform && distance(movingTransform->position(), movingTransformTargetPosition) >= 0.1f) {
        movingTransform->setPosition(moveToward(movingTransform->position(), movingTransformTargetPosition, speed * frameTime()));
        co_await nextFrame();
    }
    dropPlayer();
}

// The cable

void zipline::setZiplineConnectedState(bool state) {
    ziplineConnected = state;
    if (!state) dropPlayer();
    if (trigger) trigger->setEnabled(state && !usingZipline);
    if (state) connectZipine();
}

void zipline::connectZipine() { connectRoutine = connectZipineRoutine(); }

void zipline::setCableLength(float length) {
    if (middleLinePivot) middleLinePivot->setLocalScale({1, 1, length});
}

float zipline::fullCableLength() const {
    return middleLine && finalPosition ? distance(middleLine->position(), finalPosition->position()) * (1 + extraDistance) + 0.5f : 1;
}

routine zipline::connectZipineRoutine() {
    connecting = true;
    const float fullLength = fullCableLength();
    for (float length = 1; length != fullLength;) {
        length = moveToward(length, fullLength, connectZiplineSpeed * frameTime());
        setCableLength(length);
        co_await nextFrame();
    }
    connecting = false;
}
