/*
 * Carries a player's mission log to a save slot and back. Saving copies each entry of the log into
 * a record. Loading resets the log, then sends each record down one of two ways: a mission that
 * the objective manager finds and that hasn't begun is set up through its own event system, while
 * any other gets just an entry in the log. Saving and loading use the log system without a test,
 * so getSaveLoadFlags has to find it first.
 */
#include "save/writers/saveMissionsInfo.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveLogSystem.h"
#include "world/missions/objectiveManager.h"

void saveMissionsInfo::getMainManager() {
    if (!mainObjectiveLogSystem) mainObjectiveLogSystem = partOrFirst(&playerComponentsManager::mainObjectiveLogSystem);
}

std::optional<saveMissionsInfo::saveLoadFlags> saveMissionsInfo::getSaveLoadFlags() {
    getMainManager();
    // A log whose menu is off gives no flags, just like a missing one. Otherwise a single setting
    // answers for both directions, so a player whose missions aren't saved doesn't load any
    // either.
    if (!mainObjectiveLogSystem || !mainObjectiveLogSystem->objectiveMenuActive) return std::nullopt;
    return saveLoadFlags{
            mainObjectiveLogSystem->saveCurrentPlayerMissionsToSaveFile, mainObjectiveLogSystem->saveCurrentPlayerMissionsToSaveFile};
}

// Searches for the log itself instead of counting on getSaveLoadFlags having run, and does nothing
// if there is none.
void saveMissionsInfo::initializeValues() {
    getMainManager();
    if (mainObjectiveLogSystem) mainObjectiveLogSystem->initializeMissionValues();
}

// Logs without looking at a debug flag, so callers test theirs first. The flags stand in the order
// of the first loop; the location and the steps are not in the line.
void saveMissionsInfo::debugMissionInfo(shared<persistanceMissionInfo> missionInfo) {
    const persistanceMissionInfo& mission = *missionInfo;
    std::string line = toText(mission.missionScene) + " " + toText(mission.missionID);
    for (const bool flag : {mission.disableObjectivePanelOnMissionComplete, mission.missionComplete, mission.missionInProcess,
                 mission.rewardObtained, mission.missionAccepted})
        line += " " + toText(flag);
    for (const std::string& text :
            {mission.objectiveName, mission.objectiveDescription, mission.objectiveFullDescription, mission.objectiveRewards})
        line += " " + text;
    logInformation(line);
}

// Used for saving and loading alike, so the two reports have the same layout and can be compared
// line by line.
static void printMissions(const writerLog& report, const std::vector<shared<persistanceMissionInfo>>& missions) {
    for (const auto& mission : missions) {
        report.printSeparator();
        report.printValue("Mission Scene ", mission->missionScene);
        report.printValue("Mission ID ", mission->missionID);
        report.printValue("Disable Panel On Mission Complete ", mission->disableObjectivePanelOnMissionComplete);
        report.printValue("Mission Complete ", mission->missionComplete);
        report.printValue("Mission In Process ", mission->missionInProcess);
        report.printValue("Mission Reward Obtained ", mission->rewardObtained);
        report.printValue("Mission Accepted ", mission->missionAccepted);
        report.printValue("Objective Name ", mission->objectiveName);
        report.printValue("Objective Description ", mission->objectiveDescription);
        report.printValue("Full Description ", mission->objectiveFullDescription);
        report.printValue("Objective Location ", mission->objectiveLocation);
        report.printValue("Objective Rewards ", mission->objectiveRewards);
    }
    report.printSeparator();
}

shared<persistancePlayerMissionInfo> saveMissionsInfo::getPersistanceList(int playerID, bool showDebugInfo) {
    const auto record = std::make_shared<persistancePlayerMissionInfo>(playerID);
    for (const auto& mission : mainObjectiveLogSystem->objectiveSlotInfoList) {
        // The flags stand side by side and go by position: a swapped pair would still compile, but
        // would be saved with the wrong meaning.
        record->missionsList.push_back(std::make_shared<persistanceMissionInfo>(mission->missionScene, mission->missionID,
                mission->disableObjectivePanelOnMissionComplete, mission->missionComplete, mission->missionInProcess,
                mission->rewardObtained, mission->missionAccepted, mission->objectiveName, mission->objectiveDescription,
                mission->objectiveFullDescription, mission->objectiveLocation, mission->objectiveRewards,
                mission->subObjectiveCompleteList));
        if (showDebugInfo) debugMissionInfo(record->missionsList.back());
    }
    return record;
}

void saveMissionsInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    report.printHeading("Saving missions");
    const auto record = getPersistanceList(playerID, showDebugInfo);
    auto file = openRecords(currentSaveDataPath);
    // The file is asked before store is called, so the summary tells whether the slot and the
    // player's record were there before this save.
    report.printSaveSummary("Number of missions: ", record->missionsList.size(), saveNumber, bool(file.findSlot(saveNumber)),
            bool(file.find(saveNumber, playerID)), playerID);
    printMissions(report, record->missionsList);
    file.store(saveNumber, record);
}

void saveMissionsInfo::loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    report.printHeading("Loading missions");
    const auto saved = openRecords(currentSaveDataPath).find(saveNumberToLoad, playerID);
    // A missing record and an empty one are treated alike: the list is empty, and
    // loadInfoOnMainComponent still runs, resets the log and adds nothing.
    persistanceInfoList = saved ? saved->missionsList : decltype(persistanceInfoList)();
    // Kept in a member because loadInfoOnMainComponent takes no parameters but logs missions too.
    showCurrentDebugInfo = showDebugInfo;
    report.printLoadSummary("Missions Loaded in Save Number ", saveNumberToLoad, "Number of missions: ", persistanceInfoList.size());
    printMissions(report, persistanceInfoList);
    loadInfoOnMainComponent();
}

/// For a mission of another scene, or one that already runs or is done: only the entry in the list.
static void addToMissionLog(objectiveLogSystem& missionLog, const persistanceMissionInfo& saved) {
    missionLog.addObjective({saved.objectiveName, saved.objectiveDescription, saved.objectiveFullDescription, saved.objectiveLocation,
                                    saved.objectiveRewards},
            nullptr);
    // addObjective was given only the texts, so the scene, the ID and the flags are filled in
    // here, on the entry that it has put at the back of the list.
    auto& entry = *missionLog.objectiveSlotInfoList.back();
    entry.missionScene = saved.missionScene;
    entry.missionID = saved.missionID;
    entry.disableObjectivePanelOnMissionComplete = saved.disableObjectivePanelOnMissionComplete;
    entry.missionComplete = saved.missionComplete;
    entry.missionInProcess = saved.missionInProcess;
    entry.rewardObtained = saved.rewardObtained;
    entry.missionAccepted = saved.missionAccepted;
    entry.subObjectiveCompleteList = saved.subObjectiveCompleteList;
    // Done last, when the entry holds its whole state. The index is that of the last entry: 3 when
    // there are four.
    if (saved.missionComplete) missionLog.updateObjectiveCompleteSlotInfo(static_cast<int>(missionLog.objectiveSlotInfoList.size()) - 1);
}

void saveMissionsInfo::loadInfoOnMainComponent() {
    const ref<objectiveLogSystem> missionLog = mainObjectiveLogSystem;
    missionLog->initializeMissionValues();
    for (const auto& saved : persistanceInfoList) {
        // Without an objective manager this is null for each record, and all of them end up only
        // in the log.
        const auto mission = missionLog->mainObjectiveManager
                ? missionLog->mainObjectiveManager->getObjectiveEventSystem(saved->missionID, saved->missionScene)
                : nullptr;
        if (!mission || mission->isObjectiveInProcess() || mission->isObjectiveComplete()) {
            addToMissionLog(*missionLog, *saved);
            continue;
        }
        if (showCurrentDebugInfo) debugMissionInfo(saved);
        // The player is set before the calls below that resume the mission or put it in his log.
        mission->setCurrentPlayer(missionLog->playerControllerSceneObject);
        auto completedSteps = saved->subObjectiveCompleteList;
        // If a completed mission was saved with 3 steps and now has 5, the two new ones are added
        // as done, so that it isn't left with open steps; if it now has fewer, the surplus is cut
        // off. The change is made to a copy, and the loaded record stays as it was. A mission that
        // isn't complete keeps the saved length.
        if (saved->missionComplete) completedSteps.resize(mission->objectiveInfoList.size(), true);  // it had fewer when it was saved
        mission->setSubObjectiveCompleteListState(completedSteps);
        // A mission that was running goes on from its steps. One that wasn't is entered in the log
        // and, if it was complete, marked as such, together with whether its reward was already
        // collected. If a record has both flags, the running state wins.
        if (saved->missionInProcess) mission->resumeObjective();
        else {
            mission->addObjectiveToPlayerLogMenu();
            if (saved->missionComplete) mission->setObjectiveAsCompleteOnLoad(saved->rewardObtained);
        }
    }
}
