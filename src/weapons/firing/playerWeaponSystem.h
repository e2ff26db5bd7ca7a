#pragma once
#include "platform/scene/component.h"

/// Fires a firearm, and counts its ammunition.
class playerWeaponSystem : public component {
public:
    bool canIncreaseRemainAmmo();
    int ammoAmountToMaximumLimit();           ///< Room that no pickup on its way has been promised.
    void addAuxRemainAmmo(int amount);
};
