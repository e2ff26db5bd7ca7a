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

void saveTravelStationInfo::loadInfoOnMainComponent() {
    initializeValues();
    for (const auto& saved : persistanceInfoList) mainTravelStationUISystem->addFound(saved->sceneNumberToLoad, saved->levelManagerIDToLoad);
}
