#pragma once
#include "blocks/timestamp.h"
#include "vehicles/driving/drivenVehicle.h"

class skidsManager;
class wheelCollider;

/// What rolls on tyres: gears, skid marks, and all that one hears and sees of them.
class wheeledVehicle : public drivenVehicle {
public:
    struct roadWheel {
        std::string Name;
        ref<::wheelCollider> wheelCollider;
        ref<sceneObject> wheelMesh, mudGuard, suspension;
        ref<particles> wheelParticleSystem;  ///< While it slips.
        float wheelSlipAmountSideways = 0, wheelSlipAmountForward = 0;
        int lastSkidmark = -1;
    };

    struct Gears {
        std::string Name;
        curve engineTorqueCurve;  ///< By its speed; none: full power.
        float gearSpeed = 0;      ///< From here on the next one is better.
        ref<soundClip> gearShiftingClip;
    };

    struct roadParts : drivingParts {
        ref<transform> COM;
        ref<sceneObject> chassis;  ///< Leans in bends.
        ref<soundClip> skidClip;
        ref<soundSource> skidAudio, gearShiftingSound;
    };

    struct roadSettings : drivingSettings {
        float maxRPM = 6000, minRPM = 1000, gearShiftRate = 10;
        float steerAngleLimit = 0;  ///< Degrees; the faster it goes, the less:
        float highSpeedSteerAngle = 10, highSpeedSteerAngleAtSpeed = 100;
        float steerInputSpeed = 10;
        float brake = 4000;  ///< Newton metres.
        float maxForwardSpeed = 0;
        vector2 chassisLean;  ///< To the side and ahead.
        bool preserveDirectionWhileInAir = false;
        bool useCurves = false;
    };

    std::vector<shared<Gears>> gearsList;
    ref<skidsManager> skidMarksManager;

    // State
    int currentGear = 0;
    bool changingGear = false, reversing = false, anyOnGround = false;
    float currentSpeed = 0, currentRPM = 0, steerInput = 0;

    float getCurrentSpeed() override { return currentSpeed; }

    void changeGravityControlUse(bool state) override;
    void disableVehicle() override;
    vector3 driverInputToward(vector3, float throttle, float steering) const override;

protected:
    void created() override;
    roadSettings& ownSettings() override = 0;
    roadParts& ownParts() override = 0;

    float maxDisplayedSpeed() const override { return const_cast<wheeledVehicle*>(this)->ownSettings().maxForwardSpeed; }

    void onTurnedOn() override;

    void onTurnedOff() override { steerInput = 0; }

    bool needsParkingBrake() const { return !driving && !externalBrakeActive; }

    void shiftGearIfDue(float rpm, int maxGearAtCrawl);  // the highest that it keeps at a crawl
    float gearTorqueFactor() const;
    void updateSteerAngleLimit();
    void applyParkingBrake();
    void updateSlipAndSkidMarks();
    void updateEngineSound(float rpm, float throttle);
    void updateSkidSound(float sidewaysSlip, float forwardSlip, float totalForwardSlip);
    void updateTyreSmoke();
    std::vector<shared<roadWheel>> allWheels;  // all of them, whatever else each kind knows about its own

private:
    routine changeGear(int gear);
    float defSteerAngle = 0;
    routineSlot gearRoutine;
    timestamp lastUpshift;
};
