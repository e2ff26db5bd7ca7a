#include "blocks/assignMissing.h"
#include "character/locomotion/playerController.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/combat/AIBehaviorInfo.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/AIPatrolSystem.h"
#include "platform/physics/sphereCollider.h"
#include "platform/scene/rules.h"

static bool isHarmless(const findObjectivesSystem& brain) {
    using type = AIAttackType;
    switch (brain.attackType) {
    case type::weapons: return !brain.mainWeaponAIBehavior;
    case type::powers: return !brain.mainPowerAIBehavior;
    case type::melee: return !brain.mainMeleAIBehavior;
    case type::closeCombat: return !brain.mainCloseCombatAIBehavior;
    case type::none: break;
    }
    return false;
}
static const faults brains[] = {
    {isHarmless, "attackType: he fights nobody without the behaviour for it: mainWeaponAIBehavior, mainPowerAIBehavior, mainMeleAIBehavior or mainCloseCombatAIBehavior"},
    {[](const findObjectivesSystem& brain) { return brain.wanderEnabled && brain.wanderPositionRange.y <= 0; }, "he strolls nowhere: say his wanderPositionRange"},
};

// A character that changes hands is switched on and offered a partner in one call, long before any start.
void findObjectivesSystem::switchedOn() {
    if (AITransform) {
        showViewTriggers(true);
        return checkResumeRegularActivity();       // he may have been taken away from a chase
    }
    if (!AISceneObject) AISceneObject = &object();
    AITransform = &AISceneObject->transform;
    originalFOVRadius = currentFovRadius = fovTrigger->radius;
    fovTrigger->setEnabled(false);
    AIParent = AITransform->parent();
    if (!AIParent) AIParent = createMarker("Home", AITransform);
    emptyTargetPositionTransform = createMarker("Empty Target Position Transform", AIParent);
}
/// A place that stays where it is, whatever its parent does, and goes with it.
ref<transform> findObjectivesSystem::createMarker(const char* name, const ref<transform>& parent) {
    const ref<transform> marker = &world().create(name)->transform;
    marker->setPose(AITransform->position(), AITransform->rotation());
    marker->setParent(parent);
    marker->setFollowsParent(false);
    return marker;
}

void findObjectivesSystem::start() {
    assignMissing(*AISceneObject, AIPatrolManager);
    resetParentRotation();
    if (wanderEnabled && hasPatrol() && !AIPatrolManager->paused && AIPatrolManager->object().isActiveInScene()) wanderEnabled = false;
    if (attackType != AIAttackType::none) setAttackType(attackType);
}

/// Its root lies straight from now on; all below it keep their places.
void findObjectivesSystem::resetParentRotation() {
    if (AIParent->rotation() == rotation::identity || AIParent->isSameOrBelow(AITransform)) return;
    std::vector<std::pair<transform*, transform::worldPose>> below;
    for (transform* t : AIParent->children()) below.emplace_back(t, t->pose());
    AIParent->setRotation(rotation::identity);
    for (const auto& [t, pose] : below) t->setPose(pose.position, pose.turn);
}

void findObjectivesSystem::frame() {
    if (frameTime() == 0 || playerControllerManager->isAnimationStopped()) return;
    checkPartnerState();
    if (AIDead) return searchEnemiesAround();      // so that nobody counts as detected by him
    const bool seeking = !checkingIfCanMoveAfterGettingUp && !searchingWeapon;
    if (paused) {
        if (targetDetectionActiveOnPausedAIState && seeking) updateDetection(), closestTarget();
        return;
    }
    if (currentAIBehavior) currentAIBehavior->updateAI();
    if (checkTargetsOnTriggerPaused && detectionPausedAt.hasElapsed(detectionPauseDuration)) {
        checkTargetsOnTriggerPaused = false;
        forceFovTriggerToDetectAnythingAround();
    }
    checkGettingUp();
    if (!checkingIfCanMoveAfterGettingUp) think();
    if (resetVerticalCameraRotationActive) turnHeadForward();
}
void findObjectivesSystem::think() {
    if (!searchingWeapon) {
        updateDetection();
        closestTarget();
        checkPartnerDistance();
    }
    // Whoever is calm has noises to check and ways to go back, armed or not.
    if (attackType != AIAttackType::none || !onSpotted) checkAttack();
    else if (avoidEnemies) checkTargetToRunAway();
    checkReturn();
    if (!wanderStatePaused && !checkingNoiseActive) checkWanderState();
}
void findObjectivesSystem::checkGettingUp() {
    if (checkingIfCanMoveAfterGettingUp && playerControllerManager->canMove) {
        checkingIfCanMoveAfterGettingUp = false;
        if (currentAIBehavior) currentAIBehavior->checkIfDrawWeaponsWhenResumingAI();
    }
    if (gettingUpActive && ignoreVisionRangeActive && lastTimePaused.hasElapsed(timeToIgnoreVisionRange)) gettingUpActive = ignoreVisionRangeActive = false;
}
void findObjectivesSystem::turnHeadForward() {
    rayCastPosition->setLocalRotation(slerp(rayCastPosition->localRotation(), rotation::identity, 1 - std::exp(-lookAtTargetSpeed * frameTime())));
    resetVerticalCameraRotationActive = angleBetween(rayCastPosition->localRotation(), rotation::identity) >= 0.2f;
}

void findObjectivesSystem::switchedOff() {
    const bool fought = onSpotted || runningAway;
    dropEnemies();
    fullEnemyList.clear();                         // there may be peace when it is back
    if (fought || checkingNoiseActive) {
        AINavMeshManager->assignErrand(errands::none, {});
        checkIfReturnCompleteActive = true;        // who is back goes home first
    }
    checkingNoiseActive = hasBeenAttacked = enemyAlertActive = false;
    resetCheckThreatValues();
    forgetTarget();
    if (fought && !world().isClosing()) checkEventOnSpottedStateChange();
    else resetBehaviorStates();
    rayCastPosition->setLocalRotation(rotation::identity);
    surroundings.reset();
    if (partnerFound && !world().isClosing()) removePartner();     // who is back asks anew whom to go along with
}
