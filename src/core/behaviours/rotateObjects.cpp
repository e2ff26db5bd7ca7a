/*
 * Turns its object steadily, in the physics step when it has a body and in the frame otherwise, so
 * it is never turned by both. A separate routine eases it back to no rotation.
 */
#include "core/behaviours/rotateObjects.h"
#include "blocks/easedMove.h"
#include "platform/physics/rigidBody.h"

void rotateObjects::start() { mainTransform = &object().transform; }

void rotateObjects::step() {
    if (object().get<rigidBody>()) turn();
}

void rotateObjects::frame() {
    if (!object().get<rigidBody>()) turn();
}

void rotateObjects::turn() {
    // With direccion (0, 90, 0), speed 2 and a frame of 0.02 s it turns 3.6 degrees.
    if (rotationEnabled) mainTransform->turn(direccion * (speed * frameTime()));
}

void rotateObjects::setRotationEnabledState(bool state) {
    // The way back would otherwise pull against the new state.
    rotationRoutine.stop();
    rotationEnabled = state;
}

void rotateObjects::setRandomDirectionToCurrent() {
    if (randomIntBelow(0, 2) == 0) direccion = -direccion;
}

void rotateObjects::resetRotation() { rotationRoutine = easeToIdentity(); }

routine rotateObjects::easeToIdentity() {
    transform& ownTransform = object().transform;
    for (easedMove easing(resetRotationSpeed);; co_await nextFrame()) {
        // The end is tested after this, so the last factor still counts.
        ownTransform.setLocalRotation(slerp(ownTransform.localRotation(), rotation::identity, easing.nextLerpFactor()));
        if (easing.isOver()) co_return;
    }
}
