#include "abilities/powers/laserVisionSystem.h"
#include "blocks/screenParts.h"
#include "melee/closecombat/sliceSystem.h"
#include "platform/math/shapes.h"
#include "platform/physics/queries.h"

void laserVisionSystem::setLaserVisionActiveState(bool state) {
    laserVisionActive = state;
    show(laserSceneObject, state);
    lastTimeSliceActive.forget();
    hasAimed = false;
    (state ? eventOnLaserVisionEnabled : eventOnLaserVisionDisabled)();
}
void laserVisionSystem::switchedOff() { if (!world().isClosing()) letGo(); }

void laserVisionSystem::frame() {
    if (!laserVisionActive || !laserPositionTransform || !laserDirectionTransform) return;
    const bool hasMoved = hasAimed && distance(currentLaserPosition, previousLaserPosition) > minLaserMovementToActivateSlice;
    if (hasMoved && lastTimeSliceActive.isOver(sliceObjectsActiveRate)) cut();
    rayHit met;
    const ray beam{laserPositionTransform->position(), laserDirectionTransform->forward()};
    const bool meets = findSolid(beam.origin, beam.direction, met, laserRaycastDistance, mainLayermask, {playerTransform});
    currentLaserPosition = meets ? met.point : beam.at(laserRaycastDistance);
    if (!std::exchange(hasAimed, true) || !meets) previousLaserPosition = currentLaserPosition;        // what it meets after the open sky is cut at once
    if (meets && cutParentRefence) cutParentRefence->setPosition(met.point - cutParentRefence->forward() * 1.5f);
}
void laserVisionSystem::cut() {
    lastTimeSliceActive.set();
    const vector3 way = currentLaserPosition - std::exchange(previousLaserPosition, currentLaserPosition);
    if (!cutParentRefence || !mainSliceSystem) return;
    transform& frame = *cutParentRefence;
    frame.setRotation(rotation::about(frame.forward(), signedAngle(frame.right(), projectOnPlane(way, frame.forward()), frame.forward())) * frame.rotation());
    mainSliceSystem->setCustomCutTransformValues(cutOverlapBoxSize, cutPositionTransform, cutDirectionTransform, planeDefiner1, planeDefiner2, planeDefiner3);
    mainSliceSystem->activateCut();
}
