#include "vehicles/models/drivingModel.h"
#include "blocks/fill.h"
#include "blocks/pushOnce.h"
#include "blocks/runClip.h"
#include "character/gravity/gravitySystem.h"
#include "input/inputActionManager.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "platform/physics/collision.h"
#include "vehicles/cockpit/shipInterfaceInfo.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/models/vehicleGravityControl.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/seats/vehicleCameraController.h"

void drivingModel::created() {
    fillFrom(object(), hudManager, vehicleGravityControlManager, mainRigidbody);
    originalJumpPower = common().jumpPower;
    if (const auto& fire = equipment().boostParticles) {
        boostingParticles = fire->allBelow<particles>(true);
        for (const auto& p : boostingParticles) p->object().setActive(false);
    }
}
void drivingModel::switchedOff() {
    if (world().isClosing()) return;
    usingImpulse = jump = braking = externalBrakeActive = colliding = boostIsHeld = false;
    if (usingBoost) endBoost(true);
}

// Who drives

void drivingModel::changeVehicleState() {
    if (std::exchange(driving, hudManager->isBeingDriven) == hudManager->isBeingDriven) return;
    braking = externalBrakeActive;
    waitsForFuel = false;
    if (!driving) turnOnOrOff(false, isTurnedOn);
    else if (hudManager->autoTurnOnWhenGetOn) hudManager->canTurnOn() ? turnOnOrOff(true, isTurnedOn) : runDry();
    if (vehicleGravityControlManager) vehicleGravityControlManager->changeGravityControlState(driving);
    if (interfaceInfo) interfaceInfo->enableOrDisableInterface(driving);
}
void drivingModel::changeGravityControlUse(bool state) {
    usingGravityControl = state;
    usingImpulse = false;
}
/// The keys' own brake, or that of who drives without hands.
bool drivingModel::isBraking() const { return braking || (actionManager && actionManager->overrideInputValuesActive && actionManager->getHandBrakeValue() > 0); }

// Each frame: the hands

void drivingModel::frame() {
    if (!driving && !isTurnedOn && motorInput == 0) return steer();
    if (waitsForFuel && hudManager->canTurnOn()) {
        waitsForFuel = false;
        turnOnOrOff(true, false);
    }
    readHands();
    motorInput = verticalAxis;
    moving = isWorking();
    if (moving && !hudManager->useFuel()) {
        motorInput = 0;
        if (isTurnedOn) {
            turnOnOrOff(false, true);
            runDry();
        }
    }
    steer();
}
void drivingModel::readHands() {
    horizontalAxis = verticalAxis = 0;
    if (!isListening() || !actionManager) return;
    axisValues = actionManager->getPlayerMovementAxis();
    horizontalAxis = useHorizontalInputLerp || actionManager->isUsingTouchControls ? axisValues.x : actionManager->getPlayerRawMovementAxis().x;
    if (isTurnedOn) verticalAxis = axisValues.y;
    steerByCamera();
    updateBoost();
    hudManager->getSpeed(shownSpeed(), mostSpeed());
    if (IKDrivingManager) IKDrivingManager->setNewAngularDirection(leanOfRiders());
}
float drivingModel::spin() const { return length(mainRigidbody->angularVelocity()); }
bool drivingModel::looksAhead() const { return vCamera && vCamera->currentState && vCamera->currentState->useCameraSteer; }
float drivingModel::lookedSide() const {
    const vector3 look = object().transform.directionToLocal(vCamera->getLookDirection());
    return look.z < 0 ? signOf(look.x) : clamp(look.x, -1, 1);
}
/// Hands off the wheel, it goes where one looks; backward in a mirror.
void drivingModel::steerByCamera() {
    if (looksAhead() && horizontalAxis == 0) horizontalAxis = axisValues.y < 0 ? -lookedSide() : lookedSide();
}

// Engine, boost, horn

