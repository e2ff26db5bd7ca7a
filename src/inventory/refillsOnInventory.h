/*
 * Objects that fill up a resource share one way of being used, and a subclass only supplies the
 * characterResource that reserves room and receives the amount. healthOnInventory replaces that
 * way to add events, debug messages and the closing of the menu, but still counts with unitsUsed.
 */
#pragma once
#include "inventory/inside/characterResource.h"
#include "inventory/objectOnInventory.h"

/// What fills something up: each piece holds so much of it.
class refillOnInventory : public objectOnInventory {
public:
    // amountToUse counts pieces; it is multiplied by the amount per unit before the resource sees
    // it.
    void activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) override;

protected:
    // Asked once to reserve and again to add, so both calls must give the same resource.
    virtual const characterResource& refilledResource() const = 0;
    // refill is measured in the resource, while offeredUnits and the result count pieces.
    int unitsUsed(float refill, int offeredUnits, int amountPerUnit) const;
};

class healthOnInventory : public refillOnInventory {
public:
    bool showDebugPrint = false;
    void activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) override;

protected:
    const characterResource& refilledResource() const override { return characterResource::health; }
};

class energyOnInventory : public refillOnInventory {
    const characterResource& refilledResource() const override { return characterResource::energy; }
};

class shieldOnInventory : public refillOnInventory {
    const characterResource& refilledResource() const override { return characterResource::shield; }
};

class staminaOnInventory : public refillOnInventory {
    const characterResource& refilledResource() const override { return characterResource::stamina; }
};

class oxygenOnInventory : public refillOnInventory {
    const characterResource& refilledResource() const override { return characterResource::oxygen; }
};

class jetpackFuelOnInventory : public refillOnInventory {
    const characterResource& refilledResource() const override { return characterResource::jetpackFuel; }
};
