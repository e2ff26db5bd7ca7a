#include "blocks/getFrom.h"
#include "npc/brain/AIViewTriggerSystem.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/brain/validTarget.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/queries.h"
#include "platform/physics/sphereCollider.h"

// Choosing a target

void findObjectivesSystem::closestTarget() {
    while (chooseTarget()) {
        if (isValidTarget(targetToAttack)) return spotOrPursue();
        const auto vehicle =
                currentEnemyInfo->isCharacter && currentPlayerController ? currentPlayerController->getCurrentVehicle() : nullptr;
        removeEnemy(targetToAttack);
        if (const auto hub = onSpotted && vehicle && !contains(enemies, vehicle) ? applyDamage::getVehicleHUDManager(vehicle) : nullptr)
            return checkTriggerInfo(hub->getVehicleCollider(), true);
    }
    if (onSpotted || runningAway) removeTargetInfo();
    else forgetTarget();
}

bool findObjectivesSystem::chooseTarget() {
    for (std::size_t i = enemies.size(); i-- > 0;)
        if (!enemies[i]) removeEnemyAt(i);
    if (enemies.empty()) return false;
    if (mustChooseTarget || !targetToAttack) {
        mustChooseTarget = false;
        // Until one is spotted each is checked in turn, the nearest first.
        if (onSpotted || std::ranges::all_of(enemyInfoList, &enemyInfo::wasChecked))
            for (const auto& info : enemyInfoList) info->wasChecked = false;
        const auto rank = [&](const shared<enemyInfo>& info) {
            if (info->enemyTransform == AINavMeshManager->attackOrderTarget) return std::pair(false, -1.f);
            const float squaredDistance = canDetect(info->enemyPlayerController)
                    ? lengthSquared(info->enemyTransform->position() - AITransform->position())
                    : endless;  // in stealth mode: last
            return std::pair(info->wasChecked, squaredDistance);
        };
        shared<enemyInfo> nearest;
        for (const auto& info : enemyInfoList)
            if ((!nearest || rank(info) < rank(nearest)) && canSwitchTo(*info)) nearest = info;
        if (!nearest) {
            for (const auto& character : enemies) factionManager->removeDetectedEnemyFromFaction(character);  // they have escaped
            return false;
        }
        currentEnemyInfo = nearest;
        targetToAttack = currentEnemyInfo->enemySceneObject;
    }
    if (targetToAttack != previousEnemy) {
        previousEnemy = targetToAttack;
        currentEnemyInfoStored = false;
        currentEnemyTransform = currentEnemyInfo->enemyTransform;
        placeToShoot = currentEnemyInfo->placeToShoot;
        targetIsCharacter = currentEnemyInfo->isCharacter, targetIsVehicle = currentEnemyInfo->isVehicle,
        targetIsOtherType = currentEnemyInfo->isOtherType;
        currentPlayerController = currentEnemyInfo->enemyPlayerController;
        currentVehicleToAttack = targetIsVehicle ? applyDamage::getVehicleHUDManager(targetToAttack) : nullptr;
        updateTargetRadius();
    }
    currentEnemyPosition = currentEnemyTransform->position();
    return true;
}

/// During a fight only visible enemies, or the current one.
bool findObjectivesSystem::canSwitchTo(const enemyInfo& info) {
    if (onSpotted && isSneakingPast(info.enemySceneObject)) return false;
    if (!onSpotted || info.enemySceneObject == targetToAttack || info.enemyTransform == AINavMeshManager->attackOrderTarget
            || avoidLoseTrackOfDetectedTargets)
        return true;
    return countsAsVisible(info.enemyPlayerController)
            && (!checkRaycastToViewTarget || checkIfTargetIsPhysicallyVisible(info.enemySceneObject, true));
}

void findObjectivesSystem::spotOrPursue() {
    if (!onSpotted && sightTimer.restartIfDue()) {
        if (trySpotTarget()) return targetAdquired();
        currentEnemyInfo->wasChecked = mustChooseTarget = true;
    }
    AINavMesh& mover = *AINavMeshManager;
    if (onSpotted && !currentEnemyInfoStored && !mover.hasActiveOrder()) chaseOrFlee();
    currentEnemyInfoStored = true;
    if (!onSpotted || !partner || !mover.isCharacterFollowing()) return;
    // Called out of a fight it defends its partner, and follows when he goes on.
    const float enemyDistance = distance(partner->transform.position(), currentEnemyPosition);
    if (mover.targetIsFriendly && enemyDistance < 5) chaseOrFlee();
    else if (!mover.targetIsFriendly && enemyDistance > 8) mover.follow(&partner->transform);
}

// Detection

