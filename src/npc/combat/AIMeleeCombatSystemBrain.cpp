#include "npc/combat/AIMeleeCombatSystemBrain.h"
#include "core/playerComponentsManager.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabbedObjectState.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/scene/rules.h"

static const advice fighters[] = {{[](const AIMeleeCombatSystemBrain& its) { return !its.attackEnabled; }, "he never strikes without \"attackEnabled\": true"}};

void AIMeleeCombatSystemBrain::updateAI() {
    if (!combatSystemActive) return;
    if (!weaponInfoStored && mainGrabbedObjectMeleeAttackSystem->carryingObject) {
        const auto& counted = mainGrabbedObjectMeleeAttackSystem->meleeAttackTypesAmount;
        if (!counted.empty()) meleeAttackTypesAmount = counted;
        weaponInfoStored = true;
    }
    endInTime();
    if (checkCurrentTargetState) watchTarget();
}
void AIMeleeCombatSystemBrain::updateMainMeleeBehavior() {
    if (!combatSystemActive || mainFindObjectivesSystem->paused || defend()) return;
    if (insideMinDistanceToMelee && canUseAttackActive && !isAttackPaused()) checkAttackState();
}
void AIMeleeCombatSystemBrain::updateInsideMinDistance(bool newInsideMinDistanceToMeleeValue) {
    insideMinDistanceToMelee = newInsideMinDistanceToMeleeValue;
    if (checkIfDrawMeleeWeaponActive) takeUpWeapon();
    if (!insideMinDistanceToMelee) return setAimMeleeWeaponState(false);
    if (std::exchange(checkIfDrawMeleeWeaponActive, false) && !mainGrabbedObjectMeleeAttackSystem->carryingObject) mainGrabbedObjectMeleeAttackSystem->drawOrKeepMeleeWeapon();
}
/// Who has no place for it let it fall to fight otherwise.
void AIMeleeCombatSystemBrain::takeUpWeapon() {
    if (!weaponBefore || mainGrabbedObjectMeleeAttackSystem->carryingObject) return;
    const sceneObject& weapon = weaponBefore->object();
    const bool liesThere = weapon.isActiveInScene() && !weapon.get<grabbedObjectState>();
    const auto hands = object().get<grabObjects>();
    if (hands && liesThere && distance(weapon.transform.position(), object().transform.position()) < 8) hands->grabPhysicalObjectExternally(&weaponBefore->object());
}

bool AIMeleeCombatSystemBrain::isStriking() const { return mainGrabbedObjectMeleeAttackSystem->attackInProcess; }
void AIMeleeCombatSystemBrain::holdBlock(bool state) { state ? mainGrabbedObjectMeleeAttackSystem->inputActivateBlock() : mainGrabbedObjectMeleeAttackSystem->inputDeactivateBlock(); }
/// Who has only one defence doesn't wait for the turn of the other.
bool AIMeleeCombatSystemBrain::mayPlan(defences which, const moment& last) const {
    const bool isItsTurn = currentActionPriority == static_cast<int>(which) || !(blockEnabled && rolls());
    return isItsTurn && !waitingRollActive && !waitingBlockActive && blowRhythm::mayPlan(which, last);
}
void AIMeleeCombatSystemBrain::planned() {
    blowRhythm::planned();
    drawPriority();
}

// Blows

void AIMeleeCombatSystemBrain::checkAttackState() {
    if (!attackEnabled) return;
    if (currentMeleeWeaponAtDistance) {
        setAimMeleeWeaponState(true);
        if (!lastTimeMeleeAttackAtDistance.isOver(meleeAttackAtDistanceRate)) return;
        lastTimeMeleeAttackAtDistance.setToBeat(meleeAttackAtDistanceRate);
        return eventToMeleeAttackAtDistance();
    }
    if (!mayStrike()) return;
    if (makeFullCombos && !waitingForFullComboComplete && !meleeAttackTypes.empty()) {
        waitingForFullComboComplete = true;
        currentAttackTypeIndex = drawnIndex(meleeAttackTypes);
        currentComboNameSelected = meleeAttackTypes[currentAttackTypeIndex];
        currentAttackIndex = 0;
    }
    if (!lastTimeAttack.isOver(currentRandomTimeToAttack)) return;
    waitingForFullComboComplete ? goOnWithCombo() : attackOnce();
    waitingForAttackActive = false;
}
void AIMeleeCombatSystemBrain::goOnWithCombo() {
    const auto type = static_cast<size_t>(currentAttackTypeIndex);
    if (type >= meleeAttackTypesAmount.size() || currentAttackIndex >= meleeAttackTypesAmount[type]) return endCombo();
    if (isStriking()) return;
    ++currentAttackIndex;
    strike(currentComboNameSelected);
}
void AIMeleeCombatSystemBrain::attackOnce() {
    if (!useRandomAttack && useAlwaysSameAttackType) return strike(sameAttackTypeName);
    if (meleeAttackTypes.empty() || !(useRandomAttack || alternateAttackTypes)) return;
    if (useRandomAttack) return strike(meleeAttackTypes[drawnIndex(meleeAttackTypes)]);
    const int next = currentAttackTypeToAlternateIndex;
    currentAttackTypeToAlternateIndex = (next + 1) % static_cast<int>(meleeAttackTypes.size());
    strike(meleeAttackTypes[next]);
}
void AIMeleeCombatSystemBrain::strike(const std::string& attackType) {
    lastTimeAttack.setToBeat(currentRandomTimeToAttack);
    useAttack(attackType);
}
void AIMeleeCombatSystemBrain::useAttack(const std::string& attackType) {
    trace("use attack" + attackType);
    mainGrabbedObjectMeleeAttackSystem->activateGrabbedObjectMeleeAttack(attackType);
}

