#pragma once
#include "platform/scene/component.h"

class weaponObjectInfo;

/// The melee weapons that a character owns.
class meleeWeaponsGrabbedManager : public component {
public:
    bool meleeWeaponsGrabbedManagerActive = false;         ///< They can be drawn.
    bool storePickedWeaponsOnInventory = false;            ///< They live in the pockets.
    bool currentMeleeWeaponSheathedOrCarried = false;      ///< One is in the hand, or worn.

    void checkMeleeWeaponToUse(const std::string& weaponNameToSearch, bool checkIfWeaponNotFound);
    void disableCurrentMeleeWeapon(const std::string& weaponName);
    bool equipMeleeWeapon(const std::string& weaponNameToSearch, bool checkIfWeaponNotFound);
    bool unEquipMeleeWeapon(const std::string& weaponNameToSearch, bool dropWeaponObject);
    bool checkWeaponToSelectOnQuickAccessSlots(const std::string& weaponName);
    bool characterIsCarryingWeapon();
    std::string getCurrentWeaponName();
    bool setShieldActiveState(bool state, const std::string& shieldName);
    void toggleDrawOrSheatheShield(const std::string& shieldName);
    ref<weaponObjectInfo> getWeaponGrabbedByName(const std::string& weaponName);
};
