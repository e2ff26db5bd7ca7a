/*
 * Turns the driver's stored inputs into a velocity for the rigid body at each physics step, and
 * into engine tilt, levers and sound. Key handlers and applyCameraSteer only write heightInput,
 * rollDirection and horizontalAxis; updateMotion reads them later. It first lets the two downward
 * rays decide about climbing and hovering, then blends the body's velocity toward the wanted one,
 * turns it and rights it. Gravity is paused and resumed through vehicleGravityControlManager along
 * the way, so each path that ends flight has to hand it back.
 */
#include "vehicles/driving/flyingController.h"
#include "blocks/addAligningTorque.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/queries.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/vehicleCameraController.h"

void flyingController::changeVehicleState() {
    drivenVehicle::changeVehicleState();
    // Hovering may have left gravity paused; with the engine off nothing holds the vehicle up by
    // velocity any more, so gravity has to act again.
    if (vehicleGravityControlManager && !isTurnedOn) vehicleGravityControlManager->setGravityForcePausedState(false);
}

// Entering flight only stops the check of the downward speed; pausing gravity is left to
// updateHovering, which knows whether there is ground. Leaving flight undoes both.
void flyingController::setFlightMode(bool state) {
    if (!vehicleGravityControlManager) return;
    vehicleGravityControlManager->setCheckDownSpeedActiveState(!state);
    if (!state) vehicleGravityControlManager->setGravityForcePausedState(false);
}

// updateMotion returns early once the engine is off, so a climb or turn still in progress has to
// be cleared here, or it would go on at the next start.
void flyingController::onTurnedOff() {
    heightInput = rollDirection = 0;
    usingRollInput = increasingHeightFromSurfaceDetected = false;
    setFlightMode(false);
}

void flyingController::setRollInput(bool state, float direction) {
    // A press counts only while driving with the engine on, but a release is always taken, so a
    // key let go after switching off cannot leave the turn stuck.
    if (state && !(driving && isTurnedOn)) return;
    rollDirection = state ? direction : 0;
    usingRollInput = state;
}

/// Flown by AI it turns instead of flying sideways.
void flyingController::applyCameraSteer() {
    // The exchange empties horizontalAxis, so the same input does not also push the vehicle
    // sideways. The minus gives a positive axis the sign of the right-turn key, which sends -1.
    if (hudManager->usedByAI) rollDirection = -std::exchange(horizontalAxis, 0.f);
    else if (!usingRollInput) {
        const float side = isSteeredByCamera() ? cameraSteerInput() : 0;  // in a view that does not steer it turns no further
        // Input up to 0.01 counts as none, so tiny camera offsets do not keep the vehicle turning.
        rollDirection = std::fabs(side) > 0.01f ? -side : 0;
    }
}

vector3 flyingController::cameraUp() const { return vCamera ? vCamera->object().transform.up() : normal; }

// Each physics step

void flyingController::updateMotion() {
    // Measured before the early return, so the speed stays current when the engine is off or
    // gravity control has taken over.
    currentSpeed = length(mainRigidbody->velocity());
    if (usingGravityControl || !isTurnedOn) return;
    // The order matters: updateAutoClimb clears surfaceDetected and updateHovering sets it again
    // over ground. Both must run before climbInput, which reads their results.
    updateAutoClimb();
    updateHovering();
    // The automatic climb beats the keys. Over ground a heightInput of -1 becomes 0, while in the
    // air it passes unchanged.
    const float climbInput = increasingHeightFromSurfaceDetected ? 1
            : groundFound                                        ? std::max(heightInput, 0.f)
                                                                 : heightInput;  // nobody presses it into the ground
    transform& ownTransform = object().transform;
    // boostInput multiplies the whole sum, the hover push included.
    const vector3 wantedVelocity =
            (ownTransform.forward() * (motorInput * forwardSpeed) + ownTransform.right() * (horizontalAxis * rightSpeed)
                    + ownTransform.up() * (climbInput * upSpeed) + appliedHoverForce)
            * boostInput;
    // Closes a share of the gap each step: at 0.02 seconds and a velocityChangeSpeed of 10 that is
    // 0.2, so from rest toward 15 it reaches 3, then 5.4. The clamp keeps a long step from
    // overshooting.
    mainRigidbody->setVelocity(lerp(mainRigidbody->velocity(), wantedVelocity, clamp01(frameTime() * velocityChangeSpeed)));
    // The division turns degrees per 0.02 seconds into a rate: a rollRotationSpeed of 5 makes 250
    // degrees a second, whatever the step length.
    if (rollDirection != 0) ownTransform.turn({0, -rollRotationSpeed * rollDirection * (frameTime() / 0.02f), 0});
    addAligningTorque(*mainRigidbody, ownTransform.up(), cameraUp(), stabilityForce, stabilitySpeed);
    animateEngines();
}

