// Bodies to come; each goes when the real one stands.
#include "camera/playerCamera.h"

// Defines the playerCamera members that switch between free and locked views. A switch stores no
// view, fires no enter or exit event and starts no movement routine, so the current view stays in
// force.
void playerCamera::setCameraToFreeOrLocked(typeOfCamera state, std::shared_ptr<cameraAxis> lockedCameraInfo) {}
void playerCamera::lockedCameraMovement(bool isBeingSetToLocked) {}
void playerCamera::stopLockedCameraMovementRoutine() {}
void playerCamera::callLockedCameraEventOnEnter(std::shared_ptr<cameraAxis> cameraAxisToCheck) {}
void playerCamera::callLockedCameraEventOnExit(std::shared_ptr<cameraAxis> cameraAxisToCheck) {}
void playerCamera::setCurrentAxisTransformValues(ref<transform> newValues) {}
void playerCamera::setLockedMainCameraTransformRotation(vector3 normal) {}
void playerCamera::setLockedCameraAxisPositionOnGravityChange(vector3 newPosition) {}
routine playerCamera::setLockedCameraAxisPositionOnGravityChangeRoutine(vector3 newPosition) { co_return; }
// Takes the shared_ptr by const reference, so the call neither copies it nor adds an owner.
void playerCamera::applyAxis(const std::shared_ptr<cameraAxis>& view) {}
// Completes in one step for either direction, leaving nothing running for
// stopLockedCameraMovementRoutine to stop.
routine playerCamera::lockedCameraMovementRoutine(bool isBeingSetToLocked) { co_return; }
