#pragma once
#include "blocks/moment.h"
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

/// What all kinds of vehicles share: the driver's hands, an engine that wants fuel, boost, horn, jumps, and getting back on
/// the wheels. Each kind says by its settings what it can, and pushes its body in its own `drive`.
class drivingModel : public vehicleController {
public:
    struct drivingParts {
        ref<soundClip> engineStartClip, engineClip, engineEndClip, hornClip;
        std::vector<ref<soundClip>> crashClips;
        ref<soundSource> engineStartAudio, engineAudio, crashAudio, hornAudio;
        ref<sceneObject> boostParticles;
        std::vector<ref<particles>> normalExhaust, heavyExhaust;   ///< While it goes slowly; at speed with a foot down.
    };
    struct drivingSettings {
        layerMask layer{1};
        bool canUseBoost = false;
        float maxBoostMultiplier = 0;          ///< Of the engine; what floats or rolls is as much faster, too.
        bool canJump = false;
        float jumpPower = 0;                   ///< Newtons a kilogram, for 0.02 seconds.
        bool canImpulseHoldingJump = false;    ///< Holding the key pushes it up, once `inputHoldOrReleaseJump` is bound to it, too.
        float impulseForce = 0;                ///< Newtons a kilogram.
        bool impulseUseEnergy = false;
        float impulseUseEnergyRate = 0, impulseUseEnergyAmount = 0;    ///< So much, each so many seconds.
    };

    ref<vehicleHUDManager> hudManager;
    ref<IKDrivingSystem> IKDrivingManager;
    ref<vehicleCameraController> vCamera;
    ref<inputActionManager> actionManager;
    ref<vehicleGravityControl> vehicleGravityControlManager;
    ref<rigidBody> mainRigidbody;
    ref<shipInterfaceInfo> interfaceInfo;      ///< The cockpit's display.
    bool rotateVehicleUpward = true;           ///< It gets back on its wheels by itself.
    bool useHorizontalInputLerp = true;        ///< Off: keys steer at once.
    int collisionForceLimit = 5;               ///< Metres a second; harder crashes are heard.

    // State
    bool driving = false, isTurnedOn = false, moving = false;
    bool braking = false, externalBrakeActive = false;
    bool usingBoost = false, usingImpulse = false, jump = false;
    bool usingGravityControl = false;          ///< It flies to another surface.
    bool colliding = false, rotating = false, vehicleDestroyed = false;
    vector2 axisValues;
    float horizontalAxis = 0, verticalAxis = 0, motorInput = 0, boostInput = 1;
    vector3 normal{0, 1, 0};                   ///< Its up.

    // Told by the hub
    void setCollisionDetected(const collision&) override;
    void startBrakeVehicleToStopCompletely() override { braking = externalBrakeActive = true; }
    void endBrakeVehicleToStopCompletely() override { braking = externalBrakeActive = false; }
    virtual void changeVehicleState();         ///< Somebody begins or ends to drive it.
    virtual void passengerGettingOnOff() {}
    virtual void useVehicleJumpPlatform(vector3 direction);
    virtual void useJumpPlatformParable(vector3 direction);
    virtual void setNewJumpPower(float newJumpPower) { common().jumpPower = newJumpPower * 100; }
    void setOriginalJumpPower() { common().jumpPower = originalJumpPower; }
    virtual void disableVehicle();             ///< Blown up.

    // Told by the gravity control
    void setNormal(vector3 normalValue) { normal = normalValue; }
    virtual void changeGravityControlUse(bool state);

    // Keys of the driver
    virtual void inputJump() { if (isListening() && isTurnedOn && common().canJump) jump = true; }
    void inputHoldOrReleaseJump(bool holdingButton);
    void inputHoldOrReleaseTurbo(bool holdingButton);
    void inputSetTurnOnState();
    void inputHorn() { if (isListening()) pressHorn(); }
    void inputHoldOrReleaseBrake(bool holdingButton) { if (isListening() || !holdingButton) braking = holdingButton || externalBrakeActive; }

    void pressHorn();
    void setEngineOnOrOffState();
    void turnOnOrOff(bool state, bool previouslyTurnedOn);
    void setCanJumpState(bool state) { common().canJump = state; }
    void setJumpPower(float newJumpPower) { common().jumpPower = newJumpPower; }
    void setMaxTurboPower(float maxTurboPower) { common().maxBoostMultiplier = maxTurboPower; }

    // For whoever drives without hands
    virtual vector3 frontToward(vector3) const { return object().transform.forward(); }    ///< Where throttle takes it, with that goal.
    virtual vector3 handsToward(vector3, float throttle, float steering) const { return {steering, 0, throttle}; }
    virtual float spin() const;                ///< How fast it turns, radians a second; rolling is none.

protected:
    void created() override;
    void frame() override;
    void step() override;
    void switchedOff() override;
    void collisionStayed(const collision&) override;
    void collisionLeft(const collision&) override;

    // What a kind says of itself
    virtual drivingSettings& common() = 0;
    virtual drivingParts& equipment() = 0;
    virtual float shownSpeed() { return getCurrentSpeed(); }   ///< On the panel …
    virtual float mostSpeed() const = 0;       ///< … and the end of its scale.
    virtual bool canBoost() { return common().canUseBoost; }
    virtual bool isWorking() const { return verticalAxis != 0; }   ///< The engine burns fuel.
    virtual void steerByCamera();              ///< Each frame, with the axes that the hands give.
    virtual vector3 leanOfRiders() const { return {horizontalAxis, 0, verticalAxis}; }
    virtual void steer() {}                    ///< Each frame, after the hands have been read.
    virtual void drive() = 0;                  ///< Each physics step; not while it is parked and asleep.
    virtual bool canJumpNow() const { return false; }
    virtual void leap();
    virtual float patience() const { return 1.5f; }    ///< Seconds on its side.
    virtual bool canLieDown() const;           ///< What hangs in the air without weight does not lie on its side.
    virtual void soundOn();                    ///< The engine.
    virtual void soundOff();
    virtual void turnedOn() {}
    virtual void turnedOff() {}

    bool isListening() const { return driving && !usingGravityControl; }
    bool isBraking() const;                    ///< By whoever drives it.
    bool looksAhead() const;                   ///< The view steers.
    float lookedSide() const;                  ///< To the right of where it heads, -1 to 1.
    void smoke(float calm, float fast, float effort);  ///< Up to one speed; from the other on, with a foot down that far.
    static void playOrStop(const ref<particles>&, bool state);
    static void playClip(const ref<sceneObject>&, const std::string& clip, bool forward);  ///< Once, or back to its start.
    float resetTimer = 0;                      ///< It has lain on its side for so long.
    static void play(const ref<soundSource>&, const ref<soundClip>&, float volume, bool loop);

private:
    void readHands();
    void runDry();
    void updateBoost();
    void endBoost(bool camera);
    void showBoost();
    void pushUp();
    void jumpIfPossible();
    void checkIfOverturned();
    routine rotateVehicleRoutine();

    float originalJumpPower = 0;
    bool boostIsHeld = false, waitsForFuel = false;
    moment lastTimeImpulseUsed, lastTimeJump;
    std::vector<ref<particles>> boostingParticles;
    routineSlot rotatingVehicleRoutine;
};
