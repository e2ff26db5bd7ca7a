#pragma once
#include "damage/healthManagement.h"

/// Stands on each collider of a vehicle and passes everything on to its hub.
class vehicleDamageReceiver : public healthManagement {
public:
    ref<sceneObject> vehicle;
    ref<vehicleHUDManager> hudManager;

    ref<sceneObject> getCharacterOrVehicleWithHealthManagement() override { return vehicle; }
    ref<sceneObject> getVehicleWithHealthManagement() override { return vehicle; }
    ref<vehicleHUDManager> getVehicleHUDManagerWithHealthManagement() override { return hudManager; }
    // Only the hub tells
    bool isVehicleBeingDrivenWithHealthManagement() override { return false; }
    bool checkIfDetectSurfaceBelongToVehicleWithHealthManagement(ref<collider>) override { return false; }

private:
    ref<healthManagement> answersFor() override;
};
