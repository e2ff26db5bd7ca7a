// Deleted by whoever builds these.
#include "character/actions/playerActionSystem.h"
void playerActionSystem::setPlayerWalkState(bool) {}
void playerActionSystem::stopSetPlayerWalkState() {}
// Ends without changing how he walks, so stopSetPlayerWalkState finds nothing under way.
routine playerActionSystem::setPlayerWalkStateRoutine(bool) { co_return; }
void playerActionSystem::startMover() {}
void playerActionSystem::stopMover() {}
void playerActionSystem::arrive(bool) {}
