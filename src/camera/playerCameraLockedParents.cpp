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

/// Seen from the side, the picture moves with the ground that one stands on.
void playerCamera::setLockedMainCameraTransformRotation(vector3 normal) { if (cameraCurrentlyLocked && currentLockedCameraAxisInfo) inner->turnWithGround(normal); }
void playerCamera::inside::turnWithGround(vector3 normal) {
    const bool alongX = rig.moveInXAxisOn2_5d;
    const vector3 axis = alongX ? vector3::forward : vector3::right;
    transform& pivot = *rig.lockedCameraPivot;
    const rotation before = pivot.rotation();
    const vector3 ground = toEuler(rotation::looking(axis, normal));
    pivot.setEulerAngles(alongX ? vector3{0, 0, ground.z} : vector3{ground.x, 0, 0});
    const vector3 original = rig.currentLockedCameraAxisInfo->originalCameraAxisLocalPosition, place = pivot.pointToWorld(original);
    pivot.setRotation(before);
    rig.lookCameraParent->setRotation(rotation::fromEuler(axis * signedAngle(vector3::up, normal, axis)));
    const vector3 local = pivot.pointToLocal(place);
    rig.setLockedCameraAxisPositionOnGravityChange(alongX ? vector3{local.x, local.y, original.z} : vector3{original.x, local.y, local.z});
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
