#pragma once
#include "save/records/inventoryRecords.h"
#include "save/writers/slotWriter.h"

class inventoryBankManager;
struct inventoryListElement;

/// What lies in the scene's bank. All players share it.
class saveInventoryBankInfo : public slotWriter<&persistanceInventoryListBySaveSlotInfo::playerInventoryList> {
public:
    ref<inventoryBankManager> mainInventoryBankManager;
    std::string mainInventoryManagerName = "Main Inventory Manager";
    std::vector<std::shared_ptr<inventoryListElement>> persistanceInfoList;    ///< Of the last load.

    void getMainManager();
    std::shared_ptr<persistanceInventoryListByPlayerInfo> getPersistanceList(int playerID, bool showDebugInfo);
    std::shared_ptr<persistanceInventoryListByPlayerInfo> getPersistanceVendorListElement(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    bool isSaved() override;
    void saveWithout(int saveNumber, const std::string& currentSaveDataPath) override;
    loading whatToLoad() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void saveGameContentFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;

private:
    void keep(int saveNumber, const std::string& path, const std::shared_ptr<persistanceInventoryListByPlayerInfo>& kept, bool showDebugInfo);
    bool isInFile = false;                     // it was saved in that slot, perhaps with nothing in it
};