void flyingController::updateAutoClimb() {
    surfaceDetected = false;
    if (!increaseHeightIfSurfaceBelowFound || !surfaceBelowRaycastPosition) return;
    rayHit hit;
    // Both distances must hold: with a ray of 5 and a minimum of 4, a surface at 4.5 is hit but
    // starts no climb. hit.distance is read only after a hit.
    const bool isNear = findSolid(surfaceBelowRaycastPosition->position(), -object().transform.up(), hit,
                                raycastDistanceToCheckSurfaceBelow, settings.layer, {&object().transform})
            && hit.distance < minDistanceToIncreaseHeight;
    increasingHeightFromSurfaceDetected = isNear && acceptsInput();
}

void flyingController::updateHovering() {
    const vector3 up = object().transform.up();
    // Swings between -0.5 and 0.5 along the vehicle's own up; an extraHoverSpeed of 2 gives one
    // swing in about 3.1 seconds.
    const vector3 bob = up * (static_cast<float>(std::cos(gameTime().time * extraHoverSpeed)) * 0.5f);
    rayHit hit;
    // The test for a distance above 0 also protects the division by groundRaycastDistance below.
    groundFound = groundRaycastPosition && groundRaycastDistance > 0
            && findSolid(groundRaycastPosition->position(), -up, hit, groundRaycastDistance, settings.layer, {&object().transform});
    // Gravity should be paused exactly when no ground is found. Equal flags mean the two are out
    // of step, so the setter is called only on a change.
    if (vehicleGravityControlManager && vehicleGravityControlManager->gravityForcePaused == groundFound)
        vehicleGravityControlManager->setGravityForcePausedState(!groundFound);
    if (!groundFound) {
        appliedHoverForce = moving ? vector3() : bob * hoverFoeceOnAir;
        return;
    }
    currentHitDistance = hit.distance;
    surfaceDetected = true;
    // The push grows as the ground comes nearer: with a ray of 2, a hit at 0.5 and a hoverForce of
    // 5 it is 3.75, and at the full ray length it fades to 0.
    appliedHoverForce = cameraUp() * ((groundRaycastDistance - hit.distance) / groundRaycastDistance * hoverForce) + bob;
}

void flyingController::animateEngines() {
    const float pitchLimit = engineArmRotationAmountRight, rollLimit = engineArmRotationAmountForward, extra = engineArmExtraRotationAmount;
    const auto tilt = [&](const ref<transform>& arm, float x, float z) {
        if (!arm) return;
        // Combined inputs can ask for twice the limit. With a pitch limit of 30 and 10 extra, a
        // wanted 60 stops at 40.
        const rotation goal =
                rotation::fromEuler(clamp(x, -pitchLimit - extra, pitchLimit + extra), 0, clamp(z, -rollLimit - extra, rollLimit + extra));
        arm->setLocalRotation(slerp(arm->localRotation(), goal, clamp01(frameTime() * engineArmRotationSpeed)));
    };
    // rollDirection enters the two arms with opposite signs, so turning tilts one forward and the
    // other back. Sideways flight leans both the same way, and climbing mirrors them.
    tilt(leftEngineArmTransform, pitchLimit * (motorInput - rollDirection), rollLimit * (heightInput - horizontalAxis));
    tilt(rightEngineArmTransform, pitchLimit * (motorInput + rollDirection), -rollLimit * (heightInput + horizontalAxis));
    for (const auto& engine : {leftEngineTransform, rightEngineTransform})
        if (engine) engine->turn({0, engineRotationSpeed * frameTime(), 0});
}

// What one sees and hears

void flyingController::lateFrame() {
    // With no driver, the engine off and the body asleep there is nothing left to animate. Until
    // it sleeps, levers and smoke are still updated.
    if (!driving && !isTurnedOn && mainRigidbody && mainRigidbody->isAsleep()) return;
    levers.update(horizontalAxis, motorInput, frameTime());
    levers.rotateLevers(otherCarParts.leftHandLebar, otherCarParts.rightHandLebar, settings.steerAngleLimit);
    updateExhaustSmoke(20, 10, 0.1f);
    if (!isTurnedOn || !otherCarParts.engineAudio) return;
    const float audioPower = lerp(currentSpeed, motorInput, audioEngineSpeed);
    otherCarParts.engineAudio->setVolume(lerp(engineMinVolume, engineMaxVolume, audioPower));
    otherCarParts.engineAudio->pitch = lerp(minAudioPitch, maxAudioPitch, audioPower);
}
