#include "save/writers/saveMissionsInfo.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveLogSystem.h"
#include "world/missions/objectiveManager.h"

void saveMissionsInfo::getMainManager() { if (!mainObjectiveLogSystem) mainObjectiveLogSystem = ownersPart(&playerComponentsManager::mainObjectiveLogSystem); }
std::optional<saveMissionsInfo::wishes> saveMissionsInfo::wanted() {
    getMainManager();
    if (!mainObjectiveLogSystem || !mainObjectiveLogSystem->objectiveMenuActive) return std::nullopt;
    return wishes{mainObjectiveLogSystem->saveCurrentPlayerMissionsToSaveFile, mainObjectiveLogSystem->saveCurrentPlayerMissionsToSaveFile};
}
void saveMissionsInfo::initializeValues() {
    getMainManager();
    if (mainObjectiveLogSystem) mainObjectiveLogSystem->initializeMissionValues();
}

void saveMissionsInfo::debugMissionInfo(shared<persistanceMissionInfo> missionInfo) {
    const persistanceMissionInfo& its = *missionInfo;
    std::string line = toText(its.missionScene) + " " + toText(its.missionID);
    for (const bool flag : {its.disableObjectivePanelOnMissionComplete, its.missionComplete, its.missionInProcess, its.rewardObtained, its.missionAccepted}) line += " " + toText(flag);
    for (const std::string& words : {its.objectiveName, its.objectiveDescription, its.objectiveFullDescription, its.objectiveRewards}) line += " " + words;
    logInformation(line);
}
static void tell(const writersReport& report, const std::vector<shared<persistanceMissionInfo>>& missions) {
    for (const auto& its : missions) {
        report.separator();
        report.value("Mission Scene ", its->missionScene);
        report.value("Mission ID ", its->missionID);
        report.value("Disable Panel On Mission Complete ", its->disableObjectivePanelOnMissionComplete);
        report.value("Mission Complete ", its->missionComplete);
        report.value("Mission In Process ", its->missionInProcess);
        report.value("Mission Reward Obtained ", its->rewardObtained);
        report.value("Mission Accepted ", its->missionAccepted);
        report.value("Objective Name ", its->objectiveName);
        report.value("Objective Description ", its->objectiveDescription);
        report.value("Full Description ", its->objectiveFullDescription);
        report.value("Objective Location ", its->objectiveLocation);
        report.value("Objective Rewards ", its->objectiveRewards);
    }
    report.separator();
}

shared<persistancePlayerMissionInfo> saveMissionsInfo::getPersistanceList(int playerID, bool showDebugInfo) {
    const auto kept = std::make_shared<persistancePlayerMissionInfo>(playerID);
    for (const auto& its : mainObjectiveLogSystem->objectiveSlotInfoList) {
        kept->missionsList.push_back(std::make_shared<persistanceMissionInfo>(
            its->missionScene, its->missionID, its->disableObjectivePanelOnMissionComplete, its->missionComplete, its->missionInProcess, its->rewardObtained, its->missionAccepted,
            its->objectiveName, its->objectiveDescription, its->objectiveFullDescription, its->objectiveLocation, its->objectiveRewards, its->subObjectiveCompleteList));
        if (showDebugInfo) debugMissionInfo(kept->missionsList.back());
    }
    return kept;
}
void saveMissionsInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    report.begin("Saving missions");
    const auto kept = getPersistanceList(playerID, showDebugInfo);
    auto file = recordsIn(currentSaveDataPath);
    report.saved("Number of missions: ", kept->missionsList.size(), saveNumber, bool(file.slot(saveNumber)), bool(file.of(saveNumber, playerID)), playerID);
    tell(report, kept->missionsList);
    file.keep(saveNumber, kept);
}

void saveMissionsInfo::loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    report.begin("Loading missions");
    const auto his = recordsIn(currentSaveDataPath).of(saveNumberToLoad, playerID);
    persistanceInfoList = his ? his->missionsList : decltype(persistanceInfoList)();
    showCurrentDebugInfo = showDebugInfo;
    report.loaded("Missions Loaded in Save Number ", saveNumberToLoad, "Number of missions: ", persistanceInfoList.size());
    tell(report, persistanceInfoList);
    loadInfoOnMainComponent();
}

/// Of another scene, or one that runs or is done by now: what the list says of it, and nothing that runs.
static void enter(objectiveLogSystem& log, const persistanceMissionInfo& saved) {
    log.addObjective({saved.objectiveName, saved.objectiveDescription, saved.objectiveFullDescription, saved.objectiveLocation, saved.objectiveRewards}, nullptr);
    auto& entry = *log.objectiveSlotInfoList.back();
    entry.missionScene = saved.missionScene;
    entry.missionID = saved.missionID;
    entry.disableObjectivePanelOnMissionComplete = saved.disableObjectivePanelOnMissionComplete;
    entry.missionComplete = saved.missionComplete;
    entry.missionInProcess = saved.missionInProcess;
    entry.rewardObtained = saved.rewardObtained;
    entry.missionAccepted = saved.missionAccepted;
    entry.subObjectiveCompleteList = saved.subObjectiveCompleteList;
    if (saved.missionComplete) log.updateObjectiveCompleteSlotInfo(static_cast<int>(log.objectiveSlotInfoList.size()) - 1);
}
void saveMissionsInfo::loadInfoOnMainComponent() {
    const ref<objectiveLogSystem> log = mainObjectiveLogSystem;
    log->initializeMissionValues();
    for (const auto& saved : persistanceInfoList) {
        const auto mission = log->mainObjectiveManager ? log->mainObjectiveManager->getObjectiveEventSystem(saved->missionID, saved->missionScene) : nullptr;
        if (!mission || mission->isObjectiveInProcess() || mission->isObjectiveComplete()) {
            enter(*log, *saved);
            continue;
        }
        if (showCurrentDebugInfo) debugMissionInfo(saved);
        mission->setCurrentPlayer(log->playerControllerSceneObject);
        auto steps = saved->subObjectiveCompleteList;
        if (saved->missionComplete) steps.resize(mission->objectiveInfoList.size(), true);       // it had fewer when it was saved
        mission->setSubObjectiveCompleteListState(steps);
        if (saved->missionInProcess) mission->resumeObjective();
        else {
            mission->addObjectiveToPlayerLogMenu();
            if (saved->missionComplete) mission->setObjectiveAsCompleteOnLoad(saved->rewardObtained);
        }
    }
}
