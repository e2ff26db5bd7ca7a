#include "npc/combat/weaponsAIBehavior.h"
#include "npc/combat/AIFireWeaponsSystemBrain.h"
#include "platform/scene/rules.h"

static const faults fighters[] = {{[](const weaponsAIBehavior& behavior) { return !behavior.mainAIFireWeaponsSystemBrain; },
        "its way to fight does nothing: say mainAIFireWeaponsSystemBrain"}};

combatBrain* weaponsAIBehavior::ownCombatBrain() const { return mainAIFireWeaponsSystemBrain.get(); }

void weaponsAIBehavior::setDrawOrHolsterWeaponState(bool state) {
    if (behaviorEnabled) mainAIFireWeaponsSystemBrain->setDrawOrHolsterWeaponState(state);
}

void weaponsAIBehavior::dropWeapon() {
    if (behaviorEnabled) mainAIFireWeaponsSystemBrain->dropWeapon();
}

void weaponsAIBehavior::checkIfDrawWeaponsWhenResumingAI() {
    if (behaviorEnabled) mainAIFireWeaponsSystemBrain->checkIfDrawWeaponsWhenResumingAI();
}

void weaponsAIBehavior::resetAttackState() {
    if (behaviorEnabled) mainAIFireWeaponsSystemBrain->resetAttackState();
}

void weaponsAIBehavior::stopAim() {
    if (behaviorEnabled) mainAIFireWeaponsSystemBrain->stopAim();
}

void weaponsAIBehavior::disableOnSpottedState() {
    if (behaviorEnabled) mainAIFireWeaponsSystemBrain->disableOnSpottedState();
}

void weaponsAIBehavior::updateWeaponsAvailableState() {
    if (behaviorEnabled) mainAIFireWeaponsSystemBrain->updateWeaponsAvailableState();
}
