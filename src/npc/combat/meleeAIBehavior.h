#pragma once
#include "npc/combat/AIBehaviorInfo.h"

class AIMeleeCombatSystemBrain;

/// It fights with the melee weapon in its hand.
class meleeAIBehavior : public AIBehaviorInfo {
public:
    ref<AIMeleeCombatSystemBrain> mainAIMeleeCombatSystemBrain;

    using AIBehaviorInfo::updateAIBehaviorState;
    void updateAI() override;
    void updateAIAttackState(bool canUseAttack) override;
    void updateInsideRangeDistance(bool state) override;
    void updateAIBehaviorState() override;
    void resetBehaviorStates() override;
};
