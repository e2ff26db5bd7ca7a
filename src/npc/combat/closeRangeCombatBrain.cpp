/*
 * Runs the random blocks and the pauses between blows for fighters at close range.
 * tryDefendWithBlock() plans and raises a block, endFinishedDefence() lowers it, and derived
 * classes carry it out in setBlocking(). Before a blow they call ensureAttackScheduled(), which
 * sets the wait they compare with lastTimeAttack, and after a combo onComboFinished().
 */
#include "npc/combat/closeRangeCombatBrain.h"
#include "platform/scene/rules.h"

static bool choosesNoAttack(const closeRangeCombatBrain& brain) {
    return !brain.makeFullCombos && !brain.useRandomAttack && !brain.useAlwaysSameAttackType && !brain.alternateAttackTypes;
}

static const advice blows[] = {
        {choosesNoAttack,
                "he never strikes: say \"makeFullCombos\": true, or which blow by \"useRandomAttack\", \"useAlwaysSameAttackType\" or \"alternateAttackTypes\""},
};

// The guard

bool closeRangeCombatBrain::tryDefendWithBlock() {
    checkBlockState();
    if (blockActive) return true;
    return blockEnabled && canRoll() && !(lastTimeRollActive.hasElapsed(0.3f) && lastTimeBlockActive.hasElapsed(0.3f));
}

void closeRangeCombatBrain::updateBlockState() {
    // No block is planned or raised within a second of a roll, during a sidestep or in the middle
    // of an attack.
    if ((canRoll() && !lastTimeRollActive.hasElapsed(1)) || walkActive || isAttacking()) return;
    if (!insideMinDistanceToMelee) {
        if (!blockActive) return;
        resetBlockState();
        // Undoes the stamp that resetBlockState() has just set, so the two calls cannot be
        // swapped.
        return lastTimeBlockActive.clear();
    }
    if (blockActive) return;
    if (waitingBlockActive) {
        // The wait is drawn once when the block is planned; later calls only compare the time
        // until it is due.
        if (lastTimeBlockWaitActive.hasElapsed(currentBlockWaitTime)) raiseBlock();
        return;
    }
    if (!canScheduleDefence(defence::block, lastTimeBlockActive)) return;
    currentBlockWaitTime = randomIn(randomBlockWaitTime);
    currentBlockDuration = randomIn(randomBlockDuration);
    waitingBlockActive = true;
    lastTimeBlockWaitActive.setToNow();
    onDefenceScheduled();
}

void closeRangeCombatBrain::raiseBlock() {
    blockActive = waitingBlockActive = true;
    lastTimeBlockActive.setToNow();
    setBlocking(true);
}

void closeRangeCombatBrain::resetBlockState() {
    waitingBlockActive = false;
    // Stamped even if no block was up, so a reset also delays whatever is measured from the last
    // block.
    lastTimeBlockActive.setToNow();
    if (std::exchange(blockActive, false)) setBlocking(false);
}

void closeRangeCombatBrain::endFinishedDefence() {
    endFinishedSidestep();
    if (blockActive && lastTimeBlockActive.hasElapsed(currentBlockDuration)) resetBlockState();
}

void closeRangeCombatBrain::resetStates() {
    resetRandomWalkState();
    resetBlockState();
    resetRollState();
}

void closeRangeCombatBrain::switchedOff() { resetBlockState(); }

// The time between blows

/// A blow also hits who is beside its enemy.
bool closeRangeCombatBrain::wouldHitBystander(vector3 bystanderOffset, vector3 enemyOffset) const {
    // With an enemy 1.5 away, a bystander at 1.8 is within reach, since 1.8 < 1.9, and is hit if
    // the angle between them is below attackHalfAngle().
    return length(bystanderOffset) < length(enemyOffset) + 0.4f && angleBetween(bystanderOffset, enemyOffset) < attackHalfAngle();
}

bool closeRangeCombatBrain::ensureAttackScheduled() {
    if (noteFriendInWay()) return false;
    // While this pause lasts, no new random wait is drawn.
    if (currentRandomTimeToFullCombo > 0 && !lastTimeAttack.hasElapsed(currentRandomTimeToFullCombo)) return false;
    currentRandomTimeToFullCombo = 0;
    // The random wait must be drawn once per blow: drawn anew on each call, it would keep changing
    // while the NPC waits.
    if (!useRandomTimeBetweenAttacks) currentRandomTimeToAttack = minTimeBetweenAttacks;
    else if (!std::exchange(waitingForAttackActive, true))
        currentRandomTimeToAttack = randomFloat(minRandomTimeBetweenAttacks, maxRandomTimeBetweenAttacks);
    return true;
}

void closeRangeCombatBrain::onComboFinished() {
    waitingForFullComboComplete = false;
    // Both waits count from lastTimeAttack and so overlap: after a pause of 3 and with a wait of
    // 1, the next blow is due at 3, not at 4.
    if (useWaitTimeBetweenFullCombos)
        currentRandomTimeToFullCombo = randomFloat(minRandomTimeBetweenFullCombos, maxRandomTimeBetweenFullCombos);
}
