/*
 * Turns the driver's keys into throttle, steering, boost and jumps, and runs the engine, its
 * sounds and the way back onto the wheels. Key handlers and the frame leave flags and axes behind,
 * which the physics step then turns into forces on the body. hudManager answers for fuel, boost
 * and energy. The engine is switched through turnOnOrOff, which on the way off clears what the
 * hands had set.
 */
#include "vehicles/models/drivingModel.h"
#include "blocks/addForceAtOnce.h"
#include "blocks/assignMissing.h"
#include "blocks/playForwardOrBack.h"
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
    assignMissing(object(), hudManager, vehicleGravityControlManager, mainRigidbody);
    // setOriginalJumpPower goes back to this after setNewJumpPower, which stores a hundred times
    // its argument: 5 becomes 500.
    originalJumpPower = commonSettings().jumpPower;
    if (const auto& boostRoot = commonParts().boostParticles) {
        boostingParticles = boostRoot->allBelow<particles>(true);
        for (const auto& p : boostingParticles) p->object().setActive(false);
    }
}

void drivingModel::switchedOff() {
    // While the world is being cleared, endBoost must not reach for the camera and the particles.
    if (world().isClearing()) return;
    usingImpulse = jump = braking = externalBrakeActive = colliding = boostIsHeld = false;
    if (usingBoost) endBoost(true);
}

// Who drives

void drivingModel::changeVehicleState() {
    // The exchange stores the hub's value and yields the old one, so a call without a change ends
    // here, and below driving is already the new state.
    if (std::exchange(driving, hudManager->isBeingDriven) == hudManager->isBeingDriven) return;
    // The former driver's brake key is forgotten; a brake held from outside stays on.
    braking = externalBrakeActive;
    waitsForFuel = false;
    if (!driving) turnOnOrOff(false, isTurnedOn);
    else if (hudManager->autoTurnOnWhenGetOn) hudManager->canTurnOn() ? turnOnOrOff(true, isTurnedOn) : handleEmptyTank();
    if (vehicleGravityControlManager) vehicleGravityControlManager->changeGravityControlState(driving);
    if (interfaceInfo) interfaceInfo->enableOrDisableInterface(driving);
}

void drivingModel::changeGravityControlUse(bool state) {
    usingGravityControl = state;
    usingImpulse = false;
}

/// The keys' own brake, or that of who drives without hands.
bool drivingModel::isBraking() const {
    return braking || (actionManager && actionManager->overrideInputValuesActive && actionManager->getHandBrakeValue() > 0);
}

// Each frame: the hands

void drivingModel::frame() {
    if (!driving && !isTurnedOn && motorInput == 0) return updateControls();
    if (waitsForFuel && hudManager->canTurnOn()) {
        waitsForFuel = false;
        turnOnOrOff(true, false);
    }
    handleInput();
    motorInput = verticalAxis;
    // Decided only after handleInput, so updateBoost in there still works with the moving of the
    // frame before.
    moving = wantsFuel();
    // Fuel is drawn only while moving. If none is left, the throttle is cleared before
    // updateControls sees it, and the engine goes off before handleEmptyTank decides whether to
    // wait for more.
    if (moving && !hudManager->useFuel()) {
        motorInput = 0;
        if (isTurnedOn) {
            turnOnOrOff(false, true);
            handleEmptyTank();
        }
    }
    updateControls();
}

void drivingModel::handleInput() {
    // Cleared first, so without accepted input the vehicle neither steers nor drives on with old
    // values.
    horizontalAxis = verticalAxis = 0;
    if (!acceptsInput() || !actionManager) return;
    axisValues = actionManager->getPlayerMovementAxis();
    horizontalAxis =
            useHorizontalInputLerp || actionManager->isUsingTouchControls ? axisValues.x : actionManager->getPlayerRawMovementAxis().x;
    if (isTurnedOn) verticalAxis = axisValues.y;
    steerByCamera();
    updateBoost();
    hudManager->getSpeed(displayedSpeed(), maxDisplayedSpeed());
    if (IKDrivingManager) IKDrivingManager->setNewAngularDirection(passengerLean());
}

