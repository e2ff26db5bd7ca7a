#include "inventory/pickups/objectPickups.h"
#include "core/playerComponentsManager.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpObject.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"

bool inventoryPickup::checkIfCanBePicked() { return finderIsPlayer && tryStoreInInventory(); }

void inventoryPickup::confirmTakePickup() {
    checkIfUseInventoryObjectWhenPicked();
    const std::string name = mainPickupObject->inventoryObjectManager ? mainPickupObject->inventoryObjectManager->completeInfo()->Name : "";
    announcePickup(!storePickupOnInventory ? "" : amountTaken > 1 ? name + " x " + toText(amountTaken) : name + " Stored");
    removeOrLeaveRest();
}

bool meleeWeaponPickup::checkIfCanBePicked() {
    return storePickedWeaponsOnInventory = finderIsPlayer && mainPickupObject->inventoryObjectManager && tryStoreInInventory();
}

void meleeWeaponPickup::confirmTakePickup() {
    if (!finderIsPlayer || !storePickedWeaponsOnInventory) return;
    announcePickup(weaponName + " Picked");
    removeOrLeaveRest();
}

bool meleeWeaponConsumablePickup::checkIfCanBePicked() {
    return storePickedWeaponsOnInventory = finderIsPlayer && mainPickupObject->inventoryObjectManager && tryStoreInInventory();
}

void meleeWeaponConsumablePickup::confirmTakePickup() {
    if (!finderIsPlayer || !storePickedWeaponsOnInventory) return;
    announcePickup(weaponConsumableName + " Picked");
    removeOrLeaveRest();
}

/// Who keeps no weapons in the inventory takes it on the arm, and leaves a second one to others.
bool meleeShieldPickup::checkIfCanBePicked() {
    if (!finderIsPlayer || !mainPickupObject->inventoryObjectManager) return false;
    const auto meleeWeapons = partOf(player, &playerComponentsManager::mainMeleeWeaponsGrabbedManager);
    canPickCurrentObject = true;
    amountTaken = mainPickupObject->amount;
    if (meleeWeapons && meleeWeapons->storePickedWeaponsOnInventory) tryStoreInInventory();
    else {
        const auto fighter = partOf(player, &playerComponentsManager::mainGrabbedObjectMeleeAttackSystem);
        if (fighter && fighter->carryingShield && fighter->currentShieldName == shieldName) return canPickCurrentObject = false;
        if (meleeWeapons) meleeWeapons->setShieldActiveState(true, shieldName);
        mainPickupObject->amount = 0;
    }
    return storePickedShieldsOnInventory = canPickCurrentObject;
}

void meleeShieldPickup::confirmTakePickup() {
    if (!finderIsPlayer || !storePickedShieldsOnInventory) return;
    announcePickup(shieldName + " Picked");
    removeOrLeaveRest();
}
