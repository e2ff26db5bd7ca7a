// Deleted by whoever builds these.
#include "character/traversal/climbLedgeSystem.h"
// Holds the grabbing half of climbLedgeSystem as bodies without effect, including its start, step
// and frame hooks. Since step and frame call none of the find or take members, no ledge is looked
// for and no state is entered, however long the object runs. The event checks raise nothing.
void climbLedgeSystem::activateGrabLedge() {}
void climbLedgeSystem::inputGrabSurface() {}
void climbLedgeSystem::setPlayerPauseState() {}
void climbLedgeSystem::adjustHoldOnLedge() {}
void climbLedgeSystem::stopAdjustHoldOnLedgeRoutine() {}
void climbLedgeSystem::MatchTarget(vector3, rotation, matchedPart, vector3, float, float, float) {}
void climbLedgeSystem::checkEventOnLedgeGrabbed() {}
void climbLedgeSystem::checkEventOnLedgeLose() {}
void climbLedgeSystem::checkEventOnLedgeClimbed() {}
void climbLedgeSystem::checkEventOnStartLedgeClimb() {}
void climbLedgeSystem::checkEventOnLedgeJump() {}
void climbLedgeSystem::setNewRaycastDistance(float, float, vector3) {}
void climbLedgeSystem::setOriginalRaycastDistance() {}
void climbLedgeSystem::disableExternalControllerState() {}
void climbLedgeSystem::start() {}
void climbLedgeSystem::step() {}
void climbLedgeSystem::frame() {}
void climbLedgeSystem::switchedOff() {}
bool climbLedgeSystem::mayLook() const { return {}; }
void climbLedgeSystem::findLedge() {}
// Answers false and leaves the rayHit just as the caller passed it, so its contents mean nothing
// unless the result is true. The same holds for the two reference arguments of heedZoneOf.
bool climbLedgeSystem::wallAhead(rayHit&, vector3, float) const { return {}; }
bool climbLedgeSystem::heedZoneOf(const ref<sceneObject>&, ref<sceneObject>&, bool&) { return {}; }
void climbLedgeSystem::findEdge() {}
void climbLedgeSystem::findTop() {}
vector3 climbLedgeSystem::along(vector3) const { return {}; }
void climbLedgeSystem::take(state) {}
void climbLedgeSystem::rideOnLedge() {}
bool climbLedgeSystem::isHoldGone() const { return {}; }
routine climbLedgeSystem::adjustHoldOnLedgeRoutine() { co_return; }
