#pragma once
#include "blocks/timestamp.h"
#include "melee/grab/closeObjectsGrabber.h"

class clipPlayer;
class grabObjects;
class otherPowers;

/// A power that lifts all loose things around a character. They follow it, until it throws them all at once.
class grabObjectsPowerSystem : public closeObjectsGrabber {
public:
    bool grabObjectsEnabled = false;
    float grabRadius = 10;
    std::vector<std::string> ableToGrabTags;
    layerMask layerToDetectObjects{1};
    float carryObjectsSpeed = 5;  ///< Metres a second for each metre that they are off.
    float minForceToLaunchObjects = 300, maxForceToLaunchObjects = 3500, addForceToLaunchObjectsSpeed = 1200;
    float waitTimeToDropObjects = 1;  ///< After they were lifted.
    ref<grabObjects> grabObjectsManager;
    ref<otherPowers> mainOtherPowers;
    ref<transform> carryObjectsTransform;  ///< They are looked for from a metre above it.
    /// What they follow, each the nearest.
    std::vector<ref<transform>> carryObjectsTransformFirstPersonList, carryObjectsTransformThirdPersonList;
    ref<clipPlayer> carryObjectsTransformAnimation;
    std::string carryObjectsAnimationName = "grabObjects";
    ref<uiSlider> slider;
    ref<collider> mainPlayerCollider;

    void inputGrabObjects();
    void inputHoldToLaunchObjects();  ///< Each frame.
    void inputReleaseToLaunchObjects();

    void grabCloseObjects();
    void addForceToLaunchObjects();

    void dropObjects() { dropOrLaunch(minForceToLaunchObjects); }

    void setGrabObjectsEnabledState(bool state);

protected:
    bearer getBearer() const override { return {&object(), mainPlayerCollider}; }

    void onGrabbed(grabbedObject&) override;
    void pullGrabbed(const grabbedObject&) override;

    void onAllReleased() override { setChargeBarShown(false); }

private:
    bool canAct() const;  // no menu, no device, and on its feet
    void setChargeBarShown(bool isShown);
    timestamp lastTimeObjectsGrabbed;
};
