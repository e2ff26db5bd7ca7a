#include "npc/combat/meleeAIBehavior.h"
#include "npc/combat/AIMeleeCombatSystemBrain.h"
#include "platform/scene/rules.h"

static const faults fighters[] = {{[](const meleeAIBehavior& behavior) { return !behavior.mainAIMeleeCombatSystemBrain; },
        "its way to fight does nothing: say mainAIMeleeCombatSystemBrain"}};

combatBrain* meleeAIBehavior::ownCombatBrain() const { return mainAIMeleeCombatSystemBrain.get(); }