// The foe's blows

/// The first foe whom it could watch, until he is gone.
void AIMeleeCombatSystemBrain::watchTarget() {
    if (!targetGrabbedObjectMeleeAttackSystem) {
        currentTarget = mainFindObjectivesSystem->targetToAttack;
        targetGrabbedObjectMeleeAttackSystem = partOf(currentTarget, &playerComponentsManager::mainGrabbedObjectMeleeAttackSystem);
    }
    const bool attacked = std::exchange(targetCurrentlyAttacking, targetGrabbedObjectMeleeAttackSystem && targetGrabbedObjectMeleeAttackSystem->attackInProcess);
    if (!activateBlockIfTargetAttack) return;
    if (targetCurrentlyAttacking && !attacked) reacts = probabilityToActiveBlockIfTargetAttack >= static_cast<float>(randomInt(0, 100));
    if (!mainFindObjectivesSystem->paused) answerBlow();
}
void AIMeleeCombatSystemBrain::answerBlow() {
    if (currentWaitTimeToActivateBlockIfTargetAttack > 0) {
        if (!lastTimeBlockActiveFromAttack.isOver(currentWaitTimeToActivateBlockIfTargetAttack) || !lastTimeBlockActive.isOver(currentBlockDuration)) return;
        trace("can block again");
        currentWaitTimeToActivateBlockIfTargetAttack = 0;
    }
    if (!waitingToActivateBlockFromAttack) {
        if (!targetCurrentlyAttacking || !reacts || blockActive) return;
        trace("target attacking");
        waitingToActivateBlockFromAttack = true;
        lastTimeWaitingToActivateBlockFromAttack.set();
    }
    if (!lastTimeWaitingToActivateBlockFromAttack.isOver(reactionTimeToActiveBlockIfTargetAttack)) return;
    waitingToActivateBlockFromAttack = false;
    const bool isFree = targetCurrentlyAttacking && lastTimeAttack.isOver(0.2f) && (!rolls() || lastTimeRollActive.isOver(1));
    if (!insideMinDistanceToMelee || !isFree) return trace("block can't be activated");
    trace("block can be activated");
    resetStates();
    currentBlockDuration = drawn(randomBlockDurationIfTargetAttack);
    currentWaitTimeToActivateBlockIfTargetAttack = drawn(randomWaitTimeToActivateBlockIfTargetAttack);
    lastTimeBlockActiveFromAttack.set();
    raiseBlock();
}

// A weapon that reaches far

void AIMeleeCombatSystemBrain::setCurrentMeleeWeaponAtDistanceState(bool state) {
    currentMeleeWeaponAtDistance = state;
    if (!state) setAimMeleeWeaponState(false);
}
void AIMeleeCombatSystemBrain::setAimMeleeWeaponState(bool state) {
    if (std::exchange(aimingMeleeWeapon, state) == state) return;
    if (state) lastTimeMeleeAttackAtDistance.set();
    (state ? eventToStartAimMeleeWeapon : eventToStopAimMeleeWeapon)();
}

// On and off

void AIMeleeCombatSystemBrain::setCombatSystemActiveState(bool state) {
    if (!combatSystemEnabled) return;
    combatSystemActive = state;
    if (state) drawPriority();
    else {
        resetStates();
        setAimMeleeWeaponState(false);
    }
    checkEventsOnCombatStateChange(state);
}
void AIMeleeCombatSystemBrain::checkEventsOnCombatStateChange(bool state) { if (useEventsOnCombatActive) (state ? eventOnCombatActive : eventOnCombatDeactivate)(); }
void AIMeleeCombatSystemBrain::setPauseRollState(bool state) {
    rollPaused = state;
    if (!state) return;
    waitingRollActive = false;
    lastTimeRollActive.forget();
}
void AIMeleeCombatSystemBrain::resetStates() {
    blowRhythm::resetStates();
    drawPriority();
}
void AIMeleeCombatSystemBrain::resetBehaviorStates() {
    resetStates();
    waitingForAttackActive = waitingForFullComboComplete = waitingToActivateBlockFromAttack = false;
    currentRandomTimeToFullCombo = 0;
    checkIfDrawMeleeWeaponActive = true;
    if (mainGrabbedObjectMeleeAttackSystem->carryingObject) weaponBefore = mainGrabbedObjectMeleeAttackSystem->currentGrabPhysicalObjectMeleeAttackSystem;
    setAimMeleeWeaponState(false);
}