float drivingModel::turnRate() const { return length(mainRigidbody->angularVelocity()); }

bool drivingModel::isSteeredByCamera() const { return vCamera && vCamera->currentState && vCamera->currentState->useCameraSteer; }

// A unit look direction 30 degrees to the right gives 0.5. Behind the vehicle x would shrink
// again, so there it steers fully to that side. Needs vCamera; isSteeredByCamera has to be asked
// first.
float drivingModel::cameraSteerInput() const {
    const vector3 look = object().transform.directionToLocal(vCamera->getLookDirection());
    return look.z < 0 ? signOf(look.x) : clamp(look.x, -1, 1);
}

/// Without steering input it turns to where the camera looks; in reverse the other way.
void drivingModel::steerByCamera() {
    // Takes axisValues.y, as verticalAxis stays 0 while the engine is off.
    if (isSteeredByCamera() && horizontalAxis == 0) horizontalAxis = axisValues.y < 0 ? -cameraSteerInput() : cameraSteerInput();
}

// Engine, boost, horn

void drivingModel::playSound(const ref<soundSource>& source, const ref<soundClip>& clip, float volume, bool loop) {
    if (!source || !clip) return;
    constexpr float fullVolumeDistance = 5;
    source->clip = clip;
    source->minDistance = fullVolumeDistance;
    source->spatial = true;
    source->loop = loop;
    source->pitch = 1;  // whatever the engine ran at
    source->setVolume(volume);
    source->play();
}

void drivingModel::inputSetTurnOnState() {
    if (acceptsInput() && hudManager->canSetTurnOnState) setEngineOnOrOffState();
}

void drivingModel::setEngineOnOrOffState() { hudManager->canTurnOn() ? turnOnOrOff(!isTurnedOn, isTurnedOn) : handleEmptyTank(); }

/// An engine that begins with its driver goes on once there is fuel again.
void drivingModel::handleEmptyTank() {
    // frame tries again while this is set. Without automatic start the driver has to switch it on
    // himself.
    waitsForFuel = driving && hudManager->autoTurnOnWhenGetOn;
    hudManager->tellThatTankIsEmpty();
}

// Does not ask for fuel; that is up to the caller. The former state comes as an argument because
// isTurnedOn is overwritten at once, and it decides whether the engine is heard running down.
void drivingModel::turnOnOrOff(bool state, bool previouslyTurnedOn) {
    isTurnedOn = state;
    if (interfaceInfo) interfaceInfo->shipEnginesState(state);
    if (state) {
        startEngineSound();
        return onTurnedOn();
    }
    if (previouslyTurnedOn) stopEngineSound();
    motorInput = horizontalAxis = verticalAxis = 0;
    usingImpulse = jump = moving = boostIsHeld = false;
    if (usingBoost) endBoost(true);
    // Comes last, so the kind finds axes, flags and boost already reset.
    onTurnedOff();
}

void drivingModel::startEngineSound() {
    const drivingParts& sounds = commonParts();
    // The loop starts silent; its volume follows the load later, as in hoverModel::lateFrame.
    playSound(sounds.engineAudio, sounds.engineClip, 0, true);
    playSound(sounds.engineStartAudio, sounds.engineStartClip, 0.7f, false);
}

void drivingModel::stopEngineSound() {
    const drivingParts& sounds = commonParts();
    if (!sounds.engineAudio) return;
    sounds.engineAudio->stop();
    // The end clip takes over the source of the loop, so it must be set not to loop.
    playSound(sounds.engineAudio, sounds.engineEndClip, 1, false);
}

void drivingModel::playOrStop(const ref<particles>& effect, bool state) {
    // Acts only on a change, so an effect that is asked for each frame does not start over.
    if (effect && effect->isEmitting() != state) state ? effect->play() : effect->stop();
}

// Between the two limits neither kind smokes: with 10 and 20, a speed of 15 shows nothing.
void drivingModel::updateExhaustSmoke(float slowLimit, float fastLimit, float minThrottle) {
    const float speed = displayedSpeed();
    for (const auto& exhaust : commonParts().normalExhaust) playOrStop(exhaust, isTurnedOn && speed < slowLimit);
    for (const auto& exhaust : commonParts().heavyExhaust) playOrStop(exhaust, isTurnedOn && speed > fastLimit && motorInput > minThrottle);
}

