#pragma once
#include "inventory/pickups/pickupType.h"

/// What fills something up: its test reserves the room for it, so that no two pickups fill the same.
class poolPickup : public pickupType {
public:
    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;

protected:
    virtual std::string itsName() const = 0;
    virtual float amountToPick(ref<sceneObject> who, float offered) = 0;
    virtual void fill(ref<sceneObject> who, float amount) = 0;
    virtual std::string builtInMessage() const;
    virtual bool isUsedWhenPicked() const { return false; }
};

class healthPickup : public poolPickup {
public:
    bool checkIfCanBePicked() override;

protected:
    std::string itsName() const override { return "Health"; }
    bool isUsedWhenPicked() const override { return true; }
    float amountToPick(ref<sceneObject> who, float offered) override;
    void fill(ref<sceneObject> who, float amount) override;
};
class shieldPickup : public poolPickup {
    std::string itsName() const override { return "Shield"; }
    float amountToPick(ref<sceneObject> who, float offered) override;
    void fill(ref<sceneObject> who, float amount) override;
};
class energyPickup : public poolPickup {
    std::string itsName() const override { return "Energy"; }
    float amountToPick(ref<sceneObject> who, float offered) override;
    void fill(ref<sceneObject> who, float amount) override;
};
class staminaPickup : public poolPickup {
    std::string itsName() const override { return "Stamina"; }
    float amountToPick(ref<sceneObject> who, float offered) override;
    void fill(ref<sceneObject> who, float amount) override;
};
class oxygenPickup : public poolPickup {
public:
    bool refillOxygen = false;                 ///< All of it, whatever its amount.

protected:
    std::string itsName() const override { return "Oxygen"; }
    float amountToPick(ref<sceneObject> who, float offered) override;
    void fill(ref<sceneObject> who, float amount) override;
    std::string builtInMessage() const override;
};
/// For players; what the jetpack has no room for is lost.
class jetpackFuelPickup : public poolPickup {
    std::string itsName() const override { return "Jetpack Fuel"; }
    float amountToPick(ref<sceneObject> who, float offered) override;
    void fill(ref<sceneObject> who, float amount) override;
};
