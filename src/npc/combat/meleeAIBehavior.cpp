#include "npc/combat/meleeAIBehavior.h"
#include "npc/combat/AIMeleeCombatSystemBrain.h"

fightRhythm* meleeAIBehavior::fighter() const { return mainAIMeleeCombatSystemBrain.get(); }
