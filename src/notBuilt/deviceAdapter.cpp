// Deleted by whoever builds these.
#include "devices/core/electronicDevice.h"
#include "devices/core/deviceStringAction.h"
// Defines members of two classes, electronicDevice and deviceStringAction, with bodies that leave
// their objects unchanged. Users, colliders and flags that are passed in are not stored, so the
// trigger, list and lock calls have no effect on one another. Just two members return something:
// isOccupied gives false and getRegularTransformForIcon a default-built ref.
void electronicDevice::activateDevice() {}
void electronicDevice::setCurrentUser(ref<sceneObject>) {}
void electronicDevice::setDeviceState(bool) {}
void electronicDevice::moveCamera() {}
void electronicDevice::setPlayerManually(ref<sceneObject>) {}
void electronicDevice::unlockObject() {}
void electronicDevice::lockObject() {}
void electronicDevice::stopUsindDevice() {}
void electronicDevice::stopUseDeviceToPlayer() {}
void electronicDevice::cancelUseElectronicDevice() {}
void electronicDevice::removeDeviceFromList() {}
void electronicDevice::removeDeviceFromListExternalCall() {}
void electronicDevice::removeDeviceFromListWithoutDisablingDevice() {}
void electronicDevice::addDeviceToList() {}
void electronicDevice::reloadDeviceStringActionOnPlayer() {}
void electronicDevice::start() {}
void electronicDevice::frame() {}
void electronicDevice::triggerEntered(ref<collider>) {}
void electronicDevice::triggerLeft(ref<collider>) {}
void electronicDevice::switchedOff() {}
// Still false after setCurrentUser or triggerEntered, since neither of them records the object it
// is given.
bool electronicDevice::isOccupied() const { return {}; }
void electronicDevice::tellMovers(const ref<sceneObject>&) {}
void electronicDevice::come(const ref<sceneObject>&) {}
void electronicDevice::go(const ref<sceneObject>&) {}
void electronicDevice::settleInside() {}
ref<transform> deviceStringAction::getRegularTransformForIcon() const { return {}; }
void deviceStringAction::changeActionName(bool) {}
void deviceStringAction::created() {}
