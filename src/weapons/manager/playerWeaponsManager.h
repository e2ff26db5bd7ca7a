#pragma once
#include "platform/scene/component.h"

/// The firearms that a character carries.
class playerWeaponsManager : public component {
public:
    bool carryingWeaponInThirdPerson = false, carryingWeaponInFirstPerson = false;
    bool aimingInThirdPerson = false, aimingInFirstPerson = false;
    bool drawKeepWeaponWhenModeChanged = false;

    void checkIfDisableCurrentWeapon();
    void resetWeaponFiringAndAimingIfPlayerDisabled();
};
