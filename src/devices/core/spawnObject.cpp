/*
 * Copies template objects into the world, one or a whole list per activation. Each copy gets a
 * position from a point, a random offset and optionally the ground under it, and is then named,
 * parented, posed and scaled before it is activated. Stored copies are kept in a list, which is
 * also what the spawn limit counts.
 */
#include "devices/core/spawnObject.h"
#include "platform/physics/queries.h"
#include "platform/scene/rules.h"

static const faults rays[] = {{[](const spawnObject& spawner) {
                                   return spawner.useRaycastToSpawnObject && !spawner.useInfiniteRaycastDistance
                                           && spawner.raycastDistance <= 0;
                               },
        "it finds no ground, and leaves the thing in the air: say raycastDistance, or \"useInfiniteRaycastDistance\": true"}};

void spawnObject::activateSpawnObject() {
    // Walks a copy of the list, so a listener that changes objectListToSpawn during spawning does
    // not disturb the loop.
    for (const auto& o : spawnObjectList ? std::vector(objectListToSpawn) : std::vector{objectToSpawn}) {
        if (o) createObject(o);
        else
            logWarning(
                    "WARNING: There is no any object to spawn configured in the spawn objects component, make sure to apply the proper settings to spawn the object.",
                    this);
    }
}

void spawnObject::createObject(ref<sceneObject> original) {
    if (useSpawnLimitAmount) {
        // Drops references to destroyed objects first, so their places become free. With storing
        // on and a limit of 2, the second copy brings the count to 2 and calls
        // eventOnLimitReached; a third is refused until one is gone.
        checkIfSpawnObjectsListNull();
        if (currentNumberOfSpawnObjects >= spawnLimitAmount) return;
    }
    const transform& from = spawnPosition ? *spawnPosition : object().transform;
    const vector2 offset = radiusToSpawn > 0 ? randomInUnitCircle() * radiusToSpawn : vector2();
    vector3 position = from.position() + vector3(offset.x, 0, offset.y);
    rayHit ground;
    const bool isOnGround = useRaycastToSpawnObject
            && findSolid(position, launchRaycastToDownDirection ? -vector3::up : -from.up(), ground,
                    useInfiniteRaycastDistance ? endless : raycastDistance, layerToSpawnObject);
    // Lifted 0.1 along the normal: flat ground at height 2 gives 2.1, before the configured
    // offset.
    if (isOnGround) position = ground.point + ground.normal * 0.1f + raycastSpawnObjectOffset;

    const auto spawned = world().copy(original, position, setObjectRotation ? from.rotation() : rotation());
    spawned->name = (objectToSpawn ? objectToSpawn : original)->name;
    // The parent comes before the local pose and scale, which are relative to it. A reference pose
    // replaces the position worked out above.
    if (setSpawnedObjectParent) spawned->transform.setParent(spawnedObjectParent);
    if (useSpawnReferencePosition && spawnReferencePosition)
        spawned->transform.setLocalPose(spawnReferencePosition->localPosition(), spawnReferencePosition->localRotation());
    if (setObjectScale) spawned->transform.setLocalScale(newObjectScale);
    spawned->setActive(true);
    // The cross product gives a forward direction lying in the surface, so the copy's up can
    // follow the normal.
    if (isOnGround && adjustSpawnedObjectToSurfaceNormal)
        spawned->transform.setRotation(rotation::looking(cross(spawned->transform.right(), ground.normal), ground.normal));

    if (storeSpawnedObjects) spawnedObjectList.push_back(lastObjectSpawned = spawned);
    if (useSpawnLimitAmount) {
        checkIfSpawnObjectsListNull();
        checkEventsOnSpawnLimits();
    }
    if (sendSpawnedObjectOnEvent) eventToSendSPawnedObject(spawned);
}

void spawnObject::checkIfSpawnObjectsListNull() {
    std::erase(spawnedObjectList, nullptr);
    currentNumberOfSpawnObjects = static_cast<int>(spawnedObjectList.size());
}

void spawnObject::checkEventsOnSpawnLimits() {
    (currentNumberOfSpawnObjects < spawnLimitAmount ? eventOnLimitNotReached : eventOnLimitReached)();
}

void spawnObject::destroySpawnedObjects() {
    if (!storeSpawnedObjects) return;
    // The list is emptied before the first object is destroyed.
    for (const auto& o : std::exchange(spawnedObjectList, {})) world().destroy(o);
    checkIfSpawnObjectsListNull();
}
