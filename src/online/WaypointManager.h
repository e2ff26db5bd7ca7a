#pragma once
#include "platform/scene/component.h"

class PoolingManager;

/// One waypoint of a street.
class WaypointManager : public component {
public:
    std::vector<ref<transform>> connectedWaypoints;  ///< Neighbours; each has a WaypointManager.
    ref<PoolingManager> pedestrainPooler;
    bool isSelected = false;  ///< Draws its connections.

    ref<transform> GetRandomWaypoint() const;
    void SpawnPedestrian();

protected:
    void beforeDrawing() override;
};
