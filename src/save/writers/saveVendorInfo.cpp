/*
 * Turns a shop's stock into a record and gives a loaded stock back to it. A save in the game reads
 * the built vendorInventoryList, while a save from the editor reads inventoryListManagerList, from
 * which no stock needs to be built. stockWriter does the file work and calls
 * loadInfoOnMainComponent after a load.
 */
#include "save/writers/saveVendorInfo.h"
#include "inventory/trade/vendorSystem.h"
#include "save/writers/inventoryElements.h"

void saveVendorInfo::getMainManager() {
    // Searches the world only if no shop has been assigned, so an assigned one is kept.
    if (!mainVendorSystem) mainVendorSystem = world().first<vendorSystem>();
}

std::optional<saveVendorInfo::saveLoadFlags> saveVendorInfo::getSaveLoadFlags() {
    getMainManager();
    if (!mainVendorSystem) return std::nullopt;
    return saveLoadFlags{mainVendorSystem->saveCurrentVendorInventoryToSaveFile, mainVendorSystem->loadCurrentVendorInventoryFromSaveFile};
}

/// What it never runs out of is kept as an endless amount.
shared<persistanceInventoryListByPlayerInfo> saveVendorInfo::getPersistanceList(int playerID, bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    mainVendorSystem->ensureBuilt();  // it may have slept since the start
    const auto record = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID);
    report.printSeparator();
    // Items with an amount of 0 are written as well, so a load brings back their prices and level
    // limits too.
    for (const auto& item : mainVendorSystem->vendorInventoryList) {
        record->inventoryObjectList.push_back(std::make_shared<persistanceInventoryObjectInfo>(persistanceInventoryObjectInfo{
                .Name = item->Name,
                .amount = item->amount,
                .infiniteAmount = item->infiniteVendorAmountAvailable,
                .inventoryObjectName = item->Name,
                .categoryIndex = item->categoryIndex,
                .elementIndex = item->elementIndex,
                .vendorPrice = item->vendorPrice,
                .sellPrice = item->sellPrice,
                .useMinLevelToBuy = item->useMinLevelToBuy,
                .minLevelToBuy = item->minLevelToBuy,
                .spawnObject = item->spawnObject,
                .projectilesInMagazine = item->projectilesInMagazine}));
        report.printLine(item->Name + " " + toText(item->amount));
    }
    return record;
}

shared<persistanceInventoryListByPlayerInfo> saveVendorInfo::getPersistanceVendorListElement(int playerID, bool showDebugInfo) {
    const auto record = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID);
    for (const auto& entry : mainVendorSystem->inventoryListManagerList) {
        // recordOf knows nothing of the shop's side here, so prices, level limit and spawn object
        // are added below. The pointer is shared with the list, so these writes reach the stored
        // record.
        const auto item = record->inventoryObjectList.emplace_back(recordOf(*entry));
        item->vendorPrice = entry->vendorPrice;
        item->sellPrice = entry->sellPrice;
        item->useMinLevelToBuy = entry->useMinLevelToBuy;
        item->minLevelToBuy = entry->minLevelToBuy;
        item->spawnObject = entry->spawnObject;
        writerLog(showDebugInfo).printLine(entry->Name + " " + toText(entry->amount));
    }
    return record;
}

void saveVendorInfo::loadInfoOnMainComponent() {
    // Goes by the record and not by the list's size: a stock saved empty is loaded as empty, while
    // a slot without a record leaves the shop's own list in place.
    if (wasRecordFound) mainVendorSystem->setNewInventoryListManagerList(persistanceInfoList);
}
