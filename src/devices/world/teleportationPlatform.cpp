#include "devices/world/teleportationPlatform.h"
#include "blocks/getFrom.h"
#include "character/gravity/setGravity.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

void teleportationPlatform::start() {
    if (platformToMove) platformToMoveManager = platformToMove->object().get<teleportationPlatform>();
}

// Who is on it: the one who came first, until he has left

void teleportationPlatform::updateObjectInside() {
    const auto all = zoneOccupants.all();
    objectInside = all.empty() ? nullptr : all.front();
}

void teleportationPlatform::frame() {
    if (!zoneOccupants.removeInactive(&object()).empty()) updateObjectInside();
}

void teleportationPlatform::triggerEntered(ref<collider> c) {
    const ref<sceneObject> occupant = &c->object();
    if ((checkIfPlayer && !occupant->hasTag("Player")) || !occupant->get<rigidBody>()) return;
    if (zoneOccupants.enter(c, occupant)) updateObjectInside();
}

void teleportationPlatform::triggerLeft(ref<collider> c) {
    if (zoneOccupants.leave(c)) updateObjectInside();
}

void teleportationPlatform::switchedOff() {
    zoneOccupants.clear();
    updateObjectInside();
}

void teleportationPlatform::activateTeleport() {
    if (!objectInside || !platformToMoveManager) return;
    platformToMoveManager->sendObject(objectInside);
    if (callEventOnTeleport && (!eventCalled || callEventOnEveryTeleport)) eventOnTeleport();
    eventCalled = true;
}

/// How far a thing reaches below its own origin.
static float extentBelowOrigin(const sceneObject& object, vector3 up) {
    const auto shape = object.get<collider>();
    if (!shape) return 0;
    const bounds box = shape->box();
    // Half the box's extent along `up`, as in the separating axis test.
    const float half = dot({std::fabs(up.x), std::fabs(up.y), std::fabs(up.z)}, box.halfSize);
    return std::max(dot(object.transform.position() - box.center, up) + half, 0.f);
}

void teleportationPlatform::sendObject(ref<sceneObject> traveller) {
    const transform& ownTransform = object().transform;
    const vector3 up = ownTransform.up();
    rayHit ground;
    if (traveller
            && findSolid(ownTransform.position() + up * 2, -up, ground, endless, layermask,
                    {&traveller->transform, objectInside ? &objectInside->transform : nullptr})) {
        transform& travellerTransform = traveller->transform;
        rotation facing = travellerTransform.rotation();
        if (setObjectRotation && objectRotationTransform) {
            const float angle = signedAngle(travellerTransform.forward(), objectRotationTransform->forward(), travellerTransform.up());
            facing = setFullObjectRotation ? objectRotationTransform->rotation() : rotation::about(travellerTransform.up(), angle) * facing;
        }
        const auto character = traveller->get<playerController>();
        // its floor may be a wall
        if (character && setGravityDirection && setGravityManager) facing = rotation::between(facing * vector3::up, up) * facing;
        gameManager::prepareTeleport(traveller);
        gameManager::teleport(traveller, ground.point + up * (character ? 0 : extentBelowOrigin(*traveller, up)), facing);
        objectInside = traveller;
    }
    const auto shape = getFrom<collider>(objectInside);
    if (setGravityDirection && setGravityManager && shape) setGravityManager->checkTriggerType(shape, true);
}
