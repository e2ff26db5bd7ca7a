#include "npc/movement/obstacleSteering.h"
#include "platform/physics/queries.h"

vector3 obstacleSteering::steer(const obstacleSteeringSettings& s, const transform& body, vector3 move, bool paused, const std::vector<vector3>& path, lengths kept) {
    if (!s.useDynamicObstacleDetection || move == vector3::zero) {
        forget();                              // or it would set off the old way again
        return paused ? vector3() : move;
    }
    currentUp = body.up();
    currentForward = body.forward();
    origin = body.position() + currentUp;
    layer = s.dynamicObstacleLayer;
    if (paused) newMoveDirection = {};
    else {
        if (!obstacleDetected && meetsSomething(s)) obstacleDetected = true, avoidDirection = move;
        if (obstacleDetected) goRound(s, normalized(path.empty() ? move : path.back() - body.position()));
        else newMoveDirection = move;
    }
    if (kept != lengths::any && (kept == lengths::one || length(newMoveDirection) > 1)) newMoveDirection = normalized(newMoveDirection);
    return currentMoveDirection = lerp(currentMoveDirection, newMoveDirection, clamp01(frameTime() * s.dynamicAvoidSpeed));
}

bool obstacleSteering::sees(float angle, float length, float& nearest) const {
    rayHit hit;
    if (!findSolid(origin, rotation::about(currentUp, angle) * currentForward, hit, length, layer)) return false;
    nearest = std::min(nearest, hit.distance);
    return true;
}
bool obstacleSteering::meetsSomething(const obstacleSteeringSettings& s) const {
    float any = 0;
    if (sees(0, s.dynamicRaycastDistanceForward, any)) return true;
    if (sees(60, s.dynamicRaycastDistanceDiagonal, any) || sees(-60, s.dynamicRaycastDistanceDiagonal, any)) return true;
    return sees(90, s.dynamicRaycastDistanceSides, any) || sees(-90, s.dynamicRaycastDistanceSides, any);
}
void obstacleSteering::goRound(const obstacleSteeringSettings& s, vector3 probe) {
    currentForward = probe;
    float obstacleDistance = 3;
    const float around = s.dynamicRaycastDistanceAround;
    const bool obstacleOnForward = sees(0, s.dynamicRaycastDistanceForward, obstacleDistance);
    const bool obstacleOnRightForward = sees(45, around, obstacleDistance), obstacleOnLeftForward = sees(-45, around, obstacleDistance);
    const bool obstacleOnRight = sees(90, around, obstacleDistance), obstacleOnLeft = sees(-90, around, obstacleDistance);
    moveToRight = obstacleOnLeft || obstacleOnLeftForward || obstacleOnForward;
    obstacleDetected = moveToRight || obstacleOnRightForward || obstacleOnRight;
    if (!obstacleDetected) return;             // the last direction serves once more
    const float angle = obstacleDistance < 1 ? 85 : obstacleDistance < 2 ? 65 : obstacleDistance < 3 ? 45 : 30;
    newMoveDirection = rotation::about(currentUp, moveToRight ? angle : -angle) * avoidDirection;
}
