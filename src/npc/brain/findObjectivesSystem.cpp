#include "blocks/assignMissing.h"
#include "character/locomotion/playerController.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/combat/AIBehaviorInfo.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/AIPatrolSystem.h"
#include "platform/physics/sphereCollider.h"
#include "platform/scene/rules.h"

static bool lacksBehavior(const findObjectivesSystem& brain) {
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
        {lacksBehavior,
                "attackType: he fights nobody without the behaviour for it: mainWeaponAIBehavior, mainPowerAIBehavior, mainMeleAIBehavior or mainCloseCombatAIBehavior"},
        {[](const findObjectivesSystem& brain) { return brain.wanderEnabled && brain.wanderPositionRange.y <= 0; },
                "he strolls nowhere: say his wanderPositionRange"},
};

// Switching characters enables this and sets a partner in one call, before `start`.
void findObjectivesSystem::switchedOn() {
    if (AITransform) {
        setViewTriggersActive(true);
        return checkResumeRegularActivity();  // it may have been disabled during a chase
    }
    if (!AISceneObject) AISceneObject = &object();
    AITransform = &AISceneObject->transform;
    originalFOVRadius = currentFovRadius = fovTrigger->radius;
    fovTrigger->setEnabled(false);
    AIParent = AITransform->parent();
    if (!AIParent) AIParent = createAnchor("Home", AITransform);
    emptyTargetPositionTransform = createAnchor("Empty Target Position Transform", AIParent);
}

/// Keeps its place when the parent moves, but is destroyed with it.
ref<transform> findObjectivesSystem::createAnchor(const char* name, const ref<transform>& parent) {
    const ref<transform> anchor = &world().create(name)->transform;
    anchor->setPose(AITransform->position(), AITransform->rotation());
    anchor->setParent(parent);
    anchor->setFollowsParent(false);
    return anchor;
}

void findObjectivesSystem::start() {
    assignMissing(*AISceneObject, AIPatrolManager);
    resetParentRotation();
    if (wanderEnabled && hasPatrol() && !AIPatrolManager->paused && AIPatrolManager->object().isActiveInScene()) wanderEnabled = false;
    if (attackType != AIAttackType::none) setAttackType(attackType);
}

/// Resets the parent's rotation; the children keep their poses.
void findObjectivesSystem::resetParentRotation() {
    if (AIParent->rotation() == rotation::identity || AIParent->isSameOrBelow(AITransform)) return;
    std::vector<std::pair<transform*, transform::worldPose>> childPoses;
    for (transform* t : AIParent->children()) childPoses.emplace_back(t, t->pose());
    AIParent->setRotation(rotation::identity);
    for (const auto& [t, pose] : childPoses) t->setPose(pose.position, pose.orientation);
}

void findObjectivesSystem::frame() {
    if (frameTime() == 0 || playerControllerManager->isAnimationStopped()) return;
    checkPartnerState();
    if (AIDead) return searchEnemiesAround();  // so that nobody counts as detected by it
    const bool canSearchTargets = !checkingIfCanMoveAfterGettingUp && !searchingWeapon;
    if (paused) {
        if (targetDetectionActiveOnPausedAIState && canSearchTargets) updateDetection(), closestTarget();
        return;
    }
    if (currentAIBehavior) currentAIBehavior->updateAI();
    if (checkTargetsOnTriggerPaused && detectionPausedAt.hasElapsed(detectionPauseDuration)) {
        checkTargetsOnTriggerPaused = false;
        forceFovTriggerToDetectAnythingAround();
    }
    resumeAfterGettingUp();
    if (!checkingIfCanMoveAfterGettingUp) think();
    if (resetVerticalCameraRotationActive) turnEyesForward();
}

void findObjectivesSystem::think() {
    if (!searchingWeapon) {
        updateDetection();
        closestTarget();
        leaveDistantPartner();
    }
    // Without an enemy it checks noises and returns, armed or not.
    if (attackType != AIAttackType::none || !onSpotted) fightOrInvestigate();
    else if (avoidEnemies) checkTargetToRunAway();
    checkIfReturned();
    if (!wanderStatePaused && !checkingNoiseActive) checkWanderState();
}

void findObjectivesSystem::resumeAfterGettingUp() {
    if (checkingIfCanMoveAfterGettingUp && playerControllerManager->canMove) {
        checkingIfCanMoveAfterGettingUp = false;
        if (currentAIBehavior) currentAIBehavior->checkIfDrawWeaponsWhenResumingAI();
    }
    if (gettingUpActive && ignoreVisionRangeActive && lastTimePaused.hasElapsed(timeToIgnoreVisionRange))
        gettingUpActive = ignoreVisionRangeActive = false;
}

void findObjectivesSystem::turnEyesForward() {
    rayCastPosition->setLocalRotation(slerp(rayCastPosition->localRotation(), rotation::identity,
            1 - std::exp(-lookAtTargetSpeed * frameTime())));
    resetVerticalCameraRotationActive = angleBetween(rayCastPosition->localRotation(), rotation::identity) >= 0.2f;
}

void findObjectivesSystem::switchedOff() {
    const bool hadEnemy = onSpotted || runningAway;
    clearDetectedCharacters();
    fullEnemyList.clear();  // relations may have changed when it is back
    if (hadEnemy || checkingNoiseActive) {
        AINavMeshManager->setMoveGoal(moveGoal::none, {});
        checkIfReturnCompleteActive = true;  // it returns first when enabled again
    }
    checkingNoiseActive = hasBeenAttacked = enemyAlertActive = false;
    resetCheckThreatValues();
    forgetTarget();
    if (hadEnemy && !world().isClearing()) checkEventOnSpottedStateChange();
    else resetBehaviorStates();
    rayCastPosition->setLocalRotation(rotation::identity);
    nearbyColliders.reset();
    if (partnerFound && !world().isClearing()) removePartner();  // it looks for a partner when enabled again
}
