/*
 * A common base turns the amount of a pickup into a refill, and each subclass names its resource
 * and the characterResource behind it. The base calls reserveRoom while it checks the pickup and
 * refill when it confirms it. Subclasses override these two, or the message, where their resource
 * follows other rules.
 */
#pragma once
#include "inventory/inside/characterResource.h"
#include "inventory/pickups/pickupType.h"

/// Fills something up. `checkIfCanBePicked` reserves room for it: no two pickups fill the same.
class resourcePickup : public pickupType {
public:
    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;

protected:
    virtual std::string resourceName() const = 0;
    virtual const characterResource& refilledResource() const = 0;

    // The result is subtracted from the pickup's amount, so it must not exceed what was offered.
    virtual float reserveRoom(ref<sceneObject> character, float offered) { return refilledResource().reserveRefill(character, offered); }

    // confirmTakePickup passes the whole number that was taken, and skips this call for a stored
    // pickup.
    virtual void refill(ref<sceneObject> character, float amount) { refilledResource().add(amount, character); }

    // It shows amountTaken, so it makes sense only once the check has settled that number.
    virtual std::string defaultMessage() const;

    // If true, the use is tried after the announcement and before the pickup is removed.
    virtual bool canBeUsedWhenPicked() const { return false; }
};

class healthPickup : public resourcePickup {
public:
    // Adds only a debug message; the result is that of the base.
    bool checkIfCanBePicked() override;

protected:
    std::string resourceName() const override { return "Health"; }

    bool canBeUsedWhenPicked() const override { return true; }

    const characterResource& refilledResource() const override { return characterResource::health; }
};

class shieldPickup : public resourcePickup {
    std::string resourceName() const override { return "Shield"; }

    const characterResource& refilledResource() const override { return characterResource::shield; }
};

class energyPickup : public resourcePickup {
    std::string resourceName() const override { return "Energy"; }

    const characterResource& refilledResource() const override { return characterResource::energy; }
};

class staminaPickup : public resourcePickup {
    std::string resourceName() const override { return "Stamina"; }

    const characterResource& refilledResource() const override { return characterResource::stamina; }
};

class oxygenPickup : public resourcePickup {
public:
    bool refillOxygen = false;  ///< All of it, whatever its amount.

protected:
    std::string resourceName() const override { return "Oxygen"; }

    const characterResource& refilledResource() const override { return characterResource::oxygen; }

    float reserveRoom(ref<sceneObject> character, float offered) override;
    // The full refill needs both refillOxygen and a player as finder; otherwise the plain amount
    // is added.
    void refill(ref<sceneObject> character, float amount) override;
    std::string defaultMessage() const override;
};

/// For players; what the jetpack has no room for is lost.
class jetpackFuelPickup : public resourcePickup {
    std::string resourceName() const override { return "Jetpack Fuel"; }

    const characterResource& refilledResource() const override { return characterResource::jetpackFuel; }

    float reserveRoom(ref<sceneObject> character, float offered) override;
};
