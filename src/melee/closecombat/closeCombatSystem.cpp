/*
 * Lets a character fight with fists and feet in combos. A key comes in through inputAttack and
 * useAttack, which plays an attack at once or counts it for later; the attacks' clips then report
 * through setAttackStartState and setAttackEndState, which switch the limbs on and go on to the
 * next attack or end the combo. For a combo, currentAttackIndex counts the attacks asked for and
 * comboCounter points at the one that plays, so the first runs ahead of the second. timerCombat
 * holds the time of the attacks asked for and ends the fight if no clip does. Whatever ends it
 * goes through disableCombat.
 */
#include "melee/closecombat/closeCombatSystem.h"
#include "abilities/powers/otherPowers.h"
#include "blocks/assignMissing.h"
#include "blocks/named.h"
#include "blocks/runTimedEvents.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/health.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabObjects.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "platform/animation/animator.h"
#include "platform/audio/soundSource.h"
#include "weapons/manager/playerWeaponsManager.h"

using held = playerController::held;

void closeCombatSystem::start() {
    assignMissing(object(), playerControllerManager, animator, mainHealth, playerInput, mainMatchPlayerToTargetSystem, mainAudioSource,
            grabber);
    udpateHitCombatInfo();
}

void closeCombatSystem::frame() {
    if (blockActive && grabber && grabber->isGrabbedObject()) disableBlockStateInProcess();  // his hands are full
    // Both the last blow and the raising must be long enough ago. With 5 seconds, a last blow at 3
    // and fists raised at 10, they stay up until 15, not just until 8.
    if (timeToLowerFists > 0 && now() >= lastTimeComboAttack + timeToLowerFists && fistsRaisedAt.hasElapsed(timeToLowerFists)) lowerFists();
    if (timerCombat <= 0) return;
    // Runs as slowly as the animator: at speed 0.5 a frame of 0.02 seconds takes off 0.01. A speed
    // above 1 counts as 1, so the timer never outruns the clock.
    timerCombat -= frameTime() * playbackSpeed();
    if (timerCombat <= 0) disableCombat();
}

void closeCombatSystem::lowerFists() {
    // Fists that the player raised himself stay up, and so do those in the middle of a blow or a
    // guard.
    if (!fistsRaisedAutomatically || combatPlaying || blockActive) return;
    fistsRaisedAutomatically = false;
    eventToLowerFists();
}

/// Slowed down, his blows take longer.
float closeCombatSystem::playbackSpeed() const { return animator ? clamp01(animator->speed) : 1; }

// Sets both flags together, so that a blow and a guard exclude each other, and idle clears both.
void closeCombatSystem::setState(states next) {
    combatPlaying = next == states::combo;
    blockActive = next == states::blocking;
}

void closeCombatSystem::endFight() {
    // Stopped first, or it could bring the guard back after the fight; disableCombat would also
    // keep blockActivePreviously while it runs.
    guardResumeRoutine.stop();
    blockActivePreviously = false;
    disableBlockState();
    disableCombat();
}

bool closeCombatSystem::canUseCombat() const { return currentPlayerMode && canRaiseFists(); }

// Asks for all but currentPlayerMode, so that tryRaiseFists can use it while the fists are still
// down.
bool closeCombatSystem::canRaiseFists() const {
    if (!combatSystemEnabled || !playerControllerManager) return false;
    const playerController& controller = *playerControllerManager;
    // between two weapons he has another in mind
    if (controller.weaponsManager && controller.weaponsManager->weaponsAreMoving()) return false;
    if (controller.powersManager && controller.powersManager->ownsAttackKeys()) return false;
    const bool stands = controller.isPlayerOnGround(), carries = grabber && grabber->isGrabbedObject();
    const bool isArmed = controller.isPlayerUsingPowers() || controller.isPlayerUsingWeapons() || controller.isPlayerUsingMeleeWeapons();
    const bool isBusy = controller.isUsingDevice() || controller.isPlayerDead() || controller.isPlayerMenuActive()
            || controller.isPlayerNavMeshEnabled();
    return stands && !carries && !isArmed && !isBusy;
}

