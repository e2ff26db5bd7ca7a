#include "save/writers/stockWriter.h"
#include "save/writers/thingRecords.h"

void stockWriter::keep(int saveNumber, const std::string& path, const shared<persistanceInventoryListByPlayerInfo>& kept, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    auto file = recordsIn(path);
    report.begin(title_);
    report.value("Number of objects: ", static_cast<int>(kept->inventoryObjectList.size()));
    report.value("Current Save Number ", saveNumber);
    report.value("Save Located ", bool(file.slot(saveNumber)));
    file.keepShared(saveNumber, kept);
}
void stockWriter::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    writersReport(showDebugInfo).begin("Saving " + lowerCase(name_));
    keep(saveNumber, currentSaveDataPath, getPersistanceList(playerID, showDebugInfo), showDebugInfo);
}
void stockWriter::saveGameContentFromEditor(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    if (wanted()) keep(saveNumber, currentSaveDataPath, getPersistanceVendorListElement(playerID, showDebugInfo), showDebugInfo);
}
void stockWriter::loadGameContent(int saveNumberToLoad, int, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    report.begin("Loading " + lowerCase(name_));
    const auto its = recordsIn(currentSaveDataPath).ofAll(saveNumberToLoad);
    isInFile = bool(its);
    persistanceInfoList.clear();
    if (its) for (const auto& thing : its->inventoryObjectList) persistanceInfoList.push_back(referenceTo(*thing));
    report.line(title_);
    report.loaded(name_ + " Loaded in Save Number ", saveNumberToLoad, "Number of objects: ", persistanceInfoList.size());
    for (const auto& thing : persistanceInfoList) report.line("Object Name: " + thing->Name + " Amount: " + toText(thing->amount));
    if (isFirstPlayers()) loadInfoOnMainComponent();
}
