#include "npc/combat/blowRhythm.h"
#include "damage/applyDamage.h"
#include "npc/brain/findObjectivesSystem.h"

// The guard

bool blowRhythm::isGuarding() {
    checkBlockState();
    if (blockActive) return true;
    return blockEnabled && rolls() && !(lastTimeRollActive.isOver(0.3f) && lastTimeBlockActive.isOver(0.3f));
}
void blowRhythm::updateBlockState() {
    if ((rolls() && !lastTimeRollActive.isOver(1)) || walkActive || isStriking()) return;
    if (!insideMinDistanceToMelee) {
        if (!blockActive) return;
        resetBlockState();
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
    blockActive = waitingBlockActive = true;
    lastTimeBlockActive.set();
    holdBlock(true);
}
void blowRhythm::resetBlockState() {
    waitingBlockActive = false;
    lastTimeBlockActive.set();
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

bool blowRhythm::mayStrike() {
    if (wouldHitFriend()) {
        currentWalkTime = 0;                   // it comes back from another side
        return false;
    }
    if (currentRandomTimeToFullCombo > 0 && !lastTimeAttack.isOver(currentRandomTimeToFullCombo)) return false;
    currentRandomTimeToFullCombo = 0;
    if (!useRandomTimeBetweenAttacks) currentRandomTimeToAttack = minTimeBetweenAttacks;
    else if (!std::exchange(waitingForAttackActive, true)) currentRandomTimeToAttack = randomFloat(minRandomTimeBetweenAttacks, maxRandomTimeBetweenAttacks);
    return true;
}
/// Somebody harmless stands between it and its foe, or beside him.
bool blowRhythm::wouldHitFriend() const {
    const findObjectivesSystem& brain = *mainFindObjectivesSystem;
    const vector3 here = object().transform.position(), toFoe = brain.targetToAttack->transform.position() - here;
    return std::ranges::any_of(brain.notEnemies, [&](const ref<sceneObject>& who) {
        if (!who) return false;
        const vector3 way = who->transform.position() - here;
        return length(way) < length(toFoe) + 0.4f && angleBetween(way, toFoe) < sweptAngle() && !contains(brain.enemies, who) && !applyDamage::checkIfDead(who);   // sides change
    });
}
void blowRhythm::endCombo() {
    waitingForFullComboComplete = false;
    if (useWaitTimeBetweenFullCombos) currentRandomTimeToFullCombo = randomFloat(minRandomTimeBetweenFullCombos, maxRandomTimeBetweenFullCombos);
}
