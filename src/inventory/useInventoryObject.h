/*
 * Declares a device that waits for a list of requirements and reports when all are met. Each
 * requirement names an item by object or by name, counts what it was given, and can make one
 * element act per unit. Trigger messages bring players and pickups in; the player's inventory then
 * asks what is needed and answers with useObject. Progress lives in the requirements themselves,
 * while the current fields describe the player and the item being dealt with now. A reusable
 * device clears its counts after each solution, and any other ends with objectUsed set.
 */
#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

class deviceStringAction;
class inventoryManager;
class inventoryObject;
class soundClip;
class soundSource;
class usingDevicesSystem;
struct inventoryInfo;

/// A device that needs items: a lock its key, a machine its fuel. Who comes near has what it needs chosen in his inventory,
/// which gives it. Items thrown into its zone count, too.
class useInventoryObject : public component {
public:
    // The modes differ in who starts the giving: menu and inventoryOnSide wait for a choice in the
    // inventory, button for activateDevice, and automatic gives as soon as a player with a fitting
    // item is there.
    enum class useInventoryObjectType { menu, button, automatic, inventoryOnSide };

    /// What happens with one more of them.
    struct inventoryElementNeededInfo {
        bool instantiateObject = false;
        onlyWith(instantiateObject) ref<transform> placeForObject;
        bool enableObject = false;
        onlyWith(enableObject) ref<sceneObject> objectToEnable;
        // Set when this element has acted, so that later units pass it over.
        bool objectActivated = false;
        bool useEventOnObjectPlaced = false;
        event<> eventOnObjectPlaced;
        bool useAnimation = false;
        ref<sceneObject> objectWithAnimation;
        std::string animationName;
    };

    struct inventoryObjectNeededInfo {
        std::string Name = "New Object";
        ref<sceneObject> objectNeeded;
        // Decides which of the two neighbours counts: with it the name is compared and
        // objectNeeded serves just as the model for copies.
        bool useObjectNeededName = false;
        std::string objectNeededName;
        bool useObjectAction = false;
        std::string objectAction;
        // A value below 1 counts as met from the beginning.
        int amountNeeded = 0;
        bool objectUsed = false;
        // May end above amountNeeded if more is given at once than was open.
        int amountOfObjectsUsed = 0;
        std::string objectUsedMessage;
        bool useEventOnObjectsPlaced = false;
        event<> eventOnObjectsPlaced;
        bool useObjectSound = false;
        onlyWith(useObjectSound) ref<soundClip> usedObjectSound;
        // Matched to the units by position: the third unit given sets off index 2. It may be
        // shorter than amountNeeded, and further units then set off nothing.
        std::vector<shared<inventoryElementNeededInfo>> inventoryObjectNeededList;
    };

    bool canBeReUsed = false;
    useInventoryObjectType useInventoryType = useInventoryObjectType::menu;
    // Matters in button mode alone. When off, one key press gives the first item and consumeAll
    // takes the rest, unless the device is reusable.
    bool useObjectsOneByOneUsingButton = true;
    std::string inventoryObjectAction, objectUsedMessage;
    bool enableObjectWhenActivate = false;
    onlyWith(enableObjectWhenActivate) ref<sceneObject> objectToEnable;
    bool useAnimation = false;
    ref<sceneObject> objectWithAnimation;
    std::string animationName;
    std::vector<shared<inventoryObjectNeededInfo>> inventoryObjectNeededList;
    event<> unlockFunctionCall;
    bool disableObjectActionAfterUse = false;
    bool checkPlayerInventoryWhileDriving = false;
    std::string tagToConfigure = "device", playerTag = "Player", vehicleTag = "vehicle";
    // The first lets items thrown into the zone count. The second decides whether an emptied
    // pickup is removed or stays there used up.
    bool canUseAndUseInventoryPickupsOnTriggerEnabled = true, removeInventoryPickupObjectOnTrigger = true;
    bool openPlayerInventoryMenu = false, setNewInventoryPanel = false;
    std::string defaultInventoryPanelName = "Default", newInventoryPanelName = "Inventory On Side";
    bool useEventOnUnlockWithDelay = false;
    event<> eventOnUnlockWithDelay;
    float delayToActivateEvent = 0;  ///< Real seconds.
    bool showDebugInfo = false;

    // Stays false on a reusable device, where solving resets the counts instead.
    bool objectUsed = false;  ///< It has all that it wanted.
    int numberOfObjectsUsed = 0, numberOfObjectsNeeded = 0, currentNumberOfObjectsNeeded = 0, currentAmountUsed = 0;
    bool playerInventoryMenuOpened = false, canBeUsed = true;
    ref<sceneObject> currentPlayer;
    ref<inventoryManager> playerInventoryManager;
    ref<usingDevicesSystem> usingDevicesManager;
    std::string previousAction, currentObjectUsedMessage, currentObjectToUseName;
    ref<deviceStringAction> deviceStringActionManager;
    ref<sceneObject> currentObjectToUse;
    ref<soundSource> mainAudioSource;
    ref<collider> mainCollider;
    // Valid for a single call of selectObjectOnInventory, which resets it.
    bool inventoryPickupObjectDetected = false;
    shared<inventoryInfo> currentInventoryInfoPickupDetected;

