#pragma once
#include "platform/scene/component.h"

/// Moves the camera with the steps of its character.
class headBob : public component {
public:
    bool headBobEnabled = true, useDynamicIdle = false, externalShakingActive = false;
    float timeToActiveDynamicIdle = 5;

    void setState(const std::string& stateName);
    void playerAliveOrDead(bool state);
    void setFirstOrThirdHeadBobView(bool state);
};
