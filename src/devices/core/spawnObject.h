#pragma once
#include "core/eventParameters.h"
#include "platform/math/math.h"
#include "platform/scene/component.h"

/// Makes objects: at a point, around it, or on the surface that lies below.
class spawnObject : public component {
public:
    ref<sceneObject> objectToSpawn;
    ref<transform> spawnPosition;  ///< None: its own.
    float radiusToSpawn = 0;
    bool setObjectRotation = true, setObjectScale = false;
    onlyWith(setObjectScale) vector3 newObjectScale;
    bool useSpawnReferencePosition = false;  ///< Its local pose becomes the object's.
    ref<transform> spawnReferencePosition;
    bool setSpawnedObjectParent = false;
    ref<transform> spawnedObjectParent;
    bool useRaycastToSpawnObject = false;  ///< On the ground that it meets; without any the thing stays in the air.
    layerMask layerToSpawnObject{1};
    bool useInfiniteRaycastDistance = false;
    float raycastDistance = 0;
    vector3 raycastSpawnObjectOffset;
    bool launchRaycastToDownDirection = false;  ///< The world's, not its own.
    bool adjustSpawnedObjectToSurfaceNormal = false;
    bool spawnObjectList = false;
    onlyWith(spawnObjectList) std::vector<ref<sceneObject>> objectListToSpawn;
    bool storeSpawnedObjects = false;
    std::vector<ref<sceneObject>> spawnedObjectList;
    onlyWith(storeSpawnedObjects) bool useSpawnLimitAmount = false;  ///< Counts those that are stored.
    int spawnLimitAmount = 0;
    event<> eventOnLimitReached, eventOnLimitNotReached;
    bool sendSpawnedObjectOnEvent = false;
    onlyWith(sendSpawnedObjectOnEvent) eventParameters::eventToCallWithSceneObject eventToSendSPawnedObject;
    bool showGizmo = false;
    int currentNumberOfSpawnObjects = 0;
    ref<sceneObject> lastObjectSpawned;

    void activateSpawnObject();
    void createObject(ref<sceneObject> original);
    void checkIfSpawnObjectsListNull();
    void checkEventsOnSpawnLimits();

    ref<sceneObject> getLastObjectSpawned() const { return lastObjectSpawned; }

    void destroySpawnedObjects();
};
