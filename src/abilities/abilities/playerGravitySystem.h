#pragma once
#include "abilities/abilities/abilityInfo.h"

/// Tricks with gravity: what they are is bound to its event.
class playerGravitySystem : public abilityInfo {
public:
    void useAbilityPressDown() override { checkUseEventOnUseAbility(); }
};
