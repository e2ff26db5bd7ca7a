#pragma once
#include "inventory/inventoryManagerSettings.h"
#include "inventory/itemContainer.h"
#include "inventory/itemScreen.h"

class inventoryObject;

/// What a character carries, in slots; and the menu that shows it.
///
/// Slots and what they take (…Slots.cpp), what one does with things (…Use.cpp, …Equip.cpp, …Drop.cpp, …Combine.cpp),
/// the menu (…Menu.cpp, …Examine.cpp), beginning and tools (…Start.cpp), the weapons' side (…Weapons.cpp).
/// `currentInventoryObject` is what the player or a device has chosen, and nothing else: each act says itself which slot it means.
class inventoryManager : public itemScreen,
                         public itemContainer,
                         public inventorySlotSettings,
                         public inventoryActionSettings,
                         public inventoryMenuSettings {
public:
    // Taking. The giver takes off its own stock what these answer.
    int tryToPickUpObject(shared<inventoryInfo> inventoryObjectToPickup);
    void tryToPickUpObjectByName(const std::string& objectName);
    int tryToPickUpObjectByName(const std::string& objectName, int objectAmount);  ///< -1: there is no such thing.
    void addObjectAmountToInventoryByName(const std::string& objectName, int amountToMove);
    int takeFrom(itemContainer& from, shared<inventoryInfo> item, int amount);

    void setCustomAmountToUse(float customAmount) { customAmountToUse = toInt(customAmount); }

    std::string getLastInventoryObjectPickedName() const { return lastInventoryObjectPickedName; }

    // What there is, and room for more
    bool isInventoryFull() const;

    int getNumberOfFreeSlots() const { return infiniteSlots ? 1 : getRealAmountOfFreeSlots(); }

    int getRealAmountOfFreeSlots() const;
    int freeSpaceInSlot(ref<sceneObject> inventoryObjectMesh) const;  ///< In the last stack of that kind; -1: there is none.
    bool checkIfObjectCanBeStored(ref<sceneObject> inventoryObjectMesh, int amountToStore);
    bool canBeStored(const inventoryInfo& item);  ///< All of it. Of two kinds with one model it knows which.
    bool isInventoryEmpty() const;
    bool isAnyInventoryWeaponEquipped() const;
    bool existInPlayerInventoryFromName(const std::string& objectName) const;
    bool inventoryContainsObject(ref<sceneObject> objectToCheck) const;
    int getInventoryObjectIndexByName(const std::string& inventoryObjectName) const;
    int getInventoryObjectAmountByName(const std::string& inventoryObjectName);  ///< Of all slots; -1 without any.
    int reserveAmmoOf(const std::string& ammoName);  ///< What a firearm has in reserve here; from an endless box enough for any magazine.
    bool checkIfInventoryObjectEquipped(const std::string& inventoryObjectName) const;

    std::vector<shared<inventoryInfo>> getInventoryList() const { return inventoryList; }

    bool existInventoryInfoFromName(const std::string& objectName);  ///< These ask the catalogue.
    shared<inventoryInfo> getInventoryInfoByName(const std::string& objectName);
    int getInventoryObjectAmountPerUnitByName(const std::string& inventoryObjectName);
    ref<sceneObject> getInventoryTemplate(ref<sceneObject> inventorySceneObject);
    ref<inventoryObject> getInventoryObjectComponentByInventorySceneObject(ref<sceneObject> inventorySceneObjectToSearch);

    // Giving away
    void removeObjectAmountFromInventory(int objectToMoveIndex, int amountToMove);
    /// From as many slots as it takes, or none.
    void removeObjectAmountFromInventoryByName(const std::string& objectName, int amountToMove);
    int sellObjectOnVendorSystem(int objectToMoveIndex, int amountToMove);
    int moveObjectToBank(int objectToMoveIndex, int amountToMove);

    void useAmmoFromInventory(const std::string& weaponName, int amountToUse) {
        removeObjectAmountFromInventoryByName(weaponName, amountToUse);
    }

    void addInventoryExtraSpace(int amount);

    void setInventorySlotAmountValue(int newValue) { inventorySlotAmount = newValue; }

    void setInfiniteSlotsState(bool state) { infiniteSlots = state; }

    void setNewInventoryList(std::vector<shared<inventoryInfo>> newInventoryList);

    void setCurrentInventoryObject(shared<inventoryInfo> newObject) { currentInventoryObject = newObject; }

    void setCurrenInventoryInfoByPickup(shared<inventoryInfo> newObject) { currentInventoryObject = newObject; }

    void setCurrentInventoryBankSystem(ref<sceneObject> inventoryBankSceneObject);
    void openOrCloseInventoryBankMenu(bool state);
    void setCurrentVendorSystem(ref<sceneObject> inventoryBankSceneObject);

    // The slots themselves
    void addObjectToInventory(shared<inventoryInfo> objectToAdd, int amountToTake, int index);  ///< -1: into the first empty one.
    void addAmountToInventorySlot(shared<inventoryInfo> objectInfo, int currentSlotAmount, int extraAmount);
    void checkInventoryAmountPerSpace();
    int reOrderInventoryList(shared<inventoryInfo> objectInfo, int amount, int index);
    void checkRemainigEmptyInventorySlots();
    void addNewInventorySlot();
    void checkEmptySlots();
    void updateFullInventorySlots();
    void createInventoryIcons();
    void createInventoryIcon(shared<inventoryInfo> currentInventoryInfo, int index);
    void updateAmount(shared<inventoryInfo> inventoryInfoToUpdate, int amount);
    void updateAmountsInventoryPanel();
    void removeButton(shared<inventoryInfo> currentObj);
    int amountOf(const inventoryInfo& item) override;
    int acceptedAmount(const inventoryInfo& item, int amount) override;
    void remove(const shared<inventoryInfo>& item, int amount) override;
    void add(const inventoryInfo& item, int amount) override;
    inventoryInfo copyWithContents(const inventoryInfo& item) override;
    void contentsChanged() override;

    // Using
    void useCurrentObject();
    void useCurrentObjectByButton(ref<uiRect> menuPosition);
    void useInventoryObjectByName(const std::string& objectName, int amountToUse);
    void useEquippedObjectAction(const std::string& objectName);
    void setUseObjectWithNewBehaviorResult(int amountPicked);  ///< How many a thing's own behaviour has used up.

    shared<inventoryInfo> getItemInUse() const { return itemInUse; }  ///< By its own behaviour, which has not reported yet.

    void setCurrentUseInventorySceneObject(ref<sceneObject> obj);
    void searchForObjectNeed(ref<sceneObject> obj);
    void setCurrenObjectByTemplate(ref<sceneObject> objectToSearch, const std::string& inventoryObjectName);

    void removeCurrentInventoryObject() { currentInventoryObject = nullptr; }

    void removeCurrentUseInventoryObject() { currentUseInventoryObject = nullptr; }

    void checkCurrentUseInventoryObject();

    void setUsingCurrentObjectFromQuickAccessSlotsInventoryState(bool state) { usingCurrentObjectFromQuickAccessSlotsInventory = state; }

    bool isCurrentObjectNotNull() const { return currentInventoryObject && currentInventoryObject->inventorySceneObject; }

    void enableNumberOfObjectsToUseMenu(ref<uiRect> menuPosition);
    void disableNumberOfObjectsToUseMenu();
    void resetAndDisableNumberOfObjectsToUseMenu() override;
    void setAllAmountObjectToUse();

    // Equipping
    void equipCurrentObject();
    void unEquipCurrentObject();
    void equipObjectByName(const std::string& objectName);
    void unEquipObjectByName(const std::string& objectToUnequipName);  ///< Told by the weapons: marks and quick slot only.
    void setEquipButtonState(bool canEquip);

    // Dropping
    void dropCurrentObject(bool instantiateInventoryObjectTemplate);
    void dropCurrentObject(ref<uiRect> menuPosition);
    void dropObject(ref<sceneObject> currentInventoryObjectTemplate, vector3 positionToInstantiate, int amount);
    void dropAllUnitsObjectAtOnce();
    void discardCurrentObject();
    void dropEquipByName(const std::string& equipName, int amount, bool instantiateInventoryObjectTemplate);
    void dropAllInventory();
    void carryPhysicalObjectFromInventory();
    void checkObjectDroppedEvent(ref<sceneObject> currentObjectDropped);
    void spawnPickup(ref<sceneObject> pickupTemplate, vector3 position, int amount, shared<inventoryInfo> item);

    // Combining
    void setCombiningObjectsState(bool state);
    void combineCurrentObject();
    void setCombineObjectsWithNewBehaviorResult(int amountPicked, bool combinedSuccessfully);
    void setCombineIcontPressedState(bool state, shared<inventoryInfo> inventoryObjectToCombine);
    void disableObjectsToCombineIcon();

    shared<inventoryInfo> getCurrentInventoryObjectInfo() const { return currentInventoryObject; }

    shared<inventoryInfo> getCurrentFirstObjectToCombine() const { return firstObjectToCombine; }

    shared<inventoryInfo> getCurrentSecondObjectToCombine() const { return secondObjectToCombine; }

    // The menu
    void openOrCloseInventory(bool state);
    void stepBack();  ///< From the look at a thing to the others, else out of the menu.
    void inputOpenOrCloseInventory();

    void openOrCLoseInventoryFromTouch() { openOrCloseInventory(!inventoryOpened); }

    void openOrClosePlayerMenuFromUseInventoryObject(bool state);
    void enableOrDisableInventoryMenu(bool state);

    bool isInventoryMenuOpened() const { return inventoryOpened; }

    void setInventoryPanelByName(const std::string& panelInfo);
    void enableOrDisableHUD(bool state);
    void getPressedButton(ref<uiButton> buttonObj);
    void setObjectInfo(shared<inventoryInfo> currentInventoryObjectInfo);
    void disableCurrentObjectInfo();
    void chooseNothing();
    void setMenuIconElementPressedState(bool state);
    void checkInventoryOptionsOnSlot(bool state);
    void setInventoryOptionsOnSlotPanelActiveState(bool state);
    void placeObjectInCameraPosition();
    void placeObjectInCameraRotation();

    void stopObjectInCameraPositionMovevement() { objectInCameraPositionRoutine.stop(); }

    void stopObjectInCameraRotationMovevement() { objectInCameraRotationRoutine.stop(); }

    void adjustCameraFovToSeeInventoryObject() { checkResetCameraFov(itemFov()); }

    void inputSetZoomInState(bool state) {
        if (inventoryEnabled && inventoryOpened) zoomingIn = state;
    }

    void inputSetZoomOutState(bool state) {
        if (inventoryEnabled && inventoryOpened) zoomingOut = state;
    }

    void examineCurrentObject(bool state);
    void examineCurrentPickupObject(shared<inventoryInfo> inventoryObjectToPickup);
    void confirmToPickCurrentObjectInExaminingPanel();
    void inputConfirmToPickCurrentObjectInExaminingPanel();

    bool playerIsExaminingInventoryObject() const { return examiningObject; }

    void setCurrentPickupObject(ref<pickUpObject> newPickupObject) { currentPickupObject = newPickupObject; }

    void showObjectMessage(const std::string& message, float messageDuration, ref<sceneObject> messagePanel);

    void showObjectMessage(const std::string& message, float messageDuration) {
        showObjectMessage(message, messageDuration, usedObjectMessage);
    }

    void showInventoryFullMessage();
    void resetInventorySlotsRectTransform();
    void playSound(ref<soundClip> newClip);

    float getDeltaTime() const { return menuDeltaTime(); }

    float getTimeTime() const { return menuTime(); }

    bool playerIsBusy() const;

    // Beginning
    void initializeInventoryValues();

    bool isInitialized() const { return wasInitialized; }  ///< Until then he has what `inventoryListManagerList` names.

    void setNewInventoryListManagerList(std::vector<shared<inventoryListElement>> newList) { inventoryListManagerList = newList; }

    void setInventoryFromInventoryListManager();
    void setInventory(bool creatingInventoryIcons);
    void checkMainInventoryManager();
    void instantiateMainInventoryManagerTemplate();
    void getMainInventoryManager();

    void selectMainInventoryManagerOnScene() { instantiateMainInventoryManagerTemplate(); }

    void checkEventOnSystemDisabled() {
        if (useEventIfSystemDisabled) eventIfSystemDisabled();
    }

    void checkEventOnInventoryInitialized() { eventOnInventoryInitialized(); }

    void setUsedByAIState(bool state);

    void setInventoryEnabledState(bool state) { inventoryEnabled = state; }

    // The weapons' side: the bar of quick slots
    void updateWeaponSlotInfo(int weaponSlotIndex, shared<inventoryInfo> currentWeaponSlotToMove,
            shared<quickAccessSlotInfo> weaponSlotToUnEquip, ref<playerWeaponSystem> secondaryWeaponToEquip);
    void updateQuickAccesSlotAmount(int weaponSlotIndex);
    void showWeaponSlotsParentWhenWeaponSelectedByName(const std::string& objectName);
    void showWeaponSlotsParentWhenWeaponSelected(int weaponSlotIndex);
    void updateAllWeaponSlotAmmo();
    void enableOrDisableWeaponSlotsParentOutOfInventory(bool state);
    void checkToEnableOrDisableWeaponSlotsParentOutOfInventory(bool state);
    void stopShowWeaponSlotsParentWhenWeaponSelectedRoutine();
    void moveWeaponSlotsToInventory();
    void moveWeaponSlotsOutOfInventory();
    void updateWeaponCurrentlySelectedIcon(int weaponSlotIndex, bool activeCurrentWeaponSlot);
    void disableCurrentlySelectedIcon();
    void resetDragAndDropWeaponSlotState();
    void updateSingleWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName);
    void updateSingleWeaponSlotInfoWithoutAddingAnotherSlot(const std::string& newRighWeaponName);
    void updateDualWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName);
    std::string getFirstSingleWeaponSlot(const std::string& weaponNameToAvoid);
    bool isShowWeaponSlotsAlwaysActive();
    void setShowWeaponSlotsPausedState(bool state);
    void selectWeaponByPressingSlotWeapon(ref<sceneObject> buttonToCheck);
    void setWeaponSlotsBackgroundColorAlphaValue(float newAlphaValue);
    void changeToMeleeWeapons(const std::string& meleeWeaponName);
    void checkQuickAccessSlotToSelectByName(const std::string& objectOnSlotName);

    void setActivatingDualWeaponSlotState(bool state) { activatingDualWeaponSlot = state; }

    void setCurrentRighWeaponNameValue(const std::string& newValue) { currentRighWeaponName = newValue; }

    void setCurrentLeftWeaponNameValue(const std::string& newValue) { currentLeftWeaponName = newValue; }

    void checkIfWeaponUseAmmoFromInventory();

    // For tools
    void addNewInventoryObjectToInventoryListManagerList();

    void addNewInventoryObject() { inventoryList.push_back(std::make_shared<inventoryInfo>()); }

    void getInventoryListManagerList();
    void setInventoryObjectListNames();
    void saveCurrentInventoryListToFileFromEditor();
    void setAddAllObjectEnabledState(bool state);
    void removeAllWeaponsFromInitialInventoryList();

    void removeAllObjectsFromInitialInventoryList() { inventoryListManagerList.clear(); }

    void setAddObjectEnabledState(int objectIndex);
    void setEquippedObjectState(int objectIndex, bool state);
    void setEquippedObjectState(int objectIndex);

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

    ref<uiRawImage> previewImage() const override { return objectImage; }

