#pragma once
#include "platform/scene/component.h"

/// The rounds that NPCs walk in some place: each a list of way points.
class AIWayPointPatrol : public component {
public:
    struct patrolElementInfo {
        std::string name;
        ref<transform> patrolTransform;        ///< Its way points hang below it.
        std::vector<ref<transform>> wayPoints; ///< In the order of walking; none: all that hang there.
    };
    std::vector<shared<patrolElementInfo>> patrolList;
    float waitTimeBetweenPoints = 0;           ///< For those who have no time of their own.
    ::layerMask layerMask{1};                  ///< On what `adjustWayPoints` lays them.
    vector3 newWaypointOffset;
    float surfaceAdjusmentOffset = 0.1f;

    // For tools that lay out rounds
    void addNewPatrol();
    void addNewWayPoint(int patrolIndex);
    void removeWaypoint(int patrolIndex, int wayPointIndex);
    void clearWayPoint(int patrolIndex);       ///< The whole round.
    void clearPatrolList();
    void adjustWayPoints();
    void invertPath() {}

protected:
    void prepared() override;
    void created() override;
};
