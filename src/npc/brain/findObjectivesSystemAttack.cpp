#include "character/locomotion/playerController.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/brain/validTarget.h"
#include "npc/combat/AIBehaviorInfo.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/AIPatrolSystem.h"
#include "platform/physics/queries.h"
#include "vehicles/hub/vehicleHUDManager.h"

// How it fights: weapon and distance.

namespace {
struct attackStyle {
    ref<AIBehaviorInfo> behavior;
    float attackDistance = 0, stoppingDistance = 0;
};

attackStyle attackStyleOf(const findObjectivesSystem& brain) {
    switch (brain.attackType) {
    case AIAttackType::weapons: return {brain.mainWeaponAIBehavior, brain.minDistanceToDraw, brain.minDistanceToEnemyUsingWeapons};
    case AIAttackType::closeCombat:
        return {brain.mainCloseCombatAIBehavior, brain.minDistanceToCloseCombat, brain.minDistanceToEnemyUsingCloseCombat};
    case AIAttackType::powers: return {brain.mainPowerAIBehavior, brain.minDistanceToAimPower, brain.minDistanceToEnemyUsingPowers};
    case AIAttackType::melee:
        if (brain.currentMeleeWeaponAtDistance)
            return {brain.mainMeleAIBehavior, brain.minDistanceToMeleeAtDistance, brain.minDistanceToEnemyUsingMeleeAtDistance};
        return {brain.mainMeleAIBehavior, brain.minDistanceToMelee, brain.minDistanceToEnemyUsingMelee};
    case AIAttackType::none: break;
    }
    return {};
}

void withBehavior(const ref<AIBehaviorInfo>& behavior, auto call) {
    if (behavior) call(*behavior);
}

void forEachBehavior(const brainAttackSettings& settings, void (AIBehaviorInfo::*call)()) {
    for (const auto& b :
            {settings.mainWeaponAIBehavior, settings.mainPowerAIBehavior, settings.mainCloseCombatAIBehavior, settings.mainMeleAIBehavior})
        if (b) (b.get()->*call)();
}
}

void findObjectivesSystem::fightOrInvestigate() {
    if (!onSpotted) return isCheckingSuspect() ? checkCurrentThreat() : updateWithoutEnemy();
    AINavMeshManager->lookAtTaget(true);  // a pause resets it
    if (!lookingAtTargetPosition && !randomWalkPositionActive && !strafeCurrentlyActive)
        lootAtDirection(AINavMeshManager->currentMovementDirection);
    if (!targetToAttack) return;
    currentDistanceToTarget = distance(targetToAttack->transform.position(), AITransform->position());
    const float pathLength = std::max(AINavMeshManager->canReachCurrentTarget ? getRemainingDistanceToTarget() : 0,
            currentDistanceToTarget);  // an incomplete path doesn't count
    distanceDifference = pathLength - currentDistanceToTarget;
    currentPathDistanceToTarget = pathLength - targetRadius;

    const bool canShoot = !searchingWeapon && !playerControllerManager->isSwimModeActive()
            && (attackType == AIAttackType::weapons || attackType == AIAttackType::powers);
    const bool isDetour = distanceDifference > minDistanceToAttackOnPlace && distanceDifference < maxDistanceToAttackOnPlace;
    // not on its way elsewhere
    const bool isApproaching = AINavMeshManager->moveToTargetActive && AINavMeshManager->getCurrentTarget() == currentEnemyTransform;
    const bool isOutOfReach = isApproaching && (isDetour || !AINavMeshManager->canReachCurrentTarget);
    targetIsVisible = canShoot && isOutOfReach && checkIfTargetVisible(maxRaycastDistanceToAttackOnPlace);
    setAttackInPlace(targetIsVisible);
    if (dropHiddenTarget()) return;
    if (attackTargetDirectly) setAttackMode(true, true);
    else if (currentPathDistanceToTarget < minDistanceToLookAtTarget) setAttackMode(false, checkIfTargetVisible(0));
    else {
        if (currentAIBehavior) currentAIBehavior->stopAim();
        stopAimPower();
        lookingAtTargetPosition = false;
    }
    updateStrafe();
}

void findObjectivesSystem::setAttackInPlace(bool state) {
    if (std::exchange(attackTargetDirectly, state) != state) AINavMeshManager->moveNavMeshPaused = state;
}

/// An enemy who enters stealth mode becomes a suspect.
bool findObjectivesSystem::dropHiddenTarget() {
    if (!currentPlayerController || !checkIfTargetVisible(currentFovRadius)) return false;
    AICanDetectCurrentTarget = canDetect(currentPlayerController);
    if (AICanDetectCurrentTarget) return false;
    const auto lostTarget = targetToAttack;
    removeEnemy(lostTarget);
    closestTarget();  // perhaps another visible one
    if (!onSpotted) checkSuspect(lostTarget);
    forceFovTriggerToDetectAnythingAround();  // or it would never detect him again
    return true;
}

