#include "character/locomotion/playerController.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/brain/worthwhile.h"
#include "npc/combat/AIBehaviorInfo.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/AIPatrolSystem.h"
#include "platform/physics/queries.h"
#include "vehicles/hub/vehicleHUDManager.h"

// How it fights: with what, and from how far.

namespace {
struct wayToFight {
    ref<AIBehaviorInfo> behavior;
    float reach = 0, stop = 0;
};
wayToFight wayOf(const findObjectivesSystem& how) {
    switch (how.attackType) {
    case AIAttackType::weapons: return {how.mainWeaponAIBehavior, how.minDistanceToDraw, how.minDistanceToEnemyUsingWeapons};
    case AIAttackType::closeCombat: return {how.mainCloseCombatAIBehavior, how.minDistanceToCloseCombat, how.minDistanceToEnemyUsingCloseCombat};
    case AIAttackType::powers: return {how.mainPowerAIBehavior, how.minDistanceToAimPower, how.minDistanceToEnemyUsingPowers};
    case AIAttackType::melee:
        if (how.currentMeleeWeaponAtDistance) return {how.mainMeleAIBehavior, how.minDistanceToMeleeAtDistance, how.minDistanceToEnemyUsingMeleeAtDistance};
        return {how.mainMeleAIBehavior, how.minDistanceToMelee, how.minDistanceToEnemyUsingMelee};
    case AIAttackType::none: break;
    }
    return {};
}
void tell(const ref<AIBehaviorInfo>& behavior, auto what) { if (behavior) what(*behavior); }
void tellAll(const brainAttackSettings& how, void (AIBehaviorInfo::*what)()) {
    for (const auto& b : {how.mainWeaponAIBehavior, how.mainPowerAIBehavior, how.mainCloseCombatAIBehavior, how.mainMeleAIBehavior})
        if (b) (b.get()->*what)();
}
}

void findObjectivesSystem::checkAttack() {
    if (!onSpotted) return isWatching() ? checkCurrentThreat() : checkQuiet();
    AINavMeshManager->lookAtTaget(true);       // a fall ends it
    if (!lookingAtTargetPosition && !randomWalkPositionActive && !strafeCurrentlyActive) lootAtDirection(AINavMeshManager->currentMovementDirection);
    if (!targetToAttack) return;
    currentDistanceToTarget = distance(targetToAttack->transform.position(), AITransform->position());
    const float way = std::max(AINavMeshManager->canReachCurrentTarget ? getRemainingDistanceToTarget() : 0, currentDistanceToTarget);    // one that ends below him counts for nothing
    distanceDifference = way - currentDistanceToTarget;
    currentPathDistanceToTarget = way - girthOfTarget;

    const bool shoots = !searchingWeapon && !playerControllerManager->isSwimModeActive() && (attackType == AIAttackType::weapons || attackType == AIAttackType::powers);
    const bool roundabout = distanceDifference > minDistanceToAttackOnPlace && distanceDifference < maxDistanceToAttackOnPlace;
    const bool comes = AINavMeshManager->moveToTargetActive && AINavMeshManager->getCurrentTarget() == currentEnemyTransform;     // not back, nor into cover
    const bool isOutOfReach = comes && (roundabout || !AINavMeshManager->canReachCurrentTarget);
    targetIsVisible = shoots && isOutOfReach && checkIfTargetVisible(maxRaycastDistanceToAttackOnPlace);
    attackFromHere(targetIsVisible);
    if (losesStealthyTarget()) return;
    if (attackTargetDirectly) setAttackMode(true, true);
    else if (currentPathDistanceToTarget < minDistanceToLookAtTarget) setAttackMode(false, checkIfTargetVisible(0));
    else {
        if (currentAIBehavior) currentAIBehavior->stopAim();
        stopAimPower();
        lookingAtTargetPosition = false;
    }
    checkStrafe();
}
void findObjectivesSystem::attackFromHere(bool state) {
    if (std::exchange(attackTargetDirectly, state) != state) AINavMeshManager->moveNavMeshPaused = state;
}
/// Who begins to sneak in a fight is lost, and at best a suspect.
bool findObjectivesSystem::losesStealthyTarget() {
    if (!currentPlayerController || !checkIfTargetVisible(currentFovRadius)) return false;
    AICanDetectCurrentTarget = canDetect(currentPlayerController);
    if (AICanDetectCurrentTarget) return false;
    const auto lost = targetToAttack;
    removeEnemy(lost);
    closestTarget();                                           // others whom it sees
    if (!onSpotted) checkSuspect(lost);
    forceFovTriggerToDetectAnythingAround();                   // or it would not know him when he gets up
    return true;
}
/// One ray answers for all distances. Between its turns the last answer counts.
bool findObjectivesSystem::checkIfTargetVisible(float raycastDistance) {
    if (!targetToAttack || !placeToShoot) return false;
    if (!(seen.target == targetToAttack) || sightTurns.mine()) {
        const vector3 eye = rayCastPosition->position();
        rayHit hit;
        const bool met = findSolid(eye, placeToShoot->position() - eye, hit, endless, layerMask) && hasMet(targetToAttack, hit.object);
        seen = {targetToAttack, met ? hit.distance : endless};
    }
    return seen.distance < (raycastDistance > 0 ? raycastDistance : endless);
}

