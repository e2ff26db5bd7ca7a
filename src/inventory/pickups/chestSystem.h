#pragma once
#include "blocks/occupants.h"
#include "inventory/pickups/lootEntry.h"

class clipPlayer;
class mapObjectInformation;
class objectiveEventSystem;
class pickUpManager;
class usingDevicesSystem;

/// A chest: opened, it offers its content in rows and layers. Emptied, it may close and fill itself again.
class chestSystem : public component {
public:
    struct chestPickUpTypeElementInfo : lootEntry {};

    struct chestPickUpElementInfo {
        std::string pickUpType;
        int typeIndex = 0;
        std::vector<shared<chestPickUpTypeElementInfo>> chestPickUpTypeList;
    };

    std::vector<shared<chestPickUpElementInfo>> chestPickUpList;
    std::vector<shared<pickUpElementInfo>> managerPickUpList;  ///< By default the manager's own.
    bool enablePickupsTriggerAtStart = true;
    bool setNewPickupTriggerRadius = true;
    float newPickupTriggerRadius = 3;
    bool randomContent = false;  ///< As many as `amountLimits` of each say, and as much as its `quantityLimits`.
    bool refillChestAfterDelay = false;
    float timeOpenedAfterEmpty = 1, refilledTime = 0;
    std::string openAnimationName;
    int numberOfObjects = 0;           ///< That it offers now.
    int minAmount = 0, maxAmount = 0;  ///< Nobody reads them: each thing has its own limits.
    ref<transform> placeWhereInstantiatePickUps;
    vector3 placeOffset, space;  ///< Along its right, up and forward; from one to the next.
    vector2 amount;              ///< Rows in a layer, pickups in a row.
    float pickUpScale = 1;
    bool isLocked = false, openWhenUnlocked = false;
    bool useElectronicDeviceManager = false;  ///< An adapter opens it, not its own message.
    bool useEventOnOpenChest = false, useEventOnCloseChest = false;
    event<> eventOnOpenChest, eventOnCloseChest;
    ref<clipPlayer> chestAnim;
    ref<collider> mainCollider;
    ref<mapObjectInformation> mapObjectInformationManager;
    ref<objectiveEventSystem> memory;  ///< For a chest that gives only once: by it saved games know that it is open, and what was taken.
    std::string mainPickupManagerName = "Pickup Manager";
    ref<sceneObject> objectsParent;  ///< By default its first child.
    ref<sceneObject> currentPlayer;
    bool enter = false, opened = false;
    ref<pickUpManager> mainPickupManager;
    ref<usingDevicesSystem> usingDevicesManager;

    void activateDevice() {
        if (!useElectronicDeviceManager) openOrCloseChest();
    }

    void openOrCloseChest();
    void openAsLeft();                                      ///< In a loaded game, with what was not taken.
    static void putBack(const ref<sceneObject>& laidDown);  ///< In a loaded game a treasure has it again, if it had one like it.

    void unlockChest() { setLockedState(false); }

    void setLockedState(bool state);
    void getManagerPickUpList();

protected:
    void dataLoaded() override;
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    void ensureInitialized();  // at its start, or for whoever needs it before
    void open();
    void fill();
    int firstItemStep() const;  // index in `memory`, which has a step for each thing
    int maxCountOf(const chestPickUpTypeElementInfo&) const;
    void recordTaken();
    bool tryPutBack(const ref<sceneObject>& laidDown);
    void arrangeItems(const std::vector<ref<sceneObject>>& items) const;
    void updateCurrentPlayer();
    void setUsable(bool state);  // also tells those who stand before it already
    void refreshOccupants();     // who came or left while it was locked was not noticed
    occupants zoneOccupants;
    std::vector<ref<sceneObject>> itemsByStep;  // the things by their steps in the memory; empty: taken, or never there
    routine waitTimeOpened();
    routineSlot refillRoutine;
};
