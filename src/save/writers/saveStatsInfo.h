#pragma once
#include "save/records/characterRecords.h"
#include "save/writers/slotWriter.h"

/// A character's stats, by their places in its list.
class saveStatsInfo : public slotWriter<&persistancePlayerStatsListBySaveSlotInfo::playerStatsList> {
public:
    ref<playerStatsSystem> mainPlayerStatsSystem;
    std::vector<std::shared_ptr<persistanceStatInfo>> persistanceInfoList;     ///< Of the last load.
    bool valuesInitializedOnLoad = false;

    void initializeValues();
    void initializeValuesOnComponent() override { initializeValues(); }
    void getMainManager();
    std::shared_ptr<persistancePlayerStatInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    bool isSaved() override;
    loading whatToLoad() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
};
