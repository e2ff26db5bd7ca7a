#pragma once
#include "inventory/inventoryListElement.h"
#include "inventory/itemContainer.h"

class gameManager;

/// The stock that all shops of a scene share, unless they have their own.
class vendorSystem : public component, public shopPriceRules {
public:
    std::vector<shared<inventoryListElement>> inventoryListManagerList;
    std::vector<shared<inventoryInfo>> vendorInventoryList;
    std::vector<std::string> inventoryManagerListString;
    std::vector<shared<inventoryManagerStringInfo>> inventoryManagerStringInfoList;
    ref<inventoryListManager> mainInventoryManager;
    ref<gameManager> gameSystemManager;
    bool loadCurrentVendorInventoryFromSaveFile = false, saveCurrentVendorInventoryToSaveFile = false;

    void setInventoryFromInventoryListManager();

    void setVendorInventoryList(std::vector<shared<inventoryInfo>> newVendorInventoryList) { vendorInventoryList = newVendorInventoryList; }

    std::vector<shared<inventoryInfo>> getVendorInventoryList() const { return vendorInventoryList; }

    void setNewInventoryListManagerList(std::vector<shared<inventoryListElement>> newList) { inventoryListManagerList = newList; }

    /// At its start, or when first needed.
    void ensureBuilt() {
        if (!std::exchange(isStockBuilt, true)) setInventoryFromInventoryListManager();
    }

    void getInventoryListManagerList();
    void setInventoryObjectListNames();
    void addNewInventoryObjectToInventoryListManagerList();
    void saveCurrentVendorListToFile();

protected:
    void dataLoaded() override;

    void start() override { ensureBuilt(); }

private:
    bool isStockBuilt = false;
};
