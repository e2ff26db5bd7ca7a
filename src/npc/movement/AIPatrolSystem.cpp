/*
 * Keeps an NPC walking from way point to way point by handing its AINavMesh one patrol goal after
 * another. Each frame checks whether the current point is reached or the way blocked; if so, a
 * routine waits there, picks the next point in order or at random, and sets it as the goal. The
 * current patrol, its point and their indexes are shared by all of this and are changed together.
 * After a start, a deactivation or an interruption it begins again at the closest point. While the
 * mover's own patrol pause is on, no goals are handed out.
 */
#include "npc/movement/AIPatrolSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "npc/movement/AIWayPointPatrol.h"
#include "platform/scene/rules.h"

static const faults leaders[] = {
        {[](const AIPatrolSystem& system) {
             // Looks where created() will look, but ahead of time, so a missing NPC is reported by
             // this rule.
             return !(system.AICharacter ? system.AICharacter->object() : system.object()).getBelow<AINavMesh>(true);
         },
                "it leads nobody: name an NPC as its AICharacter"}};

// Fills in only what was left empty. The mover has to be found before AICharacter is pointed at
// it, as the search starts from the AICharacter given.
void AIPatrolSystem::created() {
    if (!AICharacter) AICharacter = &object().transform;
    if (!mainAINavmesh) mainAINavmesh = AICharacter->object().getBelow<AINavMesh>(true);
    if (mainAINavmesh) AICharacter = &mainAINavmesh->object().transform;  // not its root, which doesn't move
    const auto brain = AICharacter->object().get<findObjectivesSystem>();
    if (brain && !brain->AIPatrolManager) brain->AIPatrolManager = this;  // so that it returns to this patrol
}

void AIPatrolSystem::frame() {
    if (!AICharacter || !mainAINavmesh) {
        AIIsDestroyed = true;
        return setEnabled(false);
    }
    // The pending wait is dropped, since the NPC may reappear elsewhere; it then starts from the
    // closest point.
    if (!AICharacter->object().isActiveInScene()) {
        movement.stop();
        needsRestart = true;
        return;
    }
    if (paused) return void(needsRestart |= mainAINavmesh->isPatrolPaused());  // interrupted meanwhile
    // Also repairs a point destroyed on the way: with no wait running and no point left, the
    // closest one is chosen.
    if (std::exchange(needsRestart, false) || !(settingNextPoint || currentWayPoint)) setClosestWayPoint();
    if (!patrolAssigned) return;
    // Below this line currentWayPoint is set. It may be null during the wait, which ends the frame
    // here.
    if (settingNextPoint || mainAINavmesh->isPatrolPaused()) return;
    distanceToPoint = distance(AICharacter->position(), currentWayPoint->position());
    if (distanceToPoint < minDistanceToNextPoint || mainAINavmesh->isBlocked()) {  // as near as it gets
        if (returningToPatrol) mainAINavmesh->setPatrolSpeed(patrolSpeed);
        returningToPatrol = false;
        scheduleNextMove(changeBetweenPointRandomly && randomIntBelow(0, changeRandomlyProbability + 1) == 0);
    } else if (!mainAINavmesh->anyTargetToReach()) setCurrentPatrolTarget(currentWayPoint);  // it lost its target while waiting
    // Unlike the choice on arrival, this one interrupts the walk to a point. Time spent waiting at
    // a point is not checked, as the frame has ended by then.
    const bool changesOnTimer = changeBetweenPointRandomly && useTimeToChangeBetweenPointRandomly && !useRandomTimeToChangePatrol;
    if (changesOnTimer && lastTimeChanged.hasElapsed(fixedTimeToChangeBetweenPatrols)) {
        lastTimeChanged.setToNow();
        setNextRandomWaypoint();
    }
}

// From point to point

void AIPatrolSystem::setNextWaypoint() { scheduleNextMove(false); }

void AIPatrolSystem::setNextRandomWaypoint() { scheduleNextMove(true); }

void AIPatrolSystem::scheduleNextMove(bool randomly) {
    // One move is pending at most: a new one replaces the wait already running.
    movement.stop();
    if (!mainAINavmesh->isPatrolPaused()) movement = waitAndMoveOn(randomly);
}

routine AIPatrolSystem::waitAndMoveOn(bool randomly) {
    // Marks the wait for frame(), which would otherwise schedule another move at the same point in
    // the next frame.
    const scopedFlag waits(settingNextPoint, movement);
    mainAINavmesh->removeTarget();
    const float waitTime = useGeneralWaitTime ? generalWaitTimeBetweenPoints : patrolPath->waitTimeBetweenPoints;
    co_await seconds(waitTime);
    // All of this may have changed during the wait, so it is tested again before the patrol is
    // touched.
    if (paused || !patrolPath || !mainAINavmesh || mainAINavmesh->isPatrolPaused()) co_return;
    if (randomly) selectRandomWaypoint();
    else selectNextWaypoint();
    for (int i = 0; !currentWayPoint && i < maxWaypointTries(); ++i) selectNextWaypoint();  // skips destroyed points and empty patrols
    setCurrentPatrolTarget(currentWayPoint);
}

