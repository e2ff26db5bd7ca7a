#pragma once
#include "npc/combat/AIBehaviorInfo.h"

class AIMeleeCombatSystemBrain;

/// It fights with the melee weapon in its hand.
class meleeAIBehavior : public AIBehaviorInfo {
public:
    ref<AIMeleeCombatSystemBrain> mainAIMeleeCombatSystemBrain;

protected:
    combatBrain* ownCombatBrain() const override;
};
