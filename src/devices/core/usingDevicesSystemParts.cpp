#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/queries.h"

// Parts of a larger thing, each used by itself: the one in the middle of the view. Its whole stays the chosen one.

void usingDevicesSystem::updateSecondaryDevice() {
    if (usingDevicePreviously) return;  // what is in use stays chosen until it is left
    if (!searchingDevicesWithRaycast) secondaryDeviceFound = false;
    const auto found = searchingDevicesWithRaycast ? objectAtViewCenter() : nullptr;
    if (!found) return removeSecondaryDeviceInfo();
    if (found == currentRaycastFoundObject) return;
    currentRaycastFoundObject = found;
    secondaryDeviceInfo = makeDeviceInfo(found);
    secondaryDeviceFound = bool(secondaryDeviceInfo->label);
    if (secondaryDeviceFound) iconButtonCanBeShown = true;
}

void usingDevicesSystem::removeSecondaryDeviceInfo() {
    currentRaycastFoundObject = nullptr;
    secondaryDeviceInfo = nullptr;
}

/// A zone is a part only with a label of its own; the user never is.
ref<sceneObject> usingDevicesSystem::objectAtViewCenter() const {
    if (!mainCameraTransform) return nullptr;
    for (const auto& hit : castRayAll(mainCameraTransform->position(), mainCameraTransform->forward(), raycastDistance, layer)) {
        if (hit.distance <= 0 || hit.object->transform.isSameOrBelow(&object().transform)) continue;
        if (!hit.collider->isTrigger || (hit.object != objectToUse && hit.object->get<deviceStringAction>())) return hit.object;
    }
    return nullptr;
}
