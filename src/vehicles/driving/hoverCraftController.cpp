/*
 * Adds to the hover physics of its base the torques that level the craft and slow its spin, and
 * each frame moves the steering levers and the exhaust smoke.
 */
#include "vehicles/driving/hoverCraftController.h"
#include "platform/physics/rigidBody.h"

/// Each main engine levels it.
void hoverCraftController::keepUpright() {
    const transform& ownTransform = object().transform;
    const auto tiltAlong = [this](vector3 axis) { return std::asin(clamp(dot(normal, axis), -1, 1)) * radiansToDegrees; };
    // A sideways lean of 5 degrees with `rollCompensationTorque` 10 gives 50 near the ground and
    // 25 in the air; pitch is not scaled.
    const vector3 torque{
            tiltAlong(ownTransform.forward()), 0, -tiltAlong(ownTransform.right()) * rollCompensationTorque * (anyOnGround ? 1 : 0.5f)};
    for (const auto& e : hoverEngineList)
        if (e->mainEngine) mainRigidbody->addRelativeTorque(torque);
}

void hoverCraftController::dampYaw() {
    mainRigidbody->addRelativeTorque({0, -dot(mainRigidbody->angularVelocity(), object().transform.up()) * brakingTorque, 0});
}

void hoverCraftController::lateFrame() {
    hoverVehicle::lateFrame();
    levers.update(horizontalAxis, motorInput, frameTime());
    levers.rotateLevers(otherCarParts.leftHandLebar, otherCarParts.rightHandLebar, settings.steerAngleLimit);
    updateExhaustSmoke(20, 10, 0.1f);
}
