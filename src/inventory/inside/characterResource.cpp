#include "inventory/inside/characterResource.h"
#include "character/traversal/jetpackSystem.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"

static float roomForFuel(ref<sceneObject> character, float offered) {
    const auto jetpack = partOf(character, &playerComponentsManager::mainJetpackSystem);
    return jetpack ? clamp(jetpack->getJetpackFuelAmountToPick(), 0, offered) : 0;
}

static void addFuel(float amount, ref<sceneObject> character) {
    if (const auto jetpack = partOf(character, &playerComponentsManager::mainJetpackSystem)) jetpack->getJetpackFuel(amount);
}

const characterResource characterResource::health{applyDamage::getHealthAmountToPick, applyDamage::setHeal};
const characterResource characterResource::shield{applyDamage::getShieldAmountToPick, applyDamage::setShield};
const characterResource characterResource::energy{applyDamage::getEnergyAmountToPick, applyDamage::setEnergy};
const characterResource characterResource::stamina{applyDamage::getStaminaAmountToPick, applyDamage::setStamina};
const characterResource characterResource::oxygen{applyDamage::getOxygenAmountToPick, applyDamage::setOxygen};
const characterResource characterResource::jetpackFuel{roomForFuel, addFuel};
