/*
 * Declares a board that feeds its own settings, parts and engines to the hover code of its base
 * class through overrides, and adds the state of a rail ride. That state is shared with
 * hoverBoardWayPoints, which hands itself over through receiveWayPoints and switches the ride on
 * and off through enterOrExitFromWayPoint.
 */
#pragma once
#include "vehicles/driving/hoverVehicle.h"

class hoverBoardAnimationSystem;
class hoverBoardWayPoints;

/// A board that one stands on. Rails take it along.
class hoverBoardController : public hoverVehicle {
public:
    // Hides the base struct of the same name but adds no fields, just other starting values, so
    // engine() can return it as the base type.
    struct hoverEngineSettings : hoverVehicle::hoverEngineSettings {
        hoverEngineSettings() { maxEmission = 100, engineForce = 300, damping = 10, maxEngineAngle = 15, maxRPM = 200; }
    };

    struct OtherCarParts : drivingParts {
        ref<collider> gravityCenterCollider;  ///< Only under a rider.
    };

    struct hoverCraftSettings : drivingSettings {
        float steeringTorque = 120, brakingTorque = 200;  ///< At full steering input; the second damps the turn.
        float maxSpeed = 30, maxForwardAcceleration = 20, maxReverseAcceleration = 15, maxBrakingDeceleration = 30,
              autoBrakingDeceleration = 20;
        float rollOnTurns = 10, rollOnTurnsTorque = 10;
        float timeToFlip = 2;
        float audioEngineSpeed = 0.5f, engineMinVolume = 0.5f, engineMaxVolume = 1, minAudioPitch = 0.4f, maxAudioPitch = 1;
        curve accelerationCurve;
        float maxSurfaceVerticalReduction = 10, maxSurfaceAngle = 110;  ///< If below 90, its push fades beyond it.
        vector3 extraRigidbodyForce{2, 0.1f, 0.2f};
        vector3 centerOfMassOffset;
        float inAirMovementMultiplier = 0;
    };

    // engine() dereferences entries without a check, so none may be null.
    std::vector<shared<hoverEngineSettings>> hoverEngineList;
    OtherCarParts otherCarParts;
    hoverCraftSettings settings;
    float stabilitySpeed = 2;  ///< How hard it gets up.
    ref<hoverBoardAnimationSystem> mainHoverBoardAnimationSystem;

    // State
    bool firstPersonActive = false;
    // Set by enterOrExitFromWayPoint together with gravity control and the kinematic body; writing
    // it alone would leave them out of step.
    bool usingHoverBoardWaypoint = false;       ///< It rides a rail …
    // Stays set after a ride, so it does not tell whether one is under way; the flag above does.
    ref<hoverBoardWayPoints> wayPointsManager;  ///< … this one.

    void changeVehicleState() override;
    void disableVehicle() override;
    void inputJump() override;

    // The rail reads this throttle to speed up or slow down the ride.
    float getVerticalAxis() const { return verticalAxis; }

    // Told by the rail
    void enterOrExitFromWayPoint(bool state);
    // May be called at any time; off a rail it does nothing.
    void leaveRail();

    void receiveWayPoints(ref<hoverBoardWayPoints> wayPoints) { wayPointsManager = wayPoints; }

protected:
    void created() override;
    void frame() override;
    void switchedOff() override;

    drivingSettings& ownSettings() override { return settings; }

    drivingParts& ownParts() override { return otherCarParts; }

    float recoveryDelay() const override { return settings.timeToFlip; }

    // No boost on a rail, where the rail alone sets the speed.
    bool canBoost() override { return settings.canUseBoost && !usingHoverBoardWaypoint; }

    hoverTuning tuning() const override {
        const hoverCraftSettings& s = settings;
        // Filled by position: the order must match the fields of hoverTuning, and two swapped
        // floats would still compile.
        return {s.steeringTorque, s.brakingTorque, s.rollOnTurns, s.rollOnTurnsTorque, s.maxSpeed, s.maxForwardAcceleration,
                s.maxReverseAcceleration, s.maxBrakingDeceleration, s.autoBrakingDeceleration, s.maxSurfaceAngle,
                s.maxSurfaceVerticalReduction, s.inAirMovementMultiplier, s.extraRigidbodyForce, s.accelerationCurve};
    }

    engineSoundSettings engineSound() const override {
        return {settings.audioEngineSpeed, settings.engineMinVolume, settings.engineMaxVolume, settings.minAudioPitch,
                settings.maxAudioPitch};
    }

    std::size_t engineCount() const override { return hoverEngineList.size(); }

    // Expects an index below engineCount(); it is not checked.
    hoverVehicle::hoverEngineSettings& engine(std::size_t i) override { return *hoverEngineList[i]; }

    void keepUpright() override;
    void updateMotion() override;
};
