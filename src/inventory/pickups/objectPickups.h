#pragma once
#include "inventory/pickups/pickupType.h"

/// Any item: it goes into a player's inventory.
class inventoryPickup : public pickupType {
public:
    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;
};

class meleeWeaponPickup : public pickupType {
public:
    std::string weaponName;
    bool storePickedWeaponsOnInventory = false;  ///< A player has it now.

    void setMeleeWeaponName(const std::string& newWeaponName) { weaponName = newWeaponName; }

    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;
};

class meleeWeaponConsumablePickup : public pickupType {
public:
    std::string weaponConsumableName;
    bool storePickedWeaponsOnInventory = false;

    void setWeaponConsumableName(const std::string& newWeaponConsumableName) { weaponConsumableName = newWeaponConsumableName; }

    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;
};

class meleeShieldPickup : public pickupType {
public:
    std::string shieldName;
    bool storePickedShieldsOnInventory = false;

    void setMeleeShieldName(const std::string& newShieldName) { shieldName = newShieldName; }

    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;
};
