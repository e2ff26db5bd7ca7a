#include "melee/grab/dragObjectSystem.h"
#include "blocks/on.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

void dragObjectSystem::setCurrentPlayer(ref<sceneObject> newPlayer) {
    const ref<transform> next = newPlayer ? &newPlayer->transform : nullptr;
    if (objectGrabbed && next != currentPlayerTransform) lose();       // who held it is freed before the next one takes it
    currentPlayerTransform = next;
    playerInput = on<playerInputManager>(newPlayer);
}
void dragObjectSystem::grabObject() {
    if (!currentPlayerTransform || objectGrabbed) return;
    objectGrabbed = true;
    centerOfMass = mainRigidbody->centerOfMass();
    mainRigidbody->setCenterOfMass(centerOfMass - object().transform.directionToLocal(currentPlayerTransform->up() * (halfHeight() * 0.8f)));     // held low, it does not trip over edges
    translateObjectToGrabPosition();
}
void dragObjectSystem::dropObject() {
    if (!std::exchange(objectGrabbed, false)) return;
    adjustingObjectPosition = false;
    if (obstacleFound) setObstacleFoundState(false);
    mainRigidbody->setCenterOfMass(centerOfMass);
    mainRigidbody->setVelocity({});                     // too heavy to slide on
    mainRigidbody->setAngularVelocity({});
    if (obstacleTrigger) obstacleTrigger->object().transform.setLocalPosition({});
}
float dragObjectSystem::halfHeight() const {
    const auto shape = object().get<collider>();
    const vector3 up = currentPlayerTransform->up();
    return shape ? dot(shape->box().halfSize, {std::fabs(up.x), std::fabs(up.y), std::fabs(up.z)}) : 0;
}
void dragObjectSystem::setObstacleFoundState(bool state) {
    obstacleFound = state;
    mainRigidbody->setKinematic(state);
}
void dragObjectSystem::switchedOff() { if (objectGrabbed) lose(); }
void dragObjectSystem::lose() {
    dropObject();
    if (!world().isClosing()) eventOnFarFromObject();
}

void dragObjectSystem::translateObjectToGrabPosition() {
    const transform& thing = object().transform;
    const vector3 up = currentPlayerTransform->up(), away = thing.position() - currentPlayerTransform->position();
    side = std::fabs(dot(thing.forward(), up)) < 0.7f ? vector3::forward : vector3::up;     // it may lie on its face
    extraAngle = 90.f * roundToInt(signedAngle(projectOnPlane(away, up), facing(), up) / 90);
    course = glide::atSpeed(length(away), adjustObjectPositionSpeed);
    adjustingObjectPosition = true;
}

void dragObjectSystem::step() {
    if (!objectGrabbed) return;
    isLost() ? lose() : dragObject();
}
bool dragObjectSystem::isLost() const {
    if (!currentPlayerTransform || !currentPlayerTransform->object().isActiveInScene()) return true;
    const auto walker = currentPlayerTransform->object().get<playerController>();
    const auto state = object().get<grabbedObjectState>();         // somebody else has lifted it
    const bool isLed = walker && (walker->usedByAI || !walker->canPlayerRagdollMove());
    return isLed || (state && state->grabbed);
}
void dragObjectSystem::dragObject() {
    const auto walker = currentPlayerTransform->object().get<playerController>();
    const auto ground = walker ? walker->getCurrentSurfaceBelowPlayer() : nullptr;
    if (ground && ground->transform.isSameOrBelow(&object().transform)) return;     // nobody drags himself along
    const vector3 way = wayToHoldTarget();
    if (adjustingObjectPosition) {
        moveBody(way, course.share());
        if (length(way) >= 0.01f && !course.isLate()) return;
        adjustingObjectPosition = false;
        if (length(way) >= minDistanceToDropObject) return lose();  // something keeps it
        if (playerDragPosition) playerDragPosition->setPosition(currentPlayerTransform->position());
        return;
    }
    placeProbe();
    if (!obstacleFound) moveBody(way, dragObjectSpeed * frameTime());
    if (!playerDragPosition) return;
    playerDistance = distance(playerDragPosition->position(), currentPlayerTransform->position());
    if (playerDistance >= minDistanceToDropObject) eventOnFarFromObject();
}
vector3 dragObjectSystem::facing() const { return projectOnPlane(object().transform.directionToWorld(side), currentPlayerTransform->up()); }
vector3 dragObjectSystem::wayAround() const {
    const vector3 up = currentPlayerTransform->up(), away = projectOnPlane(object().transform.position() - currentPlayerTransform->position(), up);
    return rotation::about(up, clamp(signedAngle(away, currentPlayerTransform->forward(), up), -30, 30)) * normalized(away);
}
vector3 dragObjectSystem::wayToHoldTarget() const {
    const vector3 target = currentPlayerTransform->position() + wayAround() * distanceToPlayer;
    const vector3 way = projectOnPlane(target - object().transform.position(), currentPlayerTransform->up());
    return way - withLengthAtMost(way, 0.1f);           // it need not follow each little move
}
void dragObjectSystem::moveBody(vector3 way, float share) {
    constexpr float mostSpeed = 6;                      // as he turns away, or it comes free from behind a corner
    const vector3 up = currentPlayerTransform->up();
    const float rate = clamp01(share) / frameTime(), turn = signedAngle(facing(), rotation::about(up, extraAngle) * wayAround(), up) * degreesToRadians;
    mainRigidbody->setVelocity(withLengthAtMost(way * rate, mostSpeed) + project(mainRigidbody->velocity(), up));
    mainRigidbody->setAngularVelocity(projectOnPlane(mainRigidbody->angularVelocity(), up) + up * (turn * rate));
}
void dragObjectSystem::placeProbe() {
    if (!obstacleTrigger) return;
    const vector2 axis = playerInput ? playerInput->getPlayerMovementAxis() : vector2();
    const vector3 objectDirection = currentPlayerTransform->directionToWorld({axis.x, 0, axis.y});
    transform& probe = obstacleTrigger->object().transform;
    if (lengthSquared(objectDirection) > 0) probe.setPosition(object().transform.position() + normalized(objectDirection) * checkObstacleRaycastDistance);
    else probe.setLocalPosition({});
}