/// 0 also for a missing patrol.
int AIPatrolSystem::countPoints(int patrol) const {
    const auto& patrols = patrolPath->patrolList;
    // Only the upper bound is tested, so the index must not be negative.
    return patrol < static_cast<int>(patrols.size()) ? static_cast<int>(patrols[patrol]->wayPoints.size()) : 0;
}

// An index past the end gives a null point while both indexes are still stored; the loop in
// waitAndMoveOn goes on from there.
void AIPatrolSystem::setWaypoint(int patrol, int wayPoint) {
    currentPatrolIndex = patrol;
    currentWaypointIndex = wayPoint;
    currentWayPoint = wayPoint < countPoints(patrol) ? patrolPath->patrolList[patrol]->wayPoints[wayPoint] : nullptr;
}

int AIPatrolSystem::maxWaypointTries() const {
    int count = 0;
    // One more per patrol for the step that moves on from it. Patrols with 3 and 0 points allow 5
    // tries, enough for a full round.
    for (const auto& route : patrolPath->patrolList) count += static_cast<int>(route->wayPoints.size()) + 1;
    return count;
}

void AIPatrolSystem::selectNextWaypoint() {
    const int next = currentWaypointIndex + 1, patrolCount = static_cast<int>(patrolPath->patrolList.size());
    if (next < countPoints(currentPatrolIndex)) return setWaypoint(currentPatrolIndex, next);
    // With patrols of 3 and 2 points, the third point of the first leads to the start of the
    // second, and the last of that back to the first. Without moveBetweenPatrolsInOrder the same
    // patrol starts over. The test of patrolCount prevents a division by zero.
    setWaypoint(moveBetweenPatrolsInOrder && patrolCount ? (currentPatrolIndex + 1) % patrolCount : currentPatrolIndex, 0);
}

static int randomIndexExcept(int index, int count) {
    if (index >= count) return randomIntBelow(0, count);
    // Draws from one value fewer and shifts those from index on by one: without 1, the draws 0, 1,
    // 2 out of 4 become 0, 2, 3.
    const int randomIndex = randomIntBelow(0, count - 1);
    return count > 1 && randomIndex >= index ? randomIndex + 1 : randomIndex;
}

void AIPatrolSystem::selectRandomWaypoint() {
    // Of several patrols it takes another one, and within it a point whose number differs from the
    // current one.
    const int patrol = randomIndexExcept(currentPatrolIndex, static_cast<int>(patrolPath->patrolList.size()));
    setWaypoint(patrol, randomIndexExcept(currentWaypointIndex, countPoints(patrol)));
}

// Starting, interrupting, resuming

void AIPatrolSystem::setClosestWayPoint() {
    if (paused || !AICharacter || !mainAINavmesh) return;
    // A wait still running would move on from the point chosen here.
    movement.stop();
    currentWayPoint = patrolPath ? closestWaypoint(AICharacter->position()) : nullptr;
    patrolAssigned = bool(currentWayPoint);
    if (!patrolAssigned) return;
    lastTimeChanged.setToNow();
    mainAINavmesh->setPatrolSpeed(patrolSpeed);
    // the interruption is over
    if (!mainAINavmesh->anyTargetToReach() && !mainAINavmesh->isCharacterWaiting()) mainAINavmesh->setPatrolPauseState(false);
    // Comes after the pause is lifted, because a paused mover is given no patrol goal.
    setCurrentPatrolTarget(currentWayPoint);
}

// More than a query: it moves the patrol's indexes to the point found. Of equally near points the
// first wins.
ref<transform> AIPatrolSystem::closestWaypoint(vector3 position) {
    float shortest = std::numeric_limits<float>::infinity();
    closestWaypointTransform = {};
    for (int patrol = 0; const auto& route : patrolPath->patrolList) {
        for (int wayPoint = 0; const auto& point : route->wayPoints) {
            // A destroyed point gets the shortest distance so far, which is not below itself, and
            // so is passed over.
            if (const float pointDistance = point ? distance(position, point->position()) : shortest; pointDistance < shortest) {
                shortest = pointDistance;
                currentPatrolIndex = patrol;
                currentWaypointIndex = wayPoint;
                closestWaypointTransform = point;
            }
            ++wayPoint;
        }
        ++patrol;
    }
    return closestWaypointTransform;
}

void AIPatrolSystem::setReturningToPatrolState(bool) {
    returningToPatrol = true;
    // Lasts until the next point is reached. setClosestWayPoint sets the normal speed again, so
    // call that first.
    mainAINavmesh->setPatrolSpeed(returnToPatrolSpeed);
}

void AIPatrolSystem::resumePatrolStateOnAI() {
    // Must be cleared first, as setClosestWayPoint does nothing while paused.
    paused = false;
    setClosestWayPoint();
}

void AIPatrolSystem::pausePatrolStateOnAI() {
    paused = true;
    // A target from elsewhere, such as an enemy, is kept: only that of a patrol is removed.
    if (mainAINavmesh->patrolling) mainAINavmesh->removeTarget();
    mainAINavmesh->setPatrolState(false);
}

void AIPatrolSystem::setCurrentPatrolTarget(ref<transform> newTarget) {
    if (!mainAINavmesh->isPatrolPaused()) mainAINavmesh->setMoveGoal(moveGoal::patrol, newTarget);
}
