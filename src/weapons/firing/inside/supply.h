#pragma once
#include "blocks/moment.h"
#include "weapons/firing/playerWeaponSystem.h"

/// What a weapon that works for as long as it is on takes from its magazine.
class supply {
public:
    /// It is switched on, until the weapon lets go of its trigger.
    void begin(const playerWeaponSystem& weapon) { begunAt = weapon.timesLetGo(); }
    /// Each frame that it is on; false: it has run dry.
    bool spend(playerWeaponSystem& weapon, float rate, int amount) {
        if (isThere(weapon) && lastTimeUsed.isOver(rate)) {
            weapon.useAmmo(amount);
            lastTimeUsed.setToBeat(rate);
            weapon.checkToUpdateInventoryWeaponAmmoTextFromWeaponSystem();
        }
        return isThere(weapon);
    }
    /// Each frame, for what is on until then: whether it goes on. One that has run dry stays off until there are rounds.
    bool serves(playerWeaponSystem& weapon, bool isOn, bool& hasRunDry, float rate, int amount) {
        if (hasRunDry) hasRunDry = !isBack(weapon);
        if (!isOn || begunAt != weapon.timesLetGo()) return false;
        hasRunDry = !spend(weapon, rate, amount);
        return !hasRunDry;
    }
    static bool isThere(playerWeaponSystem& weapon) { return weapon.remainAmmoInClip() && !weapon.reloading; }
    static bool isBack(playerWeaponSystem& weapon) { return isThere(weapon) && weapon.carryingWeapon(); }

private:
    moment lastTimeUsed;
    unsigned begunAt = 0;
};
