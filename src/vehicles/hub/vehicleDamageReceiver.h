#pragma once
#include "damage/healthManagement.h"

class vehicleHUDManager;

/// Stands on each collider of a vehicle and passes everything on to its hub.
class vehicleDamageReceiver : public healthManagement {
public:
    ref<sceneObject> vehicle;
    ref<vehicleHUDManager> hudManager;

    using healthManagement::killCharacterWithHealthManagement;
    void setDamageWithHealthManagement(const hitInfo&) override;
    void killCharacterWithHealthManagement() override;
    bool isVehicleWithHealthManagement() override;
    ref<sceneObject> getCharacterOrVehicleWithHealthManagement() override { return vehicle; }
    ref<sceneObject> getVehicleWithHealthManagement() override { return vehicle; }
    ref<vehicleHUDManager> getVehicleHUDManagerWithHealthManagement() override { return hudManager; }
};
