#pragma once
#include "platform/scene/component.h"

/// Where a mission goes on after a death.
class checkpointSystem : public component {
public:
    enum class deathLoadCheckpoint { reloadScene, respawn, none };
    deathLoadCheckpoint deathLoackCheckpointType = deathLoadCheckpoint::reloadScene;

    bool thereIsLasCheckpoint();
    void respawnPlayer(ref<sceneObject> player);
};
