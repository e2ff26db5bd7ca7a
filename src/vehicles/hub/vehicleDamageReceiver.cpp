#include "vehicles/hub/vehicleDamageReceiver.h"
#include "vehicles/hub/vehicleHUDManager.h"

bool vehicleDamageReceiver::isVehicleWithHealthManagement() { return hudManager && hudManager->isVehicleWithHealthManagement(); }
