#include "npc/combat/closeCombatAIBehavior.h"
#include "npc/combat/AICloseCombatSystemBrain.h"

void closeCombatAIBehavior::updateAI() { if (behaviorEnabled) mainAICloseCombatSystemBrain->updateAI(); }
void closeCombatAIBehavior::updateAIAttackState(bool canUseAttack) { if (behaviorEnabled) mainAICloseCombatSystemBrain->canUseAttackActive = canUseAttack; }
void closeCombatAIBehavior::updateInsideRangeDistance(bool state) { if (behaviorEnabled) mainAICloseCombatSystemBrain->insideMinDistanceToMelee = state; }
void closeCombatAIBehavior::updateAIBehaviorState() { if (behaviorEnabled) mainAICloseCombatSystemBrain->updateMainCloseCombatBehavior(); }
void closeCombatAIBehavior::resetBehaviorStates() { if (behaviorEnabled) mainAICloseCombatSystemBrain->resetBehaviorStates(); }
