/*
 * Supplies the close-combat brain as this behaviour's way to fight; the fault entry tests for a
 * behaviour that has none.
 */
#include "npc/combat/closeCombatAIBehavior.h"
#include "npc/combat/AICloseCombatSystemBrain.h"
#include "platform/scene/rules.h"

static const faults fighters[] = {{[](const closeCombatAIBehavior& behavior) { return !behavior.mainAICloseCombatSystemBrain; },
        "its way to fight does nothing: say mainAICloseCombatSystemBrain"}};

combatBrain* closeCombatAIBehavior::ownCombatBrain() const { return mainAICloseCombatSystemBrain.get(); }
