/*
 * Connects the travel station menu to listWriter, which stores the record from getPersistanceList
 * and on a load fills persistanceInfoList before it calls loadInfoOnMainComponent.
 */
#pragma once
#include "save/records/storyRecords.h"
#include "save/writers/slotWriter.h"

/// The travel stations that a character has found.
class saveTravelStationInfo : public listWriter<saveTravelStationInfo, &persistanceTravelStationListBySaveSlotInfo::playerTravelStationList,
                                      &persistancePlayerTravelStationInfo::travelStationList> {
public:
    saveTravelStationInfo() : listWriter({"travel stations", "", "Travel Stations", "Number of travel station: "}) {}

    ref<travelStationUISystem> mainTravelStationUISystem;
    // Public like the two methods that listWriter uses, because the base reaches them through the
    // derived type.
    std::vector<shared<persistanceTravelStationInfo>> persistanceInfoList;  ///< Of the last load.

    void initializeValues();

    void initializeValuesOnComponent() override { initializeValues(); }

    shared<persistancePlayerTravelStationInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
};
