#pragma once
#include "character/traversal/airborneBehavior.h"
#include "platform/physics/forceMode.h"

class IKSystem;

/// Flies a character where the camera looks, up and down included, and lays its body into the flight.
class flySystem : public airborneBehavior {
public:
    bool flyModeEnabled = true;
    float flyForce = 0;
    float airFriction = 5;                                                   ///< Brakes who does not steer.
    float maxFlyVelocity = 50;                                               ///< The most force that it flies with.
    float flyHorizontalSpeedMultiplier = 1, flyVerticalSpeedMultiplier = 2;  ///< Of the stick to the side, and forward.
    bool useForceMode = true;
    forceMode flyForceMode = forceMode::force;
    bool moveUpAndDownEnabled = true;
    float flyMoveUpSpeed = 2, flyMoveDownSpeed = 2;
    bool turboEnabled = true;
    float flyTurboSpeed = 0;  ///< Times the usual.
    float flyRotationSpeedTowardCameraDirection = 10;
    float flySpeedOnAimMultiplier = 0.5f;
    bool endsOnLanding = false;  ///< Who comes down to the ground stands on it. Who only skims over it flies on.
    std::string shakeCameraStateName = "Use Fly Turbo";
    int flyingID = 4;                            ///< The controller's `currentAirID` in flight.
    std::string flyingModeName = "Flying Mode";  ///< How the body floats.
    bool useIKFlying = false;

    ref<IKSystem> IKManager;
    ref<transform> mainCameraTransform;    ///< The camera itself: it flies along its view.
    ref<transform> playerCameraTransform;  ///< The rig: it has the heading.
    ref<transform> COM;                    ///< The pivot in the middle of the body, which leans.

    bool flyModeActive = false, turboActive = false, playerIsMoving = false, movingUp = false, movingDown = false;
    float velocityMagnitude = 0, currentAimSpeedMultipler = 1;
    vector3 totalForce;

    void enableOrDisableFlyingMode(bool state);
    void inputChangeTurboState(bool state);
    void inputMoveUp(bool state);
    void inputMoveDown(bool state);
    void enableOrDisableTurbo(bool state);
    void resetCOMRotation();

    void updateControllerBehavior() override;

    bool isBehaviorActive() override { return flyModeActive; }

    void disableExternalControllerState() override { enableOrDisableFlyingMode(false); }

protected:
    void start() override;
    void switchedOff() override;

private:
    bool hasLanded();
    bool hasTakenOff = false;
    void turnAndLean(vector3 direction);
    routine straightenBody();
    routineSlot resetCOMRoutine;
};
