#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class playerComponentsManager;
class playerController;

/// Rewards a dodge in the right moment: for a while all others move slowly.
class perfectDodgeSystem : public component {
public:
    bool perfectDogdeEnabled = true;
    bool perfectDodgeActive = false;
    std::string characterStateAffectedName =
            "Character Slow Down Velocity";  ///< What befalls them; who has nothing of that name is spared.
    float slowDownSpeedOnCharacters = 0.2f, slowDownSpeedDurationOnCharacters = 4;
    bool activateSlowDownOnMainPlayer = false;
    float slowDownSpeedOnPlayer = 0.8f, slowDownSpeedDurationOnPlayer = 2;
    bool useCoolDown = false;
    float coolDownAmount = 0;  ///< Seconds from one to the next.
    bool useEventsOnStateChange = false;
    event<> eventOnPerfectDodgeEnabled, eventOnPerfectDodgeDisabled;
    ref<playerController> mainPlayerController;
    std::vector<ref<playerComponentsManager>> AIPlayerControllerList;

    void activatePerfectDodge();
    void stopActivatePerfectDodgeRoutine();
    void checkEventsOnStateChange(bool state);

protected:
    void switchedOff() override { stopActivatePerfectDodgeRoutine(); }

private:
    void setPerfectDodgeState(bool state);
    void slowDownCharacters();
    routine activatePerfectDodgeRoutine();
    routineSlot perfectDodgeRoutine;
    timestamp lastTimePerfectDodgeActive;
};
