#include "inventory/refillsOnInventory.h"
#include "character/traversal/jetpackSystem.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"

/// A piece that was begun counts, measured against all that was offered.
int refillOnInventory::unitsUsed(float taken, int units) const {
    if (!useOnlyAmountNeeded) return units;
    const int each = content();
    const float offered = static_cast<float>(units * each);
    return (each > 0 ? toInt(taken) / each : 0) + (offered > 0 && std::fmod(taken, offered) > 0 ? 1 : 0);
}
void refillOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    const float taken = amountToPick(currentPlayer, static_cast<float>(amountToUse * content()));
    fill(currentPlayer, taken);
    report(currentPlayer, unitsUsed(taken, amountToUse));
}
void healthOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    const float taken = amountToPick(currentPlayer, static_cast<float>(amountToUse * content()));
    int used = 0;
    if (taken > 0 || !useOnlyAmountNeeded) {
        fill(currentPlayer, taken);
        used = unitsUsed(taken, amountToUse);
        if (showDebugPrint) {
            logInformation("health refilled " + toText(taken));
            logInformation("health units used " + toText(used));
        }
        checkRemoteEvents(currentPlayer);
    }
    report(currentPlayer, used);
    closeMenuAfterUse(currentPlayer, used);
}

float healthOnInventory::amountToPick(ref<sceneObject> player, float offered) { return applyDamage::getHealthAmountToPick(player, offered); }
void healthOnInventory::fill(ref<sceneObject> player, float amount) { applyDamage::setHeal(amount, player); }
float energyOnInventory::amountToPick(ref<sceneObject> player, float offered) { return applyDamage::getEnergyAmountToPick(player, offered); }
void energyOnInventory::fill(ref<sceneObject> player, float amount) { applyDamage::setEnergy(amount, player); }
float shieldOnInventory::amountToPick(ref<sceneObject> player, float offered) { return applyDamage::getShieldAmountToPick(player, offered); }
void shieldOnInventory::fill(ref<sceneObject> player, float amount) { applyDamage::setShield(amount, player); }
float staminaOnInventory::amountToPick(ref<sceneObject> player, float offered) { return applyDamage::getStaminaAmountToPick(player, offered); }
void staminaOnInventory::fill(ref<sceneObject> player, float amount) { applyDamage::setStamina(amount, player); }
float oxygenOnInventory::amountToPick(ref<sceneObject> player, float offered) { return applyDamage::getOxygenAmountToPick(player, offered); }
void oxygenOnInventory::fill(ref<sceneObject> player, float amount) { applyDamage::setOxygen(amount, player); }
float jetpackFuelOnInventory::amountToPick(ref<sceneObject> player, float offered) {
    const auto jetpack = partOf(player, &playerComponentsManager::mainJetpackSystem);
    return jetpack ? clamp(jetpack->getJetpackFuelAmountToPick(), 0, offered) : 0;
}
void jetpackFuelOnInventory::fill(ref<sceneObject> player, float amount) {
    if (const auto jetpack = partOf(player, &playerComponentsManager::mainJetpackSystem)) jetpack->getJetpackFuel(amount);
}
