#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

// Noises and alerts.

void findObjectivesSystem::checkNoisePosition(vector3 noisePosition, float noiseDecibels) {
    if (!checkNoiseDecibels || noiseDecibels >= decibelsDetectionAmount) investigate(noisePosition, raycastDistanceToCheckNoises);
}

/// On the ground below.
void findObjectivesSystem::investigate(vector3 position, float groundSearchDepth) {
    if (!canHearNoises || !isAliveAndActive() || partnerFound) return;
    if (onSpotted || isCheckingSuspect() || checkTargetsOnTriggerPaused || !lastTimeSpotted.hasElapsed(2)) return;
    const auto hitsBelow = castRayAll(position + vector3::up, vector3::down, groundSearchDepth, layerToCheckNoises);
    const auto ground = std::ranges::find_if(hitsBelow,
            [](const rayHit& hit) { return hit.distance > 0 && !hit.collider->isTrigger && !applyDamage::applyForce(hit.object); });
    if (ground == hitsBelow.end()) return;
    stopResumeRegularActivityRoutine();  // it resumes after this
    AINavMeshManager->lookAtTaget(false);
    disableWanderValues();
    emptyTargetPositionTransform->setPosition(ground->point + ground->normal * 0.3f);
    AINavMeshManager->setMoveGoal(moveGoal::place, emptyTargetPositionTransform);
    currentTimeCheckingNoise = 0;
    checkingNoiseActive = true;
    playerControllerManager->setCharacterStateIcon(wonderingCharacterStateName);
    if (useEventOnStartCheckNoise) eventOnStartCheckNoise();
}

void findObjectivesSystem::updateWithoutEnemy() {
    const bool hasArrived = checkingNoiseActive && distance(AITransform->position(), emptyTargetPositionTransform->position()) < 1.5f;
    if (hasArrived) AINavMeshManager->removeTarget();  // leaves room for others
    if (AINavMeshManager->anyTargetToReach()) return;
    if (checkingNoiseActive) {
        currentTimeCheckingNoise += frameTime();
        if (currentTimeCheckingNoise > timeToCheckNoise) checkIfResumeAfterCheckingNoise();
    } else if (!partnerFound && returnToPositionAfterNoEnemiesFound && checkIfReturnCompleteActive && lastTimeSpotted.hasElapsed(1))
        checkIfResumeAfterNoEnemiesFound();
}

void findObjectivesSystem::checkIfResumeAfterCheckingNoise() {
    checkingNoiseActive = false;
    playerControllerManager->disableCharacterStateIcon();
    if (partnerFound) return;
    if (!resumePatrol() && returnToPositionWhenNoiseChecked)
        returnTo(positionToReturnAfterNoiseChecked, adjustPlayerRotationAfterNoiseChecked);
}

void findObjectivesSystem::resetCheckingNoiseState() {
    checkingNoiseActive = false;
    if (adjustPlayerRotationAfterNoiseChecked || adjustPlayerRotationAfterNoEnemiesFound || adjustPlayerRotationAfterPlayerRemoved)
        playerControllerManager->stopRotateCharacterTowardDirectionRoutine();
}

void findObjectivesSystem::enemyAlert(ref<sceneObject> target) {
    if (onSpotted || !heedsAlarms || !isAliveAndActive()) return;
    if (target && !target->get<characterFactionManager>() && !applyDamage::getVehicleHUDManager(target))
        logWarning("without a characterFactionManager '" + target->path() + "' is nobody's enemy", this);
    enemyDetected(target);
    enemyAlertActive = true;
    if (target && !enemies.empty()) investigate(target->transform.position(), endless);  // it may be behind a wall
}

void findObjectivesSystem::checkShootOrigin(ref<sceneObject> attacker) {
    if (!attacker || onSpotted || !isAliveAndActive()) return;
    if (useMaxDistanceRangeToDetectTargets
            && distance(attacker->transform.position(), AITransform->position()) > maxDistanceRangeToDetectTargets) {
        if (showDebugPrint) logInformation("attacker too far to be detected");
        return;
    }
    if (!checkCharacterFaction(attacker, true)) return;
    addEnemy(attacker);
    factionManager->addDetectedEnemyFromFaction(attacker);
    hasBeenAttacked = true;
}

void findObjectivesSystem::alertAIFactionFromTargetToAttack(ref<sceneObject> newTarget) {
    factionManager->alertFactionOnSpotted(alertFactionRadius, newTarget, AITransform->position());
}

void findObjectivesSystem::alertAIFactionToSearchAndAttackPlayer() { alertAIFactionFromTargetToAttack(MVX_Utils::findMainPlayerOnScene()); }

void findObjectivesSystem::alertAIFactionToSearchAndAttackPlayerOnDeath() {
    if (alertFactionFromPlayerOnDeath) alertAIFactionToSearchAndAttackPlayer();
}
