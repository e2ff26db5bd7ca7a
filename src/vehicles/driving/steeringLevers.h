#pragma once
#include "platform/scene/transform.h"

/// Two levers that follow the input: both forward to drive, one back in a bend.
struct steeringLevers {
    float steerInput = 0, forwardInput = 0, leftInput = 0, rightInput = 0;

    void update(float horizontalAxis, float motorInput, float deltaTime);
    void rotateLevers(const ref<transform>& left, const ref<transform>& right, float angleAtHalfInput) const;
};
