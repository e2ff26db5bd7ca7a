#pragma once
#include "abilities/effects/characterStateAffectedInfo.h"

/// What can befall a character, by name.
class characterPropertiesSystem : public component {
public:
    std::vector<ref<characterStateAffectedInfo>> characterStateAffectedInfoList;

    ref<characterStateAffectedInfo> getCharacterStateAffectedInfoByName(const std::string& stateName);
};