private:
    friend class inventoryQuickAccessSlotsSystem;
    using sharedItem = shared<inventoryInfo>;
    ref<sceneObject> character() const;
    bool isOwnRecord(const inventoryInfo& record) const;
    sharedItem firstRecordOf(const std::string& name) const;  // that holds some

    int slotCapacity(const inventoryInfo& kind) const { return kind.isFireWeapon() ? 1 : amountPerSlot; }  // no firearm is like another

    int spaceInStack(const inventoryInfo& stack) const { return std::max(slotCapacity(stack) - stack.amount, 0); }

    bool isStackOf(const inventoryInfo& stack, const inventoryInfo& kind) const;
    int lastStackIndexOf(const inventoryInfo& kind) const;
    int totalSpaceFor(const inventoryInfo& kind) const;  // whatever it weighs
    void ensureInitialized();                            // once: by its start, or by whoever asks first
    bool wasInitialized = false;
    void linkToWeapon(inventoryInfo& record);
    void setUpWeapons();
    bool hasRemovedItems = false, hasAddedItems = false;  // since `contentsChanged`
    void equipPickedWeapon();
    std::string tooHeavyReason;                  // why the last offer was too heavy
    std::uint64_t tooHeavyMessageFrame = 0;      // when that was shown
    void clearRecord(const sharedItem& record);  // an empty slot from now on; nothing of it is in hand
    void clearQuickSlotOf(const sharedItem& record);

    // One act at a time; its slot is chosen by whoever begins it
    int selectedAmount() const { return std::min(numberOfObjectsToUse, std::max(currentInventoryObject->amount, 1)); }

    bool isAcceptedByDevice(const inventoryInfo& item) const;  // the one in use, from the menu

    bool isUsable(const inventoryInfo& item) const { return item.canBeUsed || isAcceptedByDevice(item); }

    void use(sharedItem item, int amount);  // by value, as below: the choice may change meanwhile
    void useItemBehavior(const sharedItem& record, int amount);
    void offerToDevice(sharedItem item, int amount);
    void giveToDevice(const sharedItem& record, int amount);
    bool givingToDevice = false;
    ref<uiRect> amountMenuAnchor;  // beside which button the number is asked for
    sharedItem itemInUse;          // its behaviour has not reported yet
    bool equip(sharedItem record);
    void unequip(sharedItem item);
    void handleUnequipped(sharedItem item);
    sharedItem equippedRecord(const std::string& name) const;
    void dropOrDiscard(sharedItem item, int amount, bool isDrop);
    int moveToGround(itemContainer& from, const sharedItem& item, int amount);  // before the character
    void removeAllOrNothing(sharedItem item, int amount);
    void refillStack(const sharedItem& record);
    void refuseToCombine(const std::string& why);
    void combine(const sharedItem& first, const sharedItem& second);
    ref<inventoryObject> findCombineBehavior(const sharedItem& source, const sharedItem& partner);

    // What the screen does; all its flags follow from this
    enum class menuModes { closed, browsing, choosingAmount, combining, examining, examiningPickup };
    menuModes menuMode = menuModes::closed;
    void setMenuMode(menuModes next);
    bool isBackgroundBlurred = false;  // behind the menu; not when a device opened it
    void setMenuOpen(bool state, bool blurs, bool raisesEvents);
    void setOpenOrCloseInventoryMenuState(bool state);

    // it still lies in the world
    bool isPickupBeingExamined(const sharedItem& record) const {
        return menuMode == menuModes::examiningPickup && record == currentInventoryObject;
    }

    void updateActionButtons();
    void focusActionButton();
    void askAmountOrAct(ref<uiRect> menuPosition, bool isForUse);
    routine slidePreviewIn();
    routine spinPreviewIn();
    routine showObjectMessageCoroutine(std::string message, float messageDuration, ref<sceneObject> messagePanel);
    routine showInventoryFullMessageCoroutine();
    routine resetInventorySlotsRectTransformCoroutine();
    routineSlot objectInCameraPositionRoutine, objectInCameraRotationRoutine, objectMessageRoutine, inventoryFullRoutine;
};
