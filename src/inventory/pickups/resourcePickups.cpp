/*
 * Taking a pickup goes in two steps. checkIfCanBePicked reserves room in the recipient and settles
 * amountTaken; confirmTakePickup then refills with that amount, announces it and removes the
 * pickup or leaves the rest. With storePickupOnInventory set, the first step tries the inventory
 * instead and the second refills nothing.
 */
#include "inventory/pickups/resourcePickups.h"
#include "damage/applyDamage.h"
#include "inventory/pickups/pickUpObject.h"

bool resourcePickup::checkIfCanBePicked() {
    if (storePickupOnInventory) return tryStoreInInventory();
    amountTaken = toInt(reserveRoom(recipient(), static_cast<float>(mainPickupObject->amount)));
    // The amount leaves the object during the check already, so a second check would take again.
    // With 10 offered and room for 4, amountTaken is 4 and 6 remain.
    mainPickupObject->amount -= amountTaken;
    return canPickCurrentObject = amountTaken >= 1;
}

std::string resourcePickup::defaultMessage() const {
    return resourceName() + " x " + toText(amountTaken) + (storePickupOnInventory ? " Stored" : "");
}

/// Who only touches it uses it up, unless it went into the inventory.
void resourcePickup::confirmTakePickup() {
    if (!storePickupOnInventory) refill(recipient(), static_cast<float>(amountTaken));
    announcePickup(defaultMessage());
    if (canBeUsedWhenPicked()) checkIfUseInventoryObjectWhenPicked();
    if (takeWithTrigger && !storePickupOnInventory) removePickup();
    else removeOrLeaveRest();
}

bool healthPickup::checkIfCanBePicked() {
    const bool can = resourcePickup::checkIfCanBePicked();
    if (showDebugPrint) logInformation("can pick current object " + toText(can));
    return can;
}

float oxygenPickup::reserveRoom(ref<sceneObject> character, float offered) {
    // A full refill accepts the whole offer even if the character has less room.
    return refillOxygen ? offered : resourcePickup::reserveRoom(character, offered);
}

void oxygenPickup::refill(ref<sceneObject> character, float amount) {
    if (refillOxygen && finderIsPlayer) applyDamage::refillFullOxygen(character);
    else resourcePickup::refill(character, amount);
}

std::string oxygenPickup::defaultMessage() const {
    return refillOxygen && !storePickupOnInventory ? "Oxygen Refilled" : resourcePickup::defaultMessage();
}

// For others than the player 0 makes the check fail, and the pickup keeps its amount.
float jetpackFuelPickup::reserveRoom(ref<sceneObject>, float offered) { return finderIsPlayer ? offered : 0; }
