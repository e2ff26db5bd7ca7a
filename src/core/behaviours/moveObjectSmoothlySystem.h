#pragma once
#include "platform/scene/component.h"

/// Moves an object to one of its named places.
class moveObjectSmoothlySystem : public component {
public:
    struct objectPositionStateInfo {
        std::string Name;
        vector3 targetPosition;  ///< In the parent's space.
        /// Metres a second at least: it gathers speed, so what shall creep is a `waypointPlatform`. 0 arrives at once.
        float movementSpeed = 0;
        bool isCurrentPosition = false;
    };

    std::vector<shared<objectPositionStateInfo>> objectPositionStateInfoList;
    shared<objectPositionStateInfo> currentObjectPositionStateInfo;
    routineSlot movementRoutine;

    void moveObjectToPosition(const std::string& positionName);

    void stopMoveObjectToPositionRoutine() { movementRoutine.stop(); }

private:
    routine move(vector3 target, float speed);
    bool arrived = true;
};
