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
    candidates.enter(c, canBeDragged(&c->object()));
    checkTriggerInfo(true, &c->object());
}

void putObjectSystem::triggerLeft(ref<collider> c) {
    if (candidates.leave(c)) checkTriggerInfo(false, &c->object());
}

ref<sceneObject> putObjectSystem::canBeDragged(ref<sceneObject> objectToCheck) {
    if (!objectToCheck) return nullptr;
    if (useCertainObjectToPlace)
        return certainObjectToPlace && objectToCheck->transform.isSameOrBelow(&certainObjectToPlace->transform) ? certainObjectToPlace
                                                                                                                : nullptr;
    const auto placeable = objectToCheck->getAbove<objectToPlaceSystem>();
    return placeable && placeable->objectName == objectNameToPlace ? ref<sceneObject>(&placeable->object()) : nullptr;
}

void putObjectSystem::checkTriggerInfo(bool isEnter, ref<sceneObject> objectToCheck) {
    const auto object = objectPlaced ? nullptr : canBeDragged(objectToCheck);
    if (!object) return;
    if (!isEnter) {
        lastTimeObjectRemoved.setToNow();
        logInformation("updating last time", this);
        if (object != currentObjectPlaced) return;
        currentObjectPlaced = nullptr;
        objectInsideTrigger = false;
        if (const auto remaining = candidates.all(); !remaining.empty()) adoptCandidate(remaining.back());
        return;
    }
    if (object == lastObjectPlaced && !lastTimeObjectRemoved.hasElapsed(minWaitToPutSameObjectAgain)) {
        if (updateTriggerStateAfterWait) pausePutObject();
        return logInformation("same object to soon, pausing", this);
    }
    adoptCandidate(object);
}

void putObjectSystem::adoptCandidate(const ref<sceneObject>& object) {
    currentObjectPlaced = lastObjectPlaced = object;
    takenFromOtherSlot = false;
    currentObjectToPlaceSystem = object->getOrAdd<objectToPlaceSystem>();  // a certain thing may have come without one
    objectInsideTrigger = true;
    if (!useRotationLimit && !usePositionLimit) checkIfCanBePlaced(false);
}

routine putObjectSystem::retriggerAfterWait() {
    co_await seconds(minWaitToPutSameObjectAgain);
    if (!mainTrigger) co_return;
    mainTrigger->setEnabled(false);
    mainTrigger->setEnabled(true);
}

void putObjectSystem::frame() {
    resumeInterruptedGlide();
    if (currentObjectPlaced.isLost()) return removeObject();
    if (!objectInsideTrigger || !currentObjectPlaced || !currentObjectToPlaceSystem) return;
    if (!objectPlaced) {
        if (!currentObjectPlaced->isActiveInScene()) objectInsideTrigger = false;  // it comes in anew when it wakes
        else if (checkLimits(currentObjectPlaced->transform)) checkIfCanBePlaced(false);
    } else if (checkingIfObjectIsRemoved && placeToPutObject) {
        if (distance(currentObjectPlaced->transform.position(), placeToPutObject->position()) > minDistanceToRemoveObject) removeObject();
        else if (!currentObjectToPlaceSystem->isObjectInGrabbedState()) checkIfCanBePlaced(true);
    }
}

// In

/// Zones of neighbours overlap: what one of them holds is not drawn out by another.
bool putObjectSystem::belongsToOtherSlot() {
    const auto& placeable = currentObjectToPlaceSystem;
    if (!placeable) return false;
    if (placeable->objectPlaced && placeable->currentPutObjectSystem && placeable->currentPutObjectSystem != this)
        takenFromOtherSlot = true;
    else if (!placeable->isObjectInGrabbedState()) takenFromOtherSlot = false;
    return takenFromOtherSlot;
}

void putObjectSystem::checkIfCanBePlaced(bool objectPlacedPreviously) {
    if (!currentObjectPlaced || !placeToPutObject || (isWaitingForOtherObjects() && !objectPlacedPreviously)) return;
    if (belongsToOtherSlot()) return objectPlacedPreviously ? removeObject() : void();
    objectPlaced = true;
    checkingIfObjectIsRemoved = false;
    moveObjectToPlace(objectPlacedPreviously);
}

/// Dropped first: the hands restore its body as it was, and only then the slot changes it.
void putObjectSystem::moveObjectToPlace(bool objectPlacedPreviously) {
    stopMoveObjectToPlaceRoutine();
    stopPausePutObjectRoutine();
    const auto object = currentObjectPlaced;
    const auto placeable = currentObjectToPlaceSystem;
    MVX_Utils::checkDropObject(object);
    if (!object || !placeable || !placeToPutObject) return;
    if (const auto body = object->get<rigidBody>()) body->setKinematic(true);
    placeable->assignPutObjectSystem(this);
    placeable->setObjectPlaceState(true);
    raisesRemovedEvent = placeable->canObjectCanCallRemovedEvent();
    if (disableObjectOnceIsPlaced) {
        placeable->setObjectToPlacedEnabledState(false);
        if (const auto grabbable = object->get<grabPhysicalObjectSystem>()) grabbable->disableGrabPhysicalObject();
        disableObjectPlacedFromGrab();
    }
    object->transform.setParent(placeToPutObject);
    const bool raisesPlacedEvent = (!objectPlacedPreviously || isPlacedEventDue) && placeable->canObjectCanCallPlacedEvent();
    startGlide(object, placeToPutObject, raisesPlacedEvent && waitToObjectPlacedToCallEvent);
    if (raisesPlacedEvent && useSoundEffectOnObjectPlaced) playSound(soundEffectOnObjectPlaced);
    if (raisesPlacedEvent && !waitToObjectPlacedToCallEvent) objectPlacedEvent();
}

// Out

void putObjectSystem::removePlacedObject() {
    if (!useLimitToCheckIfObjectRemoved) return removeObject();
    stopMoveObjectToPlaceRoutine();  // it may be on its way in
    checkingIfObjectIsRemoved = true;
}

/// This may come late: what has got another parent by then keeps it.
void putObjectSystem::removeObject() {
    stopMoveObjectToPlaceRoutine();
    const auto object = std::exchange(currentObjectPlaced, nullptr);
    const auto placeable = std::exchange(currentObjectToPlaceSystem, nullptr);
    const bool wasPlaced = std::exchange(objectPlaced, false) && !std::exchange(isPlacedEventDue, false);
    objectInsideTrigger = checkingIfObjectIsRemoved = false;
    if (placeable && placeable->currentPutObjectSystem == this) {
        placeable->assignPutObjectSystem(nullptr);
        placeable->setObjectPlaceState(false);
    }
    if (object && placeToPutObject && object->transform.parent() == placeToPutObject) object->transform.setParent({});
    if (!wasPlaced || !(placeable ? placeable->canObjectCanCallRemovedEvent() : raisesRemovedEvent)) return;
    if (useSoundEffectOnObjectRemoved) playSound(soundEffectOnObjectRemoved);
    objectRemovedEvent();
}

void putObjectSystem::playSound(ref<soundClip> soundToPlay) {
    if (mainAudioSource) mainAudioSource->playOnce(soundToPlay);
}

void putObjectSystem::disableObjectPlacedFromGrab() {
    if (currentObjectPlaced) currentObjectPlaced->setTag("Untagged");
}
