#pragma once
#include "platform/physics/rigidBody.h"
#include "platform/time/clock.h"

/// Turns a body until its `up` is `targetUp`, about an axis if there is one: a PD controller of stiffness frequency² and damping
/// frequency · dampingFactor, divided as an implicit Euler step is, so that it is stable at any strength.
inline void addAligningTorque(rigidBody& body, vector3 up, vector3 targetUp, float dampingFactor, float frequency, vector3 axis = {}) {
    const vector3 spin = body.angularVelocity();
    const float angularSpeed = length(spin);
    const vector3 predictedUp = angularSpeed > 0.0001f
            ? rotation::about(spin / angularSpeed, angularSpeed * radiansToDegrees * dampingFactor / frequency) * up
            : up;
    vector3 torque = cross(predictedUp, targetUp) * (frequency * frequency);
    if (!(axis == vector3())) torque = axis * dot(torque, axis);
    const float strength = length(torque);
    if (strength < 0.0001f) return;
    const float step = gameTime().fixedStep;
    body.addTorque(torque
            / (1 + (frequency * dampingFactor * step + frequency * frequency * step * step) / body.inertia(torque / strength)));
}
