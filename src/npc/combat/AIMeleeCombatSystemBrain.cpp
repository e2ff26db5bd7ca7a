/*
 * Decides when an NPC blocks, rolls, strikes or aims its melee weapon, and passes the blows on to
 * mainGrabbedObjectMeleeAttackSystem by name. updateAI() does the upkeep: it ends defences whose
 * time is up and watches the enemy's attacks. fight() then lets a defence take precedence over a
 * blow. updateInsideMinDistance() supplies the range flag that both paths read and gets the weapon
 * into the hand. Nearly all timing rests on timestamps compared with waits drawn at random, so the
 * order of stamping and resetting matters.
 */
#include "npc/combat/AIMeleeCombatSystemBrain.h"
#include "core/playerComponentsManager.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabbedObjectState.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/scene/rules.h"

// The test mirrors checkAttackState(), which returns at once while attackEnabled is off. Defending
// goes on regardless.
static const advice fighters[] = {
        {[](const AIMeleeCombatSystemBrain& brain) { return !brain.attackEnabled; }, "he never strikes without \"attackEnabled\": true"}};

void AIMeleeCombatSystemBrain::updateAI() {
    if (!combatSystemActive) return;
    if (!weaponInfoStored && mainGrabbedObjectMeleeAttackSystem->carryingObject) {
        const auto& weaponAttackCounts = mainGrabbedObjectMeleeAttackSystem->meleeAttackTypesAmount;
        // A weapon that brings no counts leaves the configured ones in place.
        if (!weaponAttackCounts.empty()) meleeAttackTypesAmount = weaponAttackCounts;
        weaponInfoStored = true;
    }
    // This is what lowers a block when its duration is over; fight() merely raises it. It has to
    // run on updates without a fight, too.
    endFinishedDefence();
    if (checkCurrentTargetState) reactToTarget();
}

void AIMeleeCombatSystemBrain::updateMainMeleeBehavior() {
    // A defence uses up the whole update: no blow starts during a block or a sidestep, or shortly
    // after a roll.
    if (!combatSystemActive || mainFindObjectivesSystem->paused || tryDefend()) return;
    if (insideMinDistanceToMelee && canUseAttackActive && !checkIfAttackPaused()) checkAttackState();
}

void AIMeleeCombatSystemBrain::updateInsideMinDistance(bool newInsideMinDistanceToMeleeValue) {
    insideMinDistanceToMelee = newInsideMinDistanceToMeleeValue;
    // Comes before the range test, so a dropped weapon can be fetched while the enemy is still far
    // off.
    if (checkIfDrawMeleeWeaponActive) retrieveWeapon();
    if (!insideMinDistanceToMelee) return setAimMeleeWeaponState(false);
    // The exchange allows one draw per interruption; resetBehaviorStates() sets the flag again.
    // While the enemy is out of range the flag survives, and the draw waits.
    if (std::exchange(checkIfDrawMeleeWeaponActive, false) && !mainGrabbedObjectMeleeAttackSystem->carryingObject)
        mainGrabbedObjectMeleeAttackSystem->drawOrKeepMeleeWeapon();
}

/// Picks up a weapon that it dropped to fight otherwise.
void AIMeleeCombatSystemBrain::retrieveWeapon() {
    if (!weaponToRetrieve || mainGrabbedObjectMeleeAttackSystem->carryingObject) return;
    const sceneObject& weapon = weaponToRetrieve->object();
    // A weapon with a grabbedObjectState counts as held by somebody and is left alone.
    const bool isLyingAround = weapon.isActiveInScene() && !weapon.get<grabbedObjectState>();
    const auto grabber = object().get<grabObjects>();
    if (grabber && isLyingAround && distance(weapon.transform.position(), object().transform.position()) < 8)
        grabber->grabPhysicalObjectExternally(&weaponToRetrieve->object());
}

bool AIMeleeCombatSystemBrain::isAttacking() const { return mainGrabbedObjectMeleeAttackSystem->attackInProcess; }

void AIMeleeCombatSystemBrain::setBlocking(bool state) {
    state ? mainGrabbedObjectMeleeAttackSystem->inputActivateBlock() : mainGrabbedObjectMeleeAttackSystem->inputDeactivateBlock();
}

/// Block and roll take turns if it can do both.
bool AIMeleeCombatSystemBrain::canScheduleDefence(defence which, const timestamp& lastDefenceTime) const {
    // With both defences possible, only the one in currentActionPriority may be planned: at 2 a
    // block is refused and a roll passes. If just one is possible, it has the turn whatever the
    // number says.
    const bool isItsTurn = currentActionPriority == static_cast<int>(which) || !(blockEnabled && canRoll());
    return isItsTurn && !waitingRollActive && !waitingBlockActive && closeRangeCombatBrain::canScheduleDefence(which, lastDefenceTime);
}

