/*
 * Turns a driver's input into the state that moves a vehicle, and runs its engine, fuel, boost,
 * jumps, crash sounds and recovery from lying overturned. `frame` reads the axes, asks for fuel
 * and then calls `updateControls`; `step` pushes the body and calls `updateMotion`. The two meet
 * in flags such as `jump` and `usingImpulse`, which the key handlers set and the physics steps act
 * on. The engine goes on and off through `turnOnOrOff`, which also clears what must not outlive a
 * running engine. `created` has to run first, as it fills in missing references.
 */
#include "vehicles/driving/drivenVehicle.h"
#include "blocks/assignMissing.h"
#include "blocks/forceModes.h"
#include "blocks/playForwardOrBack.h"
#include "character/gravity/gravitySystem.h"
#include "input/inputActionManager.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "platform/physics/collision.h"
#include "vehicles/cockpit/shipInterfaceInfo.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/seats/vehicleCameraController.h"

void drivenVehicle::created() {
    assignMissing(object(), hudManager, vehicleGravityControlManager, mainRigidbody);
    // Kept so that `setOriginalJumpPower` can undo later changes to the setting.
    originalJumpPower = ownSettings().jumpPower;
    if (const auto& boostRoot = ownParts().boostParticles) {
        boostingParticles = boostRoot->allBelow<particles>(true);
        for (const auto& p : boostingParticles) p->object().setActive(false);
    }
}

void drivenVehicle::switchedOff() {
    if (world().isClearing()) return;
    // A running boost is left to `endBoost` below, because the camera and the multiplier have to
    // be reset with it.
    usingImpulse = jump = braking = externalBrakeActive = colliding = wantsBoost = false;
    if (usingBoost) endBoost(true);
}

// Who drives

void drivenVehicle::changeVehicleState() {
    // Stores the new state and compares the old one with it, so a repeated call without a change
    // does not restart the engine.
    if (std::exchange(driving, hudManager->isBeingDriven) == hudManager->isBeingDriven) return;
    // Drops a brake key that the last driver still held, but keeps a brake set from outside.
    braking = externalBrakeActive;
    waitsForFuel = false;
    // The second argument is the old engine state, so the end sound is heard only if the engine
    // was running.
    if (!driving) turnOnOrOff(false, isTurnedOn);
    else if (hudManager->autoTurnOnWhenGetOn) hudManager->canTurnOn() ? turnOnOrOff(true, isTurnedOn) : handleEmptyTank();
    if (vehicleGravityControlManager) vehicleGravityControlManager->changeGravityControlState(driving);
    if (interfaceInfo) interfaceInfo->enableOrDisableInterface(driving);
}

void drivenVehicle::changeGravityControlUse(bool state) {
    usingGravityControl = state;
    // `applyJumpThrust` does not look at gravity control, so a held jump key would go on pushing
    // during the flight.
    usingImpulse = false;
}

/// The brake key, or the hand brake of an AI driver.
bool drivenVehicle::isBraking() const {
    return braking || (actionManager && actionManager->overrideInputValuesActive && actionManager->getHandBrakeValue() > 0);
}

// Each frame: the hands

void drivenVehicle::frame() {
    // With a leftover `motorInput` one more full pass runs, in which `handleInput` zeroes the
    // axes.
    if (!driving && !isTurnedOn && motorInput == 0) return updateControls();
    if (waitsForFuel && hudManager->canTurnOn()) {
        waitsForFuel = false;
        turnOnOrOff(true, false);
    }
    handleInput();
    motorInput = verticalAxis;
    // Has to follow `handleInput`: by default the answer depends on the throttle axis just read.
    moving = usesFuelNow();
    if (moving && !hudManager->useFuel()) {
        motorInput = 0;
        // Inside this check the empty tank is reported once, as the engine goes off, and not each
        // frame. `handleEmptyTank` comes after the switch-off and may set `waitsForFuel`, which
        // the check above polls.
        if (isTurnedOn) {
            turnOnOrOff(false, true);
            handleEmptyTank();
        }
    }
    updateControls();
}

