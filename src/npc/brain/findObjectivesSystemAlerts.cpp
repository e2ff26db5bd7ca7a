#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

// What it hears, and what it is told.

void findObjectivesSystem::checkNoisePosition(vector3 noisePosition, float noiseDecibels) {
    if (!checkNoiseDecibels || noiseDecibels >= decibelsDetectionAmount) goAndLook(noisePosition, raycastDistanceToCheckNoises);
}
/// On the ground below.
void findObjectivesSystem::goAndLook(vector3 place, float depth) {
    if (!canHearNoises || !heedsNews() || partnerFound) return;
    if (onSpotted || isWatching() || checkTargetsOnTriggerPaused || !lastTimeSpotted.isOver(2)) return;
    const auto below = castRayAll(place + vector3::up, vector3::down, depth, layerToCheckNoises);
    const auto spot = std::ranges::find_if(below, [](const rayHit& hit) { return hit.distance > 0 && !hit.collider->isTrigger && !applyDamage::applyForce(hit.object); });
    if (spot == below.end()) return;
    stopResumeRegularActivityRoutine();                // it goes back after this
    AINavMeshManager->lookAtTaget(false);
    disableWanderValues();
    emptyTargetPositionTransform->setPosition(spot->point + spot->normal * 0.3f);
    AINavMeshManager->send(errands::place, emptyTargetPositionTransform);
    currentTimeCheckingNoise = 0;
    checkingNoiseActive = true;
    playerControllerManager->setCharacterStateIcon(wonderingCharacterStateName);
    if (useEventOnStartCheckNoise) eventOnStartCheckNoise();
}
void findObjectivesSystem::checkQuiet() {
    const bool isThere = checkingNoiseActive && distance(AITransform->position(), emptyTargetPositionTransform->position()) < 1.5f;
    if (isThere) AINavMeshManager->removeTarget();     // others want to see it, too
    if (AINavMeshManager->anyTargetToReach()) return;
    if (checkingNoiseActive) {
        currentTimeCheckingNoise += frameTime();
        if (currentTimeCheckingNoise > timeToCheckNoise) checkIfResumeAfterCheckingNoise();
    } else if (!partnerFound && returnToPositionAfterNoEnemiesFound && checkIfReturnCompleteActive && lastTimeSpotted.isOver(1)) checkIfResumeAfterNoEnemiesFound();
}
void findObjectivesSystem::checkIfResumeAfterCheckingNoise() {
    checkingNoiseActive = false;
    playerControllerManager->disableCharacterStateIcon();
    if (partnerFound) return;
    if (!backToPatrol() && returnToPositionWhenNoiseChecked) returnTo(positionToReturnAfterNoiseChecked, adjustPlayerRotationAfterNoiseChecked);
}
void findObjectivesSystem::resetCheckingNoiseState() {
    checkingNoiseActive = false;
    if (adjustPlayerRotationAfterNoiseChecked || adjustPlayerRotationAfterNoEnemiesFound || adjustPlayerRotationAfterPlayerRemoved)
        playerControllerManager->stopRotateCharacterTowardDirectionRoutine();
}

void findObjectivesSystem::enemyAlert(ref<sceneObject> target) {
    if (onSpotted || !heedsAlarms || !heedsNews()) return;
    if (target && !target->get<characterFactionManager>() && !applyDamage::getVehicleHUDManager(target)) logWarning("without a characterFactionManager '" + target->path() + "' is nobody's enemy", this);
    enemyDetected(target);
    enemyAlertActive = true;
    if (target && !enemies.empty()) goAndLook(target->transform.position(), endless);     // it may be behind a wall
}
void findObjectivesSystem::checkShootOrigin(ref<sceneObject> attacker) {
    if (!attacker || onSpotted || !heedsNews()) return;
    if (useMaxDistanceRangeToDetectTargets && distance(attacker->transform.position(), AITransform->position()) > maxDistanceRangeToDetectTargets) {
        if (showDebugPrint) logInformation("attacker too far to be detected");
        return;
    }
    if (!checkCharacterFaction(attacker, true)) return;
    addEnemy(attacker);
    factionManager->addDetectedEnemyFromFaction(attacker);
    hasBeenAttacked = true;
}
void findObjectivesSystem::alertAIFactionFromTargetToAttack(ref<sceneObject> newTarget) { factionManager->alertFactionOnSpotted(alertFactionRadius, newTarget, AITransform->position()); }
void findObjectivesSystem::alertAIFactionToSearchAndAttackPlayer() { alertAIFactionFromTargetToAttack(MVX_Utils::findMainPlayerOnScene()); }
void findObjectivesSystem::alertAIFactionToSearchAndAttackPlayerOnDeath() { if (alertFactionFromPlayerOnDeath) alertAIFactionToSearchAndAttackPlayer(); }
