// Without an enemy: wandering and returning; and fleeing.
#include "npc/brain/findObjectivesSystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/AIPatrolSystem.h"
#include "platform/physics/queries.h"

// Strolls

void findObjectivesSystem::checkWanderState() {
    if (partnerFound && !onSpotted) wanderEnabled = false;  // permanently
    if (!wanderEnabled || onSpotted) return;
    if (AINavMeshManager->isFollowingTarget() || AINavMeshManager->anyTargetToReach()) return;  // it may be returning from a noise
    if (waitingToCalculateNextWanderPosition) {
        if (!lastTimeWanderPositionCalculated.hasElapsed(currentWaitTimeToCalculateNextWanderPosition)) return;
        waitingToCalculateNextWanderPosition = false;
        for (int attempts = 100; attempts-- > 0 && !tryWanderToRandomPosition();) {}
        return;
    }
    lastTimeWanderPositionCalculated.setToNow();
    currentWaitTimeToCalculateNextWanderPosition =
            randomFloat(delaySecondsToWanderToRandomPositionRange.x, delaySecondsToWanderToRandomPositionRange.y);
    waitingToCalculateNextWanderPosition = wanderStateActive = true;
    if (!checkingIfWanderPositionReached) return;
    // it stops slightly short of each point
    lastWanderPositionDistance = std::min(lastWanderPositionDistance, distance(AITransform->position(), AIParent->position()));
    if (useEventOnWanderPositionReached) eventOnWanderPositionReached();
    if (!useEventsOnWanderingInfoListOnPositionReached) return;
    if (!currentWanderingInfo)
        for (const auto& info : wanderingInfoList)
            if (info->isCurrentState) currentWanderingInfo = info;
    if (const auto info = currentWanderingInfo) info->eventOnWanderPositionReached();
}

bool findObjectivesSystem::tryWanderToRandomPosition() {
    const vector3 home = AIParent->position(), here = AITransform->position();
    const auto isTooNearHome = [&](vector3 where) {
        return wanderAlwaysFartherFromInitialPosition && distance(where, home) < lastWanderPositionDistance;
    };
    if (isTooNearHome(here)) return false;
    const float length = randomFloat(wanderPositionRange.x, wanderPositionRange.y);
    const vector2 step = randomInUnitCircle() * length;
    const vector3 offset{step.x, 0, step.y};
    const vector3 position = useMaxDistanceToWanderFromInitialPosition
            ? home + MVX_Utils::ClampMagnitude(offset, maxDistanceToWanderFromInitialPosition, 0)
            : here + offset;
    rayHit ground;
    if (!castRay(position + vector3::up * 2, vector3::down, ground, endless, layerMaskToRaycastToWander)) return false;
    const bool isLoose = ground.body != nullptr;  // movable bodies are no ground
    if (isLoose && !castRay(ground.point + vector3::down * 0.01f, vector3::down, ground, endless, layerMaskToRaycastToWander)) return false;
    if (isTooNearHome(ground.point) || !AINavMeshManager->canWalkTo(ground.point)) return false;

    lastWanderPositionDistance = distance(ground.point, home);
    checkingIfWanderPositionReached = true;
    if (useCustomMovementSpeedOnWonder) {
        const vector2 range = randomRangeMovementSpeedOnWander;
        AINavMeshManager->enableCustomNavMeshSpeed(useRandomMovementSpeedOnWander ? randomFloat(range.x, range.y) : movementSpeedOnWander);
    } else AINavMeshManager->disableCustomNavMeshSpeed();
    emptyTargetPositionTransform->setPosition(ground.point + ground.normal * 0.3f);
    AINavMeshManager->setMoveGoal(moveGoal::place, emptyTargetPositionTransform);
    return true;
}

void findObjectivesSystem::disableWanderValues() {
    waitingToCalculateNextWanderPosition = wanderStateActive = checkingIfWanderPositionReached = false;
    lastTimeWanderPositionCalculated.setToNow();
    lastWanderPositionDistance = 0;
    if (useCustomMovementSpeedOnWonder) AINavMeshManager->disableCustomNavMeshSpeed();
}

void findObjectivesSystem::setWanderingInfoState(const std::string& nameToSearch) {
    for (const auto& info : wanderingInfoList) {
        info->isCurrentState = info->Name == nameToSearch;
        if (info->isCurrentState) currentWanderingInfo = info;
    }
}

// The way back

bool findObjectivesSystem::hasPatrol() const { return AIPatrolManager && AIPatrolManager->patrolPath; }

bool findObjectivesSystem::resumePatrol() {
    if (!hasPatrol() || wanderEnabled || AIPatrolManager->isPatrolPaused()) return false;
    checkIfReturnCompleteActive = false;  // the patrol replaces returning
    AINavMeshManager->setPatrolPauseState(false);
    AIPatrolManager->setClosestWayPoint();
    AIPatrolManager->setReturningToPatrolState(true);
    return true;
}

void findObjectivesSystem::returnTo(ref<transform> place, bool adjustRotation) {
    currentPositionToReturn = place;
    returningToPositionActive = true;
    adjustRotationOnReturnToPositionActive = adjustRotation;
    AINavMeshManager->setMoveGoal(moveGoal::place, place);
}

void findObjectivesSystem::checkIfResumeAfterNoEnemiesFound() {
    checkIfReturnCompleteActive = false;
    returnTo(positionToReturnAfterNoEnemiesFound, adjustPlayerRotationAfterNoEnemiesFound);
}

void findObjectivesSystem::checkIfReturned() {
    const auto target = AINavMeshManager->getCurrentTarget();
    if (!returningToPositionActive || (target && target == currentPositionToReturn)) return;
    returningToPositionActive = false;  // arrived or interrupted
    if (!target && !onSpotted && adjustRotationOnReturnToPositionActive)
        playerControllerManager->rotateCharacterTowardDirection(currentPositionToReturn, 6, 0.05f, 1);
}

// Flight

void findObjectivesSystem::checkTargetToRunAway() {
    if (!lookingAtTargetPosition) lootAtDirection(AINavMeshManager->getCurrentMovementDirection());
    if (targetToAttack) dropHiddenTarget();
}
