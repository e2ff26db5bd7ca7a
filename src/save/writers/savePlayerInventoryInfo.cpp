/*
 * Saves what a character carries and gives it back on load. A save in play reads the live slots,
 * or the starting list while the inventory isn't initialized; a save from the editor reads the
 * starting list alone. Loading turns the records into list elements, leaves out absurd amounts and
 * hands the list to the inventory manager. wasRecordFound tells the last step whether there was a
 * record at all, since an empty list alone can't show that.
 */
#include "save/writers/savePlayerInventoryInfo.h"
#include "inventory/inventoryManager.h"
#include "save/writers/inventoryElements.h"
#include "weapons/manager/weaponObjectInfo.h"

std::optional<savePlayerInventoryInfo::saveLoadFlags> savePlayerInventoryInfo::getSaveLoadFlags() {
    // Saving and loading in play use the manager without a test and rely on this one. Only
    // saveGameContentFromEditor and initializeValues test it for themselves.
    if (!mainInventoryManager) return std::nullopt;
    return saveLoadFlags{
            mainInventoryManager->saveCurrentPlayerInventoryToSaveFile, mainInventoryManager->loadCurrentPlayerInventoryFromSaveFile};
}

void savePlayerInventoryInfo::initializeValues() {
    if (mainInventoryManager) mainInventoryManager->initializeInventoryValues();
}

static void logObject(const writerLog& report, const std::string& name, int amount) {
    report.printLine("Object Name: " + name + " Amount: " + toText(amount));
}

static void logRounds(const writerLog& report, int rounds) {
    report.printLine("Object is weapon with " + toText(rounds) + " projectiles in the magazine");
}

/// Of several firearms of a kind the equipped one is in the character's hands; each other keeps its rounds in its slot.
static int roundsIn(const inventoryInfo& item) {
    // -1 marks an item without a magazine, so that it can't be taken for a firearm whose magazine
    // is empty, which has 0.
    if (!item.isFireWeapon()) return -1;
    // If the slot's field says 12 and the equipped weapon has 5 left, 5 is saved. When the
    // equipped item has no weapon object, the slot's number is used.
    return item.isEquiped && item.mainWeaponObjectInfo ? item.mainWeaponObjectInfo->getProjectilesInWeaponMagazine()
                                                       : item.projectilesInMagazine;
}

shared<persistanceInventoryListByPlayerInfo> savePlayerInventoryInfo::getPersistanceList(int playerID, bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    const inventoryManager& inventory = *mainInventoryManager;
    const auto record =
            std::make_shared<persistanceInventoryListByPlayerInfo>(playerID, inventory.inventorySlotAmount, inventory.infiniteSlots);
    report.printSeparator();
    report.printValue("Number of inventory slots available: ", record->inventorySlotAmount);
    report.printSeparator();
    // Before the inventory is initialized the starting list tells what he is to have. Entries with
    // addInventoryObject off stay out: leaveOutExcessiveAmounts uses that flag for things he isn't
    // to get.
    if (!inventory.isInitialized())
        for (const auto& entry : inventory.inventoryListManagerList)
            if (entry->addInventoryObject) record->inventoryObjectList.push_back(recordOf(*entry, true));
    for (const auto& item : inventory.inventoryList) {
        // Empty slots get no record. The second test keeps the two loops apart, so that only one
        // of them fills the list and nothing is saved twice.
        if (item->amount < 1 || !inventory.isInitialized()) continue;
        record->inventoryObjectList.push_back(std::make_shared<persistanceInventoryObjectInfo>(persistanceInventoryObjectInfo{
                .Name = item->Name,
                .amount = item->amount,
                .infiniteAmount = item->infiniteAmount,
                .inventoryObjectName = item->Name,
                .categoryIndex = item->categoryIndex,
                .elementIndex = item->elementIndex,
                .isEquipped = item->isEquiped,
                .isWeapon = item->isWeapon,
                .isMeleeWeapon = item->isMeleeWeapon,
                .projectilesInMagazine = roundsIn(*item)}));
    }
    report.printSeparator();
    for (const auto& item : record->inventoryObjectList) {
        report.printLine("Object Name: " + item->Name + " Amount: " + toText(item->amount) + " category index "
                + toText(item->categoryIndex) + " element index " + toText(item->elementIndex));
        if (item->isWeapon && !item->isMeleeWeapon) logRounds(report, item->projectilesInMagazine);
    }
    return record;
}

// Takes the starting list whole, even entries with addInventoryObject off, and doesn't look at the
// live slots or at whether the inventory is initialized.
shared<persistanceInventoryListByPlayerInfo> savePlayerInventoryInfo::getPersistanceInventoryListElement(int playerID, bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    const auto record = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID, mainInventoryManager->inventorySlotAmount,
            mainInventoryManager->infiniteSlots);
    for (const auto& entry : mainInventoryManager->inventoryListManagerList) {
        record->inventoryObjectList.push_back(recordOf(*entry));
        report.printLine(entry->Name + " " + toText(entry->amount));
    }
    return record;
}

void savePlayerInventoryInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    report.printHeading("Saving player inventory");
    const auto record = getPersistanceList(playerID, showDebugInfo);
    auto file = openRecords(currentSaveDataPath);
    report.printValue("Number of save list for player inventory ", static_cast<int>(file.slotCount()));
    report.printSaveSummary("Number of objects: ", record->inventoryObjectList.size(), saveNumber, bool(file.findSlot(saveNumber)),
            bool(file.find(saveNumber, playerID)), playerID, "PLAYER INVENTORY");
    report.printValue("Save List Index ", file.indexOf(saveNumber, playerID));
    file.store(saveNumber, record);
}

void savePlayerInventoryInfo::saveGameContentFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath,
        bool showDebugInfo) {
    if (!mainInventoryManager) return;
    const auto record = getPersistanceInventoryListElement(playerID, showDebugInfo);
    auto file = openRecords(currentSaveDataPath);
    // Fetched before store puts the new record in the file, as its slot settings are still needed.
    const auto old = file.find(saveNumber, playerID);
    writerLog(showDebugInfo)
            .printSaveSummary("Number of objects: ", record->inventoryObjectList.size(), saveNumber, bool(file.findSlot(saveNumber)),
                    bool(old), playerID, "PLAYER INVENTORY");
    // Only the objects are replaced for a player who already has a record here. If the file says
    // 30 slots and the manager 20, 30 is written again; without an old record the manager's values
    // stand.
    if (old) {
        record->inventorySlotAmount = old->inventorySlotAmount;
        record->infiniteSlots = old->infiniteSlots;
    }
    file.store(saveNumber, record);
}

void savePlayerInventoryInfo::loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath,
        bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    report.printHeading("Loading player inventory with PLAYER ID " + toText(playerID));
    const auto file = openRecords(currentSaveDataPath);
    report.printLine(toText(static_cast<int>(file.slotCount())));
    const auto saved = file.find(saveNumberToLoad, playerID);
    wasRecordFound = bool(saved);
    // Cleared even when no record is found, or the objects of an earlier load would still be
    // listed.
    persistanceInfoList.clear();
    if (saved) {
        constexpr int maxSlots = 1000;
        // The number comes from the file and may be damaged: -5 becomes 0 and 50000 becomes 1000.
        // The report below prints it as it was saved. Both settings are in place before
        // loadInfoOnMainComponent initializes the inventory.
        mainInventoryManager->inventorySlotAmount = clamp(saved->inventorySlotAmount, 0, maxSlots);
        mainInventoryManager->infiniteSlots = saved->infiniteSlots;
        for (const auto& item : saved->inventoryObjectList) persistanceInfoList.push_back(inventoryElementOf(*item));
        report.printSeparator();
        report.printValue("Number of inventory slots available: ", saved->inventorySlotAmount);
        report.printSeparator();
    }
    report.printLine("PLAYER INVENTORY");
    report.printLoadSummary("Inventory Loaded in Save Number ", saveNumberToLoad, "Number of objects: ", persistanceInfoList.size());
    for (const auto& item : persistanceInfoList) {
        logObject(report, item->Name, item->amount);
        if (item->isWeapon && !item->isMeleeWeapon) logRounds(report, item->projectilesInMagazine);
    }
    loadInfoOnMainComponent();
}

/// An amount that no inventory holds comes from a damaged file. It would be cut into stacks until the memory is full.
void savePlayerInventoryInfo::leaveOutExcessiveAmounts() {
    const inventoryManager& inventory = *mainInventoryManager;
    // With unlimited stacks nothing is cut up, and an amountPerSlot of 0 would make the division
    // below fail.
    if (inventory.infiniteAmountPerSlot || inventory.amountPerSlot < 1) return;
    constexpr int maxStacks = 100;
    for (const auto& item : persistanceInfoList) {
        // This is whole-number division: with 50 to a slot, 4999 gives 99 and stays, while 5000
        // gives 100 and is left out.
        if (item->amount / inventory.amountPerSlot < maxStacks) continue;
        logWarning("nobody carries " + toText(item->amount) + " " + item->Name + ": they are left out", this);
        item->addInventoryObject = false;  // what stands behind them keeps its place
    }
}

/// Who was saved with nothing comes back with nothing, and not with what the scene gives to a newcomer.
void savePlayerInventoryInfo::loadInfoOnMainComponent() {
    mainInventoryManager->initializeInventoryValues();
    // Without a record he keeps what the initialization has just given him. With one, excessive
    // amounts are marked before the list is handed over, since the manager is to see the flags.
    if (!wasRecordFound) return;
    leaveOutExcessiveAmounts();
    mainInventoryManager->setNewInventoryListManagerList(persistanceInfoList);
}
