#pragma once
#include "platform/scene/component.h"

class remotePlayerNavmeshOverride;

/// Leads the player's character to a place when an event says so.
class remotePlayerNavmeshOverrideSystem : public component {
public:
    bool activateNavmesh = false;
    ref<remotePlayerNavmeshOverride> mainRemotePlayerNavmeshOverride;      ///< Without one it leads whoever is played.
    ref<transform> navmeshTargetTransform;

    void setRemoteNavmeshState() { setRemoteNavmeshStateExternally(activateNavmesh); }
    void setRemoteNavmeshStateExternally(bool state) { state ? activateRemoteNavmesh() : disableRemoteNavmesh(); }
    void activateRemoteNavmesh();
    void disableRemoteNavmesh();

private:
    ref<remotePlayerNavmeshOverride> findPlayer() const;
    ref<remotePlayerNavmeshOverride> ledPlayer;
};
