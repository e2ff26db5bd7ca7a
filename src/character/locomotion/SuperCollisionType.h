#pragma once
#include "platform/scene/component.h"

/// Marks a surface with the angles at which one stands and slides on it.
class SuperCollisionType : public component {
public:
    float StandAngle = 80, SlopeLimit = 80;
};
