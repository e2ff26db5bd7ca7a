#include "npc/movement/navigationWay.h"

/// To the ground close by; for who flies, or stands on a wall or a ceiling, to the ground below him.
static bool leadNear(navigationAgent& agent, vector3 to) {
    if (vector3 ground; nearestWalkable(to + vector3::up, 4, ground)) return agent.setDestination(ground);
    for (float down = 4; down <= 40; down += 4)        // it looks 2 m up and down by itself
        if (agent.setDestination(to - vector3::up * down)) return true;
    return false;
}

bool navigationWay::lead(navigationAgent& agent, vector3 to, float tolerance, float rate, bool orNearby) {
    const bool reaches = agent.status() == pathStatus::complete && !usingSamplePosition;
    const bool isOld = lastTimeCalculatePath.isOver(rate) && !(reaches && to == lastPathTargetPosition);   // the agent itself minds walls that come and go
    const bool isMyTurn = searches.mine();
    const bool hasMoved = reaches && distance(to, lastPathTargetPosition) > tolerance;
    if (isAsked && !(isMyTurn && (isOld || hasMoved))) return agent.hasPath();
    isAsked = true;
    lastPathTargetPosition = to;
    lastTimeCalculatePath.set();
    usingSamplePosition = !agent.setDestination(to) && orNearby && leadNear(agent, to);
    return agent.hasPath();
}
