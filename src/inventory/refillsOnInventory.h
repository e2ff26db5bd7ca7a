#pragma once
#include "inventory/inside/pools.h"
#include "inventory/objectOnInventory.h"

/// What fills something up: each piece holds so much of it.
class refillOnInventory : public objectOnInventory {
public:
    void activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) override;

protected:
    virtual const pool& itsPool() const = 0;
    int unitsUsed(float taken, int units, int each) const;
};

class healthOnInventory : public refillOnInventory {
public:
    bool showDebugPrint = false;
    void activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) override;

protected:
    const pool& itsPool() const override { return pool::health; }
};
class energyOnInventory : public refillOnInventory {
    const pool& itsPool() const override { return pool::energy; }
};
class shieldOnInventory : public refillOnInventory {
    const pool& itsPool() const override { return pool::shield; }
};
class staminaOnInventory : public refillOnInventory {
    const pool& itsPool() const override { return pool::stamina; }
};
class oxygenOnInventory : public refillOnInventory {
    const pool& itsPool() const override { return pool::oxygen; }
};
class jetpackFuelOnInventory : public refillOnInventory {
    const pool& itsPool() const override { return pool::jetpackFuel; }
};
