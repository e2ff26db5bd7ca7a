#include "online/stranger.h"
#include "platform/animation/animator.h"

bool stranger::checkIfDeadWithHealthManagement() {
    const auto moves = object().get<animator>();
    return moves && moves->getBool("Dead");
}
ref<sceneObject> stranger::getPlaceToShootSceneObjectWithHealthManagement() { return placeToShoot ? &placeToShoot->object() : ref<sceneObject>(); }
