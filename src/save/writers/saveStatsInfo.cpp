/*
 * Copies a character's stats into a record and back, matching them by position, since no names are
 * saved. A load writes the saved values into the stat system first and initialises it afterwards,
 * with isLoadingGame telling whether there were any. Without a load, initializeValues does the
 * initialising.
 */
#include "save/writers/saveStatsInfo.h"
#include "abilities/stats/playerStatsSystem.h"
#include "damage/health.h"

void saveStatsInfo::getMainManager() {
    if (!mainPlayerStatsSystem) mainPlayerStatsSystem = partOrFirst(&playerComponentsManager::mainPlayerStatsSystem);
}

std::optional<saveStatsInfo::saveLoadFlags> saveStatsInfo::getSaveLoadFlags() {
    getMainManager();
    if (!mainPlayerStatsSystem || !mainPlayerStatsSystem->playerStatsActive) return std::nullopt;
    return saveLoadFlags{mainPlayerStatsSystem->saveCurrentPlayerStatsToSaveFile, mainPlayerStatsSystem->saveCurrentPlayerStatsToSaveFile};
}

/// Not after a load, which has done it.
void saveStatsInfo::initializeValues() {
    getMainManager();
    if (!mainPlayerStatsSystem) return;
    mainPlayerStatsSystem->isLoadingGame = false;
    if (!valuesInitializedOnLoad) mainPlayerStatsSystem->initializeStatsValues();
}

shared<persistancePlayerStatInfo> saveStatsInfo::getPersistanceList(int playerID, bool) {
    const auto record = std::make_shared<persistancePlayerStatInfo>(playerID);
    for (const auto& stat : mainPlayerStatsSystem->statInfoList)
        record->statsList.push_back(std::make_shared<persistanceStatInfo>(stat->currentValue, stat->currentBoolState));
    return record;
}

/// There may be more stats now than when he saved. Who was saved dead has a little life.
void saveStatsInfo::loadInfoOnMainComponent() {
    // Set first, so that initializeValues finds the manager and clears its flag but leaves the
    // initialising to the end.
    valuesInitializedOnLoad = true;
    initializeValues();
    playerStatsSystem& stats = *mainPlayerStatsSystem;
    const auto healthManager = partOf(savedPlayer(), &playerComponentsManager::mainHealth);
    for (std::size_t i = 0; i < std::min(persistanceInfoList.size(), stats.statInfoList.size()); ++i) {
        playerStatsSystem::statInfo& stat = *stats.statInfoList[i];
        const persistanceStatInfo& saved = *persistanceInfoList[i];
        // A value that is NaN or infinite is passed over together with its bool state.
        if (!std::isfinite(saved.currentValue)) continue;
        // Only the health stat has a floor: 0 or 0.4 becomes 1, while 55 stays 55. Without a
        // health component no stat is raised.
        stat.currentValue =
                healthManager && stat.Name == healthManager->healthStatName ? std::max(saved.currentValue, 1.f) : saved.currentValue;
        stat.currentBoolState = saved.currentBoolState;
    }
    stats.isLoadingGame = !persistanceInfoList.empty();
    stats.initializeStatsValues();
}
