// Deleted by whoever builds these.
#include "devices/core/usingDevicesSystem.h"
// Defines the usingDevicesSystem members that take in, drop and choose nearby devices. Adding and
// removing leave the object unchanged, so the queries give the same answers before and after:
// false, or 0 for the index and the distance.
void usingDevicesSystem::checkTriggerInfo(ref<collider>, bool) {}
// Gives 0, not a negative number, even when no device was added, so a test such as result < 0 does
// not catch that case.
int usingDevicesSystem::getclosestDevice(bool, bool) { return {}; }
// False even straight after addDeviceToList with the same object, because that body stores
// nothing.
bool usingDevicesSystem::existInDeviceList(ref<sceneObject>) const { return {}; }
bool usingDevicesSystem::isInTagsForDevicesList(ref<sceneObject>) const { return {}; }
void usingDevicesSystem::addDeviceToList(ref<sceneObject>) {}
void usingDevicesSystem::removeDeviceFromList(ref<sceneObject>) {}
void usingDevicesSystem::removeDeviceFromListExternalCall(ref<sceneObject>) {}
void usingDevicesSystem::removeDeviceFromListUsingParent(ref<sceneObject>) {}
void usingDevicesSystem::clearDeviceList() {}
void usingDevicesSystem::clearDeviceListButOne(ref<sceneObject>) {}
void usingDevicesSystem::triggerEntered(ref<collider>) {}
void usingDevicesSystem::triggerLeft(ref<collider>) {}
void usingDevicesSystem::enter(const ref<collider>&) {}
void usingDevicesSystem::leave(const ref<sceneObject>&) {}
void usingDevicesSystem::dropGone() {}
void usingDevicesSystem::settleList() {}
// The label goes in by non-const reference and comes back to the caller as it was.
void usingDevicesSystem::readLabel(deviceInfo&) const {}
routine usingDevicesSystem::removeLater(ref<sceneObject>) { co_return; }
void usingDevicesSystem::choose(std::shared_ptr<deviceInfo>) {}
// Every device is at distance 0, so two of them tie: 0 < 0 is false and a strict comparison keeps
// the earlier one.
float usingDevicesSystem::distanceTo(const deviceInfo&) const { return {}; }
bool usingDevicesSystem::canBeChosen(const deviceInfo&, bool) const { return {}; }
