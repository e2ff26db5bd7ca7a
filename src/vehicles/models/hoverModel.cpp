/*
 * Carries a vehicle on engines that act as springs against the ground, and drives it by those
 * marked as main engines. Each physics step steers first, then, while it floats, applies drag,
 * lift and thrust or brake, and at last probes the ground for anyOnGround, which the next jump
 * relies on. The power that press leaves in each engine is what lateFrame shows as turbine speed,
 * dust and sound.
 */
#include "vehicles/models/hoverModel.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/models/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"

/// Where one looks counts from some way aside on.
void hoverModel::steerByCamera() {
    if (!looksAhead() || horizontalAxis != 0) return;
    currentMinSteerInput = verticalAxis == 0 ? minSteerInputIdle : minSteerInputMoving;
    const float side = lookedSide();
    // Past the threshold the whole value counts: with 0.1, a side of 0.15 steers by 0.15, and 0.05
    // by nothing.
    horizontalAxis = std::fabs(side) > currentMinSteerInput ? side : 0;
}

// Jumps

void hoverModel::inputJump() {
    if (!isListening() || !isTurnedOn) return;
    // Asked for in the air, a jump is dropped, not kept for the landing.
    if (!common().canJump || !anyOnGround || jumping) return;
    jumpingRoutine = jumpRoutine();
    // A change of velocity, so jumpPower acts here directly as metres a second along normal.
    mainRigidbody->addForce(normal * common().jumpPower, forceMode::velocityChange);
}
void hoverModel::useVehicleJumpPlatform(vector3 direction) {
    jumpingRoutine = jumpRoutine();
    drivingModel::useVehicleJumpPlatform(direction);
}
void hoverModel::useJumpPlatformParable(vector3 direction) {
    jumpingRoutine = jumpRoutine(true);
    drivingModel::useJumpPlatformParable(direction);
}
routine hoverModel::jumpRoutine(bool untilItLands) {
    const whileRunning free(jumping, jumpingRoutine);
    // Just after the start the ground is still within reach; without this wait, anyOnGround would
    // allow a second jump or end the wait for landing at once.
    co_await seconds(0.5);
    while (untilItLands && !anyOnGround) co_await afterStep();
}

// Each physics step

