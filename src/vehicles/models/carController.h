#pragma once
#include "vehicles/models/drivingModel.h"

class skidsManager;
class wheelCollider;

/// A car on any number of wheels. The steerable ones are its front, the powered ones its back: they give the thrust, and
/// count for the engine's speed. Its speeds are three times those of its body.
class carController : public drivingModel {
public:
    struct Wheels {
        std::string Name;
        ref<::wheelCollider> wheelCollider;
        ref<sceneObject> wheelMesh, mudGuard, suspension;
        bool steerable = false, powered = false;
        bool leftSide = false, rightSide = false;
        bool reverseSteer = false;             ///< A back wheel that steers.
        ref<particles> wheelParticleSystem;    ///< While it slips.

        vector3 mudGuardOriginalLocalEuler, mudGuardOffset, suspensionOffset;      ///< From the wheel, at the start.
        float lastWheelColliderRotationValue = 0;
        float wheelSlipAmountSideways = 0, wheelSlipAmountForward = 0;
        int lastSkidmark = -1;
    };
    struct Gears {
        std::string Name;
        curve engineTorqueCurve;               ///< By its speed.
        float gearSpeed = 0;                   ///< From here on the next one is better.
        ref<soundClip> gearShiftingClip;
    };
    struct OtherCarParts : drivingParts {
        ref<transform> SteeringWheel, COM;
        ref<sceneObject> chassis;              ///< Leans in bends.
        ref<soundClip> skidClip;
        ref<soundSource> skidAudio, gearShiftingSound;
        std::vector<ref<particles>> normalExhaust, heavyExhaust;
    };
    struct carSettings : drivingSettings {
        float engineTorque = 2500, rearEngineTorque = 2500;    ///< Newton metres of each powered wheel, ahead and back.
        float maxRPM = 6000, minRPM = 1000, gearShiftRate = 10;
        float steerAngleLimit = 0;             ///< Degrees; the faster it goes, the less:
        float highSpeedSteerAngle = 10, highSpeedSteerAngleAtSpeed = 100;
        float steerInputSpeed = 10;
        vector2 driftAngleLimit{-35, 35};
        int steeringAssistanceDivider = 5;
        float steerWheelRotationPercentage = 8000;
        float brake = 4000;                    ///< Newton metres.
        float maxForwardSpeed = 0, maxBackWardSpeed = 0;
        float antiRoll = 10000;
        vector2 chassisLean;                   ///< To the side and ahead.
        float chassisLeanLimit = 0;
        bool preserveDirectionWhileInAir = false;
        bool useCurves = false;
        float horizontalLeanPassengerAmount = 0, verticalLeanPassengerAmount = 0, leanPassengerSpeed = 0;      ///< As somebody gets in or out.
    };

    std::vector<std::shared_ptr<Wheels>> wheelsList;
    std::vector<std::shared_ptr<Gears>> gearsList;
    OtherCarParts otherCarParts;
    carSettings settings;
    bool bounceVehicleOnPassengerGettingOnOff = false;
    ref<skidsManager> skidMarksManager;

    // State
    int currentGear = 0;
    bool changingGear = false, reversing = false, anyOnGround = false;
    float currentSpeed = 0, currentRearRPM = 0, currentRPM = 0;
    float steerInput = 0, driftAngle = 0;

    float getCurrentSpeed() override { return currentSpeed; }
    void passengerGettingOnOff() override { vehicleBounceMovement(settings.horizontalLeanPassengerAmount, settings.verticalLeanPassengerAmount); }
    void vehicleBounceMovement(float horizontalLeanAmount, float verticalLeanAmount);
    void changeGravityControlUse(bool state) override;
    void disableVehicle() override;
    void setMaxSpeed(float maxSpeedValue) { settings.maxForwardSpeed = maxSpeedValue; }
    void setMaxAcceleration(float maxAccelerationValue) { settings.engineTorque = maxAccelerationValue; }
    void setMaxBrakePower(float maxBrakePower) { settings.brake = maxBrakePower; }

protected:
    void created() override;
    void lateFrame() override;
    drivingSettings& common() override { return settings; }
    drivingParts& equipment() override { return otherCarParts; }
    float mostSpeed() const override { return settings.maxForwardSpeed; }
    void steer() override;
    void drive() override;
    bool canJumpNow() const override { return allOnGround(&Wheels::powered); }
    void turnedOn() override;
    void turnedOff() override { steerInput = 0; }

private:
    bool isParked() const { return !driving && !externalBrakeActive; }
    bool allOnGround(bool Wheels::*kind) const;
    void shiftGears();
    routine changeGear(int gear);
    void brakeWheels();
    void holdStill();
    void keepFromRolling(bool Wheels::*kind);
    void pushWheels();
    void levelInAir();
    void tiltByLoad(Wheels&) const;
    void leaveMarks();

    // What one sees and hears
    void placeWheels();
    void leanChassis();
    void soundEngine();
    void soundSkids();
    void smoke();
    routine vehicleBounceMovementRoutine(float horizontalLeanAmount, float verticalLeanAmount);
    float defSteerAngle = 0, timeToStabilize = 0, lastVelocity = 0;
    float horizontalLean = 0, verticalLean = 0;
    bool bouncingVehicle = false;
    routineSlot gearRoutine, bounceRoutine;
};
