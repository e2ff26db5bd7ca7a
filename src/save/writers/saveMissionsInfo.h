#pragma once
#include "save/records/storyRecords.h"
#include "save/writers/slotWriter.h"

/// A player's list of missions. Those of this scene go on; all others are only listed.
class saveMissionsInfo : public slotWriter<&persistancePlayerMissionsListBySaveSlotInfo::playerMissionsList> {
public:
    ref<objectiveLogSystem> mainObjectiveLogSystem;
    std::vector<shared<persistanceMissionInfo>> persistanceInfoList;  ///< Of the last load.
    bool showCurrentDebugInfo = false;

    void initializeValues();

    void initializeValuesOnComponent() override { initializeValues(); }

    void getMainManager();
    shared<persistancePlayerMissionInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();
    void debugMissionInfo(shared<persistanceMissionInfo> missionInfo);  ///< On one line.

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
};
