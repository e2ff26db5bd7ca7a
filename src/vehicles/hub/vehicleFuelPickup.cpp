#include "vehicles/hub/vehicleFuelPickup.h"
#include "damage/applyDamage.h"
#include "inventory/inventoryObject.h"
#include "inventory/inventoryInfo.h"
#include "inventory/pickups/pickUpObject.h"

bool vehicleFuelPickup::checkIfCanBePicked() {
    if (finderIsPlayer) return store();
    if (!finderIsVehicle) return false;
    pickUpObject& its = *mainPickupObject;
    const int each = its.useAmountPerUnit ? std::max(its.amountPerUnit, 1) : 1;
    amountTaken = toInt(applyDamage::getFuelAmountToPick(vehicle, static_cast<float>(its.amount * each)));
    if (amountTaken < 1) return false;
    its.amount -= amountTaken / each;
    if (its.useAmountPerUnit && showDebugPrint) logInformation("TOTAL " + toText(amountTaken / each));
    return canPickCurrentObject = true;
}
void vehicleFuelPickup::confirmTakePickup() {
    if (finderIsVehicle) {
        applyDamage::setFuel(static_cast<float>(amountTaken), vehicle);
        tell("Fuel x " + toText(amountTaken));
        return leave();
    }
    const auto stored = mainPickupObject->inventoryObjectManager;
    tell((stored ? stored->record()->Name : std::string("Fuel")) + (amountTaken > 1 ? " x " + toText(amountTaken) : " Stored"));
    if (takeWithTrigger) leave();
    else leaveRest();
}
