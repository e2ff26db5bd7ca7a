#include "save/writers/savePlayerInventoryInfo.h"
#include "inventory/inventoryManager.h"
#include "save/writers/thingRecords.h"
#include "weapons/manager/weaponObjectInfo.h"

std::optional<savePlayerInventoryInfo::wishes> savePlayerInventoryInfo::wanted() {
    if (!mainInventoryManager) return std::nullopt;
    return wishes{mainInventoryManager->saveCurrentPlayerInventoryToSaveFile, mainInventoryManager->loadCurrentPlayerInventoryFromSaveFile};
}
void savePlayerInventoryInfo::initializeValues() { if (mainInventoryManager) mainInventoryManager->initializeInventoryValues(); }

static void tell(const writersReport& report, const std::string& name, int amount) { report.line("Object Name: " + name + " Amount: " + toText(amount)); }
static void tellRounds(const writersReport& report, int rounds) { report.line("Object is weapon with " + toText(rounds) + " projectiles in the magazine"); }

/// Of several firearms of a kind the equipped one is in the character's hands; each other keeps its rounds in its slot.
static int roundsIn(const inventoryInfo& its) {
    if (!its.isFireWeapon()) return -1;
    return its.isEquiped && its.mainWeaponObjectInfo ? its.mainWeaponObjectInfo->getProjectilesInWeaponMagazine() : its.projectilesInMagazine;
}
shared<persistanceInventoryListByPlayerInfo> savePlayerInventoryInfo::getPersistanceList(int playerID, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    const inventoryManager& pockets = *mainInventoryManager;
    const auto kept = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID, pockets.inventorySlotAmount, pockets.infiniteSlots);
    report.separator();
    report.value("Number of inventory slots available: ", kept->inventorySlotAmount);
    report.separator();
    if (!pockets.hasBegun()) for (const auto& entry : pockets.inventoryListManagerList) if (entry->addInventoryObject) kept->inventoryObjectList.push_back(recordOf(*entry, true));
    for (const auto& its : pockets.inventoryList) {
        if (its->amount < 1 || !pockets.hasBegun()) continue;
        kept->inventoryObjectList.push_back(std::make_shared<persistanceInventoryObjectInfo>(persistanceInventoryObjectInfo{
            .Name = its->Name, .amount = its->amount, .infiniteAmount = its->infiniteAmount, .inventoryObjectName = its->Name,
            .categoryIndex = its->categoryIndex, .elementIndex = its->elementIndex,
            .isEquipped = its->isEquiped, .isWeapon = its->isWeapon, .isMeleeWeapon = its->isMeleeWeapon, .projectilesInMagazine = roundsIn(*its)}));
    }
    report.separator();
    for (const auto& its : kept->inventoryObjectList) {
        report.line("Object Name: " + its->Name + " Amount: " + toText(its->amount) + " category index " + toText(its->categoryIndex) + " element index " + toText(its->elementIndex));
        if (its->isWeapon && !its->isMeleeWeapon) tellRounds(report, its->projectilesInMagazine);
    }
    return kept;
}
shared<persistanceInventoryListByPlayerInfo> savePlayerInventoryInfo::getPersistanceInventoryListElement(int playerID, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    const auto kept = std::make_shared<persistanceInventoryListByPlayerInfo>(playerID, mainInventoryManager->inventorySlotAmount, mainInventoryManager->infiniteSlots);
    for (const auto& entry : mainInventoryManager->inventoryListManagerList) {
        kept->inventoryObjectList.push_back(recordOf(*entry));
        report.line(entry->Name + " " + toText(entry->amount));
    }
    return kept;
}

void savePlayerInventoryInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    report.begin("Saving player inventory");
    const auto kept = getPersistanceList(playerID, showDebugInfo);
    auto file = recordsIn(currentSaveDataPath);
    report.value("Number of save list for player inventory ", static_cast<int>(file.slotCount()));
    report.saved("Number of objects: ", kept->inventoryObjectList.size(), saveNumber, bool(file.slot(saveNumber)), bool(file.of(saveNumber, playerID)), playerID, "PLAYER INVENTORY");
    report.value("Save List Index ", file.place(saveNumber, playerID));
    file.keep(saveNumber, kept);
}
void savePlayerInventoryInfo::saveGameContentFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    if (!mainInventoryManager) return;
    const auto kept = getPersistanceInventoryListElement(playerID, showDebugInfo);
    auto file = recordsIn(currentSaveDataPath);
    const auto old = file.of(saveNumber, playerID);
    writersReport(showDebugInfo).saved("Number of objects: ", kept->inventoryObjectList.size(), saveNumber, bool(file.slot(saveNumber)), bool(old), playerID, "PLAYER INVENTORY");
    if (old) {
        kept->inventorySlotAmount = old->inventorySlotAmount;
        kept->infiniteSlots = old->infiniteSlots;
    }
    file.keep(saveNumber, kept);
}

void savePlayerInventoryInfo::loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    report.begin("Loading player inventory with PLAYER ID " + toText(playerID));
    const auto file = recordsIn(currentSaveDataPath);
    report.line(toText(static_cast<int>(file.slotCount())));
    const auto his = file.of(saveNumberToLoad, playerID);
    isInFile = bool(his);
    persistanceInfoList.clear();
    if (his) {
        constexpr int mostSlots = 1000;
        mainInventoryManager->inventorySlotAmount = clamp(his->inventorySlotAmount, 0, mostSlots);
        mainInventoryManager->infiniteSlots = his->infiniteSlots;
        for (const auto& its : his->inventoryObjectList) persistanceInfoList.push_back(referenceTo(*its));
        report.separator();
        report.value("Number of inventory slots available: ", his->inventorySlotAmount);
        report.separator();
    }
    report.line("PLAYER INVENTORY");
    report.loaded("Inventory Loaded in Save Number ", saveNumberToLoad, "Number of objects: ", persistanceInfoList.size());
    for (const auto& its : persistanceInfoList) {
        tell(report, its->Name, its->amount);
        if (its->isWeapon && !its->isMeleeWeapon) tellRounds(report, its->projectilesInMagazine);
    }
    loadInfoOnMainComponent();
}
/// An amount that no pockets hold comes from a damaged file. It would be cut into stacks until the memory is full.
void savePlayerInventoryInfo::leaveOutWhatFindsNoRoom() {
    const inventoryManager& pockets = *mainInventoryManager;
    if (pockets.infiniteAmountPerSlot || pockets.amountPerSlot < 1) return;
    constexpr int mostStacks = 100;
    for (const auto& its : persistanceInfoList) {
        if (its->amount / pockets.amountPerSlot < mostStacks) continue;
        logWarning("nobody carries " + toText(its->amount) + " " + its->Name + ": they are left out", this);
        its->addInventoryObject = false;       // what stands behind them keeps its place
    }
}
/// Who was saved with empty pockets comes back with empty ones, and not with what the scene gives to a newcomer.
void savePlayerInventoryInfo::loadInfoOnMainComponent() {
    mainInventoryManager->initializeInventoryValues();
    if (!isInFile) return;
    leaveOutWhatFindsNoRoom();
    mainInventoryManager->setNewInventoryListManagerList(persistanceInfoList);
}
