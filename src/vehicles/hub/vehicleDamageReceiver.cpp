/*
 * Ties one collider to the hub of its vehicle: damage is scaled and handed on, energy and fuel
 * figures are read from the hub, and without one damage is dropped and the figures are 0.
 */
#include "vehicles/hub/vehicleDamageReceiver.h"
#include "vehicles/hub/vehicleHUDManager.h"

ref<healthManagement> vehicleDamageReceiver::partOwner() { return hudManager; }

void vehicleDamageReceiver::setVehicle(ref<sceneObject> vehicleSceneObject, ref<vehicleHUDManager> currentVehicleHUDManager) {
    vehicle = vehicleSceneObject;
    hudManager = currentVehicleHUDManager;
}

void vehicleDamageReceiver::setDamageWithHealthManagement(const hitInfo& hit) {
    // The caller's hit stays as it was; 20 damage times 1.5 reaches the hub as 30.
    hitInfo scaledHit = hit;
    scaledHit.damageAmount *= damageMultiplier;
    if (hudManager) hudManager->setDamage(scaledHit);
}

float vehicleDamageReceiver::getAuxEnergyAmount() const { return hudManager ? hudManager->auxPowerAmount : 0; }

void vehicleDamageReceiver::addAuxEnergyAmount(float amount) {
    if (hudManager) hudManager->addAuxEnergyAmount(amount);
}

float vehicleDamageReceiver::getMaxEnergyAmount() const { return hudManager ? hudManager->maxBoostAmount : 0; }

float vehicleDamageReceiver::getMaxFuelAmount() const { return hudManager ? hudManager->maxFuelAmount : 0; }
