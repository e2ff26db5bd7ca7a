#include "character/gravity/pendingGravityChanges.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"

void pendingGravityChanges::add(const ref<sceneObject>& who) { if (!contains(waiting_, who)) waiting_.push_back(who); }
std::vector<ref<sceneObject>> pendingGravityChanges::takeReady() {
    std::vector<ref<sceneObject>> ready;
    std::erase_if(waiting_, [&](const ref<sceneObject>& who) {
        if (!who) return true;
        const auto gravity = who->get<gravitySystem>();
        if (!who->isActiveInScene() || (gravity && (gravity->rotating || gravity->playerControllerManager->driving))) return false;
        ready.push_back(who);
        return true;
    });
    return ready;
}
