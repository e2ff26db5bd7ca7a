#include "devices/world/waypointPlatform.h"
#include "blocks/on.h"
#include "blocks/riding.h"
#include "devices/core/deviceStringAction.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/rules.h"

static const advice platforms[] = {{[](const waypointPlatform& its) { return !its.wayPoints.empty() && its.movementSpeed <= 0; }, "it stands still: say its movementSpeed"}};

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
    travels = false;
    movement.stop();
}
void waypointPlatform::checkMovementRoutine(bool play) {
    stopPlatformMovement();
    if (!platformActive) return;
    if (mirrorPlatformMovement && platformToMirror) {
        platformToMirror->setMirroringPlatformActiveState(play);
        noteMirrorStart();
        settingPositionOnMirrorPlatflorm = play;
    }
    travels = play;
    if (play) movement = moveThroughWayPoints();
}
std::vector<ref<transform>> waypointPlatform::fromHere(const std::vector<ref<transform>>& path) const {
    return {path.begin() + clamp(currentPlatformIndex, 0, static_cast<int>(path.size())), path.end()};
}
void waypointPlatform::activatePlatformMovement() {
    if (currentPath.empty()) wantedPass = currentPath = fromHere(forwardPath);
    checkMovementRoutine(true);
}
void waypointPlatform::activetMovementByButton() {
    activateMovementForward = !activateMovementForward;
    wantedPass = currentPath = fromHere(activateMovementForward ? forwardPath : inversePath);
    setDeviceStringActionState(activateMovementForward);
    checkMovementRoutine(true);
}
void waypointPlatform::setDeviceStringActionState(bool state) { if (deviceStringActionManager) deviceStringActionManager->changeActionName(state); }
void waypointPlatform::disablePlatform() {
    stopPlatformMovement();
    platformActive = false;
    freeAll();
    if (const auto zone = object().get<collider>()) zone->setEnabled(false);
    setEnabled(false);
}
/// Its way goes on when it is back; whoever was on it is free.
void waypointPlatform::switchedOff() {
    movement.stop();
    if (stopIfPlayerOutside) travels = false;
    freeAll();
}
void waypointPlatform::switchedOn() { if (travels) movement = moveThroughWayPoints(); }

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
void waypointPlatform::choosePass(bool isFirst) {
    if (!useJustToMovePlatform) currentPath = fromHere(moveInCircles || movingForward ? forwardPath : inversePath);
    else if (!isFirst) currentPath = wantedPass;
}
/// What a frame has left when a mark is reached counts for the next one, so that it keeps time at any frame rate.
routine waypointPlatform::moveThroughWayPoints() {
    float spare = 0;
    for (bool isFirst = true; isFirst || repeatWaypoints; isFirst = false) {
        choosePass(isFirst);
        if (currentPath.empty()) break;
        const bool turnsHere = !isFirst && currentPath.size() > 1 && currentPath.front() == currentWaypoint;     // it waits for the next
        spare -= turnsHere ? 0 : waitTimeBetweenPoints;
        do {                                           // at least once: marks that all stand in one place would never end
            co_await nextFrame();
            spare += frameTime();
        } while (spare < 0);
        while (!currentPath.empty()) {
            currentWaypoint = currentPath.front();
            while (!advance(spare)) {
                co_await nextFrame();
                spare = frameTime();
            }
            if (!currentPath.empty()) currentPath.erase(currentPath.begin());
            reach();
            for (spare -= currentPath.empty() ? 0 : waitTimeBetweenPoints; spare < 0; spare += frameTime()) co_await nextFrame();
        }
    }
    travels = false;
}
/// True when it is there, with the time that is left.
bool waypointPlatform::advance(float& time) {
    if (!platformTransform || !currentWaypoint) return true;
    const vector3 to = currentWaypoint->position();
    const float left = distance(platformTransform->position(), to), way = movementSpeed * time;
    platformTransform->setPose(moveToward(platformTransform->position(), to, way), slerp(platformTransform->rotation(), currentWaypoint->rotation(), 1 - std::exp(-way)));
    if (settingPositionOnMirrorPlatflorm && platformToMirror) {
        distanceToMirror = distance(currentPlatformPosition, platformTransform->position());
        platformToMirror->follow(distanceToMirror);
    }
    if (way < left) return false;
    if (left > 0) time -= left / movementSpeed;
    return true;
}
void waypointPlatform::reach() {
    const int reached = ++currentPlatformIndex;
    if (reached >= static_cast<int>(wayPoints.size())) {
        currentPlatformIndex = 0;
        movingForward = !movingForward;
    }
    if (!useEventOnWaypointReached) return;
    for (const auto& e : std::vector(eventOnWaypointReachedList)) if (e->waypointToReach == reached) e->eventOnWaypoint();
}

