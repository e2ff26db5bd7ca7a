#include "devices/world/closetSystem.h"
#include "blocks/on.h"
#include "blocks/riding.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/moveDeviceToCamera.h"
#include "devices/core/simpleActionButton.h"
#include "devices/core/usingDevicesSystem.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/audio/soundSource.h"

void closetSystem::start() {
    for (const auto& d : closetDoorList) {
        if (!d->doorTransform) continue;
        d->originalPosition = d->doorTransform->localPosition();
        d->originalRotation = d->doorTransform->localRotation();
        d->deviceStringActionManager = d->doorTransform->object().getBelow<deviceStringAction>(true);
        if (useSounds) d->mainAudioSource = d->doorTransform->object().get<soundSource>();
    }
    for (const auto& d : std::vector(closetDoorList)) if (isClosed(*d)) hideBehind(*d);
}
void closetSystem::setCurrentPlayer(ref<sceneObject> player) {
    currentPlayer = player;
    if (player) currentUsingDevicesSystem = partOf(player, &playerComponentsManager::mainUsingDevicesSystem);
}

// Doors

void closetSystem::changeDoorOpenCloseState(ref<transform> currentDoor) {
    if (!currentDoor) return;
    for (auto d = closetDoorList.rbegin(); d != closetDoorList.rend(); ++d) if ((*d)->doorTransform == currentDoor) return press(*d);
}
/// Pressed on its way it turns back. One that cannot open shows its things all the same.
void closetSystem::press(shared<closetDoorInfo> door) {
    const closetDoorInfo& d = *door;
    const bool opens = !(d.moving ? d.opening : d.opened);
    if (useSounds && d.mainAudioSource) {
        MVX_Utils::checkAudioSourcePitch(d.mainAudioSource);
        d.mainAudioSource->playOnce(opens ? d.openSound : d.closeSound);
    }
    if (opens) showAllBehind(d);
    if (opens ? d.canBeOpened : d.canBeClosed) door->doorMovement = openOrCloseDoorRoutine(door, opens);
}
static rotation turnInParent(const transform& thing, const transform& mark) {
    const auto parent = thing.parent();
    return parent ? inverse(parent->rotation()) * mark.rotation() : mark.rotation();
}
closetSystem::pose closetSystem::aim(const closetDoorInfo& d, bool opens) const {
    const transform& leaf = *d.doorTransform;
    pose to{d.originalPosition, d.originalRotation};
    if (!opens && d.useCloseRotationTransform && d.closeRotationTransform) to.turn = turnInParent(leaf, *d.closeRotationTransform);
    if (!opens) return to;
    const auto parent = leaf.parent();
    if (d.openedPosition) to.place = parent ? parent->pointToLocal(d.openedPosition->position()) : d.openedPosition->position();
    if (d.rotatedPosition) to.turn = turnInParent(leaf, *d.rotatedPosition);
    return to;
}
routine closetSystem::openOrCloseDoorRoutine(shared<closetDoorInfo> door, bool opens) {
    closetDoorInfo& d = *door;
    const pose to = aim(d, opens);
    if (d.deviceStringActionManager) d.deviceStringActionManager->changeActionName(opens);
    d.moving = true;
    d.opening = opens;
    const bool slides = openType == doorOpenType::translate;
    const vector3 from = d.doorTransform->localPosition();
    const rotation turnedFrom = d.doorTransform->localRotation();
    const float way = slides ? distance(from, to.place) : angleBetween(turnedFrom, to.turn) > 0 ? 1.f : 0.f, duration = d.openSpeed > 0 ? way / d.openSpeed : 0;
    for (float passed = 0; d.doorTransform;) {
        passed += frameTime();
        const float share = passed < duration ? passed / duration : 1;
        if (slides) d.doorTransform->setLocalPosition(lerp(from, to.place, share));
        else d.doorTransform->setLocalRotation(slerp(turnedFrom, to.turn, share));
        if (share >= 1) break;
        co_await nextFrame();
    }
    d.moving = false;
    d.opened = opens;
    d.closed = !opens;
    if (!opens) hideBehind(d);
}
void closetSystem::switchedOff() {
    for (const auto& d : closetDoorList) {
        d->doorMovement.stop();
        if (!std::exchange(d->moving, false) || !d->doorTransform) continue;
        const pose to = aim(*d, d->opening);
        if (openType == doorOpenType::translate) d->doorTransform->setLocalPosition(to.place);
        else d->doorTransform->setLocalRotation(to.turn);
        d->opened = d->opening;
        d->closed = !d->opening;
        if (d->closed) closedUnseen.push_back(d);
    }
}
void closetSystem::switchedOn() { for (const auto& d : std::exchange(closedUnseen, {})) hideBehind(*d); }