    // For the inventory
    bool inventoryObjectNeededListContainsObject(ref<sceneObject> objectToCheck, const std::string& inventoryObjectName);
    bool acceptsFromMenu(const ref<sceneObject>& model, const std::string& name) const;  ///< Also what could be used without a device.
    int getInventoryObjectNeededAmound(ref<sceneObject> objectToCheck);
    // Call it with whole units; amountPerUnit changes only what getCurrentAmountUsed reports. Less
    // than 1 unit, or a finished device, changes nothing.
    void useObject(int amountUsed, const std::string& inventoryObjectName, ref<sceneObject> inventoryInfoSceneObject,
            int amountPerUnit = 1);

    std::string getObjectUsedMessage() const { return currentObjectUsedMessage; }

    // Tells the inventory whether to drop its choice after the use; with the panel at the side the
    // choice stays.
    bool setToNullCurrentInventoryObject() const { return useInventoryType != useInventoryObjectType::inventoryOnSide; }

    void updateUseInventoryObjectState();
    void selectObjectOnInventory();

    void activateDevice();
    void checkTriggerInfo(ref<collider> col, bool isEnter);
    bool checkIfInventoryPickupIsUsed(ref<inventoryObject> inventoryObjectToCheck);
    void enableOrDisableTrigger(bool state);

    // Sets the flag alone, while enableOrDisableTrigger also switches the collider and releases
    // those inside. The flag stops the giving on reusable devices, as isReusableButOff shows.
    void setCanBeUsedState(bool state) { canBeUsed = state; }

    bool getInventoryObjectCanBeUsed() const { return canBeUsed; }

    int getCurrentAmountUsed() const { return currentAmountUsed; }  ///< Litres, where a can has some.

    void setCurrentPlayer(ref<sceneObject> player);
    void removeCurrentPlayer();
    void setCurrentUser(ref<sceneObject> user);  ///< Told before the use key's message: of several players near it, this one.
    void removePlayerInventoryInfo();
    void removeDeviceFromList();
    void openOrClosePlayerInventoryMenu();
    void disableInventoryMenu();
    void solveThisInventoryObject();

    // The routine is kept in a member because it has to outlive this call while it waits.
    void activateEventOnUnlockWithDelay() { eventWithDelayRoutine = activateEventOnUnlockWithDelayRoutine(); }

    void playObjectUsedSound(int index);
    void setInfoCurrentInventoryObjectToUse();
    void useObjectByMenu();
    void useObjectByButton();
    void useObjectAutomatically();

    void addInventoryObjectNeededInfo() { inventoryObjectNeededList.push_back(std::make_shared<inventoryObjectNeededInfo>()); }

    void addSubInventoryObjectNeededList(int index) {
        inventoryObjectNeededList.at(index)->inventoryObjectNeededList.push_back(std::make_shared<inventoryElementNeededInfo>());
    }

protected:
    void start() override;

    void triggerEntered(ref<collider> c) override { checkTriggerInfo(c, true); }

    void triggerLeft(ref<collider> c) override { checkTriggerInfo(c, false); }

    void frame() override;
    void switchedOff() override;

private:
    using requirement = shared<inventoryObjectNeededInfo>;
    requirement findRequirement(const ref<sceneObject>& model, const std::string& name) const;

    // By name the model is ignored. By object a null model matches nothing, not even a requirement
    // whose objectNeeded is not set.
    static bool matches(const inventoryObjectNeededInfo& entry, const ref<sceneObject>& model, const std::string& name) {
        return entry.useObjectNeededName ? entry.objectNeededName == name : model && entry.objectNeeded == model;
    }

    bool isReusableButOff() const { return canBeReUsed && !canBeUsed; }

    void releaseOccupant(const ref<sceneObject>& occupant);
    void removeAllOccupants();
    void showDefaultAction();  // what stands there while nothing is chosen
    occupants zoneOccupants;
    void unlinkFrom(const ref<inventoryManager>& inventory);  // only from itself: he may stand at another one by now
    bool selectRequirement(const requirement& entry);
    void activatePlacedObjects(inventoryObjectNeededInfo& entry);
    void consumePickup(const ref<inventoryObject>& item, const ref<sceneObject>& pickupObject);
    void consumeAll();                // as long as it is given what it wants
    // Can be a finished requirement or an earlier choice, so getInventoryObjectNeededAmound checks
    // objectUsed before relying on it.
    requirement selectedRequirement;  // what it wants next
    // The first notes that useObject found a match, the second blocks nested runs of consumeAll,
    // and the third ends its loop after a full cycle from an endless slot.
    bool hasJustReceived = false, isConsuming = false, solvedWhileConsuming = false;
    routine activateEventOnUnlockWithDelayRoutine();
    routineSlot eventWithDelayRoutine;
};
