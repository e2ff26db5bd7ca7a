#include "core/playerStateSystem.h"
#include "blocks/named.h"

/// It holds at once, but begins when those whom it tells are there, or when somebody asks for another one.
void playerStateSystem::created() { if (activateStateOnStart) stateFromTheBeginning = choose(stateToActivateOnStart); }
void playerStateSystem::start() { if (const auto state = std::exchange(stateFromTheBeginning, {})) begin(state); }

void playerStateSystem::setPlayerState(const std::string& stateName) {
    start();
    if (const auto state = choose(stateName)) begin(state);
}

/// Ends the others. None when it may not hold now.
shared<playerStateSystem::playerStateInfo> playerStateSystem::choose(const std::string& stateName) {
    if (!playerStatesEnabled || !states.canChoose()) return {};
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
    states.choose(enabledOnes(playerStateInfoList, &playerStateInfo::stateEnabled), state, &playerStateInfo::stateActive, [](playerStateInfo& other, bool wasActive) {
        if (!wasActive) return;
        other.stateDurationRoutine.stop();
        other.useTemporalStateDuration = false;
        other.eventOnStateEnd();
    });
    return state;
}
void playerStateSystem::begin(const shared<playerStateInfo>& state) {
    state->stateDurationRoutine.stop();
    state->eventOnStateStart();                // which may ask for a duration, or for another state
    if (!state->stateActive) return;
    stateBegan.set();
    stateLasts.reset();
    if (state->useTemporalStateDuration) stateLasts = state->temporalStateDuration;
    else if (state->useStateDuration) stateLasts = state->stateDuration;
    endInTime();
}
/// Time passes for a character who is switched off, but nothing ends then: the rest is made up for afterwards.
void playerStateSystem::switchedOn() { endInTime(); }
void playerStateSystem::endInTime() {
    const auto state = currentPlayerStateInfo;
    if (!stateLasts || !state || !state->stateActive || state->stateDurationRoutine.running()) return;
    state->stateDurationRoutine = endAfter(state, *stateLasts - static_cast<float>(stateBegan.passed()));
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
    state->stateActive = false;
    state->useTemporalStateDuration = false;
    state->eventOnStateEnd();
}
void playerStateSystem::setUseTemporalDurationOnState(const std::string& nameAndSeconds) {
    const auto cut = nameAndSeconds.find('_');
    float duration = 0;
    if (cut == nameAndSeconds.npos || !parseNumber(std::string_view(nameAndSeconds).substr(cut + 1), duration)) return;
    const auto state = firstNamed(playerStateInfoList, std::string_view(nameAndSeconds).substr(0, cut));
    if (!state) return;
    state->useTemporalStateDuration = true;
    state->temporalStateDuration = duration;
}
