#pragma once
#include "abilities/effects/characterStateAffectedInfo.h"

/// Marks a thing that can be slowed: a character, a turret, a door. It is told so by `setReducedVelocity` with the share of
/// its speed, and by `setNormalVelocity` when that is over.
class slowObject : public characterStateAffectedInfo {
public:
    bool useCustomSlowSpeed = false;  ///< In place of the caller's value.
    float customSlowSpeed = 0;
    ref<sceneObject> objectToCallFunction;  ///< Gets these calls, with all below it; itself when empty.
    bool useSlowObjectColor = true;
    color customSlowObjectsColor{0, 0, 0, 0};
    bool useMeshesToIgnore = false;
    std::vector<ref<transform>> meshesToIgnore;  ///< These and all below them keep their colours.
    event<> eventOnReducedSpeed, eventOnRegularSpeed;
    std::vector<ref<transform>> objectsToIgnoreChildren;  ///< All those, listed at the start.

    void activateStateAffected(float stateDuration, float stateAmount) override;

    ref<sceneObject> getObjectToCallFunction() const { return objectToCallFunction; }

    bool isUseCustomSlowSpeedEnabled() const { return useCustomSlowSpeed; }

    float getCustomSlowSpeed() const { return customSlowSpeed; }

    bool useMeshesToIgnoreEnabled() const { return useMeshesToIgnore; }

    bool checkChildsObjectsToIgnore(ref<transform> obj) const;

    void checkEventOnReducedSpeed() { eventOnReducedSpeed(); }

    void checkEventOnRegularSpeed() { eventOnRegularSpeed(); }

protected:
    void start() override;
};
