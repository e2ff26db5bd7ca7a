// Walking to its target, and over gaps.
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "npc/movement/playerNavMeshSystem.h"

void playerNavMeshSystem::walk() {
    constexpr float positionOffset = 0.1f;
    const transform& body = object().transform;
    const vector3 targetPosition = targetToReach->position();
    currentDistanceToTarget = distance(body.position(), targetPosition);
    currentMinDistance = stoppingDistance();
    if (currentDistanceToTarget <= currentMinDistance) return arrive();
    currentTargetPosition = targetPosition + targetToReach->up() * positionOffset;
    followingTarget = true;
    const bool slowsDown = smoothSpeedWhenCloseToTarget && targetIsFriendly && !targetIsObject;
    navSpeed = useCustomNavMeshSpeed ? customNavMeshSpeed : slowsDown ? clamp(currentDistanceToTarget / 20, 0.1f, 1) : 1;
    turnView(targetPosition - (rayCastPosition ? rayCastPosition->position() : body.position()));

    const float interval = agent->status() == pathStatus::complete ? updateNavMeshPositionRate : calculatePathRate;
    if (tracker.updatePath(*agent, currentTargetPosition, maxDistanceToRecalculatePath, interval)) pathCorners = agent->corners();
    else pathCorners.clear();
    if (agent->status() == pathStatus::complete && agent->remainingDistance() < 0.1f) return arrive();
    const bool jumps = agent->isOnLink() && distance(body.position(), agent->linkStart()) < distance(body.position(), agent->linkEnd());
    if (jumps) beginCrossing();
    moveNavMesh(hasPathAhead() ? normalized(agent->desiredVelocity()) * navSpeed : vector3(), jumps);
    showPath(c);
}

void playerNavMeshSystem::swim() {
    const transform& body = object().transform;
    const vector3 offset = projectOnPlane(targetToReach->position() - body.position(), body.up());
    if (length(offset) < std::max(0.5f, stoppingDistance())) return arrive();
    turnView(offset);
    moveNavMesh(normalized(offset), false);
}

float playerNavMeshSystem::stoppingDistance() const {
    if (useCustomMinDistance) return customMinDistance;
    if (useCustomElementMinDistance) return customElementMinDistance;
    return targetIsObject      ? minDistanceToObjects
            : targetIsSurface  ? minDistanceToSurface
            : targetIsFriendly ? minDistanceToFriend
                               : minDistanceToEnemy;
}

/// At the end of a partial path it waits.
bool playerNavMeshSystem::hasPathAhead() const {
    if (pathCorners.empty()) return false;
    return agent->status() == pathStatus::complete || distance(object().transform.position(), pathCorners.back()) > 2;
}

void playerNavMeshSystem::arrive() {
    if (targetIsObject && isElementInReach() && useDeviceButtons) showUseButton();
    moveNavMesh({}, false);
    removeTarget();
    agent->resetPath();
    tracker.reset();
}

// Gaps

void playerNavMeshSystem::beginCrossing() {
    constexpr float minSpeed = 0.5f;  // avoids division by zero
    _currLink = agent->linkEnd();
    crossingDuration = distance(object().transform.position(), _currLink) / std::max(minSpeed, length(agent->velocity()));
    expectLanding();
}

/// Finishes the jump, with or without a target.
void playerNavMeshSystem::updateCrossing() {
    const transform& body = object().transform;
    moveNavMesh(normalized(projectOnPlane(_currLink - body.position(), body.up())) * navSpeed, false);
}

void playerNavMeshSystem::jumpEnded() {
    lookingPathAfterJump = navMeshPaused = false;
    tracker.reset();
    updateAgentEnabled();
    if (agent) agent->completeLink();
    recalculatePath();
}

void playerNavMeshSystem::turnView(vector3 forward) {
    if (!rayCastPosition) return;
    rayCastPosition->setRotation(slerp(rayCastPosition->rotation(), rotation::looking(forward, object().transform.up()),
            clamp01(lookAtTargetSpeed * frameTime())));
}

void playerNavMeshSystem::moveNavMesh(vector3 move, bool jump) {
    move = steering.steer(*this, object().transform, move, navMeshPaused, pathCorners, obstacleSteering::lengthLimit::one);
    if (length(move) < 0.01f) move = {};
    currentMovementDirection = move;
    AIMoveInput->moveInput = debugMoveEnabled ? move : vector3();
    AIMoveInput->jumpInput = jump && debugMoveEnabled;
    playerControllerManager->Move(AIMoveInput);
    if (playerCameraManager && rayCastPosition) playerCameraManager->Rotate(rayCastPosition->forward());
}
