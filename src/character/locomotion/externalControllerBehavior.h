#pragma once
#include "platform/scene/component.h"

/// A way of moving that takes over the character's step while it is active: swimming, flying, gliding, running on
/// walls. It changes the controller's `currentVelocity`, which is written to the body after its update.
class externalControllerBehavior : public component {
public:
    virtual void updateControllerBehavior() {}  ///< Each physics step while installed.

    virtual bool isCharacterOnGround() { return false; }

    virtual bool isBehaviorActive() { return false; }

    virtual void setExternalForceActiveState(bool) {}

    virtual void setExternalForceEnabledState(bool) {}

    virtual void updateExternalForceActiveState(vector3 /*forceDirection*/, float /*forceAmount*/) {}

    virtual void checkIfActivateExternalForce() {}  ///< Each physics step in the air.

    virtual void setJumpActiveForExternalForce() {}  ///< A jump was asked for while it is active.

    virtual void setExtraImpulseForce(vector3 /*forceAmount*/, bool /*useCameraDirection*/) {}

    virtual void disableExternalControllerState() {}  ///< Ends it, without a push or a drop; harmless when it is over.
};
