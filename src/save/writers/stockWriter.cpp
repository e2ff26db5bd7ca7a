#include "save/writers/stockWriter.h"
#include "save/writers/thingRecords.h"

void stockWriter::writeRecord(int saveNumber, const std::string& path, const shared<persistanceInventoryListByPlayerInfo>& record, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    auto file = recordsIn(path);
    report.begin(title_);
    report.value("Number of objects: ", static_cast<int>(record->inventoryObjectList.size()));
    report.value("Current Save Number ", saveNumber);
    report.value("Save Located ", bool(file.slot(saveNumber)));
    file.storeShared(saveNumber, record);
}
void stockWriter::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    writersReport(showDebugInfo).begin("Saving " + lowerCase(name_));
    writeRecord(saveNumber, currentSaveDataPath, getPersistanceList(playerID, showDebugInfo), showDebugInfo);
}
void stockWriter::saveGameContentFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    if (getSaveFlags()) writeRecord(saveNumber, currentSaveDataPath, getPersistanceVendorListElement(playerID, showDebugInfo), showDebugInfo);
}
void stockWriter::loadGameContent(int saveNumberToLoad, int, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    report.begin("Loading " + lowerCase(name_));
    const auto saved = recordsIn(currentSaveDataPath).findShared(saveNumberToLoad);
    isInFile = bool(saved);
    persistanceInfoList.clear();
    if (saved) for (const auto& thing : saved->inventoryObjectList) persistanceInfoList.push_back(elementOf(*thing));
    report.line(title_);
    report.loaded(name_ + " Loaded in Save Number ", saveNumberToLoad, "Number of objects: ", persistanceInfoList.size());
    for (const auto& thing : persistanceInfoList) report.line("Object Name: " + thing->Name + " Amount: " + toText(thing->amount));
    if (belongsToFirstPlayer()) loadInfoOnMainComponent();
}
