#include "inventory/otherObjectsOnInventory.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/on.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/growthPickups.h"
#include "inventory/pickups/objectPickups.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"

using parts = playerComponentsManager;

void generalItemOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    if (!on<parts>(currentPlayer)) return;
    const auto events = partOf(currentPlayer, &parts::mainRemoteEventSystem);
    const auto stats = partOf(currentPlayer, &parts::mainPlayerStatsSystem);
    const bool isFull = stats && useOnlyAmountNeeded && std::any_of(statInfoList.begin(), statInfoList.end(), [&](const auto& stat) { return stats->isStatOnMaxAmount(stat->Name); });
    const bool isTooEarly = checkIfAbilityIsNotActiveOrOnCoolDown && checkIfAbilitiesOnUseOrCooldown(currentPlayer);
    if (isFull || isTooEarly) amountToUse = 0;
    else if (stats) for (const auto& stat : std::vector(statInfoList)) {
        stats->addOrRemovePlayerStateAmount(stat->Name, stat->amountToAdd);
        if (stat->useRemoteEvent) remoteEventSystem::callAll(events, stat->remoteEventList);
    }
    report(currentPlayer, amountToUse);
    if (amountToUse <= 0) return;
    closeMenuAfterUse(currentPlayer, amountToUse);
    checkIfEnableAbilitiesOnUseInventoryObject(currentPlayer);
    checkIfActivateAbilitiesOnUseInventoryObject(currentPlayer);
}

void meleeShieldOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int) {
    const auto arms = partOf(currentPlayer, &parts::mainMeleeWeaponsGrabbedManager);
    const auto pockets = partOf(currentPlayer, &parts::mainInventoryManager);
    if (!arms || !mainMeleeShieldPickup) return;
    const std::string name = mainMeleeShieldPickup->shieldName;
    if (pockets && !pockets->checkIfInventoryObjectEquipped(name)) pockets->equipObjectByName(name);       // or they would not know that it is worn
    else arms->toggleDrawOrSheatheShield(name);
}
bool meleeShieldOnInventory::setObjectEquippedStateOnInventory(ref<sceneObject> currentPlayer, bool state) {
    const auto arms = partOf(currentPlayer, &parts::mainMeleeWeaponsGrabbedManager);
    return arms && mainMeleeShieldPickup && arms->setShieldActiveState(state, mainMeleeShieldPickup->shieldName);
}

void meleeWeaponConsumableOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    if (const auto weapon = partOf(currentPlayer, &parts::mainGrabbedObjectMeleeAttackSystem)) {
        if (mainMeleeWeaponConsumablePickup && weapon->setDamageTypeAndReactionInfo(mainMeleeWeaponConsumablePickup->weaponConsumableName)) checkRemoteEvents(currentPlayer);
        else amountToUse = 0;
    }
    report(currentPlayer, amountToUse);
    closeMenuAfterUse(currentPlayer, amountToUse);
}

void carryPhysicallyObjectFromInventory::carryPhysicalObjectFromInventory(ref<sceneObject> currentPlayer) {
    const auto hands = on<grabObjects>(currentPlayer);
    if (!hands || !mainGrabPhysicalObjectSystem) return;
    mainGrabPhysicalObjectSystem->setCurrentPlayer(currentPlayer);
    hands->grabCurrenObject(&mainGrabPhysicalObjectSystem->object());      // full ones change
}

// For tools

std::string inventoryTemplateCreationSystem::itsName() const {
    const auto its = object().getBelow<inventoryObject>(true);
    return its && its->inventoryObjectInfo ? its->inventoryObjectInfo->Name : std::string();
}
void consumableInventoryTemplateCreationSystem::createInventoryTemplateObject() { if (const auto pickup = object().get<generalPickup>()) pickup->setConsumableName(itsName()); }
void meleeShieldInventoryTemplateCreationSystem::createInventoryTemplateObject() { if (const auto pickup = object().get<meleeShieldPickup>()) pickup->setMeleeShieldName(itsName()); }
void meleeWeaponConsumableInventoryTemplateCreationSystem::createInventoryTemplateObject() {
    if (const auto pickup = object().get<meleeWeaponConsumablePickup>()) pickup->setWeaponConsumableName(itsName());
}
void meleeWeaponInventoryTemplateCreationSystem::createInventoryTemplateObject() { if (const auto pickup = object().get<meleeWeaponPickup>()) pickup->setMeleeWeaponName(itsName()); }
