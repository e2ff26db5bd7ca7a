/*
 * Runs the named states of a character in two steps: switchToState checks a request and moves the
 * active mark, then startState raises the start event and sets the clock. setPlayerState does both
 * at once, while at creation the second step is put off. A duration ends in a routine of its own,
 * and scheduleEnd works out the time left from the moment the state started.
 */
#include "core/playerStateSystem.h"
#include "blocks/named.h"

/// Selected at once; its start event waits for the listeners' start, or for the next request.
void playerStateSystem::created() {
    if (activateStateOnStart) pendingState = switchToState(stateToActivateOnStart);
}

void playerStateSystem::start() {
    // Emptied before the event is raised, so the event comes once and a request made inside it
    // finds nothing pending.
    if (const auto state = std::exchange(pendingState, {})) startState(state);
}

void playerStateSystem::setPlayerState(const std::string& stateName) {
    start();
    if (const auto state = switchToState(stateName)) startState(state);
}

/// Ends the others. None when it may not begin now.
shared<playerStateSystem::playerStateInfo> playerStateSystem::switchToState(const std::string& stateName) {
    if (!playerStatesEnabled || !stateChoice.isFreeToChoose()) return {};
    const int index = indexNamed(playerStateInfoList, stateName);
    if (index < 0) return {};
    const auto state = playerStateInfoList[index];
    if (!state->stateEnabled) {
        logInformation("State " + state->Name + " not enabled", this);
        return {};
    }
    if (!checkIfStateCanChange(index)) return {};

    currentPlayerStateInfo = state;
    currentStateName = state->Name;
    // Only enabled states take part. The new state is already stored as current, so listeners of
    // an end event see it.
    stateChoice.choose(onlyWhere(playerStateInfoList, &playerStateInfo::stateEnabled), state, &playerStateInfo::stateActive,
            [](playerStateInfo& other, bool wasActive) {
                if (!wasActive) return;
                other.stateDurationRoutine.stop();
                other.useTemporalStateDuration = false;
                other.eventOnStateEnd();
            });
    return state;
}

void playerStateSystem::startState(const shared<playerStateInfo>& state) {
    // Asking for the active state again restarts its time; without this the old routine would
    // still end it.
    state->stateDurationRoutine.stop();
    state->eventOnStateStart();  // which may ask for a duration, or for another state
    if (!state->stateActive) return;
    stateStartedAt.setToNow();
    currentDuration.reset();
    if (state->useTemporalStateDuration) currentDuration = state->temporalStateDuration;
    else if (state->useStateDuration) currentDuration = state->stateDuration;
    scheduleEnd();
}

/// Time passes for a character who is switched off, but nothing ends then: the rest is made up for afterwards.
void playerStateSystem::switchedOn() { scheduleEnd(); }

void playerStateSystem::scheduleEnd() {
    const auto state = currentPlayerStateInfo;
    if (!currentDuration || !state || !state->stateActive || state->stateDurationRoutine.running()) return;
    // A 5 second state whose component is switched on again 3 seconds after the start gets the
    // remaining 2.
    state->stateDurationRoutine = endAfter(state, *currentDuration - static_cast<float>(stateStartedAt.elapsed()));
}

bool playerStateSystem::checkIfStateCanChange(int stateIndexToCheck) {
    const auto wanted = playerStateInfoList.at(stateIndexToCheck);
    for (const auto& other : playerStateInfoList) {
        if (other == wanted || !other->stateEnabled || !other->stateActive || other->canBeInterruptedWhileActive) continue;
        if (other->statePriority >= wanted->statePriority) continue;
        logInformation("State " + other->Name + " can't be interrupted or has a higher priority", this);
        return false;
    }
    return true;
}

routine playerStateSystem::endAfter(shared<playerStateInfo> state, float duration) {
    co_await seconds(duration);
    // The marks are cleared before the event, so a listener may ask for another state without this
    // one standing in the way.
    state->stateActive = false;
    state->useTemporalStateDuration = false;
    state->eventOnStateEnd();
}

void playerStateSystem::setUseTemporalDurationOnState(const std::string& nameAndSeconds) {
    // Splits at the first underscore: "dizzy_2.5" gives "dizzy" and 2.5, while "very_dizzy_2"
    // leaves "dizzy_2" as the number and is ignored. The duration is read when a state starts,
    // just after its start event; one already running keeps its time.
    const auto separatorIndex = nameAndSeconds.find('_');
    float duration = 0;
    if (separatorIndex == nameAndSeconds.npos || !parseNumber(std::string_view(nameAndSeconds).substr(separatorIndex + 1), duration))
        return;
    const auto state = firstNamed(playerStateInfoList, std::string_view(nameAndSeconds).substr(0, separatorIndex));
    if (!state) return;
    state->useTemporalStateDuration = true;
    state->temporalStateDuration = duration;
}