void findObjectivesSystem::setAttackMode(bool directly, bool targetCurrentlyVisible) {
    if (AIDead || attackType == AIAttackType::none) return;
    if (attackType == AIAttackType::powers) return fightWithPowers(directly, targetCurrentlyVisible);
    const auto [behavior, reach, stop] = wayOf(*this);
    // Once near enough it fights on until the foe is 2 m farther, or each step of his would end the blow.
    const float away = currentPathDistanceToTarget - (targetIsVehicle ? std::max(reach, stop + 0.1f) : reach);
    bool& near = minRangeToActivateAttackBehaviorActive;
    near = away <= (near ? 2 : 0);
    const float grace = attackType == AIAttackType::closeCombat ? 0 : 0.3f;
    insideMinDistanceToAttack = away <= (near && insideMinDistanceToAttack ? grace : 0);
    if (attackType != AIAttackType::weapons) {                 // with a firearm its behavior looks
        lookingAtTargetPosition = near;
        if (near) lookAtCurrentPlaceToShoot();
    }
    canUseAttackActive = near && targetCurrentlyVisible && checkIfMinimumAngleToAttack();
    if (near && !targetCurrentlyVisible) {
        if (attackType == AIAttackType::weapons) AINavMeshManager->comeCloser();
        else AINavMeshManager->enableHalfMinDistance();
    }
    if (!behavior) return;
    behavior->updateAIBehaviorState();
    behavior->updateAIAttackState(canUseAttackActive);
    behavior->updateInsideRangeDistance(insideMinDistanceToAttack);
}
void findObjectivesSystem::fightWithPowers(bool directly, bool targetCurrentlyVisible) {
    lookingAtTargetPosition = directly || currentPathDistanceToTarget <= minDistanceToAimPower;
    if (!lookingAtTargetPosition) return stopAimPower();
    lookAtCurrentPlaceToShoot();
    if (!aimingPower) startAimPower();
    const bool near = directly || currentPathDistanceToTarget <= minDistanceToShootPower;
    if (near && !targetCurrentlyVisible) AINavMeshManager->comeCloser();
    const bool shoots = near && targetCurrentlyVisible && checkIfMinimumAngleToAttack();
    const bool shot = std::exchange(shootingPower, shoots);
    if (shoots) {
        startShootPower();
        holdShootPower();
    } else if (shot) stopShootPower();
}
void findObjectivesSystem::startAimPower() {
    aimingPower = true;
    tell(mainPowerAIBehavior, [](auto& b) { b.setAimWeaponState(true); });
}
void findObjectivesSystem::stopAimPower() {
    if (!std::exchange(aimingPower, false)) return;
    shootingPower = false;
    tell(mainPowerAIBehavior, [](auto& b) { b.setAimWeaponState(false); });
    stopShootPower();
}
void findObjectivesSystem::startShootPower() { tell(mainPowerAIBehavior, [](auto& b) { b.setShootWeaponState(true); }); }
void findObjectivesSystem::holdShootPower() { tell(mainPowerAIBehavior, [](auto& b) { b.setHoldShootWeaponState(true); }); }
void findObjectivesSystem::stopShootPower() { tell(mainPowerAIBehavior, [](auto& b) { b.setShootWeaponState(false); }); }

bool findObjectivesSystem::checkIfMinimumAngleToAttack() {
    if (!targetToAttack) return false;
    if (!useMinAngleToTargetToAttack || targetIsVehicle) return true;
    const vector3 up = AITransform->up();      // one on a roof is faced like one below it
    currentAngleWithTarget = signedAngle(AITransform->forward(), projectOnPlane(targetToAttack->transform.position() - AITransform->position(), up), up);
    return std::fabs(currentAngleWithTarget) < minAngleToTargetToAttack / 2;
}

