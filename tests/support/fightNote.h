#pragma once
#include "npc/combat/AIBehaviorInfo.h"

/// Only for tests: remembers what a brain tells its way of fighting.
class fightNote : public AIBehaviorInfo {
public:
    bool mayStrike = false, inRange = false;
    int steps = 0, interruptions = 0;

    using AIBehaviorInfo::updateAIBehaviorState;

    void updateAIBehaviorState() override { ++steps; }

    void updateAIAttackState(bool state) override { mayStrike = state; }

    void updateInsideRangeDistance(bool state) override { inRange = state; }

    void resetBehaviorStates() override { ++interruptions; }
};
