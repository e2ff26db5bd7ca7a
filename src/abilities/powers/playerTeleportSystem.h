#pragma once
#include "platform/scene/component.h"

/// Brings a character to where it looks, in a flash.
class playerTeleportSystem : public component {
public:
    bool teleportInProcess = false;
    void teleportPlayer(ref<transform> objectToMove, vector3 teleportPosition, bool checkPositionAngle, bool changeFov, float newFovValue, float fovChangeSpeed, float teleportSpeed,
                        bool rotatePlayerTowardPosition, bool teleportInstantlyToPositionValue, bool useActionSystemOnTeleportValue, bool useSmoothCameraFollowStateOnTeleportValue,
                        float smoothCameraFollowDurationValue);
    void resumeIfTeleportActive();
};
