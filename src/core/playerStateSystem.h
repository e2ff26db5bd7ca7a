#pragma once
#include "blocks/exclusiveChoice.h"
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

/// Named states of a character, one active at a time, each with a priority and, if wanted, a duration.
class playerStateSystem : public component {
public:
    struct playerStateInfo {
        std::string Name;
        bool stateEnabled = true;
        bool stateActive = false;
        int statePriority = 0;
        bool canBeInterruptedWhileActive = true;
        event<> eventOnStateStart;
        event<> eventOnStateEnd;
        bool useStateDuration = false;
        float stateDuration = 0;
        routineSlot stateDurationRoutine;
        bool useTemporalStateDuration = false;  ///< Instead of the regular duration, until the state has ended.
        float temporalStateDuration = 0;
    };

    bool playerStatesEnabled = true;
    bool activateStateOnStart = false;
    std::string stateToActivateOnStart;
    std::vector<shared<playerStateInfo>> playerStateInfoList;
    shared<playerStateInfo> currentPlayerStateInfo;
    std::string currentStateName;

    void setPlayerState(const std::string& stateName);
    bool checkIfStateCanChange(int stateIndexToCheck);
    void setUseTemporalDurationOnState(const std::string& nameAndSeconds);  ///< "dizzy_2.5"

protected:
    void created() override;
    void start() override;
    void switchedOn() override;

private:
    shared<playerStateInfo> switchToState(const std::string& stateName);
    void startState(const shared<playerStateInfo>& state);
    void scheduleEnd();
    routine endAfter(shared<playerStateInfo> state, float duration);

    shared<playerStateInfo> pendingState;  // until its start event was raised
    exclusiveChoice stateChoice;
    timestamp stateStartedAt;
    std::optional<float> currentDuration;  // seconds; empty: until another one is set
};