void AIMeleeCombatSystemBrain::onDefenceScheduled() {
    closeRangeCombatBrain::onDefenceScheduled();
    // The draw gives 1 or 2 at random, so the same defence can come up twice running.
    pickNextDefence();
}

// Blows

void AIMeleeCombatSystemBrain::checkAttackState() {
    if (!attackEnabled) return;
    if (currentMeleeWeaponAtDistance) {
        // The first call that raises the weapon also starts the clock, so with a rate of 2 the
        // first ranged attack comes 2 seconds later. Further calls find it aimed already and leave
        // the clock alone.
        setAimMeleeWeaponState(true);
        if (!lastTimeMeleeAttackAtDistance.hasElapsed(meleeAttackAtDistanceRate)) return;
        lastTimeMeleeAttackAtDistance.advanceToDueTime(meleeAttackAtDistanceRate);
        return eventToMeleeAttackAtDistance();
    }
    if (!ensureAttackScheduled()) return;
    // A combo is chosen once and kept over many calls, until onComboFinished() clears the flag.
    // Without any attack types none begins, and attackOnce() decides.
    if (makeFullCombos && !waitingForFullComboComplete && !meleeAttackTypes.empty()) {
        waitingForFullComboComplete = true;
        currentAttackTypeIndex = randomIndexExceptLast(meleeAttackTypes);
        currentComboNameSelected = meleeAttackTypes[currentAttackTypeIndex];
        currentAttackIndex = 0;
    }
    if (!lastTimeAttack.hasElapsed(currentRandomTimeToAttack)) return;
    waitingForFullComboComplete ? continueCombo() : attackOnce();
    // Lets ensureAttackScheduled() draw a new random wait, even if continueCombo() was just
    // waiting for a running attack.
    waitingForAttackActive = false;
}

// Strikes at most once per call and counts the strikes against the amount for the chosen type.
// With an amount of 3 it strikes at index 0, 1 and 2; the next pass finds 3 >= 3 and finishes. A
// type without an entry in the amounts finishes without a strike.
void AIMeleeCombatSystemBrain::continueCombo() {
    const auto typeIndex = static_cast<size_t>(currentAttackTypeIndex);
    if (typeIndex >= meleeAttackTypesAmount.size() || currentAttackIndex >= meleeAttackTypesAmount[typeIndex]) return onComboFinished();
    if (isAttacking()) return;
    ++currentAttackIndex;
    strike(currentComboNameSelected);
}

void AIMeleeCombatSystemBrain::attackOnce() {
    // Comes before the test for an empty list, because a fixed attack name does not need the list.
    if (!useRandomAttack && useAlwaysSameAttackType) return strike(sameAttackTypeName);
    if (meleeAttackTypes.empty() || !(useRandomAttack || alternateAttackTypes)) return;
    if (useRandomAttack) return strike(meleeAttackTypes[randomIndexExceptLast(meleeAttackTypes)]);
    const int next = currentAttackTypeToAlternateIndex;
    // Wraps round: with three types the index goes 0, 1, 2, 0. The list cannot be empty here, so
    // the remainder is defined.
    currentAttackTypeToAlternateIndex = (next + 1) % static_cast<int>(meleeAttackTypes.size());
    strike(meleeAttackTypes[next]);
}

void AIMeleeCombatSystemBrain::strike(const std::string& attackType) {
    // Waits between blows count from this stamp. A direct call of useAttack() leaves it untouched.
    lastTimeAttack.advanceToDueTime(currentRandomTimeToAttack);
    useAttack(attackType);
}

void AIMeleeCombatSystemBrain::useAttack(const std::string& attackType) {
    logDebug("use attack" + attackType);
    mainGrabbedObjectMeleeAttackSystem->activateGrabbedObjectMeleeAttack(attackType);
}

// The enemy's attacks

/// Keeps the first suitable target until it is destroyed.
void AIMeleeCombatSystemBrain::reactToTarget() {
    if (!targetGrabbedObjectMeleeAttackSystem) {
        currentTarget = mainFindObjectivesSystem->targetToAttack;
        targetGrabbedObjectMeleeAttackSystem = partOf(currentTarget, &playerComponentsManager::mainGrabbedObjectMeleeAttackSystem);
    }
    const bool wasAttacking = std::exchange(targetCurrentlyAttacking,
            targetGrabbedObjectMeleeAttackSystem && targetGrabbedObjectMeleeAttackSystem->attackInProcess);
    if (!activateBlockIfTargetAttack) return;
    // The chance is drawn when an attack begins, not on each update; repeated draws would make a
    // block almost certain during a long attack. At 100 each draw from 0 to 99 passes.
    if (targetCurrentlyAttacking && !wasAttacking)
        willBlockAttack = probabilityToActiveBlockIfTargetAttack >= static_cast<float>(randomIntBelow(0, 100));
    if (!mainFindObjectivesSystem->paused) updateReactiveBlock();
}

