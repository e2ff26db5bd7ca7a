#include "abilities/powers/otherPowers.h"
#include "abilities/stats/oxygenSystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/staminaSystem.h"
#include "blocks/getFrom.h"
#include "blocks/reach.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "damage/characterDamageReceiver.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryWeightManager.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "inventory/trade/currencySystem.h"
#include "melee/grab/grabObjects.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

using components = playerComponentsManager;

static ref<healthManagement> healthOn(const ref<sceneObject>& o) { return applyDamage::getHealthManagement(o); }

static ref<vehicleHUDManager> hubOf(const ref<sceneObject>& o) { return applyDamage::getVehicleHUDManager(o); }

// Giving and taking

void applyDamage::setHeal(float healAmount, ref<sceneObject> objectToHeal) {
    if (const auto h = healthOn(objectToHeal)) h->setHealWithHealthManagement(healAmount);
}

void applyDamage::setShield(float shieldAmount, ref<sceneObject> objectToAddAmount) {
    if (const auto h = healthOn(objectToAddAmount)) h->setShieldWithHealthManagement(shieldAmount);
}

void applyDamage::setFuel(float fuelAmount, ref<sceneObject> vehicle) {
    if (const auto h = healthOn(vehicle)) h->setFuelWithHealthManagement(fuelAmount);
}

void applyDamage::removeFuel(float fuelAmount, ref<sceneObject> vehicle) {
    if (const auto h = healthOn(vehicle)) h->removeFuelWithHealthManagement(fuelAmount);
}

void applyDamage::setEnergy(float energyAmount, ref<sceneObject> objectToRecharge) {
    if (const auto powers = getFrom<otherPowers>(objectToRecharge)) powers->getEnergy(energyAmount);
    else if (const auto h = healthOn(objectToRecharge)) h->setEnergyWithHealthManagement(energyAmount);
}

void applyDamage::removeEnergy(float energyAmount, ref<sceneObject> objectToRecharge) {
    if (const auto powers = getFrom<otherPowers>(objectToRecharge)) powers->removeEnergy(energyAmount);
    else if (const auto h = healthOn(objectToRecharge)) h->removeEnergyWithHealthManagement(energyAmount);
}

void applyDamage::setStamina(float staminaAmount, ref<sceneObject> objectToAddAmount) {
    if (const auto s = partOf(objectToAddAmount, &components::mainStaminaSystem)) s->getStamina(staminaAmount);
}

void applyDamage::setOxygen(float oxygenAmount, ref<sceneObject> objectToAddAmount) {
    if (const auto s = partOf(objectToAddAmount, &components::mainOxygenSystem)) s->getOxygen(oxygenAmount);
}

void applyDamage::refillFullOxygen(ref<sceneObject> character) {
    if (const auto s = partOf(character, &components::mainOxygenSystem)) s->refillOxygen(0);
}

static int randomIntIn(vector2 range) { return roundToInt(randomFloat(range.x, range.y)); }

void applyDamage::setMoney(float moneyAmount, ref<sceneObject> objectToAddAmount, bool useMoneyRandomRange, vector2 moneyRandomRange) {
    if (const auto money = partOf(objectToAddAmount, &components::mainCurrencySystem))
        money->increaseTotalMoneyAmount(useMoneyRandomRange ? randomIntIn(moneyRandomRange) : moneyAmount);
}

void applyDamage::setExperience(float experienceAmount, ref<sceneObject> objectToAddAmount, ref<transform> objectTransform,
        bool useExperienceRandomRange, vector2 experienceRandomRange) {
    const auto experience = partOf(objectToAddAmount, &components::mainPlayerExperienceSystem);
    if (experience)
        experience->getExperienceAmount(useExperienceRandomRange ? randomIntIn(experienceRandomRange) : toInt(experienceAmount),
                objectTransform, true, "");
}

void applyDamage::setExperienceMultiplier(float experienceMultiplierAmount, ref<sceneObject> objectToAddAmount,
        float experienceMultiplierDuration) {
    if (const auto experience = partOf(objectToAddAmount, &components::mainPlayerExperienceSystem))
        experience->setExperienceMultiplier(experienceMultiplierAmount, experienceMultiplierDuration);
}

void applyDamage::setSkillPoints(float skillPointsAmount, ref<sceneObject> objectToAddAmount) {
    if (const auto experience = partOf(objectToAddAmount, &components::mainPlayerExperienceSystem))
        experience->getSkillPoints(toInt(skillPointsAmount));
}

void applyDamage::increaseInventoryBagWeight(float weightToIncrease, ref<sceneObject> objectToAddAmount) {
    if (const auto bag = partOf(objectToAddAmount, &components::mainInventoryWeightManager))
        bag->increaseInventoryBagWeight(weightToIncrease);
}

void applyDamage::increaseStrengthAmountAndUpdateStat(float strengthToIncrease, ref<sceneObject> objectToAddAmount) {
    if (const auto grabber = partOf(objectToAddAmount, &components::mainGrabObjects))
        grabber->increaseStrengthAmountAndUpdateStat(strengthToIncrease);
}