void findObjectivesSystem::select(AIAttackType type) {
    if (currentAIBehavior) resetBehaviorStates();              // or the weapon of before stays up
    resetAttackState();
    if (type != AIAttackType::weapons) tell(mainWeaponAIBehavior, [](auto& b) { b.setDrawOrHolsterWeaponState(false); });     // the others want free hands
    attackType = type;
    const auto [behavior, reach, stop] = wayOf(*this);
    AINavMeshManager->setDistanceToEnemy(stop);
    currentAIBehavior = behavior;
    fitDistancesToTarget();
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
/// Who shoots at a vehicle keeps its whole radius off its middle, who strikes half of it.
void findObjectivesSystem::fitDistancesToTarget() {
    const bool shoots = attackType == AIAttackType::weapons || attackType == AIAttackType::powers;
    girthOfTarget = targetIsVehicle && currentVehicleToAttack ? currentVehicleToAttack->vehicleRadius * (shoots ? 1 : 0.5f) : 0;
    AINavMeshManager->extraDistanceToEnemy = girthOfTarget;
}

void findObjectivesSystem::pauseAction(bool state) {
    paused = state;
    AIDead = playerControllerManager->checkIfPlayerDeadFromHealthComponent();
    if (AIDead) {
        fullEnemyList.clear();                                 // there may be peace when he is revived
        if (AIPatrolManager && !std::exchange(AIPatrolManager->paused, true)) patrolStoppedByDeath = true;
    } else {
        if (std::exchange(patrolStoppedByDeath, false)) {
            AIPatrolManager->paused = false;
            backToPatrol();
        }
        resetAttackState();
    }
    if (ignoreVisionRangeWhenGetUp && !playerControllerManager->actionActive) {
        ignoreVisionRangeActive = gettingUpActive = true;
        lastTimePaused.set();
    }
    if (!state) checkingIfCanMoveAfterGettingUp = true;
    disableWanderValues();
    targetDetectionActiveOnPausedAIState = checkTargetsOnTriggerPaused = false;
    resetBehaviorStates();
}

void findObjectivesSystem::resetAttackState() { tellAll(*this, &AIBehaviorInfo::resetAttackState); }
void findObjectivesSystem::resetBehaviorStates() {
    attackFromHere(false);
    endStrafe();
    stopAimPower();
    lookingAtTargetPosition = canUseAttackActive = false;
    tell(currentAIBehavior, [](auto& b) { b.updateAIAttackState(false); });    // or the next fight begins with a blow at nobody
    tellAll(*this, &AIBehaviorInfo::resetBehaviorStates);
}
void findObjectivesSystem::dropWeapon() {
    if (!currentAIBehavior) return;
    currentAIBehavior->dropWeapon();
    updateWeaponsAvailableValue();
    resetAttackState();
}
void findObjectivesSystem::updateWeaponsAvailableValue() { tell(currentAIBehavior, [](auto& b) { b.updateWeaponsAvailableState(); }); }
void findObjectivesSystem::updateFireWeaponsBehavior() { tell(mainWeaponAIBehavior, [](auto& b) { b.updateAIBehaviorState(); }); }
void findObjectivesSystem::updateCloseCombatBehavior() { tell(mainCloseCombatAIBehavior, [](auto& b) { b.updateAIBehaviorState(); }); }
void findObjectivesSystem::updateMeleeBehavior() { tell(mainMeleAIBehavior, [](auto& b) { b.updateAIBehaviorState(); }); }
void findObjectivesSystem::updateFireWeaponsAttack() { tell(mainWeaponAIBehavior, [this](auto& b) { b.updateAIAttackState(canUseAttackActive); }); }
void findObjectivesSystem::updateCloseCombatAttack() { tell(mainCloseCombatAIBehavior, [this](auto& b) { b.updateAIAttackState(canUseAttackActive); }); }
void findObjectivesSystem::updateMeleeAttack() { tell(mainMeleAIBehavior, [this](auto& b) { b.updateAIAttackState(canUseAttackActive); }); }
void findObjectivesSystem::updateFireWeaponsInsideMinRange() { tell(mainWeaponAIBehavior, [this](auto& b) { b.updateInsideRangeDistance(insideMinDistanceToAttack); }); }
void findObjectivesSystem::updateCloseCombatInsideMinRange() { tell(mainCloseCombatAIBehavior, [this](auto& b) { b.updateInsideRangeDistance(insideMinDistanceToAttack); }); }
void findObjectivesSystem::updateMeleeInsideMinRange() { tell(mainMeleAIBehavior, [this](auto& b) { b.updateInsideRangeDistance(insideMinDistanceToAttack); }); }
