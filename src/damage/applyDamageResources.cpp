#include "abilities/powers/otherPowers.h"
#include "abilities/stats/oxygenSystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/staminaSystem.h"
#include "blocks/getFrom.h"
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

static ref<vehicleHUDManager> vehicleOf(const ref<sceneObject>& o) { return applyDamage::getVehicleHUDManager(o); }

// Giving and taking

void applyDamage::setHeal(float healAmount, ref<sceneObject> o) {
    if (const auto h = healthOn(o)) h->setHealWithHealthManagement(healAmount);
}

void applyDamage::setShield(float shieldAmount, ref<sceneObject> o) {
    if (const auto h = healthOn(o)) h->setShieldWithHealthManagement(shieldAmount);
}

void applyDamage::setFuel(float fuelAmount, ref<sceneObject> vehicle) {
    if (const auto h = healthOn(vehicle)) h->setFuelWithHealthManagement(fuelAmount);
}

void applyDamage::removeFuel(float fuelAmount, ref<sceneObject> vehicle) {
    if (const auto h = healthOn(vehicle)) h->removeFuelWithHealthManagement(fuelAmount);
}

void applyDamage::setEnergy(float energyAmount, ref<sceneObject> o) {
    if (const auto powers = getFrom<otherPowers>(o)) powers->getEnergy(energyAmount);
    else if (const auto h = healthOn(o)) h->setEnergyWithHealthManagement(energyAmount);
}

void applyDamage::removeEnergy(float energyAmount, ref<sceneObject> o) {
    if (const auto powers = getFrom<otherPowers>(o)) powers->removeEnergy(energyAmount);
    else if (const auto h = healthOn(o)) h->removeEnergyWithHealthManagement(energyAmount);
}

void applyDamage::setStamina(float staminaAmount, ref<sceneObject> o) {
    if (const auto s = partOf(o, &components::mainStaminaSystem)) s->getStamina(staminaAmount);
}

void applyDamage::setOxygen(float oxygenAmount, ref<sceneObject> o) {
    if (const auto s = partOf(o, &components::mainOxygenSystem)) s->getOxygen(oxygenAmount);
}

void applyDamage::refillFullOxygen(ref<sceneObject> character) {
    if (const auto s = partOf(character, &components::mainOxygenSystem)) s->refillOxygen(0);
}

static int randomWhole(vector2 range) { return roundToInt(randomFloat(range.x, range.y)); }

void applyDamage::setMoney(float moneyAmount, ref<sceneObject> o, bool useMoneyRandomRange, vector2 moneyRandomRange) {
    if (const auto money = partOf(o, &components::mainCurrencySystem))
        money->increaseTotalMoneyAmount(useMoneyRandomRange ? randomWhole(moneyRandomRange) : moneyAmount);
}

void applyDamage::setExperience(float experienceAmount, ref<sceneObject> o, ref<transform> objectTransform, bool useExperienceRandomRange,
        vector2 experienceRandomRange) {
    const auto experience = partOf(o, &components::mainPlayerExperienceSystem);
    if (experience)
        experience->getExperienceAmount(useExperienceRandomRange ? randomWhole(experienceRandomRange) : toInt(experienceAmount),
                objectTransform, true, "");
}

void applyDamage::setExperienceMultiplier(float experienceMultiplierAmount, ref<sceneObject> o, float experienceMultiplierDuration) {
    if (const auto experience = partOf(o, &components::mainPlayerExperienceSystem))
        experience->setExperienceMultiplier(experienceMultiplierAmount, experienceMultiplierDuration);
}

void applyDamage::setSkillPoints(float skillPointsAmount, ref<sceneObject> o) {
    if (const auto experience = partOf(o, &components::mainPlayerExperienceSystem)) experience->getSkillPoints(toInt(skillPointsAmount));
}

void applyDamage::increaseInventoryBagWeight(float weightToIncrease, ref<sceneObject> o) {
    if (const auto bag = partOf(o, &components::mainInventoryWeightManager)) bag->increaseInventoryBagWeight(weightToIncrease);
}

