#pragma once
#include "character/traversal/paragliderSystem.h"

/// Only for tests: a sail that tells what the wind did to it.
class gliderForTests : public paragliderSystem {
public:
    bool onGround = true;
    int inWind = 0;
    float lift = 0;

    bool isCharacterOnGround() override { return onGround; }

    void setExternalForceActiveState(bool state) override { inWind += state ? 1 : -1; }

    void updateExternalForceActiveState(vector3, float forceAmount) override { lift = forceAmount; }
};
