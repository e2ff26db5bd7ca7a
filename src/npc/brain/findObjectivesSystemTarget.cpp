#include "blocks/on.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/AIViewTriggerSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/brain/worthwhile.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/queries.h"
#include "platform/physics/sphereCollider.h"

// Which foe

void findObjectivesSystem::closestTarget() {
    while (chooseTarget()) {
        if (isWorthwhile(targetToAttack)) return goFor();
        const auto vehicle = currentEnemyInfo->isCharacter && currentPlayerController ? currentPlayerController->getCurrentVehicle() : nullptr;
        removeEnemy(targetToAttack);
        if (const auto hub = onSpotted && vehicle && !contains(enemies, vehicle) ? applyDamage::getVehicleHUDManager(vehicle) : nullptr) return checkTriggerInfo(hub->getVehicleCollider(), true);
    }
    if (onSpotted || runningAway) removeTargetInfo();
    else forgetTarget();
}
bool findObjectivesSystem::chooseTarget() {
    for (std::size_t i = enemies.size(); i-- > 0;) if (!enemies[i]) dropEnemy(i);
    if (enemies.empty()) return false;
    if (chooseAnew || !targetToAttack) {
        chooseAnew = false;
        // Before it has spotted anybody each gets a look, the nearest first: one behind a wall hides nobody else.
        if (onSpotted || std::ranges::all_of(enemyInfoList, &enemyInfo::hadItsTurn)) for (const auto& info : enemyInfoList) info->hadItsTurn = false;
        const auto farness = [&](const shared<enemyInfo>& info) {
            if (info->enemyTransform == AINavMeshManager->toldToAttack) return std::pair(false, -1.f);
            const float away = canDetect(info->enemyPlayerController) ? lengthSquared(info->enemyTransform->position() - AITransform->position())
                : endless;     // who sneaks: not while there are others
            return std::pair(info->hadItsTurn, away);
        };
        shared<enemyInfo> nearest;
        for (const auto& info : enemyInfoList) if ((!nearest || farness(info) < farness(nearest)) && mayTurnTo(*info)) nearest = info;
        if (!nearest) {
            for (const auto& who : enemies) factionManager->removeDetectedEnemyFromFaction(who);       // they have got away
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
        targetIsCharacter = currentEnemyInfo->isCharacter, targetIsVehicle = currentEnemyInfo->isVehicle, targetIsOtherType = currentEnemyInfo->isOtherType;
        currentPlayerController = currentEnemyInfo->enemyPlayerController;
        currentVehicleToAttack = targetIsVehicle ? applyDamage::getVehicleHUDManager(targetToAttack) : nullptr;
        fitDistancesToTarget();
    }
    currentEnemyPosition = currentEnemyTransform->position();
    return true;
}
/// Whom it fights already, or sees: the noise of a fight tells nobody who hides behind the wall.
bool findObjectivesSystem::mayTurnTo(const enemyInfo& info) {
    if (onSpotted && creepsPast(info.enemySceneObject)) return false;
    if (!onSpotted || info.enemySceneObject == targetToAttack || info.enemyTransform == AINavMeshManager->toldToAttack || avoidLoseTrackOfDetectedTargets) return true;
    return canSee(info.enemyPlayerController) && (!checkRaycastToViewTarget || checkIfTargetIsPhysicallyVisible(info.enemySceneObject, true));
}
void findObjectivesSystem::goFor() {
    if (!onSpotted && sightTurns.mine()) {
        if (mayAcquire()) return targetAdquired();
        currentEnemyInfo->hadItsTurn = chooseAnew = true;
    }
    AINavMesh& mover = *AINavMeshManager;
    if (onSpotted && !currentEnemyInfoStored && !mover.carriesOutOrder()) chase();
    currentEnemyInfoStored = true;
    if (!onSpotted || !partner || !mover.isCharacterFollowing()) return;
    // Who was called out of a fight fights beside his partner, and comes along when he goes on.
    const float away = distance(partner->transform.position(), currentEnemyPosition);
    if (mover.targetIsFriendly && away < 5) chase();
    else if (!mover.targetIsFriendly && away > 8) mover.follow(&partner->transform);
}

// Does it see it?

bool findObjectivesSystem::mayAcquire() {
    seeingCurrentTarget = !checkRaycastToViewTarget || checkIfTargetIsPhysicallyVisible(targetToAttack, false);
    if (!seeingCurrentTarget) {
        // One from beyond its view, who shot or was glimpsed, never leaves it either.
        const bool isBeyond = lengthSquared(currentEnemyPosition - AITransform->position()) > currentFovRadius * currentFovRadius;
        const bool mayBeLost = useMaxTimeToLoseTargetIfNotVisible || (isBeyond && !avoidLoseTrackOfDetectedTargets);
        const bool waitsForIt = checkingNoiseActive && !targetIsCharacter && !targetIsVehicle;      // a thing to which it was called
        if (mayBeLost && !waitsForIt && now() - currentEnemyInfo->lastTimeEnemyVisible > maxTimeToLoseTargetIfNotVisible) {
            removeEnemy(targetToAttack);
            forceFovTriggerToDetectAnythingAround();           // or it would not know him when he comes out
        }
        return false;
    }
    currentEnemyInfo->lastTimeEnemyVisible = now();
    const auto& foe = currentPlayerController;
    if (AINavMeshManager->isComing()) hasBeenAttacked = enemyAlertActive = false;     // whoever still strikes when he is there is met there
    const bool alarmed = hasBeenAttacked || enemyAlertActive;
    if (!alarmed && isToldToLeaveAlone(targetToAttack)) return false;
    if (!alarmed && playerControllerPartner && !playerControllerPartner->isCharacterVisibleToAI()) return false;       // it starts no fight beside who hides
    AICanSeeCurrentTarget = canSee(foe);
    AICanDetectCurrentTarget = canDetect(foe);
    const vector3 way = currentEnemyPosition - AITransform->position();
    if (useVisionRange && !alarmed && !ignoreVisionRangeActive && angleBetween(AITransform->forward(), way) >= visionRange / 2)
        return length(way) < minDistanceToAdquireTarget && (AICanSeeCurrentTarget || (allowDetectionWhenTooCloseEvenNotVisible && AICanDetectCurrentTarget));
    // One that is being looked for, out of sight, must be found first.
    if (!AICanSeeCurrentTarget) return false;
    if (foe && checkingThreatNotVisible && !checkingThreatVisible && !alarmed) return false;
    hasBeenAttacked = enemyAlertActive = false;
    return true;
}
static bool suspectsNothing(const ref<sceneObject>& who) {
    const auto mind = on<watcher>(who);
    return mind && !mind->onSpotted;
}
/// Beside a partner who creeps it leaves alone who suspects nothing.
bool findObjectivesSystem::creepsPast(ref<sceneObject> who) const {
    const bool creeps = playerControllerPartner && playerControllerPartner->isCrouching();
    return creeps && suspectsNothing(who) && !AINavMeshManager->isCharacterAttacking();
}
/// Where it hides, or on its way to who called it, everybody; where it waits, whoever doesn't come near, or sleeps there
/// and suspects nothing.
bool findObjectivesSystem::isToldToLeaveAlone(ref<sceneObject> who) const {
    const bool comesNear = distance(who->transform.position(), AITransform->position()) < 5 && !suspectsNothing(who);
    if (creepsPast(who)) return true;
    return AINavMeshManager->hiding || AINavMeshManager->isComing() || (AINavMeshManager->isCharacterWaiting() && !comesNear);
}
bool findObjectivesSystem::checkIfTargetIsPhysicallyVisible(ref<sceneObject> targetToCheck, bool checkingSuspect) {
    if (!targetToCheck) return false;
    const auto aim = checkingSuspect ? applyDamage::getPlaceToShoot(targetToCheck) : placeToShoot;
    transform& target = targetToCheck->transform;
    const vector3 eye = rayCastPosition->position();
    for (const rayHit& hit : castRayAll(eye, (aim ? aim->position() : target.position() + target.up()) - eye, endless, layerToCheckRaycastToViewTarget)) {
        if (hit.collider->isTrigger || hit.distance == 0) continue;
        if (hasMet(targetToCheck, hit.object)) return true;
        if (applyDamage::isCharacter(hit.object)) continue;            // nobody hides behind others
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
    stopWatching();
    AINavMeshManager->following = false;       // he has come
    const float flight = avoidEnemies ? AINavMeshManager->minDistanceToRunFromTarget : 0;
    setFovRadius(std::max(originalFOVRadius, getDistanceToTarget() + extraFieldOfViewRadiusOnSpot + flight));
    stopEnableViewTriggerRoutine();
    showViewTriggers(false);
    resetCheckingNoiseState();
    AINavMeshManager->lookAtTaget(true);
    playerControllerManager->setCharacterStateIcon(surprisedCharacterStateName);
    chase();
    if (alertFactionOnSpotted) alertAIFactionFromTargetToAttack(targetToAttack);
    if (onSpotted) checkEventOnSpottedStateChange();
}
void findObjectivesSystem::chase() {
    currentEnemyInfoStored = true;
    factionManager->addDetectedEnemyFromFaction(targetToAttack);
    AINavMeshManager->send(avoidEnemies ? errands::flight : errands::foe, currentEnemyTransform);
    runningAway = avoidEnemies;
    if (runningAway) checkEventOnSpottedStateChange();
}
float findObjectivesSystem::getDistanceToTarget() const { return onSpotted && targetToAttack ? distance(AITransform->position(), targetToAttack->transform.position()) : -1; }

// Lost

void findObjectivesSystem::removeTargetInfo() {
    if (showDebugPrint) logInformation("remove target info");
    if (onSpotted) checkIfReturnCompleteActive = resetVerticalCameraRotationActive = true;
    forgetTarget();
    lastTimeSpotted.set();
    enableViewTrigger();
    if (!AINavMeshManager->hiding) AINavMeshManager->send(errands::none, {});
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
    lookTurns.now();                               // who runs from its edge must have been in it, to be missed
}
void findObjectivesSystem::showViewTriggers(bool state) {
    if (viewTrigger) viewTrigger->setActive(state);
    if (mainAIViewTriggerSystem) mainAIViewTriggerSystem->object().setActive(state);
}
void findObjectivesSystem::enableViewTrigger() { viewTriggerBack = enableViewTriggerRoutine(); }
routine findObjectivesSystem::enableViewTriggerRoutine() {
    co_await seconds(delayToEnableViewTriggerAfterTargetLost);
    showViewTriggers(true);
}

// Back to what it did before

void findObjectivesSystem::checkResumeRegularActivity() { resumeActivity = resumeRegularActivityRoutine(); }
routine findObjectivesSystem::resumeRegularActivityRoutine() {
    co_await seconds(delayToResumeActivityAfterOnSpottedDisable);
    co_await until([this] { return !isWatching(); });          // one who hid from it in the fight
    resumeRegularActivity();
}
void findObjectivesSystem::resumeRegularActivity() {
    AINavMeshManager->lookAtTaget(false);
    if (partner) {
        const bool wasToldOtherwise = AINavMeshManager->isCharacterWaiting() || AINavMeshManager->anyTargetToReach();
        if (AINavMeshManager->hidesAt) AINavMeshManager->hide(AINavMeshManager->hidesAt);
        else if (!wasToldOtherwise) AINavMeshManager->send(errands::partner, &partner->transform);
    } else backToPatrol();
    resetCheckThreatValues();
}
