/*
 * Looks up missions through the stations of the scene and gives them their numbers. Both the start
 * and every search gather the stations if the list is still empty, so a search also works before
 * the start. Searches go through one shared function that takes the condition as a parameter. The
 * remaining functions serve tools: one numbers all missions anew, another places copies of
 * templates.
 */
#include "world/missions/objectiveManager.h"
#include "blocks/allWithInactive.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveStationSystem.h"

void objectiveManager::start() {
    // A list that was filled beforehand is kept; only an empty one is gathered.
    if (objectiveStationSystemList.empty()) getAllStationSystemOnLevel();
    // The loop goes over a copy, so the stations' checks may change the list without breaking it.
    for (const auto& station : std::vector(objectiveStationSystemList)) {
        if (station) station->checkMissionsState();
        else
            logWarning(
                    "WARNING: there is a list of missions stations configured in this main mission manager but the element is empty or missing, please make sure the mission station system is configured properly in the list of this main mission manager",
                    this);
    }
}

void objectiveManager::getAllStationSystemOnLevel() { objectiveStationSystemList = allWithInactive<objectiveStationSystem>(); }

/// The first that matches, station by station; last the daily missions that weren't picked.
template <class F>
ref<objectiveEventSystem> objectiveManager::findMission(F matches) {
    if (objectiveStationSystemList.empty()) getAllStationSystemOnLevel();
    // All stations' listed missions are tried before any `missionsList`, so a listed mission of
    // the last station wins over an unpicked one of the first.
    for (const auto& station : objectiveStationSystemList)
        if (station)
            for (const auto& info : station->objectiveInfoList)
                if (info->mainObjectiveEventSystem && matches(*info->mainObjectiveEventSystem)) return info->mainObjectiveEventSystem;
    for (const auto& station : objectiveStationSystemList)
        if (station)
            for (const auto& missionObject : station->missionsList) {
                const auto mission = missionObject ? missionObject->getBelow<objectiveEventSystem>(true) : nullptr;
                if (mission && matches(*mission)) return mission;
            }
    // An empty reference means that nothing matched; callers have to test for it.
    return {};
}

// Both numbers are needed, since the numbering below begins at 0 each time and scenes can
// therefore share mission numbers.
ref<objectiveEventSystem> objectiveManager::getObjectiveEventSystem(int missionID, int missionSceneToSearch) {
    return findMission([&](const objectiveEventSystem& candidate) {
        return candidate.missionID == missionID && candidate.missionScene == missionSceneToSearch;
    });
}

// Looks at the mission number alone and takes the first match. If there is none, nothing happens.
void objectiveManager::addSubObjectiveCompleteRemotely(const std::string& subObjectiveName, int missionID) {
    if (const auto mission = findMission([&](const objectiveEventSystem& candidate) { return candidate.missionID == missionID; }))
        mission->addSubObjectiveComplete(subObjectiveName);
}

void objectiveManager::getAllStationSystemOnLevelAndAssignInfoToAllMissions() {
    getAllStationSystemOnLevel();
    // Counts on across stations: if the first has two missions and the second three, they get 0
    // and 1, then 2 to 4. A mission added in between shifts all later numbers, by which saves know
    // them.
    int number = 0;
    for (const auto& station : objectiveStationSystemList)
        for (const auto& info : station->objectiveInfoList) {
            // An entry without a mission uses up no number.
            if (!info->mainObjectiveEventSystem) continue;
            info->mainObjectiveEventSystem->assignIDToMission(number++);
            info->mainObjectiveEventSystem->assignMissionScene(missionScene);
        }
}

void objectiveManager::spawnTemplate(const ref<sceneObject>& source) {
    if (!source) return logWarning("the template of what is to be placed is missing", this);
    // The copy is placed at the origin and takes the exact name of its template.
    world().copy(source, vector3::zero)->name = source->name;
}
