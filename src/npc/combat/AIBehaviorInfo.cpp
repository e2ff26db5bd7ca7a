#include "npc/combat/AIBehaviorInfo.h"
#include "npc/combat/combatBrain.h"

void AIBehaviorInfo::updateAI() {
    if (const auto brain = enabledCombatBrain()) brain->updateAI();
}

void AIBehaviorInfo::updateAIAttackState(bool canUseAttack) {
    if (const auto brain = enabledCombatBrain()) brain->canUseAttackActive = canUseAttack;
}

void AIBehaviorInfo::updateInsideRangeDistance(bool state) {
    if (const auto brain = enabledCombatBrain()) brain->updateInsideMinDistance(state);
}

void AIBehaviorInfo::updateAIBehaviorState() {
    if (const auto brain = enabledCombatBrain()) brain->fight();
}

void AIBehaviorInfo::resetBehaviorStates() {
    if (const auto brain = enabledCombatBrain()) brain->resetBehaviorStates();
}
