#include "npc/combat/AIBehaviorInfo.h"
#include "npc/combat/fightRhythm.h"

void AIBehaviorInfo::updateAI() { if (const auto f = enabledFighter()) f->updateAI(); }
void AIBehaviorInfo::updateAIAttackState(bool canUseAttack) { if (const auto f = enabledFighter()) f->canUseAttackActive = canUseAttack; }
void AIBehaviorInfo::updateInsideRangeDistance(bool state) { if (const auto f = enabledFighter()) f->updateInsideMinDistance(state); }
void AIBehaviorInfo::updateAIBehaviorState() { if (const auto f = enabledFighter()) f->fight(); }
void AIBehaviorInfo::resetBehaviorStates() { if (const auto f = enabledFighter()) f->resetBehaviorStates(); }
