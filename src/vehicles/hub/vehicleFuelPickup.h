#pragma once
#include "inventory/pickups/pickupType.h"

/// Fuel that lies there: a vehicle drives into it and has it in its tank, who walks puts it into his pockets.
class vehicleFuelPickup : public pickupType {
public:
    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;
};
