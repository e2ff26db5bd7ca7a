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
        const vector3 way = finalPosition->position() - movingTransform->position(), own = movingTransform->eulerAngles();
        movingTransform->setEulerAngles({own.x, toEuler(rotation::looking(way, movingTransform->up())).y, own.z});
    }
    if (ziplineConnected) return;
    if (initialPosition && middleLine) setCable(distance(initialPosition->position(), middleLine->position()));
    if (trigger) trigger->setEnabled(false);
}

void zipline::setCurrentPlayer(ref<sceneObject> player) {
    if (usingZipline) return;                          // who comes meanwhile waits for the handle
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
    const bool state = isUsed(!usingZipline);
    if (state == usingZipline) return;
    const bool isWhole = movingTransform && initialPosition && finalPosition;
    if (state && !(isWhole && currentPlayer && playerControllerManager)) {
        if (deviceManager) deviceManager->setUsingDeviceState(false);
        return;
    }
    stoppedByPlayer = usingZipline;
    usingZipline = state;
    changeZiplineState(state);
}
void zipline::changeZiplineState(bool state) {
    if (state) hangOn();
    else letGo();
    stoppedByPlayer = false;
    speed = originalSpeed;
    if (movingTransform) checkZiplineMovement();
}
void zipline::hangOn() {
    using held = playerController::held;
    playerController& body = *playerControllerManager;
    if (currentIKSystem && IKZipline) currentIKSystem->ziplineState(true, IKZipline);
    if (trigger) trigger->setEnabled(false);
    movingTransform->setPosition(initialPosition->position());
    body.hold({held::movement, held::gravity, held::groundCheck, held::solidBody, held::headTracking, held::usingDevice, held::posedUnseen}, this);
    if (pauseManager) pauseManager->hold(menuPause::held::device, this);
    body.setPlayerVelocityToZero();
    body.setPlayerOnGroundState(false);
    body.getRigidbody()->setKinematic(true);
    body.setPlayerAndCameraParent(movingTransform);
    seat = currentPlayer->transform.parent();
    currentPlayer->transform.setLocalRotation({});
    movingTransformTargetPosition = finalPosition->position();
}
void zipline::letGo() {
    if (trigger) trigger->setEnabled(ziplineConnected && isEnabled());
    if (initialPosition) movingTransformTargetPosition = initialPosition->position();
    if (const auto& body = playerControllerManager) {
        if (currentIKSystem) currentIKSystem->ziplineState(false, nullptr);
        const vector3 ahead = movingTransform ? movingTransform->forward() : vector3::zero, up = body->object().transform.up();
        body->getRigidbody()->setKinematic(false);
        if (const auto parent = body->object().transform.parent(); !parent || parent == seat) body->setPlayerAndCameraParent(nullptr);
        body->letGoAll(this);
        if (stoppedByPlayer) thrown = {body, (ahead - up * 0.5f) * (2 * speed)};
    }
    if (pauseManager) pauseManager->letGoAll(this);
    if (currentUsingDevicesSystem) {
        currentUsingDevicesSystem->disableIcon();
        currentUsingDevicesSystem->clearDeviceList();
    }
    if (deviceManager) deviceManager->setUsingDeviceState(false);
}
void zipline::fallOff() { if (std::exchange(usingZipline, false)) changeZiplineState(false); }
/// Whoever falls, dies or is led by the game from now on leaves it the same way, but is not thrown.
void zipline::step() {
    const auto [who, force] = std::exchange(thrown, {});
    if (who && who->object().isActiveInScene() && !who->isPlayerDead() && !who->isCharacterUsedByAI()) who->useJumpPlatform(force, forceMode::impulse);
}
void zipline::switchedOff() {
    fallOff();
    thrown = {};
    ziplineMovementRoutine.stop();
    if (movingTransform && initialPosition) movingTransform->setPosition(initialPosition->position());
    connectRoutine.stop();
    if (std::exchange(connecting, false)) setCable(wholeCable());
}

// The ride

void zipline::frame() {
    if (!usingZipline) return;
    const bool isWhole = currentPlayer && currentPlayer->isActiveInScene() && movingTransform && finalPosition;
    if (!isWhole || useIsOver()) return fallOff();
    changeSpeed();
}
void zipline::changeSpeed() {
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
    fallOff();
}

// The cable

void zipline::setZiplineConnectedState(bool state) {
    ziplineConnected = state;
    if (!state) fallOff();
    if (trigger) trigger->setEnabled(state && !usingZipline);
    if (state) connectZipine();
}
void zipline::connectZipine() { connectRoutine = connectZipineRoutine(); }
void zipline::setCable(float length) { if (middleLinePivot) middleLinePivot->setLocalScale({1, 1, length}); }
float zipline::wholeCable() const { return middleLine && finalPosition ? distance(middleLine->position(), finalPosition->position()) * (1 + extraDistance) + 0.5f : 1; }
routine zipline::connectZipineRoutine() {
    connecting = true;
    const float whole = wholeCable();
    for (float length = 1; length != whole;) {
        length = moveToward(length, whole, connectZiplineSpeed * frameTime());
        setCable(length);
        co_await nextFrame();
    }
    connecting = false;
}
