#pragma once
#include "platform/physics/rayHit.h"
#include "vehicles/driving/drivenVehicle.h"

class trailDrawer;

/// An aircraft with wings and landing gear. It takes off from any floor, and lands on any that it sees below. In between it
/// flies either by throttle, lift and the air along its wings, or simply where its nose points.
class airCraftController : public drivenVehicle {
public:
    struct otherVehicleParts : drivingParts {
        ref<sceneObject> wings, landingGear;  ///< Each with a clip of its own.
        ref<transform> rightJoystick, leftJoystick;
        ref<soundClip> windClip;
        ref<soundSource> windAudio;
        ref<sceneObject> exhausts;              ///< All flames below it burn with the speed.
        std::vector<ref<trailDrawer>> trails;   ///< While it flies.
        ref<sceneObject> landMark;              ///< Shown on the ground below; its first child spins.
        ref<transform> landMarkRaycasPosition;  ///< From where it looks down.
    };

    struct airCraftSettings : drivingSettings {
        bool useAnimations = true;
        std::string wingsAnimation, landingGearAnimation;
        float maxForwardSpeed = 0;  ///< That the panel can show.
        ref<sceneObject> vehicleCamera;
        bool canRoll = false;
        float extraTakeOffForce = 10;    ///< Metres a second, upward.
        float waitTimeToTakeOff = 2;     ///< Then the engines push.
        vector2 joystickClamps{30, 30};  ///< Degrees.
        float joysticksSensitivity = 5;  ///< Degrees in 0.02 seconds; and how fast they go back.
        float trailsTime = 5;
        float distanceToLand = 0;  ///< How far down it sees ground.
        bool useLandMark = false;
        bool rotateToSurfaceInLand = false;  ///< On slopes and walls, too.
    };

    /// Where its nose points.
    struct airCraftNonRealisticSettings {
        float maxForwardSpeed = 50, maxBoostSpeed = 200, brakeSpeed = 0, boostAccelerationSpeed = 20;
        float pitchForce = 4, yawForce = 4, rollForce = 2;
        float initialDrag = 0, initialAngularDrag = 0;
    };

    struct airCraftRealisticSettings {
        float initialDrag = 0, initialAngularDrag = 0;
    };

    struct exhaustsParticlesInfo {
        ref<particles> flame;
        float startSpeed = 0, currentSpeed = 0;  ///< At full speed, and now.
    };

    otherVehicleParts vehicleParts;
    airCraftSettings settings;
    airCraftNonRealisticSettings nonRealisticSettings;
    airCraftRealisticSettings realisticSettings;
    bool realisticMovements = false;
    float accelerationSpeed = 0;  ///< Without `realisticMovements`: metres a second, each second.
    // With `realisticMovements`
    float maxEnginePower = 40, liftAmount = 0.002f, stopLiftAtSpeed = 300;
    float pitchForce = 0.75f, yawForce = 0.75f, rollForce = 0.75f, bankedTurnForce = 0.5f, aeroDynamicForce = 0.02f;
    float bankedTurnPitch = 0.5f, bankedRollForce = 0.1f, bankedPitchForce = 0.1f;  ///< It levels by itself.
    float brakesForce = 20, throttleChangeSpeed = 0.3f, dragIncreaseFactor = 0.001f;
    float boostMultiplier = 0, boostAccelerationSpeed = 0;
    // Sound
    float engineMasterVolume = 0.5f, windMasterVolume = 0.5f;
    float m_EngineMinThrottlePitch = 0.4f, m_EngineMaxThrottlePitch = 2, m_EngineFwdSpeedMultiplier = 0.002f;
    float m_WindBasePitch = 0.2f, m_WindSpeedPitchFactor = 0.004f, m_WindMaxSpeedVolume = 100;

    // State
    bool enginesOn = false;  ///< It flies.
    bool takeOff = false, landing = false, canLand = false;
    float rollDirection = 0, rollInput = 0, pitchInput = 0, yawInput = 0;
    float currentSpeed = 0, currentBoost = 0, currentVelocity = 0;
    vector3 airCraftVelocity;
    float Throttle = 0, ThrottleInput = 0, ForwardSpeed = 0, EnginePower = 0, RollAngle = 0, PitchAngle = 0, m_AeroFactor = 0,
          m_BankedTurnAmount = 0;
    vector2 rightJoystickAngle, leftJoystickAngle;
    std::vector<exhaustsParticlesInfo> exhaustParticles;

    void disableVehicle() override;

    // Keys of the driver
    void inputSetRotateToLeftState(bool state) {
        if (driving && isTurnedOn) rollDirection = state ? 1 : 0;
    }

    void inputSetRotateToRightState(bool state) {
        if (driving && isTurnedOn) rollDirection = state ? -1 : 0;
    }

    void inputLandOrTakeOff() {
        if (driving && isTurnedOn) landingOrTakeOffAirCraft();
    }

    void landingOrTakeOffAirCraft();

protected:
    void created() override;
    void lateFrame() override;

    drivingSettings& ownSettings() override { return settings; }

    drivingParts& ownParts() override { return vehicleParts; }

    float displayedSpeed() override { return currentSpeed; }

    float maxDisplayedSpeed() const override { return settings.maxForwardSpeed; }

    bool canBoost() override { return true; }

    bool usesFuelNow() const override { return enginesOn && currentSpeed > 0; }

    /// Who has flown into the ground stands on his nose.
    bool canOverturn() const override { return enginesOn || drivenVehicle::canOverturn(); }

    void applyCameraSteer() override;
    void updateMotion() override;

    void startEngineSound() override {}  // not before it takes off

    void stopEngineSound() override;
    void onTurnedOff() override;

private:
    void resetInputValues();
    void updateLandingSurface();
    void flyRealistic();
    void flyNonRealistic();
    void updateRollInput(float responseRate, float leveling);  ///< The second: how hard it levels without input.
    void updateBanking();
    void measureAttitude();
    void preventDive();
    void turnFromWall();
    void setFlying(bool state);  ///< With flames, trails and weight.
    void resetSlopeGravity();
    void moveWingsAndGear(bool flying);
    void setTurnOnStateSound();
    bool isEngineLoopPlaying() const;
    routine liftOff();
    routine stopShip();
    routine enableOrDisableTrailsState(bool state);
    void moveJoysticks();
    void updateFlightSound();
    void updateExhaust();

    rayHit hit;  ///< The ground below, on which it can land.
    bool wingsOut = false;
    bool justTookOff = false;  // while still low
    timestamp lastBlocked;     // by a wall or the ground
    timestamp lastTurnedAway;  // from a wall …
    float escapeSide = 1;      // … to the right; to the left -1
    float originalDrag = 0, originalAngularDrag = 0;
    routineSlot takeOffRoutine, landingRoutine, trailsRoutine;
};
