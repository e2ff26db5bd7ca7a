#pragma once
#include "devices/lasers/aimedLaser.h"

class IKWeaponSystem;
class playerWeaponsManager;
class playerWeaponSystem;

/// A beam from a weapon to where its carrier looks, and a dot where it ends.
class laserAttachment : public aimedLaser {
public:
    bool alwaysLookInCameraDirection = false;  ///< Also while the weapon kicks.
    event<> contantFunctions;                  ///< The beam meets something else.
    ref<playerWeaponsManager> weaponsManager;
    ref<playerWeaponSystem> weaponManager;
    ref<IKWeaponSystem> IkWeaponManager;

    void setLaserEnabledState(bool state);
    void initializeComponents();

protected:
    void start() override { initializeComponents(); }

    void beforeDrawing() override;  // weapon and eye stand by then

    void onNewTarget() override { contantFunctions(); }

    void placeDot(vector3 normal) override;

private:
    bool canFollowEye() const;
    bool firstPersonActive = false, firstPersonViewFirstCheck = false, componentsInitialized = false;
};
