#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class health;
class soundClip;
class soundSource;
class uiImage;
class uiText;

/// A character's air, where there is none to breathe: under water, in space. It runs out while the named state of that place
/// lasts, and hurts or kills when it is gone; afterwards it comes back.
class oxygenSystem : public component {
public:
    struct oxygenStateInfo {
        std::string Name;
        bool stateEnabled = true;
        float damagePlayerOnOxygenEmptyRate = 0, damagePlayerOnOxygenEmptyAmount = 0;  ///< Seconds between two hits, and their damage.
        bool killPlayerOnOxygenEmpty = false;
        event<> eventOnOxygenActive, eventOnOxygenDeactivate, eventOnOxygenEmpty, eventOnOxygenRefilled;
        bool useOxygenSound = true;
        float oxygenSoundRate = 2;  ///< Seconds between two breaths …
        float oxygenAmountToIncreaseSoundRate = 15;
        float oxygenSoundIncreasedRate = 1;  ///< … and from that amount down.
        ref<soundSource> oxygenSoundSource;
        ref<soundClip> clipToUseOnOxygenSound;
    };

    bool oxygenSystemEnabled = true;
    float oxygenUseRate = 0;  ///< A second.
    color regularOxygenColor, closeToEmptyOxygenColor, regularOxygenTextColor, closeToEmptyOxygenTextColor;
    float closeToEmptyOxygenAmount = 0;
    float oxygenAmount = 0;       ///< What it is at the start is also its maximum.
    float refillOxygenRate = 18;  ///< A second.
    float refillOxygenDelayAfterUse = 0;
    bool oxygenObjectAlwaysActive = false;  ///< Its panel never hides.
    float timeToDisableOxygenObject = 0;
    bool waitToOxygenFilledToUseAgain = false;
    float eventOnOxygenDepletedRate = 0;
    bool useOxygenUIOnScreenOnAnyView = false;  ///< The first-person panel shows in all views.
    std::vector<shared<oxygenStateInfo>> oxygenStateInfoList;
    std::string oxygenStateNameByDefault = "Oxygen On Space";
    event<> eventOnOxygenRefilled, eventOnOxygenEmpty, eventOnOxygenDepleted, eventOnOxygenActive, eventOnOxygenDeactivate,
            eventOnOxygenEmptyDeath;
    ref<uiImage> oxygenSlider;
    ref<uiText> oxygenAmountText;
    ref<sceneObject> oxygenObject, firstPersonOxygenPanel;
    ref<uiText> firstPersonOxygenAmountText;
    ref<health> mainHealth;

    bool oxygenEmpty = false;  ///< Until it is full or topped up.
    bool refillingOxygen = false, usingOxygen = false, oxygenRefilled = true;
    bool firstPersonActive = false;
    shared<oxygenStateInfo> currentOxygenStateInfo;
    float originalOxygenAmount = 0;  ///< The most that there can be.
    float auxOxygenAmount = 0;       ///< With what pickups on their way will add.
    bool oxygenSliderHidden = false;
    float curretnOxygenSoundRate = 0;

    void setOxygenStateByName(const std::string& oxygenStateName);
    void activateOxygenState(const std::string& oxygenStateName);
    void activeOxygenState();
    void disableOxygenState(const std::string& oxygenStateName);
    void disableOxygenState();
    void disableOxygenOnDeath();

    void getOxygen(float amount);
    void refillOxygen(float refillDelay);

    void stopRefillRoutine() { refillRoutine.stop(); }

    void updateOxygenState();

    float getOxygenAmountToLimit() const { return originalOxygenAmount - auxOxygenAmount; }  ///< Room that no pickup on its way will fill.

    void addAuxOxygenAmount(float amount) { auxOxygenAmount += amount; }

    void initializeOxygenAmount(float newValue) { oxygenAmount = newValue; }

    void increaseTotalOxygenAmount(float extraValue);

    void initializeOxygenUseRate(float newValue) { oxygenUseRate = newValue; }

    void increaseOxygenUseRate(float newValue) { oxygenUseRate += newValue; }

    void setFirstPersonActiveState(bool state) { firstPersonActive = state; }

    void setOxygenSystemEnabledState(bool state) { oxygenSystemEnabled = state; }

protected:
    void start() override;
    void step() override;

    void switchedOff() override { refillingOxygen = false; }  ///< Refills again when reactivated.

private:
    void consumeOxygen();
    void suffocate(const oxygenStateInfo&);
    void updateBreathSound(const oxygenStateInfo&);
    void hidePanelWhenFull();
    void showPanels();
    void showAmount(const std::string& number);
    void callEvents(event<> oxygenSystem::*systemEvent, event<> oxygenStateInfo::*stateEvent);
    void stopUsingOxygen();
    routine refill(float delay);
    routineSlot refillRoutine;
    bool diedUsingOxygen = false;  // if revived, he is still without air
    timestamp lastTimeOxygenRefilled, lastTimeOxygenDepleted, lastTimeOxygenSoundPlayed, lastTimeOxygenStateDepleted;
};
