// Bodies to come; each goes when the real one stands.
#include "camera/playerCamera.h"

// Defines the playerCamera members for locked-view input, aiming and cursor. Input flags are
// dropped, not stored, so the per-frame members have nothing to act on and the camera is left
// alone. The four const queries return value-initialised results. Other members of the class are
// defined in following.cpp and inAndOut.cpp.
void playerCamera::setLockedCameraRotationActiveToLeft(bool holdingButton) {}
void playerCamera::setLockedCameraRotationActiveToRight(bool holdingButton) {}
void playerCamera::inputRotateLockedCameraToRight(bool holdingButton) {}
void playerCamera::inputRotateLockedCameraToLeft(bool holdingButton) {}
void playerCamera::inputMoveLockedCameraZoom(bool moveForward) {}
void playerCamera::inputMoveSetRotateToLeftState(bool keyDown) {}
void playerCamera::inputMoveSetRotateToRightState(bool keyDown) {}
void playerCamera::setManualAimState(bool state) {}
void playerCamera::setCurrentLockedCameraCursor(ref<uiRect> currentCursor) {}
ray playerCamera::getCameraRaycastDirection() const { return {}; }
// The world position is not projected, so two far-apart points give the same vector2.
vector2 playerCamera::getIconPosition(vector3 worldPosition) const { return {}; }
void playerCamera::calculateLockedCameraLookAtPlayerPosition() {}
void playerCamera::updateFixedView(float deltaTime) {}
// Finishes in one go for true and false alike, with no turn made.
routine playerCamera::rotateLockedCameraFixedRotationAmount(bool rotateToRight) { co_return; }
void playerCamera::resetLockedCameraInput() {}
vector2 playerCamera::aimInput() const { return {}; }
void playerCamera::aimOnPlainView(vector2 way) {}
void playerCamera::placeCursor(vector3 point) {}
vector2 playerCamera::cursorPlace() const { return {}; }
