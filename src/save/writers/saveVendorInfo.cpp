#include "save/writers/saveVendorInfo.h"
#include "inventory/trade/vendorSystem.h"
#include "save/writers/thingRecords.h"

void saveVendorInfo::getMainManager() { if (!mainVendorSystem) mainVendorSystem = world().first<vendorSystem>(); }
std::optional<saveVendorInfo::wishes> saveVendorInfo::wanted() {
    getMainManager();
    if (!mainVendorSystem) return std::nullopt;
    return wishes{mainVendorSystem->saveCurrentVendorInventoryToSaveFile, mainVendorSystem->loadCurrentVendorInventoryFromSaveFile};
}

/// What it never runs out of is kept as an endless amount.
shared<persistanceInventoryListByPlayerInfo> saveVendorInfo::getPersistanceList(int playerID, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    mainVendorSystem->build();                 // it may have slept since the start
    const auto kept = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID);
    report.separator();
    for (const auto& its : mainVendorSystem->vendorInventoryList) {
        kept->inventoryObjectList.push_back(std::make_shared<persistanceInventoryObjectInfo>(persistanceInventoryObjectInfo{
            .Name = its->Name, .amount = its->amount, .infiniteAmount = its->infiniteVendorAmountAvailable, .inventoryObjectName = its->Name,
            .categoryIndex = its->categoryIndex, .elementIndex = its->elementIndex,
            .vendorPrice = its->vendorPrice, .sellPrice = its->sellPrice, .useMinLevelToBuy = its->useMinLevelToBuy,
            .minLevelToBuy = its->minLevelToBuy, .spawnObject = its->spawnObject,
            .projectilesInMagazine = its->projectilesInMagazine}));
        report.line(its->Name + " " + toText(its->amount));
    }
    return kept;
}
shared<persistanceInventoryListByPlayerInfo> saveVendorInfo::getPersistanceVendorListElement(int playerID, bool showDebugInfo) {
    const auto kept = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID);
    for (const auto& entry : mainVendorSystem->inventoryListManagerList) {
        const auto its = kept->inventoryObjectList.emplace_back(recordOf(*entry));
        its->vendorPrice = entry->vendorPrice;
        its->sellPrice = entry->sellPrice;
        its->useMinLevelToBuy = entry->useMinLevelToBuy;
        its->minLevelToBuy = entry->minLevelToBuy;
        its->spawnObject = entry->spawnObject;
        writersReport(showDebugInfo).line(entry->Name + " " + toText(entry->amount));
    }
    return kept;
}
void saveVendorInfo::loadInfoOnMainComponent() { if (isInFile) mainVendorSystem->setNewInventoryListManagerList(persistanceInfoList); }
