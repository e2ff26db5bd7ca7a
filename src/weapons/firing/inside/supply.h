#pragma once
#include "blocks/moment.h"
#include "weapons/firing/playerWeaponSystem.h"

/// What a weapon that works for as long as it is on takes from its magazine.
class supply {
public:
    /// Each frame that it is on; false: it has run dry.
    bool spend(playerWeaponSystem& weapon, float rate, int amount) {
        if (isThere(weapon) && lastTimeUsed.isOver(rate)) {
            weapon.useAmmo(amount);
            lastTimeUsed.setToBeat(rate);
            weapon.checkToUpdateInventoryWeaponAmmoTextFromWeaponSystem();
        }
        return isThere(weapon);
    }
    static bool isThere(playerWeaponSystem& weapon) { return weapon.remainAmmoInClip() && !weapon.reloading; }
    static bool isBack(playerWeaponSystem& weapon) { return isThere(weapon) && weapon.carryingWeapon(); }

private:
    moment lastTimeUsed;
};
