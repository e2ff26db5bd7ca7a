#include "vehicles/hub/vehicleDamageReceiver.h"
#include "vehicles/hub/vehicleHUDManager.h"

void vehicleDamageReceiver::setDamageWithHealthManagement(const hitInfo& hit) { if (hudManager) hudManager->setDamageWithHealthManagement(hit); }
void vehicleDamageReceiver::killCharacterWithHealthManagement() { if (hudManager) hudManager->killCharacterWithHealthManagement(); }
bool vehicleDamageReceiver::isVehicleWithHealthManagement() { return hudManager && hudManager->isVehicleWithHealthManagement(); }
