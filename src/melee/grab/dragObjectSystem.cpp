/*
 * Lets a character drag a heavy body by setting its speed and spin in each step, without placing
 * the body itself. setCurrentPlayer() has to come before grabObject(), which does nothing without
 * a player. A grab first brings the thing before him, with a limit on the time, and then has it
 * follow until a drop. The centre of mass is lowered for as long as it is held. dropObject() is
 * silent, while drops decided here also raise eventOnFarFromObject.
 */
#include "melee/grab/dragObjectSystem.h"
#include "blocks/getFrom.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

void dragObjectSystem::setCurrentPlayer(ref<sceneObject> newPlayer) {
    const ref<transform> next = newPlayer ? &newPlayer->transform : nullptr;
    if (objectGrabbed && next != currentPlayerTransform) dropAndNotify();  // who held it is freed before the next one takes it
    currentPlayerTransform = next;
    playerInput = getFrom<playerInputManager>(newPlayer);
}

void dragObjectSystem::grabObject() {
    // A second grab is ignored; it would store the lowered centre of mass as the original one.
    if (!currentPlayerTransform || objectGrabbed) return;
    objectGrabbed = true;
    originalCenterOfMass = mainRigidbody->centerOfMass();
    // A box 1 m high has a half height of 0.5, so its centre goes down by 0.4 m along his up,
    // turned into the thing's own axes.
    mainRigidbody->setCenterOfMass(originalCenterOfMass
            - object().transform.directionToLocal(currentPlayerTransform->up()
                    * (halfHeight() * 0.8f)));  // held low, it does not trip over edges
    translateObjectToGrabPosition();
}

void dragObjectSystem::dropObject() {
    if (!std::exchange(objectGrabbed, false)) return;
    adjustingObjectPosition = false;
    // An obstacle has made the body kinematic; that is undone before its speeds are set below.
    if (obstacleFound) setObstacleFoundState(false);
    mainRigidbody->setCenterOfMass(originalCenterOfMass);
    mainRigidbody->setVelocity({});  // too heavy to slide on
    mainRigidbody->setAngularVelocity({});
    if (obstacleTrigger) obstacleTrigger->object().transform.setLocalPosition({});
}

float dragObjectSystem::halfHeight() const {
    const auto shape = object().get<collider>();
    const vector3 up = currentPlayerTransform->up();
    // Half the box's extent along his up, whichever way that points. With half sizes (1, 0.5, 1)
    // and up (0.6, 0.8, 0) it is 0.6 + 0.4 = 1. Without a collider it is 0, and the centre of mass
    // stays where it is.
    return shape ? dot(shape->box().halfSize, {std::fabs(up.x), std::fabs(up.y), std::fabs(up.z)}) : 0;
}

void dragObjectSystem::setObstacleFoundState(bool state) {
    obstacleFound = state;
    mainRigidbody->setKinematic(state);
}

void dragObjectSystem::switchedOff() {
    if (objectGrabbed) dropAndNotify();
}

void dragObjectSystem::dropAndNotify() {
    dropObject();
    if (!world().isClearing()) eventOnFarFromObject();
}

void dragObjectSystem::translateObjectToGrabPosition() {
    const transform& objectTransform = object().transform;
    const vector3 up = currentPlayerTransform->up(), offset = objectTransform.position() - currentPlayerTransform->position();
    // An axis close to his up would leave almost nothing when projected onto the ground, and no
    // angle could be measured from it.
    facingAxis = std::fabs(dot(objectTransform.forward(), up)) < 0.7f ? vector3::forward : vector3::up;  // it may lie on its face
    // The nearest quarter turn is kept, so it squares up by 45 degrees at most: 130 / 90 rounds to
    // 1 and gives 90, -50 / 90 rounds to -1 and gives -90.
    extraAngle = 90.f * roundToInt(signedAngle(projectOnPlane(offset, up), objectFacing(), up) / 90);
    easing = easedMove::atSpeed(length(offset), adjustObjectPositionSpeed);
    adjustingObjectPosition = true;
}

void dragObjectSystem::step() {
    if (!objectGrabbed) return;
    mustDrop() ? dropAndNotify() : dragObject();
}

bool dragObjectSystem::mustDrop() const {
    if (!currentPlayerTransform || !currentPlayerTransform->object().isActiveInScene()) return true;
    const auto controller = currentPlayerTransform->object().get<playerController>();
    const auto state = object().get<grabbedObjectState>();  // somebody else may hold it
    const bool cannotDrag = controller && (controller->usedByAI || !controller->canPlayerRagdollMove());
    return cannotDrag || (state && state->grabbed);
}

