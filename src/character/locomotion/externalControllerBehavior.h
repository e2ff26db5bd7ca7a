#pragma once
#include "platform/scene/component.h"

/// The base of the modes that take over a character's movement: wall running, swimming, jetpack, flying, gliding.
/// The controller and force zones talk to a mode through these hooks; each mode overrides what it needs.
class externalControllerBehavior : public component {
public:
    virtual void updateControllerBehavior() {}
    virtual bool isCharacterOnGround() { return false; }
    virtual bool isBehaviorActive() { return false; }
    virtual void setExternalForceActiveState(bool) {}
    virtual void setExternalForceEnabledState(bool) {}
    virtual void updateExternalForceActiveState(vector3 /*forceDirection*/, float /*forceAmount*/) {}
    virtual void checkIfActivateExternalForce() {}
    virtual void setJumpActiveForExternalForce() {}
    virtual void setExtraImpulseForce(vector3 /*forceAmount*/, bool /*useCameraDirection*/) {}
    virtual void disableExternalControllerState() {}
};
