#pragma once
#include "platform/scene/component.h"

class vehicleCameraController;

/// The one place through which others reach a vehicle.
class vehicleHUDManager : public component {
public:
    ref<vehicleCameraController> vehicleCameraManager;
};
