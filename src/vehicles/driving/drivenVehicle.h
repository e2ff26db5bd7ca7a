#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/sceneObject.h"
#include "vehicles/hub/vehicleController.h"

class IKDrivingSystem;
class inputActionManager;
class particles;
class rigidBody;
class shipInterfaceInfo;
class soundClip;
class soundSource;
class vehicleCameraController;
class vehicleGravityControl;
class vehicleHUDManager;

/// What all kinds of vehicles share: the driver's input, an engine that wants fuel, boost, horn, jumps, and getting back on
/// the wheels. Each kind says by its settings what it can, and pushes its body in its own `updateMotion`.
class drivenVehicle : public vehicleController {
public:
    struct drivingParts {
        ref<soundClip> engineStartClip, engineClip, engineEndClip, hornClip;
        std::vector<ref<soundClip>> crashClips;
        ref<soundSource> engineStartAudio, engineAudio, crashAudio, hornAudio;
        ref<sceneObject> boostParticles;
        std::vector<ref<particles>> normalExhaust, heavyExhaust;  ///< While it goes slowly; at speed with a foot down.
    };

    struct drivingSettings {
        layerMask layer{1};
        bool canUseBoost = false;
        float maxBoostMultiplier = 0;  ///< Of the engine; what floats or rolls is as much faster, too.
        bool canJump = false;
        float jumpPower = 0;                 ///< Newtons a kilogram, for 0.02 seconds.
        bool canImpulseHoldingJump = false;  ///< Holding the key pushes it up, once `inputHoldOrReleaseJump` is bound to it, too.
        float impulseForce = 0;              ///< Newtons a kilogram.
        bool impulseUseEnergy = false;
        float impulseUseEnergyRate = 0, impulseUseEnergyAmount = 0;  ///< So much, each so many seconds.
    };

    ref<vehicleHUDManager> hudManager;
    ref<IKDrivingSystem> IKDrivingManager;
    ref<vehicleCameraController> vCamera;
    ref<inputActionManager> actionManager;
    ref<vehicleGravityControl> vehicleGravityControlManager;
    ref<rigidBody> mainRigidbody;
    ref<shipInterfaceInfo> interfaceInfo;  ///< The cockpit's display.
    bool rotateVehicleUpward = true;       ///< It gets back on its wheels by itself.
    bool useHorizontalInputLerp = true;    ///< Off: keys steer at once.
    int collisionForceLimit = 5;           ///< Metres a second; harder crashes are heard.

    // State
    bool driving = false, isTurnedOn = false, moving = false;
    bool braking = false, externalBrakeActive = false;
    bool usingBoost = false, usingImpulse = false, jump = false;
    bool usingGravityControl = false;  ///< It flies to another surface.
    bool colliding = false, rotating = false, vehicleDestroyed = false;
    vector2 axisValues;
    float horizontalAxis = 0, verticalAxis = 0, motorInput = 0, boostInput = 1;
    vector3 normal{0, 1, 0};  ///< Its up.

    // Told by the hub
    void setCollisionDetected(const collision&) override;

    void startBrakeVehicleToStopCompletely() override { braking = externalBrakeActive = true; }

    void endBrakeVehicleToStopCompletely() override { braking = externalBrakeActive = false; }

    virtual void changeVehicleState();  ///< Somebody begins or ends to drive it.

    virtual void passengerGettingOnOff() {}

    virtual void useVehicleJumpPlatform(vector3 direction);
    virtual void useJumpPlatformParable(vector3 direction);

    virtual void setNewJumpPower(float newJumpPower) { ownSettings().jumpPower = newJumpPower * 100; }

    void setOriginalJumpPower() { ownSettings().jumpPower = originalJumpPower; }

    virtual void disableVehicle();  ///< Blown up.

    // Told by the gravity control
    void setNormal(vector3 normalValue) { normal = normalValue; }

    virtual void changeGravityControlUse(bool state);

