// Called by others, not built yet. Whoever builds a thing deletes its line here.
#include "npc/movement/AINavMesh.h"

// Accepts orders for an AINavMesh and drops them: attack, follow, wait and hide neither call send
// nor store the target, and frame moves nothing. Callers may therefore give orders in any order
// with the same result.
void AINavMesh::send(errands next, ref<transform> target) {}
void AINavMesh::setTarget(ref<transform> newTarget) {}
void AINavMesh::setTargetType(bool isFriendly, bool isObject) {}
void AINavMesh::setExtraMinDistanceState(bool state, float extraDistance) {}
void AINavMesh::setResetVerticalCameraRotationActiveState(bool state) {}
// Gives 0 whatever the target is. A caller that compares it with a stopping distance reads that as
// having arrived: with a limit of 2, 0 <= 2 holds at once.
float AINavMesh::getRemainingDistanceToTarget() const { return {}; }
vector3 AINavMesh::getMovementDirection() { return {}; }
// False here and from canWalkTo, for every position, so a caller sees neither an updated path nor
// a reachable place.
bool AINavMesh::updateCurrentNavMeshPath(vector3 targetPosition) { return {}; }
bool AINavMesh::canWalkTo(vector3 place) const { return {}; }
void AINavMesh::attack(ref<transform> newTarget) {}
void AINavMesh::follow(ref<transform> newTarget) {}
void AINavMesh::wait(ref<transform> newTarget) {}
void AINavMesh::hide(ref<transform> newTarget) {}
void AINavMesh::setCharacterStates(bool attackState, bool followState, bool waitState, bool hideState) {}
void AINavMesh::partnerFound(ref<transform> newPartner) {}
void AINavMesh::setPartnerFoundInfo(ref<transform> newPartner) {}
void AINavMesh::removePartner() {}
void AINavMesh::removeFromPartnerList() {}
void AINavMesh::setGuidingPartnerActiveState(bool state) {}
void AINavMesh::pauseAI(bool state) {}
void AINavMesh::recalculatePath() {}
void AINavMesh::setAIStateToDead() {}
void AINavMesh::setAIStateToAlive() {}
void AINavMesh::jumpEnded() {}
void AINavMesh::start() {}
void AINavMesh::frame() {}
void AINavMesh::switchedOff() {}