void applyDamage::increaseStrengthAmountAndUpdateStat(float strengthToIncrease, ref<sceneObject> o) {
    if (const auto grabber = partOf(o, &components::mainGrabObjects)) grabber->increaseStrengthAmountAndUpdateStat(strengthToIncrease);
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
        pickup->transform.move(randomInUnitSphere() * maxRadiusToInstantiate);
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

float applyDamage::getHealthAmountToPick(ref<sceneObject> o, float amount) {
    const auto h = healthOn(o);
    return h ? h->getHealthAmountToPickWithHealthManagement(amount) : 0;
}

float applyDamage::getShieldAmountToPick(ref<sceneObject> o, float amount) {
    return reserveRefill(getFrom<characterDamageReceiver>(o), &characterDamageReceiver::getShieldAmountToLimit,
            &characterDamageReceiver::addAuxShieldAmount, amount);
}

float applyDamage::getStaminaAmountToPick(ref<sceneObject> o, float amount) {
    return reserveRefill(partOf(o, &components::mainStaminaSystem), &staminaSystem::getStaminaAmountToLimit,
            &staminaSystem::addAuxStaminaAmount, amount);
}

float applyDamage::getOxygenAmountToPick(ref<sceneObject> o, float amount) {
    return reserveRefill(partOf(o, &components::mainOxygenSystem), &oxygenSystem::getOxygenAmountToLimit, &oxygenSystem::addAuxOxygenAmount,
            amount);
}

float applyDamage::getEnergyAmountToPick(ref<sceneObject> o, float amount) {
    const auto powers = getFrom<otherPowers>(o);
    const auto vehicle = powers ? nullptr : vehicleOf(o);
    if (!powers && !vehicle) return 0;
    const float space = powers ? powers->getEnergyAmountToLimit() : vehicle->getEnergyAmountToLimit();
    const float taken = fittingAmount(space, amount, false);
    if (powers && space > 0) logInformation("amount to refill " + toText(space));
    addAuxEnergyAmount(o, taken);
    return taken;
}

float applyDamage::getFuelAmountToPick(ref<sceneObject> o, float amount) {
    const auto vehicle = vehicleOf(o);
    const float taken = vehicle ? fittingAmount(vehicle->getFuelAmountToLimit(), amount) : 0;
    addAuxFuelAmount(o, taken);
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

float applyDamage::getCurrentEnergyAmount(ref<sceneObject> o) {
    if (const auto powers = getFrom<otherPowers>(o)) return powers->getCurrentEnergyAmount();
    const auto h = healthOn(o);
    return h ? h->getCurrentEnergyAmountWithHealthManagement() : 0;
}

float applyDamage::getMaxEnergyAmount(ref<sceneObject> o) {
    if (const auto powers = getFrom<otherPowers>(o)) return powers->getMaxEnergyAmount();
    const auto vehicle = vehicleOf(o);
    return vehicle ? vehicle->maxBoostAmount : 0;
}

float applyDamage::getAuxEnergyAmount(ref<sceneObject> o) {
    if (const auto powers = getFrom<otherPowers>(o)) return powers->auxPowerAmount;
    const auto vehicle = vehicleOf(o);
    return vehicle ? vehicle->auxPowerAmount : 0;
}

void applyDamage::addAuxEnergyAmount(ref<sceneObject> o, float amount) {
    if (const auto powers = getFrom<otherPowers>(o)) powers->addAuxEnergyAmount(amount);
    else if (const auto vehicle = vehicleOf(o)) vehicle->addAuxEnergyAmount(amount);
}

bool applyDamage::checkIfMaxEnergy(ref<sceneObject> o) {
    const auto powers = getFrom<otherPowers>(o);
    if (powers && powers->getCurrentEnergyAmount() >= powers->getMaxEnergyAmount()) return true;
    const auto h = healthOn(o);
    return h && h->checkIfMaxEnergyWithHealthManagement();
}

float applyDamage::getCurrentFuelAmount(ref<sceneObject> vehicle) {
    const auto h = healthOn(vehicle);
    return h ? h->getCurrentFuelAmountWithHealthManagement() : 0;
}

float applyDamage::getMaxFuelAmount(ref<sceneObject> o) {
    const auto vehicle = vehicleOf(o);
    return vehicle ? vehicle->maxFuelAmount : 0;
}

float applyDamage::getAuxFuelAmount(ref<sceneObject> o) {
    const auto vehicle = vehicleOf(o);
    return vehicle ? vehicle->auxFuelAmount : 0;
}

void applyDamage::addAuxFuelAmount(ref<sceneObject> o, float amount) {
    if (const auto vehicle = vehicleOf(o)) vehicle->addAuxFuelAmount(amount);
}

bool applyDamage::checkIfMaxFuel(ref<sceneObject> vehicle) {
    const auto h = healthOn(vehicle);
    return h && h->checkIfMaxFuelWithHealthManagement();
}