bool findObjectivesSystem::trySpotTarget() {
    seeingCurrentTarget = !checkRaycastToViewTarget || checkIfTargetIsPhysicallyVisible(targetToAttack, false);
    if (!seeingCurrentTarget) {
        // One beyond the trigger never leaves it, so time decides.
        const bool isBeyondView = lengthSquared(currentEnemyPosition - AITransform->position()) > currentFovRadius * currentFovRadius;
        const bool canBeLost = useMaxTimeToLoseTargetIfNotVisible || (isBeyondView && !avoidLoseTrackOfDetectedTargets);
        const bool isAlertObject = checkingNoiseActive && !targetIsCharacter && !targetIsVehicle;  // an object that an alert named
        if (canBeLost && !isAlertObject && now() - currentEnemyInfo->lastTimeEnemyVisible > maxTimeToLoseTargetIfNotVisible) {
            removeEnemy(targetToAttack);
            forceFovTriggerToDetectAnythingAround();  // or it would never detect him again
        }
        return false;
    }
    currentEnemyInfo->lastTimeEnemyVisible = now();
    const auto& enemyController = currentPlayerController;
    if (AINavMeshManager->isComingToPartner()) hasBeenAttacked = enemyAlertActive = false;  // attackers are fought at the partner
    const bool alarmed = hasBeenAttacked || enemyAlertActive;
    if (!alarmed && shouldIgnore(targetToAttack)) return false;
    // no fight beside a hidden partner
    if (!alarmed && playerControllerPartner && !playerControllerPartner->isCharacterVisibleToAI()) return false;
    AICanSeeCurrentTarget = countsAsVisible(enemyController);
    AICanDetectCurrentTarget = canDetect(enemyController);
    const vector3 toTarget = currentEnemyPosition - AITransform->position();
    if (useVisionRange && !alarmed && !ignoreVisionRangeActive && angleBetween(AITransform->forward(), toTarget) >= visionRange / 2)
        return length(toTarget) < minDistanceToAdquireTarget
                && (AICanSeeCurrentTarget || (allowDetectionWhenTooCloseEvenNotVisible && AICanDetectCurrentTarget));
    // A hidden suspect must be found first.
    if (!AICanSeeCurrentTarget) return false;
    if (enemyController && checkingThreatNotVisible && !checkingThreatVisible && !alarmed) return false;
    hasBeenAttacked = enemyAlertActive = false;
    return true;
}

static bool isUnaware(const ref<sceneObject>& character) {
    const auto brain = getFrom<enemyDetector>(character);
    return brain && !brain->onSpotted;
}

/// With a crouching partner it ignores unaware enemies.
bool findObjectivesSystem::isSneakingPast(ref<sceneObject> character) const {
    const bool isPartnerSneaking = playerControllerPartner && playerControllerPartner->isCrouching();
    return isPartnerSneaking && isUnaware(character) && !AINavMeshManager->isCharacterAttacking();
}

/// While hiding or coming to its partner it ignores everybody; while waiting, whoever is far away
/// or unaware.
bool findObjectivesSystem::shouldIgnore(ref<sceneObject> character) const {
    const bool isNearAndAware = distance(character->transform.position(), AITransform->position()) < 5 && !isUnaware(character);
    if (isSneakingPast(character)) return true;
    return AINavMeshManager->hiding || AINavMeshManager->isComingToPartner() || (AINavMeshManager->isCharacterWaiting() && !isNearAndAware);
}

bool findObjectivesSystem::checkIfTargetIsPhysicallyVisible(ref<sceneObject> targetToCheck, bool isOtherTarget) {
    if (!targetToCheck) return false;
    const auto aimPoint = isOtherTarget ? applyDamage::getPlaceToShoot(targetToCheck) : placeToShoot;
    transform& target = targetToCheck->transform;
    const vector3 eye = rayCastPosition->position();
    for (const rayHit& hit : castRayAll(eye, (aimPoint ? aimPoint->position() : target.position() + target.up()) - eye, endless,
                 layerToCheckRaycastToViewTarget)) {
        if (hit.collider->isTrigger || hit.distance == 0) continue;
        if (hitsTarget(targetToCheck, hit.object)) return true;
        if (applyDamage::isCharacter(hit.object)) continue;  // characters block no view
        const auto health = applyDamage::getHealthManagement(targetToCheck);
        return health && health->checkIfDetectSurfaceBelongToVehicleWithHealthManagement(hit.collider);
    }
    return false;
}

// Spotted

