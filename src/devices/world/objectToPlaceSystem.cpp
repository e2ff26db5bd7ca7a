#include "devices/world/objectToPlaceSystem.h"
#include "devices/world/putObjectSystem.h"

void objectToPlaceSystem::setObjectInGrabbedState(bool state) {
    if (!objectToPlacedEnabled) return;
    objectInGrabbedState = state;
    if (!state || !std::exchange(objectPlaced, false)) return;
    if (const auto slot = std::exchange(currentPutObjectSystem, nullptr)) slot->removePlacedObject();
}
