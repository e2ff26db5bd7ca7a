#pragma once
#include "save/writers/stockWriter.h"

class inventoryBankManager;

/// What lies in the scene's bank.
class saveInventoryBankInfo : public stockWriter {
public:
    ref<inventoryBankManager> mainInventoryBankManager;
    std::string mainInventoryManagerName = "Main Inventory Manager";

    void getMainManager();
    std::shared_ptr<persistanceInventoryListByPlayerInfo> getPersistanceList(int playerID, bool showDebugInfo);
    std::shared_ptr<persistanceInventoryListByPlayerInfo> getPersistanceVendorListElement(int playerID, bool showDebugInfo);
    void loadInfoOnMainComponent();

protected:
    bool isSaved() override;
    loading whatToLoad() override;
    void saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;
    void saveGameContentFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) override;

};
