#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class playerAbilitiesSystem;
class texture;

/// Something special that a character can do at the press of the ability key: each kind derives from this and answers the
/// press, the hold or the release. `playerAbilitiesSystem` chooses one, and refuses what its rules forbid: cool-down, time limit,
/// ground, energy. Its switches speak of a press that begins it and one that ends it, since many stay on in between.
class abilityInfo : public component {
public:
    std::string Name;
    ref<texture> abilityTexture, abilitySprite;  ///< On the wheel; on the direct keys, if another one.
    bool abilityEnabled = false;
    bool addAbilityToUIWheelActive = true;
    bool updateAbilityActive = false;  ///< `updateAbilityState` runs each physics step while it is chosen.
    bool deactivateAbilityWhenChangeToAnother = false;
    bool disableAbilityInputInUseStateOnPressDown = false;
    bool canBeUsedOnlyOnGround = false;
    bool abilityVisibleOnWheelSelection = true;

    bool useTimeLimit = false;
    float timeLimit = 0;
    /// It begins with the press that begins the ability, otherwise with the one that ends it.
    bool useLimitWhenAbilityCurrentActiveFromPress = false;
    bool callInputToDeactivateAbilityOnTimeLimit = false;  ///< At its end the press is played once more.
    event<> eventOnTimeLimitBefore, eventOnTimeLimitAfter;
    bool useTimeLimitOnPressDown = false, useTimeLimitOnPressUp = false;
    bool avoidAbilityInputWhileLimitActive = false;
    bool resetAbilityCurrentlyActiveFromPressStateOnTimeLimit = false;
    bool avoidToUseOtherAbilitiesWhileLimitActive = false;

    bool useCoolDown = false;
    float coolDownDuration = 0;
    bool useCoolDownWhenAbilityCurrentlyActiveFromPress = false;  ///< Like that of the limit.
    event<> eventOnCoolDownActivate;
    bool useCoolDownOnPressDown = false, useCoolDownOnPressUp = false;
    bool activateCoolDownAfterTimeLimit = false;

    bool useInputOnPressDown = false, useInputOnPressHold = false, useInputOnPressUp = false;
    bool checkIfInputPressDownBeforeActivateUp = false;

    bool useEnergyOnAbility = false;
    bool useEnergyWithRate = false;  ///< The kind spends it bit by bit, not the press.
    float energyAmountUsed = 0;
    bool useEnergyOnPressDown = false, useEnergyOnPressHold = false, useEnergyOnPressUp = false;
    /// Only by the press that begins it; by the release that ends it.
    bool useEnergyOnceOnPressDown = false, useEnergyOnceOnPressUp = false;

    ref<playerAbilitiesSystem> mainPlayerAbilitiesSystem;
    bool useEventsOnSetCurrentAbility = false;
    event<> eventOnSetCurrentAbility;
    bool useEventOnUseAbility = false;
    event<> eventOnUseAbility;
    event<> eventToDeactivateAbility;

    bool abilityCurrentlyActiveFromPressDown = false, abilityCurrentlyActiveFromPressUp = false;  ///< Toggled by each accepted press.
    bool isCurrentAbility = false;
    bool coolDownInProcess = false, timeLimitInProcess = false;

    float timeInProcess() const {
        return static_cast<float>(countdownStartedAt.elapsed());
    }  ///< Seconds of cool-down or time limit so far.

    virtual void updateAbilityState() {}

    virtual void enableAbility() {}  ///< It was chosen, or can be used again.

    virtual void disableAbility() {}

    virtual void deactivateAbility() {}  ///< Ends what it does, however that came about; twice is harmless.

    virtual void activateSecondaryActionOnAbility() {}  ///< Bound by data.

    virtual void onKeyDown() {}  ///< Even if the press is refused.

    virtual void useAbilityPressDown() {}

    virtual void useAbilityPressHold() {}

    virtual void useAbilityPressUp() {}

    virtual bool ownsCurrentAction() const { return false; }  ///< The current action is its own and doesn't count as busy.

    void disableAbilityCurrentActiveFromPressState() { abilityCurrentlyActiveFromPressDown = abilityCurrentlyActiveFromPressUp = false; }

    void enableAbilityExternally();
    void disableAbilityExternally();

    void enableOrDisableAbilityExternally(bool state) { state ? enableAbilityExternally() : disableAbilityExternally(); }

    void setAbilityVisibleOnWheelSelectionState(bool state) { abilityVisibleOnWheelSelection = state; }

    void checkEventOnSetCurrentAbility() {
        if (useEventsOnSetCurrentAbility) eventOnSetCurrentAbility();
    }

    void checkUseEventOnUseAbility() {
        if (useEventOnUseAbility) eventOnUseAbility();
    }

    void checkEventToDeactivateAbility() { eventToDeactivateAbility(); }

    void activateCoolDown();
    void stopActivateCoolDown();
    void activateTimeLimit();
    void stopActivateTimeLimit();
    void activateUpdateAbility();

    void stopActivateUpdateAbility() { updateAbilityRoutine.stop(); }

    void setCoolDownDurationValue(float newValue) { coolDownDuration = newValue; }

    void setTimeLimitValue(float newValue) { timeLimit = newValue; }

    void setUseCoolDownValue(bool state) { useCoolDown = state; }

    void setUseTimeLimitValue(bool state) { useTimeLimit = state; }

    void setUseEnergyOnAbilityValue(bool state) { useEnergyOnAbility = state; }

    void setEnergyAmountUsedValue(float newValue) { energyAmountUsed = newValue; }

    void setUseInputOnPressDownState(bool state) { useInputOnPressDown = state; }

    void setUseInputOnPressHoldState(bool state) { useInputOnPressHold = state; }

    void setUseInputOnPressUpState(bool state) { useInputOnPressUp = state; }

    // For tools that prepare a character.
    void enableOrDisableAbilityFromEditor(bool state) { abilityEnabled = state; }

protected:
    void switchedOff() override;
    bool wasBusyAtPress() const;  ///< At the last press.

private:
    routine runUpdates();
    routine runTimeLimit();
    routine runCoolDown();
    routineSlot updateAbilityRoutine, coolDownRoutine, timeLimitRoutine;
    timestamp countdownStartedAt;
};
