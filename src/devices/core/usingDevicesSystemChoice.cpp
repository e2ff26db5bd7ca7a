#include "devices/core/usingDevicesSystem.h"
#include "blocks/screenPlace.h"
#include "character/locomotion/playerController.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/interactionObjectMessage.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

// Which of those around the key would use: the one that is meant most of those that can be used, unless the hands are meant.

int usingDevicesSystem::getclosestDevice(bool activeDevicesIcons, bool checkForCameraDistance) {
    askAfterReturn();
    dropGone();
    const bool isChosen = activeDevicesIcons && gameTime().inStep && std::exchange(lastChoice, gameTime().frame) == gameTime().frame;
    if (isChosen || usingDevicePreviously) return placeInList(objectToUse);
    int meant = -1;
    float least = grabObjectsManager ? grabObjectsManager->doubt() : endless;
    const auto view = playerControllerManager->isLockedCameraStateActive() ? nullptr : mainCamera;
    for (int i = 0; i < static_cast<int>(deviceList.size()); ++i) {
        const deviceInfo& d = *deviceList[i];
        const float its = doubtAbout(d.deviceTransform->position(), object().transform, view);
        if (its < least && canBeChosen(d, checkForCameraDistance)) least = its, meant = i;
    }
    choose(meant < 0 ? nullptr : deviceList[meant]);
    return meant;
}
void usingDevicesSystem::choose(shared<deviceInfo> chosen) {
    const ref<sceneObject> thing = chosen ? chosen->deviceSceneObject : nullptr;
    if (objectToUse == thing && chosenEntry == chosen) return;     // what was chosen by name, from afar, may be in reach by now
    if (objectToUse && !thing) lastOffer.set();
    if (thing) lastChosen = thing;
    objectToUse = thing;
    chosenEntry = chosen;
    removeSecondaryDeviceInfo();
    settleHighlight();
    if (chosen) return setCurrentDeviceStringManagerInfo(chosen);
    currentDeviceInfo = nullptr;
    enableOrDisableTouchButton(false);
}
int usingDevicesSystem::placeInList(const ref<sceneObject>& thing) const {
    const auto at = std::find(deviceSceneObjectList.begin(), deviceSceneObjectList.end(), thing);
    return at == deviceSceneObjectList.end() ? -1 : static_cast<int>(at - deviceSceneObjectList.begin());
}

bool usingDevicesSystem::canBeChosen(const deviceInfo& d, bool checkForCameraDistance) const {
    const vector3 place = d.deviceTransform->position();
    if (checkForCameraDistance) {
        const float farthest = d.useCustomMinDistanceToUseDevice ? d.customMinDistanceToUseDevice : useMinDistanceToUseDevices ? minDistanceToUseDevices : endless;
        if (distance(place, object().transform.position()) > farthest) return false;
        const vector3 seenPoint = d.useCustomDeviceTransformPosition && d.customDeviceTransformPosition ? d.customDeviceTransformPosition->position() : place;
        if (useOnlyDeviceIfVisibleOnCamera && !d.ignoreUseOnlyDeviceIfVisibleOnCamera && !playerControllerManager->isUsingDevice()
            && !screenPlace(seenPoint, mainCamera, nullptr).isOnScreen)
            return false;
    }
    return isFacing(d) && !isBehindObstacle(d) && !keepsAnother(*d.deviceSceneObject);
}
bool usingDevicesSystem::keepsAnother(const sceneObject& thing) const {
    const auto does = [this](const auto& part) { return part && part->keepsAnother(object()); };
    return does(thing.get<electronicDevice>()) || does(thing.get<interactionObjectMessage>());
}
bool usingDevicesSystem::isFacing(const deviceInfo& d) const {
    if (!d.useCustomMinAngleToUse) return true;
    const transform& own = object().transform;
    const vector3 direction = d.useRelativeDirectionBetweenPlayerAndObject ? projectOnPlane(d.deviceTransform->position() - own.position(), own.up()) : d.deviceTransform->forward();
    return std::fabs(signedAngle(own.forward(), direction, own.up())) <= d.customMinAngleToUseDevice;
}
/// Something solid stands between the two that is part of neither. A thing may sit inside a wall, or in its own case.
bool usingDevicesSystem::isBehindObstacle(const deviceInfo& d) const {
    if (ignoreCheckIfObstacleBetweenDeviceAndPlayer || !d.checkIfObstacleBetweenDeviceAndPlayer) return false;
    const vector3 from = d.deviceTransform->position(), way = object().transform.position() + object().transform.up() - from;
    rayHit met;
    return findSolid(from, way, met, std::min(raycastDistance, length(way)), layer, {d.deviceTransform, &object().transform});
}
