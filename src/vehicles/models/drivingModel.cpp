#include "vehicles/models/drivingModel.h"
#include "blocks/fill.h"
#include "character/gravity/gravitySystem.h"
#include "input/inputActionManager.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "platform/physics/collision.h"
#include "platform/physics/rigidBody.h"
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
    usingImpulse = jump = braking = externalBrakeActive = colliding = false;
    if (usingBoost) endBoost(true);
}

// Who drives

void drivingModel::changeVehicleState() {
    if (std::exchange(driving, hudManager->isBeingDriven) == hudManager->isBeingDriven) return;
    braking = externalBrakeActive;
    if (!driving) turnOnOrOff(false, isTurnedOn);
    else if (hudManager->autoTurnOnWhenGetOn && hudManager->canTurnOn()) turnOnOrOff(true, isTurnedOn);
    if (vehicleGravityControlManager) vehicleGravityControlManager->changeGravityControlState(driving);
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
    readHands();
    motorInput = verticalAxis;
    moving = verticalAxis != 0;
    if (moving && !hudManager->useFuel()) {
        motorInput = 0;
        if (isTurnedOn) turnOnOrOff(false, true);
    }
    steer();
}
void drivingModel::readHands() {
    horizontalAxis = verticalAxis = 0;
    if (!isListening() || !actionManager) return;
    axisValues = actionManager->getPlayerMovementAxis();
    horizontalAxis = useHorizontalInputLerp || actionManager->isUsingTouchControls ? axisValues.x : actionManager->getPlayerRawMovementAxis().x;
    steerByCamera();
    if (isTurnedOn) verticalAxis = axisValues.y;
    updateBoost();
    hudManager->getSpeed(getCurrentSpeed(), mostSpeed());
    if (IKDrivingManager) IKDrivingManager->setNewAngularDirection({horizontalAxis, 0, verticalAxis});
}
/// Hands off the wheel, it goes where one looks; backward in a mirror.
void drivingModel::steerByCamera() {
    if (!vCamera || !vCamera->currentState || !vCamera->currentState->useCameraSteer || horizontalAxis != 0) return;
    const vector3 look = object().transform.directionToLocal(vCamera->getLookDirection());
    const float side = look.z < 0 ? signOf(look.x) : clamp(look.x, -1, 1);
    horizontalAxis = axisValues.y < 0 ? -side : side;
}

// Engine, boost, horn

void drivingModel::play(const ref<soundSource>& source, const ref<soundClip>& clip, float volume, bool loop) {
    if (!source || !clip) return;
    constexpr float near = 5;
    source->clip = clip;
    source->minDistance = near;
    source->spatial = true;
    source->loop = loop;
    source->setVolume(volume);
    source->play();
}
void drivingModel::inputSetTurnOnState() { if (isListening() && hudManager->canSetTurnOnState) setEngineOnOrOffState(); }
void drivingModel::setEngineOnOrOffState() { if (hudManager->canTurnOn()) turnOnOrOff(!isTurnedOn, isTurnedOn); }
void drivingModel::turnOnOrOff(bool state, bool previouslyTurnedOn) {
    isTurnedOn = state;
    const drivingParts& sounds = equipment();
    if (state) {
        play(sounds.engineAudio, sounds.engineClip, 0, true);
        play(sounds.engineStartAudio, sounds.engineStartClip, 0.7f, false);
        return turnedOn();
    }
    if (previouslyTurnedOn && sounds.engineAudio) {
        sounds.engineAudio->stop();
        play(sounds.engineAudio, sounds.engineEndClip, 1, false);
    }
    motorInput = horizontalAxis = verticalAxis = 0;
    usingImpulse = jump = moving = false;
    if (usingBoost) endBoost(true);
    turnedOff();
}
void drivingModel::pressHorn() {
    play(equipment().hornAudio, equipment().hornClip, 1, false);
    hudManager->activateHorn();
}
void drivingModel::inputHoldOrReleaseTurbo(bool holdingButton) {
    if (!holdingButton) return usingBoost ? endBoost(true) : void();
    if (!isListening() || !isTurnedOn || !common().canUseBoost) return;
    usingBoost = true;
    if (vCamera) vCamera->usingBoost(true, "Boost");
}
void drivingModel::updateBoost() {
    if (!usingBoost) return;
    if (!hudManager->useBoost(moving)) return endBoost(!(vehicleGravityControlManager && vehicleGravityControlManager->gravityPowerActive));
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
    if (!mainRigidbody || (!driving && !externalBrakeActive && !rotating && mainRigidbody->isAsleep())) return;
    checkIfOverturned();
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
    mainRigidbody->addForce(object().transform.up() * common().jumpPower, forceMode::acceleration);
    jump = false;
    lastTimeJump.set();
}
void drivingModel::useVehicleJumpPlatform(vector3 direction) { mainRigidbody->addForce(direction, forceMode::velocityChange); }
void drivingModel::useJumpPlatformParable(vector3 direction) { mainRigidbody->addForce(direction, forceMode::velocityChange); }

void drivingModel::checkIfOverturned() {
    constexpr float steepest = 60, patience = 1.5f, slow = 5;
    const bool pulled = !vehicleGravityControlManager || vehicleGravityControlManager->useGravity;
    if (!rotateVehicleUpward || rotating || !pulled || usingGravityControl || getCurrentSpeed() >= slow || angleBetween(normal, object().transform.up()) <= steepest) return;
    resetTimer += frameTime();
    if (resetTimer <= patience) return;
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
    for (const auto& source : {equipment().engineAudio, equipment().engineStartAudio}) if (source) source->stop();
    driving = false;
    setEnabled(false);
}
