#include "devices/world/railMechanism.h"
#include "blocks/easedMove.h"
#include "core/MVX_Utils.h"

void railMechanism::start() {
    if (!objectOnRail) objectOnRail = &object().transform;
    originalMultiplierValue = multiplierValue;
    if (!finalPosition) return;
    if (positionToMoveOnFinal) distanceToPositionToMoveOnFinal = distance(positionToMoveOnFinal->position(), finalPosition->position());
    const vector3 initPos = initialPositionTransform ? initialPositionTransform->position() : objectOnRail->position();
    distanceToFinalPosition = distance(finalPosition->position(), initPos);
}

// In somebody's hands

void railMechanism::setUsingRailState(bool state) {
    usingRail = state;
    if (state) {
        stopResetRoutine();
        if (objectOnRail) lastPosition = objectOnRail->position();
        if (useEventOnUsingRail) eventOnUsingRail();
        return;
    }
    if (!activated && resetToInitialPositionOndrop) resetPosition(initialPositionTransform, resetToInitialPositionSpeed, false);
    if (useEventOnDropRail) eventOnDropRail();
}

void railMechanism::frame() {
    if (!usingRail || activated || !objectOnRail) return;
    clampToRailStart();
    restIfAtStop();
    finishIfAtEnd();
    if (moveObjectsWhileRailIsMoving) moveObjects();
    if (objectOnRail) lastPosition = objectOnRail->position();
}

void railMechanism::clampToRailStart() {
    if (!initialPositionTransform || !finalPosition) return;
    const vector3 begin = initialPositionTransform->position(), rail = finalPosition->position() - begin,
                  position = objectOnRail->position();
    if (const float along = dot(position - begin, rail); along < 0)
        objectOnRail->setPosition(position - rail * (along / lengthSquared(rail)));
}

/// A swept test: the least distance from the mark to this frame's way, a segment, is under 5 cm.
bool railMechanism::hasReached(const ref<transform>& mark) const {
    if (!mark) return false;
    const vector3 position = objectOnRail->position(), movement = position - lastPosition, toMark = mark->position() - lastPosition;
    const float lengthOfMovementSquared = lengthSquared(movement),
                closestFraction = lengthOfMovementSquared > 0 ? clamp01(dot(toMark, movement) / lengthOfMovementSquared) : 1;
    return length(toMark - movement * closestFraction) < 0.05f;
}

/// What lay at the stop already may be moved away from it.
void railMechanism::restIfAtStop() {
    if (!hasReached(stopPosition) || distance(lastPosition, stopPosition->position()) < 0.05f) return;
    checkToDropObjectOnRail();
    moveToRest();
}

void railMechanism::finishIfAtEnd() {
    const bool isBeyondEnd = positionToMoveOnFinal
            && distance(positionToMoveOnFinal->position(), objectOnRail->position()) < distanceToPositionToMoveOnFinal;
    if (!isBeyondEnd && !hasReached(finalPosition)) return;
    checkToDropObjectOnRail();
    if (!mechanismCanBeEngaged) return moveToRest();
    if (!checkIfFinalPositionReached) return;
    engaged();
    if (usePositionToMoveOnFinal) resetPosition(positionToMoveOnFinal, movementSpeed, false);
}

void railMechanism::moveToRest() {
    resetPosition(positionToMoveOnStop, movementSpeed, false);
    eventOnMechanismStopped();
}

void railMechanism::moveObjects() {
    if (!finalPosition || !objectOnRail) return;
    const float travelled =
            clamp(distanceToFinalPosition - distance(objectOnRail->position(), finalPosition->position()), 0, distanceToFinalPosition);
    for (const auto& movedObject : objectsToMoveList)
        if (movedObject) movedObject->setLocalPosition({movedObject->localPosition().x, movedObject->localPosition().y, travelled});
}

void railMechanism::checkToDropObjectOnRail() {
    if (objectOnRail) MVX_Utils::checkDropObject(&objectOnRail->object());
}

void railMechanism::engaged() {
    activated = true;
    object().setTag("Untagged");
    eventOnMechanismConnected();
}

// By itself

void railMechanism::engageRailAutomatically() {
    checkToDropObjectOnRail();
    resetPosition(usePositionToMoveOnFinal ? positionToMoveOnFinal : finalPosition, movementSpeed, true);
}

void railMechanism::setReducedVelocity(float newMultiplierValue) {
    multiplierValue = newMultiplierValue;
    resetPosition(initialPositionTransform, resetToInitialPositionSpeed, false);
}

void railMechanism::stopResetRoutine() {
    resetRoutine.stop();
    destination = {};
}

/// Without a speed it stays where it is.
void railMechanism::resetPosition(ref<transform> targetTransform, float resetMovementSpeed, bool engagesOnArrival) {
    stopResetRoutine();
    if (!targetTransform || !objectOnRail || resetMovementSpeed <= 0) return;
    destination = {targetTransform, resetMovementSpeed, engagesOnArrival};
    switchedOn();
}

void railMechanism::switchedOn() {
    if (!destination.target || !objectOnRail || !object().isActiveInScene()) return;
    const vector3 target = destination.target->position();
    resetRoutine = moveTo(target, distance(objectOnRail->position(), target) / destination.speed);
}

routine railMechanism::moveTo(vector3 target, float seconds) {
    easedMove easing(seconds);
    while (objectOnRail && distance(objectOnRail->position(), target) >= 0.01f) {
        objectOnRail->setPosition(lerp(objectOnRail->position(), target, easing.nextLerpFactor(frameTime() * multiplierValue)));
        co_await nextFrame();
    }
    if (std::exchange(destination, {}).engages) engaged();
}
