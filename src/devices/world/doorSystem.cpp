/*
 * Opens and closes a door by moving its leaves toward target poses or by playing a clip. Requests
 * from buttons, visitors, shots and the timer meet in openOrClose, which refuses while the door is
 * locked or disabled and otherwise sets direction and targets; frame then carries the movement on
 * and puts the door to rest. `enter`, `exit` and `moving` describe the movement, while `doorState`
 * keeps the last resting state until it ends. The closed poses have to be read before targets are
 * worked out from them, which is why start does that first.
 */
#include "devices/world/doorSystem.h"
#include "blocks/playForwardOrBack.h"
#include "devices/core/deviceStringAction.h"
#include "devices/world/hologramDoor.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"
#include "weapons/projectiles/projectileSystem.h"
#include "world/map/mapObjectInformation.h"

// Doors that play a clip are left out, as they need no marks, and so are leaves without a mesh.
static bool hasImmovableLeaf(const doorSystem& door) {
    const bool turns = door.movementType == doorSystem::doorMovementType::rotate;
    return door.movementType != doorSystem::doorMovementType::animation && std::ranges::any_of(door.doorsInfo, [&](const auto& leaf) {
        return leaf->doorMesh && !(turns ? leaf->rotatedPosition : leaf->openedPosition);
    });
}

// triggerEntered turns away whoever has no tag in the list, so an empty list lets nobody open it.
static bool opensToNobody(const doorSystem& door) {
    const auto zone = door.object().get<collider>();
    return door.doorTypeInfo == doorSystem::doorType::trigger && door.tagListToOpen.empty() && zone && zone->isTrigger();
}

static const faults doors[] = {
        {[](const doorSystem& door) {
             return !door.useEventOnOpenAndClose && (door.openEvent.hasListener() || door.closeEvent.hasListener());
         },
                "nobody calls its openEvent and closeEvent without \"useEventOnOpenAndClose\": true"},
        {opensToNobody, "it opens to nobody: say to whom in its tagListToOpen, or \"doorTypeInfo\": \"button\" if a switch opens it"},
        {hasImmovableLeaf,
                "a leaf never moves: one that slides needs its openedPosition, one that turns (\"movementType\": \"rotate\") its rotatedPosition"},
};

void doorSystem::created() {
    // What the data already names is kept. The `::` is needed because the member of the same name
    // hides the class.
    if (!soundSource) soundSource = object().get<::soundSource>();
    if (!mapObjectInformationManager) mapObjectInformationManager = object().get<mapObjectInformation>();
    if (!deviceStringActionManager) deviceStringActionManager = object().get<deviceStringAction>();
    if (!mainAnimation) mainAnimation = object().get<clipPlayer>();
    if (!hologramDoorManager && hologram) hologramDoorManager = hologram->get<hologramDoor>();
}

// The leaves of a copy may stand open. If start read their poses again, it would take the open one
// for the closed.
void doorSystem::copiedFrom(const component& original) { knowsClosedPoses = static_cast<const doorSystem&>(original).knowsClosedPoses; }

void doorSystem::readClosedPoses() {
    if (std::exchange(knowsClosedPoses, true)) return;
    for (const auto& leaf : doorsInfo) {
        leaf->openedPositionFound = bool(leaf->openedPosition);
        leaf->rotatedPositionFound = bool(leaf->rotatedPosition);
        if (!leaf->doorMesh) continue;
        leaf->originalPosition = leaf->doorMesh->transform.localPosition();
        leaf->originalRotation = leaf->doorMesh->transform.localRotation();
    }
}

void doorSystem::start() {
    readClosedPoses();
    const bool isOpen = enter || (doorState == doorCurrentState::opened && !exit);  // it may have been opened while its room was off
    setLeafTargets(isOpen);
    // Put at the target directly, not moved there. If the door was opened before its start,
    // `enter` is still set; the next frame finds the leaves arrived and sets it to rest as opened.
    for (const auto& leaf : doorsInfo)
        if (leaf->doorMesh) leaf->doorMesh->transform.setLocalPose(leaf->currentTargetPosition, leaf->currentTargetRotation);
    if (moving && movementType == doorMovementType::animation) playDoorAnimation(enter);
    setDeviceStringActionState(isOpen);
    lastTimeOpened.setToNow();
}

// Opening and closing

