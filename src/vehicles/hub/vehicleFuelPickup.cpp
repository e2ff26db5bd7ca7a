/*
 * Gives fuel to a vehicle that finds it, or stores it in a player's inventory. checkIfCanBePicked
 * has to succeed first, because it settles the amountTaken that confirmTakePickup hands over and
 * announces.
 */
#include "vehicles/hub/vehicleFuelPickup.h"
#include "damage/applyDamage.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpObject.h"

bool vehicleFuelPickup::checkIfCanBePicked() {
    if (finderIsPlayer) return tryStoreInInventory();
    if (!finderIsVehicle) return false;
    pickUpObject& pickup = *mainPickupObject;
    // At least 1, as it is divided by below. Three units of 10 offer 30 fuel; if the vehicle takes
    // 20, the pickup loses 20 / 10 = 2 units.
    const int fuelPerUnit = pickup.useAmountPerUnit ? std::max(pickup.amountPerUnit, 1) : 1;
    amountTaken = toInt(applyDamage::getFuelAmountToPick(vehicle, static_cast<float>(pickup.amount * fuelPerUnit)));
    // A vehicle that has no room for a whole point of fuel leaves the pickup untouched.
    if (amountTaken < 1) return false;
    pickup.amount -= amountTaken / fuelPerUnit;
    if (pickup.useAmountPerUnit && showDebugPrint) logInformation("TOTAL " + toText(amountTaken / fuelPerUnit));
    return canPickCurrentObject = true;
}

void vehicleFuelPickup::confirmTakePickup() {
    if (finderIsVehicle) {
        applyDamage::setFuel(static_cast<float>(amountTaken), vehicle);
        announcePickup("Fuel x " + toText(amountTaken));
        return removePickup();
    }
    const auto inventoryItem = mainPickupObject->inventoryObjectManager;
    announcePickup((inventoryItem ? inventoryItem->completeInfo()->Name : std::string("Fuel"))
            + (amountTaken > 1 ? " x " + toText(amountTaken) : " Stored"));
    if (takeWithTrigger) removePickup();
    else removeOrLeaveRest();
}
