// What becomes of a fixed view when the character rides on something, or stands on another surface.
#include "blocks/easedMove.h"
#include "blocks/reparent.h"
#include "camera/inside/playerCamera.h"

/// A view that follows its player rides with him; all others stay in the level.
void playerCamera::internals::attachFixedViewPivot() {
    if (!rig.lockedCameraPivot) return;
    // Looks at the view that is applied, not at the one last handed over, which can differ during
    // a free look.
    const bool followsCarrier = carrier && rig.previousLockedCameraAxisInfo && rig.previousLockedCameraAxisInfo->followPlayerPosition;
    const ref<transform> parent = followsCarrier ? carrier : rig.lockedCameraElementsParent;
    // Makes repeated calls harmless: the pivot is rehung just when its parent changes.
    if (rig.lockedCameraPivot->parent() == parent) return;
    followsCarrier ? attachToCarrier(rig.lockedCameraPivot, parent) : reparentKeepingSize(rig.lockedCameraPivot, parent);
}

/// Seen from the side, the camera stands as high above a wall as above the ground.
void playerCamera::setLockedMainCameraTransformRotation(vector3 normal) {
    if (cameraCurrentlyLocked && currentLockedCameraAxisInfo) inner->alignViewToGround(normal);
}

void playerCamera::internals::alignViewToGround(vector3 normal) {
    // The axis points into the depth of a side view, so the tilt is measured within the picture.
    const vector3 tiltAxis = rig.moveInXAxisOn2_5d ? vector3::forward : vector3::right;
    const rotation groundRotation = rotation::fromEuler(tiltAxis * signedAngle(vector3::up, normal, tiltAxis));
    rig.lookCameraParent->setRotation(groundRotation);
    const transform& pivot = *rig.lockedCameraPivot;
    // Starts from the original offset, not the present one, so repeated calls do not add up. On a
    // wall, an offset of 3 upward becomes 3 along the wall's normal.
    const vector3 axisOffset = pivot.directionToWorld(rig.currentLockedCameraAxisInfo->originalCameraAxisLocalPosition);
    if (rig.using2_5ViewActive) rig.setLockedCameraAxisPositionOnGravityChange(pivot.directionToLocal(groundRotation * axisOffset));
}

void playerCamera::setLockedCameraAxisPositionOnGravityChange(vector3 newPosition) {
    inner->adjustLockedCameraAxisPositionOnGravityChangeRoutine =
            internals::setLockedCameraAxisPositionOnGravityChangeRoutine(*this, newPosition);
}

routine playerCamera::internals::setLockedCameraAxisPositionOnGravityChangeRoutine(playerCamera& rig, vector3 newPosition) {
    // Noted before the move starts, so that finishCameraAxisMove can complete it early.
    rig.inner->cameraAxisGoal = newPosition;
    const float speed = rig.currentLockedCameraAxisInfo->cameraTransitionSpeed;
    // The speed is turned into a duration: 2 gives half a second, and zero gives no duration
    // instead of a division by zero.
    easedMove easing(speed > 0 ? 1 / speed : 0);
    while (!easing.isOverdue(0)) {
        rig.lockedCameraAxis->setLocalPosition(lerp(rig.lockedCameraAxis->localPosition(), newPosition,
                easing.nextLerpFactor(rig.getCurrentDeltaTime())));
        co_await nextFrame();
    }
    rig.inner->finishCameraAxisMove();
}

void playerCamera::internals::finishCameraAxisMove() {
    adjustLockedCameraAxisPositionOnGravityChangeRoutine.stop();
    // Sets the exact goal, since easing may stop short of it. Taking the goal out means that a
    // second call leaves the axis alone.
    if (const auto position = std::exchange(cameraAxisGoal, std::nullopt)) rig.lockedCameraAxis->setLocalPosition(*position);
}
