#pragma once
#include "platform/scene/component.h"

/// Gives one thing, or one of each, whenever it is asked; until it has given all that it ever will.
class vendingMachine : public component {
public:
    ref<sceneObject> objectToSpawn;
    ref<transform> spawnPosition;
    float radiusToSpawn = 0;
    bool useSpawnLimitAmount = false;
    int spawnLimitAmount = 0;
    bool spawnObjectList = false;
    std::vector<ref<sceneObject>> objectListToSpawn;
    int currentSpawnAmount = 0;

    void getObject();
    void spawnObject(ref<sceneObject> newObject);
};
