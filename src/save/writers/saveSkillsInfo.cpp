/*
 * Copies a character's skills into a record and back, matching categories and skills by position,
 * since no names are saved. On a load the base class fills persistanceInfoList and calls
 * loadInfoOnMainComponent, which copies the values in and then initialises the skill system once.
 * The flag valuesInitializedOnLoad keeps initializeValues from initialising it again.
 */
#include "save/writers/saveSkillsInfo.h"
#include "abilities/stats/playerSkillsSystem.h"

void saveSkillsInfo::getMainManager() {
    if (!mainPlayerSkillsSystem) mainPlayerSkillsSystem = partOrFirst(&playerComponentsManager::mainPlayerSkillsSystem);
}

std::optional<saveSkillsInfo::saveLoadFlags> saveSkillsInfo::getSaveLoadFlags() {
    getMainManager();
    if (!mainPlayerSkillsSystem || !mainPlayerSkillsSystem->playerSkillsActive) return std::nullopt;
    // One setting serves both directions: skills that are not saved are not loaded either.
    return saveLoadFlags{
            mainPlayerSkillsSystem->saveCurrentPlayerSkillsToSaveFile, mainPlayerSkillsSystem->saveCurrentPlayerSkillsToSaveFile};
}

/// Leaves the skills alone after a load: `loadInfoOnMainComponent` initialises them.
void saveSkillsInfo::initializeValues() {
    getMainManager();
    if (!mainPlayerSkillsSystem) return;
    mainPlayerSkillsSystem->isLoadingGame = false;
    if (!valuesInitializedOnLoad) mainPlayerSkillsSystem->initializeSkillsValues();
}

shared<persistancePlayerCategorySkillInfo> saveSkillsInfo::getPersistanceList(int playerID, bool) {
    const auto record = std::make_shared<persistancePlayerCategorySkillInfo>(playerID);
    for (const auto& category : mainPlayerSkillsSystem->skillCategoryInfoList) {
        const auto saved = record->categorySkillsList.emplace_back(std::make_shared<persistanceCategorySkillInfo>());
        for (const auto& skill : category->skillInfoList)
            saved->skillsList.push_back(std::make_shared<persistanceSkillInfo>(skill->skillUnlocked, skill->skillActive,
                    skill->skillComplete, skill->currentValue, skill->currentBoolState, skill->currentSkillLevel));
    }
    return record;
}

/// There may be more skills now than when he saved.
void saveSkillsInfo::loadInfoOnMainComponent() {
    // Must be set before the call below, which would otherwise initialise the skills before the
    // saved values are in place.
    valuesInitializedOnLoad = true;
    initializeValues();
    playerSkillsSystem& skills = *mainPlayerSkillsSystem;
    // Stops at the shorter list: with 3 saved categories and 4 present, the fourth keeps its
    // values.
    for (std::size_t i = 0; i < std::min(persistanceInfoList.size(), skills.skillCategoryInfoList.size()); ++i) {
        const auto& saved = persistanceInfoList[i]->skillsList;
        const auto& current = skills.skillCategoryInfoList[i]->skillInfoList;
        for (std::size_t k = 0; k < std::min(saved.size(), current.size()); ++k) {
            // A value that is NaN or infinite discards the whole entry, so that skill keeps its
            // present state.
            if (!std::isfinite(saved[k]->currentValue)) continue;
            current[k]->skillUnlocked = saved[k]->skillUnlocked;
            current[k]->skillActive = saved[k]->skillActive;
            current[k]->skillComplete = saved[k]->skillComplete;
            current[k]->currentValue = saved[k]->currentValue;
            current[k]->currentBoolState = saved[k]->currentBoolState;
            current[k]->currentSkillLevel = saved[k]->currentSkillLevel;
        }
    }
    // The call above has cleared this flag, so it is set again here, before the initialisation
    // that follows.
    skills.isLoadingGame = !persistanceInfoList.empty();
    skills.initializeSkillsValues();
}
