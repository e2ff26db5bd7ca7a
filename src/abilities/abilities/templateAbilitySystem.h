#pragma once
#include "abilities/abilities/abilityInfo.h"

/// The plainest kind: a press raises its event. Where a new kind begins.
class templateAbilitySystem : public abilityInfo {
public:
    void useAbilityPressDown() override { checkUseEventOnUseAbility(); }
};
