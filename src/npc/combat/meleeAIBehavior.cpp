#include "npc/combat/meleeAIBehavior.h"
#include "npc/combat/AIMeleeCombatSystemBrain.h"
#include "platform/scene/rules.h"

static const faults fighters[] = {{[](const meleeAIBehavior& its) { return !its.mainAIMeleeCombatSystemBrain; }, "its way to fight does nothing: say mainAIMeleeCombatSystemBrain"}};

fightRhythm* meleeAIBehavior::fighter() const { return mainAIMeleeCombatSystemBrain.get(); }
