#include "devices/world/placementSlot.h"

/// Measures turns about the slot's own axes.
bool placementSlot::checkLimits(const transform& objectTransform) {
    const transform& slot = object().transform;
    if (useRotationLimit)
        objectInCorrectRotation = std::fabs(signedAngle(slot.forward(), objectTransform.forward(), slot.up())) <= maxForwardRotationAngle
                && std::fabs(signedAngle(slot.up(), objectTransform.up(), slot.forward())) <= maxUpRotationAngle;
    if (usePositionLimit) objectInCorrectPosition = distance(objectTransform.position(), slot.position()) <= maxPositionDistance;
    return (!useRotationLimit || objectInCorrectRotation) && (!usePositionLimit || objectInCorrectPosition);
}

void placementSlot::resetNumberObjectsPlaced() {
    stopMoveObjectToPlaceRoutine();
    currentNumberObjectsPlaced = 0;
    objectPlaced = objectInsideTrigger = false;
}

void placementSlot::stopMoveObjectToPlaceRoutine() {
    placeObjectRoutine.stop();
    movingObject_ = nullptr;
}

void placementSlot::startGlide(const ref<sceneObject>& object, const ref<transform>& target, bool callsEvent) {
    movingObject_ = object;
    target_ = target;
    isPlacedEventDue = callsEvent;
    placeObjectRoutine = glideToPlace();
}

void placementSlot::resumeInterruptedGlide() {
    if (movingObject_ && !placeObjectRoutine.running()) placeObjectRoutine = glideToPlace();
}

/// 60 times a second it turns by the share `pace` of what is left and moves `pace` metres; other frame rates get as far.
routine placementSlot::glideToPlace() {
    const float startDistance = target_ ? distance(movingObject_->transform.position(), target_->position()) : 0;
    float pace = 0;
    for (float elapsed = 0; movingObject_ && target_ && elapsed < 3; elapsed += frameTime()) {
        transform& objectTransform = movingObject_->transform;
        const vector3 targetPosition = target_->position();
        const rotation targetRotation = target_->rotation();
        if (pace >= 1 && objectTransform.position() == targetPosition && objectTransform.rotation() == targetRotation) break;
        pace += startDistance > 0 && placeObjectPositionSpeed > 0 ? frameTime() * placeObjectPositionSpeed / startDistance : 1;
        const float frames = 60 * frameTime();
        if (placeObjectPositionSpeed <= 0) objectTransform.setPose(targetPosition, targetRotation);
        else
            objectTransform.setPose(moveToward(objectTransform.position(), targetPosition, pace * frames),
                    slerp(objectTransform.rotation(), targetRotation, pace < 1 ? 1 - std::pow(1 - pace, frames) : 1));
        co_await nextFrame();
    }
    const bool objectExists = bool(std::exchange(movingObject_, nullptr));
    if (objectExists && std::exchange(isPlacedEventDue, false)) objectPlacedEvent();
}
