#pragma once
#include "npc/combat/AIBehaviorInfo.h"

class AICloseCombatSystemBrain;

/// It fights with fists and feet.
class closeCombatAIBehavior : public AIBehaviorInfo {
public:
    ref<AICloseCombatSystemBrain> mainAICloseCombatSystemBrain;

    using AIBehaviorInfo::updateAIBehaviorState;
    void updateAI() override;
    void updateAIAttackState(bool canUseAttack) override;
    void updateInsideRangeDistance(bool state) override;
    void updateAIBehaviorState() override;
    void resetBehaviorStates() override;
};
