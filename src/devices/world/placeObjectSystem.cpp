#include "devices/world/placeObjectSystem.h"
#include "devices/puzzles/puzzleSystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

ref<sceneObject> placeObjectSystem::canBeDragged(ref<sceneObject> objectToCheck) const {
    return objectToCheck && objectToPlace && objectToCheck->transform.isSameOrBelow(&objectToPlace->transform) ? objectToPlace : nullptr;
}

void placeObjectSystem::triggerEntered(ref<collider> c) {
    const auto object = canBeDragged(&c->object());
    if (!object) return;
    candidates.enter(c, object);
    if (objectPlaced) return;
    objectInsideTrigger = true;
    if (!useRotationLimit && !usePositionLimit) checkIfCanBePlaced();
}

void placeObjectSystem::triggerLeft(ref<collider> c) {
    if (candidates.leave(c) && !objectPlaced) objectInsideTrigger = false;
}

void placeObjectSystem::frame() {
    resumeInterruptedGlide();
    if (objectInsideTrigger && !objectPlaced && objectToPlace && checkLimits(objectToPlace->transform)) checkIfCanBePlaced();
}

void placeObjectSystem::checkIfCanBePlaced() {
    if (!objectToPlace || isWaitingForOtherObjects()) return;
    objectPlaced = true;
    if (puzzleManager) puzzleManager->checkIfObjectGrabbed(objectToPlace);
    if (const auto body = objectToPlace->get<rigidBody>()) body->setKinematic(true);
    moveObjectToPlace();
}

void placeObjectSystem::moveObjectToPlace() { startGlide(objectToPlace, &object().transform, true); }
