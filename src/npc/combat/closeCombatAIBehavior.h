#pragma once
#include "npc/combat/AIBehaviorInfo.h"

class AICloseCombatSystemBrain;

/// It fights with fists and feet.
class closeCombatAIBehavior : public AIBehaviorInfo {
public:
    ref<AICloseCombatSystemBrain> mainAICloseCombatSystemBrain;

protected:
    combatBrain* ownCombatBrain() const override;
};
