#pragma once
#include "platform/scene/component.h"

/// The camera of a vehicle.
class vehicleCameraController : public component {
public:
    bool cameraPaused = false;
};
