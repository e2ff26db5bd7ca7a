#pragma once
#include "save/records/inventoryRecords.h"
#include "save/writers/slotWriter.h"

struct inventoryListElement;

/// What a bank or a shop has. All players share it.
class stockWriter : public slotWriter<&persistanceInventoryListBySaveSlotInfo::playerInventoryList> {
public:
    std::vector<shared<inventoryListElement>> persistanceInfoList;  ///< Of the last load.

    virtual shared<persistanceInventoryListByPlayerInfo> getPersistanceList(int playerID, bool showDebugInfo) = 0;
    virtual shared<persistanceInventoryListByPlayerInfo> getPersistanceVendorListElement(int playerID, bool showDebugInfo) = 0;
    virtual void loadInfoOnMainComponent() = 0;

protected:
    stockWriter(std::string name, std::string heading) : name_(std::move(name)), heading_(std::move(heading)) {}

    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void saveGameContentFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    bool wasRecordFound = false;  // it was saved in that slot, perhaps with nothing in it

private:
    void writeRecord(int saveNumber, const std::string& path, const shared<persistanceInventoryListByPlayerInfo>& record,
            bool showDebugInfo);
    std::string name_, heading_;  // in reports
};
