#pragma once
#include "save/records/inventoryRecords.h"
#include "save/writers/slotWriter.h"

struct inventoryListElement;

/// What a bank or a shop has. All players share it.
class stockWriter : public slotWriter<&persistanceInventoryListBySaveSlotInfo::playerInventoryList> {
public:
    std::vector<std::shared_ptr<inventoryListElement>> persistanceInfoList;    ///< Of the last load.

protected:
    /// With the title that its report has.
    void keep(int saveNumber, const std::string& path, const std::shared_ptr<persistanceInventoryListByPlayerInfo>& kept, const std::string& title, bool showDebugInfo);
    void read(int saveNumber, const std::string& path, const std::string& name, const std::string& title, bool showDebugInfo);
    void saveWithout(int saveNumber, const std::string& currentSaveDataPath) override;
    bool isInFile = false;                     // it was saved in that slot, perhaps with nothing in it
};
