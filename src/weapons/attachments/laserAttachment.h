#pragma once
#include "devices/lasers/laser.h"

class IKWeaponSystem;
class laserDotOnScreenSystem;
class playerWeaponsManager;
class playerWeaponSystem;

/// A beam from a weapon to where its carrier looks, and a dot where it ends.
class laserAttachment : public laser {
public:
    layerMask layer{1};
    bool laserEnabled = true;
    float laserRotationSpeed = 20;
    bool alwaysLookInCameraDirection = false;           ///< Also while the weapon kicks.
    bool useLaserDot = false, useLaserDotIconOnScreen = false;
    ref<sceneObject> laserDot;
    ref<laserDotOnScreenSystem> mainLaserDotOnScreenSystem;
    bool sendMessageOnContact = false;
    event<> contantFunctions;                           ///< It has come to something else.
    vector3 hitPointOffset;
    ref<transform> offsetReference;
    ref<playerWeaponsManager> weaponsManager;
    ref<playerWeaponSystem> weaponManager;
    ref<IKWeaponSystem> IkWeaponManager;

    void setLaserEnabledState(bool state);
    void initializeComponents();

protected:
    void start() override { initializeComponents(); }
    void beforeDrawing() override;                      // weapon and eye stand by then
    void switchedOff() override { hideDot(); }

private:
    bool canBeUsed() const;                             // it may follow the eye
    void aim();
    void shine();
    void rest();                                        // it turns back to how it is mounted
    void showDot(vector3 normal);
    void hideDot();
    void placeDot(vector3 normal);
    bool sameObjectFound = false;                       // eye and laser see the same
    bool laserCanBeUsed = false, laserDotActive = false, firstPersonActive = false, firstPersonViewFirstCheck = false, componentsInitialized = false;
    ref<transform> mainCameraTransform;
    ref<sceneObject> objectDetectedByCamera, lastObjectDetected;
    vector3 hitPointCameraDirection = vector3::forward, hitPointPosition;
};