// Inventory

static bool checkIfCharacterAssigned(const ref<sceneObject>& character) {
    if (!character)
        logWarning("WARNING: not character has being sent to the function to get inventory objects, make sure a player has been assigned");
    return bool(character);
}

bool applyDamage::addInventoryExtraSpace(ref<sceneObject> character, int extraInventorySlotsAmount) {
    const auto inventory = checkIfCharacterAssigned(character) ? partOf(character, &components::mainInventoryManager) : nullptr;
    if (inventory) inventory->addInventoryExtraSpace(extraInventorySlotsAmount);
    return bool(inventory);
}

static int storeInInventory(const ref<sceneObject>& character, inventoryManager& inventory, const shared<inventoryInfo>& given) {
    if (!inventory.canBeStored(*given)) return 0;
    const int taken = inventory.tryToPickUpObject(given);
    logInformation("amount taken " + toText(taken));
    const auto messages = partOf(character, &components::mainPickUpsScreenInfo);
    if (messages && taken > 0) messages->recieveInfo(given->Name + (taken > 1 ? " x " + toText(taken) : " Stored"));
    return taken;
}

bool applyDamage::giveInventoryObjectToCharacter(ref<sceneObject> character, const std::string& inventoryObjectName,
        int inventoryObjectAmount, ref<transform> positionToInstantiateInventoryObjectPickup, float forceAmount,
        float maxRadiusToInstantiate, forceMode inventoryObjectForceMode, float forceRadius) {
    if (!checkIfCharacterAssigned(character) || !character->get<playerComponentsManager>()) return false;
    const auto inventory = partOf(character, &components::mainInventoryManager);
    const auto listedInfo = inventory && inventory->existInventoryInfoFromName(inventoryObjectName)
            ? inventory->getInventoryInfoByName(inventoryObjectName)
            : nullptr;
    if (!listedInfo || !listedInfo->inventorySceneObject) {
        logWarning("WARNING: Inventory object called " + inventoryObjectName
                + " not found or is not configured properly in the inventory list manager");
        return false;
    }
    const auto given = std::make_shared<inventoryInfo>(*listedInfo);
    given->amount = inventoryObjectAmount;
    const int taken = storeInInventory(character, *inventory, given);
    if (taken >= inventoryObjectAmount) return taken > 0;

    // What did not fit lies there to be picked up: nobody loses a reward
    const auto remaining = std::make_shared<inventoryInfo>(*given);
    remaining->amount = inventoryObjectAmount - taken;
    const auto position = positionToInstantiateInventoryObjectPickup;
    if (const auto pickup = inventoryListManager::spawnInventoryObject(inventory->worldTemplateOf(*remaining), position, remaining->amount,
                remaining)) {
        pickup->transform.move(scatterUpward(position->object(), maxRadiusToInstantiate));
        const auto body = getFrom<rigidBody>(pickup);
        if (body && position) body->addExplosionForce(forceAmount, position->position(), forceRadius, 1, inventoryObjectForceMode);
    }
    return taken > 0;
}

// Room for pickups: what fits is promised to them until it arrives

static float fittingAmount(float space, float offered, bool logs = true) {
    if (space <= 0) return 0;
    const float amount = std::min(space, offered);
    if (logs) {
        logInformation("amount to refill " + toText(space));
        logInformation(toText(amount));
    }
    return amount;
}

template <class Part, class Room, class Add>
static float reserveRefill(const ref<Part>& to, Room spaceOf, Add add, float offered) {
    const float taken = to ? fittingAmount(std::invoke(spaceOf, *to), offered) : 0;
    if (taken != 0) std::invoke(add, *to, taken);
    return taken;
}

float applyDamage::getHealthAmountToPick(ref<sceneObject> character, float amount) {
    const auto h = healthOn(character);
    return h ? h->getHealthAmountToPickWithHealthManagement(amount) : 0;
}

float applyDamage::getShieldAmountToPick(ref<sceneObject> character, float amount) {
    return reserveRefill(getFrom<characterDamageReceiver>(character), &characterDamageReceiver::getShieldAmountToLimit,
            &characterDamageReceiver::addAuxShieldAmount, amount);
}

float applyDamage::getStaminaAmountToPick(ref<sceneObject> character, float amount) {
    return reserveRefill(partOf(character, &components::mainStaminaSystem), &staminaSystem::getStaminaAmountToLimit,
            &staminaSystem::addAuxStaminaAmount, amount);
}

float applyDamage::getOxygenAmountToPick(ref<sceneObject> character, float amount) {
    return reserveRefill(partOf(character, &components::mainOxygenSystem), &oxygenSystem::getOxygenAmountToLimit,
            &oxygenSystem::addAuxOxygenAmount, amount);
}