// Combos

shared<closeCombatSystem::combatTypeInfo> closeCombatSystem::getCombatTypeInfoByName(const std::string& comboName) const {
    // Styles may have combos of the same name; the one of the current style counts.
    for (const auto& combo : combatTypeInfoList)
        if (combo->combatTypeID == combatTypeID && combo->Name == comboName) return combo;
    return nullptr;
}

shared<closeCombatSystem::combatTypeInfo> closeCombatSystem::runningCombo() const {
    // At most one is found active, because useAttack resets the others before tryPlayNext sets the
    // flag.
    for (const auto& combo : combatTypeInfoList)
        if (combo->attackActive) return combo;
    return nullptr;
}

void closeCombatSystem::inputAttack(const std::string& attackName) {
    // The pause holds back keys alone; a direct call of useAttack gets through.
    if (attackInputPaused) return;
    tryRaiseFists();
    useAttack(attackName);
}

void closeCombatSystem::tryRaiseFists() {
    if (currentPlayerMode || !canRaiseFists() || !playerControllerManager->canPlayerMove()) return;
    eventToRaiseFists();
    // The event is what switches the mode on. If it did not, the flag stays false and lowerFists
    // leaves things as they are.
    fistsRaisedAutomatically = currentPlayerMode;
    fistsRaisedAt.setToNow();
}

void closeCombatSystem::useAttack(const std::string& attackName) {
    if (!canUseCombat()) return;
    const auto combo = getCombatTypeInfoByName(attackName);
    if (!combo) return;
    const auto activeCombo = runningCombo();
    if (!activeCombo && !playerControllerManager->canPlayerMove()) return;  // who sits or staggers begins nothing
    if (activeCombo && activeCombo != combo && !canCancel(*activeCombo)) return logDebug("combo cancelled");
    // Comes before anything is changed, and guarantees that currentAttackIndex is a valid index
    // below. A combo without attacks ends here too.
    if (mustCoolDown(*combo)) return;

    // Has to come before setState, which would clear blockActive and so skip disableBlockState.
    // The guard is noted so that it can return after the blow.
    if (blockActive) {
        disableBlockState();
        blockActivePreviously = true;
    }
    currentComboInProcessName = attackName;
    setState(states::combo);
    // If another combo was running, this also sets timerCombat to 0, so the time added below
    // starts afresh.
    resetAttacksIndex(static_cast<int>(std::ranges::find(combatTypeInfoList, combo) - combatTypeInfoList.begin()));
    const bool performedCorrectly = tryPlayNext(*combo),
               advancesIndex = performedCorrectly || !combo->increaseAttackIndexOnlyOnAttackPerformedCorrectly;
    // A key that came too early still counts, unless the combo forbids it, and its attack follows
    // when the clip ends. The timer grows by each one: attacks of 1 and 0.8 seconds asked for in
    // quick succession make 1.8, less what has passed.
    if (advancesIndex) timerCombat += combo->combatAttackInfoList[combo->currentAttackIndex++]->duration();
    logDebug(attackName + " performed correctly " + toText(performedCorrectly) + " increase index " + toText(advancesIndex));
}

bool closeCombatSystem::canCancel(const combatTypeInfo& activeCombo) const {
    if (!activeCombo.canChangeOfComboWhenPreviousNotComplete)
        return logDebug("trying to change of combo when current is not complete"), false;
    if (activeCombo.useMinTimeToChangeCombo) logDebug("checking if combo change is possible");
    // Measured from the start of the attack that plays now, with that attack's own minimum.
    if (!activeCombo.useMinTimeToChangeCombo
            || now() >= lastTimeComboAttack + activeCombo.combatAttackInfoList[activeCombo.comboCounter]->minTimeToPlayNextAttack)
        return true;
    logDebug("change of combo is not possible yet for time");
    return false;
}

