#pragma once
#include "vehicles/driving/hoverVehicle.h"
#include "vehicles/driving/steeringLevers.h"

/// A hovercraft.
class hoverCraftController : public hoverVehicle {
public:
    struct OtherCarParts : drivingParts {
        ref<transform> rightHandLebar, leftHandLebar;
    };

    struct hoverCraftSettings : drivingSettings {
        float steerAngleLimit = 0;  ///< Degrees of its levers.
        float inAirMovementMultiplier = 0;
    };

    std::vector<shared<hoverEngineSettings>> hoverEngineList;
    OtherCarParts otherCarParts;
    hoverCraftSettings settings;
    float maxSteeringTorque = 1400, rollOnTurns = 10, rollOnTurnsTorque = 20;  ///< The second in degrees, the third for each missing one.
    float steerBrakingTorque = 1400, brakingTorque = 0;                        ///< Damp the turn: without steering input; while braking.
    float rollCompensationTorque = 10;                                         ///< For each degree that it lies aside.
    float timeToFlip = 2;
    float audioEngineSpeed = 0, engineMinVolume = 0.5f, engineMaxVolume = 1, minAudioPitch = 0.5f, maxAudioPitch = 1.2f;
    float maxForwardAcceleration = 20, maxReverseAcceleration = 15, maxBrakingDeceleration = 30, autoBrakingDeceleration = 0;
    float maxSpeed = 30;
    curve accelerationCurve;                           ///< By the share of its speed, below 0 against it. None: it always pushes fully.
    float verticalReduction = 10, maxPitchAngle = 45;  ///< Steeper it gets weaker.
    vector3 extraRigidbodyForce;                       ///< What the air takes of its speed a second, along its axes.

protected:
    drivingSettings& ownSettings() override { return settings; }

    drivingParts& ownParts() override { return otherCarParts; }

    float recoveryDelay() const override { return timeToFlip; }

    bool canBoost() override { return true; }

    hoverTuning tuning() const override {
        return {maxSteeringTorque, steerBrakingTorque, rollOnTurns, rollOnTurnsTorque, maxSpeed, maxForwardAcceleration,
                maxReverseAcceleration, maxBrakingDeceleration, autoBrakingDeceleration, maxPitchAngle, verticalReduction,
                settings.inAirMovementMultiplier, extraRigidbodyForce, accelerationCurve};
    }

    engineSoundSettings engineSound() const override {
        return {audioEngineSpeed, engineMinVolume, engineMaxVolume, minAudioPitch, maxAudioPitch};
    }

    std::size_t engineCount() const override { return hoverEngineList.size(); }

    hoverEngineSettings& engine(std::size_t i) override { return *hoverEngineList[i]; }

    void keepUpright() override;
    void dampYaw() override;
    void lateFrame() override;

private:
    steeringLevers levers;
};
