// Deleted by whoever builds these.
#include "character/traversal/climbLedgeSystem.h"
// Covers climbing up, letting go and jumping off a held ledge with bodies that change nothing, so
// updateHanging doesn't pass on to readHangingInput.
void climbLedgeSystem::startClimbLedgeAction() {}
void climbLedgeSystem::startLoseLedgeAction() {}
void climbLedgeSystem::resumePlayer() {}
void climbLedgeSystem::inputJumpOnHoldLedge() {}
void climbLedgeSystem::loseAnyGrabbedSurface() {}
void climbLedgeSystem::climbLedgeOnFirstPersonMovement() {}
void climbLedgeSystem::stopClimbLedgeOnFirstPersonMovementRoutine() {}
void climbLedgeSystem::setClimbLedgeActionPausedStateWithDuration(float) {}
void climbLedgeSystem::stopSetClimbLedgeActionPausedStateWithDurationRoutine() {}
void climbLedgeSystem::updateHanging() {}
void climbLedgeSystem::readHangingInput() {}
routine climbLedgeSystem::climbLedgeOnFirstPersonMovementRoutine() { co_return; }
// The float isn't waited on: a pause of 2 holds its caller no longer than one of 0.
routine climbLedgeSystem::pauseForAWhile(float) { co_return; }