// Two that go alike. Both ways count from where they first began, or the second one would never come back.

void waypointPlatform::noteMirrorStart() { if (platformTransform && !std::exchange(mirrorStartNoted, true)) currentPlatformPosition = platformTransform->position(); }
void waypointPlatform::setMirroringPlatformActiveState(bool state) {
    if (!mirrorPlatformMovement) return;
    if (!platformTransform) platformTransform = &object().transform;   // the other one may have started first
    mirroringPlatformActive = state;
    noteMirrorStart();
}
void waypointPlatform::follow(float way) {
    if (mirroringPlatformActive && platformTransform) platformTransform->setPosition(currentPlatformPosition + mirrorMovementDirection * way);
}

// Who is on it

void waypointPlatform::frame() {
    for (const auto& who : aboard.takeGone(&object())) leave(who);
    if (platformTransform) keepPassengersOn(platformTransform);
}
void waypointPlatform::triggerEntered(ref<collider> c) {
    if (useJustToMovePlatform || !platformTransform || !occupants::isIn(object(), c)) return;
    const ref<sceneObject> own = &c->object();
    const bool isCharacter = own->hasTag(playerTag);
    const ref<sceneObject> who = isCharacter ? own : occupants::ownerOf(c);    // a car drives on with its wheels first
    if (!isCharacter && (c->isTrigger || who->hasTag(playerTag))) return;      // what a character has about him goes with him
    const bool isVehicle = !isCharacter && who->hasTag(vehicleTag);
    if (!isCharacter && !isVehicle && !contains(tagToCheckToMove, who->tag())) return;
    if (!aboard.enter(c, who)) return;
    const ref<transform> thing = &who->transform;
    if (isCharacter) {
        addPassenger(thing);
        setPlayerParent(platformTransform, thing);
        if (stopIfPlayerOutside && passengersInfoList.size() == 1) checkMovementRoutine(true);
    } else if (isVehicle) {
        addVehicle(thing);
        setVehicleParent(platformTransform, thing);
    } else if (const auto hold = who->get<grabbedObjectState>(); !hold || !hold->isGrabbed()) {
        ride(thing, platformTransform);
        loads.push_back({thing, thing->parent()});
    }
}
void waypointPlatform::triggerLeft(ref<collider> c) {
    const ref<sceneObject> own = &c->object(), who = own->hasTag(playerTag) ? own : occupants::ownerOf(c);
    if (!occupants::isIn(object(), c) && aboard.leave(c)) leave(who);
}
void waypointPlatform::leave(const ref<sceneObject>& who) {
    const ref<transform> thing = who ? ref<transform>(&who->transform) : nullptr;
    const bool carried = !passengersInfoList.empty();
    setPlayerParent(nullptr, thing);
    removePassenger(thing);
    setVehicleParent(nullptr, thing);
    removeVehicle(thing);
    for (const load& l : loads) if (l.thing == thing) dropLoad(l);
    std::erase_if(loads, [&](const load& l) { return !l.thing || l.thing == thing; });
    if (stopIfPlayerOutside && carried && passengersInfoList.empty()) checkMovementRoutine(false);
}
/// Somebody may have taken it from there.
void waypointPlatform::dropLoad(const load& l) { if (l.thing && l.thing->parent() == l.seat && l.seat) ride(l.thing, nullptr); }
void waypointPlatform::freeAll() {
    setAllPlayersParent(nullptr);
    setAllVehiclesParent(nullptr);
    for (const load& l : loads) dropLoad(l);
    passengersInfoList.clear();
    vehiclesInfoList.clear();
    loads.clear();
    aboard.clear();
}
