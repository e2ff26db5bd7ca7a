#pragma once
#include "vehicles/driving/drivenVehicle.h"

/// A ball that is pushed where one looks.
class sphereController : public drivenVehicle {
public:
    struct otherVehicleParts : drivingParts {
        ref<sceneObject> chassis;  ///< From whose middle it feels the ground.
    };

    struct vehicleSettings : drivingSettings {
        float maxForwardSpeed = 0;       ///< Metres a second; only a boost pushes it beyond.
        float moveSpeedMultiplier = 0;   ///< Newtons of a full stick.
        ref<sceneObject> vehicleCamera;  ///< Its forward is the way ahead.
        float brakeForce = 5;            ///< Of its speed, a second.
    };

    otherVehicleParts vehicleParts;
    vehicleSettings settings;

    // State
    float currentSpeed = 0;
    bool anyOnGround = false;
    vector3 moveInput;  ///< Where it is pushed.

    /// Along which it is pushed.
    const transform& view() const { return settings.vehicleCamera ? settings.vehicleCamera->transform : object().transform; }

    vector3 throttleDirection(vector3 goal) const override { return normalized(goal - object().transform.position()); }

    float turnRate() const override { return 0; }

    vector3 driverInputToward(vector3 goal, float throttle, float) const override {
        return view().directionToLocal(throttleDirection(goal)) * throttle;
    }

    void inputJump() override {
        if (anyOnGround) drivenVehicle::inputJump();
    }

    /// In each frame of a held key.
    void inputBrake() {
        if (acceptsInput() && isTurnedOn) pendingBrakeTime += frameTime();
    }

protected:
    drivingSettings& ownSettings() override { return settings; }

    drivingParts& ownParts() override { return vehicleParts; }

    float displayedSpeed() override { return currentSpeed; }

    float maxDisplayedSpeed() const override { return settings.maxForwardSpeed; }

    void applyCameraSteer() override {}

    void updateMotion() override;

    bool canJumpNow() const override { return anyOnGround; }

    void applyJump() override;

private:
    void brake(float time);
    float pendingBrakeTime = 0;  // asked for, and not yet done
};
