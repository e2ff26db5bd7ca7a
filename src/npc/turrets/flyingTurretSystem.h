#pragma once
#include "platform/scene/component.h"
#include "platform/scene/sceneObject.h"

/// A turret that flies along with somebody; made when it is first needed.
class flyingTurretSystem : public component {
public:
    bool flyingTurretEnabled = true, flyingTurretActive = false;
    ref<sceneObject> flyingTurretObjectTemplate, flyingTurretObject;
    ref<transform> objectToFollow;

    void setFlyingTurretActiveState(bool state);

    void enableOrDisableFlyingTurret() { setFlyingTurretActiveState(!flyingTurretActive); }

protected:
    void switchedOn() override {
        if (flyingTurretObject) flyingTurretObject->setActive(flyingTurretActive);
    }

    // nobody is left to follow
    void switchedOff() override {
        if (flyingTurretObject) flyingTurretObject->setActive(false);
    }
};
