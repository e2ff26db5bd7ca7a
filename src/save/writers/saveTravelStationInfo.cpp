/*
 * Saves the found travel stations as pairs of scene number and level manager ID, and on a load
 * hands each pair back to the travel station menu. Without an active menu there are no flags.
 */
#include "save/writers/saveTravelStationInfo.h"
#include "save/travelStationUISystem.h"

std::optional<saveTravelStationInfo::saveLoadFlags> saveTravelStationInfo::getSaveLoadFlags() {
    const auto menu = mainTravelStationUISystem;
    if (!menu || !menu->travelStationUIActive) return std::nullopt;
    return saveLoadFlags{menu->saveCurrentTravelStationToSaveFile, menu->saveCurrentTravelStationToSaveFile};
}

void saveTravelStationInfo::initializeValues() {
    if (mainTravelStationUISystem) mainTravelStationUISystem->initializeTravelStationValues();
}

shared<persistancePlayerTravelStationInfo> saveTravelStationInfo::getPersistanceList(int playerID, bool) {
    const auto record = std::make_shared<persistancePlayerTravelStationInfo>(playerID);
    for (const auto& station : mainTravelStationUISystem->foundTravelStationInfoList)
        record->travelStationList.push_back(std::make_shared<persistanceTravelStationInfo>(station->sceneNumberToLoad,
                station->levelManagerIDToLoad));
    return record;
}

void saveTravelStationInfo::loadInfoOnMainComponent() {
    // The menu builds its values before the saved stations are added. With an empty list this is
    // all that a load does.
    initializeValues();
    for (const auto& saved : persistanceInfoList)
        mainTravelStationUISystem->addFoundStation(saved->sceneNumberToLoad, saved->levelManagerIDToLoad);
}
