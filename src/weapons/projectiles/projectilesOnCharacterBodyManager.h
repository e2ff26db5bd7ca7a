#pragma once
#include "platform/scene/component.h"

/// Takes the arrows out of a character's body after a while, the newest first.
class projectilesOnCharacterBodyManager : public component {
public:
    float timeToRemoveProjectiles = 5;  ///< Seconds after the last one came.
    float waitTimeBetweenProjectileRemoving = 2;
    std::vector<ref<sceneObject>> projectilesSceneObjectList;

    void addProjectileToCharacterBody(ref<sceneObject> newProjectileObject);
    void activateProjectileRemove();

    void stopRemoveProjectilesRoutine() { removeRoutine.stop(); }

private:
    routine removeProjectiles();
    void removeNewest();
    routineSlot removeRoutine;
};
