// Goals and orders.
#include "npc/movement/AINavMesh.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"

void AINavMesh::setMoveGoal(moveGoal goal, ref<transform> target) {
    patrolling = goal == moveGoal::patrol;
    patrollingPaused = !patrolling;
    runFromTarget = goal == moveGoal::flee;
    hiding &= goal == moveGoal::place;  // leaving the hiding place ends the order
    setTargetType(goal == moveGoal::partner, goal == moveGoal::place);
    setTarget(target);
}

void AINavMesh::setTarget(ref<transform> newTarget) {
    if (currentTarget != newTarget) tracker.reset(), chosenPointTimer.makeDue(), lastTimeUnblocked.setToNow();
    currentTarget = newTarget;
    rangeToTargetReached = false;
}

void AINavMesh::setTargetType(bool isFriendly, bool isObject) {
    targetIsFriendly = isFriendly;
    targetIsObject = isObject;
    if (isFriendly) setCharacterStates(false, false, false, false);
}

void AINavMesh::setResetVerticalCameraRotationActiveState(bool state) {
    if (playerCameraManager) playerCameraManager->setResetVerticalCameraRotationActiveState(state);
}

// Orders to a friend

void AINavMesh::setCharacterStates(bool attackState, bool followState, bool waitState, bool hideState) {
    if (!attackState) attackOrderTarget = {};
    if (!hideState) hideOrderTarget = {};
    navMeshWalker::setCharacterStates(attackState, followState, waitState, hideState);
}

void AINavMesh::attack(ref<transform> newTarget) {
    setMoveGoal(moveGoal::enemy, attackOrderTarget = newTarget);
    setCharacterStates(true, false, false, false);
}

void AINavMesh::follow(ref<transform> newTarget) {
    setMoveGoal(moveGoal::partner, newTarget);
    setCharacterStates(false, true, false, false);
    followingTarget = true;
}

void AINavMesh::wait(ref<transform>) {
    setMoveGoal(moveGoal::none, {});
    setCharacterStates(false, false, true, false);
}

void AINavMesh::hide(ref<transform> newTarget) {
    setMoveGoal(moveGoal::place, hideOrderTarget = newTarget);
    setCharacterStates(false, false, false, true);
}

bool AINavMesh::isComingToPartner() const {
    const bool isLeftBehind = following && currentDistanceToTarget > 6;
    return targetIsFriendly && (isLeftBehind || playerControllerManager->isPlayerRunning()) && !isBlocked();
}
