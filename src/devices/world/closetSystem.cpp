/*
 * Moves doors and drawers between a closed and an open pose, and switches the things behind them
 * on before a door opens and off once it and the doors it shares with are shut. A press goes
 * through changeDoorOpenCloseState to toggleDoor, which starts a routine for that door; the
 * routine moves it frame by frame and sets its resting flags at the end. Those flags and `opening`
 * decide, through countsAsShut, whether things may be hidden. The poses that start finds are taken
 * as the closed ones, so the doors have to stand closed by then.
 */
#include "devices/world/closetSystem.h"
#include "blocks/getFrom.h"
#include "blocks/reparent.h"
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
    // A door whose data says `opened` keeps its things visible. The loop runs over a copy, since
    // switching objects off may run code that touches the list.
    for (const auto& d : std::vector(closetDoorList))
        if (countsAsShut(*d)) hideContentsIfAllClosed(*d);
}

void closetSystem::setCurrentPlayer(ref<sceneObject> player) {
    currentPlayer = player;
    // With a null player the former system stays stored, but removeDeviceFromList asks for both
    // and then does nothing.
    if (player) currentUsingDevicesSystem = partOf(player, &playerComponentsManager::mainUsingDevicesSystem);
}

// Doors

void closetSystem::changeDoorOpenCloseState(ref<transform> currentDoor) {
    if (!currentDoor) return;
    // Searched from the back: if two entries share a transform, the later one answers.
    for (auto d = closetDoorList.rbegin(); d != closetDoorList.rend(); ++d)
        if ((*d)->doorTransform == currentDoor) return toggleDoor(*d);
}

/// Pressed on its way it turns back. One that cannot open shows its things all the same.
void closetSystem::toggleDoor(shared<closetDoorInfo> door) {
    const closetDoorInfo& d = *door;
    // On its way the direction counts, at rest the state. Pressed while opening, `moving` and
    // `opening` are both true, so `opens` is false and it closes.
    const bool opens = !(d.moving ? d.opening : d.opened);
    if (useSounds && d.mainAudioSource) {
        MVX_Utils::checkAudioSourcePitch(d.mainAudioSource);
        d.mainAudioSource->playOnce(opens ? d.openSound : d.closeSound);
    }
    if (opens) showLinkedContents(d);
    if (opens ? d.canBeOpened : d.canBeClosed) door->doorMovement = openOrCloseDoorRoutine(door, opens);
}

// A local rotation is relative to the parent, so the parent's turn is taken out. With the parent
// at 90 degrees and the mark at 120 about the same axis, the result is 30.
static rotation localRotationToMatch(const transform& objectTransform, const transform& mark) {
    const auto parent = objectTransform.parent();
    return parent ? inverse(parent->rotation()) * mark.rotation() : mark.rotation();
}

// Worked out anew for each movement, because the marks are read in world space and the closet may
// have been moved since. A drawer without an openedPosition keeps its closed position as target.
closetSystem::pose closetSystem::targetPose(const closetDoorInfo& d, bool opens) const {
    const transform& doorTransform = *d.doorTransform;
    pose target{d.originalPosition, d.originalRotation};
    if (!opens && d.useCloseRotationTransform && d.closeRotationTransform)
        target.localRotation = localRotationToMatch(doorTransform, *d.closeRotationTransform);
    if (!opens) return target;
    const auto parent = doorTransform.parent();
    if (d.openedPosition) target.localPosition = parent ? parent->pointToLocal(d.openedPosition->position()) : d.openedPosition->position();
    if (d.rotatedPosition) target.localRotation = localRotationToMatch(doorTransform, *d.rotatedPosition);
    return target;
}

