#pragma once
#include "platform/scene/component.h"

/// Puts hands, feet and body of a character where weapons, vehicles and modes want them.
class IKSystem : public component {
public:
    void stopAllMovementRoutines();
    void disableAllIKStates();
    void setIKBodyState(bool state, const std::string& IKBodyStateName);
};