void drivingModel::play(const ref<soundSource>& source, const ref<soundClip>& clip, float volume, bool loop) {
    if (!source || !clip) return;
    constexpr float near = 5;
    source->clip = clip;
    source->minDistance = near;
    source->spatial = true;
    source->loop = loop;
    source->pitch = 1;                         // whatever the engine ran at
    source->setVolume(volume);
    source->play();
}
void drivingModel::inputSetTurnOnState() { if (isListening() && hudManager->canSetTurnOnState) setEngineOnOrOffState(); }
void drivingModel::setEngineOnOrOffState() { hudManager->canTurnOn() ? turnOnOrOff(!isTurnedOn, isTurnedOn) : runDry(); }
/// An engine that begins with its driver goes on once there is fuel again.
void drivingModel::runDry() {
    waitsForFuel = driving && hudManager->autoTurnOnWhenGetOn;
    hudManager->tellThatTankIsEmpty();
}
void drivingModel::turnOnOrOff(bool state, bool previouslyTurnedOn) {
    isTurnedOn = state;
    if (interfaceInfo) interfaceInfo->shipEnginesState(state);
    if (state) {
        soundOn();
        return turnedOn();
    }
    if (previouslyTurnedOn) soundOff();
    motorInput = horizontalAxis = verticalAxis = 0;
    usingImpulse = jump = moving = boostIsHeld = false;
    if (usingBoost) endBoost(true);
    turnedOff();
}
void drivingModel::soundOn() {
    const drivingParts& sounds = equipment();
    play(sounds.engineAudio, sounds.engineClip, 0, true);
    play(sounds.engineStartAudio, sounds.engineStartClip, 0.7f, false);
}
void drivingModel::soundOff() {
    const drivingParts& sounds = equipment();
    if (!sounds.engineAudio) return;
    sounds.engineAudio->stop();
    play(sounds.engineAudio, sounds.engineEndClip, 1, false);
}
void drivingModel::playOrStop(const ref<particles>& smoke, bool state) {
    if (smoke && smoke->isEmitting() != state) state ? smoke->play() : smoke->stop();
}
void drivingModel::smoke(float calm, float fast, float effort) {
    const float speed = shownSpeed();
    for (const auto& exhaust : equipment().normalExhaust) playOrStop(exhaust, isTurnedOn && speed < calm);
    for (const auto& exhaust : equipment().heavyExhaust) playOrStop(exhaust, isTurnedOn && speed > fast && motorInput > effort);
}
void drivingModel::playClip(const ref<sceneObject>& part, const std::string& clip, bool forward) {
    const auto player = part && !clip.empty() ? part->get<clipPlayer>() : nullptr;
    if (player) runClip(*player, clip, forward);
}
void drivingModel::pressHorn() {
    play(equipment().hornAudio, equipment().hornClip, 1, false);
    hudManager->activateHorn();
}
void drivingModel::inputHoldOrReleaseTurbo(bool holdingButton) {
    boostIsHeld = holdingButton && isListening() && isTurnedOn && canBoost();
    if (!holdingButton && (isListening() || usingBoost)) endBoost(true);
}
/// It waits until the vehicle moves; once the energy is gone, the key counts only when it is pressed anew.
void drivingModel::updateBoost() {
    if (boostIsHeld && moving && !std::exchange(usingBoost, true) && vCamera) vCamera->usingBoost(true, "Boost");
    if (!usingBoost) return;
    if (!hudManager->useBoost(moving)) {
        boostIsHeld = boostIsHeld && !moving;
        return endBoost(!(vehicleGravityControlManager && vehicleGravityControlManager->gravityPowerActive));
    }
    boostInput = common().maxBoostMultiplier;
    showBoost();
}
void drivingModel::endBoost(bool camera) {
    usingBoost = false;
    boostInput = 1;
    if (camera && vCamera) vCamera->usingBoost(false, "Boost");
    showBoost();
}
void drivingModel::showBoost() {
    for (const auto& fire : boostingParticles) {
        if (!fire) continue;
        if (usingBoost && !fire->isEmitting()) {
            fire->object().setActive(true);
            fire->loop = true;
            fire->play();
        } else if (!usingBoost) fire->loop = false;
    }
}

// Each physics step: the body