void dragObjectSystem::dragObject() {
    const auto controller = currentPlayerTransform->object().get<playerController>();
    const auto ground = controller ? controller->getCurrentSurfaceBelowPlayer() : nullptr;
    if (ground && ground->transform.isSameOrBelow(&object().transform)) return;  // nobody drags himself along
    const vector3 offset = offsetToHoldPoint();
    if (adjustingObjectPosition) {
        moveDraggedBody(offset, easing.nextLerpFactor());
        // The way in ends when it has arrived or its time is up. The offset already lacks 0.1 m,
        // so arrived means within about 0.11 m of the hold point.
        if (length(offset) >= 0.01f && !easing.isOverdue()) return;
        adjustingObjectPosition = false;
        if (length(offset) >= minDistanceToDropObject) return dropAndNotify();  // something keeps it
        // Marks where he stands now; from the next step on his distance to this mark tells whether
        // he has lost the thing.
        if (playerDragPosition) playerDragPosition->setPosition(currentPlayerTransform->position());
        return;
    }
    moveObstacleTrigger();
    if (!obstacleFound) moveDraggedBody(offset, dragObjectSpeed * frameTime());
    if (!playerDragPosition) return;
    playerDistance = distance(playerDragPosition->position(), currentPlayerTransform->position());
    // This only tells; the thing stays grabbed until a listener drops it or mustDrop() does.
    if (playerDistance >= minDistanceToDropObject) eventOnFarFromObject();
}

vector3 dragObjectSystem::objectFacing() const {
    return projectOnPlane(object().transform.directionToWorld(facingAxis), currentPlayerTransform->up());
}

vector3 dragObjectSystem::holdDirection() const {
    const vector3 up = currentPlayerTransform->up(),
                  offset = projectOnPlane(object().transform.position() - currentPlayerTransform->position(), up);
    // If he turns by 90 degrees, the next hold point is only 30 degrees on from where the thing is
    // now, so it swings round him in an arc.
    return rotation::about(up, clamp(signedAngle(offset, currentPlayerTransform->forward(), up), -30, 30)) * normalized(offset);
}

vector3 dragObjectSystem::offsetToHoldPoint() const {
    const vector3 target = currentPlayerTransform->position() + holdDirection() * distanceToPlayer;
    const vector3 offset = projectOnPlane(target - object().transform.position(), currentPlayerTransform->up());
    // An offset of 0.5 m counts as 0.4, and one below 0.1 m as none.
    return offset - withLengthAtMost(offset, 0.1f);  // it need not follow each little move
}

void dragObjectSystem::moveDraggedBody(vector3 offset, float lerpFactor) {
    constexpr float maxSpeed = 6;  // as he turns away, or it comes free from behind a corner
    const vector3 up = currentPlayerTransform->up();
    // The speed that covers this share of the way in one step: at 36 a second and steps of 0.02 s
    // the share is 0.72, so 0.1 m gives 3.6 m/s. The share is limited to 1, or it would overshoot.
    const float rate = clamp01(lerpFactor) / frameTime(),
                angle = signedAngle(objectFacing(), rotation::about(up, extraAngle) * holdDirection(), up) * degreesToRadians;
    // Its speed along his up is kept, so that it can still fall and follow slopes.
    mainRigidbody->setVelocity(withLengthAtMost(offset * rate, maxSpeed) + project(mainRigidbody->velocity(), up));
    // Only the turn about his up is replaced; tilting is left to physics.
    mainRigidbody->setAngularVelocity(projectOnPlane(mainRigidbody->angularVelocity(), up) + up * (angle * rate));
}

void dragObjectSystem::moveObstacleTrigger() {
    if (!obstacleTrigger) return;
    const vector2 axis = playerInput ? playerInput->getPlayerMovementAxis() : vector2();
    const vector3 objectDirection = currentPlayerTransform->directionToWorld({axis.x, 0, axis.y});
    transform& probe = obstacleTrigger->object().transform;
    // Without a direction there is nothing to normalize, and the probe goes back to its resting
    // place.
    if (lengthSquared(objectDirection) > 0)
        probe.setPosition(object().transform.position() + normalized(objectDirection) * checkObstacleRaycastDistance);
    else probe.setLocalPosition({});
}
