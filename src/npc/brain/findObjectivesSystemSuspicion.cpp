#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/queries.h"

// Suspects: watched until they count as enemies or are dropped.

bool findObjectivesSystem::canDetect(const ref<playerController>& character) const {
    return !character || !character->isCharacterInStealthMode() || canSeeTargetsOnStealthMode;
}

bool findObjectivesSystem::countsAsVisible(const ref<playerController>& character) const {
    if (!canDetect(character)) return false;
    return !character || character->isCharacterVisibleToAI() || canSeeHiddenTargets || canSeeTargetsOnStealthMode;
}

void findObjectivesSystem::checkSuspect(ref<sceneObject> currentSuspect) {
    if (!currentSuspect || !isAliveAndActive() || onSpotted || isCheckingSuspect()) return;
    if (!canCheckSuspect(currentSuspect->layer()) || !checkCharacterFaction(currentSuspect, false)) return;
    resetVerticalCameraRotationActive = false;
    posibleThreat = currentSuspect;
    temporalPlaceToShoot = applyDamage::getPlaceToShoot(currentSuspect);
    checkingThreatVisible = !checkRaycastToViewTarget || checkIfTargetIsPhysicallyVisible(currentSuspect, true);
    checkingThreatNotVisible = !checkingThreatVisible;
    currentTimeCheckingNoise = 0;
}

void findObjectivesSystem::cancelCheckSuspect(ref<sceneObject> currentSuspect) {
    const bool isWatchingNow = !onSpotted && isCheckingSuspect() && currentSuspect;
    if (isWatchingNow && canCheckSuspect(currentSuspect->layer()) && checkCharacterFaction(currentSuspect, false)) resetCheckThreatValues();
}

void findObjectivesSystem::checkCurrentThreat() {
    if (!isCheckingSuspect()) return;
    if (!posibleThreat || applyDamage::checkIfDead(posibleThreat)) return resetCheckThreatValues();
    const auto suspect = applyDamage::getPlayerControllerComponent(posibleThreat);
    if (checkingThreatVisible && !threatInfoStored && !noticeSuspect(suspect)) return;
    lootAtTarget(temporalPlaceToShoot);
    if (attackType == AIAttackType::none && !avoidEnemies) return;  // it only looks

    rayHit hit;
    const float elapsed = frameTime() * speedMultiplier;
    const bool hasHit = findSolid(rayCastPosition->position(), rayCastPosition->forward(), hit, endless, layerMask);
    seeingCurrentThreath = hasHit && hit.object->transform.isSameOrBelow(&posibleThreat->transform);
    AICanSeeCurrentTarget = seeingCurrentThreath && countsAsVisible(suspect);
    if (AICanSeeCurrentTarget && checkingThreatVisible) timeToCheckThreat += elapsed;
    if (checkingThreatNotVisible || (hasHit && !AICanSeeCurrentTarget)) timeWithoutThreatFound += elapsed;
    if (AICanSeeCurrentTarget) checkingThreatVisible = true;

    if (timeToCheckThreat > timeToCheckSuspect) {
        const auto enemy = posibleThreat;
        resetCheckThreatValues();
        resetCheckingNoiseState();
        enemyAlertActive = true;  // acquired at once, at any angle
        return addEnemy(enemy);
    }
    // At least as long as a noise if hidden, otherwise until the head has turned.
    if (timeWithoutThreatFound > std::max(timeToCheckSuspect, checkingThreatNotVisible ? timeToCheckNoise : 1))
        return resetCheckThreatValues();

    if (!suspect) return;
    AICanDetectCurrentTarget = canDetect(suspect);
    if (checkingThreatNotVisible && AICanDetectCurrentTarget) {
        resetCheckThreatValues();
        logInformation("target found again after being on stealth mode");
    } else if (!checkingThreatNotVisible && !AICanDetectCurrentTarget) {
        loseSightOfSuspect();
        playerControllerManager->disableCharacterStateIcon();
        logInformation("target lost after enter on stealth mode");
    }
}

/// False: the suspect is in stealth mode.
bool findObjectivesSystem::noticeSuspect(const ref<playerController>& suspect) {
    AICanSeeCurrentTarget = countsAsVisible(suspect);
    if (AICanSeeCurrentTarget) {
        playerControllerManager->setCharacterStateIcon(wonderingCharacterStateName);
        if (AINavMeshManager->patrolling) AINavMeshManager->patrollingPaused = true;
    } else {
        AICanDetectCurrentTarget = canDetect(suspect);
        if (!AICanDetectCurrentTarget) {
            loseSightOfSuspect();
            return false;
        }
    }
    return threatInfoStored = true;
}

void findObjectivesSystem::loseSightOfSuspect() {
    checkingThreatVisible = threatInfoStored = false;
    checkingThreatNotVisible = true;
}

void findObjectivesSystem::clearSuspect() {
    posibleThreat = {};
    checkingThreatVisible = checkingThreatNotVisible = threatInfoStored = seeingCurrentThreath = false;
    timeToCheckThreat = timeWithoutThreatFound = 0;
}

void findObjectivesSystem::resetCheckThreatValues() {
    clearSuspect();
    resetVerticalCameraRotationActive = true;
    if (AINavMeshManager->patrolling) AINavMeshManager->patrollingPaused = false;
    playerControllerManager->disableCharacterStateIcon();
}
