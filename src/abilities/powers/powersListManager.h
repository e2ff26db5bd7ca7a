#pragma once
#include "abilities/powers/otherPowers.h"
#include "blocks/iconDrag.h"
#include "ui/choiceWheel.h"

/// Where a player's powers lie: a wheel of numbered places, from which one is chosen, and beside it a list of all powers, from
/// which they are dragged onto the wheel, along it and off it. A place's number is the digit of what lies there.
class powersListManager : public choiceWheel {
public:
    using Powers = otherPowers::Powers;

    /// A place on the wheel, or an entry of the list.
    struct powerSlotInfo {
        std::string Name;  ///< Of what lies there.
        bool slotWithPowerAssigned = false, slotActive = false;
        ref<sceneObject> slot;           ///< Turned to its place.
        ref<sceneObject> powerIconSlot;  ///< What a pointer takes.
        shared<Powers> powerInfo = std::make_shared<Powers>();
        ref<transform> powerNumberKeyIcon;
        int numberKey = 0;
        ref<uiText> powerNumberKeyText;
        ref<uiRawImage> powerIcon;
        ref<texture> powerTexture;
        ref<sceneObject> currentPowerSelectedIcon;
        ref<transform> slotCenter;  ///< Grows while it is pointed at.
        routineSlot sizeRoutine;
    };

    bool powerListManagerEnabled = false;
    vector2 range{5, 3};         ///< How far the wheel leans, in degrees.
    float doubleTapTime = 0.5f;  ///< A finger that comes twice within it opens the list.
    float holdTapTime = 0.7f;    ///< One that rests so long opens the wheel.
    int numberOfPowerSlots = 8;
    int numberOfEnabledPowers = 0;
    bool adjustSlotNumberToAmountOfPowers = false;  ///< They share the whole circle.
    bool selectPowerOnMenuClose = false;
    float distanceFromCenterToSelectPower = 10;  ///< Pixels.

    ref<sceneObject> powersSlotsMenu, powersListContent, powersListElement;
    ref<transform> powersSlotsWheel;
    ref<sceneObject> completePowersWheel, completePowersList;
    ref<uiText> currentPowerNameText;
    ref<sceneObject> slotArrow;
    ref<transform> slotArrowIcon;
    ref<uiScrollBar> powerListScrollBar;
    ref<sceneObject> powerListWheelElement;
    ref<otherPowers> powersManager;

    bool editingPowers = false, selectingPower = false;
    std::vector<shared<powerSlotInfo>> powerSlotInfoList;
    std::vector<ref<sceneObject>> powersListElements;  ///< In the order of the powers.
    shared<powerSlotInfo> closestSlot, previousClosestSlot;
    shared<powerSlotInfo> currentPowerSlotSelected;  ///< Whose icon is dragged.
    ref<sceneObject> buttonToMove;                   ///< The picture of it.

    // The wheel
    void inputOpenOrClosePowersWheel(bool openPowersWheel);
    void selectPowersSlots();
    bool canBeOpened() const;
    void selectPower(shared<powerSlotInfo> slotInfo);

    void changeSlotSize(shared<powerSlotInfo> slotInfo, bool setRegularSize, float sizeMultiplier, bool smoothSizeChange) {
        resize(*slotInfo, setRegularSize, sizeMultiplier, smoothSizeChange);
    }

    void setTouchingMenuPanelState(bool state) override;

    void resetDoubleTap() { lastButtonTime = 0; }  ///< It was a swipe: the next press is no second one.

    void updateSlotsInfo(bool isEditingPowers);
    int getPowerByNumberKeyIndex(int numberKeyToSearch) const;

    // The list
    void inputEditPowerSlots();
    void editPowersSlots();
    void closePowerListManagerMenus();
    void updateCurrentSelectedPowerSlotIcon(shared<Powers> currentPowerOnPowersManager);
    void assignPowerToSlot(shared<Powers> currentPowerToAssign, shared<powerSlotInfo> powerSlotToUse, bool slotWithPowerAssigned);
    bool checkDuplicatedSlot(const std::string& powerName) const;
    void enableOrDisablePowerSlot(const std::string& powerName, bool state);

    void setUsedByAIState(bool state);

    void setPowerListManagerEnabledState(bool state) { powerListManagerEnabled = state; }

protected:
    void start() override;
    void frame() override;

    void switchedOff() override {
        if (!world().isClearing()) closeAll();
    }

    bool isOpen() const override { return selectingPower; }

    void openOrClose(bool state) override {
        if (state != selectingPower) selectPowersSlots();
    }

    void hoverNearestSlot(vector2 pointer) override;

private:
    using sharedSlot = shared<powerSlotInfo>;
    void makeListEntries();
    bool assignSlots();  // gives powers their places; false: none
    bool refreshSlots();
    static void setIcon(const sharedSlot&, const ref<texture>& icon);
    void fillSlot(const sharedSlot&, const shared<Powers>&);
    void placeSlots(bool isEditing);
    void markCurrent(const std::string& powerName);
    void hoverSlot(const sharedSlot&);
    void setMenuOpen(bool state);
    void closeAll();
    bool acceptsInput() const;

    void updateDrag();
    bool pickDraggedSlot(const std::vector<ref<sceneObject>>& elements);
    void startDrag(const sharedSlot& draggedSlot, bool fromWheel);
    void drop(const std::vector<ref<sceneObject>>& elements);
    void dropOn(const sharedSlot& target);

    void unassignPower(const shared<Powers>& power) { powersManager->changePowerState(power, -1, false, -1); }

    void endDrag();
    sharedSlot wheelSlotAmong(const std::vector<ref<sceneObject>>& elements) const;

    iconDrag drag;
    bool isFirstPowerSelected = false, initializingPowerSlots = true, draggedFromWheel = false;
    int numberOfCurrentPowers = 0;  // that share the circle
    double lastButtonTime = 0;      // real seconds
};

/// On each place of the wheel and each entry of the list.
class powerSlotElement : public component {
public:
    shared<powersListManager::powerSlotInfo> slotInfo = std::make_shared<powersListManager::powerSlotInfo>();
};

/// Tells which of the two it is.
class powersListElement : public component {
public:
    enum class powerListType { list, slot };
    powerListType listType = powerListType::list;
};
