#include "weapons/projectiles/projectilesOnCharacterBodyManager.h"

void projectilesOnCharacterBodyManager::addProjectileToCharacterBody(ref<sceneObject> newProjectileObject) {
    auto& list = projectilesSceneObjectList;
    if (std::find(list.begin(), list.end(), newProjectileObject) == list.end()) list.push_back(newProjectileObject);
    activateProjectileRemove();
}

void projectilesOnCharacterBodyManager::activateProjectileRemove() { removeRoutine = removeProjectiles(); }

routine projectilesOnCharacterBodyManager::removeProjectiles() {
    co_await seconds(timeToRemoveProjectiles);
    while (!projectilesSceneObjectList.empty()) {
        removeNewest();
        co_await seconds(waitTimeBetweenProjectileRemoving);
    }
}

/// One that has left the body meanwhile may fly for another shot.
void projectilesOnCharacterBodyManager::removeNewest() {
    const auto newest = projectilesSceneObjectList.back();
    projectilesSceneObjectList.pop_back();
    if (newest && newest->transform.isSameOrBelow(&object().transform)) world().destroy(newest);
}