void drivenVehicle::handleInput() {
    // Zeroed before the early return, so that a driver who leaves or a gravity flight leaves no
    // old input behind.
    horizontalAxis = verticalAxis = 0;
    if (!acceptsInput() || !actionManager) return;
    axisValues = actionManager->getPlayerMovementAxis();
    horizontalAxis =
            useHorizontalInputLerp || actionManager->isUsingTouchControls ? axisValues.x : actionManager->getPlayerRawMovementAxis().x;
    // Steering works with the engine off, throttle does not.
    if (isTurnedOn) verticalAxis = axisValues.y;
    applyCameraSteer();
    // `moving` is still that of the previous frame here, since `frame` sets it after the input.
    updateBoost();
    hudManager->getSpeed(displayedSpeed(), maxDisplayedSpeed());
    if (IKDrivingManager) IKDrivingManager->setNewAngularDirection(leanInput());
}

float drivenVehicle::turnRate() const { return length(mainRigidbody->angularVelocity()); }

bool drivenVehicle::isSteeredByCamera() const { return vCamera && vCamera->currentState && vCamera->currentState->useCameraSteer; }

float drivenVehicle::cameraSteerInput() const {
    // Uses `vCamera` unchecked, so ask `isSteeredByCamera` first.
    const vector3 look = object().transform.directionToLocal(vCamera->getLookDirection());
    // Looking 30 degrees to the right gives 0.5. At 120 degrees the sideways part would shrink
    // again to 0.87, so anything behind counts as full steering.
    return look.z < 0 ? signOf(look.x) : clamp(look.x, -1, 1);
}

/// Without steering input it turns to where the camera looks; in reverse the other way.
void drivenVehicle::applyCameraSteer() {
    if (isSteeredByCamera() && horizontalAxis == 0) horizontalAxis = axisValues.y < 0 ? -cameraSteerInput() : cameraSteerInput();
}

// Engine, boost, horn

