// A body in the seat of a vehicle.
#include "character/ik/IKSystem.h"
#include "platform/animation/animator.h"
#include "vehicles/seats/IKDrivingInformation.h"

void IKSystem::setDrivingState(bool state, shared<IKDrivingInformation> drivingInfo) {
    driving = state;
    if (const auto previous = std::exchange(IKDrivingSettings, state ? drivingInfo : nullptr)) {
        if (previous->vehicleSeatInfo.useGrabbingHandID)
            for (const bool right : {true, false}) setGrabbingHandState(0, right);
        if (previous->shakePlayerBodyOnCollision && previous->playerBodyParent) previous->playerBodyParent->setLocalRotation({});
    }
    if (!IKDrivingSettings || !IKDrivingSettings->vehicleSeatInfo.useGrabbingHandID) return;
    setGrabbingHandState(IKDrivingSettings->vehicleSeatInfo.rightGrabbingHandID, true);
    setGrabbingHandState(IKDrivingSettings->vehicleSeatInfo.leftGrabbingHandID, false);
}

void IKSystem::poseOnSeat() {
    if (!IKDrivingSettings) return;
    IKDrivingInformation& seat = *IKDrivingSettings;
    float& weight = seat.currentDriveIkWeightValue;
    weight = lerp(weight, seat.disableIKOnPassengerSmoothly ? 0 : 1, 2 * frameTime());
    currentDriveIkWeightValue = weight;
    for (const auto& limb : seat.IKDrivingPos) animator->setIkGoal(limb.limb, limb.position->position(), limb.position->rotation(), weight);
    for (const auto& joint : seat.IKDrivingKneePos) animator->setIkHint(joint.knee, joint.position->position(), weight);
    if (seat.adjustPassengerPositionActive)
        object().transform.setPose(seat.vehicleSeatInfo.seatTransform->position(), seat.vehicleSeatInfo.seatTransform->rotation());
    if (seat.useSteerDirection && seat.steerDirecion) {
        animator->setLookAtPosition(seat.steerDirecion->position() + seat.steerDirecion->forward());
        animator->setLookAtWeight(settings.weight, settings.bodyWeight, settings.headWeight, settings.eyesWeight, settings.clampWeight);
    }
    if (seat.shakePlayerBodyOnCollision) shakeOnSeat();
    if (seat.useHeadLookPosition && seat.headLookPosition) {
        animator->setLookAtWeight(1, 0, 1);
        animator->setLookAtPosition(seat.headLookPosition->position());
    }
}

void IKSystem::shakeOnSeat() {
    IKDrivingInformation& seat = *IKDrivingSettings;
    const vector3 shake = seat.currentSeatShake = lerp(seat.currentSeatShake, {}, frameTime() * seat.shakeFadeSpeed);
    const float phase = now() * seat.shakeSpeed;
    const vector3 bump{std::cos(phase) * 0.5f * shake.x, -std::cos(phase) * shake.y, std::sin(phase) * -0.5f * shake.z};
    const vector3 angles = scaled(seat.currentAngularDirection, seat.forceDirection) + bump, minClamp = seat.forceDirectionMinClamp,
                  maxClamp = seat.forceDirectionMaxClamp;
    const vector3 drivingBodyRotation{clamp(angles.x, minClamp.z, maxClamp.z), clamp(angles.y, minClamp.y, maxClamp.y),
            clamp(angles.z, minClamp.x, maxClamp.x)};  // the limits are named by the way that the force goes
    seat.currentSeatUpRotation = drivingBodyRotation;
    if (!seat.playerBodyParent) return;
    transform& body = *seat.playerBodyParent;
    body.setLocalRotation(lerp(body.localRotation(), rotation::fromEuler(drivingBodyRotation), frameTime() * seat.stabilitySpeed));
}

void IKSystem::lateFrame() {
    if (!driving || !IKDrivingSettings || !IKDrivingSettings->useHeadLookDirection || !IKDrivingSettings->headLookDirection) return;
    transform& head = *animator->bone(bodyBone::head);
    head.setRotation(rotation::between(head.forward(), IKDrivingSettings->headLookDirection->forward()) * head.rotation());
}
