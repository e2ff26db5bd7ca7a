#pragma once
#include "platform/physics/rigidBody.h"
#include "platform/platform.h"

/// The physics' turn in a frame.
class physicsSystem : public frameSystem {
public:
    static physicsSystem& get();
    void simulate(float step) override;
    vector3 gravity{0, -9.81f, 0};
};
