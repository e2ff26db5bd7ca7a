#pragma once
#include "npc/movement/AINavMeshSettings.h"

/// Obstacle avoidance by feelers ("whiskers"), which are rays, around what the navigation mesh lacks: characters, crates, movable things.
/// It avoids an obstacle until no ray hits it.
class obstacleSteering {
public:
    bool obstacleDetected = false;
    vector3 avoidDirection;  ///< The `move` at detection, which is then turned aside.

    enum class lengthLimit { any, atMostOne, one };
    /// The corrected `move`. `path` leads to its destination.
    vector3 steer(const obstacleSteeringSettings&, const transform& body, vector3 move, bool paused, const std::vector<vector3>& path,
            lengthLimit);

    void reset() { *this = {}; }

private:
    bool detectsObstacle(const obstacleSteeringSettings&) const;
    void avoidObstacle(const obstacleSteeringSettings&, vector3 destinationDirection);
    bool feelerHits(float angle, float length, float& nearestDistance) const;
    vector3 currentUp, currentForward, feelerOrigin;
    layerMask obstacleLayers;
    bool moveToRight = true;
    vector3 newMoveDirection, currentMoveDirection;
};
