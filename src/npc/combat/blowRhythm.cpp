/*
 * Alternates guard and blows at random intervals. isGuarding() plans a block, raises it after a
 * wait and reports whether the guard still holds; endInTime() lowers it when its duration is over.
 * mayStrike() settles how long to wait between blows, and endCombo() adds a pause after a full
 * combo. The two sides meet in shared timestamps, which resets also set.
 */
#include "npc/combat/blowRhythm.h"
#include "platform/scene/rules.h"

static bool choosesNoBlow(const blowRhythm& its) { return !its.makeFullCombos && !its.useRandomAttack && !its.useAlwaysSameAttackType && !its.alternateAttackTypes; }
static const advice blows[] = {
    {choosesNoBlow, "he never strikes: say \"makeFullCombos\": true, or which blow by \"useRandomAttack\", \"useAlwaysSameAttackType\" or \"alternateAttackTypes\""},
};

// The guard

bool blowRhythm::isGuarding() {
    checkBlockState();
    if (blockActive) return true;
    // With the block down, it still counts as guarding for 0.3 seconds after a roll or a block,
    // provided that it can do both.
    return blockEnabled && rolls() && !(lastTimeRollActive.isOver(0.3f) && lastTimeBlockActive.isOver(0.3f));
}
void blowRhythm::updateBlockState() {
    if ((rolls() && !lastTimeRollActive.isOver(1)) || walkActive || isStriking()) return;
    if (!insideMinDistanceToMelee) {
        if (!blockActive) return;
        resetBlockState();
        // Has to follow resetBlockState(), which sets this very stamp.
        return lastTimeBlockActive.forget();
    }
    if (blockActive) return;
    if (waitingBlockActive) {
        if (lastTimeBlockWaitActive.isOver(currentBlockWaitTime)) raiseBlock();
        return;
    }
    if (!mayPlan(defences::block, lastTimeBlockActive)) return;
    currentBlockWaitTime = drawn(randomBlockWaitTime);
    currentBlockDuration = drawn(randomBlockDuration);
    waitingBlockActive = true;
    lastTimeBlockWaitActive.set();
    planned();
}
void blowRhythm::raiseBlock() {
    // waitingBlockActive stays set while the block is up; resetBlockState() clears both.
    blockActive = waitingBlockActive = true;
    lastTimeBlockActive.set();
    holdBlock(true);
}
void blowRhythm::resetBlockState() {
    waitingBlockActive = false;
    lastTimeBlockActive.set();
    // The guard is released only if it was up, though the stamp above is set either way.
    if (std::exchange(blockActive, false)) holdBlock(false);
}
void blowRhythm::endInTime() {
    endWalkInTime();
    if (blockActive && lastTimeBlockActive.isOver(currentBlockDuration)) resetBlockState();
}
void blowRhythm::resetStates() {
    resetRandomWalkState();
    resetBlockState();
    resetRollState();
}
void blowRhythm::switchedOff() { resetBlockState(); }

// The time between blows

/// Also who stands beside its foe.
bool blowRhythm::wouldHit(vector3 bystander, vector3 foe) const { return length(bystander) < length(foe) + 0.4f && angleBetween(bystander, foe) < sweptAngle(); }

bool blowRhythm::mayStrike() {
    if (sparesFriend()) return false;
    // The pause after a combo counts from the last blow, not from the call of endCombo().
    if (currentRandomTimeToFullCombo > 0 && !lastTimeAttack.isOver(currentRandomTimeToFullCombo)) return false;
    currentRandomTimeToFullCombo = 0;
    // A fixed wait is simply copied on each call. A random one is drawn once and kept while
    // waitingForAttackActive is set.
    if (!useRandomTimeBetweenAttacks) currentRandomTimeToAttack = minTimeBetweenAttacks;
    else if (!std::exchange(waitingForAttackActive, true)) currentRandomTimeToAttack = randomFloat(minRandomTimeBetweenAttacks, maxRandomTimeBetweenAttacks);
    return true;
}
void blowRhythm::endCombo() {
    waitingForFullComboComplete = false;
    if (useWaitTimeBetweenFullCombos) currentRandomTimeToFullCombo = randomFloat(minRandomTimeBetweenFullCombos, maxRandomTimeBetweenFullCombos);
}
