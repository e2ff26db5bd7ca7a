// Deleted by whoever builds these.
#include "devices/core/moveCameraToDevice.h"
#include "devices/core/borrowedPlayer.h"
// Defines members of moveCameraToDevice and borrowedPlayer that do nothing with their arguments.
// Calls that come in pairs, such as take and giveBack, need no matching here because no state
// changes between them.
void moveCameraToDevice::setCurrentPlayer(ref<sceneObject>) {}
void moveCameraToDevice::moveCamera(bool) {}
void moveCameraToDevice::stopMovement() {}
void moveCameraToDevice::enableFreeInteractionState() {}
void moveCameraToDevice::disableFreeInteractionState() {}
void moveCameraToDevice::setCurrentPlayerUseDeviceButtonEnabledState(bool) {}
void moveCameraToDevice::switchedOff() {}
void moveCameraToDevice::begin() {}
void moveCameraToDevice::end() {}
void moveCameraToDevice::lendCamera() {}
void moveCameraToDevice::bringCameraHome(bool) {}
void moveCameraToDevice::alignPlayer(bool, bool, bool) {}
void moveCameraToDevice::turnCameraForExit() {}
// No co_await stands before the co_return, so the flight takes no time and the camera stays where
// it is.
routine moveCameraToDevice::flyCamera(ref<camera>, ref<transform>) { co_return; }
routine moveCameraToDevice::flyHeadTarget(ref<transform>, ref<transform>, vector3) { co_return; }
void borrowedPlayer::know(const ref<sceneObject>&) {}
void borrowedPlayer::take(const wishes&, const ref<component>&) {}
void borrowedPlayer::giveBack() {}
