#pragma once
#include "vehicles/driving/drivenVehicle.h"
#include "vehicles/driving/steeringLevers.h"

/// Flies to all sides and stands still in the air, on two engines that tilt. Near the ground it floats on it.
class flyingController : public drivenVehicle {
public:
    struct otherVehicleParts : drivingParts {
        ref<transform> rightHandLebar, leftHandLebar;
    };

    struct vehicletSettings : drivingSettings {
        float steerAngleLimit = 0;  ///< Degrees of its levers.
    };

    otherVehicleParts otherCarParts;
    vehicletSettings settings;
    float timeToFlip = 2;
    float audioEngineSpeed = 0, engineMinVolume = 0.5f, engineMaxVolume = 1, minAudioPitch = 0.5f,
          maxAudioPitch = 1.2f;                    ///< The first: how much throttle counts beside speed.
    float maxSpeed = 30;                           ///< Of the panel.
    float velocityChangeSpeed = 10;                ///< A second.
    float stabilityForce = 2, stabilitySpeed = 2;  ///< How far ahead it feels a fall, and how hard it gets up.
    float forwardSpeed = 15, rightSpeed = 15, upSpeed = 15;
    float rollRotationSpeed = 5;  ///< Degrees in 0.02 seconds.
    float engineArmRotationAmountForward = 0, engineArmRotationAmountRight = 0, engineArmExtraRotationAmount = 0;  ///< Degrees.
    float engineArmRotationSpeed = 0, engineRotationSpeed = 10;
    float groundRaycastDistance = 0;                 ///< So near it floats …
    float hoverForce = 5;                            ///< … pushed up by so many metres a second.
    float hoverFoeceOnAir = 2, extraHoverSpeed = 2;  ///< How it bobs.
    bool increaseHeightIfSurfaceBelowFound = false;  ///< It climbs over what it nears.
    float raycastDistanceToCheckSurfaceBelow = 5, minDistanceToIncreaseHeight = 4;
    ref<transform> surfaceBelowRaycastPosition, groundRaycastPosition;
    ref<transform> leftEngineTransform, rightEngineTransform, leftEngineArmTransform, rightEngineArmTransform;

    // State
    float heightInput = 0, rollDirection = 0;
    bool usingRollInput = false, groundFound = false, surfaceDetected = false, increasingHeightFromSurfaceDetected = false;
    float currentSpeed = 0, currentHitDistance = 0;
    vector3 appliedHoverForce;  ///< A speed.

    float getCurrentSpeed() override { return currentSpeed; }

    void changeVehicleState() override;

    // Keys of the driver
    void inputIncreaseHeightState(bool state) { setHeightInput(state, 1); }

    void inputDecreaseHeightState(bool state) { setHeightInput(state, -1); }

    void inputSetRotateToLeftState(bool state) { setRollInput(state, 1); }

    void inputSetRotateToRightState(bool state) { setRollInput(state, -1); }

protected:
    void lateFrame() override;

    drivingSettings& ownSettings() override { return settings; }

    drivingParts& ownParts() override { return otherCarParts; }

    float maxDisplayedSpeed() const override { return maxSpeed; }

    float recoveryDelay() const override { return timeToFlip; }

    bool canBoost() override { return true; }

    bool usesFuelNow() const override { return verticalAxis != 0 || horizontalAxis != 0 || heightInput != 0 || rollDirection != 0; }

    void applyCameraSteer() override;

    vector3 leanInput() const override { return {horizontalAxis, rollDirection, verticalAxis + heightInput}; }

    void updateMotion() override;

    void onTurnedOn() override { setFlightMode(true); }

    void onTurnedOff() override;

private:
    void setHeightInput(bool state, float direction) {
        if (!state || (acceptsInput() && isTurnedOn)) heightInput = state ? direction : 0;
    }

    void setRollInput(bool state, float direction);
    void setFlightMode(bool state);  ///< No shake in falls.
    void updateAutoClimb();
    void updateHovering();
    void animateEngines();
    vector3 cameraUp() const;
    steeringLevers levers;
};
