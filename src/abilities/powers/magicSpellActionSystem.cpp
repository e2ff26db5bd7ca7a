/*
 * Casts spells from a list, one per accepted press. A press runs through a row of refusals, picks
 * an entry, pays for it and starts two routines: one keeps the attack marked as in process for its
 * duration, the other raises the effect after a delay of its own. Index, current spell and two
 * timestamps last between presses and decide which spell comes next and how soon. Casting needs
 * the mode to be on; its switch places holds on the player controller and later drops them
 * together.
 */
#include "abilities/powers/magicSpellActionSystem.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/assignMissing.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/remoteEventSystem.h"

using held = playerController::held;

void magicSpellActionSystem::start() { assignMissing(object(), mainOtherPowers, mainPlayerController, mainRemoteEventSystem); }

bool magicSpellActionSystem::playerIsBusy() const { return mainPlayerController && mainPlayerController->playerIsBusy(); }

// A spell

bool magicSpellActionSystem::isTooEarly() const {
    // The delay belongs to the spell cast last: with 2 there, a press 1.5 seconds after its start
    // is refused. Before the first cast nothing is current, so nothing holds it back.
    return currentMagicSpellActionInfo && lastTimeAttackActive.elapsed() < currentMagicSpellActionInfo->minDelayBeforeNextAttack;
}

/// The last spell's action may last longer than the spell.
bool magicSpellActionSystem::isSpellActionPlaying() const {
    const auto lastSpell = currentMagicSpellActionInfo;
    // An empty action name is ruled out, since it would equal an empty answer from the controller
    // and count as playing.
    if (!mainPlayerController || !lastSpell || !lastSpell->useCustomAction || lastSpell->customActionName.empty()) return false;
    return mainPlayerController->getCurrentActionName() == lastSpell->customActionName;
}

void magicSpellActionSystem::useMagicSpell(const std::string& magicTypeName) {
    logDebug("input activated");
    if (!magicSystemActive || playerIsBusy() || magicSpellActionInfoList.empty() || isTooEarly()) return;
    // in a roll it would cost energy and do nothing
    if (!attackInProcess && !isSpellActionPlaying() && mainPlayerController && !mainPlayerController->canPlayerMove()) return;
    // Both values are copied here, before the reset and the selection below change them. A refusal
    // puts them back, so the refused spell stays next in line and `isTooEarly` keeps measuring by
    // the spell that was really cast.
    const auto refuse = [&, index = currentAttackIndex, last = currentMagicSpellActionInfo](const char* reason) {
        currentAttackIndex = index;
        currentMagicSpellActionInfo = last;
        mainOtherPowers->reportNothingDone(reason);
    };
    if (resetIndexIfNotAttackAfterDelay && !attackInProcess && lastTimeAttackComplete.hasElapsed(delayToResetIndexAfterAttack))
        currentAttackIndex = 0;
    if (useAttackTypes && !selectNextOfType(magicTypeName)) return;
    if (!useAttackTypes) currentMagicSpellActionInfo = magicSpellActionInfoList[currentAttackIndex];
    const auto spell = currentMagicSpellActionInfo;
    if (const auto stats = mainOtherPowers ? mainOtherPowers->playerStatsManager : nullptr;
            stats && stats->isStatOnMaxAmount(spell->statToFill))
        return refuse("Not needed now");
    // 20 energy with a multiplier of 0.5 costs 10. A cost of 0 skips the check as well, so such a
    // spell works with an empty pool.
    const float cost = useEnergyOnMagic ? spell->energyAmountUsed * generalEnergyUseMultiplier : 0;
    if (cost > 0 && mainOtherPowers) {
        // one spell may leave a debt, the next one waits until it is paid
        if (!mainOtherPowers->isThereEnergy()) return refuse(otherPowers::notEnoughEnergy);
        mainOtherPowers->usePowerBar(cost);
    }
    // Nothing can refuse the spell any more. Each routine gets it as an argument, since
    // `currentMagicSpellActionInfo` may already be another one when the wait ends.
    magicRoutine = activateMagicSpellAction(spell);
    magicEventRoutine = activateMagicSpellEvent(spell);
    if (!useAttackTypes) setNextAttackIndex();
}

/// The next one of that type. A single one doesn't interrupt itself.
bool magicSpellActionSystem::selectNextOfType(const std::string& magicTypeName) {
    logDebug("attack all conditions checked");
    const auto& spells = magicSpellActionInfoList;
    const auto hasType = [&](const auto& spell) { return spell->magicTypeName == magicTypeName; };
    if (std::ranges::count_if(spells, hasType) == 1 && (attackInProcess || lastTimeAttackComplete.elapsed() < 0.4)) {
        logDebug("just one attack type available and it is in process, avoiding to play it again");
        return false;
    }
    // The index moves on before the type is tested, so the next press searches behind the spell
    // found. With fire, ice, fire in order and index 0, the first press for fire takes entry 0;
    // the second passes entry 1 and takes entry 2, which brings the index back to 0.
    for (std::size_t i = 0; i <= spells.size(); ++i) {
        currentMagicSpellActionInfo = spells[currentAttackIndex];
        setNextAttackIndex();
        if (hasType(currentMagicSpellActionInfo)) return true;
    }
    return false;
}

