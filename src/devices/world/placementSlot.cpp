#include "devices/world/placementSlot.h"

/// About the slot's own axes, each by itself.
bool placementSlot::standsRight(const transform& thing) {
    const transform& slot = object().transform;
    if (useRotationLimit)
        objectInCorrectRotation = std::fabs(signedAngle(slot.forward(), thing.forward(), slot.up())) <= maxForwardRotationAngle &&
                                  std::fabs(signedAngle(slot.up(), thing.up(), slot.forward())) <= maxUpRotationAngle;
    if (usePositionLimit) objectInCorrectPosition = distance(thing.position(), slot.position()) <= maxPositionDistance;
    return (!useRotationLimit || objectInCorrectRotation) && (!usePositionLimit || objectInCorrectPosition);
}
void placementSlot::resetNumberObjectsPlaced() {
    stopMoveObjectToPlaceRoutine();
    currentNumberObjectsPlaced = 0;
    objectPlaced = objectInsideTrigger = false;
}
void placementSlot::stopMoveObjectToPlaceRoutine() {
    placeObjectRoutine.stop();
    coming_ = nullptr;
}

void placementSlot::bring(const ref<sceneObject>& thing, const ref<transform>& place, bool callsEvent) {
    coming_ = thing;
    goal_ = place;
    callsEvent_ = callsEvent;
    placeObjectRoutine = glideToPlace();
}
void placementSlot::goOn() { if (coming_ && !placeObjectRoutine.running()) placeObjectRoutine = glideToPlace(); }

/// Of 60 frames a second each turns it by t of the way that is left, and moves it by t metres; any other rate gets as far.
routine placementSlot::glideToPlace() {
    const float way = goal_ ? distance(coming_->transform.position(), goal_->position()) : 0;
    float t = 0;
    for (float elapsed = 0; coming_ && goal_ && elapsed < 3; elapsed += frameTime()) {
        transform& thing = coming_->transform;
        const vector3 place = goal_->position();
        const rotation turn = goal_->rotation();
        if (t >= 1 && thing.position() == place && thing.rotation() == turn) break;
        t += way > 0 && placeObjectPositionSpeed > 0 ? frameTime() * placeObjectPositionSpeed / way : 1;
        const float frames = 60 * frameTime();
        if (placeObjectPositionSpeed <= 0) thing.setPose(place, turn);
        else thing.setPose(moveToward(thing.position(), place, t * frames), slerp(thing.rotation(), turn, t < 1 ? 1 - std::pow(1 - t, frames) : 1));
        co_await nextFrame();
    }
    const bool hasCome = bool(std::exchange(coming_, nullptr));
    if (hasCome && callsEvent_) objectPlacedEvent();
}
