#pragma once
#include "platform/scene/component.h"

/// The abilities of a character.
class playerAbilitiesSystem : public component {
public:
    void enableOrDisableAbilityGroupByName(const std::vector<std::string>& abilityNameList, bool state);
    void inputSelectAndPressDownNewAbilityTemporally(const std::string& abilityName, bool abilityIsTemporallyActivated);
    void inputPressUpUseCurrentAbility();
    bool checkIfAbilitiesOnUseOrCooldown(const std::string& abilityName);
    void deactivateAllAbilites();
    void setCurrentAbilityByName(const std::string& abilityName);
};
