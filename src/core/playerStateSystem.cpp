#include "core/playerStateSystem.h"
#include "blocks/named.h"

void playerStateSystem::created() { if (playerStatesEnabled && activateStateOnStart) setPlayerState(stateToActivateOnStart); }

void playerStateSystem::setPlayerState(const std::string& stateName) {
    if (!playerStatesEnabled) return;
    const int index = indexNamed(playerStateInfoList, stateName);
    if (index < 0) return;
    const auto state = playerStateInfoList[index];
    if (!state->stateEnabled) return logInformation("State " + state->Name + " not enabled", this);
    if (!checkIfStateCanChange(index)) return;

    for (const auto& other : std::vector(playerStateInfoList)) {
        if (other == state || !other->stateEnabled) continue;
        const bool wasActive = std::exchange(other->stateActive, false);
        if (!wasActive) continue;
        if (other->stateDurationRoutine.running()) other->useTemporalStateDuration = false;
        other->stateDurationRoutine.stop();
        other->eventOnStateEnd();
    }
    currentPlayerStateInfo = state;
    currentStateName = state->Name;
    state->stateActive = true;
    state->stateDurationRoutine.stop();
    if (state->useTemporalStateDuration) state->stateDurationRoutine = endAfter(state, state->temporalStateDuration);
    else if (state->useStateDuration) state->stateDurationRoutine = endAfter(state, state->stateDuration);
    state->eventOnStateStart();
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
routine playerStateSystem::endAfter(std::shared_ptr<playerStateInfo> state, float duration) {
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
