/*
 * Declares one shared take-and-fill routine and the small classes that tell it what to fill. A
 * kind supplies a name for the message and a pool, and may override how much is taken or how it is
 * given. The base calls these hooks, so a new kind seldom needs its own test or confirmation.
 */
#pragma once
#include "inventory/inside/pools.h"
#include "inventory/pickups/pickupType.h"

/// What fills something up: its test reserves the room for it, so that no two pickups fill the same.
class poolPickup : public pickupType {
public:
    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;

protected:
    virtual std::string itsName() const = 0;
    virtual const pool& itsPool() const = 0;
    // offered is what the pickup still holds. The result becomes amountTaken, so return 0 to
    // refuse a finder.
    virtual float amountToPick(ref<sceneObject> who, float offered) { return itsPool().amountToPick(who, offered); }
    // Receives the amount the test reserved, not the amount left in the pickup.
    virtual void fill(ref<sceneObject> who, float amount) { itsPool().fill(amount, who); }
    virtual std::string builtInMessage() const;
    // Returning true matters for a stored pickup alone, and then only if
    // useInventoryObjectWhenPicked is set.
    virtual bool isUsedWhenPicked() const { return false; }
};

// Stored health can be used right away, which the other kinds here don't offer.
class healthPickup : public poolPickup {
public:
    bool checkIfCanBePicked() override;

protected:
    std::string itsName() const override { return "Health"; }
    bool isUsedWhenPicked() const override { return true; }
    const pool& itsPool() const override { return pool::health; }
};
class shieldPickup : public poolPickup {
    std::string itsName() const override { return "Shield"; }
    const pool& itsPool() const override { return pool::shield; }
};
class energyPickup : public poolPickup {
    std::string itsName() const override { return "Energy"; }
    const pool& itsPool() const override { return pool::energy; }
};
class staminaPickup : public poolPickup {
    std::string itsName() const override { return "Stamina"; }
    const pool& itsPool() const override { return pool::stamina; }
};
class oxygenPickup : public poolPickup {
public:
    // The message then names no number, unless the pickup is stored.
    bool refillOxygen = false;                 ///< All of it, whatever its amount.

protected:
    std::string itsName() const override { return "Oxygen"; }
    const pool& itsPool() const override { return pool::oxygen; }
    float amountToPick(ref<sceneObject> who, float offered) override;
    void fill(ref<sceneObject> who, float amount) override;
    std::string builtInMessage() const override;
};
/// For players; what the jetpack has no room for is lost.
class jetpackFuelPickup : public poolPickup {
    std::string itsName() const override { return "Jetpack Fuel"; }
    const pool& itsPool() const override { return pool::jetpackFuel; }
    float amountToPick(ref<sceneObject> who, float offered) override;
};
