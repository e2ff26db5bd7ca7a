#include "melee/closecombat/closeCombatSystem.h"
#include "abilities/powers/otherPowers.h"
#include "blocks/fill.h"
#include "blocks/named.h"
#include "blocks/timedMarks.h"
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
    fillFrom(object(), playerControllerManager, animator, mainHealth, playerInput, mainMatchPlayerToTargetSystem, mainAudioSource, hands);
    udpateHitCombatInfo();
}
void closeCombatSystem::frame() {
    if (blockActive && hands && hands->isGrabbedObject()) disableBlockStateInProcess();        // they have something to carry
    if (timeToLowerFists > 0 && now() >= lastTimeComboAttack + timeToLowerFists && fistsRaised.isOver(timeToLowerFists)) lowerFists();
    if (timerCombat <= 0) return;
    timerCombat -= frameTime() * pace();
    if (timerCombat <= 0) disableCombat();
}
void closeCombatSystem::lowerFists() {
    if (!raisedForBlow || combatPlaying || blockActive) return;
    raisedForBlow = false;
    eventToLowerFists();
}
/// Slowed down, his blows take longer.
float closeCombatSystem::pace() const { return animator ? clamp01(animator->speed) : 1; }
void closeCombatSystem::become(states next) {
    combatPlaying = next == states::combo;
    blockActive = next == states::guard;
}
void closeCombatSystem::endAll() {
    guardRoutine.stop();
    blockActivePreviously = false;
    disableBlockState();
    disableCombat();
}
bool closeCombatSystem::canUseCombat() const { return currentPlayerMode && hasFreeHands(); }
bool closeCombatSystem::hasFreeHands() const {
    if (!combatSystemEnabled || !playerControllerManager) return false;
    const playerController& body = *playerControllerManager;
    if (body.weaponsManager && body.weaponsManager->weaponsAreMoving()) return false;      // between two weapons he has another in mind
    if (body.powersManager && body.powersManager->takesKeys()) return false;
    const bool stands = body.isPlayerOnGround(), carries = hands && hands->isGrabbedObject();
    const bool isArmed = body.isPlayerUsingPowers() || body.isPlayerUsingWeapons() || body.isPlayerUsingMeleeWeapons();
    const bool isBusy = body.isUsingDevice() || body.isPlayerDead() || body.isPlayerMenuActive() || body.isPlayerNavMeshEnabled();
    return stands && !carries && !isArmed && !isBusy;
}

// Combos

