#pragma once
#include "devices/lasers/laser.h"

/// What players throw a level's beam on with. It stands beside the ability of that name.
class laserShield {
public:
    virtual ~laserShield() = default;
    virtual void setLaser(ref<sceneObject> l, laser::laserType type) = 0;  ///< The emitter that begins to meet it.
    virtual void activateLaserForceField(vector3 pos) = 0;     ///< Where, in each frame that it does.
    virtual void deactivateLaserForceField() = 0;
    virtual void setLaserRefractionLimit(int value) = 0;       ///< How often the beam thrown on bounces.
};
