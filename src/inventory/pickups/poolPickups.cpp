#include "inventory/pickups/poolPickups.h"
#include "character/traversal/jetpackSystem.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "inventory/pickups/pickUpObject.h"

bool poolPickup::checkIfCanBePicked() {
    if (storePickupOnInventory) return store();
    amountTaken = toInt(amountToPick(target(), static_cast<float>(mainPickupObject->amount)));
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
    const bool can = poolPickup::checkIfCanBePicked();
    if (showDebugPrint) logInformation("can pick current object " + toText(can));
    return can;
}
float healthPickup::amountToPick(ref<sceneObject> who, float offered) { return applyDamage::getHealthAmountToPick(who, offered); }
void healthPickup::fill(ref<sceneObject> who, float amount) { applyDamage::setHeal(amount, who); }
float shieldPickup::amountToPick(ref<sceneObject> who, float offered) { return applyDamage::getShieldAmountToPick(who, offered); }
void shieldPickup::fill(ref<sceneObject> who, float amount) { applyDamage::setShield(amount, who); }
float energyPickup::amountToPick(ref<sceneObject> who, float offered) { return applyDamage::getEnergyAmountToPick(who, offered); }
void energyPickup::fill(ref<sceneObject> who, float amount) { applyDamage::setEnergy(amount, who); }
float staminaPickup::amountToPick(ref<sceneObject> who, float offered) { return applyDamage::getStaminaAmountToPick(who, offered); }
void staminaPickup::fill(ref<sceneObject> who, float amount) { applyDamage::setStamina(amount, who); }

float oxygenPickup::amountToPick(ref<sceneObject> who, float offered) { return refillOxygen ? offered : applyDamage::getOxygenAmountToPick(who, offered); }
void oxygenPickup::fill(ref<sceneObject> who, float amount) {
    if (refillOxygen && finderIsPlayer) applyDamage::refillFullOxygen(who);
    else applyDamage::setOxygen(amount, who);
}
std::string oxygenPickup::builtInMessage() const { return refillOxygen && !storePickupOnInventory ? "Oxygen Refilled" : poolPickup::builtInMessage(); }

float jetpackFuelPickup::amountToPick(ref<sceneObject>, float offered) { return finderIsPlayer ? offered : 0; }
void jetpackFuelPickup::fill(ref<sceneObject> who, float amount) {
    if (const auto jetpack = partOf(who, &playerComponentsManager::mainJetpackSystem)) jetpack->getJetpackFuel(amount);
}
