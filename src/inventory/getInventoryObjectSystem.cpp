#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "inventory/getInventoryObjectSystem.h"
#include "inventory/getObjectFromInventorySystem.h"
#include "inventory/inventoryManager.h"
#include "melee/grab/grabObjects.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Only into empty hands; else it stays at his hip. Firearms are drawn without this.
static void drawIfMeleeWeapon(const ref<sceneObject>& player, const std::string& name) {
    using parts = playerComponentsManager;
    const auto meleeWeapons = partOf(player, &parts::mainMeleeWeaponsGrabbedManager);
    if (!meleeWeapons || !meleeWeapons->getWeaponTemplateByName(name)) return;
    const auto grabber = partOf(player, &parts::mainGrabObjects);
    const auto weapons = partOf(player, &parts::mainPlayerWeaponsManager);
    const bool handsAreFree = !(grabber && grabber->isGrabbedObject()) && !(weapons && weapons->isUsingWeapons());
    if (handsAreFree) partOf(player, &parts::mainInventoryManager)->checkQuickAccessSlotToSelectByName(name);
}

void getInventoryObjectSystem::giveObjectToPlayer() {
    if (!currentPlayer)
        return logWarning(
                "WARNING: Make sure to configure a player or configure the events to send the player, so that it can get the object", this);
    if (inventoryObjectName.empty())
        return logWarning(
                "WARNING: Make sure to configure an inventory object name in order to find its info on the inventory list manager", this);
    if (!positionToPlaceInventoryObject) positionToPlaceInventoryObject = &object().transform;
    const auto give = [this](const std::string& name, int amount) {
        const bool isStored = applyDamage::giveInventoryObjectToCharacter(currentPlayer, name, amount, positionToPlaceInventoryObject,
                forceAmount, maxRadiusToInstantiate, inventoryObjectForceMode, forceRadius);
        if (isStored) drawIfMeleeWeapon(currentPlayer, name);
        return isStored;
    };
    if (giveInventoryObjectList)
        for (const auto& entry : std::vector(inventoryElementInfoList)) give(entry->Name, entry->inventoryObjectAmount);
    else if (give(inventoryObjectName, objectAmount) && useEventIfObjectStored) eventIfObjectStored();
}

void getObjectFromInventorySystem::checkIfObjectFoundOnInventory() {
    const bool isFound =
            useInfiniteObjects || (mainInventoryManager && mainInventoryManager->getInventoryObjectAmountByName(inventoryObjectName) > 0);
    (isFound ? eventOnObjectFoundOnInventory : eventOnObjectNotFoundOnInventory)();
}

void getObjectFromInventorySystem::useInventoryObject(int amountToUse) {
    const int available = useInfiniteObjects ? 1
            : mainInventoryManager           ? mainInventoryManager->getInventoryObjectAmountByName(inventoryObjectName)
                                             : -1;
    if (available < amountToUse) return eventOnAmountNotAvailable();
    if (mainInventoryManager) mainInventoryManager->removeObjectAmountFromInventoryByName(inventoryObjectName, amountToUse);
    eventOnAmountAvailable();
}
