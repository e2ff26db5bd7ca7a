#pragma once
#include "save/writers/stockWriter.h"

class vendorSystem;

/// The stock of one shop: the one that data names, else the scene's first.
class saveVendorInfo : public stockWriter {
public:
    saveVendorInfo() : stockWriter("Vendor", "VENDOR SYSTEM") {}

    ref<vendorSystem> mainVendorSystem;

    void getMainManager();
    shared<persistanceInventoryListByPlayerInfo> getPersistanceList(int playerID, bool showDebugInfo) override;
    shared<persistanceInventoryListByPlayerInfo> getPersistanceVendorListElement(int playerID, bool showDebugInfo) override;
    void loadInfoOnMainComponent() override;

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
};
