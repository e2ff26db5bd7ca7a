/*
 * Brings the visible and audible parts of a car in line with its physics body. Each frame
 * `lateFrame` poses the wheels, then the chassis, then feeds sound and smoke from engine speed and
 * wheel slip. `driftAngle` links one frame with the next: the wheel loop eases it towards the
 * slip, and the following frame turns the steerable wheels by it. The chassis lean has two writers
 * sharing the same two fields, and `bouncingVehicle` keeps the per-frame one out while a passenger
 * bounce runs.
 */
#include "platform/physics/rigidBody.h"
#include "platform/physics/wheelCollider.h"
#include "vehicles/driving/carController.h"

// What one sees and hears of a car.

void carController::lateFrame() {
    if (needsParkingBrake() && mainRigidbody && mainRigidbody->isAsleep()) return;
    placeWheelMeshes();
    leanChassis();
    updateEngineSound(currentRearRPM, reversing ? std::fabs(motorInput) : motorInput);
    float sidewaysSlip = 0, forwardSlip = 0, totalForwardSlip = 0;  // of the wheels on the right
    for (const auto& w : wheelsList) {
        if (!w->rightSide) continue;
        if (w->powered) sidewaysSlip = w->wheelSlipAmountSideways;
        if (w->powered || w->steerable)
            forwardSlip = std::max(forwardSlip, w->wheelSlipAmountForward), totalForwardSlip += w->wheelSlipAmountForward;
    }
    updateSkidSound(sidewaysSlip, forwardSlip, totalForwardSlip);
    updateTyreSmoke();
    updateExhaustSmoke(10, 10, 0.1f);
}

void carController::placeWheelMeshes() {
    // The angle still comes from the previous frame, since the loop below changes it. A drift of
    // 35 with a divider of 5 turns the wheels by 7 degrees; a divider of 0 counts as 1.
    const float assistanceAngle = driftAngle / static_cast<float>(std::max(settings.steeringAssistanceDivider, 1));
    for (const auto& w : wheelsList) {
        vector3 wheelPosition;
        rotation wheelRotation;
        w->wheelCollider->getVisualPose(wheelPosition, wheelRotation);
        // Multiplied from the left, so the turn is about the car's up axis and not about one that
        // spins with the wheel.
        if (w->steerable) wheelRotation = rotation::about(object().transform.up(), assistanceAngle) * wheelRotation;
        transform& wheel = w->wheelMesh->transform;
        wheel.setPose(wheelPosition, wheelRotation);
        if (w->mudGuard) {
            w->mudGuard->transform.setLocalPosition(wheel.localPosition() + w->mudGuardOffset);
            if (w->steerable)
                w->mudGuard->transform.setLocalEulerAngles(w->mudGuardOriginalLocalEuler
                        + vector3{0, settings.steerAngleLimit * steerInput, 0});
        }
        if (w->suspension) w->suspension->transform.setLocalPosition(wheel.localPosition() + w->suspensionOffset);
        if (w->powered && w->rightSide)
            driftAngle = lerp(driftAngle,
                    clamp(w->wheelCollider->groundContact().sidewaysSlip, settings.driftAngleLimit.x, settings.driftAngleLimit.y),
                    2 * frameTime());
    }
    if (otherCarParts.SteeringWheel) {
        const vector3 angles = otherCarParts.SteeringWheel->localEulerAngles();
        // With a limit of 30, full steer and an assistance of 5 this gives 2 * 5 - 30 = -20
        // degrees.
        otherCarParts.SteeringWheel->setLocalEulerAngles({angles.x, angles.y, 2 * assistanceAngle - settings.steerAngleLimit * steerInput});
    }
}

void carController::leanChassis() {
    if (bouncingVehicle || !otherCarParts.chassis || !mainRigidbody) return;
    const vector3 spin = object().transform.directionToLocal(mainRigidbody->angularVelocity());
    const float maxLean = settings.chassisLeanLimit, factor = 3 * frameTime();
    // A limit of 0 holds the chassis level whatever the spin.
    verticalLean = clamp(lerp(verticalLean, spin.x * settings.chassisLean.y, factor), -maxLean, maxLean);
    horizontalLean = clamp(lerp(horizontalLean, -spin.y * settings.chassisLean.x, factor), -maxLean, maxLean);  // outward
    otherCarParts.chassis->transform.setLocalEulerAngles({verticalLean, 0, horizontalLean});
}

/// It sinks where somebody gets in, and swings back.
void carController::vehicleBounceMovement(float horizontalLeanAmount, float verticalLeanAmount) {
    if (bounceVehicleOnPassengerGettingOnOff && otherCarParts.chassis)
        bounceRoutine = vehicleBounceMovementRoutine(horizontalLeanAmount, verticalLeanAmount);
}

// Only leans the chassis over. The fields already hold the final lean, so once the flag drops
// `leanChassis` goes on from there and eases it back.
routine carController::vehicleBounceMovementRoutine(float horizontalLeanAmount, float verticalLeanAmount) {
    const scopedFlag bouncing(bouncingVehicle, bounceRoutine);
    const float maxLean = settings.chassisLeanLimit;
    horizontalLean = clamp(horizontalLeanAmount, -maxLean, maxLean);
    verticalLean = clamp(verticalLeanAmount, -maxLean, maxLean);
    transform& chassis = otherCarParts.chassis->transform;
    const rotation from = chassis.localRotation(), to = rotation::fromEuler(verticalLean, 0, horizontalLean);
    // A speed of 2 takes half a second; 0 would never reach the end, so the loop is skipped.
    for (float t = 0; t < 1 && settings.leanPassengerSpeed > 0;) {
        t += frameTime() * settings.leanPassengerSpeed;
        chassis.setLocalRotation(slerp(from, to, t));
        co_await nextFrame();
    }
}
