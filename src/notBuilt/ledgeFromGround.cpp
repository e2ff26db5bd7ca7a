// Deleted by whoever builds these.
#include "character/traversal/climbLedgeSystem.h"
// Lets calls to the edge search, icon and walking members of climbLedgeSystem return at once, with
// nothing moved, shown or stored.
void climbLedgeSystem::stopHangFromLedge() {}
void climbLedgeSystem::rotateTowardLedgeOnFirstPerson() {}
void climbLedgeSystem::stopRotateTowardLedgeOnFirstPersonRoutine() {}
void climbLedgeSystem::enableOrDisableHangFromLedgeIcon(bool) {}
void climbLedgeSystem::findEdgeToHangFrom() {}
void climbLedgeSystem::placeIcon() {}
void climbLedgeSystem::startWalkToEdge() {}
void climbLedgeSystem::watchForTap() {}
void climbLedgeSystem::walkToEdge() {}
void climbLedgeSystem::steer(vector2) {}
// The co_return makes this a coroutine; with an empty body it would flow off its end without
// returning a routine.
routine climbLedgeSystem::rotateTowardLedgeOnFirstPersonRoutine() { co_return; }
