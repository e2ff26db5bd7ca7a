#include "devices/world/elevatorSystem.h"
#include "blocks/glide.h"
#include "blocks/on.h"
#include "devices/world/doorSystem.h"
#include "devices/world/hologramDoor.h"
#include "platform/physics/collider.h"
#include "world/map/mapObjectInformation.h"

void elevatorSystem::start() {
    if (!mapObjectInformationManager) mapObjectInformationManager = object().get<mapObjectInformation>();
    insideElevatorDoorSystem = on<doorSystem>(insideElevatorDoor);
    insideElevatorDoorLocated = bool(insideElevatorDoorSystem);
}

// Its doors have other masters, too: triggers, buttons, locks. So each is asked for its state, not turned over.

ref<doorSystem> elevatorSystem::outsideDoorOf(int floor) {
    if (!hasFloor(floor)) return {};
    floorInfo& f = *floors[floor];
    if (!f.outsideElevatorDoorSystem) f.outsideElevatorDoorSystem = on<doorSystem>(f.outsideElevatorDoor);
    f.outsideElevatorDoorLocated = bool(f.outsideElevatorDoorSystem);
    return f.outsideElevatorDoorSystem;
}
std::vector<ref<doorSystem>> elevatorSystem::doorsHere() {
    std::vector<ref<doorSystem>> doors;
    for (const auto& door : {insideElevatorDoorSystem, outsideDoorOf(standsAt())}) if (door) doors.push_back(door);
    return doors;
}
static ref<hologramDoor> panelOf(const doorSystem& door) {
    const auto& panel = door.hologramDoorManager;
    return panel && panel->object().isActiveInScene() ? panel : nullptr;
}
static bool isAboutToMove(const doorSystem& door) {
    const auto panel = panelOf(door);
    return door.moving || (panel && panel->isAboutToOpen());
}
/// Opening, one that is on its way will do. Who cannot move, locked or in a room that is off, keeps nobody waiting.
static bool setDoor(doorSystem& door, bool open) {
    const auto panel = panelOf(door);
    const bool awaitsPanel = panel && panel->isAboutToOpen();
    if (open ? awaitsPanel || door.isDoorOpened() || (door.moving && door.enter) : door.isDoorClosed() && !awaitsPanel) return true;
    if (!door.isEnabled() || !door.object().isActiveInScene()) return true;
    if (!door.moving && !awaitsPanel && (door.locked || door.disableDoorOpenCloseAction)) return true;
    if (awaitsPanel || (door.moving && (panel || door.enter == open))) return false;
    if (panel) door.openOrCloseElevatorDoor();
    else if (open) door.openDoors();
    else door.closeDoors();
    return false;
}
bool elevatorSystem::setDoors(bool open) {
    if (insideElevatorDoorSystem) doorsClosed = !open;
    bool areSo = true;
    for (const auto& door : doorsHere()) if (door) areSo &= setDoor(*door, open);
    return areSo;
}
void elevatorSystem::openOrCloseElevatorDoors() {
    const auto doors = doorsHere();
    if (std::any_of(doors.begin(), doors.end(), [](const auto& door) { return isAboutToMove(*door); })) return;
    openingDoors = std::all_of(doors.begin(), doors.end(), [](const auto& door) { return door->isDoorClosed(); });
    setDoors(openingDoors);
}

// Who wants it where

void elevatorSystem::callElevator(ref<sceneObject> button) {
    if (moving || !button) return;
    for (int i = 0; i < static_cast<int>(floors.size()); ++i) {
        if (floors[i]->floorButton != button) continue;
        const auto door = outsideDoorOf(standsAt());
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
    setDoors(false);
    setAllPlayersParent(&object().transform);
}

// The way

void elevatorSystem::frame() {
    for (const auto& who : cabin.takeMovedAway(object())) leave(who);
    if (std::exchange(arrived, false)) arrive();
    if (openingDoors && setDoors(true)) openingDoors = false;
    if (moving || closingDoors) keepPassengersOn(&object().transform);
    if (!closingDoors || !setDoors(false)) return;
    closingDoors = false;
    checkElevatorMovement();
}
void elevatorSystem::checkEventsOnMove(bool state) { if (useEventsOnMoveStartAndEnd) (state ? eventOnMoveStart : eventOnMoveEnd)(); }
routine elevatorSystem::moveElevator() {
    if (!hasFloor(currentFloor)) co_return;
    transform& self = object().transform;
    const auto floor = currentFloorInfo = floors[currentFloor];
    const vector3 from = self.localPosition();
    destination = {from, self.localRotation()};
    if (const auto& mark = floor->floorPosition) {
        const auto parent = self.parent();
        destination.place = parent ? parent->pointToLocal(mark->position()) : mark->position();
        destination.turn = parent ? inverse(parent->rotation()) * mark->rotation() : mark->rotation();
    }
    const float duration = elevatorSpeed > 0 ? distance(from, destination.place) / elevatorSpeed : 0;
    moving = true;
    setAllPlayersParent(&self);
    checkEventsOnMove(true);
    if (floor->useEventsOnMoveStartAndEnd) floor->eventOnMoveStart();

    glide turning(duration);
    for (float passed = 0; moving;) {
        passed += frameTime();
        const float share = passed < duration ? passed / duration : 1;
        self.setLocalPose(lerp(from, destination.place, share), lerp(self.localRotation(), destination.turn, turning.share()));
        co_await nextFrame();
        if (share >= 1) break;
    }
    if (moving) arrive();
}
void elevatorSystem::arrive() {
    moving = false;
    setAllPlayersParent(nullptr);
    openingDoors = true;
    setDoors(true);
    if (changeIconFloorWhenMoving && mapObjectInformationManager) mapObjectInformationManager->changeMapObjectIconFloorByPosition();
    const auto floor = currentFloorInfo;
    checkEventsOnMove(false);
    if (floor && floor->useEventsOnMoveStartAndEnd) floor->eventOnMoveEnd();
}
/// It is where it was going; the rest follows when it is back.
void elevatorSystem::switchedOff() {
    elevatorMovement.stop();
    if (std::exchange(moving, false)) {
        object().transform.setLocalPose(destination.place, destination.turn);
        arrived = true;
    }
    setAllPlayersParent(nullptr);
    passengersInfoList.clear();
    cabin.clear();
    inside = false;
}

// Who is in it

void elevatorSystem::triggerEntered(ref<collider> c) {
    const ref<sceneObject> who = &c->object();
    const bool isPlayer = who->hasTag("Player");
    if (!(isPlayer || who->hasTag("friend")) || !occupants::isIn(object(), c)) return;
    if (!cabin.enter(c, who) || !isPlayer) return;
    addPassenger(&who->transform);
    inside = true;
    setPlayerParent(&object().transform, &who->transform);
}
void elevatorSystem::triggerLeft(ref<collider> c) {
    const ref<sceneObject> who = &c->object();
    if (!occupants::isIn(object(), c) && cabin.leave(c)) leave(who);
}
void elevatorSystem::leave(const ref<sceneObject>& who) {
    const ref<transform> passenger = who ? ref<transform>(&who->transform) : nullptr;
    setPlayerParent(nullptr, passenger);
    removePassenger(passenger);
    inside = !passengersInfoList.empty();
    const bool isOpen = insideElevatorDoorSystem && !insideElevatorDoorSystem->isDoorClosed();
    if (!cabin.empty() || moving || closingDoors || !isOpen) return;       // behind the last one: the others want to get out, too
    openingDoors = false;
    setDoors(false);
}
