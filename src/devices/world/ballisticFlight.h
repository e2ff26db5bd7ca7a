#pragma once
#include "abilities/lastingPower.h"
#include "platform/math/math.h"
#include "platform/scene/component.h"

class playerController;

/// Carries a character that was thrown along the arc to where it shall land: left alone, it would jump as well, brake in
/// the air and fall faster than things do. Whoever throws adds it: `getOrAdd<ballisticFlight>()->begin(…)`.
class ballisticFlight : public component, public lastingPower {
public:
    void begin(vector3 landingPoint, vector3 up, float speedFactor);  ///< With a `speedFactor` of 1 it lands there.
    void letGo() override;

    bool movesBody() const override { return true; }

protected:
    void step() override;

    void switchedOff() override { letGo(); }

private:
    enum class phase { over, takingOff, flying };
    vector3 positionAt(float time) const;
    void startFlying();
    phase currentPhase = phase::over;
    vector3 target, launchUp, launchPosition, launchVelocity;
    float launchSpeedFactor = 1, elapsed = 0, duration = 0;
    ref<playerController> controller;
};
