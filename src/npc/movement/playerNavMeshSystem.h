#pragma once
#include "platform/scene/component.h"

/// Walks a player's character to where the player has clicked, or where an act begins.
class playerNavMeshSystem : public component {
public:
    bool playerNavMeshEnabled = false, usingPlayerNavmeshExternally = false, showCursorPaused = false;
    bool useDynamicObstacleDetection = false;
    vector3 currentMovementDirection;
    bool followingTarget = false;              ///< On its way; false once it is there.

    virtual void setPlayerNavMeshEnabledState(bool state);
    void setUsingPlayerNavmeshExternallyState(bool state) { usingPlayerNavmeshExternally = state; }
    void setShowCursorPausedState(bool state) { showCursorPaused = state; }
    virtual void checkRaycastPositionWithVector3(vector3 raycastPosition);
    void enableCustomNavMeshSpeed(float newValue);
    void disableCustomNavMeshSpeed();
    void enableCustomMinDistance(float newValue);
    void disableCustomMinDistance();
    void setOriginalUseDynamicObstacleDetection();
};