/// One raycast serves all distances; between its updates the last result counts.
bool findObjectivesSystem::checkIfTargetVisible(float maxDistance) {
    if (!targetToAttack || !placeToShoot) return false;
    if (!(lastSightCheck.target == targetToAttack) || sightTimer.restartIfDue()) {
        const vector3 eye = rayCastPosition->position();
        rayHit hit;
        const bool isTargetHit =
                findSolid(eye, placeToShoot->position() - eye, hit, endless, layerMask) && hitsTarget(targetToAttack, hit.object);
        lastSightCheck = {targetToAttack, isTargetHit ? hit.distance : endless};
    }
    return lastSightCheck.distance < (maxDistance > 0 ? maxDistance : endless);
}

void findObjectivesSystem::setAttackMode(bool ignoresDistance, bool targetCurrentlyVisible) {
    if (AIDead || attackType == AIAttackType::none) return;
    if (attackType == AIAttackType::powers) return fightWithPowers(ignoresDistance, targetCurrentlyVisible);
    const auto [behavior, attackDistance, stoppingDistance] = attackStyleOf(*this);
    // Hysteresis: in range it stays so until the enemy is 2 m farther.
    const float excessDistance =
            currentPathDistanceToTarget - (targetIsVehicle ? std::max(attackDistance, stoppingDistance + 0.1f) : attackDistance);
    bool& isInRange = minRangeToActivateAttackBehaviorActive;
    isInRange = excessDistance <= (isInRange ? 2 : 0);
    const float tolerance = attackType == AIAttackType::closeCombat ? 0 : 0.3f;
    insideMinDistanceToAttack = excessDistance <= (isInRange && insideMinDistanceToAttack ? tolerance : 0);
    if (attackType != AIAttackType::weapons) {  // firearms: done by the behavior
        lookingAtTargetPosition = isInRange;
        if (isInRange) lookAtCurrentPlaceToShoot();
    }
    canUseAttackActive = isInRange && targetCurrentlyVisible && checkIfMinimumAngleToAttack();
    if (isInRange && !targetCurrentlyVisible) {
        if (attackType == AIAttackType::weapons) AINavMeshManager->comeCloser();
        else AINavMeshManager->enableHalfMinDistance();
    }
    if (!behavior) return;
    behavior->updateAIBehaviorState();
    behavior->updateAIAttackState(canUseAttackActive);
    behavior->updateInsideRangeDistance(insideMinDistanceToAttack);
}

void findObjectivesSystem::fightWithPowers(bool ignoresDistance, bool targetCurrentlyVisible) {
    lookingAtTargetPosition = ignoresDistance || currentPathDistanceToTarget <= minDistanceToAimPower;
    if (!lookingAtTargetPosition) return stopAimPower();
    lookAtCurrentPlaceToShoot();
    if (!aimingPower) startAimPower();
    const bool isInShootRange = ignoresDistance || currentPathDistanceToTarget <= minDistanceToShootPower;
    if (isInShootRange && !targetCurrentlyVisible) AINavMeshManager->comeCloser();
    const bool shoots = isInShootRange && targetCurrentlyVisible && checkIfMinimumAngleToAttack();
    const bool wasShooting = std::exchange(shootingPower, shoots);
    if (shoots) {
        startShootPower();
        holdShootPower();
    } else if (wasShooting) stopShootPower();
}

void findObjectivesSystem::startAimPower() {
    aimingPower = true;
    withBehavior(mainPowerAIBehavior, [](auto& b) { b.setAimWeaponState(true); });
}

void findObjectivesSystem::stopAimPower() {
    if (!std::exchange(aimingPower, false)) return;
    shootingPower = false;
    withBehavior(mainPowerAIBehavior, [](auto& b) { b.setAimWeaponState(false); });
    stopShootPower();
}

void findObjectivesSystem::startShootPower() {
    withBehavior(mainPowerAIBehavior, [](auto& b) { b.setShootWeaponState(true); });
}

void findObjectivesSystem::holdShootPower() {
    withBehavior(mainPowerAIBehavior, [](auto& b) { b.setHoldShootWeaponState(true); });
}

void findObjectivesSystem::stopShootPower() {
    withBehavior(mainPowerAIBehavior, [](auto& b) { b.setShootWeaponState(false); });
}

bool findObjectivesSystem::checkIfMinimumAngleToAttack() {
    if (!targetToAttack) return false;
    if (!useMinAngleToTargetToAttack || targetIsVehicle) return true;
    const vector3 up = AITransform->up();  // ignores height
    currentAngleWithTarget =
            signedAngle(AITransform->forward(), projectOnPlane(targetToAttack->transform.position() - AITransform->position(), up), up);
    return std::fabs(currentAngleWithTarget) < minAngleToTargetToAttack / 2;
}