void hoverModel::drive() {
    currentSpeed = length(mainRigidbody->velocity());
    const hoverFigures f = figures();
    const bool brakes = isBraking() || (!driving && anyOnGround);      // it has no wheels that would roll out
    turnAside(f);
    if (isFloating()) {
        // Drag for each axis of its own: with k.x at 2, sliding aside at 3 metres a second is
        // slowed by 6 a second.
        const vector3 v = object().transform.directionToLocal(mainRigidbody->velocity()), k = f.extraRigidbodyForce;
        mainRigidbody->addRelativeForce({-v.x * k.x, -v.y * k.y, -v.z * k.z}, forceMode::acceleration);
        keepUpright();
        for (std::size_t i = 0; i < engineCount(); ++i) if (!engine(i).mainEngine) press(engine(i));
        if (brakes) brakeTurning();
        for (std::size_t i = 0; i < engineCount(); ++i) {
            if (!engine(i).mainEngine) continue;
            // Happens once for each main engine: a frameTime of 0.02 takes 2 percent of the
            // velocity, falling included.
            if (brakes) mainRigidbody->setVelocity(lerp(mainRigidbody->velocity(), {}, clamp01(frameTime())));
            else push(engine(i), f);
        }
    }
    anyOnGround = false;
    // The |= does not stop at the first ground found, so each engine with a transform is probed.
    for (std::size_t i = 0; i < engineCount(); ++i) anyOnGround |= engine(i).engineTransform && lookDown(engine(i), -engine(i).engineTransform->up());
}
bool hoverModel::lookDown(hoverEngineSettings& e, vector3 down) {
    const bool found = findSolid(e.engineTransform->position(), down, e.hit, e.maxHeight, common().layer, {&object().transform});
    // A border of the gravity control does not count as ground.
    return found && !(vehicleGravityControlManager && vehicleGravityControlManager->isBorder(e.hit.object));
}
/// It leans into the bend, and turns on no longer than it is steered: a thumb is never quite in the middle.
void hoverModel::turnAside(const hoverFigures& f) {
    const transform& own = object().transform;
    const float turnsOn = dot(mainRigidbody->angularVelocity(), own.up()) * std::max(1 - std::fabs(horizontalAxis), 0.f);
    const float bank = std::asin(clamp(dot(own.right(), normal), -1, 1)) * radiansToDegrees, wanted = -f.rollOnTurns * horizontalAxis;
    // Only adds bank, never takes it away. With rollOnTurns 20 and half steering, -10 degrees are
    // wanted: at -4 it lacks -6, at -12 nothing.
    const float missing = std::fabs(bank) > std::fabs(wanted) ? 0 : wanted - bank;
    mainRigidbody->addRelativeTorque({0, f.steeringTorque * horizontalAxis - turnsOn * f.steerBrakingTorque, missing * f.rollOnTurnsTorque});
}
/// A progressive spring, and a damper that grows with the square of the speed.
void hoverModel::press(hoverEngineSettings& e) {
    // Cleared first, so an engine out of reach of the ground shows no power in lateFrame.
    e.maxEnginePower = 0;
    if (!e.engineTransform) return;
    const vector3 own = e.engineTransform->up(), axis = turnToward(own, normal, driving ? e.maxEngineAngle : 45, 0);       // left on a slope it would creep away
    if (!lookDown(e, -axis)) return;
    // From 0 at maxHeight to 1 at the ground: height 4, distance 1 and Exponent 2 give 0.5625.
    e.maxEnginePower = std::pow((e.maxHeight - e.hit.distance) / e.maxHeight, e.Exponent);
    const vector3 place = e.engineTransform->position();
    const float rising = dot(axis, mainRigidbody->velocityAt(place));
    // The product with fabs keeps the sign, so sinking adds lift and rising takes it away. The
    // speed is that at the engine, which damps rocking as well.
    mainRigidbody->addForceAt(axis * (e.maxEnginePower * e.engineForce - rising * std::fabs(rising) * e.damping), place);
}
void hoverModel::push(hoverEngineSettings& e, const hoverFigures& f) {
    const transform& own = object().transform;
    const float share = e.engineTransform && lookDown(e, -own.up()) ? 1 : f.inAir;
    const float speed = dot(mainRigidbody->velocity(), own.forward());
    const bool stopsItself = motorInput == 0 && f.autoBrakingDeceleration > 0, turnsBack = speed * motorInput < 0;
    const float input = stopsItself ? -signOf(speed) * f.autoBrakingDeceleration / f.maxBrakingDeceleration : motorInput;
    // At the limit, which boost raises, more throttle the same way does nothing, while throttle
    // against the motion still brakes.
    if (std::fabs(speed) >= f.maxSpeed * boostInput && !turnsBack) return;
    const float factor = f.accelerationCurve.keys.empty() ? 1 : f.accelerationCurve.at(speed * signOf(motorInput) / f.maxSpeed);
    const float most = turnsBack ? f.maxBrakingDeceleration : input > 0 ? f.maxForwardAcceleration : f.maxReverseAcceleration;
    float push = input * factor * most;
    // At 0.1 metres a second and a frameTime of 0.02 the bound is 5.
    if (stopsItself) push = clamp(push, -std::fabs(speed) / frameTime(), std::fabs(speed) / frameTime());      // to a stop, not past it
    // Gives back what drag takes along the way, so that drag does not eat up the acceleration.
    push += speed * (f.extraRigidbodyForce.z + mainRigidbody->drag);
    const float slope = dot(normal, own.forward()), steep = std::asin(clamp(std::fabs(slope), 0, 1)) * radiansToDegrees;
    // Only uphill, forward or in reverse. At 60 degrees, with steepest 30 and reduction 3, push is
    // divided by 2.5. The check for 90 also avoids dividing by zero.
    if (f.steepest < 90 && input * slope > 0 && !stopsItself && steep > f.steepest) push /= (steep - f.steepest) / (90 - f.steepest) * f.reduction + 1;
    mainRigidbody->addForce(own.forward() * (push * boostInput * share), forceMode::acceleration);
}

// What one sees and hears

void hoverModel::lateFrame() {
    if (!driving && mainRigidbody && mainRigidbody->isAsleep()) return;
    maxEnginePower = 0;
    for (std::size_t i = 0; i < engineCount(); ++i) {
        hoverEngineSettings& e = engine(i);
        maxEnginePower = std::max(maxEnginePower, e.maxEnginePower);
        // Turns a minute times 6 are degrees a second: 100 for 0.02 seconds turn it by 12.
        if (e.turbine) e.turbine->turn({0, lerp(e.minRPM, e.maxRPM, e.maxEnginePower) * frameTime() * 6, 0});
        if (!e.dustParticles) continue;
        e.dustParticles->rate = e.maxEmission * e.maxEnginePower;
        if (e.maxEnginePower > 0) e.dustParticles->object().transform.setPose(e.hit.point + e.hit.normal * e.dustHeight, rotation::looking(e.hit.normal));
    }
    const auto& source = equipment().engineAudio;
    // Once the engine is off, this source plays the end clip, whose volume and pitch must stay as
    // they are.
    if (!isTurnedOn || !source) return;
    const engineVoice v = voice();
    // v.throttle weighs lift against throttle: 0.8 and 0.2 at a weight of 0.5 give 0.5.
    audioPower = lerp(maxEnginePower, motorInput, v.throttle);
    source->setVolume(lerp(v.minVolume, v.maxVolume, audioPower));
    source->pitch = lerp(v.minPitch, v.maxPitch, audioPower);
}