void findObjectivesSystem::targetAdquired() {
    if (showDebugPrint) logInformation("Target acquired");
    stopResumeRegularActivityRoutine();
    disableWanderValues();
    resetVerticalCameraRotationActive = checkIfReturnCompleteActive = false;
    onSpotted = true;
    clearSuspect();
    AINavMeshManager->following = false;  // the order is done
    const float fleeDistance = avoidEnemies ? AINavMeshManager->minDistanceToRunFromTarget : 0;
    setFovRadius(std::max(originalFOVRadius, getDistanceToTarget() + extraFieldOfViewRadiusOnSpot + fleeDistance));
    stopEnableViewTriggerRoutine();
    setViewTriggersActive(false);
    resetCheckingNoiseState();
    AINavMeshManager->lookAtTaget(true);
    playerControllerManager->setCharacterStateIcon(surprisedCharacterStateName);
    chaseOrFlee();
    if (alertFactionOnSpotted) alertAIFactionFromTargetToAttack(targetToAttack);
    if (onSpotted) checkEventOnSpottedStateChange();
}

void findObjectivesSystem::chaseOrFlee() {
    currentEnemyInfoStored = true;
    factionManager->addDetectedEnemyFromFaction(targetToAttack);
    AINavMeshManager->setMoveGoal(avoidEnemies ? moveGoal::flee : moveGoal::enemy, currentEnemyTransform);
    runningAway = avoidEnemies;
    if (runningAway) checkEventOnSpottedStateChange();
}

float findObjectivesSystem::getDistanceToTarget() const {
    return onSpotted && targetToAttack ? distance(AITransform->position(), targetToAttack->transform.position()) : -1;
}

// Lost

void findObjectivesSystem::removeTargetInfo() {
    if (showDebugPrint) logInformation("remove target info");
    if (onSpotted) checkIfReturnCompleteActive = resetVerticalCameraRotationActive = true;
    forgetTarget();
    lastTimeSpotted.setToNow();
    enableViewTrigger();
    if (!AINavMeshManager->hiding) AINavMeshManager->setMoveGoal(moveGoal::none, {});
    if (attackType == AIAttackType::powers) {
        stopAimPower();
        stopShootPower();
    }
    if (useDelayToResumeActivityAfterOnSpottedDisable) checkResumeRegularActivity();
    else resumeRegularActivity();
    checkEventOnSpottedStateChange();
}

void findObjectivesSystem::forgetTarget() {
    placeToShoot = currentEnemyTransform = {};
    targetToAttack = previousEnemy = {};
    currentEnemyInfo = {};
    currentPlayerController = {};
    currentVehicleToAttack = {};
    onSpotted = hasBeenAttacked = runningAway = currentEnemyInfoStored = lookingAtTargetPosition = false;
    if (forgetsAlarms) enemyAlertActive = false;
    setFovRadius(originalFOVRadius);
}

void findObjectivesSystem::checkEventOnSpottedStateChange() {
    if (onSpotted) {
        if (useEventOnSpotted) eventOnSpotted();
        return;
    }
    resetBehaviorStates();
    if (useEventOnNoEnemies) eventOnNoEnemies();
}

void findObjectivesSystem::setFovRadius(float radius) {
    if (radius == currentFovRadius) return;
    currentFovRadius = radius;
    fovTrigger->setRadius(radius);
    detectionTimer.makeDue();  // a target must have entered the trigger to leave it
}

void findObjectivesSystem::setViewTriggersActive(bool state) {
    if (viewTrigger) viewTrigger->setActive(state);
    if (mainAIViewTriggerSystem) mainAIViewTriggerSystem->object().setActive(state);
}

void findObjectivesSystem::enableViewTrigger() { viewTriggerRoutine = enableViewTriggerRoutine(); }

routine findObjectivesSystem::enableViewTriggerRoutine() {
    co_await seconds(delayToEnableViewTriggerAfterTargetLost);
    setViewTriggersActive(true);
}

// Resuming

void findObjectivesSystem::checkResumeRegularActivity() { resumeRoutine = resumeRegularActivityRoutine(); }

routine findObjectivesSystem::resumeRegularActivityRoutine() {
    co_await seconds(delayToResumeActivityAfterOnSpottedDisable);
    co_await until([this] { return !isCheckingSuspect(); });  // a suspect that hid during the fight
    resumeRegularActivity();
}

void findObjectivesSystem::resumeRegularActivity() {
    AINavMeshManager->lookAtTaget(false);
    if (partner) {
        const bool hasOtherOrder = AINavMeshManager->isCharacterWaiting() || AINavMeshManager->anyTargetToReach();
        if (AINavMeshManager->hideOrderTarget) AINavMeshManager->hide(AINavMeshManager->hideOrderTarget);
        else if (!hasOtherOrder) AINavMeshManager->setMoveGoal(moveGoal::partner, &partner->transform);
    } else resumePatrol();
    resetCheckThreatValues();
}
