#pragma once
#include "abilities/effects/characterStateAffectedInfo.h"

class playerController;

/// Slows the movements of a character that thinks for itself.
class characterSlowDownVelocity : public characterStateAffectedInfo {
public:
    bool animationSpeedCanBeChanged = true;
    ref<playerController> mainPlayerController;

    void activateStateAffected(float stateDuration, float stateAmount) override;
};