void doorSystem::changeDoorsStateByButton() {
    if (moving) return;
    if (isDoorOpened()) closeDoors();
    else openDoors();
}

void doorSystem::openDoors() { openOrClose(true); }

void doorSystem::closeDoors() { openOrClose(false); }

void doorSystem::openOrClose(bool opens) {
    if (disableDoorOpenCloseAction || locked) return;
    // Has to be worked out before setDoorState overwrites the flags. A redundant request still
    // sets the state and calls the events, but makes no sound: a closed door told to close is
    // `closing` until the next frame finds it there.
    const bool isRedundant = opens ? enter || isDoorOpened() : exit || isDoorClosed();
    setDoorState(opens ? phase::opening : phase::closing);
    setDeviceStringActionState(opens);
    if (movementType == doorMovementType::animation) playDoorAnimation(opens);
    else setLeafTargets(opens);
    if (knowsClosedPoses && !isRedundant) playSound(opens ? openSound : closeSound);  // without a sound before its start
    if (useEventOnOpenAndClose) (opens ? openEvent : closeEvent)();
}

void doorSystem::setDoorState(phase s) {
    enter = s == phase::opening;
    exit = s == phase::closing;
    moving = enter || exit;
    // Written only at rest, so a door that is opening still reads as `closed` here, and one that
    // is closing as `opened`.
    if (!moving) doorState = s == phase::opened ? doorCurrentState::opened : doorCurrentState::closed;
    // The time until it closes by itself counts from the end of the opening, not from its
    // beginning.
    if (s == phase::opened) lastTimeOpened.setToNow();
}

void doorSystem::setLeafTargets(bool opens) {
    const bool backward = opensBackward();
    for (const auto& leaf : doorsInfo) {
        // Closed is the starting point for each leaf, so one without the mark for its kind of
        // movement stays closed when the door opens.
        leaf->currentTargetPosition = leaf->originalPosition;
        leaf->currentTargetRotation = leaf->originalRotation;
        if (!opens) continue;
        if (movementType == doorMovementType::translate && leaf->openedPosition)
            leaf->currentTargetPosition = leaf->openedPosition->transform.localPosition();
        if (movementType != doorMovementType::rotate || !leaf->rotatedPosition) continue;
        // These angles replace the closed rotation and are not added to it. Opened backward, 90
        // degrees become -90.
        const vector3 openAngles = leaf->rotatedPosition->transform.localEulerAngles();
        leaf->currentTargetRotation = rotation::fromEuler(backward ? -openAngles : openAngles);
    }
}

bool doorSystem::opensBackward() const {
    if (!rotateInBothDirections) return false;
    const auto present = zoneOccupants.all();
    // who came last may have gone again
    const ref<transform> occupant = present.empty() ? currentPlayerTransform : &present.back()->transform;
    // Positive means in front of the door. With forward at (0, 0, 1), somebody 2 m ahead gives 2
    // and it opens backward; 2 m behind gives -2 and it opens the usual way.
    return occupant && dot(object().transform.forward(), occupant->position() - object().transform.position()) > 0;
}

void doorSystem::playDoorAnimation(bool playForward) {
    if (mainAnimation) playForwardOrBack(*mainAnimation, animationName, playForward);
}

void doorSystem::playSound(const ref<soundClip>& clipSound) {
    if (soundSource) soundSource->playOnce(clipSound);
}

void doorSystem::setDeviceStringActionState(bool state) {
    if (deviceStringActionManager) deviceStringActionManager->changeActionName(state);
}

void doorSystem::frame() {
    // Somebody who was switched off inside the zone may send no exit, so it is looked for here and
    // treated as leaving.
    if (!zoneOccupants.removeInactive(&object()).empty()) handleOccupantLeft();
    if (moving && tryFinishMoving()) setDoorState(enter ? phase::opened : phase::closed);
    // The toggle can only close here, because isDoorOpened has just been true.
    if (closeAfterTime && isDoorOpened() && lastTimeOpened.hasElapsed(timeToClose)) changeDoorsStateByButton();
}

bool doorSystem::tryFinishMoving() {
    if (movementType == doorMovementType::animation) return !mainAnimation || !mainAnimation->isPlaying(animationName);
    bool haveAllArrived = true;
    // `&=` does not stop at the first leaf still under way, so each one gets its step in each
    // frame.
    for (const auto& leaf : doorsInfo) haveAllArrived &= moveLeaf(*leaf);
    return haveAllArrived;
}

