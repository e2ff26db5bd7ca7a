#include "devices/core/usingDevicesSystem.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/collider.h"
#include "platform/ui/uiRect.h"

// Who is around: things come and go as the body touches their zones, or because somebody says so.

bool usingDevicesSystem::existInDeviceList(ref<sceneObject> objecToCheck) const {
    return objecToCheck && contains(deviceSceneObjectList, objecToCheck);
}

bool usingDevicesSystem::isInTagsForDevicesList(ref<sceneObject> objectToCheck) const {
    return contains(tagsForDevices, objectToCheck->tag());
}

// Contacts. Feet and hands reach into zones, too, but only the body counts; while it is switched off nobody comes or goes.
void usingDevicesSystem::triggerEntered(ref<collider> other) {
    if (mainCollider->touches(other)) checkTriggerInfo(other, true);
}

void usingDevicesSystem::triggerLeft(ref<collider> other) {
    if (!mainCollider->activationId()) return;
    const int index = indexInList(&other->object());
    if (index >= 0 && deviceList[index]->activationId && !updateContact(*deviceList[index])) checkTriggerInfo(other, false);
}

void usingDevicesSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    isEnter ? addDeviceInReach(&col->object()) : removeUnlessDriven(&col->object());
}

void usingDevicesSystem::addDeviceInReach(const ref<sceneObject>& device) {
    if (!canUseDevices || usedByAI || driving) return;
    if (!isInTagsForDevicesList(device)) return;
    if (const int index = indexInList(device); index >= 0) return void(updateContact(*deviceList[index]));
    addDeviceToList(device);
    if (!deviceList.back()->label) logWarning("WARNING: Device String Action component hasn't been configured on " + device->name, this);
}

void usingDevicesSystem::removeUnlessDriven(const ref<sceneObject>& device) {
    if (!driving || device != currentVehicle) removeDeviceFromList(device);
}

bool usingDevicesSystem::updateContact(deviceInfo& d) const {
    for (const auto& c : d.deviceSceneObject->all<collider>())
        if (mainCollider->touches(c)) {
            d.contact = c;
            d.activationId = c->activationId();
            return true;
        }
    return false;
}

void usingDevicesSystem::addDeviceToList(ref<sceneObject> deviceToAdd) {
    if (existInDeviceList(deviceToAdd)) return;  // listed twice, a pickup would be taken twice
    const auto d = makeDeviceInfo(deviceToAdd);
    if (isInTagsForDevicesList(deviceToAdd)) updateContact(*d);  // vehicles need none: they list themselves
    if (showDetectedDevicesIconOnScreen && detectedDevicesIconTemplate && detectedDevicesIconParent) {
        d->deviceIcon = world().copy(detectedDevicesIconTemplate, &detectedDevicesIconParent->object());
        d->deviceIcon->transform.setLocalPosition({});
        d->deviceIcon->transform.setLocalScale(vector3::one);
        d->deviceIconRectTransform = d->deviceIcon->get<uiRect>();
    }
    deviceList.push_back(d);
    deviceSceneObjectList.push_back(deviceToAdd);
    onListChanged();
}

shared<usingDevicesSystem::deviceInfo> usingDevicesSystem::makeDeviceInfo(const ref<sceneObject>& device) const {
    auto d = std::make_shared<deviceInfo>();
    d->deviceSceneObject = device;
    d->deviceTransform = &device->transform;
    d->label = device->get<deviceStringAction>();
    updateFromLabel(*d);
    return d;
}

void usingDevicesSystem::updateFromLabel(deviceInfo& d) const {
    if (!d.label) return;
    const deviceStringAction& label = *d.label;
    static_cast<deviceLabelSettings&>(d) = label;
    d.useSeparatedTransformForEveryView = label.useSeparatedTransformForEveryViewEnabled();
    d.positionToIcon = !d.useSeparatedTransformForEveryView ? label.getRegularTransformForIcon()
            : firstPersonActive                             ? label.getTransformForIconFirstPerson()
                                                            : label.getTransformForIconThirdPerson();
}

template <class F>
void usingDevicesSystem::removeWhere(F&& predicate) {
    const auto removedCount = std::erase_if(deviceList, [&](const auto& d) {
        if (!predicate(*d)) return false;
        if (d->deviceIcon) world().destroy(d->deviceIcon);
        return true;
    });
    if (removedCount == 0) return;
    deviceSceneObjectList.clear();
    for (const auto& d : deviceList) deviceSceneObjectList.push_back(d->deviceSceneObject);
    onListChanged();
}

void usingDevicesSystem::removeDeviceFromList(ref<sceneObject> objectToRemove) {
    removeWhere([&](const deviceInfo& d) { return d.deviceSceneObject == objectToRemove; });
}

void usingDevicesSystem::removeDeviceFromListExternalCall(ref<sceneObject> objectToRemove) {
    run(removeDeviceFromListExternalCallRoutine(objectToRemove));
}

routine usingDevicesSystem::removeDeviceFromListExternalCallRoutine(ref<sceneObject> objectToRemove) {
    co_await ::seconds(0.01f);
    removeDeviceFromList(objectToRemove);
}

void usingDevicesSystem::removeDeviceFromListUsingParent(ref<sceneObject> objectToRemove) {
    removeWhere([&](const deviceInfo& d) { return d.deviceTransform && d.deviceTransform->isSameOrBelow(&objectToRemove->transform); });
}

void usingDevicesSystem::clearDeviceList() {
    removeWhere([](const deviceInfo&) { return true; });
}

void usingDevicesSystem::clearDeviceListButOne(ref<sceneObject> objectToKeep) {
    removeWhere([&](const deviceInfo& d) { return d.deviceSceneObject != objectToKeep; });
}

/// What the body left behind while it was switched off sent no exit.
void usingDevicesSystem::resetStaleContacts() {
    const int activationId = mainCollider->activationId();
    if (activationId && std::exchange(lastBodyActivationId, activationId) != activationId)
        for (const auto& d : deviceList) d->contact = nullptr;
}

bool usingDevicesSystem::recheckReach(deviceInfo& d) const {
    return d.deviceSceneObject && (d.activationId ? updateContact(d) : d.deviceSceneObject->isActiveInScene());
}

void usingDevicesSystem::removeOutOfReach() {
    removeWhere([&](deviceInfo& d) { return !isInReach(d); });
}

void usingDevicesSystem::onListChanged() {
    lastChoiceFrame = 0;  // there is something else to choose from
    deviceListContainsElements = !deviceList.empty();
    searchingDevicesWithRaycast = std::any_of(deviceList.begin(), deviceList.end(),
            [](const auto& d) { return d->label && d->label->useRaycastToDetectDeviceParts; });
    if (usingDevicePreviously) return;  // what is in use stays chosen until it is left
    if (objectToUse && !existInDeviceList(objectToUse)) chooseDevice(nullptr);
    if (deviceList.empty()) iconButtonCanBeShown = false;
}
