#pragma once
#include "save/records/characterRecords.h"
#include "save/writers/slotWriter.h"

/// What a character has learnt, by the places of categories and skills.
class saveSkillsInfo : public slotWriter<&persistancePlayerSkillsListBySaveSlotInfo::playerSkillsList> {
public:
    ref<playerSkillsSystem> mainPlayerSkillsSystem;
    std::vector<std::shared_ptr<persistanceCategorySkillInfo>> persistanceInfoList;        ///< Of the last load.
    bool valuesInitializedOnLoad = false;

    void initializeValues();
    void initializeValuesOnComponent() override { initializeValues(); }
    void getMainManager();
    std::shared_ptr<persistancePlayerCategorySkillInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    bool isSaved() override;
    loading whatToLoad() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
};