bool doorSystem::moveLeaf(singleDoorInfo& leaf) {
    if (!leaf.doorMesh) return true;  // shot to pieces
    transform& t = leaf.doorMesh->transform;
    // At an openSpeed of 9 and a frame of 0.02 seconds this is 0.18: a leaf slides 0.18 m or,
    // times ten, turns 1.8 degrees.
    const float step = openSpeed * frameTime();
    const bool slides = movementType == doorMovementType::translate;  // else it turns; others may do the rest
    // Asked before the step, so the frame in which a leaf reaches its target still returns false
    // and the next one true.
    const bool hasArrived = slides ? t.localPosition() == leaf.currentTargetPosition : t.localRotation() == leaf.currentTargetRotation;
    // Both speeds have to be 0. If setReducedVelocity sets 0 on a door whose data gives a speed,
    // the step is 0 and the leaf stands still instead of jumping to its end.
    const bool atOnce = hasArrived || (openSpeed <= 0 && originalOpenSpeed <= 0);
    if (slides) t.setLocalPosition(atOnce ? leaf.currentTargetPosition : moveToward(t.localPosition(), leaf.currentTargetPosition, step));
    else t.setLocalRotation(atOnce ? leaf.currentTargetRotation : turnToward(t.localRotation(), leaf.currentTargetRotation, step * 10));
    return hasArrived;
}

// Who comes, who goes, who shoots

bool doorSystem::checkIfTagCanOpen(const std::string& tagToCheck) const { return contains(tagListToOpen, tagToCheck); }

void doorSystem::triggerEntered(ref<collider> c) {
    if (!checkIfTagCanOpen(c->object().tag())) return;
    // Entered before the door is opened, since opensBackward looks at the occupants to choose the
    // side.
    zoneOccupants.enter(c, &c->object());
    currentPlayerTransform = &c->object().transform;
    const bool isClosed = doorState == doorCurrentState::closed;
    // Only a door resting open is left alone; one that is closing turns back.
    if (doorTypeInfo == doorType::trigger && (isClosed || moving)) openDoors();
    if (doorTypeInfo == doorType::hologram && isClosed && hologramDoorManager && hologramDoorManager->openOnTrigger) openDoors();
    // The order matters: while the events are switched off, doorFound is not set, so the first
    // visit after they are switched on still counts.
    if (!useEventOnDoorFound || std::exchange(doorFound, true)) return;
    (locked ? eventOnLockedDoorFound : eventOnUnlockedDoorFound)();
}

void doorSystem::triggerLeft(ref<collider> c) {
    if (zoneOccupants.leave(c)) handleOccupantLeft();
}

/// Who went while it was off sent no exit; who is still there comes in anew.
void doorSystem::switchedOn() {
    if (zoneOccupants.empty()) return;
    // Emptied first, or closesBehindLast would find the old occupants and keep the door open.
    zoneOccupants.clear();
    handleOccupantLeft();
}

void doorSystem::handleOccupantLeft() {
    // When one of two leaves, the door stays open with closesBehindLast; without it, it closes
    // although the other is still there.
    if (closesBehindLast && !zoneOccupants.empty()) return;
    const bool closesAgain = doorTypeInfo == doorType::shoot || (doorTypeInfo == doorType::hologram && closeDoorOnTriggerExit);
    if (closesAgain && hologramDoorManager) hologramDoorManager->stopOpenDoor();  // else it would still open, for nobody
    // A button door passes neither test and stays as it is.
    if (doorTypeInfo == doorType::trigger || (!isDoorClosed() && closesAgain)) closeDoors();
}

void doorSystem::doorsShooted(ref<sceneObject> projectile) {
    if (doorTypeInfo != doorType::shoot || !projectile || !projectile->get<projectileSystem>()) return;
    // A shot at an open door starts its waiting time afresh. isDoorOpening is true while the door
    // closes, so a shot then turns it back, and one while it opens changes nothing.
    if (isDoorOpened()) lastTimeOpened.setToNow();
    else if (isDoorOpening() || isDoorClosed()) openDoors();
}

void doorSystem::openOrCloseElevatorDoor() {
    // With a hologram the request goes through it; without one it is a plain toggle, which is
    // ignored while the door moves.
    if (hologramDoorManager) hologramDoorManager->openHologramDoorByExternalInput();
    else changeDoorsStateByButton();
}
