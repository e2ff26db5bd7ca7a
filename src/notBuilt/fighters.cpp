// Not built yet: whoever builds a thing deletes its line here.
#include "abilities/abilities/dashSystem.h"

void dashSystem::activateDashStateWithCustomDirection(vector3) {}
