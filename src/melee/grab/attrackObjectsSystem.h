/*
 * Declares the attracting weapon on top of closeObjectsGrabber: the inputs and the settings for
 * pull and throw are here, while the held things and the charge are in the base. The overrides
 * tell the base who bears the things, how they are pulled in a step, and what follows once all are
 * gone.
 */
#pragma once
#include "blocks/timestamp.h"
#include "melee/grab/closeObjectsGrabber.h"
#include "platform/physics/forceMode.h"

class playerWeaponSystem;

/// A firearm that pulls loose things to a point before it, and shoots them away.
class attrackObjectsSystem : public closeObjectsGrabber {
public:
    bool attractionEnabled = false;
    bool attractionApplyForce = true;  ///< Otherwise they get their velocity at once.
    bool attractionActive = false;
    float attractionRadius = 20;
    layerMask layerToSearch{1};
    float attractionVelocity = 10;  ///< Metres a second for each metre that they are off.
    float attractionForce = 1000;
    ::forceMode forceMode = ::forceMode::force;
    float maxThrowForce = 3500, increaseThrowForceSpeed = 1500;
    std::vector<std::string> tagToLocate;
    event<> eventsOnActivateAttraction, eventOnDeactivateAttraction;
    ref<uiSlider> powerSlider;
    ref<transform> attractionPosition;
    ref<collider> playerCollider;
    ref<sceneObject> playerSceneObject;
    ref<playerWeaponSystem> mainPlayerWeaponSystem;

    void inputGrabObjects();
    void inputHoldToLaunchObject();  ///< Each frame.
    void inputReleaseToLaunchObject();

    void checkGrabObject();
    void grabCloseObjects();
    void addForceToLaunchObjects();

    void dropObjects() { dropOrLaunch(minThrowForce); }

    void setAttractionEnabledState(bool state);

protected:
    void created() override;
    void step() override;

    bearer getBearer() const override { return {playerSceneObject, playerCollider}; }

    void pullGrabbed(const grabbedObject&) override;
    void onAllReleased() override;

private:
    // A charge up to this just drops them. At 1500 a second it is passed after 0.2 s, and the
    // charge bar appears then.
    static constexpr float minThrowForce = 300;
    void initializeComponents();
    routine grabRoutine();
    routineSlot delayedGrab;
    timestamp lastTimeActivateAttraction;
    bool componentsInitialized = false, launchesOnRelease = false;

    // The half second counts from the last attempt to take things, so the same press cannot take
    // and launch at once.
    bool canLaunch() const { return attractionEnabled && carryingObjects && lastTimeActivateAttraction.hasElapsed(0.5); }
};