/// A random draw leaves out the last spell on purpose.
void magicSpellActionSystem::setNextAttackIndex() {
    const int count = static_cast<int>(magicSpellActionInfoList.size());
    // In order, three spells give 0, 1, 2, 0. An empty list gives 0 there instead of dividing by
    // zero.
    currentAttackIndex = useRandomAttackIndex ? randomIntBelow(0, count - 1) : count > 0 ? (currentAttackIndex + 1) % count : 0;
}

routine magicSpellActionSystem::activateMagicSpellAction(shared<magicSpellActionInfo> spell) {
    checkEventsOnAttack(true);
    lastTimeAttackActive.setToNow();
    attackInProcess = true;
    if (spell->useRemoteEvent) remoteEventSystem::callEvents(mainRemoteEventSystem, spell->remoteEventNameList);
    if (spell->useCustomAction && mainPlayerController) {
        mainPlayerController->activateCustomAction(spell->customActionName);
        logDebug("attack activated :" + mainPlayerController->getCurrentActionName());
    }
    // A stop during this wait skips the lines after it, so `letGo` sets the end time and calls
    // `resumeState` itself.
    co_await seconds(spell->attackDuration);
    lastTimeAttackComplete.setToNow();
    resumeState();
    logDebug("end of attack");
}

routine magicSpellActionSystem::activateMagicSpellEvent(shared<magicSpellActionInfo> spell) {
    co_await seconds(spell->delayToActiveEvent);
    spell->eventOnMagicUsed();
}

void magicSpellActionSystem::resumeState() {
    attackInProcess = false;
    checkEventsOnAttack(false);
}

void magicSpellActionSystem::letGo() {
    // Comes before the test for a running cast: with a delay of 1.2 and a duration of 1, the
    // effect is still pending for 0.2 seconds after the cast has ended.
    stopActivateMagicSpellEvent();
    if (!magicRoutine.running()) return;
    stopActivateMagicSpellAction();
    lastTimeAttackComplete.setToNow();
    resumeState();
}

// The mode

void magicSpellActionSystem::enableOrDisableMagicSystem(bool state) {
    if (!magicSystemEnabled) return;
    const bool wasActive = std::exchange(magicSystemActive, state);
    checkEventsOnEnableDisableMagicSystem(state);
    if (mainOtherPowers) {
        mainOtherPowers->setSpellsClaimKeysState(state);
        mainOtherPowers->enableOrDisablePowersInfoPanel(state);
    }
    if (!mainPlayerController || wasActive == state) return;  // switched on twice, it would take its own strafe mode for the previous one
    state ? checkMagicStateAtStart() : checkMagicStateAtEnd();
}

void magicSpellActionSystem::checkMagicStateAtStart() {
    playerController& controller = *mainPlayerController;
    previousStrafeMode = useStrafeMode && controller.isStrafeModeActive();
    previousStrafeID = useStrafeMode ? controller.getCurrentStrafeIDValue() : -1;
    if (!useStrafeMode) logDebug("checking strafe mode when returning thrown weapon");
    // Held even when `useStrafeMode` is false, with false as the value. The owner `this` is what
    // lets `checkMagicStateAtEnd` drop these holds in one call.
    controller.holdWithValue(held::strafeMode, this, useStrafeMode);
    controller.holdWithValue(held::strafeID, this, strafeIDUsed);
    if (setNewCrouchID) controller.holdWithValue(held::crouchID, this, crouchIDUsed);
    if (toggleStrafeModeIfRunningActive) controller.hold(held::facingRunDirection, this);
}

void magicSpellActionSystem::checkMagicStateAtEnd() {
    playerController& controller = *mainPlayerController;
    if (!setPreviousStrafeModeOnDisableMagicSystem) controller.setOriginalLookAlwaysInCameraDirectionState();
    controller.letGoAll(this);
    previousStrafeMode = false;
    previousStrafeID = -1;
    resumeState();
}

void magicSpellActionSystem::checkLookAtTargetActiveState() {
    // Outside the mode no hold is placed, since the mode's end is what drops it.
    if (magicSystemActive && activateStrafeModeOnLockOnTargetActive && mainPlayerController)
        mainPlayerController->holdWithValue(held::strafeMode, this, mainPlayerController->isPlayerLookingAtTarget());
}

void magicSpellActionSystem::checkLookAtTargetDeactivateState() {
    if (magicSystemActive && activateStrafeModeOnLockOnTargetActive && mainPlayerController)
        mainPlayerController->holdWithValue(held::strafeMode, this, false);
}
