// Deleted by whoever builds these.
#include "character/traversal/climbLedgeSystem.h"
void climbLedgeSystem::ikPass() {}
