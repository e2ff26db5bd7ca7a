#include "npc/combat/closeCombatAIBehavior.h"
#include "npc/combat/AICloseCombatSystemBrain.h"
#include "platform/scene/rules.h"

static const faults fighters[] = {{[](const closeCombatAIBehavior& its) { return !its.mainAICloseCombatSystemBrain; }, "its way to fight does nothing: say mainAICloseCombatSystemBrain"}};

fightRhythm* closeCombatAIBehavior::fighter() const { return mainAICloseCombatSystemBrain.get(); }
