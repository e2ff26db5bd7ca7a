#include "npc/combat/closeCombatAIBehavior.h"
#include "npc/combat/AICloseCombatSystemBrain.h"

fightRhythm* closeCombatAIBehavior::fighter() const { return mainAICloseCombatSystemBrain.get(); }
