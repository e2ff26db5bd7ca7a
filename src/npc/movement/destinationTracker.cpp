#include "npc/movement/destinationTracker.h"

/// To the nearest ground, or for a point in the air to the ground below.
static bool setDestinationNearby(navigationAgent& agent, vector3 point) {
    if (vector3 ground; findNearestWalkable(point + vector3::up, 4, ground)) return agent.setDestination(ground);
    for (float depth = 4; depth <= 40; depth += 4)  // it searches 2 m up and down itself
        if (agent.setDestination(point - vector3::up * depth)) return true;
    return false;
}

bool destinationTracker::updatePath(navigationAgent& agent, vector3 point, float tolerance, float interval, bool orNearby) {
    const bool isPathComplete = agent.status() == pathStatus::complete && !usesNearbyPoint;
    // the agent itself handles changes of the mesh
    const bool isPathStale = lastTimeCalculatePath.hasElapsed(interval) && !(isPathComplete && point == lastPathTargetPosition);
    const bool maySearch = searchTimer.restartIfDue();
    const bool hasPointMoved = isPathComplete && distance(point, lastPathTargetPosition) > tolerance;
    if (hasSearched && !(maySearch && (isPathStale || hasPointMoved))) return agent.hasPath();
    hasSearched = true;
    lastPathTargetPosition = point;
    lastTimeCalculatePath.setToNow();
    usesNearbyPoint = !agent.setDestination(point) && orNearby && setDestinationNearby(agent, point);
    return agent.hasPath();
}