/// Between a full combo and the next one; also once all its attacks are queued.
bool closeCombatSystem::mustCoolDown(combatTypeInfo& combo) const {
    if (combo.waitingToStartAttackActive && now() < combo.lastTimeFullCombo + combo.delayToStartAttackAfterFullCombo) return true;
    combo.waitingToStartAttackActive = false;
    // With three attacks, three counted keys bring the index to 3. A fourth finds none left, is
    // refused and, where a delay is set, starts the wait. The wait outlasts the reset of the
    // combo, since resetAttacksIndex does not touch it.
    if (combo.currentAttackIndex < static_cast<int>(combo.combatAttackInfoList.size())) return false;
    if (combo.useDelayToStartAttackAfterFullCombo) combo.waitingToStartAttackActive = true, combo.lastTimeFullCombo = now();
    return true;
}

bool closeCombatSystem::tryPlayNext(combatTypeInfo& combo) {
    // The first key of a combo: comboCounter is still 0, so the first attack plays without any
    // check of time.
    if (!std::exchange(combo.attackActive, true)) {
        logDebug(" attack " + combo.combatAttackInfoList[0]->Name);
        play(*combo.combatAttackInfoList[0]);
        return true;
    }
    const combatAttackInfo& playing = *combo.combatAttackInfoList[combo.comboCounter];
    logDebug("Checking info of the combo counter of " + playing.Name);
    // Too early, which includes the exact moment. The combo may be marked to end with this clip,
    // and then even attacks already counted are not played.
    if (now() <= lastTimeComboAttack + playing.minTimeToPlayNextAttack) {
        if (playing.resetComboIfIncorrectMinTime)
            combo.resetingCombo = true, logDebug("incorrect timing, resetting combo when animation ends");
        return false;
    }
    logDebug("can play next attack");
    logDebug("next attack " + combo.combatAttackInfoList[combo.comboCounter + 1]->Name);
    // Stays within the list: comboCounter is below currentAttackIndex, which mustCoolDown found
    // below the size. The clip that is cut short may still report its end, which
    // continueOrEndCombo ignores because the counter has moved on.
    play(*combo.combatAttackInfoList[++combo.comboCounter]);
    return true;
}

/// From one blow's clip to the next, in seconds.
static constexpr float crossFadeTime = 0.1f;

void closeCombatSystem::play(const combatAttackInfo& attack) {
    hitWindowsPassed = false;
    guardResumeRoutine.stop();  // the guard comes back after this one
    // Also stops the routine of the attack before, which would otherwise set the new ID back to 0
    // too soon.
    resetAttackIdOnAnimator();
    lastTimeComboAttack = now();
    if (animator) {
        if (attack.useAttackID) {
            animator->setInteger(attackIDAnimatorName, attack.attackID);
            attackIDRoutine = resetAttackIDLater();
        } else animator->crossFade(attack.Name, crossFadeTime);
    }
    if (!playerControllerManager) return;
    // What the last attack held may not suit this one, so all is let go before the new holds are
    // taken.
    playerControllerManager->letGoAll(this);
    playerControllerManager->hold(held::animatedOffscreen, this);  // or its fists would stay where they were last seen
    if (!attack.canMoveWhileAttackActive) playerControllerManager->hold(held::moveInput, this);
    if (attack.useRootMotionOnAttack) playerControllerManager->hold({held::rootMotion, held::inMovingAction}, this);
}

void closeCombatSystem::resetAttackIdOnAnimator() {
    attackIDRoutine.stop();
    if (animator) animator->setInteger(attackIDAnimatorName, 0);
}

routine closeCombatSystem::resetAttackIDLater() {
    co_await seconds(0.1);
    if (animator) animator->setInteger(attackIDAnimatorName, 0);
}

