#include "inventory/inside/pools.h"
#include "character/traversal/jetpackSystem.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"

static float roomForFuel(ref<sceneObject> who, float offered) {
    const auto jetpack = partOf(who, &playerComponentsManager::mainJetpackSystem);
    return jetpack ? clamp(jetpack->getJetpackFuelAmountToPick(), 0, offered) : 0;
}
static void fillFuel(float amount, ref<sceneObject> who) {
    if (const auto jetpack = partOf(who, &playerComponentsManager::mainJetpackSystem)) jetpack->getJetpackFuel(amount);
}

const pool pool::health{applyDamage::getHealthAmountToPick, applyDamage::setHeal};
const pool pool::shield{applyDamage::getShieldAmountToPick, applyDamage::setShield};
const pool pool::energy{applyDamage::getEnergyAmountToPick, applyDamage::setEnergy};
const pool pool::stamina{applyDamage::getStaminaAmountToPick, applyDamage::setStamina};
const pool pool::oxygen{applyDamage::getOxygenAmountToPick, applyDamage::setOxygen};
const pool pool::jetpackFuel{roomForFuel, fillFuel};