// Goes through three stages over several updates: the pause since the last such block, the
// reaction time, then the block itself. It works without blockEnabled, which the random blocks
// need.
void AIMeleeCombatSystemBrain::updateReactiveBlock() {
    if (currentWaitTimeToActivateBlockIfTargetAttack > 0) {
        // Lowering a block stamps lastTimeBlockActive again. With a duration of 2 and a wait of 3,
        // a block raised at 0 and lowered at 2 allows the next at 4, not at 3.
        if (!lastTimeBlockActiveFromAttack.hasElapsed(currentWaitTimeToActivateBlockIfTargetAttack)
                || !lastTimeBlockActive.hasElapsed(currentBlockDuration))
            return;
        logDebug("can block again");
        currentWaitTimeToActivateBlockIfTargetAttack = 0;
    }
    if (!waitingToActivateBlockFromAttack) {
        if (!targetCurrentlyAttacking || !willBlockAttack || blockActive) return;
        logDebug("target attacking");
        waitingToActivateBlockFromAttack = true;
        lastTimeWaitingToActivateBlockFromAttack.setToNow();
    }
    if (!lastTimeWaitingToActivateBlockFromAttack.hasElapsed(reactionTimeToActiveBlockIfTargetAttack)) return;
    // Cleared before the checks, so a refused block can start a new reaction time if the attack is
    // still going on.
    waitingToActivateBlockFromAttack = false;
    const bool canBlock = targetCurrentlyAttacking && lastTimeAttack.hasElapsed(0.2f) && (!canRoll() || lastTimeRollActive.hasElapsed(1));
    if (!insideMinDistanceToMelee || !canBlock) return logDebug("block can't be activated");
    logDebug("block can be activated");
    // Must precede raiseBlock(): it drops planned dodges and ends a sidestep, but it also lowers
    // any block.
    resetStates();
    currentBlockDuration = randomIn(randomBlockDurationIfTargetAttack);
    currentWaitTimeToActivateBlockIfTargetAttack = randomIn(randomWaitTimeToActivateBlockIfTargetAttack);
    lastTimeBlockActiveFromAttack.setToNow();
    raiseBlock();
}

// Ranged melee weapons

void AIMeleeCombatSystemBrain::setCurrentMeleeWeaponAtDistanceState(bool state) {
    currentMeleeWeaponAtDistance = state;
    // Only leaving this mode acts at once. On entering it, checkAttackState() raises the weapon
    // when an attack is allowed.
    if (!state) setAimMeleeWeaponState(false);
}

void AIMeleeCombatSystemBrain::setAimMeleeWeaponState(bool state) {
    // Returns if nothing changes, so each event fires once per raising or lowering.
    if (std::exchange(aimingMeleeWeapon, state) == state) return;
    if (state) lastTimeMeleeAttackAtDistance.setToNow();
    (state ? eventToStartAimMeleeWeapon : eventToStopAimMeleeWeapon)();
}

// On and off

void AIMeleeCombatSystemBrain::setCombatSystemActiveState(bool state) {
    if (!combatSystemEnabled) return;
    combatSystemActive = state;
    if (state) pickNextDefence();
    else {
        // updateAI() returns early once the system is inactive and would no longer end a block or
        // sidestep, so both are ended here.
        resetStates();
        setAimMeleeWeaponState(false);
    }
    checkEventsOnCombatStateChange(state);
}

void AIMeleeCombatSystemBrain::checkEventsOnCombatStateChange(bool state) {
    if (useEventsOnCombatActive) (state ? eventOnCombatActive : eventOnCombatDeactivate)();
}

void AIMeleeCombatSystemBrain::setPauseRollState(bool state) {
    rollPaused = state;
    if (!state) return;
    // A roll planned before the pause is dropped; otherwise it could go off as soon as the pause
    // is over.
    waitingRollActive = false;
    lastTimeRollActive.clear();
}

void AIMeleeCombatSystemBrain::resetStates() {
    closeRangeCombatBrain::resetStates();
    pickNextDefence();
}

void AIMeleeCombatSystemBrain::resetBehaviorStates() {
    resetStates();
    waitingForAttackActive = waitingForFullComboComplete = waitingToActivateBlockFromAttack = false;
    currentRandomTimeToFullCombo = 0;
    checkIfDrawMeleeWeaponActive = true;
    // With empty hands the weapon remembered earlier stays, so a second interruption does not
    // forget it.
    if (mainGrabbedObjectMeleeAttackSystem->carryingObject)
        weaponToRetrieve = mainGrabbedObjectMeleeAttackSystem->currentGrabPhysicalObjectMeleeAttackSystem;
    setAimMeleeWeaponState(false);
}
