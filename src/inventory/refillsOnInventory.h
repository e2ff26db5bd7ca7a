#pragma once
#include "inventory/objectOnInventory.h"

/// What fills something up: each piece holds so much of it.
class refillOnInventory : public objectOnInventory {
public:
    void activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) override;

protected:
    virtual float amountToPick(ref<sceneObject> player, float offered) = 0;
    virtual void fill(ref<sceneObject> player, float amount) = 0;
    int unitsUsed(float taken, int units) const;
};

class healthOnInventory : public refillOnInventory {
public:
    bool showDebugPrint = false;
    void activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) override;

protected:
    float amountToPick(ref<sceneObject> player, float offered) override;
    void fill(ref<sceneObject> player, float amount) override;
};
class energyOnInventory : public refillOnInventory {
    float amountToPick(ref<sceneObject> player, float offered) override;
    void fill(ref<sceneObject> player, float amount) override;
};
class shieldOnInventory : public refillOnInventory {
    float amountToPick(ref<sceneObject> player, float offered) override;
    void fill(ref<sceneObject> player, float amount) override;
};
class staminaOnInventory : public refillOnInventory {
    float amountToPick(ref<sceneObject> player, float offered) override;
    void fill(ref<sceneObject> player, float amount) override;
};
class oxygenOnInventory : public refillOnInventory {
    float amountToPick(ref<sceneObject> player, float offered) override;
    void fill(ref<sceneObject> player, float amount) override;
};
class jetpackFuelOnInventory : public refillOnInventory {
    float amountToPick(ref<sceneObject> player, float offered) override;
    void fill(ref<sceneObject> player, float amount) override;
};
