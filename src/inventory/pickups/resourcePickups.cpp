#include "inventory/pickups/resourcePickups.h"
#include "damage/applyDamage.h"
#include "inventory/pickups/pickUpObject.h"

bool resourcePickup::checkIfCanBePicked() {
    if (storePickupOnInventory) return storeInInventory();
    amountTaken = toInt(amountToPick(target(), static_cast<float>(mainPickupObject->amount)));
    mainPickupObject->amount -= amountTaken;
    return canPickCurrentObject = amountTaken >= 1;
}
std::string resourcePickup::builtInMessage() const { return resourceName() + " x " + toText(amountTaken) + (storePickupOnInventory ? " Stored" : ""); }
/// Who only touches it uses it up, unless it went into the inventory.
void resourcePickup::confirmTakePickup() {
    if (!storePickupOnInventory) fill(target(), static_cast<float>(amountTaken));
    reportTaken(builtInMessage());
    if (isUsedWhenPicked()) checkIfUseInventoryObjectWhenPicked();
    if (takeWithTrigger && !storePickupOnInventory) removePickup();
    else finishTaking();
}

bool healthPickup::checkIfCanBePicked() {
    const bool can = resourcePickup::checkIfCanBePicked();
    if (showDebugPrint) logInformation("can pick current object " + toText(can));
    return can;
}

float oxygenPickup::amountToPick(ref<sceneObject> who, float offered) { return refillOxygen ? offered : resourcePickup::amountToPick(who, offered); }
void oxygenPickup::fill(ref<sceneObject> who, float amount) {
    if (refillOxygen && finderIsPlayer) applyDamage::refillFullOxygen(who);
    else resourcePickup::fill(who, amount);
}
std::string oxygenPickup::builtInMessage() const { return refillOxygen && !storePickupOnInventory ? "Oxygen Refilled" : resourcePickup::builtInMessage(); }

float jetpackFuelPickup::amountToPick(ref<sceneObject>, float offered) { return finderIsPlayer ? offered : 0; }
