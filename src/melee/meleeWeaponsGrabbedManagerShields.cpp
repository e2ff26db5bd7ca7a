/*
 * Puts shields on and takes them off by name, and draws or sheathes them. setShieldActiveState
 * does the groundwork: it finds or makes the shield's record in shieldGrabbedInfoList, leaves at
 * most one record current, and hands the outcome to the melee attack system. Drawing, sheathing
 * and toggling go through it first, so the named shield is current before it moves. A shield just
 * picked up comes in by another way, through the inventory manager's equipObjectByName.
 */
#include "blocks/named.h"
#include "inventory/inventoryManager.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"

/// A shield that he doesn't own yet is made. Others come off before this one goes on.
bool meleeWeaponsGrabbedManager::setShieldActiveState(bool state, const std::string& shieldName) {
    const auto templateInfo = firstNamed(shieldTemplateInfoList, shieldName);
    if (!templateInfo) return false;
    auto shield = firstNamed(shieldGrabbedInfoList, shieldName);
    const bool isWorn = shield && shield->isCurrentShield;
    // Taking off a shield that isn't worn must not disturb the one that is: with the second shield
    // worn, a call to take off the first ends here and still counts as a success.
    if (!state && !isWorn && std::ranges::any_of(shieldGrabbedInfoList, [](const auto& other) { return other->isCurrentShield; }))
        return true;  // another one has taken its place
    if (!shield) {
        shield = std::make_shared<shieldGrabbedInfo>();
        shield->Name = shieldName;
        shield->equipShieldWhenPickedIfNotShieldEquippedPrevioulsy = templateInfo->equipShieldWhenPickedIfNotShieldEquippedPrevioulsy;
        shieldGrabbedInfoList.push_back(shield);
    }
    if (!shield->shieldStored) {
        shield->shieldStored = spawn(templateInfo->shieldTemplate);
        shield->shieldInstantiated = true;
        shield->shieldTemplateIndex = templateInfo->shieldTemplateIndex;
    }
    // Read before the loop overwrites the flag. Asking twice for the same state thus raises the
    // equip or unequip event only once.
    const bool stateChanges = shield->isCurrentShield != state;
    currentShieldGrabbedInfo = shield;
    // Walks over a copy, since an unequip handler that added a shield to the list would otherwise
    // invalidate the loop. Each flag is changed before its handler runs.
    for (const auto& other : std::vector(shieldGrabbedInfoList)) {
        const bool wasCurrent = std::exchange(other->isCurrentShield, state && other == shield);
        if (other == shield || !wasCurrent) continue;
        if (other->shieldStored) other->shieldStored->setActive(false);
        if (other->useEventsOnEquipShieldChangeState) other->eventOnUnequippShield();
    }
    if (state && shield->shieldStored) shield->shieldStored->setActive(true);
    if (stateChanges && shield->useEventsOnEquipShieldChangeState) (state ? shield->eventOnEquipShield : shield->eventOnUnequippShield)();
    if (!mainGrabbedObjectMeleeAttackSystem) return true;
    mainGrabbedObjectMeleeAttackSystem->setShieldInfo(shieldName, shield->shieldStored,
            templateInfo->shieldHandMountPointTransformReference, templateInfo->shieldBackMountPointTransformReference, state);
    const bool hangsOnBack = state && mainInventoryManager && mainInventoryManager->initializingInventory;  // a shield that he begins with
    // While the inventory is being set up, setShieldInfo has just been given true but this call
    // gets false, so the shield is known without being raised.
    mainGrabbedObjectMeleeAttackSystem->setShieldActiveState(state && !hangsOnBack);
    return true;
}

void meleeWeaponsGrabbedManager::drawOrSheatheShield(bool state, const std::string& shieldName) {
    const auto meleeSystem = mainGrabbedObjectMeleeAttackSystem;
    // True even for sheathing: the shield stays the current one, and only the next call tells
    // whether it is in use.
    if (!setShieldActiveState(true, shieldName) || !meleeSystem) return;
    meleeSystem->drawOrSheatheShield(state);
    if (!state) {
        meleeSystem->setShieldActiveFieldValueDirectly(false);
        if (meleeSystem->holdsEmptyWeapon()) meleeSystem->dropEmptyWeapon();  // which was only drawn so that he can use the shield
    }
}

void meleeWeaponsGrabbedManager::toggleDrawOrSheatheShield(const std::string& shieldName) {
    const auto shield = firstNamed(shieldGrabbedInfoList, shieldName);
    const bool isDrawn =
            shield && shield->isCurrentShield && mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->shieldActive;
    // A shield that isn't current counts as not drawn, so toggling it while another is out
    // switches to it.
    drawOrSheatheShield(!isDrawn, shieldName);
}

void meleeWeaponsGrabbedManager::checkEquipShieldIfNotCarryingPreviously() {
    const auto meleeSystem = mainGrabbedObjectMeleeAttackSystem;
    if (!meleeSystem || meleeSystem->carryingShield || !mainInventoryManager) return;
    if (!meleeWeaponsGrabbedManagerActive && !meleeSystem->shieldCanBeUsedWithoutMeleeWeapon) return;
    const auto templateInfo = firstNamed(shieldTemplateInfoList, mainInventoryManager->getLastInventoryObjectPickedName());
    if (!templateInfo || !templateInfo->equipShieldWhenPickedIfNotShieldEquippedPrevioulsy) return;
    mainInventoryManager->lastInventoryObjectPickedName.clear();  // once taken off it stays off
    // The name comes from the template, because the picked one has just been emptied.
    mainInventoryManager->equipObjectByName(templateInfo->Name);
}
