#pragma once
#include "platform/scene/component.h"

/// Walks an NPC along the navigation mesh.
class AINavMesh : public component {
public:
    bool useDynamicObstacleDetection = false;
    vector3 currentMovementDirection;
    bool followingTarget = false;              ///< On its way; false once it is there.
    bool partnerLocated = false;
    ref<transform> partner;

    virtual void pauseAI(bool state);
    virtual void setTarget(ref<transform> newTarget);
    virtual void removeTarget();
    void setTargetType(bool isFriendly, bool isObject);
    void enableCustomNavMeshSpeed(float newValue);
    void disableCustomNavMeshSpeed();
    void enableCustomMinDistance(float newValue);
    void disableCustomMinDistance();
    void setOriginalUseDynamicObstacleDetection();
};
