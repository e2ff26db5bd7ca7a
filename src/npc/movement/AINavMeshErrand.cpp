// Goals and orders.
#include "npc/movement/AINavMesh.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"

void AINavMesh::assignErrand(errands next, ref<transform> target) {
    patrolling = next == errands::patrol;
    patrollingPaused = !patrolling;
    runFromTarget = next == errands::flee;
    hiding &= next == errands::place;          // leaving the hiding place ends the order
    setTargetType(next == errands::partner, next == errands::place);
    setTarget(target);
}
void AINavMesh::setTarget(ref<transform> newTarget) {
    if (currentTarget != newTarget) tracker.forget(), destinationTimer.makeDue(), lastTimeWalked.setToNow();
    currentTarget = newTarget;
    rangeToTargetReached = false;
}
void AINavMesh::setTargetType(bool isFriendly, bool isObject) {
    targetIsFriendly = isFriendly;
    targetIsObject = isObject;
    if (isFriendly) setCharacterStates(false, false, false, false);
}
void AINavMesh::setResetVerticalCameraRotationActiveState(bool state) { if (playerCameraManager) playerCameraManager->setResetVerticalCameraRotationActiveState(state); }

// Orders to a friend

void AINavMesh::setCharacterStates(bool attackState, bool followState, bool waitState, bool hideState) {
    if (!attackState) attackOrderTarget = {};
    if (!hideState) hideOrderTarget = {};
    navMeshWalker::setCharacterStates(attackState, followState, waitState, hideState);
}
void AINavMesh::attack(ref<transform> newTarget) {
    assignErrand(errands::foe, attackOrderTarget = newTarget);
    setCharacterStates(true, false, false, false);
}
void AINavMesh::follow(ref<transform> newTarget) {
    assignErrand(errands::partner, newTarget);
    setCharacterStates(false, true, false, false);
    followingTarget = true;
}
void AINavMesh::wait(ref<transform>) {
    assignErrand(errands::none, {});
    setCharacterStates(false, false, true, false);
}
void AINavMesh::hide(ref<transform> newTarget) {
    assignErrand(errands::place, hideOrderTarget = newTarget);
    setCharacterStates(false, false, false, true);
}
bool AINavMesh::isComingToPartner() const {
    const bool isCalled = following && currentDistanceToTarget > 6;
    return targetIsFriendly && (isCalled || playerControllerManager->isPlayerRunning()) && !isBlocked();
}
