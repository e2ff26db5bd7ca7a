#pragma once
#include "platform/scene/component.h"

class remotePlayerNavmeshOverride;

/// Leads the player's character to a place when an event says so.
class remotePlayerNavmeshOverrideSystem : public component {
public:
    bool activateNavmesh = false;
    ref<remotePlayerNavmeshOverride> mainRemotePlayerNavmeshOverride;      ///< Found in the scene if need be.
    ref<transform> navmeshTargetTransform;

    void setRemoteNavmeshState() { setRemoteNavmeshStateExternally(activateNavmesh); }
    void setRemoteNavmeshStateExternally(bool state) { state ? activateRemoteNavmesh() : disableRemoteNavmesh(); }
    void activateRemoteNavmesh();
    void disableRemoteNavmesh();

private:
    bool findPlayer();
};
