#pragma once
#include "devices/lasers/laser.h"

/// The beam that a player throws on from his shield, while one of a level's emitters meets it.
class laserPlayer : public laser {
public:
    int reflactionLimit = 10;                           ///< How many times one of the bouncing kind is cast.

    void setLaserInfo(laserType type, ref<sceneObject> laserObject, vector3 hitPosition);
    void removeLaserInfo();
};
