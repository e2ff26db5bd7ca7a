#pragma once
#include "platform/scene/component.h"

/// The weapons of a vehicle.
class vehicleWeaponSystem : public component {
public:
    struct vehicleWeapons {
        std::string Name;
        bool enabled = true;
    };
    std::vector<std::shared_ptr<vehicleWeapons>> weapons;

    bool checkIfWeaponIsAvailable(const std::string& weaponName);
    bool hasAmmoLimit(const std::string& weaponName);
    bool hasMaximumAmmoAmount(const std::string& weaponName);
    bool canIncreaseRemainAmmo(std::shared_ptr<vehicleWeapons> weaponToCheck);
    int ammoAmountToMaximumLimit(std::shared_ptr<vehicleWeapons> weaponToCheck);   ///< Room that no pickup on its way has been promised.
    void addAuxRemainAmmo(std::shared_ptr<vehicleWeapons> weaponToCheck, int amount);
    void getAmmo(const std::string& ammoName, int amount);
    void changeWeaponState(bool state);
    void getCameraInfo(ref<transform> newCamera, bool useRotationInput);
    void setVehicleWeaponsComponents();
};
