#pragma once
#include "npc/combat/combatBrain.h"

/// The rhythm of who fights at arm's length: it holds a guard now and then, and spaces its blows.
class closeRangeCombatBrain : public combatBrain {
public:
    bool makeFullCombos = false, useWaitTimeBetweenFullCombos = false;
    float minRandomTimeBetweenFullCombos = 0, maxRandomTimeBetweenFullCombos = 0;
    float minTimeBetweenAttacks = 0;
    bool useRandomTimeBetweenAttacks = false;
    float minRandomTimeBetweenAttacks = 0, maxRandomTimeBetweenAttacks = 0;    onlyWith(useRandomTimeBetweenAttacks)
    // Which blow, if no full combos; the first that is set counts, and with none it never strikes
    bool useRandomAttack = false, useAlwaysSameAttackType = false, alternateAttackTypes = false;
    std::string sameAttackTypeName;            onlyWith(useAlwaysSameAttackType)
    bool blockEnabled = false;
    vector2 randomBlockWaitTime, randomBlockDuration;

    bool insideMinDistanceToMelee = false;
    bool blockActive = false, waitingBlockActive = false;
    bool waitingForAttackActive = false, waitingForFullComboComplete = false;
    float currentBlockWaitTime = 0, currentBlockDuration = 0, currentRandomTimeToAttack = 0, currentRandomTimeToFullCombo = 0;
    int currentAttackTypeToAlternateIndex = 0;
    std::string currentComboNameSelected;

    void checkBlockState() { if (blockEnabled) updateBlockState(); }
    void updateBlockState();
    void resetBlockState();
    void resetStates() override;
    void resetAttackState() {}

protected:
    virtual bool isStriking() const = 0;
    virtual void holdBlock(bool state) = 0;    // as a key does
    virtual float sweptAngle() const { return 50; }    // to either side, by its blows
    bool isInRange() const override { return insideMinDistanceToMelee; }
    bool mayStepAside() const override { return !blockActive && !isStriking(); }
    bool guard() override;
    bool wouldHit(vector3 bystander, vector3 foe) const override;
    void switchedOff() override;

    void raiseBlock();
    void updateTimers();                          // also when the fight is over
    bool prepareStrike();
    void endCombo();
    timestamp lastTimeAttack, lastTimeBlockWaitActive, lastTimeBlockActive;
};
