/*
 * Writes the stock of the bank to a save slot and hands a loaded stock back to the bank.
 * getSaveLoadFlags looks for the manager and gives no flags without one; the methods that build
 * records or load use it without a test, so they rely on that search.
 */
#include "save/writers/saveInventoryBankInfo.h"
#include "core/MVX_Utils.h"
#include "inventory/inventoryListManager.h"
#include "inventory/trade/inventoryBankManager.h"
#include "save/writers/inventoryElements.h"

void saveInventoryBankInfo::getMainManager() {
    // A manager once found is kept. If the catalogue has none, the pointer stays null and the next
    // call searches again.
    if (mainInventoryBankManager) return;
    const auto catalogue = MVX_Utils::findOrCreateManager<inventoryListManager>(mainInventoryManagerName);
    if (catalogue) mainInventoryBankManager = catalogue->getMainInventoryBankManager();
}

std::optional<saveInventoryBankInfo::saveLoadFlags> saveInventoryBankInfo::getSaveLoadFlags() {
    getMainManager();
    if (!mainInventoryBankManager) return std::nullopt;
    return saveLoadFlags{
            mainInventoryBankManager->saveCurrentBankInventoryToSaveFile, mainInventoryBankManager->loadCurrentBankInventoryFromSaveFile};
}

shared<persistanceInventoryListByPlayerInfo> saveInventoryBankInfo::getPersistanceList(int playerID, bool) {
    mainInventoryBankManager->ensureBuilt();  // it may have slept since the start
    const auto record = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID);
    for (const auto& item : mainInventoryBankManager->bankInventoryList)
        record->inventoryObjectList.push_back(std::make_shared<persistanceInventoryObjectInfo>(persistanceInventoryObjectInfo{
                .Name = item->Name,
                .amount = item->amount,
                .infiniteAmount = item->infiniteAmount,
                .inventoryObjectName = item->Name,
                .categoryIndex = item->categoryIndex,
                .elementIndex = item->elementIndex,
                .projectilesInMagazine = item->projectilesInMagazine}));
    return record;
}

// Takes the entries of inventoryListManagerList and not the items of bankInventoryList, so it
// doesn't call ensureBuilt first.
shared<persistanceInventoryListByPlayerInfo> saveInventoryBankInfo::getPersistanceVendorListElement(int playerID, bool showDebugInfo) {
    const auto record = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID);
    for (const auto& entry : mainInventoryBankManager->inventoryListManagerList) {
        record->inventoryObjectList.push_back(recordOf(*entry));
        writerLog(showDebugInfo).printLine(entry->Name + " " + toText(entry->amount));
    }
    return record;
}

void saveInventoryBankInfo::loadInfoOnMainComponent() {
    // Without a record the bank keeps the stock it has. A record with no items still gets here and
    // hands over an empty list.
    if (wasRecordFound) mainInventoryBankManager->setNewInventoryListManagerList(persistanceInfoList);
}
