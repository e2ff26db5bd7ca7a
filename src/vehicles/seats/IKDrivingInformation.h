#pragma once
#include "platform/animation/bodyBone.h"
#include "platform/reflection/event.h"
#include "platform/scene/transform.h"
#include <vector>

class actionSystem;

struct IKDrivingPositions {
    std::string Name;
    ikGoal limb = ikGoal::rightHand;
    ref<transform> position;
};

struct IKDrivingKneePositions {
    std::string Name;
    ikHint knee = ikHint::rightKnee;
    ref<transform> position;
};

/// Where one sits, and how one gets there and out again.
struct seatInfo {
    enum class getOffSide { left, right };

    ref<transform> seatTransform;
    ref<transform> rightGetOffPosition, leftGetOffPosition;
    getOffSide getOffPlace = getOffSide::left;  ///< The other one if there is no room.
    float getOffDistance = 0;                   ///< How far below there may be ground.
    bool isDriverSeat = false;
    bool standing = false;           ///< One stands here.
    bool useGrabbingHandID = false;  ///< Its fingers close about the wheel.
    int rightGrabbingHandID = 1, leftGrabbingHandID = 1;
    ref<sceneObject> currentPassenger;  ///< Who sits here, climbs in or climbs out.
    bool seatIsFree = true;
    bool currentlyOnFirstPerson = false;  ///< Looks through his own eyes, and feels no bends.

    const ref<transform>& getOffTransform(getOffSide side) const {
        return side == getOffSide::right ? rightGetOffPosition : leftGetOffPosition;
    }

    // Actions to get in and out. One without a place leads to the seat, or to the side on which one gets off.
    bool useActionSystemToEnterExitSeat = false;
    event<> eventOnActionToEnter, eventOnActionToExit, eventToCancelActionEnterAndExit;
    ref<actionSystem> actionSystemToEnterVehicle, actionSystemToExitVehicle, actionSystemToJumpOffFromVehicle;
    std::string remoteEventToCancelActionEnterExitInsideVehicle = "Cancel Action Enter Exit Inside Vehicle";
    std::string remoteEventToCancelActionEnterExitOutsideVehicle = "Cancel Action Enter Exit Outside Vehicle";
    bool cancelActionEnterExitVehicleIfSpeedTooHigh = true;
    float minSpeedToCancelActionEnterExitVehicle = 40;  ///< Metres a second: nobody gets in any more.
    float minSpeedToJumpOffFromVehicle = 30;            ///< As the vehicle measures it: too fast to wait until it stands.
    float delayToStartJumpOff = 0.5f;
    bool enterExitActionInProcess = false;
};

/// One seat of a vehicle, and how the body of who sits there follows it.
struct IKDrivingInformation {
    std::string Name;
    std::vector<IKDrivingPositions> IKDrivingPos;
    std::vector<IKDrivingKneePositions> IKDrivingKneePos;
    bool useSteerDirection = false;  ///< Looks where it is steered …
    ref<transform> steerDirecion;
    bool useHeadLookDirection = false;  ///< … or the way that this one does …
    ref<transform> headLookDirection;
    bool useHeadLookPosition = false;  ///< … or at this point.
    ref<transform> headLookPosition;
    seatInfo vehicleSeatInfo;
    bool adjustPassengerPositionActive = true;
    bool disableIKOnPassengerSmoothly = false;  ///< The limbs let go, on the way out.
    float currentDriveIkWeightValue = 1;

    // Bumps and bends
    bool shakePlayerBodyOnCollision = false;
    ref<transform> playerBodyParent;  ///< What they turn; none: the seat.
    vector3 currentSeatUpRotation, currentSeatShake, currentAngularDirection;
    float stabilitySpeed = 0, shakeSpeed = 0, shakeFadeSpeed = 0;
    vector3 forceDirectionMinClamp{-60, -60, -60}, forceDirectionMaxClamp{60, 60, 60}, forceDirection = vector3::one;
};
