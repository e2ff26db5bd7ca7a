#include "core/MVXMeleeConditionSystem.h"
#include "core/playerComponentsManager.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"

void MVXMeleeConditionSystem::checkIfConditionComplete() {
    if (!checkIfPlayerAssigned()) return;
    const auto melee = partOf(currentPlayer, &playerComponentsManager::mainGrabbedObjectMeleeAttackSystem);
    bool complete = bool(melee);
    if (complete && checkIfCarryinWeapon) complete = melee->getCurrentMeleeWeaponName() == weaponCarriedName;
    if (complete && checkIfWeaponOnHand) complete = melee->carryingObject;
    if (complete && checkIfWeaponSecondaryAbilityActive) complete = melee->isSecondaryAbilityActiveOnCurrentWeapon();
    setConditionResult(complete);
}