routine closetSystem::openOrCloseDoorRoutine(shared<closetDoorInfo> door, bool opens) {
    // This reference outlives each wait because the routine's own `door` parameter shares
    // ownership of the entry.
    closetDoorInfo& d = *door;
    const pose target = targetPose(d, opens);
    if (d.deviceStringActionManager) d.deviceStringActionManager->changeActionName(opens);
    d.moving = true;
    d.opening = opens;
    const bool slides = openType == doorOpenType::translate;
    // It starts from where the door is now, so one that is turned back halfway does not jump.
    const vector3 startPosition = d.doorTransform->localPosition();
    const rotation startRotation = d.doorTransform->localRotation();
    // A drawer 0.5 m from its target takes 2 seconds at an openSpeed of 0.25. A turn counts as 1
    // whatever its angle, so at an openSpeed of 2 it takes half a second, even from halfway.
    const float travel = slides                                     ? distance(startPosition, target.localPosition)
            : angleBetween(startRotation, target.localRotation) > 0 ? 1.f
                                                                    : 0.f,
                duration = d.openSpeed > 0 ? travel / d.openSpeed : 0;
    // Tested again after each wait: if the door's transform has gone meanwhile, the loop ends
    // without touching it.
    for (float elapsed = 0; d.doorTransform;) {
        elapsed += frameTime();
        // A duration of 0 gives 1 in the first pass, so nothing is divided by zero and the door
        // arrives before the first wait.
        const float progress = elapsed < duration ? elapsed / duration : 1;
        if (slides) d.doorTransform->setLocalPosition(lerp(startPosition, target.localPosition, progress));
        else d.doorTransform->setLocalRotation(slerp(startRotation, target.localRotation, progress));
        if (progress >= 1) break;
        co_await nextFrame();
    }
    d.moving = false;
    d.opened = opens;
    d.closed = !opens;
    if (!opens) hideContentsIfAllClosed(d);
}

// A movement cut short is finished in one go, at the end it was heading for. Hiding the things is
// left to switchedOn.
void closetSystem::switchedOff() {
    for (const auto& d : closetDoorList) {
        d->doorMovement.stop();
        // The exchange clears `moving` and picks out the doors that were under way; those at rest
        // stay as they are.
        if (!std::exchange(d->moving, false) || !d->doorTransform) continue;
        const pose target = targetPose(*d, d->opening);
        if (openType == doorOpenType::translate) d->doorTransform->setLocalPosition(target.localPosition);
        else d->doorTransform->setLocalRotation(target.localRotation);
        d->opened = d->opening;
        d->closed = !d->opening;
        if (d->closed) closedWhileInactive.push_back(d);
    }
}

void closetSystem::switchedOn() {
    for (const auto& d : std::exchange(closedWhileInactive, {})) hideContentsIfAllClosed(*d);
}

// What is behind them

static bool isBeingExamined(const ref<sceneObject>& object) {
    const auto mover = getFrom<moveDeviceToCamera>(object);
    return mover && mover->deviceEnabled;
}

/// What somebody has taken is his, wherever he leaves it. Who reads a note puts it back, even if another one has shut the door.
void closetSystem::frame() {
    // Hidden as soon as the examining ends, and then struck off, so it happens once. If its door
    // opens earlier, showContents takes it out first.
    std::erase_if(objectsBeingExamined, [&](const auto& thing) {
        if (isBeingExamined(thing)) return false;
        hideObject(thing);
        return true;
    });
    const auto isTaken = [](const ref<sceneObject>& object) {
        const auto grabState = getFrom<grabbedObjectState>(object);
        return grabState && grabState->isGrabbed();
    };
    // Struck off the door's list, a grabbed thing is no longer switched off when that door shuts.
    for (const auto& d : closetDoorList)
        if (!countsAsShut(*d)) std::erase_if(d->objectsInDoor, isTaken);
}

void closetSystem::spawnObjectsOnPlace(shared<closetDoorInfo> currentDoorInfo) {
    // The flag is set before the copies are made and stays set, so later openings make no second
    // set.
    if (!currentDoorInfo->spawnObjectsInsideAtStart || std::exchange(currentDoorInfo->objectsInsideSpawned, true)) return;
    for (const auto& s : currentDoorInfo->objectToSpawInfoList) {
        if (!s->objectToSpawn || !s->positionToSpawn) continue;
        currentDoorInfo->objectsInDoor.push_back(world().copy(s->objectToSpawn, s->positionToSpawn->position(),
                s->positionToSpawn->rotation(), &s->positionToSpawn->object()));
    }
}

