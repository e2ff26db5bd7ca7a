/*
 * Connects the skill system to listWriter, which asks getPersistanceList for the record to save,
 * and on a load fills persistanceInfoList before it calls loadInfoOnMainComponent.
 */
#pragma once
#include "save/records/characterRecords.h"
#include "save/writers/slotWriter.h"

/// What a character has learnt, by the places of categories and skills.
class saveSkillsInfo : public listWriter<saveSkillsInfo, &persistancePlayerSkillsListBySaveSlotInfo::playerSkillsList,
                               &persistancePlayerCategorySkillInfo::categorySkillsList> {
public:
    saveSkillsInfo() : listWriter({"skills", "Number of skills: ", "Skills", ""}) {}

    ref<playerSkillsSystem> mainPlayerSkillsSystem;
    std::vector<shared<persistanceCategorySkillInfo>> persistanceInfoList;  ///< Of the last load.
    // Set by loadInfoOnMainComponent, even if no record was found; from then on initializeValues
    // no longer initialises the skills.
    bool valuesInitializedOnLoad = false;

    void initializeValues();

    void initializeValuesOnComponent() override { initializeValues(); }

    void getMainManager();
    shared<persistancePlayerCategorySkillInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
};
