#pragma once
#include "blocks/iconDrag.h"
#include "inventory/inventoryQuickAccessSlotElement.h"

class inventoryManager;
class meleeWeaponsGrabbedManager;
class playerInputManager;
class playerWeaponSystem;
class playerWeaponsManager;

/// A bar of things at hand: number keys, the wheel or a tap use, equip or draw what lies on a slot. It is the same bar in the
/// menu, where the player arranges it, and over the game. Firearms take the number of their slot.
///
/// What lies on it (….cpp), choosing (…Select.cpp), arranging (…Drag.cpp), two firearms in one slot (…Pairs.cpp).
class inventoryQuickAccessSlotsSystem : public component {
public:
    int numberQuickAccessSlots = 10;
    bool useInventoryQuickAccessSlots = true;
    float timeToDrag = 0.5f;
    bool useDragDropInventorySlots = false;
    bool showQuickAccessSlotsAlways = true;  ///< Over the game, too.
    float showQuickAccessSlotsParentDuration = 1, quickAccessSlotsParentScale = 0.7f;
    bool setQuickAccessSlotsAlphaValueOutOfInventory = false;
    float quickAccessSlotsAlphaValueOutOfInventory = 0;
    bool showQuickAccessSlotsWhenChangingSlot = true, showQuickAccessSlotSelectedIcon = true;
    bool swapInventoryObjectSlotsOnGridEnabled = true;
    float minTimeToSelectQuickAccessSlot = 0.4f;
    bool quickAccessInputNumberKeysEnabled = true, quickAccessInputMouseWheelActive = false, changeWeaponsWithKeysActive = false;
    bool showDebugPrint = false;
    event<> eventToSetFireWeaponsMode, eventToSetMeleeWeaponsMode;
    ref<sceneObject> slotTemplate, inventoryQuickAccessSlots, quickAccessSlotToMove, quickAccessSlotSelectedIcon;
    ref<transform> quickAccessSlotsParentOnInventory, quickAccessSlotsParentOutOfInventory;
    ref<inventoryManager> mainInventoryManager;
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    ref<meleeWeaponsGrabbedManager> mainMeleeWeaponsGrabbedManager;
    ref<playerInputManager> playerInput;

    std::vector<shared<quickAccessSlotInfo>> quickAccessSlotInfoList;
    std::vector<std::string> placesOfSavedGame;  ///< What lay on each. Empty: there is none, or it is done.
    int currentSlotIndex = 0;                    ///< The one that was marked last.
    bool inventoryOpened = false, showQuickAccessSlotsPaused = false;
    bool pressedObjecWithoutEquipOrUseProperty = false, draggedFromInventoryList = false, draggedFromQuickAccessSlots = false;
    shared<inventoryInfo> currentSlotToMoveInventoryObject;
    shared<quickAccessSlotInfo> quickSlotFoundOnPress;
    ref<sceneObject> slotFoundOnDrop;
    bool activatingDualWeaponSlot = false;
    std::string currentRighWeaponName, currentLeftWeaponName;
    float lastTimeQuickAccessSlotSelected = -1;

    // What lies on it
    void initializeQuickAccessSlots();
    void updateQuickAccessSlotInfo(int weaponSlotIndex, shared<inventoryInfo> currentWeaponSlotToMove,
            shared<quickAccessSlotInfo> weaponSlotToUnEquip, ref<playerWeaponSystem> secondaryWeaponToEquip);
    void updateQuickAccesSlotAmount(int slotIndex);
    void updateQuickAccessSlotAmountByName(const std::string& objectName);
    void updateAllQuickAccessSlotsAmount();
    void removeFromBar(shared<inventoryInfo> record);  ///< It is gone, or not equipped.
    void addToBar(shared<inventoryInfo> record);
    void restorePlaces();  ///< As the player had them, once all that he has is there.

    // Choosing
    void checkQuickAccessSlotToSelect(int quickAccessSlotIndex);
    void checkQuickAccessSlotToSelectByName(const std::string& objectOnSlotName);
    void updateQuickAccessInputKeysState();
    void inputSelectNextOrPreviousQuickAccessSlot(bool selectsNext);
    void inputNextOrPreviousQuickAccessSlotByMouseWheel(bool selectsNext);
    void selectQuickAccessSlotByPressingSlot(ref<sceneObject> buttonToCheck);
    void changeFromMeleeToFireWeapons(const std::string& weaponName, int quickAccessSlotIndex);
    void changeFromFireToMeleeWeapons(const std::string& weaponName, int quickAccessSlotIndex);
    void changeToMeleeWeapons(const std::string& meleeWeaponName);

    void stopChangeOfWeaponsRoutine() { changeBetweenWeaponsRoutine.stop(); }

    // Where it is shown. Numbers of slots begin with 1; 0 is the tenth, as on the keys
    void showQuickAccessSlotsParentWhenSlotSelected(int slotNumber);
    void showQuickAccessSlotsParentWhenSlotSelectedByName(const std::string& objectName);

    void stopShowQuickAccessSlotsParentWhenSlotSelectedRoutine() { slotsParentRoutine.stop(); }

    bool isShowQuickAccessSlotsAlwaysActive() const { return showQuickAccessSlotsAlways; }

    void updateCurrentlySelectedSlotIcon(int slotNumber, bool activeCurrentQuickAccessSlot);
    void checkModeToUpdateWeaponCurrentlySelectedIcon();
    void disableCurrentlySelectedIcon();
    void moveQuickAccessSlotsOutOfInventory();
    void moveQuickAccessSlotsToInventory();
    void setQuickAccessSlotsBackgroundColorAlphaValue(float newAlphaValue);
    void enableOrDisableHUD(bool state);

