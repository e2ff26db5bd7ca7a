#include "abilities/powers/laserVisionSystem.h"
#include "blocks/screenParts.h"
#include "melee/closecombat/sliceSystem.h"
#include "platform/math/shapes.h"
#include "platform/physics/queries.h"

void laserVisionSystem::setLaserVisionActiveState(bool state) {
    laserVisionActive = state;
    setActiveIfPresent(laserSceneObject, state);
    lastTimeSliceActive.clear();
    isBeamEndKnown = false;
    (state ? eventOnLaserVisionEnabled : eventOnLaserVisionDisabled)();
}

void laserVisionSystem::switchedOff() {
    if (!world().isClearing()) letGo();
}

void laserVisionSystem::frame() {
    if (!laserVisionActive || !laserPositionTransform || !laserDirectionTransform) return;
    const bool hasMoved = isBeamEndKnown && distance(currentLaserPosition, previousLaserPosition) > minLaserMovementToActivateSlice;
    if (hasMoved && lastTimeSliceActive.hasElapsed(sliceObjectsActiveRate)) cut();
    rayHit hit;
    const ray beam{laserPositionTransform->position(), laserDirectionTransform->forward()};
    const bool hasHit = findSolid(beam.origin, beam.direction, hit, laserRaycastDistance, mainLayermask, {playerTransform});
    currentLaserPosition = hasHit ? hit.point : beam.at(laserRaycastDistance);
    // the first thing hit after empty space is cut at once
    if (!std::exchange(isBeamEndKnown, true) || !hasHit) previousLaserPosition = currentLaserPosition;
    if (hasHit && cutParentRefence) cutParentRefence->setPosition(hit.point - cutParentRefence->forward() * 1.5f);
}

void laserVisionSystem::cut() {
    lastTimeSliceActive.setToNow();
    const vector3 movement = currentLaserPosition - std::exchange(previousLaserPosition, currentLaserPosition);
    if (!cutParentRefence || !mainSliceSystem) return;
    transform& cutTransform = *cutParentRefence;
    cutTransform.setRotation(rotation::about(cutTransform.forward(),
                                     signedAngle(cutTransform.right(), projectOnPlane(movement, cutTransform.forward()),
                                             cutTransform.forward()))
            * cutTransform.rotation());
    mainSliceSystem->setCustomCutTransformValues(cutOverlapBoxSize, cutPositionTransform, cutDirectionTransform, planeDefiner1,
            planeDefiner2, planeDefiner3);
    mainSliceSystem->activateCut();
}
