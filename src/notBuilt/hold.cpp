// Not built yet: whoever builds a thing deletes its line here.
#include "devices/world/objectToPlaceSystem.h"
#include "devices/world/railMechanism.h"

void objectToPlaceSystem::setObjectInGrabbedState(bool) {}
void railMechanism::setUsingRailState(bool) {}
