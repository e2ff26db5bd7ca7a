#pragma once
#include "platform/scene/component.h"

class camera;
class IKWeaponSystem;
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
};
