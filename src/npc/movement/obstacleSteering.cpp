#include "npc/movement/obstacleSteering.h"
#include "platform/physics/queries.h"

vector3 obstacleSteering::steer(const obstacleSteeringSettings& s, const transform& body, vector3 move, bool paused,
        const std::vector<vector3>& path, lengthLimit limit) {
    if (!s.useDynamicObstacleDetection || move == vector3::zero) {
        reset();  // or it would start in the old direction
        return paused ? vector3() : move;
    }
    currentUp = body.up();
    currentForward = body.forward();
    feelerOrigin = body.position() + currentUp;
    obstacleLayers = s.dynamicObstacleLayer;
    if (paused) newMoveDirection = {};
    else {
        if (!obstacleDetected && detectsObstacle(s)) obstacleDetected = true, avoidDirection = move;
        if (obstacleDetected) avoidObstacle(s, normalized(path.empty() ? move : path.back() - body.position()));
        else newMoveDirection = move;
    }
    if (limit != lengthLimit::any && (limit == lengthLimit::one || length(newMoveDirection) > 1))
        newMoveDirection = normalized(newMoveDirection);
    return currentMoveDirection = lerp(currentMoveDirection, newMoveDirection, clamp01(frameTime() * s.dynamicAvoidSpeed));
}

bool obstacleSteering::feelerHits(float angle, float length, float& nearestDistance) const {
    rayHit hit;
    if (!findSolid(feelerOrigin, rotation::about(currentUp, angle) * currentForward, hit, length, obstacleLayers) || !hit.body)
        return false;  // the navigation mesh knows what stands still
    nearestDistance = std::min(nearestDistance, hit.distance);
    return true;
}

bool obstacleSteering::detectsObstacle(const obstacleSteeringSettings& s) const {
    float unusedDistance = 0;
    if (feelerHits(0, s.dynamicRaycastDistanceForward, unusedDistance)) return true;
    if (feelerHits(60, s.dynamicRaycastDistanceDiagonal, unusedDistance)
            || feelerHits(-60, s.dynamicRaycastDistanceDiagonal, unusedDistance))
        return true;
    return feelerHits(90, s.dynamicRaycastDistanceSides, unusedDistance) || feelerHits(-90, s.dynamicRaycastDistanceSides, unusedDistance);
}

void obstacleSteering::avoidObstacle(const obstacleSteeringSettings& s, vector3 destinationDirection) {
    currentForward = destinationDirection;
    float obstacleDistance = 3;
    const float feelerLength = s.dynamicRaycastDistanceAround;
    const bool obstacleOnForward = feelerHits(0, s.dynamicRaycastDistanceForward, obstacleDistance);
    const bool obstacleOnRightForward = feelerHits(45, feelerLength, obstacleDistance),
               obstacleOnLeftForward = feelerHits(-45, feelerLength, obstacleDistance);
    const bool obstacleOnRight = feelerHits(90, feelerLength, obstacleDistance),
               obstacleOnLeft = feelerHits(-90, feelerLength, obstacleDistance);
    moveToRight = obstacleOnLeft || obstacleOnLeftForward || obstacleOnForward;
    obstacleDetected = moveToRight || obstacleOnRightForward || obstacleOnRight;
    if (!obstacleDetected) return;  // keeps the last direction
    const float angle = obstacleDistance < 1 ? 85 : obstacleDistance < 2 ? 65 : obstacleDistance < 3 ? 45 : 30;
    newMoveDirection = rotation::about(currentUp, moveToRight ? angle : -angle) * avoidDirection;
}
