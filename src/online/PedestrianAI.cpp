#include "online/PedestrianAI.h"
#include "online/PoolingManager.h"
#include "online/WaypointManager.h"
#include "platform/navigation/navigationAgent.h"

void PedestrianAI::created() {
    if (!agent) agent = object().get<navigationAgent>();
    objToCheckDistance = world().findByTag(playerTag);
}

void PedestrianAI::InitDestination() {
    if (waypointManagerScript) SetNewDestination(waypointManagerScript->GetRandomWaypoint());
    if (despawnAtDistance) despawnRoutine = despawnWhenFar();
}

void PedestrianAI::SetNewDestination(ref<transform> waypoint) {
    if (!waypoint || !agent) return;
    waypointManagerScript = waypoint->object().get<WaypointManager>();
    currentDestination = waypoint;
    agent->setDestination(waypoint->position());
    lastMoved.setToNow();
    walkRoutine = walk();
}

/// Standing still for ten seconds counts as arrived, too.
bool PedestrianAI::hasArrivedOrStuck() {
    const vector3 position = object().transform.position();
    if (distance(position, lastPosition) > 0.1f) {
        lastPosition = position;
        lastMoved.setToNow();
    }
    constexpr float minArrivalDistance = 0.1f;  // no nearer
    const auto& path = agent->corners();        // the path ends on the ground, the waypoint may be above
    return (!path.empty() && distance(position, path.back()) <= std::max(destinationDistanceTrigger, minArrivalDistance))
            || lastMoved.hasElapsed(10);
}

routine PedestrianAI::walk() {
    while (agent && !hasArrivedOrStuck()) co_await nextFrame();
    co_await nextFrame();
    if (waypointManagerScript) SetNewDestination(waypointManagerScript->GetRandomWaypoint());
}

routine PedestrianAI::despawnWhenFar() {
    const auto distanceTo = [this](const ref<sceneObject>& o) { return distance(o->transform.position(), object().transform.position()); };
    while (true) {
        objToCheckDistance = {};
        for (const auto& player : world().allWithTag(playerTag))  // the nearest one; he may have respawned
            if (!objToCheckDistance || distanceTo(player) < distanceTo(objToCheckDistance)) objToCheckDistance = player;
        if (objToCheckDistance && poolerManagerScript && distanceTo(objToCheckDistance) >= distanceToDespawn) break;
        co_await seconds(2);
    }
    walkRoutine.stop();
    poolerManagerScript->DespawnObj(&object());
}