shared<closeCombatSystem::combatTypeInfo> closeCombatSystem::getCombatTypeInfoByName(const std::string& comboName) const {
    for (const auto& combo : combatTypeInfoList) if (combo->combatTypeID == combatTypeID && combo->Name == comboName) return combo;
    return nullptr;
}
shared<closeCombatSystem::combatTypeInfo> closeCombatSystem::runningCombo() const {
    for (const auto& combo : combatTypeInfoList) if (combo->attackActive) return combo;
    return nullptr;
}
void closeCombatSystem::inputAttack(const std::string& attackName) {
    if (attackInputPaused) return;
    raiseFists();
    useAttack(attackName);
}
void closeCombatSystem::raiseFists() {
    if (currentPlayerMode || !hasFreeHands() || !playerControllerManager->canPlayerMove()) return;
    eventToRaiseFists();
    raisedForBlow = currentPlayerMode;
    fistsRaised.set();
}
void closeCombatSystem::useAttack(const std::string& attackName) {
    if (!canUseCombat()) return;
    const auto combo = getCombatTypeInfoByName(attackName);
    if (!combo) return;
    const auto running = runningCombo();
    if (!running && !playerControllerManager->canPlayerMove()) return;         // who sits or staggers begins nothing
    if (running && running != combo && !mayLeave(*running)) return trace("combo cancelled");
    if (rests(*combo)) return;

    if (blockActive) {
        disableBlockState();
        blockActivePreviously = true;
    }
    currentComboInProcessName = attackName;
    become(states::combo);
    resetAttacksIndex(static_cast<int>(std::ranges::find(combatTypeInfoList, combo) - combatTypeInfoList.begin()));
    const bool performedCorrectly = playNext(*combo), increases = performedCorrectly || !combo->increaseAttackIndexOnlyOnAttackPerformedCorrectly;
    if (increases) timerCombat += combo->combatAttackInfoList[combo->currentAttackIndex++]->length();
    trace(attackName + " performed correctly " + toText(performedCorrectly) + " increase index " + toText(increases));
}
bool closeCombatSystem::mayLeave(const combatTypeInfo& running) const {
    if (!running.canChangeOfComboWhenPreviousNotComplete) return trace("trying to change of combo when current is not complete"), false;
    if (running.useMinTimeToChangeCombo) trace("checking if combo change is possible");
    if (!running.useMinTimeToChangeCombo || now() >= lastTimeComboAttack + running.combatAttackInfoList[running.comboCounter]->minTimeToPlayNextAttack) return true;
    trace("change of combo is not possible yet for time");
    return false;
}
/// All its attacks have been asked for, or it has just been done in full.
bool closeCombatSystem::rests(combatTypeInfo& combo) const {
    if (combo.waitingToStartAttackActive && now() < combo.lastTimeFullCombo + combo.delayToStartAttackAfterFullCombo) return true;
    combo.waitingToStartAttackActive = false;
    if (combo.currentAttackIndex < static_cast<int>(combo.combatAttackInfoList.size())) return false;
    if (combo.useDelayToStartAttackAfterFullCombo) combo.waitingToStartAttackActive = true, combo.lastTimeFullCombo = now();
    return true;
}
bool closeCombatSystem::playNext(combatTypeInfo& combo) {
    if (!std::exchange(combo.attackActive, true)) {
        trace(" attack " + combo.combatAttackInfoList[0]->Name);
        play(*combo.combatAttackInfoList[0]);
        return true;
    }
    const combatAttackInfo& playing = *combo.combatAttackInfoList[combo.comboCounter];
    trace("Checking info of the combo counter of " + playing.Name);
    if (now() <= lastTimeComboAttack + playing.minTimeToPlayNextAttack) {
        if (playing.resetComboIfIncorrectMinTime) combo.resetingCombo = true, trace("incorrect timing, resetting combo when animation ends");
        return false;
    }
    trace("can play next attack");
    trace("next attack " + combo.combatAttackInfoList[combo.comboCounter + 1]->Name);
    play(*combo.combatAttackInfoList[++combo.comboCounter]);
    return true;
}
/// From one blow's clip to the next, in seconds.
static constexpr float fading = 0.1f;
void closeCombatSystem::play(const combatAttackInfo& attack) {
    allWindowsOpened = false;
    guardRoutine.stop();                                // the guard comes back after this one
    resetAttackIdOnAnimator();
    lastTimeComboAttack = now();
    if (animator) {
        if (attack.useAttackID) {
            animator->setInteger(attackIDAnimatorName, attack.attackID);
            attackIDRoutine = resetAttackIDRoutine();
        } else animator->crossFade(attack.Name, fading);
    }
    if (!playerControllerManager) return;
    playerControllerManager->letGoAll(this);
    playerControllerManager->hold(held::posedUnseen, this);     // or its fists would stay where they were last seen
    if (!attack.canMoveWhileAttackActive) playerControllerManager->hold(held::steering, this);
    if (attack.useRootMotionOnAttack) playerControllerManager->hold({held::rootMotion, held::movingAct}, this);
}
void closeCombatSystem::resetAttackIdOnAnimator() {
    attackIDRoutine.stop();
    if (animator) animator->setInteger(attackIDAnimatorName, 0);
}
routine closeCombatSystem::resetAttackIDRoutine() {
    co_await seconds(0.1);
    if (animator) animator->setInteger(attackIDAnimatorName, 0);
}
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
    if (!guardRoutine.running()) blockActivePreviously = false;
    changeCollidersState(false, colliderPlace::both, -1, -1);
    currentComboInProcessName.clear();
    resetAttackIdOnAnimator();
    if (combatPlaying) become(states::idle);
    if (playerControllerManager) playerControllerManager->letGoAll(this);
    if (mainMatchPlayerToTargetSystem) mainMatchPlayerToTargetSystem->stopMovement();
    if (!currentPlayerMode) enableOrDisableCloseCombatTriggers(false);
}

// What the clips of the attacks say

