// Deleted by whoever builds these.
#include "devices/core/usingDevicesSystem.h"
void usingDevicesSystem::setIconButtonState(bool) {}
void usingDevicesSystem::enableOrDisableIconButton(bool) {}
void usingDevicesSystem::updateCurrentIconButtonInfo(bool) {}
void usingDevicesSystem::enableOrDisableTouchButton(bool) {}
// The shared_ptr is taken by value and dropped on return, so the call does not prolong the life of
// the deviceInfo.
void usingDevicesSystem::setCurrentDeviceStringManagerInfo(std::shared_ptr<deviceInfo>) {}
void usingDevicesSystem::setKeyText(bool) {}
void usingDevicesSystem::setActionAndNameText(const std::string&, const std::string&) {}
void usingDevicesSystem::setInteractionButtonName() {}
void usingDevicesSystem::checkDeviceName() {}
void usingDevicesSystem::reloadDeviceStringActionOnPlayer(ref<sceneObject>) {}
void usingDevicesSystem::checkIfSetNewShaderToDeviceFound(ref<sceneObject>) {}
void usingDevicesSystem::checkIfSetOriginalShaderToPreviousDeviceFound(ref<sceneObject>) {}
void usingDevicesSystem::removeSecondaryDeviceInfo() {}
void usingDevicesSystem::beforeDrawing() {}
void usingDevicesSystem::updateIcon() {}
void usingDevicesSystem::searchParts() {}
void usingDevicesSystem::placeMarks() {}
// Two devices in different places get the same value-initialised point, as the deviceInfo is not
// read.
vector3 usingDevicesSystem::iconPoint(const deviceInfo&) const { return {}; }
void usingDevicesSystem::showAmount() {}
