#pragma once
#include "platform/scene/component.h"

struct inventoryInfo;

/// Whatever can be held as a weapon. The inventory keeps one of these without knowing which kind it is.
class weaponObjectInfo : public component {
public:
    virtual std::string getWeaponName() { return {}; }

    virtual bool isMeleeWeapon() { return false; }

    virtual bool isFireWeapon() { return false; }

    virtual std::string getAmmoText() { return {}; }

    virtual int getProjectilesInWeaponMagazine() { return -1; }

    virtual std::string getWeaponAmmoName() { return {}; }

    virtual void setWeaponRemainAmmoAmount(int) {}

    virtual void writeWeaponState(inventoryInfo&) {}  ///< Writes down what is in it and on it: it leaves, or goes back into the inventory.

    virtual void readWeaponState(const inventoryInfo&) {}  ///< It has what that item had in it and on it.

    virtual bool isWeaponUseRemainAmmoFromInventoryActive() { return false; }
};