// Resets the running combos except the one at this index; -1 fits none and so spares none. The
// timer is touched just when something was running.
void closeCombatSystem::resetAttacksIndex(int combatTypeIndexToIgnore) {
    for (int i = 0; i < static_cast<int>(combatTypeInfoList.size()); ++i) {
        combatTypeInfo& combo = *combatTypeInfoList[i];
        if (i == combatTypeIndexToIgnore || !combo.attackActive) continue;
        combo.attackActive = combo.resetingCombo = false;
        combo.currentAttackIndex = combo.comboCounter = 0;
        timerCombat = 0;
    }
}

void closeCombatSystem::disableCombat() {
    resetAttacksIndex(-1);
    timerCombat = 0;
    // While the guard is waiting to resume, the flag is still needed.
    if (!guardResumeRoutine.running()) blockActivePreviously = false;
    changeCollidersState(false, colliderPlace::both, -1, -1);
    currentComboInProcessName.clear();
    resetAttackIdOnAnimator();
    // Asked first, because setting idle would also clear blockActive and so drop a guard that is
    // up when no blow plays.
    if (combatPlaying) setState(states::idle);
    if (playerControllerManager) playerControllerManager->letGoAll(this);
    if (mainMatchPlayerToTargetSystem) mainMatchPlayerToTargetSystem->stopMovement();
    if (!currentPlayerMode) enableOrDisableCloseCombatTriggers(false);
}

// What the clips of the attacks say

/// Combos may share an attack; the one that runs comes first.
closeCombatSystem::comboStep closeCombatSystem::findComboStep(const std::string& attackName) const {
    const auto findIn = [&](int combatTypeIndex) {
        return comboStep{combatTypeIndex, indexNamed(combatTypeInfoList[combatTypeIndex]->combatAttackInfoList, attackName)};
    };
    const int count = static_cast<int>(combatTypeInfoList.size());
    for (int i = 0; i < count; ++i) {
        const combatTypeInfo& combo = *combatTypeInfoList[i];
        if (!combo.attackActive) continue;
        // The playing attack is tried before a search by name, since a name can occur twice: in
        // "Jab, Jab, Kick" with the counter at 1 this gives 1, while the search would give 0.
        if (combo.combatAttackInfoList[combo.comboCounter]->Name == attackName) return {i, combo.comboCounter};
        if (const comboStep found = findIn(i); found.attackIndex >= 0) return found;
    }
    // Reached when no running combo has the attack, for instance when a clip reports after its
    // combo was cancelled. Now the style has to fit.
    for (int i = 0; i < count; ++i)
        if (const comboStep found = findIn(i); combatTypeInfoList[i]->combatTypeID == combatTypeID && found.attackIndex >= 0) return found;
    return {};
}

shared<closeCombatSystem::combatAttackInfo> closeCombatSystem::attackAt(int combatTypeIndex, int attackIndex) const {
    // Callers may pass an index below 0, as setAttackEndState does for the attack before the
    // first; they get null.
    if (combatTypeIndex < 0 || combatTypeIndex >= static_cast<int>(combatTypeInfoList.size())) return nullptr;
    const auto& attacks = combatTypeInfoList[combatTypeIndex]->combatAttackInfoList;
    return attackIndex < 0 || attackIndex >= static_cast<int>(attacks.size()) ? nullptr : attacks[attackIndex];
}

void closeCombatSystem::setAttackStartState(const std::string& attackName) {
    const comboStep at = findComboStep(attackName);
    const auto attack = attackAt(at.combatTypeIndex, at.attackIndex);
    if (!combatPlaying || !attack) return;  // cancelled before its clip had begun
    logDebug("starting " + attackName);
    changeCollidersState(true, attack->limbForAttack, at.combatTypeIndex, at.attackIndex);
    // 1 is set as well, or the factor of the attack before would stay on the limbs.
    setCollidersExtraDamageValue(attack->useExtraDamageMultiplier ? attack->extraDamageMultiplier : 1);
    if (useMatchTargetSystemOnAttack && mainMatchPlayerToTargetSystem
            && (attack->useMatchPositionSystem || ignoreAttackSettingToMatchTarget))
        mainMatchPlayerToTargetSystem->activateMatchPosition(useMainMatchPositionOffset ? mainMatchPositionOffset
                                                                                        : attack->matchPositionOffset);
    checkEventInfoList(attack);
    if (!attack->useEventOnAttackStart) return;
    if (attack->useDelayOnEventOnAttackStart) callEventWithDelay(attack, true);
    else attack->eventOnAttackStart();
}

