#include "character/gravity/pendingGravityChanges.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"

void pendingGravityChanges::add(const ref<sceneObject>& object) {
    if (!contains(waiting_, object)) waiting_.push_back(object);
}

std::vector<ref<sceneObject>> pendingGravityChanges::takeReady() {
    std::vector<ref<sceneObject>> ready;
    std::erase_if(waiting_, [&](const ref<sceneObject>& object) {
        if (!object) return true;
        const auto gravity = object->get<gravitySystem>();
        if (!object->isActiveInScene() || (gravity && (gravity->rotating || gravity->playerControllerManager->driving))) return false;
        ready.push_back(object);
        return true;
    });
    return ready;
}
