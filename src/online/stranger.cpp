#include "online/stranger.h"
#include "platform/animation/animator.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"

bool stranger::checkIfDeadWithHealthManagement() {
    const auto bodyAnimator = object().get<animator>();
    return bodyAnimator && bodyAnimator->getBool("Dead");
}

ref<sceneObject> stranger::getPlaceToShootSceneObjectWithHealthManagement() {
    return placeToShoot ? &placeToShoot->object() : ref<sceneObject>();
}

/// Its position is set remotely, so it would push local players through walls.
void stranger::start() {
    for (const auto& player : world().allWithTag("Player"))
        if (const auto playerCollider = player->get<collider>()) playerCollider->ignore(object().get<collider>());
}

void stranger::collisionEntered(const collision& c) {
    if (c.otherBody) c.own->ignore(c.other);
}
