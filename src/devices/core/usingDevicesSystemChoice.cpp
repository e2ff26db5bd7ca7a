#include "devices/core/usingDevicesSystem.h"
#include "blocks/screenPoint.h"
#include "character/locomotion/playerController.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/interactionObjectMessage.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

// Which thing the key would use: the usable one with the least cost, unless grabbing costs less.

int usingDevicesSystem::getclosestDevice(bool activeDevicesIcons, bool checkForCameraDistance) {
    resetStaleContacts();
    removeOutOfReach();
    const bool isAlreadyChosen =
            activeDevicesIcons && gameTime().inPhysicsStep && std::exchange(lastChoiceFrame, gameTime().frame) == gameTime().frame;
    if (isAlreadyChosen || usingDevicePreviously) return indexInList(objectToUse);
    int chosenIndex = -1;
    float leastCost = grabObjectsManager ? grabObjectsManager->grabCost() : endless;
    const auto viewCamera = playerControllerManager->isLockedCameraStateActive() ? nullptr : mainCamera;
    for (int i = 0; i < static_cast<int>(deviceList.size()); ++i) {
        const deviceInfo& d = *deviceList[i];
        const float cost = interactionCost(d.deviceTransform->position(), object().transform, viewCamera);
        if (cost < leastCost && canBeChosen(d, checkForCameraDistance)) leastCost = cost, chosenIndex = i;
    }
    chooseDevice(chosenIndex < 0 ? nullptr : deviceList[chosenIndex]);
    return chosenIndex;
}

void usingDevicesSystem::chooseDevice(shared<deviceInfo> chosen) {
    const ref<sceneObject> device = chosen ? chosen->deviceSceneObject : nullptr;
    if (objectToUse == device && chosenDeviceInfo == chosen) return;  // what was chosen by name, from afar, may be in reach by now
    if (objectToUse && !device) lastTimeTargetInReach.setToNow();
    if (device) lastChosenDevice = device;
    objectToUse = device;
    chosenDeviceInfo = chosen;
    removeSecondaryDeviceInfo();
    updateHighlight();
    if (chosen) return setCurrentDeviceStringManagerInfo(chosen);
    currentDeviceInfo = nullptr;
    enableOrDisableTouchButton(false);
}

int usingDevicesSystem::indexInList(const ref<sceneObject>& device) const {
    const auto at = std::find(deviceSceneObjectList.begin(), deviceSceneObjectList.end(), device);
    return at == deviceSceneObjectList.end() ? -1 : static_cast<int>(at - deviceSceneObjectList.begin());
}

bool usingDevicesSystem::canBeChosen(const deviceInfo& d, bool checkForCameraDistance) const {
    const vector3 position = d.deviceTransform->position();
    if (checkForCameraDistance) {
        const float maxDistance = d.useCustomMinDistanceToUseDevice ? d.customMinDistanceToUseDevice
                : useMinDistanceToUseDevices                        ? minDistanceToUseDevices
                                                                    : endless;
        if (distance(position, object().transform.position()) > maxDistance) return false;
        const vector3 seenPoint = d.useCustomDeviceTransformPosition && d.customDeviceTransformPosition
                ? d.customDeviceTransformPosition->position()
                : position;
        if (useOnlyDeviceIfVisibleOnCamera && !d.ignoreUseOnlyDeviceIfVisibleOnCamera && !playerControllerManager->isUsingDevice()
                && !screenPoint(seenPoint, mainCamera, nullptr).isOnScreen)
            return false;
    }
    return isFacing(d) && !isBehindObstacle(d) && !isOccupiedByOther(*d.deviceSceneObject);
}

bool usingDevicesSystem::isOccupiedByOther(const sceneObject& device) const {
    const auto isOccupied = [this](const auto& part) { return part && part->isOccupiedByOther(object()); };
    return isOccupied(device.get<electronicDevice>()) || isOccupied(device.get<interactionObjectMessage>());
}

bool usingDevicesSystem::isFacing(const deviceInfo& d) const {
    if (!d.useCustomMinAngleToUse) return true;
    const transform& ownTransform = object().transform;
    const vector3 direction = d.useRelativeDirectionBetweenPlayerAndObject
            ? projectOnPlane(d.deviceTransform->position() - ownTransform.position(), ownTransform.up())
            : d.deviceTransform->forward();
    return std::fabs(signedAngle(ownTransform.forward(), direction, ownTransform.up())) <= d.customMinAngleToUseDevice;
}

/// Something solid stands between the two that is part of neither. A thing may sit inside a wall, or in its own case.
bool usingDevicesSystem::isBehindObstacle(const deviceInfo& d) const {
    if (ignoreCheckIfObstacleBetweenDeviceAndPlayer || !d.checkIfObstacleBetweenDeviceAndPlayer) return false;
    const vector3 from = d.deviceTransform->position(), toPlayer = object().transform.position() + object().transform.up() - from;
    rayHit obstacle;
    return findSolid(from, toPlayer, obstacle, std::min(raycastDistance, length(toPlayer)), layer,
            {d.deviceTransform, &object().transform});
}
