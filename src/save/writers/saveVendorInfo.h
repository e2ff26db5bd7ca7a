#pragma once
#include "save/writers/stockWriter.h"

class vendorSystem;

/// The stock of one shop: the one that data names, else the scene's first.
class saveVendorInfo : public stockWriter {
public:
    ref<vendorSystem> mainVendorSystem;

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