void drivingModel::playAnimation(const ref<sceneObject>& part, const std::string& clip, bool forward) {
    const auto animationPlayer = part && !clip.empty() ? part->get<clipPlayer>() : nullptr;
    if (animationPlayer) playForwardOrBack(*animationPlayer, clip, forward);
}

void drivingModel::pressHorn() {
    playSound(commonParts().hornAudio, commonParts().hornClip, 1, false);
    hudManager->activateHorn();
}

void drivingModel::inputHoldOrReleaseTurbo(bool holdingButton) {
    boostIsHeld = holdingButton && acceptsInput() && isTurnedOn && canBoost();
    // Letting go ends a running boost even when input is no longer accepted; otherwise it would go
    // on without the key.
    if (!holdingButton && (acceptsInput() || usingBoost)) endBoost(true);
}

/// It waits until the vehicle moves; once the energy is gone, the key counts only when it is pressed anew.
void drivingModel::updateBoost() {
    if (boostIsHeld && moving && !std::exchange(usingBoost, true) && vCamera) vCamera->usingBoost(true, "Boost");
    if (!usingBoost) return;
    if (!hudManager->useBoost(moving)) {
        boostIsHeld = boostIsHeld && !moving;
        // While gravity power is active the camera keeps its boost view.
        return endBoost(!(vehicleGravityControlManager && vehicleGravityControlManager->gravityPowerActive));
    }
    // Set anew each frame, so a change by setMaxTurboPower counts during a boost, too.
    boostInput = commonSettings().maxBoostMultiplier;
    updateBoostParticles();
}

void drivingModel::endBoost(bool resetsCamera) {
    usingBoost = false;
    boostInput = 1;
    if (resetsCamera && vCamera) vCamera->usingBoost(false, "Boost");
    updateBoostParticles();
}

// At the end only the loop is cleared, so the running cycle may fade out. If boost comes back
// while it still emits, nothing happens until it is done; then a later call from updateBoost
// starts it again.
void drivingModel::updateBoostParticles() {
    for (const auto& boostEffect : boostingParticles) {
        if (!boostEffect) continue;
        if (usingBoost && !boostEffect->isEmitting()) {
            boostEffect->object().setActive(true);
            boostEffect->loop = true;
            boostEffect->play();
        } else if (!usingBoost) boostEffect->loop = false;
    }
}

// Each physics step: the body

void drivingModel::step() {
    if (!mainRigidbody) return;
    // Before the check for sleep, since a vehicle on its side may well have fallen asleep.
    recoverIfOverturned();
    if (!driving && !externalBrakeActive && !rotating && mainRigidbody->isAsleep()) return;
    applyJumpThrust();
    updateMotion();
    // After updateMotion, so canJumpNow judges by the state which this step has left.
    jumpIfRequested();
}

void drivingModel::inputHoldOrReleaseJump(bool holdingButton) {
    // The 0.2 seconds keep the press that made the jump from turning into thrust at once. Letting
    // go counts in any state.
    if (!holdingButton) usingImpulse = false;
    else if (acceptsInput() && isTurnedOn && commonSettings().canImpulseHoldingJump && lastTimeJump.hasElapsed(0.2)) usingImpulse = true;
}

void drivingModel::applyJumpThrust() {
    const drivingSettings& jumpSettings = commonSettings();
    if (!isTurnedOn || !usingImpulse || !jumpSettings.canImpulseHoldingJump) return;
    if (jumpSettings.impulseUseEnergy && lastTimeImpulseUsed.hasElapsed(jumpSettings.impulseUseEnergyRate)) {
        hudManager->removeEnergy(jumpSettings.impulseUseEnergyAmount);
        lastTimeImpulseUsed.advanceToLastDue(jumpSettings.impulseUseEnergyRate);
    }
    // Along its own up, not normal: when it tilts, the thrust also carries it aside.
    mainRigidbody->addForce(object().transform.up() * jumpSettings.impulseForce, forceMode::acceleration);
}

