#pragma once
#include "ui/choiceWheel.h"

class abilityInfo;
class playerAbilitiesSystem;
class playerInputManager;
class texture;
class uiImage;
class uiSlider;

enum class dpadDirection { up, down, left, right };

/// A place on the wheel of abilities.
struct abilitySlotInfo {
    std::string Name;  ///< Of the ability.
    bool slotActive = false;
    ref<sceneObject> slot;
    ref<uiRect> slotRectTransform;  ///< Turned to its place.
    int abilityIndex = -1;
    ref<uiRawImage> abilityIcon;
    ref<texture> abilityTexture;
    ref<sceneObject> currentAbilitySelectedIcon;
    ref<uiRect> slotPivot, slotCenter;  ///< The middle grows while it is pointed at.
    routineSlot sizeRoutine;
    dpadDirection currentDpadDirection = dpadDirection::up;
    ref<sceneObject> dpadIcon, upDpadIcon, downDpadIcon, leftDpadIcon, rightDpadIcon;  ///< Which direct key has it, too.
};

/// On each place of the wheel.
class abilitySlotElement : public component {
public:
    shared<abilitySlotInfo> slotInfo = std::make_shared<abilitySlotInfo>();
};

/// A direct key, and the ability on it.
struct dpadIconInfo {
    std::string Name, abilityName;
    ref<uiImage> icon;  ///< Fills while the ability rests.
    ref<uiRawImage> backgroundIcon;
    ref<sceneObject> iconActiveSceneObject;
    bool iconActive = false;
    int abilityIndex = -1;
    ref<sceneObject> limitTextSceneObject;
    ref<uiText> limitText;  ///< How long it still lasts.
    ref<sceneObject> dpadIconSceneObject;
    dpadDirection currentDpadDirection = dpadDirection::up;
    int abilitySlotIndex = -1;
    bool dpadIconAssigned = false;
    routineSlot coolDownRoutine, limitRoutine;
};

/// Where a player chooses abilities: a wheel with all of them, and four keys that each press one directly. With the wheel
/// open such a key takes the one that is pointed at. The wheel stands here, the keys in playerAbilitiesUISystemDpad.cpp.
class playerAbilitiesUISystem : public choiceWheel {
public:
    bool abilityListManagerEnabled = false;
    int numberOfAbilitySlots = 8;
    bool selectAbilityOnMenuClose = false;
    bool useDpadPanel = true;
    float timeToShowAbilitySlotsWheel = 1;         ///< A finger rests so long on its panel.
    vector2 abilityWheelMenuRotationrange{5, 3};   ///< How far it tilts, in degrees.
    float distanceFromCenterToSelectAbility = 10;  ///< Pixels.
    bool useSlotsChangeScale = false;              ///< Many are smaller …
    int numberOfSlotsToChangeScale = 0;
    float slotScale = 0, slotHeightOffset = 0;  ///< … and further out, by this for each.
    std::vector<shared<dpadIconInfo>> dpadIconInfoList;
    bool useCurrentAbilityIcon = false;
    shared<dpadIconInfo> currentAbilityIcon = std::make_shared<dpadIconInfo>();
    ref<uiText> currentAbilityInputText;
    std::string abilityInputName;
    bool showDebugPrint = false;
    bool pauseCheckUsingDeviceOnAbilityInput = false;

    ref<transform> abilitySlotsMenu, abilitySlotsWheel, slotArrow, slotArrowIcon;
    ref<sceneObject> abilityListElement, completeAbilityWheel;
    ref<uiText> currentAbilityNameText;
    ref<uiRect> completeAbilityWheelRectTransform, slotArrowRectTransform;
    ref<sceneObject> dpadPanel;
    ref<uiSlider> mainEnerySlider, abilitiesEnergySlider;
    ref<playerAbilitiesSystem> mainPlayerAbilitiesSystem;
    ref<playerInputManager> playerInput;

