#include "online/WaypointManager.h"
#include "online/MineGizmoHelper.h"
#include "online/PedestrianAI.h"
#include "online/PoolingManager.h"
#include "platform/graphics/lineDrawer.h"

ref<transform> WaypointManager::GetRandomWaypoint() const {
    if (connectedWaypoints.empty()) return {};
    return connectedWaypoints[static_cast<std::size_t>(randomIntBelow(0, static_cast<int>(connectedWaypoints.size())))];
}

void WaypointManager::SpawnPedestrian() {
    const auto pedestrian = pedestrainPooler ? pedestrainPooler->TryPoolingObj() : ref<sceneObject>();
    const auto walker = pedestrian ? pedestrian->get<PedestrianAI>() : ref<PedestrianAI>();
    if (!walker) return;
    walker->waypointManagerScript = this;
    pedestrian->transform.setParent({});
    pedestrian->transform.setPosition(object().transform.position());
    pedestrian->setActive(true);
    walker->InitDestination();
}

/// Lines from the centre to each neighbour and back.
void WaypointManager::beforeDrawing() {
    if (!isSelected) return;
    const auto lines = object().getOrAdd<lineDrawer>();
    const vector3 here = object().transform.position();
    lines->setPointCount(0);
    for (const auto& neighbour : connectedWaypoints)
        if (neighbour) lines->points.insert(lines->points.end(), {here, neighbour->position()});
    lines->points.push_back(here);
    MineGizmoHelper::DrawnGizmoCircle(lines, here, 2, {1, 0, 0, 1}, 5);
}
