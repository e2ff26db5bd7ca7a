#include "npc/combat/AICloseCombatSystemBrain.h"
#include "blocks/named.h"
#include "core/MVX_Utils.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "npc/brain/findObjectivesSystem.h"

void AICloseCombatSystemBrain::updateMainCloseCombatBehavior() {
    if (!closeCombatSystemActive || mainFindObjectivesSystem->paused || tryDefend()) return;
    MVX_Utils::keepMeleeWeaponGrabbed(&object());  // fists need free hands
    mainCloseCombatSystem->setCurrentPlayerMode(true);
    if (insideMinDistanceToMelee && canUseAttackActive && !checkIfAttackPaused()) AICloseCombatAttack();
}

bool AICloseCombatSystemBrain::isAttacking() const { return mainCloseCombatSystem->combatPlaying; }

void AICloseCombatSystemBrain::setBlocking(bool state) { mainCloseCombatSystem->inputSetBlockState(state); }

// The next attack

void AICloseCombatSystemBrain::AICloseCombatAttack() {
    if (maxTimeToResetAttacksState > 0 && lastTimeAttack.hasElapsed(maxTimeToResetAttacksState)) {
        logDebug("Reset attacks info after max wait time");
        abandonCombo();
    }
    if (currentComboInProcess && !isOfCurrentStyle(currentComboInProcess)) {  // it can't be used any more
        currentComboInProcess = nullptr;
        abandonCombo();
    }
    if (!ensureAttackScheduled()) return;
    const float wait = currentMinWaitTimeToNextAttack > 0 ? currentMinWaitTimeToNextAttack : currentRandomTimeToAttack;
    canActivateAttack = lastTimeAttack.hasElapsed(wait);
    if (canActivateAttack)
        logDebug("Time since last attack " + toText(wait) + " " + toText(static_cast<float>(lastTimeAttack.elapsed()) - wait));
    if (makeFullCombos && !waitingForFullComboComplete) chooseFullCombo();
    if (!canActivateAttack) return;
    if (std::exchange(checkComboCompleteState, false)) {
        logDebug("CURRENT COMBO " + currentComboNameSelected + " COMPLETED\n\n");
        currentMinWaitTimeToNextAttack = 0;
        return onComboFinished();
    }
    if (!(waitingForFullComboComplete ? tryContinueCombo() : tryAttackOnce())) return;
    lastTimeAttack.advanceToDueTime(wait);
    waitingForAttackActive = false;
}

void AICloseCombatSystemBrain::chooseFullCombo() {
    waitingForFullComboComplete = true;
    const combo found = randomCombo();
    if (!found) return;
    currentComboInProcess = found;
    currentComboNameSelected = found->Name;
    logDebug("Combo selected " + currentComboNameSelected);
}

bool AICloseCombatSystemBrain::tryContinueCombo() {
    if (!currentComboInProcess) return true;
    const auto& attacks = currentComboInProcess->combatAttackInfoList;
    const int next = currentComboInProcess->currentAttackIndex, count = static_cast<int>(attacks.size());
    if (next > 0 && next >= count) {
        logDebug("Combo complete");
        checkComboCompleteState = true;
        return false;
    }
    logDebug("Current Attack index: " + toText(next));
    if (next < count) currentMinWaitTimeToNextAttack = attacks[next]->minTimeToPlayNextAttack + 0.08f;
    activateAttack(currentComboNameSelected);
    logDebug("Next attack will wait " + toText(currentMinWaitTimeToNextAttack) + " seconds");
    return true;
}

bool AICloseCombatSystemBrain::tryAttackOnce() {
    if (!useRandomAttack && useAlwaysSameAttackType) return activateAttack(sameAttackTypeName), true;
    if (!useRandomAttack && !alternateAttackTypes) return true;
    if (isAttacking()) return false;  // another combo would interrupt this one
    const combo chosen = useRandomAttack ? randomCombo() : nextCombo();
    if (chosen) activateAttack(chosen->Name);
    return chosen != nullptr;
}

void AICloseCombatSystemBrain::activateAttack(const std::string& attackName) {
    logDebug("Attack to use from BRAIN" + attackName);
    logDebug("\n");
    mainCloseCombatSystem->useAttack(attackName);
}

bool AICloseCombatSystemBrain::isOfCurrentStyle(const combo& candidate) const {
    return candidate->combatTypeID == mainCloseCombatSystem->combatTypeID;
}

AICloseCombatSystemBrain::combo AICloseCombatSystemBrain::randomCombo() const {
    auto usable = mainCloseCombatSystem->combatTypeInfoList;
    std::erase_if(usable, [&](const combo& c) { return !isOfCurrentStyle(c); });
    return usable.empty() ? nullptr : usable[randomIntBelow(0, static_cast<int>(usable.size()))];
}

AICloseCombatSystemBrain::combo AICloseCombatSystemBrain::nextCombo() {
    const auto& all = mainCloseCombatSystem->combatTypeInfoList;
    const int next = nextIndexWhere(all, currentAttackTypeToAlternateIndex - 1, [&](const combo& c) { return isOfCurrentStyle(c); });
    if (next < 0) return nullptr;
    currentAttackTypeToAlternateIndex = (next + 1) % static_cast<int>(all.size());
    return all[next];
}

// On and off

void AICloseCombatSystemBrain::setCloseCombatSystemActiveState(bool state) {
    if (std::exchange(closeCombatSystemActive, state) == state) return;
    waitingForFullComboComplete = false;
    if (!state) resetStates();
    checkEventsOnStateChange(state);
}

void AICloseCombatSystemBrain::checkEventsOnStateChange(bool state) {
    if (useEventsOnStateChange) (state ? evenOnStateEnabled : eventOnStateDisabled)();
}

void AICloseCombatSystemBrain::setBlockEnabledState(bool state) {
    blockEnabled = state;
    if (!state) resetBlockState();
}

void AICloseCombatSystemBrain::setRollEnabledState(bool state) {
    rollEnabled = state;
    if (!state) resetRollState();
}

void AICloseCombatSystemBrain::abandonCombo() {
    waitingForAttackActive = waitingForFullComboComplete = false;
    currentMinWaitTimeToNextAttack = 0;
}

void AICloseCombatSystemBrain::resetBehaviorStates() {
    resetStates();
    abandonCombo();
    checkComboCompleteState = false;
    currentRandomTimeToFullCombo = 0;
    mainCloseCombatSystem->setCurrentPlayerMode(false);
}
