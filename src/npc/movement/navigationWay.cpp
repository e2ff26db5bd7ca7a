#include "npc/movement/navigationWay.h"

bool navigationWay::lead(navigationAgent& agent, vector3 to, float tolerance, float rate, bool orNearby) {
    const bool reaches = agent.status() == pathStatus::complete && !leadsNearby_;
    const bool isOld = lastAsked_.isOver(rate) && !(reaches && to == goal_);   // the agent itself minds walls that come and go
    const bool isMyTurn = searches_.mine();
    if (isAsked_ && !(isMyTurn && (isOld || (reaches && distance(to, goal_) > tolerance)))) return agent.hasPath();
    isAsked_ = true;
    goal_ = to;
    lastAsked_.set();
    leadsNearby_ = false;
    vector3 ground;
    if (!agent.setDestination(to) && orNearby && nearestWalkable(to + vector3::up, 4, ground)) leadsNearby_ = agent.setDestination(ground);
    return agent.hasPath();
}
