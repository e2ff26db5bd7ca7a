#pragma once
#include "damage/healthManagement.h"

class IKDrivingSystem;
class playerCamera;
class soundSource;
class vehicleCameraController;

/// The one place through which others reach a vehicle.
class vehicleHUDManager : public healthManagement {
public:
    ref<vehicleCameraController> vehicleCameraManager;
    ref<IKDrivingSystem> IKDrivingManager;
    bool destroyed = false;
    bool isBeingDriven = false;
    float vehicleRadius = 0;                       ///< How far others keep off its middle.
    ref<sceneObject> currentPassenger;             ///< Who used it last.
    bool invincible = false, infiniteBoost = false, infiniteFuel = false;
    float maxBoostAmount = 0, maxFuelAmount = 0;
    float auxPowerAmount = 0, auxFuelAmount = 0;   ///< With what pickups on their way have promised.

    void setCurrentPassenger(ref<sceneObject> passenger) { currentPassenger = passenger; }
    ref<sceneObject> getCurrentDriver();
    ref<collider> getVehicleCollider();
    bool isVehicleFull();
    void setPlayerCameraParentAndPosition(ref<transform> mainCameraTransform, ref<playerCamera> playerCameraManager);  ///< Takes the picture into the vehicle.
    float getEnergyAmountToLimit() const { return maxBoostAmount - auxPowerAmount; }
    void addAuxEnergyAmount(float amount) { auxPowerAmount += amount; }
    float getFuelAmountToLimit() const { return maxFuelAmount - auxFuelAmount; }
    void addAuxFuelAmount(float amount) { auxFuelAmount += amount; }
    void destroyVehicle();
    void damageVehicle(float damageAmount);
    void removeEnergy(float amount);
    void removeFuel(float amount);
    void getHealth(float amount);
    void getEnergy(float amount);
    void getFuel(float amount);
    void getAmmo(const std::string& weaponName, int amount);
    ref<soundSource> getAudioSourceElement(const std::string& name);
    void destroyVehicleAtOnce();

    using healthManagement::killCharacterWithHealthManagement;   // by a hit: nothing happens
    void setDamageWithHealthManagement(const hitInfo&) override;
    void killCharacterWithHealthManagement() override;
    bool isVehicleWithHealthManagement() override { return !destroyed; }
    ref<sceneObject> getCharacterOrVehicleWithHealthManagement() override { return &object(); }
    ref<sceneObject> getVehicleWithHealthManagement() override { return &object(); }
    ref<vehicleHUDManager> getVehicleHUDManagerWithHealthManagement() override { return this; }
};
