#include "platform/scene/loading.h"

/// `--check-data` tells an ability that nobody can have.
static const checkedNames abilities({"playerShieldSystem.Name", "playerGravitySystem.Name", "playerTeleportSystem.Name", "customAbilitySystem.Name", "templateAbilitySystem.Name", "playerStealthSystem.Name"},
    {"playerAbilitiesSystem.setCurrentAbilityByName()", "playerAbilitiesSystem.setCurrentAbilityByNameWithoutChecks()", "playerAbilitiesSystem.enableAbilityByName()",
     "playerAbilitiesSystem.disableAbilityByName()", "playerAbilitiesSystem.deactivateAbilityByName()", "playerAbilitiesSystem.inputSelectAndPressDownNewAbility()",
     "playerAbilitiesSystem.inputSelectAndPressDownNewSeparatedAbility()", "playerAbilitiesUISystem.activateAbilityCoolDown()", "playerAbilitiesUISystem.activateAbilityLimit()"});
