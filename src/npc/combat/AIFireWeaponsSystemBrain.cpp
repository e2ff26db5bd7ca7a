#include "npc/combat/AIFireWeaponsSystemBrain.h"
#include "npc/brain/findObjectivesSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void AIFireWeaponsSystemBrain::updateAI() {
    if (!weaponsSystemActive) return;
    AIPaused = mainFindObjectivesSystem->paused;
    if (AIPaused) return;
    noteWeapon();
    endWalkInTime();
    if (lastTimeTriggerPulled.isOver(fireWeaponAttackRate)) setShootWeaponState(false);
    endSearch();
}
void AIFireWeaponsSystemBrain::updateMainFireWeaponsBehavior() {
    if (!weaponsSystemActive || AIPaused || defend()) return;
    if (!characterHasWeapons) return checkForWeapon();
    mainFindObjectivesSystem->attackTargetDirectly ? shootFromPlace() : aimByDistance();
    checkAttackState();
}

/// Its foe is out of reach, but not for a bullet.
void AIFireWeaponsSystemBrain::shootFromPlace() {
    lookAtTarget(true);
    if (!weaponEquiped) setDrawOrHolsterWeaponState(true);
    else if (!aimingWeapon) aimWhenReady();
    else if (mayShoot()) shootTarget();
}
void AIFireWeaponsSystemBrain::aimByDistance() {
    const findObjectivesSystem& brain = *mainFindObjectivesSystem;
    const float distance = brain.currentPathDistanceToTarget;
    if (distance <= brain.minDistanceToAim) {
        aimWhenReady();
        lookAtTarget(true);
    } else if (distance >= brain.minDistanceToAim + 1.5f) {
        stopAim();
        lookAtTarget(false);
    } else lookAtTarget(brain.lookingAtTargetPosition);
    if (!weaponEquiped && distance <= brain.minDistanceToDraw) setDrawOrHolsterWeaponState(true);
}
void AIFireWeaponsSystemBrain::lookAtTarget(bool state) {
    mainFindObjectivesSystem->lookingAtTargetPosition = state;
    if (state) mainFindObjectivesSystem->lookAtCurrentPlaceToShoot();
}
void AIFireWeaponsSystemBrain::checkAttackState() {
    if (!attackEnabled || !insideMinDistanceToAttack || isAttackPaused() || !canUseAttackActive) return;
    if (!aimingWeapon) setAimWeaponState(true);
    playerWeaponsManager& arms = *mainPlayerWeaponsManager;
    const bool isRaised = arms.isAimingWeapons() && !arms.currentWeaponIsMoving();   // a turn to fire is not spent before
    if (!isRaised || !lastTimeFireWeaponAttackAtDistance.isOver(fireWeaponAttackRate)) return;
    lastTimeFireWeaponAttackAtDistance.setToBeat(fireWeaponAttackRate);
    if (weaponEquiped && mainFindObjectivesSystem->currentPathDistanceToTarget <= mainFindObjectivesSystem->minDistanceToShoot && mayShoot()) shootTarget();
}
bool AIFireWeaponsSystemBrain::mayShoot() {
    playerWeaponsManager& arms = *mainPlayerWeaponsManager;
    const bool isRaised = arms.canMove && arms.shootWeaponEnabled && arms.isPlayerCarringWeapon() && !arms.currentWeaponIsMoving();
    if (!isRaised || !arms.reloadingActionNotActive() || arms.isActionActiveInPlayer()) return false;
    return mainFindObjectivesSystem->checkIfMinimumAngleToAttack() && !sparesFriend();
}

// The weapon in hand

void AIFireWeaponsSystemBrain::noteWeapon() {
    const playerWeaponsManager& arms = *mainPlayerWeaponsManager;
    weaponEquiped = arms.isUsingWeapons() || arms.drawWhenItIsReady;
    aimingWeapon = arms.isAimingWeapons() || arms.aimWhenItIsReady;
}
void AIFireWeaponsSystemBrain::aimWhenReady() {
    playerWeaponsManager& arms = *mainPlayerWeaponsManager;
    if (!aimingWeapon && arms.currentWeaponWithHandsInPosition() && arms.isPlayerCarringWeapon() && !arms.currentWeaponIsMoving()) setAimWeaponState(true);
}
void AIFireWeaponsSystemBrain::setDrawOrHolsterWeaponState(bool state) {
    mainPlayerWeaponsManager->drawCurrentWeaponWhenItIsReady(state);
    if (!state) {
        setAimWeaponState(false);              // also if it is still on its way up
        mainPlayerWeaponsManager->keepWeaponAIInput();
    }
    weaponEquiped = state;
}
void AIFireWeaponsSystemBrain::setAimWeaponState(bool state) {
    if (showDebugPrint) logInformation(std::string("setting aim active state ") + (state ? "True" : "False"), this);
    if (!state) setShootWeaponState(false);
    if (std::exchange(aimingWeapon, state) == state) return;
    if (!state) return mainPlayerWeaponsManager->stopAimCurrentWeaponWhenItIsReady(true);
    mainPlayerWeaponsManager->aimCurrentWeaponWhenItIsReady(true);
    lastTimeFireWeaponAttackAtDistance.set();              // the first shot takes its time
}
/// Each pull is let go of a beat later: arrows and rockets fly only then.
void AIFireWeaponsSystemBrain::setShootWeaponState(bool state) {
    const bool held = std::exchange(triggerHeld, state);
    if (!held && !state) return;
    if (!held) lastTimeTriggerPulled.set();
    mainPlayerWeaponsManager->shootWeapon(state);
}
void AIFireWeaponsSystemBrain::updateInsideMinDistance(bool newInsideMinDistanceToAttack) {
    insideMinDistanceToAttack = newInsideMinDistanceToAttack;
    if (!insideMinDistanceToAttack) return stopAim();
    if (std::exchange(checkIfDrawWeaponActive, false) && !mainPlayerWeaponsManager->isPlayerCarringWeapon()) setDrawOrHolsterWeaponState(true);
}

// On and off

void AIFireWeaponsSystemBrain::setWeaponsSystemActiveState(bool state) {
    if (!weaponsSystemEnabled) return;
    weaponsSystemActive = state;
    if (!state) {
        resetStates();
        noteWeapon();
        setAimWeaponState(false);
    }
    checkEventsOnCombatStateChange(state);
    if (state && drawWeaponWhenAttackModeSelected && !mainPlayerWeaponsManager->isPlayerCarringWeapon()) setDrawOrHolsterWeaponState(true);
}
void AIFireWeaponsSystemBrain::checkEventsOnCombatStateChange(bool state) { if (useEventsOnCombatActive) (state ? eventOnCombatActive : eventOnCombatDeactivate)(); }
void AIFireWeaponsSystemBrain::resetBehaviorStates() {
    resetStates();
    checkIfDrawWeaponActive = true;
    noteWeapon();
    if (keepWeaponsIfNotTargetsToAttack && weaponEquiped) return setDrawOrHolsterWeaponState(false);
    setAimWeaponState(false);
}
