/*
 * Fills, edits and checks the patrol routes that NPCs walk. Routes without listed points take the
 * children of their patrolTransform when the component is created. The editing methods keep the
 * list and the marker objects in the scene in step, creating or destroying both together.
 */
#include "npc/movement/AIWayPointPatrol.h"
#include "platform/physics/queries.h"

// Children are enough here, because created() turns them into way points afterwards.
void AIWayPointPatrol::dataLoaded() {
    for (const auto& patrol : patrolList)
        if (patrol->wayPoints.empty() && !(patrol->patrolTransform && patrol->patrolTransform->childCount()))
            logError("a round without wayPoints leads nowhere", this);
}

// A list filled by hand is left alone, even if the patrol has further children.
void AIWayPointPatrol::created() {
    for (const auto& patrol : patrolList)
        if (patrol->wayPoints.empty() && patrol->patrolTransform)
            for (transform* point : patrol->patrolTransform->children()) patrol->wayPoints.push_back(point);
}

/// At `offset` from the last one, or at the first position.
static ref<transform> createPoint(std::string name, const ref<transform>& parent, const ref<transform>& last, vector3 firstPosition,
        vector3 offset) {
    const ref<transform> marker = &world().create(std::move(name), &parent->object())->transform;
    // The offset follows the last marker's own axes, so turning that marker turns the direction in
    // which the row goes on.
    marker->setPosition(last ? last->position() + last->directionToWorld(offset) : firstPosition);
    return marker;
}

void AIWayPointPatrol::addNewPatrol() {
    const std::string number = std::to_string(patrolList.size() + 1);
    const auto added = std::make_shared<patrolElementInfo>();
    added->name = "Patrol " + number;
    added->patrolTransform = createPoint("Patrol_" + number, &object().transform,
            patrolList.empty() ? nullptr : patrolList.back()->patrolTransform, object().transform.position(), newWaypointOffset);
    patrolList.push_back(added);
}

// The patrol must exist, as at() throws for a bad index. Its first point lies on the patrol's own
// position.
void AIWayPointPatrol::addNewWayPoint(int patrolIndex) {
    patrolElementInfo& patrol = *patrolList.at(patrolIndex);
    auto& points = patrol.wayPoints;
    points.push_back(createPoint(std::to_string(points.size() + 1), patrol.patrolTransform, points.empty() ? nullptr : points.back(),
            patrol.patrolTransform->position(), newWaypointOffset));
}

void AIWayPointPatrol::removeWaypoint(int patrolIndex, int wayPointIndex) {
    auto& points = patrolList.at(patrolIndex)->wayPoints;
    // The object is reached through the list entry, so it has to be destroyed before the entry is
    // erased.
    world().destroy(&points.at(wayPointIndex)->object());
    points.erase(points.begin() + wayPointIndex);
}

void AIWayPointPatrol::clearWayPoint(int patrolIndex) {
    // The way points hang below this object and go with it.
    world().destroy(&patrolList.at(patrolIndex)->patrolTransform->object());
    patrolList.erase(patrolList.begin() + patrolIndex);
}

void AIWayPointPatrol::clearPatrolList() {
    while (!patrolList.empty()) clearWayPoint(0);
}

void AIWayPointPatrol::adjustWayPoints() {
    // Casts against each point's own up direction, so points on walls are laid on their wall. A
    // point with nothing beneath it stays where it is.
    for (const auto& patrol : patrolList)
        for (const auto& point : patrol->wayPoints)
            if (rayHit ground; castRay(point->position(), -point->up(), ground, endless, layerMask))
                point->setPosition(ground.point + point->up() * surfaceAdjusmentOffset);
}