float applyDamage::getEnergyAmountToPick(ref<sceneObject> character, float amount) {
    const auto powers = getFrom<otherPowers>(character);
    const auto hub = powers ? nullptr : hubOf(character);
    if (!powers && !hub) return 0;
    const float space = powers ? powers->getEnergyAmountToLimit() : hub->getEnergyAmountToLimit();
    const float taken = fittingAmount(space, amount, false);
    if (powers && space > 0) logInformation("amount to refill " + toText(space));
    addAuxEnergyAmount(character, taken);
    return taken;
}

float applyDamage::getFuelAmountToPick(ref<sceneObject> vehicleObject, float amount) {
    const auto hub = hubOf(vehicleObject);
    const float taken = hub ? fittingAmount(hub->getFuelAmountToLimit(), amount) : 0;
    addAuxFuelAmount(vehicleObject, taken);
    return taken;
}

int applyDamage::getPlayerWeaponAmmoAmountToPick(ref<playerWeaponsManager> weaponsManager, const std::string& weaponName,
        int ammoAmuntToAdd) {
    ref<IKWeaponSystem> weapon;
    if (weaponsManager)
        for (const auto& w : weaponsManager->weaponsList)
            if (w && w->weaponEnabled && w->getWeaponSystemName() == weaponName) weapon = w;
    const auto gun = weapon ? weapon->weaponSystemManager : nullptr;
    if (!gun || !gun->canIncreaseRemainAmmo()) return 0;
    const int taken = toInt(fittingAmount(gun->ammoAmountToMaximumLimit(), ammoAmuntToAdd));
    if (taken > 0) gun->addAuxRemainAmmo(taken);
    return taken;
}

int applyDamage::getVehicleWeaponAmmoAmountToPick(ref<vehicleWeaponSystem> weaponsManager, const std::string& weaponName,
        int ammoAmuntToAdd) {
    shared<vehicleWeaponSystem::vehicleWeapons> weapon;
    if (weaponsManager)
        for (const auto& w : weaponsManager->weapons)
            if (w->enabled && w->Name == weaponName) weapon = w;
    if (!weapon || !weaponsManager->canIncreaseRemainAmmo(weapon)) return 0;
    const int taken = toInt(fittingAmount(weaponsManager->ammoAmountToMaximumLimit(weapon), ammoAmuntToAdd));
    if (taken > 0) weaponsManager->addAuxRemainAmmo(weapon, taken);
    return taken;
}

// Energy and fuel: a character's powers have it, or a vehicle

float applyDamage::getCurrentEnergyAmount(ref<sceneObject> character) {
    if (const auto powers = getFrom<otherPowers>(character)) return powers->getCurrentEnergyAmount();
    const auto h = healthOn(character);
    return h ? h->getCurrentEnergyAmountWithHealthManagement() : 0;
}

float applyDamage::getMaxEnergyAmount(ref<sceneObject> character) {
    if (const auto powers = getFrom<otherPowers>(character)) return powers->getMaxEnergyAmount();
    const auto hub = hubOf(character);
    return hub ? hub->maxBoostAmount : 0;
}

float applyDamage::getAuxEnergyAmount(ref<sceneObject> character) {
    if (const auto powers = getFrom<otherPowers>(character)) return powers->auxPowerAmount;
    const auto hub = hubOf(character);
    return hub ? hub->auxPowerAmount : 0;
}

void applyDamage::addAuxEnergyAmount(ref<sceneObject> character, float amount) {
    if (const auto powers = getFrom<otherPowers>(character)) powers->addAuxEnergyAmount(amount);
    else if (const auto hub = hubOf(character)) hub->addAuxEnergyAmount(amount);
}

bool applyDamage::checkIfMaxEnergy(ref<sceneObject> character) {
    const auto powers = getFrom<otherPowers>(character);
    if (powers && powers->getCurrentEnergyAmount() >= powers->getMaxEnergyAmount()) return true;
    const auto h = healthOn(character);
    return h && h->checkIfMaxEnergyWithHealthManagement();
}

float applyDamage::getCurrentFuelAmount(ref<sceneObject> vehicle) {
    const auto h = healthOn(vehicle);
    return h ? h->getCurrentFuelAmountWithHealthManagement() : 0;
}

float applyDamage::getMaxFuelAmount(ref<sceneObject> vehicleObject) {
    const auto hub = hubOf(vehicleObject);
    return hub ? hub->maxFuelAmount : 0;
}

float applyDamage::getAuxFuelAmount(ref<sceneObject> vehicleObject) {
    const auto hub = hubOf(vehicleObject);
    return hub ? hub->auxFuelAmount : 0;
}

void applyDamage::addAuxFuelAmount(ref<sceneObject> vehicleObject, float amount) {
    if (const auto hub = hubOf(vehicleObject)) hub->addAuxFuelAmount(amount);
}

bool applyDamage::checkIfMaxFuel(ref<sceneObject> vehicle) {
    const auto h = healthOn(vehicle);
    return h && h->checkIfMaxFuelWithHealthManagement();
}
