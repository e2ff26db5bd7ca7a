/*
 * Declares the pickups that change a character for good or for a time. Those under
 * playerOnlyPickup supply an effect and a default text, and the base fixes the order in which they
 * run. General, money and power pickups stand directly on pickupType.
 */
#pragma once
#include "inventory/pickups/pickupType.h"

class powersAndAbilitiesSystem;

// What makes a character richer, stronger or wiser.

/// Changes stats by name.
class generalPickup : public pickupType {
public:
    // One change to one stat, found by Name; the event list is used when useRemoteEvent is set.
    struct statInfo {
        std::string Name;
        float amountToAdd = 0;
        bool useRemoteEvent = false;
        std::vector<std::string> remoteEventList;
    };

    std::vector<shared<statInfo>> statInfoList;
    // Used in the built-in message: "Herb" with 3 taken and stored reads "Herb x 3 Stored".
    std::string pickupName;

    void setConsumableName(const std::string& newConsumableName) { pickupName = newConsumableName; }

    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;
};

/// For players only, who take all of it.
class playerOnlyPickup : public pickupType {
public:
    // Refuses vehicles and characters unless the player flag is set too.
    bool checkIfCanBePicked() override { return tryReserveForPlayer(); }

    void confirmTakePickup() override;

protected:
    // Runs before defaultMessage() and may change amountTaken, so the text can show the final
    // number.
    virtual void applyEffect() = 0;
    virtual std::string defaultMessage() const = 0;
};

class grabObjectsStrengthPickup : public playerOnlyPickup {
    void applyEffect() override;

    std::string defaultMessage() const override { return "Grab Objects Strength + " + toText(amountTaken); }
};

class inventoryWeightBagPickup : public playerOnlyPickup {
    void applyEffect() override;

    std::string defaultMessage() const override { return "Inventory Weight Bag + " + toText(amountTaken); }
};

/// More slots in the inventory.
class inventoryExtraSpacePickup : public playerOnlyPickup {
    void applyEffect() override;

    std::string defaultMessage() const override { return "+" + toText(amountTaken) + " slots added to inventory"; }
};

class skillPointPickup : public playerOnlyPickup {
    void applyEffect() override;

    std::string defaultMessage() const override { return "Skill point x " + toText(amountTaken); }
};

class experiencePickup : public playerOnlyPickup {
public:
    bool useExperienceRandomRange = false;
    // Rolled when the take is confirmed, replacing the amount the test noted.
    vector2 experienceRandomRange;  ///< From x to y, whatever its amount.

protected:
    void applyEffect() override;

    std::string defaultMessage() const override { return "Experience increased in " + toText(amountTaken); }
};

class experienceMultiplierPickup : public playerOnlyPickup {
public:
    float experienceMultiplierAmount = 0, experienceMultiplierDuration = 0;  ///< Seconds.

    // Reserves no amount, since the effect doesn't depend on one.
    bool checkIfCanBePicked() override { return canPickCurrentObject = finderIsPlayer; }

protected:
    void applyEffect() override;

    std::string defaultMessage() const override {
        return "Exp Multiplier x " + toText(experienceMultiplierAmount) + " during " + toText(experienceMultiplierDuration) + " seconds";
    }
};

/// It clinks, and `currencySystem` shows how much there is.
class moneyPickup : public pickupType {
public:
    bool useMoneyRandomRange = false;
    // Handed to the money call together with the switch above; the pickup's amount is passed as
    // well.
    vector2 moneyRandomRange;

    bool checkIfCanBePicked() override { return tryReserveForPlayer(); }

    void confirmTakePickup() override;
};

class powerPickup : public pickupType {
public:
    std::string powerName;
    // Filled by the test and read by the confirmation, so the test has to run first for each
    // finder.
    ref<powersAndAbilitiesSystem> powersAndAbilitiesManager;

    // Passes only if a powers system is found, so a finder without one leaves the pickup where it
    // is.
    bool checkIfCanBePicked() override;
    void confirmTakePickup() override;
};
