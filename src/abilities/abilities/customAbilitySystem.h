#pragma once
#include "abilities/abilities/abilityInfo.h"
#include "blocks/timestamp.h"

/// An ability made of events alone: for each press, hold and release, with rules for how long the key was held.
class customAbilitySystem : public abilityInfo {
public:
    bool useEventOnPressDown = false, useEventOnPressHold = false, useEventOnPressUp = false;
    onlyWith(useInputOnPressDown) event<> eventOnPressDown;
    onlyWith(useInputOnPressHold) event<> eventOnPressHold;
    onlyWith(useInputOnPressUp) event<> eventOnPressUp;
    bool showDebugPrint = false;
    bool useDelayTimeToUseEventOnPressUp = false;
    float delayTimeToUseEventOnPressUp = 0;        ///< Only after so long.
    bool useEventOnPressUpBeforeAndAfter = false;  ///< One for a short press and one for a long one.
    event<> eventOnPressUpBefore, eventOnPressUpAfter;
    float delayTimeToUseEventOnPressUpBefore = 0, delayTimeToUseEventOnPressUpAfter = 0;
    bool useDelayTimeToUseEventOnPressHold = false;
    float delayTimeToUseEventOnPressHold = 0;
    bool useEventOnPressHoldJustOnce = false;  ///< And then the release has none.
    bool useEventOnUpdateAbilityState = false, useEventOnEnableAbility = false, useEventOnDisableAbility = false,
         useEventOnDeactivateAbility = false;
    event<> eventOnUpdateAbilityState, eventOnEnableAbility, eventOnDisableAbility, eventOnDeactivateAbility;

    bool eventTriggeredOnPressHold = false;

    void updateAbilityState() override {
        if (useEventOnUpdateAbilityState) eventOnUpdateAbilityState();
    }

    void enableAbility() override {
        if (useEventOnEnableAbility) eventOnEnableAbility();
    }

    void disableAbility() override {
        if (useEventOnDisableAbility) eventOnDisableAbility();
    }

    void deactivateAbility() override {
        if (useEventOnDeactivateAbility) eventOnDeactivateAbility();
    }

    void onKeyDown() override;
    void useAbilityPressDown() override;
    void useAbilityPressHold() override;
    void useAbilityPressUp() override;

private:
    timestamp lastTimePressDownUsed;
};
