#include "save/writers/stockWriter.h"
#include "core/gameManager.h"
#include "platform/platform.h"
#include "save/writers/thingRecords.h"

void stockWriter::keep(int saveNumber, const std::string& path, const std::shared_ptr<persistanceInventoryListByPlayerInfo>& kept, const std::string& title, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    auto file = recordsIn(path);
    report.begin(title);
    report.value("Number of objects: ", static_cast<int>(kept->inventoryObjectList.size()));
    report.value("Current Save Number ", saveNumber);
    report.value("Save Located ", bool(file.slot(saveNumber)));
    file.keepShared(saveNumber, kept);
}
/// It stays as it was when this scene began, and not as an older game has left it in that slot.
void stockWriter::saveWithout(int saveNumber, const std::string& currentSaveDataPath) {
    const auto game = world().first<gameManager>();
    recordsIn(currentSaveDataPath).keepAsIn(game ? game->lastSaveNumber : -1, saveNumber);
}
void stockWriter::read(int saveNumber, const std::string& path, const std::string& name, const std::string& title, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    report.begin("Loading " + lowerCase(name));
    const auto its = recordsIn(path).shared(saveNumber);
    isInFile = bool(its);
    persistanceInfoList.clear();
    if (its) for (const auto& thing : its->inventoryObjectList) persistanceInfoList.push_back(referenceTo(*thing));
    report.line(title);
    report.loaded(name + " Loaded in Save Number ", saveNumber, "Number of objects: ", persistanceInfoList.size());
    for (const auto& thing : persistanceInfoList) report.line("Object Name: " + thing->Name + " Amount: " + toText(thing->amount));
}
