#pragma once
#include "npc/movement/playerNavMeshSystem.h"

/// Lets the scene walk a player's character somewhere.
class remotePlayerNavmeshOverride : public component {
public:
    ref<playerNavMeshSystem> mainPlayerNavMeshSystem;
    bool playerNavMeshActive = false;

    void enablePlayerNavMeshState() { setPlayerNavMeshEnabledState(true); }

    void disablePlayerNavMeshState() { setPlayerNavMeshEnabledState(false); }

    void setPlayerNavMeshEnabledState(bool state);
    void setPlayerNavMeshTransformTargetPosition(ref<transform> targetTransform);
    void setPlayerNavMeshTargetPosition();  ///< To where this component is.
};