/// Asked for in the air, it waits for the ground.
void drivingModel::jumpIfRequested() {
    if (!jump || !canJumpNow()) return;
    applyJump();
    jump = false;
    lastTimeJump.setToNow();
}

void drivingModel::applyJump() {
    // Over the 0.02 seconds that jumpPower is meant for, 500 gives 10 metres a second.
    addForceAtOnce(*mainRigidbody, object().transform.up() * commonSettings().jumpPower, forceMode::acceleration);
}

void drivingModel::useVehicleJumpPlatform(vector3 direction) { mainRigidbody->addForce(direction, forceMode::velocityChange); }

void drivingModel::useJumpPlatformParable(vector3 direction) { mainRigidbody->addForce(direction, forceMode::velocityChange); }

bool drivingModel::canOverturn() const { return !vehicleGravityControlManager || vehicleGravityControlManager->useGravity; }

void drivingModel::recoverIfOverturned() {
    constexpr float maxTilt = 60, slowSpeed = 5;
    if (!rotateVehicleUpward || rotating || usingGravityControl || !canOverturn()) return;
    // The tilt is measured from normal, not from the world's up, so a vehicle on a wall counts as
    // upright there.
    if (displayedSpeed() >= slowSpeed || angleBetween(normal, object().transform.up()) <= maxTilt) return;
    resetTimer += frameTime();
    if (resetTimer <= recoveryDelay()) return;
    resetTimer = 0;
    rotatingVehicleRoutine = rotateVehicleRoutine();
}

routine drivingModel::rotateVehicleRoutine() {
    // As long as rotating is set, step goes on despite sleep and recoverIfOverturned starts no
    // second turn.
    const scopedFlag turning(rotating, rotatingVehicleRoutine);
    const vector3 ahead = projectOnPlane(object().transform.forward(), normal);
    const rotation from = object().transform.rotation(),
                   to = length(ahead) > 0.01f ? rotation::looking(ahead, normal) : alignedToNormal(normal, object().transform);
    constexpr float liftHeight = 0.5f;  // room for the wheels
    const vector3 position = object().transform.position();
    for (float t = 0; t < 1;) {
        // Takes a third of a second: at a fixed step of 0.02, t grows by 0.06 and passes 1 after
        // 17 steps. The clamp below keeps that last one from lifting too far.
        t += gameTime().fixedStep * 3;
        object().transform.setPose(position + normal * (liftHeight * clamp01(t)), slerp(from, to, t));
        // The pose is worked out from the start, so speed gathered in between must not carry the
        // body away.
        mainRigidbody->setVelocity({});
        mainRigidbody->setAngularVelocity({});
        co_await afterPhysicsStep();
    }
}

// Crashes

void drivingModel::setCollisionDetected(const collision& c) {
    const auto& clips = commonParts().crashClips;
    // The check for an empty list also guards the random index. Hitting a player makes no crash
    // sound, but counts as colliding.
    if (length(c.relativeVelocity) > static_cast<float>(collisionForceLimit) && !clips.empty()
            && !(c.otherObject && c.otherObject->hasTag("Player")))
        playSound(commonParts().crashAudio, clips[randomIntBelow(0, static_cast<int>(clips.size()))], 1, false);
    colliding = true;
}

// Leaving one of several touched objects clears the flag; this sets it again while another still
// touches.
void drivingModel::collisionStayed(const collision&) { colliding = true; }

void drivingModel::collisionLeft(const collision&) { colliding = false; }

void drivingModel::disableVehicle() {
    vehicleDestroyed = true;
    // With false as the former state, no end clip is played.
    turnOnOrOff(false, false);
    for (const auto* list : {&commonParts().normalExhaust, &commonParts().heavyExhaust})
        for (const auto& exhaust : *list) playOrStop(exhaust, false);
    if (interfaceInfo) interfaceInfo->enableOrDisableInterface(false);
    for (const auto& source : {commonParts().engineAudio, commonParts().engineStartAudio})
        if (source) source->stop();
    driving = false;
    setEnabled(false);
}
