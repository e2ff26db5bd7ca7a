#include "save/writers/saveInventoryBankInfo.h"
#include "core/MVX_Utils.h"
#include "inventory/inventoryListManager.h"
#include "inventory/trade/inventoryBankManager.h"
#include "save/writers/thingRecords.h"

void saveInventoryBankInfo::getMainManager() {
    if (mainInventoryBankManager) return;
    const auto catalogue = MVX_Utils::mainManager<inventoryListManager>(mainInventoryManagerName);
    if (catalogue) mainInventoryBankManager = catalogue->getMainInventoryBankManager();
}
std::optional<saveInventoryBankInfo::wishes> saveInventoryBankInfo::wanted() {
    getMainManager();
    if (!mainInventoryBankManager) return std::nullopt;
    return wishes{mainInventoryBankManager->saveCurrentBankInventoryToSaveFile, mainInventoryBankManager->loadCurrentBankInventoryFromSaveFile};
}

shared<persistanceInventoryListByPlayerInfo> saveInventoryBankInfo::getPersistanceList(int playerID, bool) {
    mainInventoryBankManager->build();         // it may have slept since the start
    const auto kept = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID);
    for (const auto& its : mainInventoryBankManager->bankInventoryList)
        kept->inventoryObjectList.push_back(std::make_shared<persistanceInventoryObjectInfo>(persistanceInventoryObjectInfo{
            .Name = its->Name, .amount = its->amount, .infiniteAmount = its->infiniteAmount, .inventoryObjectName = its->Name,
            .categoryIndex = its->categoryIndex, .elementIndex = its->elementIndex,
            .projectilesInMagazine = its->projectilesInMagazine}));
    return kept;
}
shared<persistanceInventoryListByPlayerInfo> saveInventoryBankInfo::getPersistanceVendorListElement(int playerID, bool showDebugInfo) {
    const auto kept = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID);
    for (const auto& entry : mainInventoryBankManager->inventoryListManagerList) {
        kept->inventoryObjectList.push_back(recordOf(*entry));
        writersReport(showDebugInfo).line(entry->Name + " " + toText(entry->amount));
    }
    return kept;
}
void saveInventoryBankInfo::loadInfoOnMainComponent() { if (isInFile) mainInventoryBankManager->setNewInventoryListManagerList(persistanceInfoList); }
