/*
 * Declares the writer for the bank of a scene: on top of stockWriter it adds the search for the
 * bank's manager, two ways to build a record and the step that gives loaded stock back.
 */
#pragma once
#include "save/writers/stockWriter.h"

class inventoryBankManager;

/// What lies in the scene's bank.
class saveInventoryBankInfo : public stockWriter {
public:
    saveInventoryBankInfo() : stockWriter("Inventory Bank", "INVENTORY BANK") {}

    // May be left null: getMainManager then asks the manager named below for it.
    ref<inventoryBankManager> mainInventoryBankManager;
    std::string mainInventoryManagerName = "Main Inventory Manager";

    void getMainManager();
    shared<persistanceInventoryListByPlayerInfo> getPersistanceList(int playerID, bool showDebugInfo) override;
    shared<persistanceInventoryListByPlayerInfo> getPersistanceVendorListElement(int playerID, bool showDebugInfo) override;
    void loadInfoOnMainComponent() override;

protected:
    std::optional<saveLoadFlags> getSaveLoadFlags() override;
};
