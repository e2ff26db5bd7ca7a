#include "devices/world/elevatorSystem.h"
#include "blocks/easedMove.h"
#include "blocks/getFrom.h"
#include "devices/world/doorSystem.h"
#include "devices/world/hologramDoor.h"
#include "platform/physics/collider.h"
#include "world/map/mapObjectInformation.h"

void elevatorSystem::start() {
    if (!mapObjectInformationManager) mapObjectInformationManager = object().get<mapObjectInformation>();
    insideElevatorDoorSystem = getFrom<doorSystem>(insideElevatorDoor);
    insideElevatorDoorLocated = bool(insideElevatorDoorSystem);
}

// Triggers, buttons and locks move its doors, too, so each is told to open or to close, never to toggle.

ref<doorSystem> elevatorSystem::outsideDoorOf(int floor) {
    if (!hasFloor(floor)) return {};
    floorInfo& f = *floors[floor];
    if (!f.outsideElevatorDoorSystem) f.outsideElevatorDoorSystem = getFrom<doorSystem>(f.outsideElevatorDoor);
    f.outsideElevatorDoorLocated = bool(f.outsideElevatorDoorSystem);
    return f.outsideElevatorDoorSystem;
}

std::vector<ref<doorSystem>> elevatorSystem::doorsAtCabin() {
    std::vector<ref<doorSystem>> doors;
    for (const auto& door : {insideElevatorDoorSystem, outsideDoorOf(cabinFloor())})
        if (door) doors.push_back(door);
    return doors;
}

static ref<hologramDoor> hologramPanelOf(const doorSystem& door) {
    const auto& panel = door.hologramDoorManager;
    return panel && panel->object().isActiveInScene() ? panel : nullptr;
}

static bool isBusy(const doorSystem& door) {
    const auto panel = hologramPanelOf(door);
    return door.moving || (panel && panel->isAboutToOpen());
}

/// True once it is done; for opening, a door that has begun to open is enough.
/// One that can't move, locked or in an inactive room, isn't waited for.
static bool trySetDoorOpen(doorSystem& door, bool open) {
    const auto panel = hologramPanelOf(door);
    const bool isAboutToOpen = panel && panel->isAboutToOpen();
    if (open ? isAboutToOpen || door.isDoorOpened() || (door.moving && door.enter) : door.isDoorClosed() && !isAboutToOpen) return true;
    if (!door.isEnabled() || !door.object().isActiveInScene()) return true;
    if (!door.moving && !isAboutToOpen && (door.locked || door.disableDoorOpenCloseAction)) return true;
    if (isAboutToOpen || (door.moving && (panel || door.enter == open))) return false;
    if (panel) door.openOrCloseElevatorDoor();
    else if (open) door.openDoors();
    else door.closeDoors();
    return false;
}

bool elevatorSystem::trySetDoorsOpen(bool open) {
    if (insideElevatorDoorSystem) doorsClosed = !open;
    bool areDone = true;
    for (const auto& door : doorsAtCabin())
        if (door) areDone &= trySetDoorOpen(*door, open);
    return areDone;
}

void elevatorSystem::openOrCloseElevatorDoors() {
    const auto doors = doorsAtCabin();
    if (std::any_of(doors.begin(), doors.end(), [](const auto& door) { return isBusy(*door); })) return;
    openingDoors = std::all_of(doors.begin(), doors.end(), [](const auto& door) { return door->isDoorClosed(); });
    trySetDoorsOpen(openingDoors);
}

// Who wants it where

void elevatorSystem::callElevator(ref<sceneObject> button) {
    if (moving || !button) return;
    for (int i = 0; i < static_cast<int>(floors.size()); ++i) {
        if (floors[i]->floorButton != button) continue;
        const auto door = outsideDoorOf(cabinFloor());
        lockedElevator = door && door->locked;
        if (lockedElevator) continue;
        if (i == currentFloor && !closingDoors) openOrCloseElevatorDoors();
        else headFor(i);
    }
}

void elevatorSystem::moveBetweenTwoPositions() {
    getFloorNumberToMove(currentDirectionToMove);
    currentDirectionToMove = -currentDirectionToMove;
}

void elevatorSystem::getFloorNumberToMove(int direction) {
    const int floor = currentFloor + direction;
    if (inside && !moving && hasFloor(floor)) headFor(floor);
}

bool elevatorSystem::goToNumberFloor(int floorNumber) {
    if (!inside || moving || floorNumber == currentFloor || !hasFloor(floorNumber)) return false;
    headFor(floorNumber);
    return true;
}