void findObjectivesSystem::setAttackType(AIAttackType type) {
    if (currentAIBehavior) resetBehaviorStates();  // or the last weapon stays raised
    resetAttackState();
    // the others need free hands
    if (type != AIAttackType::weapons) withBehavior(mainWeaponAIBehavior, [](auto& b) { b.setDrawOrHolsterWeaponState(false); });
    attackType = type;
    const auto [behavior, attackDistance, stoppingDistance] = attackStyleOf(*this);
    AINavMeshManager->setDistanceToEnemy(stoppingDistance);
    currentAIBehavior = behavior;
    updateTargetRadius();
}

void findObjectivesSystem::disableAttackMode() {
    resetBehaviorStates();
    resetAttackState();
    attackType = AIAttackType::none;
}

void findObjectivesSystem::setMeleeAttackModeAtDistanceState(bool state) {
    currentMeleeWeaponAtDistance = state;
    AINavMeshManager->setDistanceToEnemy(state ? minDistanceToEnemyUsingMeleeAtDistance : minDistanceToEnemyUsingMelee);
}

/// Shooters keep a vehicle's whole radius away, melee fighters half of it.
void findObjectivesSystem::updateTargetRadius() {
    const bool isRanged = attackType == AIAttackType::weapons || attackType == AIAttackType::powers;
    targetRadius = targetIsVehicle && currentVehicleToAttack ? currentVehicleToAttack->vehicleRadius * (isRanged ? 1 : 0.5f) : 0;
    AINavMeshManager->extraDistanceToEnemy = targetRadius;
}

void findObjectivesSystem::pauseAction(bool state) {
    paused = state;
    AIDead = playerControllerManager->checkIfPlayerDeadFromHealthComponent();
    if (AIDead) {
        fullEnemyList.clear();  // relations may have changed when it is revived
        if (AIPatrolManager && !std::exchange(AIPatrolManager->paused, true)) patrolStoppedByDeath = true;
    } else {
        if (std::exchange(patrolStoppedByDeath, false)) {
            AIPatrolManager->paused = false;
            resumePatrol();
        }
        resetAttackState();
    }
    if (ignoreVisionRangeWhenGetUp && !playerControllerManager->actionActive) {
        ignoreVisionRangeActive = gettingUpActive = true;
        lastTimePaused.setToNow();
    }
    if (!state) checkingIfCanMoveAfterGettingUp = true;
    disableWanderValues();
    targetDetectionActiveOnPausedAIState = checkTargetsOnTriggerPaused = false;
    resetBehaviorStates();
}

void findObjectivesSystem::resetAttackState() { forEachBehavior(*this, &AIBehaviorInfo::resetAttackState); }

void findObjectivesSystem::resetBehaviorStates() {
    setAttackInPlace(false);
    endStrafe();
    stopAimPower();
    lookingAtTargetPosition = canUseAttackActive = false;
    withBehavior(currentAIBehavior, [](auto& b) { b.updateAIAttackState(false); });  // or the next fight begins with a stray attack
    forEachBehavior(*this, &AIBehaviorInfo::resetBehaviorStates);
}

void findObjectivesSystem::dropWeapon() {
    if (!currentAIBehavior) return;
    currentAIBehavior->dropWeapon();
    updateWeaponsAvailableValue();
    resetAttackState();
}

void findObjectivesSystem::updateWeaponsAvailableValue() {
    withBehavior(currentAIBehavior, [](auto& b) { b.updateWeaponsAvailableState(); });
}

void findObjectivesSystem::updateFireWeaponsBehavior() {
    withBehavior(mainWeaponAIBehavior, [](auto& b) { b.updateAIBehaviorState(); });
}

void findObjectivesSystem::updateCloseCombatBehavior() {
    withBehavior(mainCloseCombatAIBehavior, [](auto& b) { b.updateAIBehaviorState(); });
}

void findObjectivesSystem::updateMeleeBehavior() {
    withBehavior(mainMeleAIBehavior, [](auto& b) { b.updateAIBehaviorState(); });
}

void findObjectivesSystem::updateFireWeaponsAttack() {
    withBehavior(mainWeaponAIBehavior, [this](auto& b) { b.updateAIAttackState(canUseAttackActive); });
}

void findObjectivesSystem::updateCloseCombatAttack() {
    withBehavior(mainCloseCombatAIBehavior, [this](auto& b) { b.updateAIAttackState(canUseAttackActive); });
}

void findObjectivesSystem::updateMeleeAttack() {
    withBehavior(mainMeleAIBehavior, [this](auto& b) { b.updateAIAttackState(canUseAttackActive); });
}

void findObjectivesSystem::updateFireWeaponsInsideMinRange() {
    withBehavior(mainWeaponAIBehavior, [this](auto& b) { b.updateInsideRangeDistance(insideMinDistanceToAttack); });
}

void findObjectivesSystem::updateCloseCombatInsideMinRange() {
    withBehavior(mainCloseCombatAIBehavior, [this](auto& b) { b.updateInsideRangeDistance(insideMinDistanceToAttack); });
}

void findObjectivesSystem::updateMeleeInsideMinRange() {
    withBehavior(mainMeleAIBehavior, [this](auto& b) { b.updateInsideRangeDistance(insideMinDistanceToAttack); });
}
