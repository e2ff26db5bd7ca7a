#include "platform/scene/loading.h"

/// `--check-data` reports abilities that don't exist.
static const nameReferences abilities({"playerShieldSystem.Name", "playerGravitySystem.Name", "playerTeleportSystem.Name",
                                              "customAbilitySystem.Name", "templateAbilitySystem.Name", "playerStealthSystem.Name"},
        {"playerAbilitiesSystem.setCurrentAbilityByName()", "playerAbilitiesSystem.setCurrentAbilityByNameWithoutChecks()",
                "playerAbilitiesSystem.enableAbilityByName()", "playerAbilitiesSystem.disableAbilityByName()",
                "playerAbilitiesSystem.deactivateAbilityByName()", "playerAbilitiesSystem.inputSelectAndPressDownNewAbility()",
                "playerAbilitiesSystem.inputSelectAndPressDownNewSeparatedAbility()", "playerAbilitiesUISystem.activateAbilityCoolDown()",
                "playerAbilitiesUISystem.activateAbilityLimit()", "changePlayerStateOnTriggerSystem.abilityNameToSet",
                "objectExperienceSystem.abilityToGetName"});
static const nameReferences powers({"otherPowers.shootsettings.powersList.Name"},
        {"otherPowers.setCurrentPowerByName()", "otherPowers.enableRegularPowerListElement()",
                "otherPowers.disableRegularPowerListElement()", "otherPowers.shootPowerExternally()",
                "changePlayerStateOnTriggerSystem.currentPowerName"});
static const nameReferences spells({"magicSpellActionSystem.magicSpellActionInfoList.Name",
                                           "magicSpellActionSystem.magicSpellActionInfoList.magicTypeName"},
        {"magicSpellActionSystem.useMagicSpell()"});
static const nameReferences oxygenStates({"oxygenSystem.oxygenStateInfoList.Name"},
        {"oxygenSystem.setOxygenStateByName()", "oxygenSystem.activateOxygenState()", "oxygenSystem.disableOxygenState()",
                "oxygenSystem.oxygenStateNameByDefault"});
static const nameReferences staminaStates({"staminaSystem.staminaStateInfoList.Name"},
        {"staminaSystem.activeStaminaState()", "staminaSystem.disableStaminaState()"});
static const nameReferences stats({"playerStatsSystem.statInfoList.Name"},
        {"dialogContentSystem.completeDialogInfoList.dialogInfoList.dialogLineInfoList.statName", "stopwatch.statName",
                "currencySystem.statName"});
static const nameReferences skills({"playerSkillsSystem.skillCategoryInfoList.skillInfoList.Name"},
        {"playerSkillsSystem.getSkillByName()", "playerSkillsSystem.unlockSkillSlotByName()", "objectExperienceSystem.skillToGetName",
                "playerExperienceSystem.levelInfoList.statInfoList.skillNameToUnlock",
                "playerSkillsUISystem.skillUICategoryInfoList.skillUIInfoList.skillNameListToUnlock"});
