#include "devices/world/putObjectSystem.h"
#include "core/MVX_Utils.h"
#include "devices/world/objectToPlaceSystem.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

void putObjectSystem::start() {
    if (!mainTrigger) mainTrigger = object().get<collider>();
    if (!mainAudioSource) mainAudioSource = object().get<soundSource>();
}

// Who comes

void putObjectSystem::triggerEntered(ref<collider> c) {
    inside.enter(c, canBeDragged(&c->object()));
    checkTriggerInfo(true, &c->object());
}
void putObjectSystem::triggerLeft(ref<collider> c) { if (inside.leave(c)) checkTriggerInfo(false, &c->object()); }

ref<sceneObject> putObjectSystem::canBeDragged(ref<sceneObject> objectToCheck) {
    if (!objectToCheck) return nullptr;
    if (useCertainObjectToPlace)
        return certainObjectToPlace && objectToCheck->transform.isSameOrBelow(&certainObjectToPlace->transform) ? certainObjectToPlace : nullptr;
    const auto its = objectToCheck->getAbove<objectToPlaceSystem>();
    return its && its->objectName == objectNameToPlace ? ref<sceneObject>(&its->object()) : nullptr;
}
void putObjectSystem::checkTriggerInfo(bool isEnter, ref<sceneObject> objectToCheck) {
    const auto thing = objectPlaced ? nullptr : canBeDragged(objectToCheck);
    if (!thing) return;
    if (!isEnter) {
        lastTimeObjectRemoved.set();
        logInformation("updating last time", this);
        if (thing != currentObjectPlaced) return;
        currentObjectPlaced = nullptr;
        objectInsideTrigger = false;
        if (const auto left = inside.all(); !left.empty()) take(left.back());
        return;
    }
    if (thing == lastObjectPlaced && !lastTimeObjectRemoved.isOver(minWaitToPutSameObjectAgain)) {
        if (updateTriggerStateAfterWait) pausePutObject();
        return logInformation("same object to soon, pausing", this);
    }
    take(thing);
}
void putObjectSystem::take(const ref<sceneObject>& thing) {
    currentObjectPlaced = lastObjectPlaced = thing;
    wasNextDoor = false;
    currentObjectToPlaceSystem = thing->getOrAdd<objectToPlaceSystem>();       // a certain thing may have come without one
    objectInsideTrigger = true;
    if (!useRotationLimit && !usePositionLimit) checkIfCanBePlaced(false);
}
routine putObjectSystem::putAgain() {
    co_await seconds(minWaitToPutSameObjectAgain);
    if (!mainTrigger) co_return;
    mainTrigger->setEnabled(false);
    mainTrigger->setEnabled(true);
}

void putObjectSystem::frame() {
    goOn();
    if (currentObjectPlaced.isLost()) return removeObject();
    if (!objectInsideTrigger || !currentObjectPlaced || !currentObjectToPlaceSystem) return;
    if (!objectPlaced) {
        if (!currentObjectPlaced->isActiveInScene()) objectInsideTrigger = false;      // it comes in anew when it wakes
        else if (standsRight(currentObjectPlaced->transform)) checkIfCanBePlaced(false);
    } else if (checkingIfObjectIsRemoved && placeToPutObject) {
        if (distance(currentObjectPlaced->transform.position(), placeToPutObject->position()) > minDistanceToRemoveObject) removeObject();
        else if (!currentObjectToPlaceSystem->isObjectInGrabbedState()) checkIfCanBePlaced(true);
    }
}

// In

/// Zones of neighbours overlap: what one of them holds is not drawn out by another.
bool putObjectSystem::isNextDoor() {
    const auto& its = currentObjectToPlaceSystem;
    if (!its) return false;
    if (its->objectPlaced && its->currentPutObjectSystem && its->currentPutObjectSystem != this) wasNextDoor = true;
    else if (!its->isObjectInGrabbedState()) wasNextDoor = false;
    return wasNextDoor;
}
void putObjectSystem::checkIfCanBePlaced(bool objectPlacedPreviously) {
    if (!currentObjectPlaced || !placeToPutObject || (isWaitingForOthers() && !objectPlacedPreviously)) return;
    if (isNextDoor()) return objectPlacedPreviously ? removeObject() : void();
    objectPlaced = true;
    checkingIfObjectIsRemoved = false;
    moveObjectToPlace(objectPlacedPreviously);
}
/// Out of the hands first: they give back what they found, and only then is it the slot's.
void putObjectSystem::moveObjectToPlace(bool objectPlacedPreviously) {
    stopMoveObjectToPlaceRoutine();
    stopPausePutObjectRoutine();
    const auto thing = currentObjectPlaced;
    const auto its = currentObjectToPlaceSystem;
    MVX_Utils::checkDropObject(thing);
    if (!thing || !its || !placeToPutObject) return;
    if (const auto body = thing->get<rigidBody>()) body->setKinematic(true);
    its->assignPutObjectSystem(this);
    its->setObjectPlaceState(true);
    tellsOfRemoval = its->canObjectCanCallRemovedEvent();
    if (disableObjectOnceIsPlaced) {
        its->setObjectToPlacedEnabledState(false);
        if (const auto forHands = thing->get<grabPhysicalObjectSystem>()) forHands->disableGrabPhysicalObject();
        disableObjectPlacedFromGrab();
    }
    thing->transform.setParent(placeToPutObject);
    const bool isTold = !objectPlacedPreviously && its->canObjectCanCallPlacedEvent();
    bring(thing, placeToPutObject, isTold && waitToObjectPlacedToCallEvent);
    if (isTold && useSoundEffectOnObjectPlaced) playSound(soundEffectOnObjectPlaced);
    if (isTold && !waitToObjectPlacedToCallEvent) objectPlacedEvent();
}

// Out

void putObjectSystem::removePlacedObject() {
    if (useLimitToCheckIfObjectRemoved) checkingIfObjectIsRemoved = true;
    else removeObject();
}
/// Late, perhaps: what a hand has hung elsewhere by then stays there.
void putObjectSystem::removeObject() {
    stopMoveObjectToPlaceRoutine();
    const auto thing = std::exchange(currentObjectPlaced, nullptr);
    const auto its = std::exchange(currentObjectToPlaceSystem, nullptr);
    const bool wasPlaced = std::exchange(objectPlaced, false);
    objectInsideTrigger = checkingIfObjectIsRemoved = false;
    if (its && its->currentPutObjectSystem == this) {
        its->assignPutObjectSystem(nullptr);
        its->setObjectPlaceState(false);
    }
    if (thing && placeToPutObject && thing->transform.parent() == placeToPutObject) thing->transform.setParent({});
    if (!wasPlaced || !(its ? its->canObjectCanCallRemovedEvent() : tellsOfRemoval)) return;
    if (useSoundEffectOnObjectRemoved) playSound(soundEffectOnObjectRemoved);
    objectRemovedEvent();
}

void putObjectSystem::playSound(ref<soundClip> soundToPlay) { if (mainAudioSource) mainAudioSource->playOnce(soundToPlay); }
void putObjectSystem::disableObjectPlacedFromGrab() { if (currentObjectPlaced) currentObjectPlaced->setTag("Untagged"); }
