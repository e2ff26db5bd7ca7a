#pragma once
#include "platform/scene/component.h"

class pickUpObject;

/// What it means to take something that lies there. It stands beside a `pickUpObject`, which knows who comes, moves and
/// vanishes. Taking has two halves: the test decides and reserves, the confirmation gives.
class pickupType : public component {
public:
    bool storePickupOnInventory = false;        ///< Into the inventory, instead of its effect at once.
    bool useInventoryObjectWhenPicked = false;  ///< And one of it is used right away.
    bool useCustomPickupMessage = true;
    std::string objectTakenAsPickupMessage, objectTakenAsInventoryMessage;  ///< "-AMOUNT-" is how many.
    std::string explanation;
    bool useAbilitiesListToEnableOnTakePickup = false;
    std::vector<std::string> abilitiesListToEnableOnTakePickup;
    bool activateAbilityOnTakePickup = false;
    std::string abilityNameToActiveOnTakePickup;
    bool abilityIsTemporallyActivated = false;
    bool showDebugPrint = false;
    ref<pickUpObject> mainPickupObject;

    bool canPickCurrentObject = false;
    bool finderIsPlayer = false, finderIsVehicle = false, finderIsCharacter = false;
    ref<sceneObject> player, vehicle, npc;  ///< Who takes it; of a vehicle also its driver.
    bool takeWithTrigger = false;
    int amountTaken = 0;

    virtual bool checkIfCanBePicked();
    virtual void confirmTakePickup();
    virtual void showPickupTakenMessage(int amountToShow);
    virtual void showPickupTakenMessage(const std::string& messageToUse);
    virtual void checkIfEnableAbilitiesOnTakePickup(ref<sceneObject> currentPlayer);
    virtual void checkIfActivateAbilitiesOnTakePickup(ref<sceneObject> currentPlayer);

    void takePickupByButton();
    void takePickupByTrigger();
    void assignPickupObjectState();
    void checkIfUseInventoryObjectWhenPicked();

protected:
    void created() override;
    bool tryStoreInInventory();                              // into the finder's; what finds no room there stays here
    bool tryReserveForPlayer();                              // all there is
    void announcePickup(const std::string& defaultMessage);  // the scene's own words, or these
    void removePickup();                                     // it is used up
    void removeOrLeaveRest();                                // unless something is left
    ref<sceneObject> recipient() const;                      // of what fills somebody up
};
