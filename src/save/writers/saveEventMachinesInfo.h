#pragma once
#include "save/records/storyRecords.h"
#include "save/writers/slotWriter.h"

/// In which state each `eventMachine` is, in this scene and in those where the player has been before.
class saveEventMachinesInfo : public listWriter<saveEventMachinesInfo, &persistanceEventMachineListBySaveSlotInfo::playerMachineList,
                                      &persistancePlayerEventMachineInfo::machineList> {
public:
    saveEventMachinesInfo() : listWriter({"event machines", "", "Event machines", "Number of event machines: "}) {}

    std::vector<shared<persistanceEventMachineInfo>> persistanceInfoList;  ///< Of the last load.

    shared<persistancePlayerEventMachineInfo> getPersistanceList(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override { return saveLoadFlags{true, true}; }
};