    void enableOrDisableQuickAccessSlotsParentOutOfInventory(bool state) {
        if (showQuickAccessSlotsPaused) return;
        if (isHudHidden) hiddenWithHud = state;
        else setQuickAccessSlotsParentOutOfInventoryActiveState(state);
    }

    void checkToEnableOrDisableQuickAccessSlotsParentOutOfInventory(bool state) {
        if (showQuickAccessSlotsAlways) enableOrDisableQuickAccessSlotsParentOutOfInventory(state);
    }

    void setQuickAccessSlotsParentOutOfInventoryActiveState(bool state);

    void setShowQuickAccessSlotsPausedState(bool state) { showQuickAccessSlotsPaused = state; }

    void setOpenOrCloseInventoryMenuState(bool state);
    void handleMenuToggle(bool isOpen);

    // Arranging
    void updateInventoryOpenedState();
    void swapInventoryObjectsPositionOnGrid();
    void checkDroppedSlot();
    void checkSlotInfoToRemove();
    void resetDragAndDropSlotState();

    // Two firearms in one slot
    bool checkIfWeaponSharesPocketInWeaponSlots(const std::string& weaponName);
    std::string getFirstSingleWeaponSlot(const std::string& weaponNameToAvoid);
    void updateSingleWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName);
    void updateSingleWeaponSlotInfoWithoutAddingAnotherSlot(const std::string& newRighWeaponName);
    void updateDualWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName);

protected:
    void switchedOn() override { setWeaponKeysOverridden(true); }

    void switchedOff() override;

private:
    using quickSlot = shared<quickAccessSlotInfo>;
    using sharedItem = shared<inventoryInfo>;

    /// 0 is the tenth place, or the last one of a shorter bar.
    int slotIndexOfKey(int key) const { return key == 0 ? std::min(static_cast<int>(quickAccessSlotInfoList.size()), 10) - 1 : key - 1; }

    quickSlot quickSlotOf(const std::string& name) const;  // alone or in a pair
    quickSlot firstEmptySlot() const;
    int indexOf(const quickSlot& slot) const;
    quickSlot quickSlotOfElement(const ref<sceneObject>& element) const;  // of this bar

    void assignSlot(const quickSlot& slot, const sharedItem& record, const ref<playerWeaponSystem>& second = {}) {
        updateQuickAccessSlotInfo(indexOf(slot), record, {}, second);
    }

    void clearSlot(const quickSlot& slot) { updateQuickAccessSlotInfo(-1, {}, slot, {}); }

    void showAmount(quickAccessSlotInfo& slot);
    ref<playerWeaponSystem> weaponSystemOf(const std::string& name) const;

    ref<playerWeaponSystem> firearmOf(const sharedItem& record) const {
        return record && record->isFireWeapon() ? weaponSystemOf(record->Name) : nullptr;
    }

    sharedItem firearmRecord(const std::string& name) const;
    bool isPlayerBusy() const;

    bool isBarActive() const { return useInventoryQuickAccessSlots && isEnabled(); }  // else the weapons manager has its keys

    void setWeaponKeysOverridden(bool state);  // of the weapons manager, which has them without a bar
    bool overridesWeaponKeys = false, weaponsHadNumberKeys = false, weaponsHadNextKeys = false;
    void updateKeyLabels();  // for who has a keyboard
    bool areKeyLabelsShown = true;
    bool isHudHidden = false;
    bool hiddenWithHud = false;  // and comes back with it, whatever is in the hands
    void selectNextWeapon(int direction);
    void useSlot(int quickAccessSlotIndex, bool drawsAtOnce);

    bool hasJustSelected() const {
        return lastTimeQuickAccessSlotSelected >= 0 && now() < lastTimeQuickAccessSlotSelected + minTimeToSelectQuickAccessSlot;
    }

    bool isChangingSlot() const { return changeBetweenWeaponsRoutine.running() || hasJustSelected(); }

    bool hasDrawableFirearm(int index) const;            // and the mode of firearms is on
    void requestSelection(int index, bool drawsAtOnce);  // keys and fingers only say what they want …
    void applyBufferedSelection();                       // … and it is done as soon as the hands are free
    void pauseFollowUpAttacks() const;
    int bufferedSlot = -1, appliedSlot = -1;
    bool bufferedDrawsAtOnce = false;
    float bufferedUntil = 0;

    void attachBar(const ref<transform>& newParent, float scale);
    void updateVisibleSlots();
    void placeBar();  // over the game, or only in the menu
    routine showQuickAccessSlotsParentWhenSlotSelectedRoutine(int slotNumber);
    routine changeOfWeaponsRoutine(bool changingFromMeleeToFireWeapons, std::string weaponName, int quickAccessSlotIndex);
    routineSlot slotsParentRoutine, changeBetweenWeaponsRoutine;

    iconDrag drag;
    bool tryPickIcon(const std::vector<ref<sceneObject>>& elements);
    void endDrag(const std::vector<ref<sceneObject>>& elements, bool wasDragged);
    void moveOnBar(quickSlot from, const quickSlot& to);
    void assignFromGrid(const sharedItem& dragged, const quickSlot& to);
    void setPairing(bool state);  // here and in the inventory
    void setPairNames(const std::string& right, const std::string& left);
};
