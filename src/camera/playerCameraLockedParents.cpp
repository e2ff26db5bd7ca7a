// What becomes of a fixed view when the character rides on something, or stands on another surface.
#include "blocks/glide.h"
#include "blocks/riding.h"
#include "camera/inside/playerCamera.h"

/// A view that follows its player rides with him; all others stay in the level.
void playerCamera::inside::hangFixedPivot() {
    if (!rig.lockedCameraPivot) return;
    const bool rides = carrier && rig.previousLockedCameraAxisInfo && rig.previousLockedCameraAxisInfo->followPlayerPosition;
    const ref<transform> parent = rides ? carrier : rig.lockedCameraElementsParent;
    if (rig.lockedCameraPivot->parent() == parent) return;
    rides ? ride(rig.lockedCameraPivot, parent) : hangOn(rig.lockedCameraPivot, parent);
}

/// Seen from the side, the camera stands as high above a wall as above the ground.
void playerCamera::setLockedMainCameraTransformRotation(vector3 normal) { if (cameraCurrentlyLocked && currentLockedCameraAxisInfo) inner->turnWithGround(normal); }
void playerCamera::inside::turnWithGround(vector3 normal) {
    const vector3 axis = rig.moveInXAxisOn2_5d ? vector3::forward : vector3::right;
    const rotation turned = rotation::fromEuler(axis * signedAngle(vector3::up, normal, axis));
    rig.lookCameraParent->setRotation(turned);
    const transform& pivot = *rig.lockedCameraPivot;
    const vector3 place = pivot.directionToWorld(rig.currentLockedCameraAxisInfo->originalCameraAxisLocalPosition);
    if (rig.using2_5ViewActive) rig.setLockedCameraAxisPositionOnGravityChange(pivot.directionToLocal(turned * place));
}
void playerCamera::setLockedCameraAxisPositionOnGravityChange(vector3 newPosition) {
    inner->adjustLockedCameraAxisPositionOnGravityChangeRoutine = inside::setLockedCameraAxisPositionOnGravityChangeRoutine(*this, newPosition);
}
routine playerCamera::inside::setLockedCameraAxisPositionOnGravityChangeRoutine(playerCamera& rig, vector3 newPosition) {
    rig.inner->axisAboveGround = newPosition;
    const float speed = rig.currentLockedCameraAxisInfo->cameraTransitionSpeed;
    glide way(speed > 0 ? 1 / speed : 0);
    while (!way.isLate(0)) {
        rig.lockedCameraAxis->setLocalPosition(lerp(rig.lockedCameraAxis->localPosition(), newPosition, way.share(rig.getCurrentDeltaTime())));
        co_await nextFrame();
    }
    rig.inner->arriveAboveGround();
}
void playerCamera::inside::arriveAboveGround() {
    adjustLockedCameraAxisPositionOnGravityChangeRoutine.stop();
    if (const auto place = std::exchange(axisAboveGround, std::nullopt)) rig.lockedCameraAxis->setLocalPosition(*place);
}
