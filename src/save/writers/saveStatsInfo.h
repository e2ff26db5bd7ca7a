/*
 * Connects the stat system to listWriter, which saves what getPersistanceList returns and on a
 * load fills persistanceInfoList before it calls loadInfoOnMainComponent.
 */
#pragma once
#include "save/records/characterRecords.h"
#include "save/writers/slotWriter.h"

/// A character's stats, by their places in its list.
class saveStatsInfo
    : public listWriter<saveStatsInfo, &persistancePlayerStatsListBySaveSlotInfo::playerStatsList, &persistancePlayerStatInfo::statsList> {
public:
    saveStatsInfo() : listWriter({"stats", "Number of stats: ", "Stats", "Number of stats: "}) {}

    ref<playerStatsSystem> mainPlayerStatsSystem;
    std::vector<shared<persistanceStatInfo>> persistanceInfoList;  ///< Of the last load.
    // Turned on by a load, even one without a record, so that a later initializeValues does not
    // initialise the stats a second time.
    bool valuesInitializedOnLoad = false;

    void initializeValues();

    void initializeValuesOnComponent() override { initializeValues(); }

    void getMainManager();
    shared<persistancePlayerStatInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
};