void drivenVehicle::playSound(const ref<soundSource>& source, const ref<soundClip>& clip, float volume, bool loop) {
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

void drivenVehicle::inputSetTurnOnState() {
    if (acceptsInput() && hudManager->canSetTurnOnState) setEngineOnOrOffState();
}

void drivenVehicle::setEngineOnOrOffState() { hudManager->canTurnOn() ? turnOnOrOff(!isTurnedOn, isTurnedOn) : handleEmptyTank(); }

/// An engine that begins with its driver goes on once there is fuel again.
void drivenVehicle::handleEmptyTank() {
    waitsForFuel = driving && hudManager->autoTurnOnWhenGetOn;
    hudManager->tellThatTankIsEmpty();
}

// `endsEngineSound` matters only when turning off. The hooks `onTurnedOn` and `onTurnedOff` come
// last, so a kind finds the shared state already settled.
void drivenVehicle::turnOnOrOff(bool state, bool endsEngineSound) {
    isTurnedOn = state;
    if (interfaceInfo) interfaceInfo->shipEnginesState(state);
    if (state) {
        startEngineSound();
        return onTurnedOn();
    }
    if (endsEngineSound) stopEngineSound();
    motorInput = horizontalAxis = verticalAxis = 0;
    usingImpulse = jump = moving = wantsBoost = false;
    if (usingBoost) endBoost(true);
    onTurnedOff();
}

void drivenVehicle::startEngineSound() {
    const drivingParts& sounds = ownParts();
    // Loops from volume 0, so it stays unheard until its volume is raised; the start clip has a
    // source of its own and plays over it.
    playSound(sounds.engineAudio, sounds.engineClip, 0, true);
    playSound(sounds.engineStartAudio, sounds.engineStartClip, 0.7f, false);
}

void drivenVehicle::stopEngineSound() {
    const drivingParts& sounds = ownParts();
    if (!sounds.engineAudio) return;
    // Needed although the same source is reused: without an end clip `playSound` returns early and
    // the loop would run on.
    sounds.engineAudio->stop();
    playSound(sounds.engineAudio, sounds.engineEndClip, 1, false);
}

void drivenVehicle::playOrStop(const ref<particles>& effect, bool state) {
    // Callers ask each frame; without the comparison a running effect would be started again and
    // again.
    if (effect && effect->isEmitting() != state) state ? effect->play() : effect->stop();
}

void drivenVehicle::updateExhaustSmoke(float slowLimit, float fastLimit, float minThrottle) {
    const float speed = displayedSpeed();
    for (const auto& exhaust : ownParts().normalExhaust) playOrStop(exhaust, isTurnedOn && speed < slowLimit);
    // With limits of 10 and 10 and a throttle of 0.1, a speed of exactly 10 shows neither smoke,
    // and neither does 12 with the throttle at 0.05. In reverse the input is negative, so heavy
    // smoke stays off.
    for (const auto& exhaust : ownParts().heavyExhaust) playOrStop(exhaust, isTurnedOn && speed > fastLimit && motorInput > minThrottle);
}

void drivenVehicle::playAnimation(const ref<sceneObject>& part, const std::string& clip, bool forward) {
    const auto animationPlayer = part && !clip.empty() ? part->get<clipPlayer>() : nullptr;
    if (animationPlayer) playForwardOrBack(*animationPlayer, clip, forward);
}

void drivenVehicle::pressHorn() {
    playSound(ownParts().hornAudio, ownParts().hornClip, 1, false);
    hudManager->activateHorn();
}

void drivenVehicle::inputHoldOrReleaseTurbo(bool holdingButton) {
    // Only notes the wish; `updateBoost` starts the boost.
    wantsBoost = holdingButton && acceptsInput() && isTurnedOn && canBoost();
    // Letting go also counts while input is refused, if a boost is running: `handleInput` then
    // returns before `updateBoost`, which could not end it.
    if (!holdingButton && (acceptsInput() || usingBoost)) endBoost(true);
}

/// It waits until the vehicle moves; once the energy is gone, the key counts only when it is pressed anew.
void drivenVehicle::updateBoost() {
    // The exchange yields false only on the first frame of a boost, so the camera is told once.
    if (wantsBoost && moving && !std::exchange(usingBoost, true) && vCamera) vCamera->usingBoost(true, "Boost");
    if (!usingBoost) return;
    if (!hudManager->useBoost(moving)) {
        // A refusal while moving drops the wish. At a standstill it is kept, and the boost resumes
        // with the next movement as long as the key is held.
        wantsBoost = wantsBoost && !moving;
        return endBoost(!(vehicleGravityControlManager && vehicleGravityControlManager->gravityPowerActive));
    }
    // Set anew each frame, so a multiplier changed during the boost takes effect.
    boostInput = ownSettings().maxBoostMultiplier;
    updateBoostParticles();
}

void drivenVehicle::endBoost(bool resetsCamera) {
    usingBoost = false;
    boostInput = 1;
    if (resetsCamera && vCamera) vCamera->usingBoost(false, "Boost");
    updateBoostParticles();
}

void drivenVehicle::updateBoostParticles() {
    for (const auto& boostEffect : boostingParticles) {
        if (!boostEffect) continue;
        // The object was switched off in `created` and must be active before it plays. At the end
        // only looping stops, which lets the effect run out instead of cutting it off.
        if (usingBoost && !boostEffect->isEmitting()) {
            boostEffect->object().setActive(true);
            boostEffect->loop = true;
            boostEffect->play();
        } else if (!usingBoost) boostEffect->loop = false;
    }
}

// Each physics step: the body

void drivenVehicle::step() {
    if (!mainRigidbody) return;
    // Comes before the sleep check, because a vehicle lying still on its roof may be asleep and
    // must still count its time.
    recoverIfOverturned();
    if (!driving && !externalBrakeActive && !rotating && mainRigidbody->isAsleep()) return;
    applyJumpThrust();
    updateMotion();
    jumpIfRequested();
}

// A hold within 0.2 seconds of a jump is ignored, so that the press that jumped does not also
// push.
void drivenVehicle::inputHoldOrReleaseJump(bool holdingButton) {
    if (!holdingButton) usingImpulse = false;
    else if (acceptsInput() && isTurnedOn && ownSettings().canImpulseHoldingJump && lastTimeJump.hasElapsed(0.2)) usingImpulse = true;
}

void drivenVehicle::applyJumpThrust() {
    const drivingSettings& jumpSettings = ownSettings();
    if (!isTurnedOn || !usingImpulse || !jumpSettings.canImpulseHoldingJump) return;
    // The force acts in each step, the energy goes in portions: an amount of 2 at a rate of 0.5
    // costs about 4 a second.
    if (jumpSettings.impulseUseEnergy && lastTimeImpulseUsed.hasElapsed(jumpSettings.impulseUseEnergyRate)) {
        hudManager->removeEnergy(jumpSettings.impulseUseEnergyAmount);
        lastTimeImpulseUsed.advanceToDueTime(jumpSettings.impulseUseEnergyRate);
    }
    mainRigidbody->addForce(object().transform.up() * jumpSettings.impulseForce, forceMode::acceleration);
}

/// Asked for in the air, it waits for the ground.
void drivenVehicle::jumpIfRequested() {
    if (!jump || !canJumpNow()) return;
    applyJump();
    jump = false;
    lastTimeJump.setToNow();
}

void drivenVehicle::applyJump() {
    // A power of 500 over 0.02 seconds gives 10 metres a second, whatever the mass.
    addForceAtOnce(*mainRigidbody, object().transform.up() * ownSettings().jumpPower, forceMode::acceleration);
}

// The vector is added to the velocity as it is, in metres a second and regardless of mass.
void drivenVehicle::useVehicleJumpPlatform(vector3 direction) { mainRigidbody->addForce(direction, forceMode::velocityChange); }

void drivenVehicle::useJumpPlatformParable(vector3 direction) { mainRigidbody->addForce(direction, forceMode::velocityChange); }

bool drivenVehicle::canOverturn() const { return !vehicleGravityControlManager || vehicleGravityControlManager->useGravity; }

void drivenVehicle::recoverIfOverturned() {
    constexpr float maxTilt = 60, slowSpeed = 5;
    if (!rotateVehicleUpward || rotating || usingGravityControl || !canOverturn()) return;
    // Tilt is measured against `normal`, not the world's up, so it also holds on walls. Lying at
    // 90 degrees with a speed of 3 counts, a slope of 50 degrees does not.
    if (displayedSpeed() >= slowSpeed || angleBetween(normal, object().transform.up()) <= maxTilt) return;
    resetTimer += frameTime();
    if (resetTimer <= recoveryDelay()) return;
    resetTimer = 0;
    rotatingVehicleRoutine = rotateVehicleRoutine();
}

// Turns the vehicle upright where it lies, keeping its heading. `rotating` stays set meanwhile,
// which stops a second recovery and keeps `step` going.
routine drivenVehicle::rotateVehicleRoutine() {
    const scopedFlag turning(rotating, rotatingVehicleRoutine);
    const vector3 ahead = projectOnPlane(object().transform.forward(), normal);
    // With the nose pointing almost straight along the normal, the projection is too short to give
    // a heading.
    const rotation from = object().transform.rotation(),
                   to = length(ahead) > 0.01f ? rotation::looking(ahead, normal) : alignedToNormal(normal, object().transform);
    constexpr float liftHeight = 0.5f;  // room for the wheels
    const vector3 position = object().transform.position();
    for (float t = 0; t < 1;) {
        // With a step of 0.02 seconds t grows by 0.06, so it takes 17 steps, about a third of a
        // second. The last one reaches 1.02, hence the clamp on the height.
        t += gameTime().fixedStep * 3;
        object().transform.setPose(position + normal * (liftHeight * clamp01(t)), slerp(from, to, t));
        // Cleared in each step, or gravity and leftover spin would build up and work against the
        // set pose.
        mainRigidbody->setVelocity({});
        mainRigidbody->setAngularVelocity({});
        co_await afterPhysicsStep();
    }
}

// Crashes

void drivenVehicle::setCollisionDetected(const collision& c) {
    const auto& clips = ownParts().crashClips;
    // The check for an empty list also guards the random pick below. Hitting the player makes no
    // crash sound, but still counts as colliding.
    if (length(c.relativeVelocity) > static_cast<float>(collisionForceLimit) && !clips.empty()
            && !(c.otherObject && c.otherObject->hasTag("Player")))
        playSound(ownParts().crashAudio, clips[randomIntBelow(0, static_cast<int>(clips.size()))], 1, false);
    colliding = true;
}

void drivenVehicle::collisionStayed(const collision&) { colliding = true; }

// With two contacts, losing one clears the flag until `collisionStayed` reports the other.
void drivenVehicle::collisionLeft(const collision&) { colliding = false; }

void drivenVehicle::disableVehicle() {
    vehicleDestroyed = true;
    // No end sound for a wreck; that skips `stopEngineSound`, so both engine sources are stopped
    // by hand below.
    turnOnOrOff(false, false);
    // Once disabled, nothing here updates the exhausts each frame, so they would keep smoking.
    for (const auto* list : {&ownParts().normalExhaust, &ownParts().heavyExhaust})
        for (const auto& exhaust : *list) playOrStop(exhaust, false);
    if (interfaceInfo) interfaceInfo->enableOrDisableInterface(false);
    for (const auto& source : {ownParts().engineAudio, ownParts().engineStartAudio})
        if (source) source->stop();
    driving = false;
    setEnabled(false);
}
