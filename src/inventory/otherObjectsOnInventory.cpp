#include "inventory/otherObjectsOnInventory.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/getFrom.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/objectPickups.h"
#include "inventory/pickups/progressionPickups.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"

using components = playerComponentsManager;

void generalItemOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    if (!getFrom<components>(currentPlayer)) return;
    const auto events = partOf(currentPlayer, &components::mainRemoteEventSystem);
    const auto stats = partOf(currentPlayer, &components::mainPlayerStatsSystem);
    const bool hasFullStat = stats && useOnlyAmountNeeded && std::any_of(statInfoList.begin(), statInfoList.end(), [&](const auto& stat) {
        return stats->isStatOnMaxAmount(stat->Name);
    });
    const bool isAbilityBusy = checkIfAbilityIsNotActiveOrOnCoolDown && checkIfAbilitiesOnUseOrCooldown(currentPlayer);
    if (hasFullStat || isAbilityBusy) amountToUse = 0;
    else if (stats)
        for (const auto& stat : std::vector(statInfoList)) {
            stats->addOrRemovePlayerStateAmount(stat->Name, stat->amountToAdd);
            if (stat->useRemoteEvent) remoteEventSystem::callEvents(events, stat->remoteEventList);
        }
    reportAmountUsed(currentPlayer, amountToUse);
    if (amountToUse <= 0) return;
    closeMenuIfWanted(currentPlayer, amountToUse);
    checkIfEnableAbilitiesOnUseInventoryObject(currentPlayer);
    checkIfActivateAbilitiesOnUseInventoryObject(currentPlayer);
}

void meleeShieldOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int) {
    const auto meleeWeapons = partOf(currentPlayer, &components::mainMeleeWeaponsGrabbedManager);
    const auto inventory = partOf(currentPlayer, &components::mainInventoryManager);
    if (!meleeWeapons || !mainMeleeShieldPickup) return;
    const std::string name = mainMeleeShieldPickup->shieldName;
    // or the inventory would not know that it is worn
    if (inventory && !inventory->checkIfInventoryObjectEquipped(name)) inventory->equipObjectByName(name);
    else meleeWeapons->toggleDrawOrSheatheShield(name);
}

bool meleeShieldOnInventory::setObjectEquippedStateOnInventory(ref<sceneObject> currentPlayer, bool state) {
    const auto meleeWeapons = partOf(currentPlayer, &components::mainMeleeWeaponsGrabbedManager);
    return meleeWeapons && mainMeleeShieldPickup && meleeWeapons->setShieldActiveState(state, mainMeleeShieldPickup->shieldName);
}

void meleeWeaponConsumableOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    if (const auto melee = partOf(currentPlayer, &components::mainGrabbedObjectMeleeAttackSystem)) {
        if (mainMeleeWeaponConsumablePickup && melee->setDamageTypeAndReactionInfo(mainMeleeWeaponConsumablePickup->weaponConsumableName))
            checkRemoteEvents(currentPlayer);
        else amountToUse = 0;
    }
    reportAmountUsed(currentPlayer, amountToUse);
    closeMenuIfWanted(currentPlayer, amountToUse);
}

void carryPhysicallyObjectFromInventory::carryPhysicalObjectFromInventory(ref<sceneObject> currentPlayer) {
    const auto grabber = getFrom<grabObjects>(currentPlayer);
    if (!grabber || !mainGrabPhysicalObjectSystem) return;
    mainGrabPhysicalObjectSystem->setCurrentPlayer(currentPlayer);
    grabber->grabCurrenObject(&mainGrabPhysicalObjectSystem->object());  // what he holds already is dropped
}

// For tools

std::string inventoryTemplateCreationSystem::itemName() const {
    const auto item = object().getBelow<inventoryObject>(true);
    return item && item->inventoryObjectInfo ? item->inventoryObjectInfo->Name : std::string();
}

void consumableInventoryTemplateCreationSystem::createInventoryTemplateObject() {
    if (const auto pickup = object().get<generalPickup>()) pickup->setConsumableName(itemName());
}

void meleeShieldInventoryTemplateCreationSystem::createInventoryTemplateObject() {
    if (const auto pickup = object().get<meleeShieldPickup>()) pickup->setMeleeShieldName(itemName());
}

void meleeWeaponConsumableInventoryTemplateCreationSystem::createInventoryTemplateObject() {
    if (const auto pickup = object().get<meleeWeaponConsumablePickup>()) pickup->setWeaponConsumableName(itemName());
}

void meleeWeaponInventoryTemplateCreationSystem::createInventoryTemplateObject() {
    if (const auto pickup = object().get<meleeWeaponPickup>()) pickup->setMeleeWeaponName(itemName());
}
