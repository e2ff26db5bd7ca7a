#pragma once
#include "platform/scene/component.h"

/// Ways lead round its object's colliders, and those below it, although they belong to a body: a parked car, a crate.
/// Another body that hangs there, as whoever rides on it does, is no part of it.
class navigationObstacle : public component {
protected:
    void switchedOn() override;
    void switchedOff() override;
};
