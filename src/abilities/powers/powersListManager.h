#pragma once
#include "abilities/powers/otherPowers.h"
#include "blocks/iconDrag.h"
#include "blocks/wheel.h"

class menuPause;
class soundClip;
class timeBullet;
class uiScrollBar;

/// Where a player's powers lie: a wheel of numbered places, from which one is chosen, and beside it a list of all powers, from
/// which they are dragged onto the wheel, along it and off it. A place's number is the digit of what lies there.
class powersListManager : public component {
public:
    using Powers = otherPowers::Powers;

    /// A place on the wheel, or an entry of the list.
    struct powerSlotInfo {
        std::string Name;                          ///< Of what lies there.
        bool slotWithPowerAssigned = false, slotActive = false;
        ref<sceneObject> slot;                     ///< Turned to its place.
        ref<sceneObject> powerIconSlot;            ///< What a pointer takes.
        std::shared_ptr<Powers> powerInfo = std::make_shared<Powers>();
        ref<transform> powerNumberKeyIcon;
        int numberKey = 0;
        ref<uiText> powerNumberKeyText;
        ref<uiRawImage> powerIcon;
        ref<texture> powerTexture;
        ref<sceneObject> currentPowerSelectedIcon;
        ref<transform> slotCenter;                 ///< Grows while it is pointed at.
        routineSlot sizeRoutine;
    };

    bool powerListManagerEnabled = false;
    vector2 range{5, 3};                           ///< How far the wheel leans, in degrees.
    float rotationHUDSpeed = 20;
    float doubleTapTime = 0.5f;                    ///< A finger that comes twice within it opens the list.
    float holdTapTime = 0.7f;                      ///< One that rests so long opens the wheel.
    int numberOfPowerSlots = 8;
    int numberOfEnabledPowers = 0;
    bool adjustSlotNumberToAmountOfPowers = false; ///< They share the whole circle.
    bool useBlurUIPanel = true;
    bool slowDownTimeWhenMenuActive = false;
    float timeScaleWhenMenuActive = 0;
    bool selectPowerOnMenuClose = false;
    bool useSoundOnSlot = false;
    ref<soundClip> soundEffect;
    bool changeCurrentSlotSize = false;
    float changeCurrentSlotMultiplier = 0;
    float distanceFromCenterToSelectPower = 10;    ///< Pixels.
    bool usedByAI = false;

    ref<sceneObject> powersSlotsMenu, powersListContent, powersListElement;
    ref<transform> powersSlotsWheel;
    ref<sceneObject> completePowersWheel, completePowersList;
    ref<uiText> currentPowerNameText;
    ref<sceneObject> slotArrow;
    ref<transform> slotArrowIcon;
    ref<uiScrollBar> powerListScrollBar;
    ref<sceneObject> powerListWheelElement;
    ref<soundSource> mainAudioSource;
    ref<menuPause> pauseManager;
    ref<playerController> playerControllerManager;
    ref<otherPowers> powersManager;
    ref<timeBullet> timeBulletManager;

    bool editingPowers = false, selectingPower = false, fingerPressingTouchPanel = false;
    std::vector<std::shared_ptr<powerSlotInfo>> powerSlotInfoList;
    std::vector<ref<sceneObject>> powersListElements;              ///< In the order of the powers.
    std::shared_ptr<powerSlotInfo> closestSlot, previousClosestSlot;
    std::shared_ptr<powerSlotInfo> currentPowerSlotSelected;       ///< Whose icon is dragged.
    ref<sceneObject> buttonToMove;                                 ///< The picture of it.

    // The wheel
    void inputOpenOrClosePowersWheel(bool openPowersWheel);
    void selectPowersSlots();
    bool canBeOpened() const;
    void selectPower(std::shared_ptr<powerSlotInfo> slotInfo);
    void changeSlotSize(std::shared_ptr<powerSlotInfo> slotInfo, bool setRegularSize, float sizeMultiplier, bool smoothSizeChange);
    void playSound(ref<soundClip> sound);
    void setTouchingMenuPanelState(bool state);
    void forgetTap() { lastButtonTime = 0; }       ///< It was a swipe: the next press is no second one.
    void updateSlotsInfo(bool isEditingPowers);
    int getPowerByNumberKeyIndex(int numberKeyToSearch) const;

    // The list
    void inputEditPowerSlots();
    void editPowersSlots();
    void closePowerListManagerMenus();
    void updateCurrentSelectedPowerSlotIcon(std::shared_ptr<Powers> currentPowerOnPowersManager);
    void assignPowerToSlot(std::shared_ptr<Powers> currentPowerToAssign, std::shared_ptr<powerSlotInfo> powerSlotToUse, bool slotWithPowerAssigned);
    bool checkDuplicatedSlot(const std::string& powerName) const;
    void enableOrDisablePowerSlot(const std::string& powerName, bool state);

    void setUsedByAIState(bool state);
    void setPowerListManagerEnabledState(bool state) { powerListManagerEnabled = state; }

protected:
    void start() override;
    void frame() override;
    void switchedOff() override { if (!world().isClosing()) letGo(); }

private:
    using place = std::shared_ptr<powerSlotInfo>;
    void makeEntries();
    void makePlaces();
    bool fillAnew();                               // the places with what there is; false: nothing
    bool fillByKeys();
    void put(const place&, const std::shared_ptr<Powers>&);
    void placeSlots(bool isEditing);
    void markCurrent(const std::string& powerName);
    void pointAt(const place&);
    void openMenu(bool state);
    void letGo();
    bool heedsKeys() const;
    routine grow(std::shared_ptr<powerSlotInfo> slotInfo, vector3 size);

    void serveDrag();
    bool pick(const std::vector<ref<sceneObject>>& elements);
    void take(const place& from, bool isOnWheel);
    void drop(const std::vector<ref<sceneObject>>& elements);
    void dropOn(const place& target);
    void takeOff(const std::shared_ptr<Powers>& power) { powersManager->changePowerState(power, -1, false, -1); }
    void endDrag();
    place slotAt(const std::vector<ref<sceneObject>>& elements) const;

    wheelHand hand;
    iconDrag drag;
    rotation mStart;
    bool isFirstPowerSelected = false, initializingPowerSlots = true, draggedFromWheel = false;
    int numberOfCurrentPowers = 0;                 // that share the circle
    double lastButtonTime = 0;                     // real seconds
};

/// On each place of the wheel and each entry of the list.
class powerSlotElement : public component {
public:
    std::shared_ptr<powersListManager::powerSlotInfo> slotInfo = std::make_shared<powersListManager::powerSlotInfo>();
};
/// Tells which of the two it is.
class powersListElement : public component {
public:
    enum class powerListType { list, slot };
    powerListType listType = powerListType::list;
};
