#pragma once
#include "devices/lasers/laser.h"

/// With this players reflect a level's laser. On the object of their shield ability.
class laserShield {
public:
    virtual ~laserShield() = default;
    virtual void setLaser(ref<sceneObject> emitter, laser::laserType type) = 0;  ///< Whose beam hits it, in each frame.
    virtual void activateLaserForceField(vector3 hitPoint) = 0;                  ///< Where it hits, in each frame.
    virtual void deactivateLaserForceField() = 0;
    virtual void setLaserRefractionLimit(int value) = 0;  ///< How often the reflected beam bounces.
};