// What is behind them

static bool isBeforeEyes(const ref<sceneObject>& thing) {
    const auto way = on<moveDeviceToCamera>(thing);
    return way && way->deviceEnabled;
}
/// What somebody has taken is his, wherever he leaves it. Who reads a note puts it back, even if another one has shut the door.
void closetSystem::frame() {
    std::erase_if(stillRead, [&](const auto& thing) {
        if (isBeforeEyes(thing)) return false;
        putAway(thing);
        return true;
    });
    const auto isTaken = [](const ref<sceneObject>& thing) {
        const auto hold = on<grabbedObjectState>(thing);
        return hold && hold->isGrabbed();
    };
    for (const auto& d : closetDoorList) if (!isClosed(*d)) std::erase_if(d->objectsInDoor, isTaken);
}
void closetSystem::spawnObjectsOnPlace(shared<closetDoorInfo> currentDoorInfo) {
    if (!currentDoorInfo->spawnObjectsInsideAtStart || std::exchange(currentDoorInfo->objectsInsideSpawned, true)) return;
    for (const auto& s : currentDoorInfo->objectToSpawInfoList) {
        if (!s->objectToSpawn || !s->positionToSpawn) continue;
        currentDoorInfo->objectsInDoor.push_back(world().copy(s->objectToSpawn, s->positionToSpawn->position(), s->positionToSpawn->rotation(), &s->positionToSpawn->object()));
    }
}
void closetSystem::show(const shared<closetDoorInfo>& d) {
    spawnObjectsOnPlace(d);
    std::erase_if(d->objectsInDoor, [](const auto& thing) { return !thing; });
    for (const auto& thing : std::vector(d->objectsInDoor)) {
        std::erase(stillRead, thing);
        if (thing) thing->setActive(true);
    }
}
void closetSystem::showAllBehind(const closetDoorInfo& opened) {
    for (const auto& d : std::vector(closetDoorList))
        if (d.get() == &opened || (!opened.onlyOneDoor && d->doorTransform && contains(opened.othersDoors, d->doorTransform))) show(d);
}
void closetSystem::hideBehind(const closetDoorInfo& shut) {
    const auto doors = closetDoorList;
    if (!shut.onlyOneDoor) {
        numberOfDoors = 1;
        for (const auto& other : shut.othersDoors)
            numberOfDoors += static_cast<int>(std::count_if(doors.begin(), doors.end(), [&](const auto& d) { return d->doorTransform == other && isClosed(*d); }));
        if (numberOfDoors != static_cast<int>(doors.size())) return;
    }
    for (const auto& d : doors) if (!shut.onlyOneDoor || d.get() == &shut) hide(*d);
}
void closetSystem::hide(closetDoorInfo& d) {
    for (const auto& thing : std::vector(d.objectsInDoor)) isBeforeEyes(thing) ? stillRead.push_back(thing) : putAway(thing);
    std::erase_if(d.objectsInDoor, [](const auto& thing) { return !thing; });
}
void closetSystem::putAway(const ref<sceneObject>& thing) {
    if (!thing) return;
    removeDeviceFromList(thing);
    if (thing) thing->setActive(false);
}
void closetSystem::removeDeviceFromList(ref<sceneObject> objecToRemove) {
    if (currentPlayer && currentUsingDevicesSystem) currentUsingDevicesSystem->removeDeviceFromListUsingParent(objecToRemove);
}

static ref<sceneObject> thingOf(const ref<sceneObject>& namedBy) {
    const auto button = on<simpleActionButton>(namedBy);
    return button ? button->objectToActive : nullptr;
}
void closetSystem::addObjectToCloset(ref<transform> doorToAdd) {
    const auto thing = thingOf(objectToAddToCloset);
    if (!thing || std::any_of(closetDoorList.begin(), closetDoorList.end(), [&](const auto& d) { return contains(d->objectsInDoor, thing); })) return;
    for (const auto& d : closetDoorList) {
        if (d->doorTransform != doorToAdd || !d->opened) continue;
        d->objectsInDoor.push_back(thing);
        return hangOn(&thing->transform, openType == doorOpenType::rotate ? ref<transform>(&object().transform) : d->doorTransform);
    }
}
void closetSystem::removeObjectFromCloset(ref<transform> doorToAdd) {
    const auto thing = thingOf(objectToRemoveFromCloset);
    if (!thing) return;
    for (const auto& d : closetDoorList)
        if (d->doorTransform == doorToAdd && contains(d->objectsInDoor, thing)) return void(std::erase(d->objectsInDoor, thing));
}
