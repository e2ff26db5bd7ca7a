#pragma once
#include "blocks/timestamp.h"
#include "ui/choiceWheel.h"

class playerWeaponsManager;
class playerWeaponSystem;
class texture;
class uiRect;

/// A wheel with all weapons that a player has: a finger or the mouse points at one of them, or at one for each hand.
class weaponListManager : public choiceWheel {
public:
    struct weaponSlotInfo {
        std::string Name;
        bool slotActive = false;
        ref<sceneObject> slot;
        ref<playerWeaponSystem> weaponSystem;
        ref<transform> ammoAmountIcon;
        ref<uiText> weaponAmmoText;
        ref<uiRawImage> weaponIcon;
        ref<texture> weaponTexture;
        ref<sceneObject> currentWeaponSelectedIcon;
        ref<transform> slotCenter;  ///< Grows while it is pointed at.
        routineSlot sizeRoutine;
    };

    bool weaponListManagerEnabled = false;
    vector2 range{5, 3};                   ///< How far the wheel tilts, in degrees.
    float timeToShowWeaponSlotsWheel = 1;  ///< A finger rests so long on its panel.
    int numberOfWeaponSlots = 8;
    bool drawSelectedWeapon = false, selectWeaponOnMenuClose = false;
    float distanceFromCenterToSelectWeapon = 10;  ///< Pixels.
    bool showDebugPrint = false;

    ref<transform> weaponSlotsMenu, weaponsSlotsWheel, slotArrow, slotArrowIcon;
    ref<sceneObject> weaponsListElement, completeWeaponsWheel, dualHandIcon;
    ref<uiText> currentWeaponNameText;
    ref<uiRect> rightHandWheelPosition, leftHandWheelPosition;
    ref<playerWeaponsManager> weaponsManager;

    bool selectingWeapon = false;  ///< It is open.
    bool usingDualWepaon = false;
    bool selectingRightWeapon = false;
    std::vector<shared<weaponSlotInfo>> weaponSlotInfoList;

    void inputOpenOrCloseWeaponsWheel(bool openWeaponsWheel) { selectWeaponsSlots(openWeaponsWheel); }

    void selectWeaponsSlots(bool state);
    void setRightOrLeftWeapon(bool state);

    void setSelectingWeaponState(bool state) { usingDualWepaon = state; }

    void setUsedByAIState(bool state) { usedByAI = state; }

    void setWeaponListManagerEnabledState(bool state) { weaponListManagerEnabled = state; }

    bool canBeOpened();
    void selectWeapon(shared<weaponSlotInfo> slotInfo);
    void udpateSlotsInfo();

    void changeSlotSize(shared<weaponSlotInfo> slotInfo, bool setRegularSize, float sizeMultiplier, bool smoothSizeChange) {
        resize(*slotInfo, setRegularSize, sizeMultiplier, smoothSizeChange);
    }

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

    bool isOpen() const override { return selectingWeapon; }

    void openOrClose(bool state) override { selectWeaponsSlots(state); }

    void hoverNearestSlot(vector2 pointer) override;

private:
    void hoverSlot(const shared<weaponSlotInfo>& slot);
    void fillWheel();
    void applyChoice();
    bool selectPair(const std::string& right, const std::string& left);
    ref<texture> iconOf(const playerWeaponSystem& weapon) const;
    void markCurrent(const ref<playerWeaponSystem>& weapon);
    bool isSelectionDone(const ref<playerWeaponSystem>& weapon) const;
    routine selectWhenReady(ref<playerWeaponSystem> weapon);

    shared<weaponSlotInfo> closestSlot, previousClosestSlot, closestRightSlot, closestLeftSlot;
    routineSlot selectionRoutine;
};

/// On each place of the wheel.
class weaponSlotElement : public component {
public:
    shared<weaponListManager::weaponSlotInfo> slotInfo = std::make_shared<weaponListManager::weaponSlotInfo>();
};
