#include "devices/core/usingDevicesSystem.h"
#include "blocks/reach.h"
#include "blocks/screenPlace.h"
#include "character/locomotion/playerController.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/interactionObjectMessage.h"
#include "inventory/pickups/pickUpObject.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"

// Which of those around the key would use: the nearest one that can be used.

int usingDevicesSystem::getclosestDevice(bool activeDevicesIcons, bool checkForCameraDistance) {
    askAfterReturn();
    const bool isChosen = activeDevicesIcons && gameTime().inStep && std::exchange(lastChoice, gameTime().frame) == gameTime().frame;
    if (isChosen || usingDevicePreviously) {
        dropGone();
        return placeInList(objectToUse);
    }
    int nearest = nearestUsable(checkForCameraDistance);
    if (nearest >= 0 && isBehindHands(*deviceList[nearest])) nearest = -1;
    choose(nearest < 0 ? nullptr : deviceList[nearest]);
    return nearest;
}
/// Of a blade and what goes into the pockets the nearer one is meant. A crate or somebody fallen comes before what can be used or
/// pocketed only if he looks right at it, or if it lies ahead of him and that beside him.
bool usingDevicesSystem::isBehindHands(const deviceInfo& d) const {
    const auto inHands = grabObjectsManager ? grabObjectsManager->offeredToHands() : nullptr;
    if (!inHands || inHands == d.deviceSceneObject) return false;
    const vector3 lies = inHands->transform.position(), stands = d.deviceTransform->position();
    const float toHands = squaredDistanceTo(lies), toDevice = squaredDistanceTo(stands);
    if (inHands->get<grabPhysicalObjectMeleeAttackSystem>() && d.deviceSceneObject->getAbove<pickUpObject>()) return toHands < toDevice;
    return toHands < std::min(toDevice, 0.f) || (isAhead(lies) && !isAhead(stands));
}
bool usingDevicesSystem::isAhead(vector3 place) const {
    const auto view = viewThatMeans();
    const transform& own = object().transform;
    const auto level = [&](vector3 way) { return projectOnPlane(way, own.up()); };
    return view && angleBetween(level(place - own.position()), level(view->object().transform.forward())) < 60;
}
int usingDevicesSystem::nearestUsable(bool checkForCameraDistance) {
    const int count = static_cast<int>(deviceList.size());
    byDistance.resize(deviceList.size());
    int nearest = -1;
    float least = endless;
    for (int i = 0; i < count; ++i) {
        deviceInfo& d = *deviceList[i];
        if (!isHere(d)) {
            dropGone();
            return nearestUsable(checkForCameraDistance);
        }
        const float squaredDistance = squaredDistanceTo(d.deviceTransform->position());
        byDistance[i] = {squaredDistance, i};
        if (squaredDistance < least) least = squaredDistance, nearest = i;
    }
    if (nearest < 0 || canBeChosen(*deviceList[nearest], checkForCameraDistance)) return nearest;
    // Mostly it is that one; only now the others are put in their order.
    byDistance[nearest].first = endless;
    std::make_heap(byDistance.begin(), byDistance.end(), std::greater());
    for (auto end = byDistance.end(); byDistance.front().first < endless;) {
        std::pop_heap(byDistance.begin(), end--, std::greater());
        if (canBeChosen(*deviceList[end->second], checkForCameraDistance)) return end->second;
    }
    return -1;
}
void usingDevicesSystem::choose(std::shared_ptr<deviceInfo> chosen) {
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

ref<camera> usingDevicesSystem::viewThatMeans() const { return forgivesHands && !playerControllerManager->isLockedCameraStateActive() ? mainCamera : nullptr; }
float usingDevicesSystem::squaredDistanceTo(vector3 place) const {
    const bool isFree = !playerControllerManager->isLockedCameraStateActive();
    return getClosestDeviceToCameraCenter && isFree ? squaredDistanceInView(place) : squaredReach(place, object().transform, viewThatMeans());
}
/// More than any distance in view: what lies there comes last.
static constexpr float behindCamera = 1e20f;
float usingDevicesSystem::squaredDistanceInView(vector3 place) const {
    const screenPlace seen(place, mainCamera, nullptr);
    if (seen.depth < 0) return useMaxDistanceToCameraCenter ? endless : behindCamera * (1 + lengthSquared(place - object().transform.position()));
    const vector2 view = mainCamera->pixelSize();
    const float fromMiddle = lengthSquared({(seen.inView.x - 0.5f) * view.x, (seen.inView.y - 0.5f) * view.y, seen.depth});
    return useMaxDistanceToCameraCenter && fromMiddle >= maxDistanceToCameraCenter * maxDistanceToCameraCenter ? endless : fromMiddle;
}
/// Behind his back no sign says what the key would do. Who carries something puts it down beside a door, and not before it.
bool usingDevicesSystem::canBeChosen(const deviceInfo& d, bool checkForCameraDistance) const {
    const vector3 place = d.deviceTransform->position();
    if (checkForCameraDistance) {
        constexpr float atFeet = 0.6f;         // what lies there he has just come for
        const bool carries = grabObjectsManager && grabObjectsManager->isGrabbedObject() && !grabObjectsManager->isCarryingMeleeWeapon();
        if (const auto view = viewThatMeans(); view && (carries ? !isAhead(place) : screenPlace(place, view, nullptr).depth < -atFeet)) return false;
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
