#include "vehicles/hub/vehicleDamageReceiver.h"
#include "vehicles/hub/vehicleHUDManager.h"

ref<healthManagement> vehicleDamageReceiver::answersFor() { return hudManager; }
