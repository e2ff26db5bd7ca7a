#include "npc/combat/AIBehaviorInfo.h"
#include "npc/combat/combatBrain.h"

void AIBehaviorInfo::updateAI() { if (const auto f = enabledCombatBrain()) f->updateAI(); }
void AIBehaviorInfo::updateAIAttackState(bool canUseAttack) { if (const auto f = enabledCombatBrain()) f->canUseAttackActive = canUseAttack; }
void AIBehaviorInfo::updateInsideRangeDistance(bool state) { if (const auto f = enabledCombatBrain()) f->updateInsideMinDistance(state); }
void AIBehaviorInfo::updateAIBehaviorState() { if (const auto f = enabledCombatBrain()) f->fight(); }
void AIBehaviorInfo::resetBehaviorStates() { if (const auto f = enabledCombatBrain()) f->resetBehaviorStates(); }
