#include "save/writers/saveTravelStationInfo.h"
#include "save/travelStationUISystem.h"

std::optional<saveTravelStationInfo::wishes> saveTravelStationInfo::wanted() {
    const auto menu = mainTravelStationUISystem;
    if (!menu || !menu->travelStationUIActive) return std::nullopt;
    return wishes{menu->saveCurrentTravelStationToSaveFile, menu->saveCurrentTravelStationToSaveFile};
}
void saveTravelStationInfo::initializeValues() { if (mainTravelStationUISystem) mainTravelStationUISystem->initializeTravelStationValues(); }

shared<persistancePlayerTravelStationInfo> saveTravelStationInfo::getPersistanceList(int playerID, bool) {
    const auto kept = std::make_shared<persistancePlayerTravelStationInfo>(playerID);
    for (const auto& its : mainTravelStationUISystem->foundTravelStationInfoList)
        kept->travelStationList.push_back(std::make_shared<persistanceTravelStationInfo>(its->sceneNumberToLoad, its->levelManagerIDToLoad));
    return kept;
}

void saveTravelStationInfo::loadInfoOnMainComponent() {
    initializeValues();
    for (const auto& saved : persistanceInfoList) mainTravelStationUISystem->addFound(saved->sceneNumberToLoad, saved->levelManagerIDToLoad);
}
