#include "npc/combat/meleeAIBehavior.h"
#include "npc/combat/AIMeleeCombatSystemBrain.h"

void meleeAIBehavior::updateAI() { if (behaviorEnabled) mainAIMeleeCombatSystemBrain->updateAI(); }
void meleeAIBehavior::updateAIAttackState(bool canUseAttack) { if (behaviorEnabled) mainAIMeleeCombatSystemBrain->canUseAttackActive = canUseAttack; }
void meleeAIBehavior::updateInsideRangeDistance(bool state) { if (behaviorEnabled) mainAIMeleeCombatSystemBrain->updateInsideMinDistance(state); }
void meleeAIBehavior::updateAIBehaviorState() { if (behaviorEnabled) mainAIMeleeCombatSystemBrain->updateMainMeleeBehavior(); }
void meleeAIBehavior::resetBehaviorStates() { if (behaviorEnabled) mainAIMeleeCombatSystemBrain->resetBehaviorStates(); }