    // Keys of the driver
    virtual void inputJump() {
        if (acceptsInput() && isTurnedOn && ownSettings().canJump) jump = true;
    }

    void inputHoldOrReleaseJump(bool holdingButton);
    void inputHoldOrReleaseTurbo(bool holdingButton);
    void inputSetTurnOnState();

    void inputHorn() {
        if (acceptsInput()) pressHorn();
    }

    void inputHoldOrReleaseBrake(bool holdingButton) {
        if (acceptsInput() || !holdingButton) braking = holdingButton || externalBrakeActive;
    }

    void pressHorn();
    void setEngineOnOrOffState();
    void turnOnOrOff(bool state, bool endsEngineSound);

    void setCanJumpState(bool state) { ownSettings().canJump = state; }

    void setJumpPower(float newJumpPower) { ownSettings().jumpPower = newJumpPower; }

    void setMaxTurboPower(float maxTurboPower) { ownSettings().maxBoostMultiplier = maxTurboPower; }

    // For AI drivers
    virtual vector3 throttleDirection(vector3) const { return object().transform.forward(); }  ///< Where throttle takes it, with that goal.

    virtual vector3 driverInputToward(vector3, float throttle, float steering) const { return {steering, 0, throttle}; }

    virtual float turnRate() const;  ///< How fast it turns, radians a second; rolling is none.

protected:
    void created() override;
    void frame() override;
    void step() override;
    void switchedOff() override;
    void collisionStayed(const collision&) override;
    void collisionLeft(const collision&) override;

    // What a kind says of itself
    virtual drivingSettings& ownSettings() = 0;
    virtual drivingParts& ownParts() = 0;

    virtual float displayedSpeed() { return getCurrentSpeed(); }  ///< On the panel …

    virtual float maxDisplayedSpeed() const = 0;  ///< … and the end of its scale.

    virtual bool canBoost() { return ownSettings().canUseBoost; }

    virtual bool usesFuelNow() const { return verticalAxis != 0; }

    virtual void applyCameraSteer();  ///< Each frame, with the axes of the driver's input.

    virtual vector3 leanInput() const { return {horizontalAxis, 0, verticalAxis}; }

    virtual void updateControls() {}  ///< Each frame, after the input has been read.

    virtual void updateMotion() = 0;  ///< Each physics step; not while it is parked and asleep.

    virtual bool canJumpNow() const { return false; }

    virtual void applyJump();

    virtual float recoveryDelay() const { return 1.5f; }  ///< Seconds on its side.

    virtual bool canOverturn() const;  ///< What hangs in the air without weight does not lie on its side.
    virtual void startEngineSound();
    virtual void stopEngineSound();

    virtual void onTurnedOn() {}

    virtual void onTurnedOff() {}

    bool acceptsInput() const { return driving && !usingGravityControl; }

    bool isBraking() const;  ///< By whoever drives it.
    bool isSteeredByCamera() const;
    float cameraSteerInput() const;  ///< To the right of where it heads, -1 to 1.
    /// Normal below one speed, heavy above the other with throttle.
    void updateExhaustSmoke(float slowLimit, float fastLimit, float minThrottle);
    static void playOrStop(const ref<particles>&, bool state);
    static void playAnimation(const ref<sceneObject>&, const std::string& clip, bool forward);  ///< Once, or back to its start.
    float resetTimer = 0;                                                                       ///< It has lain on its side for so long.
    static void playSound(const ref<soundSource>&, const ref<soundClip>&, float volume, bool loop);

private:
    void handleInput();
    void handleEmptyTank();
    void updateBoost();
    void endBoost(bool resetsCamera);
    void updateBoostParticles();
    void applyJumpThrust();
    void jumpIfRequested();
    void recoverIfOverturned();
    routine rotateVehicleRoutine();

    float originalJumpPower = 0;
    bool wantsBoost = false, waitsForFuel = false;
    timestamp lastTimeImpulseUsed, lastTimeJump;
    std::vector<ref<particles>> boostingParticles;
    routineSlot rotatingVehicleRoutine;
};
