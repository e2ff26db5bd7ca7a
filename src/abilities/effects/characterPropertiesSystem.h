#pragma once
#include "abilities/effects/characterStateAffectedInfo.h"

/// Status effects of a character, by name.
class characterPropertiesSystem : public component {
public:
    bool characeterStatesAffectedEnabled = true;
    std::vector<ref<characterStateAffectedInfo>> characterStateAffectedInfoList;

    void activateStateAffected(const std::string& stateName, float stateDuration, float stateAmount);
    ref<characterStateAffectedInfo> getCharacterStateAffectedInfoByName(const std::string& stateName);
    ref<sceneObject> getCharacterStateAffectedInfoSceneObjectByName(const std::string& stateName);
};
