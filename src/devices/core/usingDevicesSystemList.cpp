#include "devices/core/usingDevicesSystem.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/collider.h"
#include "platform/ui/uiRect.h"

// Who is around: things come and go as the body touches their zones, or because somebody says so.

bool usingDevicesSystem::existInDeviceList(ref<sceneObject> objecToCheck) const { return objecToCheck && contains(deviceSceneObjectList, objecToCheck); }
bool usingDevicesSystem::isInTagsForDevicesList(ref<sceneObject> objectToCheck) const { return contains(tagsForDevices, objectToCheck->tag()); }

// Contacts. Feet and hands reach into zones, too, but only the body counts; while it is switched off nobody comes or goes.
void usingDevicesSystem::triggerEntered(ref<collider> other) { if (mainCollider->touches(other)) checkTriggerInfo(other, true); }
void usingDevicesSystem::triggerLeft(ref<collider> other) {
    if (!mainCollider->placing()) return;
    const int place = placeInList(&other->object());
    if (place >= 0 && deviceList[place]->placing && !touches(*deviceList[place])) checkTriggerInfo(other, false);
}
void usingDevicesSystem::checkTriggerInfo(ref<collider> col, bool isEnter) { isEnter ? enter(&col->object()) : leave(&col->object()); }
void usingDevicesSystem::enter(const ref<sceneObject>& thing) {
    if (!canUseDevices || usedByAI || driving) return;
    if (!isInTagsForDevicesList(thing)) return;
    if (const int place = placeInList(thing); place >= 0) return void(touches(*deviceList[place]));
    addDeviceToList(thing);
    if (!deviceList.back()->label) logWarning("WARNING: Device String Action component hasn't been configured on " + thing->name, this);
}
void usingDevicesSystem::leave(const ref<sceneObject>& thing) { if (!driving || thing != currentVehicle) removeDeviceFromList(thing); }
bool usingDevicesSystem::touches(deviceInfo& d) const {
    for (const auto& c : d.deviceSceneObject->all<collider>())
        if (mainCollider->touches(c)) {
            d.contact = c;
            d.placing = c->placing();
            return true;
        }
    return false;
}

void usingDevicesSystem::addDeviceToList(ref<sceneObject> deviceToAdd) {
    if (existInDeviceList(deviceToAdd)) return;    // listed twice, a pickup would be taken twice
    const auto d = entryOf(deviceToAdd);
    if (isInTagsForDevicesList(deviceToAdd)) touches(*d);      // a vehicle is offered, and taken back, by its door
    if (showDetectedDevicesIconOnScreen && detectedDevicesIconTemplate && detectedDevicesIconParent) {
        d->deviceIcon = world().copy(detectedDevicesIconTemplate, &detectedDevicesIconParent->object());
        d->deviceIcon->transform.setLocalPosition({});
        d->deviceIcon->transform.setLocalScale(vector3::one);
        d->deviceIconRectTransform = d->deviceIcon->get<uiRect>();
    }
    deviceList.push_back(d);
    deviceSceneObjectList.push_back(deviceToAdd);
    settleList();
}
shared<usingDevicesSystem::deviceInfo> usingDevicesSystem::entryOf(const ref<sceneObject>& thing) const {
    auto d = std::make_shared<deviceInfo>();
    d->deviceSceneObject = thing;
    d->deviceTransform = &thing->transform;
    d->label = thing->get<deviceStringAction>();
    readLabel(*d);
    return d;
}
void usingDevicesSystem::readLabel(deviceInfo& d) const {
    if (!d.label) return;
    const deviceStringAction& l = *d.label;
    static_cast<deviceReach&>(d) = l;
    d.useSeparatedTransformForEveryView = l.useSeparatedTransformForEveryViewEnabled();
    d.positionToIcon = !d.useSeparatedTransformForEveryView ? l.getRegularTransformForIcon() : firstPersonActive ? l.getTransformForIconFirstPerson() : l.getTransformForIconThirdPerson();
}

template <class F> void usingDevicesSystem::removeWhere(F&& goes) {
    const auto gone = std::erase_if(deviceList, [&](const auto& d) {
        if (!goes(*d)) return false;
        if (d->deviceIcon) world().destroy(d->deviceIcon);
        return true;
    });
    if (gone == 0) return;
    deviceSceneObjectList.clear();
    for (const auto& d : deviceList) deviceSceneObjectList.push_back(d->deviceSceneObject);
    settleList();
}
void usingDevicesSystem::removeDeviceFromList(ref<sceneObject> objectToRemove) {
    removeWhere([&](const deviceInfo& d) { return d.deviceSceneObject == objectToRemove; });
}
void usingDevicesSystem::removeDeviceFromListExternalCall(ref<sceneObject> objectToRemove) { run(removeDeviceFromListExternalCallRoutine(objectToRemove)); }
routine usingDevicesSystem::removeDeviceFromListExternalCallRoutine(ref<sceneObject> objectToRemove) {
    co_await ::seconds(0.01f);
    removeDeviceFromList(objectToRemove);
}
void usingDevicesSystem::removeDeviceFromListUsingParent(ref<sceneObject> objectToRemove) {
    removeWhere([&](const deviceInfo& d) { return d.deviceTransform && d.deviceTransform->isSameOrBelow(&objectToRemove->transform); });
}
void usingDevicesSystem::clearDeviceList() { removeWhere([](const deviceInfo&) { return true; }); }
void usingDevicesSystem::clearDeviceListButOne(ref<sceneObject> objectToKeep) {
    removeWhere([&](const deviceInfo& d) { return d.deviceSceneObject != objectToKeep; });
}

/// What the body left behind while it was switched off sent no exit.
void usingDevicesSystem::askAfterReturn() {
    const int placing = mainCollider->placing();
    if (placing && std::exchange(ownPlacing, placing) != placing) for (const auto& d : deviceList) d->contact = nullptr;
}
bool usingDevicesSystem::asksIfHere(deviceInfo& d) const { return d.deviceSceneObject && (d.placing ? touches(d) : d.deviceSceneObject->isActiveInScene()); }
void usingDevicesSystem::dropGone() { removeWhere([&](deviceInfo& d) { return !isHere(d); }); }
void usingDevicesSystem::settleList() {
    lastChoice = 0;                            // there is something else to choose from
    deviceListContainsElements = !deviceList.empty();
    searchingDevicesWithRaycast = std::any_of(deviceList.begin(), deviceList.end(), [](const auto& d) { return d->label && d->label->useRaycastToDetectDeviceParts; });
    if (usingDevicePreviously) return;         // what is in use stays chosen until it is left
    if (objectToUse && !existInDeviceList(objectToUse)) choose(nullptr);
    if (deviceList.empty()) iconButtonCanBeShown = false;
}
