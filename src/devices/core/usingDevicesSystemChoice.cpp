#include "devices/core/usingDevicesSystem.h"
#include "blocks/screenPlace.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

// Which of those around the key would use: the nearest one that can be used.

int usingDevicesSystem::getclosestDevice(bool activeDevicesIcons, bool checkForCameraDistance) {
    dropGone();
    const bool isChosen = activeDevicesIcons && gameTime().inStep && std::exchange(lastChoice, gameTime().frame) == gameTime().frame;
    if (isChosen || usingDevicePreviously) return placeInList(objectToUse);

    byDistance.clear();
    for (int i = 0; i < static_cast<int>(deviceList.size()); ++i)
        if (const float distance = distanceTo(*deviceList[i]); distance < endless) byDistance.emplace_back(distance, i);
    std::make_heap(byDistance.begin(), byDistance.end(), std::greater());
    for (; !byDistance.empty(); byDistance.pop_back()) {
        std::pop_heap(byDistance.begin(), byDistance.end(), std::greater());
        const int nearest = byDistance.back().second;
        if (!canBeChosen(*deviceList[nearest], checkForCameraDistance)) continue;
        choose(deviceList[nearest]);
        return nearest;
    }
    choose(nullptr);
    return -1;
}
void usingDevicesSystem::choose(std::shared_ptr<deviceInfo> chosen) {
    const ref<sceneObject> thing = chosen ? chosen->deviceSceneObject : nullptr;
    if (objectToUse == thing) return;
    checkIfSetOriginalShaderToPreviousDeviceFound(std::exchange(objectToUse, thing));
    removeSecondaryDeviceInfo();
    if (chosen) {
        setCurrentDeviceStringManagerInfo(chosen);
        checkIfSetNewShaderToDeviceFound(thing);
    } else {
        currentDeviceInfo = nullptr;
        enableOrDisableTouchButton(false);
    }
}
int usingDevicesSystem::placeInList(const ref<sceneObject>& thing) const {
    const auto at = std::find(deviceSceneObjectList.begin(), deviceSceneObjectList.end(), thing);
    return at == deviceSceneObjectList.end() ? -1 : static_cast<int>(at - deviceSceneObjectList.begin());
}

float usingDevicesSystem::distanceTo(const deviceInfo& d) const {
    const vector3 place = d.deviceTransform->position();
    if (!getClosestDeviceToCameraCenter || playerControllerManager->isLockedCameraStateActive()) return distance(place, object().transform.position());
    const screenPlace seen(place, mainCamera, nullptr);
    const vector2 view = mainCamera->pixelSize();
    const float fromMiddle = length(vector3{(seen.inView.x - 0.5f) * view.x, (seen.inView.y - 0.5f) * view.y, seen.depth});
    return useMaxDistanceToCameraCenter && fromMiddle >= maxDistanceToCameraCenter ? endless : fromMiddle;
}
bool usingDevicesSystem::canBeChosen(const deviceInfo& d, bool checkForCameraDistance) const {
    const vector3 place = d.deviceTransform->position();
    if (checkForCameraDistance) {
        const float farthest = d.useCustomMinDistanceToUseDevice ? d.customMinDistanceToUseDevice : minDistanceToUseDevices;
        if (useMinDistanceToUseDevices && distance(place, object().transform.position()) > farthest) return false;
        const vector3 seenPoint = d.useCustomDeviceTransformPosition && d.customDeviceTransformPosition ? d.customDeviceTransformPosition->position() : place;
        if (useOnlyDeviceIfVisibleOnCamera && !d.ignoreUseOnlyDeviceIfVisibleOnCamera && !playerControllerManager->isUsingDevice() && !screenPlace(seenPoint, mainCamera, nullptr).isOnScreen) return false;
    }
    return isFacing(d) && !isBehindObstacle(d);
}
bool usingDevicesSystem::isFacing(const deviceInfo& d) const {
    if (!d.useCustomMinAngleToUse) return true;
    const transform& own = object().transform;
    const vector3 direction = d.useRelativeDirectionBetweenPlayerAndObject ? normalized(d.deviceTransform->position() - own.position()) : d.deviceTransform->forward();
    return std::fabs(signedAngle(own.forward(), direction, own.up())) <= d.customMinAngleToUseDevice;
}
/// Something solid stands between the two that is part of neither. A thing may sit inside a wall, or in its own case.
bool usingDevicesSystem::isBehindObstacle(const deviceInfo& d) const {
    if (ignoreCheckIfObstacleBetweenDeviceAndPlayer || !d.checkIfObstacleBetweenDeviceAndPlayer) return false;
    const vector3 from = d.deviceTransform->position(), way = object().transform.position() + object().transform.up() - from;
    for (const rayHit& hit : castRayAll(from, way, std::min(raycastDistance, length(way)), layer)) {
        const transform& met = hit.object->transform;
        if (hit.distance > 0 && !hit.collider->isTrigger && !met.isSameOrBelow(d.deviceTransform) && !met.isSameOrBelow(&object().transform)) return true;
    }
    return false;
}
