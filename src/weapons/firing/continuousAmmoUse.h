#pragma once
#include "blocks/timestamp.h"
#include "weapons/firing/playerWeaponSystem.h"

/// What a weapon that works for as long as it is on takes from its magazine.
class continuousAmmoUse {
public:
    /// It is switched on, until the weapon's `letGo`.
    void begin(const playerWeaponSystem& weapon) { cancelCountAtStart = weapon.getCancelCount(); }

    /// Each frame that it is on; false: it has run dry.
    bool keepDraining(playerWeaponSystem& weapon, float interval, int amount) {
        if (hasUsableRounds(weapon) && lastTimeUsed.hasElapsed(interval)) {
            weapon.useAmmo(amount);
            lastTimeUsed.advanceToDueTime(interval);
            weapon.checkToUpdateInventoryWeaponAmmoTextFromWeaponSystem();
        }
        return hasUsableRounds(weapon);
    }

    /// Each frame, for what is on until then: whether it goes on. One that has run dry stays off until there are rounds.
    bool tryContinue(playerWeaponSystem& weapon, bool isOn, bool& hasRunDry, float interval, int amount) {
        if (hasRunDry) hasRunDry = !isUsableAgain(weapon);
        if (!isOn || cancelCountAtStart != weapon.getCancelCount()) return false;
        hasRunDry = !keepDraining(weapon, interval, amount);
        return !hasRunDry;
    }

    static bool hasUsableRounds(playerWeaponSystem& weapon) { return weapon.remainAmmoInClip() && !weapon.reloading; }

    static bool isUsableAgain(playerWeaponSystem& weapon) { return hasUsableRounds(weapon) && weapon.carryingWeapon(); }

private:
    timestamp lastTimeUsed;
    unsigned cancelCountAtStart = 0;
};
