#include "npc/combat/AIFireWeaponsSystemBrain.h"
#include "npc/brain/findObjectivesSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void AIFireWeaponsSystemBrain::updateAI() {
    if (!weaponsSystemActive) return;
    AIPaused = mainFindObjectivesSystem->paused;
    if (AIPaused) return;
    readWeaponState();
    endFinishedSidestep();
    if (lastTimeTriggerPulled.hasElapsed(fireWeaponAttackRate)) setShootWeaponState(false);
    updateWeaponSearch();
}

void AIFireWeaponsSystemBrain::updateMainFireWeaponsBehavior() {
    if (!weaponsSystemActive || AIPaused || tryDefend()) return;
    if (!characterHasWeapons) return handleUnarmed();
    mainFindObjectivesSystem->attackTargetDirectly ? attackInPlace() : aimWithinRange();
    checkAttackState();
}

/// The enemy can't be reached on foot, but is visible.
void AIFireWeaponsSystemBrain::attackInPlace() {
    setLookingAtTarget(true);
    if (!weaponEquiped) setDrawOrHolsterWeaponState(true);
    else if (!aimingWeapon) aimIfReady();
    else if (canShoot()) shootTarget();
}

void AIFireWeaponsSystemBrain::aimWithinRange() {
    const findObjectivesSystem& brain = *mainFindObjectivesSystem;
    const float distance = brain.currentPathDistanceToTarget;
    if (distance <= brain.minDistanceToAim) {
        aimIfReady();
        setLookingAtTarget(true);
    } else if (distance >= brain.minDistanceToAim + 1.5f) {
        stopAim();
        setLookingAtTarget(false);
    } else setLookingAtTarget(brain.lookingAtTargetPosition);
    if (!weaponEquiped && distance <= brain.minDistanceToDraw) setDrawOrHolsterWeaponState(true);
}

void AIFireWeaponsSystemBrain::setLookingAtTarget(bool state) {
    mainFindObjectivesSystem->lookingAtTargetPosition = state;
    if (state) mainFindObjectivesSystem->lookAtCurrentPlaceToShoot();
}

void AIFireWeaponsSystemBrain::checkAttackState() {
    if (!attackEnabled || !insideMinDistanceToAttack || checkIfAttackPaused() || !canUseAttackActive) return;
    if (!aimingWeapon) setAimWeaponState(true);
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    const bool isReadyToFire = weapons.isAimingWeapons() && !weapons.currentWeaponIsMoving();  // else no shot is due
    if (!isReadyToFire || !lastTimeFireWeaponAttackAtDistance.hasElapsed(fireWeaponAttackRate)) return;
    lastTimeFireWeaponAttackAtDistance.advanceToDueTime(fireWeaponAttackRate);
    if (weaponEquiped && mainFindObjectivesSystem->currentPathDistanceToTarget <= mainFindObjectivesSystem->minDistanceToShoot
            && canShoot())
        shootTarget();
}

bool AIFireWeaponsSystemBrain::canShoot() {
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    const bool canFire =
            weapons.canMove && weapons.shootWeaponEnabled && weapons.isPlayerCarringWeapon() && !weapons.currentWeaponIsMoving();
    if (!canFire || !weapons.reloadingActionNotActive() || weapons.isActionActiveInPlayer()) return false;
    return mainFindObjectivesSystem->checkIfMinimumAngleToAttack() && !noteFriendInWay();
}

// The weapon in hand

void AIFireWeaponsSystemBrain::readWeaponState() {
    const playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    weaponEquiped = weapons.isUsingWeapons() || weapons.drawWhenItIsReady;
    aimingWeapon = weapons.isAimingWeapons() || weapons.aimWhenItIsReady;
}

void AIFireWeaponsSystemBrain::aimIfReady() {
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    if (!aimingWeapon && weapons.currentWeaponWithHandsInPosition() && weapons.isPlayerCarringWeapon() && !weapons.currentWeaponIsMoving())
        setAimWeaponState(true);
}

void AIFireWeaponsSystemBrain::setDrawOrHolsterWeaponState(bool state) {
    mainPlayerWeaponsManager->drawCurrentWeaponWhenItIsReady(state);
    if (!state) {
        setAimWeaponState(false);  // also while still being raised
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
    lastTimeFireWeaponAttackAtDistance.setToNow();  // delays the first shot
}

/// Each pull is released a moment later: some weapons fire only then.
void AIFireWeaponsSystemBrain::setShootWeaponState(bool state) {
    const bool wasHeld = std::exchange(triggerHeld, state);
    if (!wasHeld && !state) return;
    if (!wasHeld) lastTimeTriggerPulled.setToNow();
    mainPlayerWeaponsManager->shootWeapon(state);
}

void AIFireWeaponsSystemBrain::updateInsideMinDistance(bool newInsideMinDistanceToAttack) {
    insideMinDistanceToAttack = newInsideMinDistanceToAttack;
    if (!insideMinDistanceToAttack) return stopAim();
    if (std::exchange(checkIfDrawWeaponActive, false) && !mainPlayerWeaponsManager->isPlayerCarringWeapon())
        setDrawOrHolsterWeaponState(true);
}

// On and off

void AIFireWeaponsSystemBrain::setWeaponsSystemActiveState(bool state) {
    if (!weaponsSystemEnabled) return;
    weaponsSystemActive = state;
    if (!state) {
        resetStates();
        readWeaponState();
        setAimWeaponState(false);
    }
    checkEventsOnCombatStateChange(state);
    if (state && drawWeaponWhenAttackModeSelected && !mainPlayerWeaponsManager->isPlayerCarringWeapon()) setDrawOrHolsterWeaponState(true);
}

void AIFireWeaponsSystemBrain::checkEventsOnCombatStateChange(bool state) {
    if (useEventsOnCombatActive) (state ? eventOnCombatActive : eventOnCombatDeactivate)();
}

void AIFireWeaponsSystemBrain::resetBehaviorStates() {
    resetStates();
    checkIfDrawWeaponActive = true;
    readWeaponState();
    if (keepWeaponsIfNotTargetsToAttack && weaponEquiped) return setDrawOrHolsterWeaponState(false);
    setAimWeaponState(false);
}
