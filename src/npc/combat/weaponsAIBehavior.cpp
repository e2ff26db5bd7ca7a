#include "npc/combat/weaponsAIBehavior.h"
#include "npc/combat/AIFireWeaponsSystemBrain.h"

void weaponsAIBehavior::updateAI() { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->updateAI(); }
void weaponsAIBehavior::updateAIAttackState(bool canUseAttack) { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->canUseAttackActive = canUseAttack; }
void weaponsAIBehavior::updateInsideRangeDistance(bool state) { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->updateInsideMinDistance(state); }
void weaponsAIBehavior::updateAIBehaviorState() { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->updateMainFireWeaponsBehavior(); }
void weaponsAIBehavior::dropWeapon() { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->dropWeapon(); }
void weaponsAIBehavior::checkIfDrawWeaponsWhenResumingAI() { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->checkIfDrawWeaponsWhenResumingAI(); }
void weaponsAIBehavior::resetBehaviorStates() { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->resetBehaviorStates(); }
void weaponsAIBehavior::resetAttackState() { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->resetAttackState(); }
void weaponsAIBehavior::stopAim() { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->stopAim(); }
void weaponsAIBehavior::disableOnSpottedState() { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->disableOnSpottedState(); }
void weaponsAIBehavior::updateWeaponsAvailableState() { if (behaviorEnabled) mainAIFireWeaponsSystemBrain->updateWeaponsAvailableState(); }
