/*
 * Lets a single collider answer for the whole vehicle. setVehicle stores the vehicle and its hub,
 * and partOwner names that hub to the base class. The short methods at the end forward to the
 * long-named ones of healthManagement, so both sets of names lead to the same result.
 */
#pragma once
#include "damage/healthManagement.h"

/// Stands on each collider of a vehicle and passes everything on to its hub, damage times its own multiplier.
class vehicleDamageReceiver : public healthManagement {
public:
    // Above 1 this collider is a weak spot, below 1 it is armoured, and at 0 hits cost nothing.
    float damageMultiplier = 1;
    ref<sceneObject> vehicle;
    // Until this is set, damage has nowhere to go and is dropped.
    ref<vehicleHUDManager> hudManager;

    void setVehicle(ref<sceneObject> vehicleSceneObject, ref<vehicleHUDManager> currentVehicleHUDManager);

    ref<vehicleHUDManager> getHUDManager() const { return hudManager; }

    void destroyVehicle() { killCharacterWithHealthManagement(); }

    bool isVehicleDestroyed() { return checkIfDeadWithHealthManagement(); }

    float getAuxEnergyAmount() const;
    void addAuxEnergyAmount(float amount);
    float getMaxEnergyAmount() const;
    float getMaxFuelAmount() const;

    // As an override it also scales hits that come in through a healthManagement reference.
    void setDamageWithHealthManagement(const hitInfo&) override;

    ref<sceneObject> getCharacterOrVehicleWithHealthManagement() override { return vehicle; }

    ref<sceneObject> getVehicleWithHealthManagement() override { return vehicle; }

    ref<vehicleHUDManager> getVehicleHUDManagerWithHealthManagement() override { return hudManager; }

    // Only the hub tells
    bool isVehicleBeingDrivenWithHealthManagement() override { return false; }

    // The answer is the same for the vehicle's own colliders, so false doesn't prove that a
    // surface is foreign.
    bool checkIfDetectSurfaceBelongToVehicleWithHealthManagement(ref<collider>) override { return false; }

    // The same by other names
    void setDamage(const hitInfo& hit) { setDamageWithHealthManagement(hit); }

    // The multiplier isn't applied to healing.
    void setHeal(float amount) { setHealWithHealthManagement(amount); }

    float getCurrentHealthAmount() { return getCurrentHealthAmountWithHealthManagement(); }

    float getMaxHealthAmount() { return getMaxHealthAmountWithHealthManagement(); }

    float getAuxHealthAmount() { return getAuxHealthAmountWithHealthManagement(); }

    void addAuxHealthAmount(float amount) { addAuxHealthAmountWithHealthManagement(amount); }

    float getCurrentFuelAmount() { return getCurrentFuelAmountWithHealthManagement(); }

    // Returns nothing, whatever the name suggests: it passes fuel on to the vehicle.
    // getCurrentFuelAmount tells how much there is.
    void getFuel(float amount) { setFuelWithHealthManagement(amount); }

    void removeFuel(float amount) { removeFuelWithHealthManagement(amount); }

    float getCurrentEnergyAmount() { return getCurrentEnergyAmountWithHealthManagement(); }

    // Likewise passes energy on rather than reporting it.
    void getEnergy(float amount) { setEnergyWithHealthManagement(amount); }

    void removeEnergy(float amount) { removeEnergyWithHealthManagement(amount); }

    int getDecalImpactIndex() { return getDecalImpactIndexWithHealthManagement(); }

    void setDamageTargetOverTimeState(float delay, float duration, float amount, float rate, bool toDeath, int kind) {
        setDamageTargetOverTimeStateWithHealthManagement(delay, duration, amount, rate, toDeath, kind);
    }

    void removeDamagetTargetOverTimeState() { removeDamagetTargetOverTimeStateWithHealthManagement(); }

private:
    // Private here, yet the base class still reaches it through the virtual call.
    ref<healthManagement> partOwner() override;
};
