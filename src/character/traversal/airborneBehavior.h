#pragma once
#include "character/locomotion/externalControllerBehavior.h"

class playerCamera;
class playerController;
class rigidBody;
class transform;

/// What jetpack, flight and sail share: how one of them takes the character from its legs, or from another one, and gives
/// it back, and how it shows.
class airborneBehavior : public externalControllerBehavior {
public:
    int regularAirID = -1;  ///< The controller's `currentAirID` without it.
    float airDrag = 0;      ///< The body's drag meanwhile. Without any, a push that lasts makes it ever faster.
    event<> eventOnStateEnabled, eventOnStateDisabled;
    ref<playerController> mainPlayerController;
    ref<playerCamera> mainPlayerCamera;
    ref<rigidBody> mainRigidbody;
    ref<transform> playerTransform;

protected:
    void switchedOff() override { disableExternalControllerState(); }

    /// Nothing else has the body: no other way of moving, no ledge, no action, no vehicle. Runs along walls end by themselves.
    bool isBodyFree() const;
    bool canInstallBehavior() const;  // whoever is installed, if anybody, does nothing at present
    void installBehavior();
    void uninstallBehavior();  // whoever has taken it meanwhile keeps it
    void beginAirMode(int airID);
    void endAirMode(int airID);
    void setTurboEffects(bool state, const std::string& shakeName);
    void stopCameraShake();
    bool aimsInThirdPerson() const;

private:
    float previousDrag = 0;
};