void drivingModel::step() {
    if (!mainRigidbody) return;
    checkIfOverturned();
    if (!driving && !externalBrakeActive && !rotating && mainRigidbody->isAsleep()) return;
    pushUp();
    drive();
    jumpIfPossible();
}
void drivingModel::inputHoldOrReleaseJump(bool holdingButton) {
    if (!holdingButton) usingImpulse = false;
    else if (isListening() && isTurnedOn && common().canImpulseHoldingJump && lastTimeJump.isOver(0.2)) usingImpulse = true;
}
void drivingModel::pushUp() {
    const drivingSettings& can = common();
    if (!isTurnedOn || !usingImpulse || !can.canImpulseHoldingJump) return;
    if (can.impulseUseEnergy && lastTimeImpulseUsed.isOver(can.impulseUseEnergyRate)) {
        hudManager->removeEnergy(can.impulseUseEnergyAmount);
        lastTimeImpulseUsed.setToBeat(can.impulseUseEnergyRate);
    }
    mainRigidbody->addForce(object().transform.up() * can.impulseForce, forceMode::acceleration);
}
/// Asked for in the air, it waits for the ground.
void drivingModel::jumpIfPossible() {
    if (!jump || !canJumpNow()) return;
    leap();
    jump = false;
    lastTimeJump.set();
}
void drivingModel::leap() { pushOnce(*mainRigidbody, object().transform.up() * common().jumpPower, forceMode::acceleration); }
void drivingModel::useVehicleJumpPlatform(vector3 direction) { mainRigidbody->addForce(direction, forceMode::velocityChange); }
void drivingModel::useJumpPlatformParable(vector3 direction) { mainRigidbody->addForce(direction, forceMode::velocityChange); }

bool drivingModel::canLieDown() const { return !vehicleGravityControlManager || vehicleGravityControlManager->useGravity; }
void drivingModel::checkIfOverturned() {
    constexpr float steepest = 60, slow = 5;
    if (!rotateVehicleUpward || rotating || usingGravityControl || !canLieDown()) return;
    if (shownSpeed() >= slow || angleBetween(normal, object().transform.up()) <= steepest) return;
    resetTimer += frameTime();
    if (resetTimer <= patience()) return;
    resetTimer = 0;
    rotatingVehicleRoutine = rotateVehicleRoutine();
}
routine drivingModel::rotateVehicleRoutine() {
    const whileRunning turning(rotating, rotatingVehicleRoutine);
    const vector3 ahead = projectOnPlane(object().transform.forward(), normal);
    const rotation from = object().transform.rotation(), to = length(ahead) > 0.01f ? rotation::looking(ahead, normal) : turnedToward(normal, object().transform);
    constexpr float raised = 0.5f;             // room for the wheels
    const vector3 place = object().transform.position();
    for (float t = 0; t < 1;) {
        t += gameTime().fixedStep * 3;
        object().transform.setPose(place + normal * (raised * clamp01(t)), slerp(from, to, t));
        mainRigidbody->setVelocity({});
        mainRigidbody->setAngularVelocity({});
        co_await afterStep();
    }
}

// Crashes

void drivingModel::setCollisionDetected(const collision& c) {
    const auto& clips = equipment().crashClips;
    if (length(c.relativeVelocity) > static_cast<float>(collisionForceLimit) && !clips.empty() && !(c.object && c.object->hasTag("Player")))
        play(equipment().crashAudio, clips[randomInt(0, static_cast<int>(clips.size()))], 1, false);
    colliding = true;
}
void drivingModel::collisionStayed(const collision&) { colliding = true; }
void drivingModel::collisionLeft(const collision&) { colliding = false; }
void drivingModel::disableVehicle() {
    vehicleDestroyed = true;
    turnOnOrOff(false, false);
    for (const auto* list : {&equipment().normalExhaust, &equipment().heavyExhaust}) for (const auto& exhaust : *list) playOrStop(exhaust, false);
    if (interfaceInfo) interfaceInfo->enableOrDisableInterface(false);
    for (const auto& source : {equipment().engineAudio, equipment().engineStartAudio}) if (source) source->stop();
    driving = false;
    setEnabled(false);
}
