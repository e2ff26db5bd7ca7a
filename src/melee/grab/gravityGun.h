#pragma once
#include "melee/grab/grabObjects.h"

class playerWeaponSystem;
class simpleAnimationSystem;

/// A firearm that takes, holds and throws things from afar, as the character's own power does. It needs no strength, and carries
/// nothing in the hands.
class gravityGun : public grabObjects {
public:
    float rotorRotationSpeed = 20, rotorRotationSpeedOnThrowCharge = 40;  ///< Degrees a second.
    bool canUseWeapon = true, weaponActive = false;
    bool useEventOnObjectFound = false, useEventOnObjectGrabbedDropped = false, useEventOnLaunchObjects = false,
         useEventOnChangeGravityGunActiveState = false;
    event<> eventOnObjectFound, eventOnObjectLost, eventOnObjectGrabbed, eventOnObjectDropped, eventOnLaunchObjects,
            eventOnGravityGunActive, eventOnGravityGunDeactivate;
    event<> secondaryFunctionEventPressDown, secondaryFunctionEventPress, secondaryFunctionEventPressUp;
    ref<playerWeaponSystem> mainPlayerWeaponSystem;
    ref<simpleAnimationSystem> animationSystem;  ///< Plays while there is something to take, and back again.
    ref<transform> rotor;

    bool chargingThrowObject = false;

    void setWeaponActiveState(bool state);
    void setCanUseWeaponState(bool state);
    void initializeComponents();  ///< Learns whose it is, once.
    void inputReleaseToLaunchObject();

    void activateSecondaryFunctionPressDown() {
        if (weaponActive) secondaryFunctionEventPressDown();
    }

    void activateSecondaryFunctionPress() {
        if (weaponActive) secondaryFunctionEventPress();
    }

    void activateSecondaryFunctionPressUp() {
        if (weaponActive) secondaryFunctionEventPressUp();
    }

    void setNewGravityToGrabbedObject();  ///< It falls where one looks.
    void rotateRotor(float newSpeed);

    bool isCarryingObject() const { return grabbed; }

protected:
    void created() override;
    void start() override;
    void frame() override;
    void switchedOn() override;
    void switchedOff() override;

    bool aimsWithoutKey() const override { return grabObjectsEnabled; }

    sceneObject& bearer() const override;

    bool alwaysShowsPowerSlider() const override { return weaponActive; }

private:
    void updateAimingState();  // whether it looks for things
    void checkObjectFoundOrLostState();
    bool componentsInitialized = false, hadTarget = false;
};
