/*
 * Moves a craft that floats on its engines. Each physics step `updateMotion` steers first; then,
 * unless a jump or gravity control makes `canHover` false, it applies drag, levels the craft,
 * lifts it by the engines that are not main, and brakes or pushes by the main ones. It looks for
 * ground last, so steps, jumps and input go by the `anyOnGround` of the step before. `lateFrame`
 * turns the power that `applyLift` left in each engine into turbine spin, dust and sound.
 */
#include "vehicles/driving/hoverVehicle.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"

/// It turns to where one looks, beyond a dead zone.
void hoverVehicle::applyCameraSteer() {
    if (!isSteeredByCamera() || horizontalAxis != 0) return;
    currentMinSteerInput = verticalAxis == 0 ? minSteerInputIdle : minSteerInputMoving;
    const float side = cameraSteerInput();
    // Past the dead zone the value counts in full, not from its edge: with 0.4, a look of 0.3
    // gives 0 and one of 0.5 gives 0.5.
    horizontalAxis = std::fabs(side) > currentMinSteerInput ? side : 0;
}

// Jumps

void hoverVehicle::inputJump() {
    if (!acceptsInput() || !isTurnedOn) return;
    if (!ownSettings().canJump || !anyOnGround || jumping) return;
    currentJump = jumpRoutine();
    // A change of velocity does not depend on mass, so a heavy craft leaves the ground as fast as
    // a light one.
    mainRigidbody->addForce(normal * ownSettings().jumpPower, forceMode::velocityChange);
}

void hoverVehicle::useVehicleJumpPlatform(vector3 direction) {
    currentJump = jumpRoutine();
    drivenVehicle::useVehicleJumpPlatform(direction);
}

void hoverVehicle::useJumpPlatformParable(vector3 direction) {
    currentJump = jumpRoutine(true);
    drivenVehicle::useJumpPlatformParable(direction);
}

routine hoverVehicle::jumpRoutine(bool untilItLands) {
    const scopedFlag jumpFlag(jumping, currentJump);
    // The ground is still in reach just after take-off, so `anyOnGround` is not asked before this
    // half second is over. `updateMotion` keeps it current during the jump, which lets the loop
    // below end.
    co_await seconds(0.5);
    while (untilItLands && !anyOnGround) co_await afterPhysicsStep();
}

// Each physics step

void hoverVehicle::updateMotion() {
    currentSpeed = length(mainRigidbody->velocity());
    const hoverTuning handling = tuning();
    const bool shouldBrake = isBraking() || (!driving && anyOnGround);  // it has no wheels that would roll out
    applySteering(handling);
    if (canHover()) {
        const vector3 v = object().transform.directionToLocal(mainRigidbody->velocity()), dragFactors = handling.dragFactors;
        mainRigidbody->addRelativeForce({-v.x * dragFactors.x, -v.y * dragFactors.y, -v.z * dragFactors.z}, forceMode::acceleration);
        keepUpright();
        // Lift comes before the main engines because braking scales the whole velocity, and thrust
        // reads it.
        for (std::size_t i = 0; i < engineCount(); ++i)
            if (!engine(i).mainEngine) applyLift(engine(i));
        if (shouldBrake) dampYaw();
        for (std::size_t i = 0; i < engineCount(); ++i) {
            if (!engine(i).mainEngine) continue;
            // Each main engine takes the share `frameTime()` of the velocity: at a step of 0.02 s,
            // 20 falls to 19.6, and a second one takes 2% of the rest.
            if (shouldBrake) mainRigidbody->setVelocity(lerp(mainRigidbody->velocity(), {}, clamp01(frameTime())));
            else applyThrust(engine(i), handling);
        }
    }
    anyOnGround = false;
    // `|=` does not stop at the first engine that finds ground, so each one with a transform gets
    // a fresh `hit`, which the dust in `lateFrame` uses.
    for (std::size_t i = 0; i < engineCount(); ++i)
        anyOnGround |= engine(i).engineTransform && castToGround(engine(i), -engine(i).engineTransform->up());
}

bool hoverVehicle::castToGround(hoverEngineSettings& e, vector3 down) {
    const bool found = findSolid(e.engineTransform->position(), down, e.hit, e.maxHeight, ownSettings().layer, {&object().transform});
    // A border of the gravity control counts as no ground, though `e.hit` is filled all the same.
    return found && !(vehicleGravityControlManager && vehicleGravityControlManager->isBorder(e.hit.object));
}

/// It leans into the bend, and turns on no longer than it is steered: a thumb is never quite in the middle.
void hoverVehicle::applySteering(const hoverTuning& handling) {
    const transform& ownTransform = object().transform;
    // Damping fades as steering grows: full at 0, half at 0.5, none at 1, so it doesn't fight the
    // turn that is asked for.
    const float spinToBrake = dot(mainRigidbody->angularVelocity(), ownTransform.up()) * std::max(1 - std::fabs(horizontalAxis), 0.f);
    const float bank = std::asin(clamp(dot(ownTransform.right(), normal), -1, 1)) * radiansToDegrees,
                targetBank = -handling.rollOnTurns * horizontalAxis;
    // Only pushes further into the bend, never back: with a target of -10, a bank of -4 gives an
    // error of -6, while -12 gives 0. Without steering the target is 0 and there is no roll torque
    // here.
    const float bankError = std::fabs(bank) > std::fabs(targetBank) ? 0 : targetBank - bank;
    mainRigidbody->addRelativeTorque({0, handling.steeringTorque * horizontalAxis - spinToBrake * handling.yawDampingTorque,
            bankError * handling.rollOnTurnsTorque});
}

