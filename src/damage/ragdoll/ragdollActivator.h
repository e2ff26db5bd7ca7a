#pragma once
#include "platform/scene/component.h"

class collider;
class ragdollBuilder;
class rigidBody;

/// Lets a character fall limp, and gets it up again.
class ragdollActivator : public component {
public:
    struct bodyPart {
        std::string name;
        ref<::transform> transform;
        vector3 storedPosition;                ///< Of the limp pose, as the body begins to rise.
        rotation storedRotation;
    };
    ref<ragdollBuilder> mainRagdollBuilder;
    std::vector<std::shared_ptr<bodyPart>> bodyParts;
    std::vector<ref<collider>> colliderBodyParts;
    std::vector<ref<rigidBody>> rigidbodyBodyParts;   ///< Those of the same places.
    ref<rigidBody> hipsRigidbody;

    void setBodyColliderList();
    void setBodyRigidbodyList();
    void setBodyParts();

    void pushCharacterWithoutForceXAmountOfTime(float getUpTime);
    void enableOrDisableRagdollGravityState(bool state);
    void setVelocityToRagdollInDirection(vector3 velocity);
    void checkIfDisableRagdollActivatorComponent();
};
