/*
 * Copies templates into the scene around spawnPosition, and counts each copy against an optional
 * limit.
 */
#include "inventory/pickups/vendingMachine.h"

void vendingMachine::getObject() {
    if (!spawnObjectList) return spawnObject(objectToSpawn);
    // Goes through a copy, so the list itself may change while objects are spawned.
    for (const auto& entry : std::vector(objectListToSpawn)) spawnObject(entry);
}

void vendingMachine::spawnObject(ref<sceneObject> newObject) {
    // Checked for each object, so a list can stop halfway.
    if (!newObject || !spawnPosition || (useSpawnLimitAmount && currentSpawnAmount >= spawnLimitAmount)) return;
    ++currentSpawnAmount;
    const vector2 offset = radiusToSpawn > 0 ? randomInUnitCircle() * radiusToSpawn : vector2();
    const ref<sceneObject> spawned =
            world().copy(newObject, spawnPosition->position() + vector3{offset.x, 0, offset.y}, spawnPosition->rotation());
    if (objectToSpawn) spawned->name = objectToSpawn->name;
    spawned->setActive(true);
}
