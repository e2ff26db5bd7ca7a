#include "abilities/powers/useDevicesAtDistancePower.h"
#include "abilities/powers/powerAim.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/simpleSwitch.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpObject.h"

/// Found by its trigger. Other triggers don't hide it, walls do.
ref<sceneObject> useDevicesAtDistancePower::findDevice() const {
    const ray view = aimRayOf(*this, *mainCameraTransform, layer);
    for (const rayHit& hit : castRayAll(view.origin, view.direction, endless, layer)) {
        if (hit.collider->isTrigger && contains(tagToCheck, hit.object->tag())) return hit.object;
        if (!hit.collider->isTrigger && !hit.object->transform.isSameOrBelow(&ownerTransform(*this))) break;
    }
    return {};
}

void useDevicesAtDistancePower::activatePower() {
    if (!powerEnabled || !usingDevicesManager || !mainCameraTransform) return;
    const auto device = findDevice();
    if (!device) return reportNothingThere(*this);
    currentDeviceToUse = device;
    const bool standsThere = usingDevicesManager->existInDeviceList(device);
    const auto adapter = device->get<electronicDevice>();
    const auto pickup = device->get<inventoryObject>() ? device->getAbove<pickUpObject>() : nullptr;
    if (!adapter && !pickup && !device->get<simpleSwitch>()) return;
    if (adapter) adapter->checkTriggerInfo(playerCollider, true);
    if (pickup) pickup->checkTriggerInfo(playerCollider);
    if (!device) return;  // it was taken by that
    usingDevicesManager->useCurrentDevice(device);
    if (!standsThere) usingDevicesManager->setObjectToRemoveAferStopUse(device);
}
