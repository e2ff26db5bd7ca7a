/*
 * Splits a refill in two: the test takes the amount out of the pickup and notes it in amountTaken,
 * and the confirmation fills with exactly that number. Oxygen and jetpack fuel replace the
 * question of how much to take, and oxygen also how it is given.
 */
#include "inventory/pickups/poolPickups.h"
#include "damage/applyDamage.h"
#include "inventory/pickups/pickUpObject.h"

bool poolPickup::checkIfCanBePicked() {
    if (storePickupOnInventory) return store();
    amountTaken = toInt(amountToPick(target(), static_cast<float>(mainPickupObject->amount)));
    // Taken off at once, so a second test sees what is left. With 10 offered and 4 accepted,
    // amountTaken is 4 and 6 remain; a result below 1 refuses the take.
    mainPickupObject->amount -= amountTaken;
    return canPickCurrentObject = amountTaken >= 1;
}
std::string poolPickup::builtInMessage() const { return itsName() + " x " + toText(amountTaken) + (storePickupOnInventory ? " Stored" : ""); }
/// Who only touches it uses it up, unless it went into the pockets.
void poolPickup::confirmTakePickup() {
    if (!storePickupOnInventory) fill(target(), static_cast<float>(amountTaken));
    tell(builtInMessage());
    if (isUsedWhenPicked()) checkIfUseInventoryObjectWhenPicked();
    if (takeWithTrigger && !storePickupOnInventory) leave();
    else leaveRest();
}

bool healthPickup::checkIfCanBePicked() {
    // The test has side effects, so its result is kept for the log and the return, not asked for
    // twice.
    const bool can = poolPickup::checkIfCanBePicked();
    if (showDebugPrint) logInformation("can pick current object " + toText(can));
    return can;
}

// A full refill reserves everything offered, however much room there is.
float oxygenPickup::amountToPick(ref<sceneObject> who, float offered) { return refillOxygen ? offered : poolPickup::amountToPick(who, offered); }
void oxygenPickup::fill(ref<sceneObject> who, float amount) {
    // Players get the full refill; other finders get the reserved amount.
    if (refillOxygen && finderIsPlayer) applyDamage::refillFullOxygen(who);
    else poolPickup::fill(who, amount);
}
std::string oxygenPickup::builtInMessage() const { return refillOxygen && !storePickupOnInventory ? "Oxygen Refilled" : poolPickup::builtInMessage(); }

// Anyone else is offered 0, which makes the test fail.
float jetpackFuelPickup::amountToPick(ref<sceneObject>, float offered) { return finderIsPlayer ? offered : 0; }
