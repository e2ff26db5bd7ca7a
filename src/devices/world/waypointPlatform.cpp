#include "devices/world/waypointPlatform.h"
#include "blocks/getFrom.h"
#include "blocks/reparent.h"
#include "devices/core/deviceStringAction.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/rules.h"

static const advice platforms[] = {
        {[](const waypointPlatform& platform) { return !platform.wayPoints.empty() && platform.movementSpeed <= 0; },
                "it stands still: say its movementSpeed"}};

/// A loaded game, or the event that wakes it, may send it off before its first frame.
void waypointPlatform::created() {
    if (!platformTransform) platformTransform = &object().transform;
    if (!deviceStringActionManager) deviceStringActionManager = object().get<deviceStringAction>();
    forwardPath = inversePath = wayPoints;
    std::reverse(inversePath.begin(), inversePath.end());
}

void waypointPlatform::start() {
    if (platformActive && !stopIfPlayerOutside && !useJustToMovePlatform) checkMovementRoutine(true);
}

// Setting out and stopping

void waypointPlatform::stopPlatformMovement() {
    isTravelling = false;
    movement.stop();
}

void waypointPlatform::checkMovementRoutine(bool play) {
    stopPlatformMovement();
    if (!platformActive) return;
    if (mirrorPlatformMovement && platformToMirror) {
        platformToMirror->setMirroringPlatformActiveState(play);
        storeMirrorStart();
        settingPositionOnMirrorPlatflorm = play;
    }
    isTravelling = play;
    if (play) movement = moveThroughWayPoints();
}

std::vector<ref<transform>> waypointPlatform::remainingPath(const std::vector<ref<transform>>& path) const {
    return {path.begin() + clamp(currentPlatformIndex, 0, static_cast<int>(path.size())), path.end()};
}

void waypointPlatform::activatePlatformMovement() {
    if (currentPath.empty()) requestedPath = currentPath = remainingPath(forwardPath);
    checkMovementRoutine(true);
}

void waypointPlatform::activetMovementByButton() {
    activateMovementForward = !activateMovementForward;
    requestedPath = currentPath = remainingPath(activateMovementForward ? forwardPath : inversePath);
    setDeviceStringActionState(activateMovementForward);
    checkMovementRoutine(true);
}

void waypointPlatform::setDeviceStringActionState(bool state) {
    if (deviceStringActionManager) deviceStringActionManager->changeActionName(state);
}

void waypointPlatform::disablePlatform() {
    stopPlatformMovement();
    platformActive = false;
    releaseRiders();
    if (const auto zone = object().get<collider>()) zone->setEnabled(false);
    setEnabled(false);
}

/// Its way goes on when it is back; whoever was on it is free.
void waypointPlatform::switchedOff() {
    movement.stop();
    if (stopIfPlayerOutside) isTravelling = false;
    releaseRiders();
}

void waypointPlatform::switchedOn() {
    if (isTravelling) movement = moveThroughWayPoints();
}

void waypointPlatform::addObjectDetectedBelow(ref<sceneObject> objectToCheck) {
    std::erase_if(objectsDetectedBelowList, [](const auto& o) { return !o; });
    if (!objectToCheck || contains(objectsDetectedBelowList, objectToCheck)) return;
    if (!contains(tagToCheckBelow, objectToCheck->tag()) && !objectToCheck->get<rigidBody>()) return;
    objectsDetectedBelowList.push_back(objectToCheck);
    currentPlatformIndex = 0;
    checkMovementRoutine(true);
}

// The way

/// One that goes where it is told keeps to that, and repeats it.
void waypointPlatform::choosePath(bool isFirstPass) {
    if (!useJustToMovePlatform) currentPath = remainingPath(moveInCircles || movingForward ? forwardPath : inversePath);
    else if (!isFirstPass) currentPath = requestedPath;
}

/// What a frame has left when a mark is reached counts for the next one, so that it keeps time at any frame rate.
routine waypointPlatform::moveThroughWayPoints() {
    float spareTime = 0;
    for (bool isFirstPass = true; isFirstPass || repeatWaypoints; isFirstPass = false) {
        choosePath(isFirstPass);
        if (currentPath.empty()) break;
        const bool isAlreadyThere =
                !isFirstPass && currentPath.size() > 1 && currentPath.front() == currentWaypoint;  // it waits for the next
        spareTime -= isAlreadyThere ? 0 : waitTimeBetweenPoints;
        do {  // at least once: marks that all stand in one place would never end
            co_await nextFrame();
            spareTime += frameTime();
        } while (spareTime < 0);
        while (!currentPath.empty()) {
            currentWaypoint = currentPath.front();
            while (!tryReachWaypoint(spareTime)) {
                co_await nextFrame();
                spareTime = frameTime();
            }
            if (!currentPath.empty()) currentPath.erase(currentPath.begin());
            handleWaypointReached();
            for (spareTime -= currentPath.empty() ? 0 : waitTimeBetweenPoints; spareTime < 0; spareTime += frameTime())
                co_await nextFrame();
        }
    }
    isTravelling = false;
}

