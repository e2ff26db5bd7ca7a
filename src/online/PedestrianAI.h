#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class navigationAgent;
class PoolingManager;
class WaypointManager;

/// Walks from waypoint to waypoint, and goes back to its pool far from the player.
class PedestrianAI : public component {
public:
    ref<navigationAgent> agent;
    ref<WaypointManager> waypointManagerScript;  ///< The destination's.
    ref<transform> currentDestination;
    float destinationDistanceTrigger = 0;  ///< Metres.
    std::string playerTag = "Player";
    bool despawnAtDistance = false;
    onlyWith(despawnAtDistance) float distanceToDespawn = 0;
    ref<sceneObject> objToCheckDistance;
    ref<PoolingManager> poolerManagerScript;

    void InitDestination();
    void SetNewDestination(ref<transform> waypoint);

    void SetPoolingManagerScript(ref<PoolingManager> pool) { poolerManagerScript = pool; }

protected:
    void created() override;

private:
    bool hasArrivedOrStuck();
    routine walk();
    routine despawnWhenFar();
    routineSlot walkRoutine, despawnRoutine;
    vector3 lastPosition;
    timestamp lastMoved;
};
