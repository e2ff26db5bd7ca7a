#pragma once
#include "abilities/abilities/abilityInfo.h"

/// Unseen by others, until the next press, for a time, or until something ends it.
class playerStealthSystem : public abilityInfo {
public:
    bool stealthModeEnabled = true, stealthModeActive = false;
    event<> eventToActivateStealthMode, eventToDeactivateStealthMode;

    void setStealthModeState(bool state);

    void setStealthModeTimeLimit() { stealthTimeLimitRoutine = endAfterLimit(); }  ///< For events: when it begins, for instance.

    void stopSetStealthModeTimeLimit() { stealthTimeLimitRoutine.stop(); }

    void enableAbility() override { stealthModeEnabled = true; }

    void disableAbility() override;

    void deactivateAbility() override {
        if (stealthModeActive) setStealthModeState(false);
    }

    void useAbilityPressDown() override;

private:
    routine endAfterLimit();
    routineSlot stealthTimeLimitRoutine;
};
