/*
 * Writes and reads a stock as the common record of a save slot instead of one for each player.
 * Saving from the game and from the editor differ only in which method of the derived writer
 * supplies the record; both end in writeRecord. A load converts the records into inventory
 * elements before the derived writer applies them.
 */
#include "save/writers/stockWriter.h"
#include "save/writers/inventoryElements.h"

void stockWriter::writeRecord(int saveNumber, const std::string& path, const shared<persistanceInventoryListByPlayerInfo>& record,
        bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    auto file = openRecords(path);
    report.printHeading(heading_);
    report.printValue("Number of objects: ", static_cast<int>(record->inventoryObjectList.size()));
    report.printValue("Current Save Number ", saveNumber);
    report.printValue("Save Located ", bool(file.findSlot(saveNumber)));
    file.storeCommonRecord(saveNumber, record);
}

void stockWriter::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    writerLog(showDebugInfo).printHeading("Saving " + lowerCase(name_));
    writeRecord(saveNumber, currentSaveDataPath, getPersistanceList(playerID, showDebugInfo), showDebugInfo);
}

void stockWriter::saveGameContentFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    // Only asks whether there are flags, not what they say: a save from the editor ignores the
    // settings but still needs its component.
    if (getSaveLoadFlags())
        writeRecord(saveNumber, currentSaveDataPath, getPersistanceVendorListElement(playerID, showDebugInfo), showDebugInfo);
}

void stockWriter::loadGameContent(int saveNumberToLoad, int, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    report.printHeading("Loading " + lowerCase(name_));
    const auto saved = openRecords(currentSaveDataPath).findCommonRecord(saveNumberToLoad);
    wasRecordFound = bool(saved);
    // Cleared even if no record was found, so nothing of an earlier load remains.
    persistanceInfoList.clear();
    if (saved)
        for (const auto& item : saved->inventoryObjectList) persistanceInfoList.push_back(inventoryElementOf(*item));
    report.printLine(heading_);
    report.printLoadSummary(name_ + " Loaded in Save Number ", saveNumberToLoad, "Number of objects: ", persistanceInfoList.size());
    for (const auto& item : persistanceInfoList) report.printLine("Object Name: " + item->Name + " Amount: " + toText(item->amount));
    // The record is common to all players, so only the first player's load applies it.
    if (belongsToFirstPlayer()) loadInfoOnMainComponent();
}
