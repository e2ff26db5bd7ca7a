#pragma once
#include "inventory/inventoryListElement.h"
#include "inventory/itemContainer.h"

class gameManager;

/// The bank: what all its counters in a scene give access to.
class inventoryBankManager : public component {
public:
    std::vector<shared<inventoryListElement>> inventoryListManagerList;
    std::vector<shared<inventoryInfo>> bankInventoryList;
    std::vector<std::string> inventoryManagerListString;
    std::vector<shared<inventoryManagerStringInfo>> inventoryManagerStringInfoList;
    bool loadCurrentBankInventoryFromSaveFile = false, saveCurrentBankInventoryToSaveFile = false;
    ref<inventoryListManager> mainInventoryManager;
    ref<gameManager> gameSystemManager;

    std::vector<shared<inventoryInfo>> getBankInventoryList() const { return bankInventoryList; }

    void setNewInventoryListManagerList(std::vector<shared<inventoryListElement>> newList) { inventoryListManagerList = newList; }

    void ensureBuilt();  ///< At its start, or when first needed.
    void getInventoryListManagerList();
    void setInventoryObjectListNames();
    void addNewInventoryObjectToInventoryListManagerList();
    void saveCurrentInventoryListToFile();

protected:
    void start() override { ensureBuilt(); }

private:
    bool isStockBuilt = false;
};
