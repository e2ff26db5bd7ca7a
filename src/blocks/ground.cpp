/*
 * Sets things on the floor and tells bodies that physics moves from kinematic ones.
 */
#include "blocks/ground.h"
#include "platform/physics/rigidBody.h"

void snapToGround(transform& target, vector3 up, layerMask layers) {
    rayHit ground;
    // Starting higher finds floor the target has sunk into.
    if (findSolid(target.position() + up, -up, ground, 2, layers)) target.setPosition(ground.point + up * 0.05f);
}

bool isDynamic(const ref<rigidBody>& body) { return body && !body->isKinematic; }
