#pragma once
#include "blocks/timestamp.h"
#include "devices/lasers/laser.h"
#include "platform/scene/layers.h"

class vehicleCameraController;
class vehicleHUDManager;

/// The beam of a vehicle's gun, toward what its camera looks at. The guns switch it and pay for it.
class vehicleLaser : public laser {
public:
    float laserDamage = 0.3f, laserDamageRate = 0.5f;  ///< So much, each so many seconds.
    bool ignoreShield = false;
    int damageTypeID = -1;
    layerMask layer = layersCalled("Can Be Hit");
    ref<sceneObject> hitParticles, hitSparks;  ///< Where it ends.
    ref<vehicleCameraController> vehicleCameraManager;
    ref<vehicleHUDManager> vehicleHUD;
    bool laserActive = false;

    void changeLaserState(bool state);

protected:
    void created() override;
    void beforeDrawing() override;

    void switchedOff() override {
        if (!world().isClearing()) changeLaserState(false);
    }

private:
    ref<sceneObject> currentDriver;
    timestamp lastTimeDamageActive;
};
