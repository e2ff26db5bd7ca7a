#pragma once
#include "vehicles/driving/wheeledVehicle.h"

/// A motorbike: two wheels, kept upright along its camera's up. Whoever rides slowly puts a foot down. Its speeds are
/// kilometres an hour.
class motorBikeController : public wheeledVehicle {
public:
    enum class wheelType { front, rear };

    struct Wheels : roadWheel {
        wheelType wheelSide = wheelType::front;
    };

    struct OtherCarParts : roadParts {
        ref<transform> steeringHandlebar;
    };

    struct motorBikeSettings : roadSettings {
        motorBikeSettings() { highSpeedSteerAngle = 5, highSpeedSteerAngleAtSpeed = 80, brake = 0; }

        float engineTorque = 1500;  ///< Newton metres of the rear wheel, both ways.
        float maxBackwardSpeed = 0;
        vector2 chassisLeanLimit;
    };

    motorBikeController() { collisionForceLimit = 10; }

    std::vector<shared<Wheels>> wheelsList;  ///< Front and rear.
    OtherCarParts otherCarParts;
    motorBikeSettings settings;
    float stabilitySpeed = 220, stabilityForce = 36;  ///< How hard it gets up, and how far ahead it feels a fall.

    // A foot on the ground
    bool placeDriverFeetOnGroundOnLowSpeed = false;
    float lowSpeedChassisRotationAmount = 20, minimumLowSpeed = 5,
          chassisRotationSpeed = 1;                                        ///< Degrees of lean; below which speed; how fast.
    ref<transform> rightRaycastPositionToFeet, leftRaycastPositionToFeet;  ///< Above where it may stand.
    vector3 footOnGroundPositionOffset;                                    ///< Along the bike's right, up from the ground, ahead.
    float adjustFeetToGroundSpeed = 4;                                     ///< Metres a second.
    ref<transform> rightFootTransform, lefFootTransform;                   ///< What the feet of the driver follow …
    ref<transform> originalRightFootPosition, originalLeftFootPosition;    ///< … and where they rest.
    ref<transform> footPositionOnGroundParent, footPositionOnGround;       ///< Where one is put.

    // The kickstand
    bool useStandAnimation = false;
    std::string standAnimationName;
    ref<sceneObject> mainAnimation;

    // State
    bool useRightFootForGround = false, lowSpeedDetected = false, previoslyLowSpeedDetected = false;
    bool adjustChassisLean = true;  ///< Into bends, not onto a foot.

    void changeVehicleState() override;

    void playStandAnimation(bool playForward) {
        if (useStandAnimation) playAnimation(mainAnimation, standAnimationName, playForward);
    }

    void setChassisRotation(vector3 rotationAmount) { chassisRotationRoutine = setChassisRotationRoutine(rotationAmount); }

    void stopSetChassisRotationRoutine() { chassisRotationRoutine.stop(); }

    void adjustFeetToGround(bool adjustToGround) { adjustFeetRoutine = adjustFeetToGroundRoutine(adjustToGround); }

    void stopAdjustHoldOnLedgeRoutine() { adjustFeetRoutine.stop(); }

protected:
    void created() override;
    void lateFrame() override;

    roadSettings& ownSettings() override { return settings; }

    roadParts& ownParts() override { return otherCarParts; }

    void updateControls() override;
    void updateMotion() override;

    bool canJumpNow() const override { return anyOnGround; }

private:
    void levelInAir();
    bool isInWheelie() const;
    void applyMotorAndBrakes();
    void placeWheelMeshes();
    void leanChassis();
    void checkDriverFootPosition();
    routine setChassisRotationRoutine(vector3 rotationAmount);
    routine adjustFeetToGroundRoutine(bool adjustToGround);
    shared<Wheels> frontWheel, rearWheel;
    float horizontalLean = 0, verticalLean = 0;
    routineSlot chassisRotationRoutine, adjustFeetRoutine;
};
