#include "vehicles/driving/steeringLevers.h"

void steeringLevers::update(float horizontalAxis, float motorInput, float deltaTime) {
    const float factor = deltaTime * 10, deadZone = 0.05f;
    steerInput = lerp(steerInput, horizontalAxis, factor);
    forwardInput = lerp(forwardInput, motorInput, factor);
    const float s = steerInput, f = forwardInput;
    const bool toRight = s >= deadZone, toLeft = s <= -deadZone;
    float left = 0, right = 0;
    if (std::fabs(f) > deadZone && !toRight && !toLeft) left = right = f;
    else if (f > deadZone) left = toRight ? f : s, right = toRight ? -s : f;
    else if (f < -deadZone) left = toRight ? 0 : s, right = toRight ? -s : 0;
    else if (std::fabs(f) < deadZone) left = s < 0 ? -s : 0, right = s > 0 ? s : 0;
    leftInput = lerp(leftInput, left, factor);
    rightInput = lerp(rightInput, right, factor);
}

void steeringLevers::rotateLevers(const ref<transform>& left, const ref<transform>& right, float angleAtHalfInput) const {
    const auto turn = [&](const ref<transform>& lever, float input) {
        if (!lever) return;
        const vector3 angles = lever->localEulerAngles();
        lever->setLocalEulerAngles({angleAtHalfInput * input * 2, angles.y, angles.z});
    };
    turn(left, leftInput);
    turn(right, rightInput);
}
