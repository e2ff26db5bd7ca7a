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
    if (despawnAtDistance) watching = watchDistance();
}
void PedestrianAI::SetNewDestination(ref<transform> waypoint) {
    if (!waypoint || !agent) return;
    waypointManagerScript = waypoint->object().get<WaypointManager>();
    currentDestination = waypoint;
    agent->setDestination(waypoint->position());
    moved.set();
    walking = walk();
}
/// Without a way it would never: who has stood still for a while is there.
bool PedestrianAI::hasArrived() {
    const vector3 place = object().transform.position();
    if (distance(place, lastPlace) > 0.1f) {
        lastPlace = place;
        moved.set();
    }
    constexpr float near = 0.1f;               // no nearer
    const auto& way = agent->corners();        // it ends on the ground, wherever the waypoint hangs
    return (!way.empty() && distance(place, way.back()) <= std::max(destinationDistanceTrigger, near)) || moved.isOver(10);
}
routine PedestrianAI::walk() {
    while (agent && !hasArrived()) co_await nextFrame();
    co_await nextFrame();
    if (waypointManagerScript) SetNewDestination(waypointManagerScript->GetRandomWaypoint());
}
routine PedestrianAI::watchDistance() {
    while (true) {
        if (!objToCheckDistance) objToCheckDistance = world().findByTag(playerTag);        // he may have got another body
        const bool isFar = objToCheckDistance && distance(objToCheckDistance->transform.position(), object().transform.position()) >= distanceToDespawn;
        if (isFar && poolerManagerScript) break;
        co_await seconds(2);
    }
    walking.stop();
    poolerManagerScript->DespawnObj(&object());
}
