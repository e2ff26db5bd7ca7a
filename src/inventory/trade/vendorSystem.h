#pragma once
#include "inventory/inventoryListElement.h"
#include "inventory/things.h"

class gameManager;

/// The stock that all shops of a scene share, unless they have their own.
class vendorSystem : public component, public shopPrices {
public:
    std::vector<std::shared_ptr<inventoryListElement>> inventoryListManagerList;
    std::vector<std::shared_ptr<inventoryInfo>> vendorInventoryList;
    std::vector<std::string> inventoryManagerListString;
    std::vector<std::shared_ptr<inventoryManagerStringInfo>> inventoryManagerStringInfoList;
    ref<inventoryListManager> mainInventoryManager;
    ref<gameManager> gameSystemManager;
    bool loadCurrentVendorInventoryFromSaveFile = false, saveCurrentVendorInventoryToSaveFile = false;

    void setInventoryFromInventoryListManager();
    void setVendorInventoryList(std::vector<std::shared_ptr<inventoryInfo>> newVendorInventoryList) { vendorInventoryList = newVendorInventoryList; }
    std::vector<std::shared_ptr<inventoryInfo>> getVendorInventoryList() const { return vendorInventoryList; }
    void setNewInventoryListManagerList(std::vector<std::shared_ptr<inventoryListElement>> newList) { inventoryListManagerList = newList; }
    void build() { if (!std::exchange(isBuilt, true)) setInventoryFromInventoryListManager(); }    ///< By its start, or by who asks before.
    void getInventoryListManagerList();
    void setInventoryObjectListNames();
    void addNewInventoryObjectToInventoryListManagerList();
    void saveCurrentVendorListToFile();
    void updateComponent() {}

protected:
    void prepared() override;
    void start() override { build(); }

private:
    bool isBuilt = false;
};
