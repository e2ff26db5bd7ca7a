// Called by others, not built yet. Whoever builds a thing deletes its line here.
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AIPatrolSystem.h"

// Covers what an AI does between fights, such as wandering, keeping a partner and patrolling, with
// bodies that leave it where it is. The two classes don't call each other here: backToPatrol
// doesn't reach AIPatrolSystem, and frame there doesn't advance to a next waypoint.
void findObjectivesSystem::checkWanderState() {}
void findObjectivesSystem::disableWanderValues() {}
void findObjectivesSystem::setWanderingInfoState(const std::string& nameToSearch) {}
void findObjectivesSystem::checkTargetToRunAway() {}
void findObjectivesSystem::checkIfResumeAfterNoEnemiesFound() {}
void findObjectivesSystem::checkPartnerState() {}
void findObjectivesSystem::addPlayerAsPartner(ref<sceneObject> objectToCheck) {}
void findObjectivesSystem::removeCurrentPartner() {}
void findObjectivesSystem::removePartner() {}
void findObjectivesSystem::checkIfResumeAfterRemovingPartner() {}
void findObjectivesSystem::getOffFromVehicle() {}
void findObjectivesSystem::removeStateOnVehicle() {}
void findObjectivesSystem::checkPossiblePartner(ref<sceneObject> character) {}
void findObjectivesSystem::checkPartnerDistance() {}
void findObjectivesSystem::checkReturn() {}
void findObjectivesSystem::returnTo(ref<transform> place, bool adjustRotation) {}
void findObjectivesSystem::backToPatrol() {}
// Always false, so a caller must not take a wander position as chosen after this call.
bool findObjectivesSystem::findWanderPosition() { return {}; }
void AIPatrolSystem::setClosestWayPoint() {}
void AIPatrolSystem::setReturningToPatrolState(bool state) {}
void AIPatrolSystem::resumePatrolStateOnAI() {}
void AIPatrolSystem::pausePatrolStateOnAI() {}
void AIPatrolSystem::setNextWaypoint() {}
void AIPatrolSystem::setNextRandomWaypoint() {}
// Returns a default ref for any position, not one of the waypoints. Test the result before using
// it as a place to walk to.
ref<transform> AIPatrolSystem::closestWaypoint(vector3 position) { return {}; }
void AIPatrolSystem::setCurrentPatrolTarget(ref<transform> newTarget) {}
void AIPatrolSystem::start() {}
void AIPatrolSystem::frame() {}