/// While it waits for its doors the newest wish counts, and it still leaves the floor where it stands.
void elevatorSystem::headFor(int floor) {
    if (!closingDoors) previousFloorIndex = currentFloor;
    currentFloor = floor;
    closingDoors = true;
    openingDoors = false;
    trySetDoorsOpen(false);
    setAllPlayersParent(&object().transform);
}

// The way

void elevatorSystem::frame() {
    for (const auto& occupant : cabinOccupants.removeGone(object())) handlePassengerExit(occupant);
    if (std::exchange(arrivedWhileInactive, false)) arrive();
    if (openingDoors && trySetDoorsOpen(true)) openingDoors = false;
    if (moving || closingDoors) reattachPassengers(&object().transform);
    if (!closingDoors || !trySetDoorsOpen(false)) return;
    closingDoors = false;
    checkElevatorMovement();
}

void elevatorSystem::checkEventsOnMove(bool isStart) {
    if (useEventsOnMoveStartAndEnd) (isStart ? eventOnMoveStart : eventOnMoveEnd)();
}

routine elevatorSystem::moveElevator() {
    if (!hasFloor(currentFloor)) co_return;
    transform& ownTransform = object().transform;
    const auto floor = currentFloorInfo = floors[currentFloor];
    const vector3 from = ownTransform.localPosition();
    destination = {from, ownTransform.localRotation()};
    if (const auto& mark = floor->floorPosition) {
        const auto parent = ownTransform.parent();
        destination.localPosition = parent ? parent->pointToLocal(mark->position()) : mark->position();
        destination.localRotation = parent ? inverse(parent->rotation()) * mark->rotation() : mark->rotation();
    }
    const float duration = elevatorSpeed > 0 ? distance(from, destination.localPosition) / elevatorSpeed : 0;
    moving = true;
    setAllPlayersParent(&ownTransform);
    checkEventsOnMove(true);
    if (floor->useEventsOnMoveStartAndEnd) floor->eventOnMoveStart();

    easedMove turning(duration);
    for (float elapsed = 0; moving;) {
        elapsed += frameTime();
        const float fraction = elapsed < duration ? elapsed / duration : 1;
        ownTransform.setLocalPose(lerp(from, destination.localPosition, fraction),
                lerp(ownTransform.localRotation(), destination.localRotation, turning.nextLerpFactor()));
        co_await nextFrame();
        if (fraction >= 1) break;
    }
    if (moving) arrive();
}

void elevatorSystem::arrive() {
    moving = false;
    setAllPlayersParent(nullptr);
    openingDoors = true;
    trySetDoorsOpen(true);
    if (changeIconFloorWhenMoving && mapObjectInformationManager) mapObjectInformationManager->changeMapObjectIconFloorByPosition();
    const auto floor = currentFloorInfo;
    checkEventsOnMove(false);
    if (floor && floor->useEventsOnMoveStartAndEnd) floor->eventOnMoveEnd();
}

/// It is where it was going; the rest follows when it is back.
void elevatorSystem::switchedOff() {
    elevatorMovement.stop();
    if (std::exchange(moving, false)) {
        object().transform.setLocalPose(destination.localPosition, destination.localRotation);
        arrivedWhileInactive = true;
    }
    setAllPlayersParent(nullptr);
    passengersInfoList.clear();
    cabinOccupants.clear();
    inside = false;
}

// Who is in it

void elevatorSystem::triggerEntered(ref<collider> c) {
    const ref<sceneObject> occupant = &c->object();
    const bool isPlayer = occupant->hasTag("Player");
    if (!(isPlayer || occupant->hasTag("friend")) || !occupants::isInZone(object(), c)) return;
    if (!cabinOccupants.enter(c, occupant) || !isPlayer) return;
    addPassenger(&occupant->transform);
    inside = true;
    setPlayerParent(&object().transform, &occupant->transform);
}

void elevatorSystem::triggerLeft(ref<collider> c) {
    const ref<sceneObject> occupant = &c->object();
    if (!occupants::isInZone(object(), c) && cabinOccupants.leave(c)) handlePassengerExit(occupant);
}

void elevatorSystem::handlePassengerExit(const ref<sceneObject>& occupant) {
    const ref<transform> passenger = occupant ? ref<transform>(&occupant->transform) : nullptr;
    setPlayerParent(nullptr, passenger);
    removePassenger(passenger);
    inside = !passengersInfoList.empty();
    const bool isOpen = insideElevatorDoorSystem && !insideElevatorDoorSystem->isDoorClosed();
    if (!cabinOccupants.empty() || moving || closingDoors || !isOpen) return;  // only behind the last one: the others want to get out, too
    openingDoors = false;
    trySetDoorsOpen(false);
}