void closetSystem::showContents(const shared<closetDoorInfo>& d) {
    spawnObjectsOnPlace(d);
    std::erase_if(d->objectsInDoor, [](const auto& object) { return !object; });
    // Each is tested again, since switching one on may destroy another. Leaving
    // objectsBeingExamined cancels a hiding still due from the last closing.
    for (const auto& object : std::vector(d->objectsInDoor)) {
        std::erase(objectsBeingExamined, object);
        if (object) object->setActive(true);
    }
}

// The links are not followed further: if A names B and B names C, opening A leaves the things of C
// as they were.
void closetSystem::showLinkedContents(const closetDoorInfo& openedDoor) {
    for (const auto& d : std::vector(closetDoorList))
        if (d.get() == &openedDoor || (!openedDoor.onlyOneDoor && d->doorTransform && contains(openedDoor.othersDoors, d->doorTransform)))
            showContents(d);
}

void closetSystem::hideContentsIfAllClosed(const closetDoorInfo& closedDoor) {
    const auto doors = closetDoorList;
    if (!closedDoor.onlyOneDoor) {
        // The closed door counts as 1, and each shut door it names adds 1. Of three doors with one
        // still open that makes 2, not 3, so nothing is hidden. For the sum to come out,
        // othersDoors has to name each other door once.
        numberOfDoors = 1;
        for (const auto& other : closedDoor.othersDoors)
            numberOfDoors += static_cast<int>(std::count_if(doors.begin(), doors.end(),
                    [&](const auto& d) { return d->doorTransform == other && countsAsShut(*d); }));
        if (numberOfDoors != static_cast<int>(doors.size())) return;
    }
    for (const auto& d : doors)
        if (!closedDoor.onlyOneDoor || d.get() == &closedDoor) hideContents(*d);
}

void closetSystem::hideContents(closetDoorInfo& d) {
    // What is being examined also stays in objectsInDoor, so the next opening finds it there.
    for (const auto& object : std::vector(d.objectsInDoor))
        isBeingExamined(object) ? objectsBeingExamined.push_back(object) : hideObject(object);
    std::erase_if(d.objectsInDoor, [](const auto& object) { return !object; });
}

void closetSystem::hideObject(const ref<sceneObject>& object) {
    if (!object) return;
    removeDeviceFromList(object);
    // Tested a second time because the call before may have led to its destruction.
    if (object) object->setActive(false);
}

void closetSystem::removeDeviceFromList(ref<sceneObject> objectToRemove) {
    if (currentPlayer && currentUsingDevicesSystem) currentUsingDevicesSystem->removeDeviceFromListUsingParent(objectToRemove);
}

static ref<sceneObject> objectOfButton(const ref<sceneObject>& buttonObject) {
    const auto button = getFrom<simpleActionButton>(buttonObject);
    return button ? button->objectToActive : nullptr;
}

void closetSystem::addObjectToCloset(ref<transform> door) {
    const auto thing = objectOfButton(objectToAddToCloset);
    // A thing that is already in one of the lists is refused, so it is not entered twice.
    if (!thing
            || std::any_of(closetDoorList.begin(), closetDoorList.end(), [&](const auto& d) { return contains(d->objectsInDoor, thing); }))
        return;
    for (const auto& d : closetDoorList) {
        // `opened` stays true until a closing movement ends, so a thing can still be put in while
        // an open door closes.
        if (d->doorTransform != door || !d->opened) continue;
        d->objectsInDoor.push_back(thing);
        // In a drawer it hangs on the moving part and travels with it; behind a turning door it
        // hangs on the closet and stays in place.
        return reparentKeepingSize(&thing->transform,
                openType == doorOpenType::rotate ? ref<transform>(&object().transform) : d->doorTransform);
    }
}

// This only strikes it off the door's list, so closing no longer hides it; its parent and whether
// it is active do not change here.
void closetSystem::removeObjectFromCloset(ref<transform> door) {
    const auto object = objectOfButton(objectToRemoveFromCloset);
    if (!object) return;
    for (const auto& d : closetDoorList)
        if (d->doorTransform == door && contains(d->objectsInDoor, object)) return void(std::erase(d->objectsInDoor, object));
}
