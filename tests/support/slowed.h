#pragma once
#include "platform/scene/component.h"

/// Only for tests: is told how fast it may go.
class slowed : public component {
public:
    float speed = 1;

    void setReducedVelocity(float newValue) { speed = newValue; }

    void setNormalVelocity() { speed = 1; }
};
