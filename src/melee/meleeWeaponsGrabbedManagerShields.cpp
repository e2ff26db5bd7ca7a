#include "blocks/named.h"
#include "inventory/inventoryManager.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"

/// A shield that he doesn't own yet is made. Others come off before this one goes on.
bool meleeWeaponsGrabbedManager::setShieldActiveState(bool state, const std::string& shieldName) {
    const auto original = firstNamed(shieldTemplateInfoList, shieldName);
    if (!original) return false;
    auto its = firstNamed(shieldGrabbedInfoList, shieldName);
    const bool isWorn = its && its->isCurrentShield;
    if (!state && !isWorn && std::ranges::any_of(shieldGrabbedInfoList, [](const auto& other) { return other->isCurrentShield; })) return true;     // another one has taken its place
    if (!its) {
        its = std::make_shared<shieldGrabbedInfo>();
        its->Name = shieldName;
        its->equipShieldWhenPickedIfNotShieldEquippedPrevioulsy = original->equipShieldWhenPickedIfNotShieldEquippedPrevioulsy;
        shieldGrabbedInfoList.push_back(its);
    }
    if (!its->shieldStored) {
        its->shieldStored = make(original->shieldTemplate);
        its->shieldInstantiated = true;
        its->shieldTemplateIndex = original->shieldTemplateIndex;
    }
    const bool changes = its->isCurrentShield != state;
    currentShieldGrabbedInfo = its;
    for (const auto& other : std::vector(shieldGrabbedInfoList)) {
        const bool was = std::exchange(other->isCurrentShield, state && other == its);
        if (other == its || !was) continue;
        if (other->shieldStored) other->shieldStored->setActive(false);
        if (other->useEventsOnEquipShieldChangeState) other->eventOnUnequippShield();
    }
    if (state && its->shieldStored) its->shieldStored->setActive(true);
    if (changes && its->useEventsOnEquipShieldChangeState) (state ? its->eventOnEquipShield : its->eventOnUnequippShield)();
    if (!mainGrabbedObjectMeleeAttackSystem) return true;
    mainGrabbedObjectMeleeAttackSystem->setShieldInfo(shieldName, its->shieldStored, original->shieldHandMountPointTransformReference, original->shieldBackMountPointTransformReference, state);
    const bool hangsOnBack = state && mainInventoryManager && mainInventoryManager->initializingInventory;         // of who begins with one
    mainGrabbedObjectMeleeAttackSystem->setShieldActiveState(state && !hangsOnBack);
    if (hangsOnBack) mainGrabbedObjectMeleeAttackSystem->drawOrSheatheShield(false);
    return true;
}
void meleeWeaponsGrabbedManager::drawOrSheatheShield(bool state, const std::string& shieldName) {
    const auto fighter = mainGrabbedObjectMeleeAttackSystem;
    if (!setShieldActiveState(true, shieldName) || !fighter) return;
    fighter->drawOrSheatheShield(state);
    if (!state) {
        fighter->setShieldActiveFieldValueDirectly(false);
        if (fighter->holdsEmptyWeapon()) fighter->dropEmptyWeapon();    // the other hand held it for the shield
    }
}
void meleeWeaponsGrabbedManager::toggleDrawOrSheatheShield(const std::string& shieldName) {
    const auto its = firstNamed(shieldGrabbedInfoList, shieldName);
    const bool isUp = its && its->isCurrentShield && mainGrabbedObjectMeleeAttackSystem && mainGrabbedObjectMeleeAttackSystem->shieldActive;
    drawOrSheatheShield(!isUp, shieldName);
}
void meleeWeaponsGrabbedManager::checkEquipShieldIfNotCarryingPreviously() {
    const auto fighter = mainGrabbedObjectMeleeAttackSystem;
    if (!fighter || fighter->carryingShield || !mainInventoryManager) return;
    if (!meleeWeaponsGrabbedManagerActive && !fighter->shieldCanBeUsedWithoutMeleeWeapon) return;
    const auto its = firstNamed(shieldTemplateInfoList, mainInventoryManager->getLastInventoryObjectPickedName());
    if (!its || !its->equipShieldWhenPickedIfNotShieldEquippedPrevioulsy) return;
    mainInventoryManager->lastInventoryObjectPickedName.clear();        // once taken off it stays off
    mainInventoryManager->equipObjectByName(its->Name);
}
