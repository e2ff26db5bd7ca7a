#pragma once
#include "platform/scene/component.h"

class trailDrawer;

/// Shows the way of a shot that was there at once.
class fakeProjectileTrailSystem : public component {
public:
    bool trailEnabled = true, trailActive = false;
    vector3 targetPosition;
    ref<trailDrawer> mainTrail;
    float reduceTrailTimeSpeed = 4;  ///< How fast it goes once it has arrived.
    bool movementActive = true, disableInsteadOfDestroyActive = false;
    float speedMultiplier = 0;  ///< Seconds that it flies.
    float maxSpawnTime = 5;
    bool destroyTrailAfterTime = false;

    void instantiateFakeProjectileTrail(vector3 newTargetPosition);
    void resetFakeProjectileTrail();

    void setSpeedMultiplier(float newValue) { speedMultiplier = newValue; }

    void stopTrailMovement() { movementActive = false; }

    void setDestroyTrailAfterTimeState(bool state) { destroyTrailAfterTime = state; }

    void changeDestroyForSetActiveFunction(bool state) { disableInsteadOfDestroyActive = state; }

protected:
    void frame() override;

private:
    void removeTrail();
    vector3 originalPosition;
    float timerSpeed = 0, age = 0;  // how far it has flown, 0 to 1; seconds
};
