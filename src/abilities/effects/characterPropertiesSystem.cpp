#include "abilities/effects/characterPropertiesSystem.h"

void characterPropertiesSystem::activateStateAffected(const std::string& stateName, float stateDuration, float stateAmount) {
    if (!characeterStatesAffectedEnabled) return;
    for (const auto& state : characterStateAffectedInfoList)
        if (state && state->stateEnabled && state->stateAffectedName == stateName) state->activateStateAffected(stateDuration, stateAmount);
}

ref<characterStateAffectedInfo> characterPropertiesSystem::getCharacterStateAffectedInfoByName(const std::string& stateName) {
    for (const auto& state : characterStateAffectedInfoList)
        if (state && state->stateAffectedName == stateName) return state;
    return {};
}

ref<sceneObject> characterPropertiesSystem::getCharacterStateAffectedInfoSceneObjectByName(const std::string& stateName) {
    const auto state = getCharacterStateAffectedInfoByName(stateName);
    return state ? &state->object() : nullptr;
}