    bool selectingAbility = false;        ///< The wheel is open.
    int currentAbilityPressedIndex = -1;  ///< The direct key that is held.
    std::vector<shared<abilitySlotInfo>> abilitySlotInfoList;
    shared<abilitySlotInfo> closestSlot, previousClosestSlot;
    bool touchPressHoldActive = false;

    // The wheel
    void inputOpenOrCloseAbilityWheel(bool openAbilityWheel);

    void inputStartToPressAbilityWheelPanel() { inputOpenOrCloseAbilityWheel(true); }

    void inputStopToPressAbilityWheelPanel() { inputOpenOrCloseAbilityWheel(false); }

    void selectAbilitySlots(bool state);
    void selectAbility(shared<abilitySlotInfo> slotInfo);
    void checkSlotPressed(ref<sceneObject> slot);  ///< Chooses and closes, for who holds no key down.

    void changeSlotSize(shared<abilitySlotInfo> slotInfo, bool setRegularSize, float sizeMultiplier, bool smoothSizeChange) {
        resize(*slotInfo, setRegularSize, sizeMultiplier, smoothSizeChange);
    }

    bool canBeOpened() const;

    bool isSelectingAbilityActive() const { return selectingAbility; }

    // The direct keys
    void inputUseDpadDirectionPressDown(int dpadIndex);
    void inputUseDpadDirectionPressHold();
    void inputUseDpadDirectionPressUp();
    void inputTouchPressDown(int dpadIndex);
    void inputTouchPressUp();
    void setDpadIconInfo(shared<dpadIconInfo> changedIcon, int newAbilityIndex);
    void setDpadIconsInfo();
    void assignFreeKey(const abilityInfo& newAbility);  ///< If there is one, and it has none yet.
    void updateDpadIconsOnWheelMenu();
    int getDpadIconInfoListIndexByAbilityIndex(int abilityIndex) const;
    int getDpadIconInfoListIndexByAbilityName(const std::string& abilityName) const;
    void activateAbilityCoolDown(const std::string& abilityName);  ///< Shows it; bound to the ability's own event.
    void activateAbilityLimit(const std::string& abilityName);
    void stopActivateAbilityLimit(shared<dpadIconInfo> icon);
    void updateEnergySlider();
    void updateCurrentAbilityInputText();

    void setUsedByAIState(bool state);

    void setPauseCheckUsingDeviceOnAbilityInputState(bool state) { pauseCheckUsingDeviceOnAbilityInput = state; }

    void togglePauseCheckUsingDeviceOnAbilityInputState() { pauseCheckUsingDeviceOnAbilityInput = !pauseCheckUsingDeviceOnAbilityInput; }

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

    bool isOpen() const override { return selectingAbility; }

    void openOrClose(bool state) override { selectAbilitySlots(state); }

    void hoverNearestSlot(vector2 pointer) override;

private:
    void layOutSlots();
    void hoverSlot(const shared<abilitySlotInfo>& slot);
    bool usesFocusNavigation() const;
    void focusByStick();
    void hoverFocusedSlot();
    void markCurrent(int abilityIndex);
    bool canUseDirectKeys() const;
    std::vector<shared<dpadIconInfo>> iconsOf(const std::string& abilityName) const;
    int chosenAbilityIndex() const;  // -1: none
    void updateDpadIcons();
    void updateDirectKeyVisibility();
    routine showCoolDown(shared<dpadIconInfo> icon, float duration, float elapsed);
    routine showTimeLeft(shared<dpadIconInfo> icon, float duration, float elapsed);

    bool isFirstAbilitySelected = false;  // since it was opened
    bool dpadDirectionsAssigned = false;

    struct iconState {
        int abilityIndex = -2;
        bool usesKeyboard = false, usesGamepad = false, usesTouch = false, isRebinding = false;
        bool operator==(const iconState&) const = default;
    };

    iconState shownIconState;  // what the icon shows
};
