#pragma once
#include "platform/scene/component.h"

class rigidBody;

/// Lets a character fall limp, and gets it up again.
class ragdollActivator : public component {
public:
    ref<rigidBody> hipsRigidbody;

    void pushCharacterWithoutForceXAmountOfTime(float getUpTime);
    void enableOrDisableRagdollGravityState(bool state);
    void setVelocityToRagdollInDirection(vector3 velocity);
    void checkIfDisableRagdollActivatorComponent();
};
