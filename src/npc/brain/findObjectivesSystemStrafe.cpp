#include "character/locomotion/playerControllerHeld.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/queries.h"

// Looking and strafing.

void findObjectivesSystem::turnEyesToward(rotation targetRotation) {
    rayCastPosition->setRotation(slerp(rayCastPosition->rotation(), targetRotation, 1 - std::exp(-lookAtTargetSpeed * frameTime())));
}

void findObjectivesSystem::lootAtTarget(ref<transform> objective) {
    if (objective) lootAtDirection(objective->position() - rayCastPosition->position());
}

void findObjectivesSystem::lootAtDirection(vector3 direction) {
    if (!(direction == vector3::zero)) turnEyesToward(rotation::looking(direction, AITransform->up()));
}

void findObjectivesSystem::resetLookAtDirection() { turnEyesToward({}); }

/// While it strafes, its body faces the foe whichever way it walks.
void findObjectivesSystem::updateStrafe() {
    const bool isCloseEnough = minDistanceToTargetToUseStrafeMode == 0 || randomWalkPositionActive
            || getRemainingDistanceToTarget() < minDistanceToTargetToUseStrafeMode;
    if (!strafeModeActive || !isCloseEnough || !AINavMeshManager->anyTargetToReach()) return endStrafe();
    lookAtCurrentPlaceToShoot();
    if (std::exchange(strafeCurrentlyActive, true)) return;
    AINavMeshManager->setStrafeModeActiveState(true);
    strafeModeOnControllerActiveState = !playerControllerManager->strafeModeActive;
    playerControllerManager->holdWithValue(playerController::held::strafeMode, this, true);
}

void findObjectivesSystem::endStrafe() {
    if (!std::exchange(strafeCurrentlyActive, false)) return;
    AINavMeshManager->setStrafeModeActiveState(false);
    strafeModeOnControllerActiveState = false;
    playerControllerManager->letGo(playerController::held::strafeMode, this);
}

float findObjectivesSystem::getRemainingDistanceToTarget() const { return AINavMeshManager->getRemainingDistanceToTarget(); }

/// Only while it moves to its enemy: its partner's orders come first.
void findObjectivesSystem::setRandomWalkPositionState(float newRandomWalkRadius, vector3 friendInWayOffset) {
    const bool targetsEnemy = AINavMeshManager->getCurrentTarget() == currentEnemyTransform;
    const bool hasRandomGoal = std::exchange(randomWalkPositionActive, newRandomWalkRadius != 0 && targetsEnemy)
            && AINavMeshManager->targetIsObject && !AINavMeshManager->hiding;
    AINavMeshManager->calculateMoveValueWithDirectionToTargetActive = randomWalkPositionActive;
    if (!randomWalkPositionActive) {
        if (hasRandomGoal && onSpotted && targetToAttack)
            AINavMeshManager->setMoveGoal(runningAway ? moveGoal::flee : moveGoal::enemy, &targetToAttack->transform);
        return;
    }
    const transform& body = *AITransform;
    for (int tries = 0; tries < 100; ++tries) {
        const vector2 offset = randomInUnitCircle() * newRandomWalkRadius;
        const vector3 worldOffset = body.right() * offset.x + body.forward() * offset.y;
        rayHit ground;
        if (offset.y > 0 || offset.x * dot(friendInWayOffset, body.right()) > 0) continue;  // never toward the enemy
        if (!findSolid(body.position() + worldOffset + body.up() * 2, -body.up(), ground, endless, layerMaskToRaycastToWander)) continue;
        if (!AINavMeshManager->canWalkTo(ground.point)) continue;
        emptyTargetPositionTransform->setPosition(ground.point + ground.normal * 0.3f);
        // a place is reached exactly, an enemy at a distance
        return AINavMeshManager->setMoveGoal(moveGoal::place, emptyTargetPositionTransform);
    }
}
