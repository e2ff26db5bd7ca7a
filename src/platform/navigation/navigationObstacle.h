#pragma once
#include "platform/scene/component.h"

/// Ways lead round its object's colliders, and those below it, although they belong to a body: a parked car, a crate.
class navigationObstacle : public component {
protected:
    void switchedOn() override;
    void switchedOff() override;
};
