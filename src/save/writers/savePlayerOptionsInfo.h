#pragma once
#include "save/records/characterRecords.h"
#include "save/writers/slotWriter.h"

/// What a player has chosen in the options, by their places.
class savePlayerOptionsInfo : public slotWriter<&persistancePlayerOptionsListBySaveSlotInfo::playerOptionsList> {
public:
    ref<playerOptionsEditorSystem> mainPlayerOptionsEditorSystem;
    std::vector<std::shared_ptr<persistanceOptionsInfo>> persistanceInfoList;  ///< Of the last load.

    std::shared_ptr<persistancePlayerOptionsInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    bool isSaved() override;
    loading whatToLoad() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
};
