#pragma once
#include "platform/scene/component.h"

/// The up of a vehicle, which may stand on any surface.
class vehicleGravityControl : public component {
public:
    bool gravityControlEnabled = false;

    void activateGravityPower(vector3 gravityDirection, vector3 rightDirection);
    void deactivateGravityPower();
};
