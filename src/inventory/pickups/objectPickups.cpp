#include "inventory/pickups/objectPickups.h"
#include "core/playerComponentsManager.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpObject.h"
#include "melee/meleeWeaponsGrabbedManager.h"

bool inventoryPickup::checkIfCanBePicked() { return finderIsPlayer && store(); }
void inventoryPickup::confirmTakePickup() {
    checkIfUseInventoryObjectWhenPicked();
    const std::string name = mainPickupObject->inventoryObjectManager ? mainPickupObject->inventoryObjectManager->record()->Name : "";
    tell(!storePickupOnInventory ? "" : amountTaken > 1 ? name + " x " + toText(amountTaken) : name + " Stored");
    leaveRest();
}

bool meleeWeaponPickup::checkIfCanBePicked() { return storePickedWeaponsOnInventory = finderIsPlayer && mainPickupObject->inventoryObjectManager && store(); }
void meleeWeaponPickup::confirmTakePickup() {
    if (!finderIsPlayer || !storePickedWeaponsOnInventory) return;
    tell(weaponName + " Picked");
    leaveRest();
}
bool meleeWeaponConsumablePickup::checkIfCanBePicked() { return storePickedWeaponsOnInventory = finderIsPlayer && mainPickupObject->inventoryObjectManager && store(); }
void meleeWeaponConsumablePickup::confirmTakePickup() {
    if (!finderIsPlayer || !storePickedWeaponsOnInventory) return;
    tell(weaponConsumableName + " Picked");
    leaveRest();
}
/// Who keeps no weapons in the pockets takes it on the arm.
bool meleeShieldPickup::checkIfCanBePicked() {
    if (!finderIsPlayer || !mainPickupObject->inventoryObjectManager) return false;
    const auto arms = partOf(player, &playerComponentsManager::mainMeleeWeaponsGrabbedManager);
    canPickCurrentObject = true;
    amountTaken = mainPickupObject->amount;
    if (arms && arms->storePickedWeaponsOnInventory) store();
    else {
        if (arms) arms->setShieldActiveState(true, shieldName);
        mainPickupObject->amount = 0;
    }
    return storePickedShieldsOnInventory = canPickCurrentObject;
}
void meleeShieldPickup::confirmTakePickup() {
    if (!finderIsPlayer || !storePickedShieldsOnInventory) return;
    tell(shieldName + " Picked");
    leaveRest();
}
