#pragma once
#include "npc/combat/combatBrain.h"

/// Base for fists and melee weapons: random blocks, and pauses between attacks.
class closeRangeCombatBrain : public combatBrain {
public:
    bool makeFullCombos = false, useWaitTimeBetweenFullCombos = false;
    float minRandomTimeBetweenFullCombos = 0, maxRandomTimeBetweenFullCombos = 0;
    float minTimeBetweenAttacks = 0;
    bool useRandomTimeBetweenAttacks = false;
    onlyWith(useRandomTimeBetweenAttacks) float minRandomTimeBetweenAttacks = 0, maxRandomTimeBetweenAttacks = 0;
    // Which attack, without full combos: the first that is set counts; with none it never attacks
    bool useRandomAttack = false, useAlwaysSameAttackType = false, alternateAttackTypes = false;
    onlyWith(useAlwaysSameAttackType) std::string sameAttackTypeName;
    bool blockEnabled = false;
    vector2 randomBlockWaitTime, randomBlockDuration;

    bool insideMinDistanceToMelee = false;
    bool blockActive = false, waitingBlockActive = false;
    bool waitingForAttackActive = false, waitingForFullComboComplete = false;
    float currentBlockWaitTime = 0, currentBlockDuration = 0, currentRandomTimeToAttack = 0, currentRandomTimeToFullCombo = 0;
    int currentAttackTypeToAlternateIndex = 0;
    std::string currentComboNameSelected;

    void checkBlockState() {
        if (blockEnabled) updateBlockState();
    }

    void updateBlockState();
    void resetBlockState();
    void resetStates() override;

    void resetAttackState() {}

protected:
    virtual bool isAttacking() const = 0;
    virtual void setBlocking(bool state) = 0;  // like the block key

    virtual float attackHalfAngle() const { return 50; }  // degrees to either side

    bool isEnemyInRange() const override { return insideMinDistanceToMelee; }

    bool isFreeToDodge() const override { return !blockActive && !isAttacking(); }

    bool tryDefendWithBlock() override;
    bool wouldHitBystander(vector3 bystanderOffset, vector3 enemyOffset) const override;
    void switchedOff() override;

    void raiseBlock();
    void endFinishedDefence();  // also when the fight is over
    bool ensureAttackScheduled();
    void onComboFinished();
    timestamp lastTimeAttack, lastTimeBlockWaitActive, lastTimeBlockActive;
};
