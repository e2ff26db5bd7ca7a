#pragma once
#include "platform/scene/component.h"

/// Patrol routes: each a list of way points.
class AIWayPointPatrol : public component {
public:
    struct patrolElementInfo {
        std::string name;
        ref<transform> patrolTransform;         ///< Its way points hang below it.
        std::vector<ref<transform>> wayPoints;  ///< In walking order; empty: all children.
    };

    std::vector<shared<patrolElementInfo>> patrolList;
    float waitTimeBetweenPoints = 0;  ///< For NPCs without `useGeneralWaitTime`.
    ::layerMask layerMask{1};         ///< On what `adjustWayPoints` lays them.
    vector3 newWaypointOffset;
    float surfaceAdjusmentOffset = 0.1f;

    // For tools
    void addNewPatrol();
    void addNewWayPoint(int patrolIndex);
    void removeWaypoint(int patrolIndex, int wayPointIndex);
    void clearWayPoint(int patrolIndex);  ///< The whole patrol.
    void clearPatrolList();
    void adjustWayPoints();

    void invertPath() {}

protected:
    void dataLoaded() override;
    void created() override;
};
