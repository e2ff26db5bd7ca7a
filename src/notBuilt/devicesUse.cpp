// Deleted by whoever builds these.
#include "devices/core/usingDevicesSystem.h"
// Defines the usingDevicesSystem members for using devices, button state, messages and the frame
// calls. None of them records anything, so a use followed by endUse leaves the object as it was
// before. The queries isUsing and target give false and a default-built ref at whatever point they
// are called.
void usingDevicesSystem::useDevice() {}
void usingDevicesSystem::useCurrentDevice(ref<sceneObject>) {}
void usingDevicesSystem::letGo() {}
// Use and useCurrentDevice do not note the object, so this is false for it afterwards too.
bool usingDevicesSystem::isUsing(const ref<sceneObject>&) const { return {}; }
void usingDevicesSystem::checkIfRemoveDeviceFromList() {}
void usingDevicesSystem::takePickupsAround() {}
void usingDevicesSystem::checkIfPickObjectsAround() {}
void usingDevicesSystem::inputActivateDevice() {}
void usingDevicesSystem::inputHoldToPickObjectsAround() {}
void usingDevicesSystem::inputReleaseToPickObjectsAround() {}
void usingDevicesSystem::setUseDeviceButtonEnabledState(bool) {}
void usingDevicesSystem::setPauseUseDeviceButtonForDurationState(float) {}
void usingDevicesSystem::stopSetPauseUseDeviceButtonForDurationState() {}
void usingDevicesSystem::checkShowObjectMessage(const std::string&, float) {}
void usingDevicesSystem::stopShowObjectMessage() {}
void usingDevicesSystem::setDrivingState(bool) {}
void usingDevicesSystem::removeCurrentVehicle(ref<sceneObject>) {}
void usingDevicesSystem::removeVehicleFromList() {}
void usingDevicesSystem::disableIcon() {}
void usingDevicesSystem::setUsedByAIState(bool) {}
void usingDevicesSystem::setExamineteDevicesCameraState(bool, bool) {}
void usingDevicesSystem::start() {}
void usingDevicesSystem::step() {}
void usingDevicesSystem::frame() {}
void usingDevicesSystem::switchedOff() {}
ref<sceneObject> usingDevicesSystem::target() const { return {}; }
void usingDevicesSystem::use(ref<sceneObject>) {}
void usingDevicesSystem::endUse() {}
// The duration is not waited on, so the coroutine ends without holding the button back.
routine usingDevicesSystem::pauseUseDeviceButton(float) { co_return; }
// Takes its text by value, unlike checkShowObjectMessage. A coroutine copies its parameters into
// its frame, so the text stays valid across a suspension, where a reference could outlive the
// caller's string.
routine usingDevicesSystem::showObjectMessage(std::string, float) { co_return; }
