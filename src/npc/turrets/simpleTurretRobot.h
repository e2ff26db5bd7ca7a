#pragma once
#include "platform/scene/component.h"

class clipPlayer;

/// A turret for show: at a button its weapons come out, or go in again.
class simpleTurretRobot : public component {
public:
    ref<sceneObject> machineGun, cannon;
    bool activated = false;

    void pressButton();
    void stopAnimations();

protected:
    void start() override;

private:
    ref<clipPlayer> machineGunAnim, cannonAnim;
};
