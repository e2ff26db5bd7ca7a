#pragma once
#include "npc/movement/AINavMeshSettings.h"

/// Obstacle avoidance by feelers ("whiskers"), which are rays, around what the navigation mesh doesn't know: others, crates, whatever is pushed about.
/// What it has met it goes round until nothing of it is left in sight.
class obstacleSteering {
public:
    bool obstacleDetected = false;
    vector3 avoidDirection;                    ///< Its way when it met the obstacle; the bend is applied to this one.

    enum class lengthLimit { any, atMostOne, one };
    /// What the body should do in place of `move`. `path` leads where it wants to go.
    vector3 steer(const obstacleSteeringSettings&, const transform& body, vector3 move, bool paused, const std::vector<vector3>& path, lengthLimit);
    void forget() { *this = {}; }

private:
    bool detectsObstacle(const obstacleSteeringSettings&) const;
    void avoidObstacle(const obstacleSteeringSettings&, vector3 pathDirection);
    bool feelerHits(float angle, float length, float& nearest) const;
    vector3 currentUp, currentForward, origin;
    layerMask layer;
    bool moveToRight = true;
    vector3 newMoveDirection, currentMoveDirection;
};