/// A progressive spring, and a damper that grows with the square of the speed.
void hoverVehicle::applyLift(hoverEngineSettings& e) {
    // Cleared first, so that an engine without a transform or ground shows no dust and adds
    // nothing to the sound.
    e.maxEnginePower = 0;
    if (!e.engineTransform) return;
    // or it creeps off slopes when parked
    const vector3 engineUp = e.engineTransform->up(), liftDirection = turnToward(engineUp, normal, driving ? e.maxEngineAngle : 45, 0);
    if (!castToGround(e, -liftDirection)) return;
    // At 0.5 above the ground with a reach of 2 and an exponent of 2 this is 0.75 squared, about
    // 0.56, so a force of 4000 lifts with 2250. At full reach it is 0.
    e.maxEnginePower = std::pow((e.maxHeight - e.hit.distance) / e.maxHeight, e.Exponent);
    const vector3 position = e.engineTransform->position();
    // Taken at the engine, not at the centre, so that each corner damps its own bobbing.
    // Multiplying by the absolute value keeps the sign: sinking adds lift, climbing takes it away.
    const float climbSpeed = dot(liftDirection, mainRigidbody->velocityAt(position));
    mainRigidbody->addForceAt(liftDirection * (e.maxEnginePower * e.engineForce - climbSpeed * std::fabs(climbSpeed) * e.damping),
            position);
}

void hoverVehicle::applyThrust(hoverEngineSettings& e, const hoverTuning& handling) {
    const transform& ownTransform = object().transform;
    const float thrustFactor = e.engineTransform && castToGround(e, -ownTransform.up()) ? 1 : handling.airThrustFactor;
    const float speed = dot(mainRigidbody->velocity(), ownTransform.forward());
    const bool autoBrakes = motorInput == 0 && handling.autoBrakingDeceleration > 0, opposesMotion = speed * motorInput < 0;
    const float thrustInput = autoBrakes ? -signOf(speed) * handling.autoBrakingDeceleration / handling.maxBrakingDeceleration : motorInput;
    // At top speed only a push against the motion goes on; `boostInput` raises the limit as well
    // as the push.
    if (std::fabs(speed) >= handling.maxSpeed * boostInput && !opposesMotion) return;
    const float curveFactor =
            handling.accelerationCurve.keys.empty() ? 1 : handling.accelerationCurve.at(speed * signOf(motorInput) / handling.maxSpeed);
    const float maxAcceleration = opposesMotion ? handling.maxBrakingDeceleration
            : thrustInput > 0                   ? handling.maxForwardAcceleration
                                                : handling.maxReverseAcceleration;
    float acceleration = thrustInput * curveFactor * maxAcceleration;
    // to a stop, not past it
    if (autoBrakes) acceleration = clamp(acceleration, -std::fabs(speed) / frameTime(), std::fabs(speed) / frameTime());
    // Gives back what `updateMotion` took as drag along this axis, and what the body's own drag
    // takes.
    acceleration += speed * (handling.dragFactors.z + mainRigidbody->drag);
    const float slope = dot(normal, ownTransform.forward()), slopeAngle = std::asin(clamp(std::fabs(slope), 0, 1)) * radiansToDegrees;
    // Input and slope of the same sign mean climbing, also backwards. With a limit of 45 and a
    // falloff of 10, a slope of 54 degrees gives 9 / 45 * 10 + 1 = 3, a third of the push. The
    // test against 90 keeps the divisor above 0.
    if (handling.maxSlope < 90 && thrustInput * slope > 0 && !autoBrakes && slopeAngle > handling.maxSlope)
        acceleration /= (slopeAngle - handling.maxSlope) / (90 - handling.maxSlope) * handling.slopeFalloff + 1;
    mainRigidbody->addForce(ownTransform.forward() * (acceleration * boostInput * thrustFactor), forceMode::acceleration);
}

// What one sees and hears

void hoverVehicle::lateFrame() {
    if (!driving && mainRigidbody && mainRigidbody->isAsleep()) return;
    maxEnginePower = 0;
    for (std::size_t i = 0; i < engineCount(); ++i) {
        hoverEngineSettings& e = engine(i);
        maxEnginePower = std::max(maxEnginePower, e.maxEnginePower);
        // One turn a minute is 6 degrees a second, so 100 RPM turn it by 600 degrees a second.
        if (e.turbine) e.turbine->turn({0, lerp(e.minRPM, e.maxRPM, e.maxEnginePower) * frameTime() * 6, 0});
        if (!e.dustParticles) continue;
        e.dustParticles->rate = e.maxEmission * e.maxEnginePower;
        if (e.maxEnginePower > 0)
            e.dustParticles->object().transform.setPose(e.hit.point + e.hit.normal * e.dustHeight, rotation::looking(e.hit.normal));
    }
    const auto& source = ownParts().engineAudio;
    if (!isTurnedOn || !source) return;
    const engineSoundSettings sound = engineSound();
    // A weight of 0 lets the sound follow the lift alone, 1 the throttle alone.
    audioPower = lerp(maxEnginePower, motorInput, sound.throttleWeight);
    source->setVolume(lerp(sound.minVolume, sound.maxVolume, audioPower));
    source->pitch = lerp(sound.minPitch, sound.maxPitch, audioPower);
}
