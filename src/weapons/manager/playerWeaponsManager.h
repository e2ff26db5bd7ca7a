#pragma once
#include "platform/scene/component.h"

class camera;
class IKWeaponSystem;
class playerWeaponSystem;
class texture;
class uiText;
struct weaponShotShakeInfo;
class uiRect;

/// The firearms that a character carries.
class playerWeaponsManager : public component {
public:
    std::vector<ref<IKWeaponSystem>> weaponsList;
    bool carryingWeaponInThirdPerson = false, carryingWeaponInFirstPerson = false;
    bool aimingInThirdPerson = false, aimingInFirstPerson = false;
    bool drawKeepWeaponWhenModeChanged = false;
    float lastTimeFired = 0;
    bool carryWeaponInLowerPositionActive = false;
    ref<uiRect> cursorRectTransform;          ///< Where one aims on a fixed view.
    ref<camera> weaponsCamera;                ///< Draws them in first person.
    bool fireWeaponsInputActive = true;
    bool editingWeaponAttachments = false, playerRunningWithNewFov = false;
    bool generalWeaponsInputActive = true;     ///< Off while it needs its hands elsewhere.

    void setCurrentWeaponsParent(bool isFirstPerson);
    void changeWeaponsCameraFov(bool increaseFov, float targetFov, float speed);

    bool isUsingWeapons() const { return carryingWeaponInThirdPerson || carryingWeaponInFirstPerson; }
    bool isAimingWeapons() const { return aimingInThirdPerson || aimingInFirstPerson; }
    bool checkIfWeaponStateIsBusy();
    void enableOrDisableIKOnHands(bool state);
    void setWeaponsJumpStartPositionState(bool state);
    void setWeaponsJumpEndPositionState(bool state);
    void checkIfKeepSingleOrDualWeapon();      ///< Puts away what is in hand …
    void checkIfDrawSingleOrDualWeapon();      ///< … and takes it up again.
    void selectWeaponByName(const std::string& weaponName, bool drawSelectedWeapon);
    bool isCharacterShooting();
    void inputStartOrStopAimWeapon(bool aimingWeapon);
    void inputAimWeapon();
    void resetWeaponHandIKWeight();
    void enableOrDisableIKOnWeaponsDuringAction(bool state);
    void setActionActiveState(bool state);
    void enableOrDisableEnabledWeaponsMesh(bool state);

    bool drawWeaponWhenResurrect = false;     ///< Who had weapons in hand at a fall takes them up again.
    bool isPlayerCarringWeapon();
    bool checkIfWeaponsAvailable();
    void setWeaponsModeActive(bool state);
    void setDeadState(bool state);
    void setLastTimeFired() { lastTimeFired = now(); }

    void setGamePausedState(bool state);
    void setUsingDeviceState(bool) { setLastTimeFired(), setLastTimeMoved(); }
    void setLastTimeMoved();

    void checkIfDisableCurrentWeapon();
    void resetWeaponFiringAndAimingIfPlayerDisabled();

    // What shots ask of it
    layerMask targetToDamageLayer{1}, targetForScorchLayer{1};
    bool useCustomIgnoreTags = false;
    std::vector<std::string> customTagsToIgnoreList;
    float damageMultiplierStat = 1, extraDamageStat = 0, spreadMultiplierStat = 1, fireRateMultiplierStat = 1;
    int magazineExtraSizeStat = 0;
    bool usedByAI = false, cursorLocked = true;
    bool useCameraShakeOnShootEnabled = true, changeToNextWeaponIfAmmoEmpty = false, useAmmoFromInventoryInAllWeapons = false;
    ref<uiText> attachmentAmmoText;
    bool isFirstPersonActive() const;
    bool isUsingFreeFireMode() const;
    vector3 getCurrentNormal() const;                   ///< Of the ground that the character stands on.
    ref<sceneObject> getPlayerSceneObject() const { return &object(); }
    bool canUseWeaponsInput();
    bool playerIsBusy();
    void setVisibleToAIState(bool state);
    void setShootingState(bool state);
    void disablePlayerRunningState();
    void enableOrDisableGeneralWeaponCursor(bool state);
    void externalForce(vector3 direction);
    void setHeadBobShotShakeState(const weaponShotShakeInfo& info);
    void checkShakeUpperBodyRotationRoutine(float shakeAmount, float shakeSpeed);
    void checkDualWeaponShakeUpperBodyRotationRoutine(float shakeAmount, float shakeSpeed, bool isRightWeapon);
    void setWeaponPartLayer(ref<sceneObject> weaponPart);
    void addLocatedEnemyIcon(ref<sceneObject> target, const std::string& iconName);
    void removeLocatedEnemiesIcons(ref<sceneObject> target);
    void changeToNextWeaponWithAmmo();
    void setWeaponRemainAmmoFromInventory(ref<playerWeaponSystem> weapon);
    void useAmmoFromInventory(const std::string& ammoName, int amount);
    void checkToUpdateInventoryWeaponAmmoText();
    void checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(int numberKey);
    void updateAmmo();
    void updateWeaponHUDInfo();
    void setAttachmentPanelState(bool state);
    void setAttachmentIcon(ref<texture> newIcon);
    void setAttachmentPanelAmmoText(const std::string& newText);
};
