#pragma once
#include "platform/math/curve.h"
#include "platform/physics/rayHit.h"
#include "vehicles/driving/drivenVehicle.h"

/// What floats on cushions of air: each engine presses the ground away, the main ones push ahead. Boards and larger crafts
/// say by their figures what differs.
class hoverVehicle : public drivenVehicle {
public:
    struct hoverEngineSettings {
        std::string Name;
        ref<transform> engineTransform;
        ref<particles> dustParticles;  ///< Where it meets the ground.
        float maxEmission = 250, dustHeight = 0.1f;
        float maxHeight = 2;  ///< So high it reaches.
        float engineForce = 4000, damping = 150, Exponent = 2;
        float maxEngineAngle = 10;  ///< It tilts upright so far, degrees.
        bool mainEngine = false;
        float minRPM = 100, maxRPM = 150;
        ref<transform> turbine;
        rayHit hit;                ///< Of its last look down.
        float maxEnginePower = 0;  ///< Now, 0 to 1.
    };

    bool anyOnGround = false;
    float currentSpeed = 0, maxEnginePower = 0, audioPower = 0, currentMinSteerInput = 0;
    float minSteerInputIdle = 0.4f, minSteerInputMoving = 0.4f;  ///< So far aside one looks before it turns.

    float getCurrentSpeed() override { return currentSpeed; }

    void inputJump() override;
    void useVehicleJumpPlatform(vector3 direction) override;
    void useJumpPlatformParable(vector3 direction) override;

    void setNewJumpPower(float newJumpPower) override { ownSettings().jumpPower = newJumpPower; }  ///< Metres a second.

protected:
    struct hoverTuning {
        float steeringTorque, yawDampingTorque, rollOnTurns, rollOnTurnsTorque;
        float maxSpeed, maxForwardAcceleration, maxReverseAcceleration, maxBrakingDeceleration, autoBrakingDeceleration;
        float maxSlope, slopeFalloff;  ///< Degrees; how much it fades beyond.
        float airThrustFactor;         ///< What is left of its push.
        vector3 dragFactors;
        const curve& accelerationCurve;
    };

    struct engineSoundSettings {
        float throttleWeight, minVolume, maxVolume, minPitch, maxPitch;
    };

    virtual hoverTuning tuning() const = 0;
    virtual engineSoundSettings engineSound() const = 0;
    virtual std::size_t engineCount() const = 0;
    virtual hoverEngineSettings& engine(std::size_t) = 0;
    virtual void keepUpright() = 0;

    virtual void dampYaw() {}

    void lateFrame() override;
    void applyCameraSteer() override;
    void updateMotion() override;

    float maxDisplayedSpeed() const override { return tuning().maxSpeed; }

    bool canHover() const { return !usingGravityControl && !jumping; }

    bool jumping = false;  ///< Nothing holds it down: for half a second, or until it lands where it was thrown to.

private:
    bool castToGround(hoverEngineSettings&, vector3 down);
    void applySteering(const hoverTuning&);
    void applyLift(hoverEngineSettings&);
    void applyThrust(hoverEngineSettings&, const hoverTuning&);
    routine jumpRoutine(bool untilItLands = false);
    routineSlot currentJump;
};
