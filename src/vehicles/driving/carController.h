#pragma once
#include "vehicles/driving/wheeledVehicle.h"

/// A car on any number of wheels. The steerable ones are its front, the powered ones its back: they give the thrust, and
/// count for the engine's speed. Its speeds are three times those of its body.
class carController : public wheeledVehicle {
public:
    struct Wheels : roadWheel {
        bool steerable = false, powered = false;
        bool leftSide = false, rightSide = false;
        bool reverseSteer = false;  ///< A back wheel that steers.

        vector3 mudGuardOriginalLocalEuler, mudGuardOffset, suspensionOffset;  ///< From the wheel, at the start.
        float lastWheelColliderRotationValue = 0;
    };

    struct OtherCarParts : roadParts {
        ref<transform> SteeringWheel;
    };

    struct carSettings : roadSettings {
        float engineTorque = 2500, rearEngineTorque = 2500;  ///< Newton metres of each powered wheel, ahead and back.
        vector2 driftAngleLimit{-35, 35};
        int steeringAssistanceDivider = 5;
        float steerWheelRotationPercentage = 8000;
        float maxBackWardSpeed = 0;
        float antiRoll = 10000;
        float chassisLeanLimit = 0;
        float horizontalLeanPassengerAmount = 0, verticalLeanPassengerAmount = 0, leanPassengerSpeed = 0;  ///< As somebody gets in or out.
    };

    std::vector<shared<Wheels>> wheelsList;
    OtherCarParts otherCarParts;
    carSettings settings;
    bool bounceVehicleOnPassengerGettingOnOff = false;

    // State
    float currentRearRPM = 0, driftAngle = 0;

    void passengerGettingOnOff() override {
        vehicleBounceMovement(settings.horizontalLeanPassengerAmount, settings.verticalLeanPassengerAmount);
    }

    void vehicleBounceMovement(float horizontalLeanAmount, float verticalLeanAmount);

    void setMaxSpeed(float maxSpeedValue) { settings.maxForwardSpeed = maxSpeedValue; }

    void setMaxAcceleration(float maxAccelerationValue) { settings.engineTorque = maxAccelerationValue; }

    void setMaxBrakePower(float maxBrakePower) { settings.brake = maxBrakePower; }

protected:
    void created() override;
    void lateFrame() override;

    roadSettings& ownSettings() override { return settings; }

    roadParts& ownParts() override { return otherCarParts; }

    void updateControls() override;
    void updateMotion() override;

    bool canJumpNow() const override { return allOnGround(&Wheels::powered); }

private:
    bool allOnGround(bool Wheels::*kind) const;
    void updateBrakes();
    void applyAntiRollBar(bool Wheels::*kind);
    void applyMotorTorque();
    void levelInAir();
    void tiltWheelByLoad(Wheels&) const;

    // What one sees and hears
    void placeWheelMeshes();
    void leanChassis();
    routine vehicleBounceMovementRoutine(float horizontalLeanAmount, float verticalLeanAmount);
    float timeToStabilize = 0, lastVelocity = 0;
    float horizontalLean = 0, verticalLean = 0;
    bool bouncingVehicle = false;
    routineSlot bounceRoutine;
};
