#pragma once
#include "platform/animation/bodyBone.h"
#include "platform/scene/transform.h"
#include <vector>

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
/// Where one sits.
struct seatInfo {
    ref<transform> seatTransform;
    bool useGrabbingHandID = false;                     ///< Its fingers close about the wheel.
    int rightGrabbingHandID = 0, leftGrabbingHandID = 0;
};
/// One seat of a vehicle, and how the body of who sits there follows it.
struct IKDrivingInformation {
    std::string Name;
    std::vector<IKDrivingPositions> IKDrivingPos;
    std::vector<IKDrivingKneePositions> IKDrivingKneePos;
    bool useSteerDirection = false;                     ///< Looks where it is steered …
    ref<transform> steerDirecion;
    bool useHeadLookDirection = false;                  ///< … or the way that this one does …
    ref<transform> headLookDirection;
    bool useHeadLookPosition = false;                   ///< … or at this point.
    ref<transform> headLookPosition;
    seatInfo vehicleSeatInfo;
    bool adjustPassengerPositionActive = true;
    bool disableIKOnPassengerSmoothly = false;          ///< The limbs let go, on the way out.
    float currentDriveIkWeightValue = 1;

    // Bumps and bends
    bool shakePlayerBodyOnCollision = false;
    ref<transform> playerBodyParent;                    ///< What of the body they turn.
    vector3 currentSeatUpRotation, currentSeatShake, currentAngularDirection;
    float stabilitySpeed = 0, shakeSpeed = 0, shakeFadeSpeed = 0;
    vector3 forceDirectionMinClamp{-60, -60, -60}, forceDirectionMaxClamp{60, 60, 60}, forceDirection = vector3::one;
};
