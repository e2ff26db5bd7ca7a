#include "save/writers/saveTravelStationInfo.h"
#include "save/travelStationUISystem.h"

bool saveTravelStationInfo::isSaved() {
    const auto menu = mainTravelStationUISystem;
    return menu && menu->travelStationUIActive && menu->saveCurrentTravelStationToSaveFile;
}
saveTravelStationInfo::loading saveTravelStationInfo::whatToLoad() {
    const auto menu = mainTravelStationUISystem;
    return loadIf(menu && menu->travelStationUIActive, menu && menu->saveCurrentTravelStationToSaveFile);
}
void saveTravelStationInfo::initializeValues() { if (mainTravelStationUISystem) mainTravelStationUISystem->initializeTravelStationValues(); }

std::shared_ptr<persistancePlayerTravelStationInfo> saveTravelStationInfo::getPersistanceList(int playerID, bool) {
    const auto kept = std::make_shared<persistancePlayerTravelStationInfo>();
    kept->playerID = playerID;
    for (const auto& its : mainTravelStationUISystem->foundTravelStationInfoList)
        kept->travelStationList.push_back(std::make_shared<persistanceTravelStationInfo>(its->sceneNumberToLoad, its->levelManagerIDToLoad));
    return kept;
}
void saveTravelStationInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    writersReport(showDebugInfo).begin("Saving travel stations");
    recordsIn(currentSaveDataPath).keep(saveNumber, getPersistanceList(playerID, showDebugInfo));
}

void saveTravelStationInfo::loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    report.begin("Loading travel stations");
    const auto his = recordsIn(currentSaveDataPath).of(saveNumberToLoad, playerID);
    persistanceInfoList = his ? his->travelStationList : decltype(persistanceInfoList)();
    report.loaded("Travel Stations Loaded in Save Number ", saveNumberToLoad, "Number of travel station: ", persistanceInfoList.size());
    loadInfoOnMainComponent();
}
void saveTravelStationInfo::loadInfoOnMainComponent() {
    initializeValues();
    for (const auto& saved : persistanceInfoList) mainTravelStationUISystem->addFound(saved->sceneNumberToLoad, saved->levelManagerIDToLoad);
}
