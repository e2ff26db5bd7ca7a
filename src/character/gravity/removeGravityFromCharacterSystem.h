#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class ragdollActivator;

/// Lets a character go limp and float upward for a while, as if its gravity were switched off.
class removeGravityFromCharacterSystem : public component {
public:
    float removeGravityDuration = 5;
    float extraGravityForce = 5, extraTorqueForce = 8;
    forceMode torqueForceMode = forceMode::force;
    bool pauseExtraForceAfterDelay = false;
    float pauseExtraForceDelay = 0, pauseExtraForceSpeed = 3;
    ref<ragdollActivator> mainRagdollActivator;
    ref<transform> characterTransform;

    void activateRemoveGravity() { removeGravityRoutine = floatAway(); }

private:
    routine floatAway();
    routineSlot removeGravityRoutine;
};
