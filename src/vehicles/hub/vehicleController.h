#pragma once
#include "platform/scene/component.h"

/// How a vehicle moves. Each kind answers what it knows about; one that doesn't goes at full speed, as far as others can tell.
class vehicleController : public component {
public:
    virtual void setCollisionDetected(const collision&) {}

    virtual void startBrakeVehicleToStopCompletely() {}  ///< Until the call below.

    virtual void endBrakeVehicleToStopCompletely() {}

    virtual float getCurrentSpeed() { return 100; }
};

/// Marks what only looks like a vehicle.
class dummyVehicleController : public component {};

/// Marks fuel that lies in pockets.
class vehicleFuelOnInventory : public component {};
