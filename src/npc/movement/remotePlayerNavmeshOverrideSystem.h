#pragma once
#include "platform/scene/component.h"

class remotePlayerNavmeshOverride;

/// Walks the player's character to a place, called by events.
class remotePlayerNavmeshOverrideSystem : public component {
public:
    bool activateNavmesh = false;
    ref<remotePlayerNavmeshOverride> mainRemotePlayerNavmeshOverride;  ///< Empty: the current player.
    ref<transform> navmeshTargetTransform;

    void setRemoteNavmeshState() { setRemoteNavmeshStateExternally(activateNavmesh); }

    void setRemoteNavmeshStateExternally(bool state) { state ? activateRemoteNavmesh() : disableRemoteNavmesh(); }

    void activateRemoteNavmesh();
    void disableRemoteNavmesh();

private:
    ref<remotePlayerNavmeshOverride> findOverride() const;
    ref<remotePlayerNavmeshOverride> activeOverride;
};
