#pragma once
#include "inventory/pickups/pickupType.h"

class playerWeaponsManager;

/// A firearm that lies there.
class weaponPickup : public pickupType {
public:
    std::string weaponName;                      ///< Empty: that of the thing in the catalogue.
    bool storePickedWeaponsOnInventory = false;  ///< A player has it in the inventory now.
    ref<playerWeaponsManager> weaponsManager;    ///< Of who takes it.

    void setWeaponName(const std::string& newWeaponName) { weaponName = newWeaponName; }

    const std::string& resolveWeaponName();  ///< Also before anybody has come.
    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;
};

/// Rounds for a weapon, which gives them their name.
class ammoPickup : public pickupType {
public:
    std::string ammoName;
    std::string unableToPickAmmoMessage = "You haven't weapons with this ammo type";
    ref<playerWeaponsManager> weaponsManager;

    void setAmmoName(const std::string& newAmmoName) { ammoName = newAmmoName; }

    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;

private:
    int countRoundsForWeapon();  // so many find room
    int countRoundsForVehicle();
    void giveRounds();
};

class weaponAttachmentPickup : public pickupType {
public:
    std::string weaponName, attachmentName;
    ref<playerWeaponsManager> weaponsManager;

    void setAttachmentName(const std::string& newAttachmentName) { attachmentName = newAttachmentName; }

    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;
};
