// What shops and the bank begin with, and their tools.
#include "blocks/assignMissing.h"
#include "core/gameManager.h"
#include "inventory/inventoryListManager.h"
#include "inventory/trade/inventoryBankManager.h"
#include "inventory/trade/vendorSystem.h"

void vendorSystem::dataLoaded() {
    for (std::size_t i = 0; i < inventoryListManagerList.size(); ++i)
        if (const auto& entry = *inventoryListManagerList[i]; entry.amount < 0)
            logError("inventoryListManagerList[" + std::to_string(i) + "].amount: nobody can sell " + std::to_string(entry.amount)
                            + " of \"" + entry.inventoryObjectName + "\"",
                    this);
}

void vendorSystem::setInventoryFromInventoryListManager() {
    assignMissingFromScene(mainInventoryManager);
    if (mainInventoryManager)
        for (const auto& entry : inventoryListManagerList)
            if (const auto newItem = entry->addObjectToList ? shopItemFrom(*mainInventoryManager, *entry, *this) : nullptr)
                vendorInventoryList.push_back(newItem);
}

void inventoryBankManager::ensureBuilt() {
    assignMissingFromScene(mainInventoryManager);
    if (!mainInventoryManager || std::exchange(isStockBuilt, true)) return;
    for (const auto& entry : inventoryListManagerList)
        if (const auto newItem = itemFrom(*mainInventoryManager, *entry); newItem && newItem->amount > 0)
            bankInventoryList.push_back(newItem);
}

// For tools

using stockList = std::vector<shared<inventoryListElement>>;

static void updateEntryNames(const stockList& list) {
    for (const auto& entry : list) entry->Name = entry->inventoryObjectName;
}

static void addNewEntry(stockList& list) {
    list.push_back(std::make_shared<inventoryListElement>());
    list.back()->Name = "New Object";
}

static void saveStock(ref<gameManager>& game, const std::string& infoTypeName, const std::string& message) {
    assignMissingFromScene(game);
    if (!game) return;
    game->saveGameInfoFromEditor(infoTypeName);
    logInformation(message);
}

void vendorSystem::getInventoryListManagerList() {
    if (mainInventoryManager) collectItemNames(*mainInventoryManager, inventoryManagerListString, inventoryManagerStringInfoList);
}

void vendorSystem::setInventoryObjectListNames() { updateEntryNames(inventoryListManagerList); }

void vendorSystem::addNewInventoryObjectToInventoryListManagerList() { addNewEntry(inventoryListManagerList); }

void vendorSystem::saveCurrentVendorListToFile() { saveStock(gameSystemManager, "Vendor", "Inventory Vendor List Saved"); }

void inventoryBankManager::getInventoryListManagerList() {
    if (mainInventoryManager) collectItemNames(*mainInventoryManager, inventoryManagerListString, inventoryManagerStringInfoList);
}

void inventoryBankManager::setInventoryObjectListNames() { updateEntryNames(inventoryListManagerList); }

void inventoryBankManager::addNewInventoryObjectToInventoryListManagerList() { addNewEntry(inventoryListManagerList); }

void inventoryBankManager::saveCurrentInventoryListToFile() { saveStock(gameSystemManager, "Inventory Bank", "Inventory Bank List saved"); }