/// True when it is there, with the time that is left.
bool waypointPlatform::tryReachWaypoint(float& spareTime) {
    if (!platformTransform || !currentWaypoint) return true;
    const vector3 target = currentWaypoint->position();
    const float remaining = distance(platformTransform->position(), target), step = movementSpeed * spareTime;
    platformTransform->setPose(moveToward(platformTransform->position(), target, step),
            slerp(platformTransform->rotation(), currentWaypoint->rotation(), 1 - std::exp(-step)));
    if (settingPositionOnMirrorPlatflorm && platformToMirror) {
        distanceToMirror = distance(currentPlatformPosition, platformTransform->position());
        platformToMirror->moveMirrored(distanceToMirror);
    }
    if (step < remaining) return false;
    if (remaining > 0) spareTime -= remaining / movementSpeed;
    return true;
}

void waypointPlatform::handleWaypointReached() {
    const int waypointNumber = ++currentPlatformIndex;
    if (waypointNumber >= static_cast<int>(wayPoints.size())) {
        currentPlatformIndex = 0;
        movingForward = !movingForward;
    }
    if (!useEventOnWaypointReached) return;
    for (const auto& e : std::vector(eventOnWaypointReachedList))
        if (e->waypointToReach == waypointNumber) e->eventOnWaypoint();
}

// Two that go alike. Both ways count from where they first began, or the second one would never come back.

void waypointPlatform::storeMirrorStart() {
    if (platformTransform && !std::exchange(hasMirrorStart, true)) currentPlatformPosition = platformTransform->position();
}

void waypointPlatform::setMirroringPlatformActiveState(bool state) {
    if (!mirrorPlatformMovement) return;
    if (!platformTransform) platformTransform = &object().transform;  // the other one may have started first
    mirroringPlatformActive = state;
    storeMirrorStart();
}

void waypointPlatform::moveMirrored(float distance) {
    if (mirroringPlatformActive && platformTransform)
        platformTransform->setPosition(currentPlatformPosition + mirrorMovementDirection * distance);
}

// Who is on it

void waypointPlatform::frame() {
    for (const auto& rider : ridersAboard.removeInactive(&object())) handleRiderLeft(rider);
    if (platformTransform) reattachPassengers(platformTransform);
}

void waypointPlatform::triggerEntered(ref<collider> c) {
    if (useJustToMovePlatform || !platformTransform || !occupants::isInZone(object(), c)) return;
    const ref<sceneObject> colliderObject = &c->object();
    const bool isCharacter = colliderObject->hasTag(playerTag);
    const ref<sceneObject> rider = isCharacter ? colliderObject : occupants::bodyObjectOf(c);  // a car drives on with its wheels first
    if (!isCharacter && (c->isTrigger || rider->hasTag(playerTag))) return;  // what a character has about him goes with him
    const bool isVehicle = !isCharacter && rider->hasTag(vehicleTag);
    if (!isCharacter && !isVehicle && !contains(tagToCheckToMove, rider->tag())) return;
    if (!ridersAboard.enter(c, rider)) return;
    const ref<transform> riderTransform = &rider->transform;
    if (isCharacter) {
        addPassenger(riderTransform);
        setPlayerParent(platformTransform, riderTransform);
        if (stopIfPlayerOutside && passengersInfoList.size() == 1) checkMovementRoutine(true);
    } else if (isVehicle) {
        addVehicle(riderTransform);
        setVehicleParent(platformTransform, riderTransform);
    } else if (const auto grabState = rider->get<grabbedObjectState>(); !grabState || !grabState->isGrabbed()) {
        attachToCarrier(riderTransform, platformTransform);
        cargoList.push_back({riderTransform, riderTransform->parent()});
    }
}

void waypointPlatform::triggerLeft(ref<collider> c) {
    const ref<sceneObject> colliderObject = &c->object(),
                           rider = colliderObject->hasTag(playerTag) ? colliderObject : occupants::bodyObjectOf(c);
    if (!occupants::isInZone(object(), c) && ridersAboard.leave(c)) handleRiderLeft(rider);
}

void waypointPlatform::handleRiderLeft(const ref<sceneObject>& rider) {
    const ref<transform> riderTransform = rider ? ref<transform>(&rider->transform) : nullptr;
    const bool hadPassengers = !passengersInfoList.empty();
    setPlayerParent(nullptr, riderTransform);
    removePassenger(riderTransform);
    setVehicleParent(nullptr, riderTransform);
    removeVehicle(riderTransform);
    for (const cargoInfo& entry : cargoList)
        if (entry.cargo == riderTransform) releaseCargo(entry);
    std::erase_if(cargoList, [&](const cargoInfo& entry) { return !entry.cargo || entry.cargo == riderTransform; });
    if (stopIfPlayerOutside && hadPassengers && passengersInfoList.empty()) checkMovementRoutine(false);
}

/// Somebody may have taken it from there.
void waypointPlatform::releaseCargo(const cargoInfo& entry) {
    if (entry.cargo && entry.cargo->parent() == entry.attachedParent && entry.attachedParent) attachToCarrier(entry.cargo, nullptr);
}

void waypointPlatform::releaseRiders() {
    setAllPlayersParent(nullptr);
    setAllVehiclesParent(nullptr);
    for (const cargoInfo& entry : cargoList) releaseCargo(entry);
    passengersInfoList.clear();
    vehiclesInfoList.clear();
    cargoList.clear();
    ridersAboard.clear();
}
