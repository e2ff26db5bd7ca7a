/*
 * Declares the component that leads one NPC along the routes of an AIWayPointPatrol. Settings for
 * speed, waiting and random changes come first, then the running state, which frame() and the
 * waiting routine share. Other code steers it by pausing, resuming or asking for another point.
 */
#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class AINavMesh;
class AIWayPointPatrol;

/// Leads an NPC along its patrol, from point to point.
class AIPatrolSystem : public component {
public:
    bool paused = false;
    float minDistanceToNextPoint = 0.6f, patrolSpeed = 0.2f, returnToPatrolSpeed = 1;
    bool useGeneralWaitTime = true;
    float generalWaitTimeBetweenPoints = 0;
    bool moveBetweenPatrolsInOrder = true, changeBetweenPointRandomly = true;
    // On arrival the chance of a random point is one in this number plus one: 0 means always, 1
    // every second time on average.
    int changeRandomlyProbability = 1;
    bool useTimeToChangeBetweenPointRandomly = false;
    float fixedTimeToChangeBetweenPatrols = 0;
    bool useRandomTimeToChangePatrol = false;
    vector2 randomTimeLimits;  ///< Unused.
    bool returningToPatrol = false, AIIsDestroyed = false;
    ref<AIWayPointPatrol> patrolPath;
    ref<transform> AICharacter;
    ref<AINavMesh> mainAINavmesh;

    bool patrolAssigned = false, settingNextPoint = false;
    ref<transform> currentWayPoint, closestWaypointTransform;
    // Both belong to currentWayPoint and have to be changed along with it.
    int currentPatrolIndex = 0, currentWaypointIndex = 0;
    float distanceToPoint = 0;

    void setClosestWayPoint();
    void setReturningToPatrolState(bool state);  ///< Sets it, even with false.

    // Sets just the flag: the NPC still walks to its present target, whereas pausePatrolStateOnAI
    // takes that away.
    void pauseOrPlayPatrol(bool state) { paused = state; }

    bool isPatrolPaused() const { return paused; }

    void resumePatrolStateOnAI();
    void pausePatrolStateOnAI();
    void setNextWaypoint();
    void setNextRandomWaypoint();
    ref<transform> closestWaypoint(vector3 position);
    void setCurrentPatrolTarget(ref<transform> newTarget);

protected:
    void created() override;
    void frame() override;

    void switchedOff() override { needsRestart = true; }

private:
    void setWaypoint(int patrol, int wayPoint);
    void selectNextWaypoint();
    int countPoints(int patrol) const;
    int maxWaypointTries() const;
    void selectRandomWaypoint();
    void scheduleNextMove(bool randomly);
    routine waitAndMoveOn(bool randomly);
    // Holds the one pending wait.
    routineSlot movement;
    timestamp lastTimeChanged;
    bool needsRestart = true;  // not started yet, disabled, or interrupted during a pause
};