void closeCombatSystem::setAttackEndState(const std::string& attackName) {
    comboStep at = findComboStep(attackName);
    // Say the second of two jabs starts at 1.0 and the first one's clip, still fading out, reports
    // its end at 1.05. findComboStep names the second, but 1.05 is before 1.1, so the index goes
    // back by one. Otherwise the combo would go on or end while the second jab has barely begun.
    const auto previous = attackAt(at.combatTypeIndex, at.attackIndex - 1);
    // the same blow twice: this is still the first one's clip
    if (previous && previous->Name == attackName && now() < lastTimeComboAttack + crossFadeTime) --at.attackIndex;
    const auto attack = attackAt(at.combatTypeIndex, at.attackIndex);
    if (!attack) return;
    logDebug("end " + attackName);
    // Comes before the event, which therefore finds the next attack started or the combo ended.
    // The event also comes when the combo was cancelled meanwhile, as long as the attack is found.
    continueOrEndCombo(*combatTypeInfoList[at.combatTypeIndex], at.attackIndex);
    if (!attack->useEventOnAttackEnd) return;
    if (attack->useDelayOnEventOnAttackEnd) callEventWithDelay(attack, false);
    else attack->eventOnAttackEnd();
}

void closeCombatSystem::continueOrEndCombo(combatTypeInfo& combo, int attackIndex) {
    if (!combo.attackActive) return;
    // the next one has begun
    if (attackIndex != combo.comboCounter) return logDebug("combo counter higher than attack index " + toText(combo.comboCounter));
    // Plays what was asked for too early to be played at once. A combo marked for reset skips this
    // and ends.
    if (!combo.resetingCombo && hasBufferedAttack(combo))
        return logDebug("next attack " + combo.combatAttackInfoList[combo.comboCounter + 1]->Name),
               play(*combo.combatAttackInfoList[++combo.comboCounter]);
    logDebug(combo.resetingCombo ? "reset combo" : "combo is over");
    disableCombat();
}

void closeCombatSystem::callEventWithDelay(shared<combatAttackInfo> currentCombatAttackInfoEvent, bool playAtStart) {
    combatAttackInfo& attack = *currentCombatAttackInfoEvent;
    if (playAtStart) attack.eventRoutine = callEventLater(attack.eventOnAttackStart, attack.delayOnEventOnAttackStart);
    else attack.eventRoutine = callEventLater(attack.eventOnAttackEnd, attack.delayOnEventOnAttackEnd);
}

// Takes the event by value: the coroutine keeps its own copy over the wait, where a reference
// might outlive the attack.
routine closeCombatSystem::callEventLater(event<> delayed, float delay) {
    co_await seconds(delay);
    delayed();
}

void closeCombatSystem::checkEventInfoList(shared<combatAttackInfo> currentCombatAttackInfo) {
    if (!currentCombatAttackInfo->useEventInfoList) return;
    attackEventsRoutine = runTimedEvents(*this, currentCombatAttackInfo->eventInfoList, currentCombatAttackInfo->useAccumulativeDelay,
            [this](eventInfo& info) {
                info.eventToUse();
                if (info.sendCurrentPlayerOnEvent) info.eventToSendCurrentPlayer(&object());
                return true;
            });
}

void closeCombatSystem::disableMeleeAttackInputPausedStateWithDuration(float pauseDuration) {
    attackPauseRoutine = pauseAttacksFor(pauseDuration);
}

routine closeCombatSystem::pauseAttacksFor(float pauseDuration) {
    // Lives in the coroutine, so the pause ends with it, whether the time is up or the routine is
    // destroyed before.
    const scopedFlag paused(attackInputPaused, attackPauseRoutine);
    co_await seconds(pauseDuration);
}
