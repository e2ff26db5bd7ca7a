#include "devices/world/teleportationPlatform.h"
#include "blocks/on.h"
#include "character/gravity/setGravity.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

void teleportationPlatform::start() { if (platformToMove) platformToMoveManager = platformToMove->object().get<teleportationPlatform>(); }

// Who is on it: the one who came first, until he has left

void teleportationPlatform::noteWhoIsInside() {
    const auto all = inside.all();
    objectInside = all.empty() ? nullptr : all.front();
}
void teleportationPlatform::frame() { if (!inside.takeGone(&object()).empty()) noteWhoIsInside(); }
void teleportationPlatform::triggerEntered(ref<collider> c) {
    const ref<sceneObject> who = &c->object();
    if ((checkIfPlayer && !who->hasTag("Player")) || !who->get<rigidBody>()) return;
    if (inside.enter(c, who)) noteWhoIsInside();
}
void teleportationPlatform::triggerLeft(ref<collider> c) { if (inside.leave(c)) noteWhoIsInside(); }
void teleportationPlatform::switchedOff() {
    inside.clear();
    noteWhoIsInside();
}

void teleportationPlatform::activateTeleport() {
    if (!objectInside || !platformToMoveManager) return;
    platformToMoveManager->sendObject(objectInside);
    if (callEventOnTeleport && (!eventCalled || callEventOnEveryTeleport)) eventOnTeleport();
    eventCalled = true;
}

/// How far a thing reaches below its own middle.
static float depthOf(const sceneObject& thing, vector3 up) {
    const auto shape = thing.get<collider>();
    if (!shape) return 0;
    const bounds box = shape->box();
    // Along a direction n a box reaches |n| · half its size to either side, as in the separating axis test.
    const float half = dot({std::fabs(up.x), std::fabs(up.y), std::fabs(up.z)}, box.halfSize);
    return std::max(dot(thing.transform.position() - box.center, up) + half, 0.f);
}
void teleportationPlatform::sendObject(ref<sceneObject> body) {
    const transform& self = object().transform;
    const vector3 up = self.up();
    rayHit ground;
    if (body && findSolid(self.position() + up * 2, -up, ground, endless, layermask, {&body->transform, objectInside ? &objectInside->transform : nullptr})) {
        transform& sent = body->transform;
        rotation facing = sent.rotation();
        if (setObjectRotation && objectRotationTransform) {
            const float turn = signedAngle(sent.forward(), objectRotationTransform->forward(), sent.up());
            facing = setFullObjectRotation ? objectRotationTransform->rotation() : rotation::about(sent.up(), turn) * facing;
        }
        const auto character = body->get<playerController>();
        if (character && setGravityDirection && setGravityManager) facing = rotation::between(facing * vector3::up, up) * facing;  // its floor may be a wall
        gameManager::leavePlace(body);
        gameManager::placeCharacter(body, ground.point + up * (character ? 0 : depthOf(*body, up)), facing);
        objectInside = body;
    }
    const auto shape = on<collider>(objectInside);
    if (setGravityDirection && setGravityManager && shape) setGravityManager->checkTriggerType(shape, true);
}