/// Combos may share an attack; the one that runs comes first.
closeCombatSystem::place closeCombatSystem::whereIs(const std::string& attackName) const {
    const auto in = [&](int combo) { return place{combo, indexNamed(combatTypeInfoList[combo]->combatAttackInfoList, attackName)}; };
    const int count = static_cast<int>(combatTypeInfoList.size());
    for (int i = 0; i < count; ++i) {
        const combatTypeInfo& combo = *combatTypeInfoList[i];
        if (!combo.attackActive) continue;
        if (combo.combatAttackInfoList[combo.comboCounter]->Name == attackName) return {i, combo.comboCounter};
        if (const place found = in(i); found.attack >= 0) return found;
    }
    for (int i = 0; i < count; ++i) if (const place found = in(i); combatTypeInfoList[i]->combatTypeID == combatTypeID && found.attack >= 0) return found;
    return {};
}
shared<closeCombatSystem::combatAttackInfo> closeCombatSystem::attackAt(int combo, int attack) const {
    if (combo < 0 || combo >= static_cast<int>(combatTypeInfoList.size())) return nullptr;
    const auto& attacks = combatTypeInfoList[combo]->combatAttackInfoList;
    return attack < 0 || attack >= static_cast<int>(attacks.size()) ? nullptr : attacks[attack];
}
void closeCombatSystem::setAttackStartState(const std::string& attackName) {
    const place at = whereIs(attackName);
    const auto attack = attackAt(at.combo, at.attack);
    if (!combatPlaying || !attack) return;              // cancelled before its clip had begun
    trace("starting " + attackName);
    changeCollidersState(true, attack->limbForAttack, at.combo, at.attack);
    setCollidersExtraDamageValue(attack->useExtraDamageMultiplier ? attack->extraDamageMultiplier : 1);
    if (useMatchTargetSystemOnAttack && mainMatchPlayerToTargetSystem && (attack->useMatchPositionSystem || ignoreAttackSettingToMatchTarget))
        mainMatchPlayerToTargetSystem->activateMatchPosition(useMainMatchPositionOffset ? mainMatchPositionOffset : attack->matchPositionOffset);
    checkEventInfoList(attack);
    if (!attack->useEventOnAttackStart) return;
    if (attack->useDelayOnEventOnAttackStart) callEventWithDelay(attack, true);
    else attack->eventOnAttackStart();
}
void closeCombatSystem::setAttackEndState(const std::string& attackName) {
    place at = whereIs(attackName);
    const auto before = attackAt(at.combo, at.attack - 1);
    if (before && before->Name == attackName && now() < lastTimeComboAttack + fading) --at.attack;       // the same blow twice: this is still the first one's clip
    const auto attack = attackAt(at.combo, at.attack);
    if (!attack) return;
    trace("end " + attackName);
    goOnAfter(*combatTypeInfoList[at.combo], at.attack);
    if (!attack->useEventOnAttackEnd) return;
    if (attack->useDelayOnEventOnAttackEnd) callEventWithDelay(attack, false);
    else attack->eventOnAttackEnd();
}
void closeCombatSystem::goOnAfter(combatTypeInfo& combo, int attackIndex) {
    if (!combo.attackActive) return;
    if (attackIndex != combo.comboCounter) return trace("combo counter higher than attack index " + toText(combo.comboCounter));   // another one has begun before
    if (!combo.resetingCombo && isNextAskedFor(combo)) return trace("next attack " + combo.combatAttackInfoList[combo.comboCounter + 1]->Name), play(*combo.combatAttackInfoList[++combo.comboCounter]);
    trace(combo.resetingCombo ? "reset combo" : "combo is over");
    disableCombat();
}
void closeCombatSystem::callEventWithDelay(shared<combatAttackInfo> currentCombatAttackInfoEvent, bool playAtStart) {
    combatAttackInfo& attack = *currentCombatAttackInfoEvent;
    if (playAtStart) attack.delayedEvent = delayEventRoutine(attack.eventOnAttackStart, attack.delayOnEventOnAttackStart);
    else attack.delayedEvent = delayEventRoutine(attack.eventOnAttackEnd, attack.delayOnEventOnAttackEnd);
}
routine closeCombatSystem::delayEventRoutine(event<> delayed, float delay) {
    co_await seconds(delay);
    delayed();
}
void closeCombatSystem::checkEventInfoList(shared<combatAttackInfo> currentCombatAttackInfo) {
    if (!currentCombatAttackInfo->useEventInfoList) return;
    eventList = timedMarks(*this, currentCombatAttackInfo->eventInfoList, currentCombatAttackInfo->useAccumulativeDelay, [this](eventInfo& mark) {
        mark.eventToUse();
        if (mark.sendCurrentPlayerOnEvent) mark.eventToSendCurrentPlayer(&object());
        return true;
    });
}
void closeCombatSystem::disableMeleeAttackInputPausedStateWithDuration(float pauseDuration) { attackPauseRoutine = pauseAttackRoutine(pauseDuration); }
routine closeCombatSystem::pauseAttackRoutine(float pauseDuration) {
    const whileRunning paused(attackInputPaused, attackPauseRoutine);
    co_await seconds(pauseDuration);
}
