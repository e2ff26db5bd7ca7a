// How a mission begins, goes on and ends. What one sees and hears of it stands in objectiveEventSystemScreen.cpp.
#include "world/missions/objectiveEventSystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "blocks/named.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/gameManager.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "platform/scene/rules.h"
#include "save/saveGameSystem.h"
#include "world/duplicateIds.h"
#include "world/map/mapObjectInformation.h"
#include "world/missions/objectiveLogSystem.h"
#include "world/missions/objectiveStationSystem.h"
#include "world/missions/objectiveStationUISystem.h"

static bool offers(const ref<objectiveStationSystem>& station, const objectiveEventSystem& mission) {
    return std::ranges::any_of(station->objectiveInfoList, [&](const auto& info) { return info->mainObjectiveEventSystem == &mission; })
            || std::ranges::any_of(station->missionsList, [&](const auto& missionObject) {
                   return missionObject && missionObject->template getBelow<objectiveEventSystem>(true) == &mission;
               });
}

static bool isNeverSaved(const objectiveEventSystem& mission) {
    const auto game = mission.addObjectiveToPlayerLogSystem ? checkedScene::find<gameManager>() : nullptr;
    return game && game->loadEnabled && std::ranges::none_of(checkedScene::all<objectiveStationSystem>(), [&](const auto& station) {
        return offers(station, mission);
    });
}

static const faults saving[] = {
        {[](const objectiveEventSystem& mission) {
            return checkAndRegisterIds(mission, "missionScene and missionID", mission.missionScene, mission.missionID,
                    mission.generalObjectiveName);
        }},
        {isNeverSaved, "no saved game knows this mission: it hangs below no objectiveStationSystem"},
};

void objectiveEventSystem::start() {
    ensureStepsCounted();
    if (setCurrentPlayerManually) setCurrentPlayer(currentPlayerToConfigure);
}

/// Loading may begin it before its `start`.
void objectiveEventSystem::ensureStepsCounted() {
    if (!std::exchange(stepsCounted, true))
        numberOfObjectives =
                static_cast<int>(std::ranges::count_if(objectiveInfoList, [](const auto& step) { return step->objectiveEnabled; }));
}

void objectiveEventSystem::removedFromScene() {
    if (world().isClearing() || !objectiveInProcess) return;
    objectiveInProcess = false;
    disableHUDElements();
    removeUnusedMarkers();
    if (currentObjectiveLogSystem) currentObjectiveLogSystem->cancelObjective(this);
}

// Whose it is

void objectiveEventSystem::setCurrentPlayer(ref<sceneObject> newPlayer) {
    const bool isTakenOver = objectiveInProcess && newPlayer && !(newPlayer == currentPlayer);
    if (isTakenOver && MVX_Utils::isPlayed(currentPlayer)) return;
    if (isTakenOver) disableHUDElements();
    if (isTakenOver && currentObjectiveLogSystem) currentObjectiveLogSystem->cancelObjective(this);
    currentPlayer = newPlayer;
    mainPlayerComponentsManager = newPlayer ? newPlayer->get<playerComponentsManager>() : nullptr;
    playerAssignedProperly = bool(mainPlayerComponentsManager);
    if (!playerAssignedProperly) return;
    currentObjectiveLogSystem = mainPlayerComponentsManager->mainObjectiveLogSystem;
    gameInfoHudManager = mainPlayerComponentsManager->gameInfoHudManager;
    mainPlayerExperienceSystem = mainPlayerComponentsManager->mainPlayerExperienceSystem;
    const auto states = mainPlayerComponentsManager->mainPlayerStatesManager;
    mainAudioSource = states ? states->getAudioSourceElement("Timer Audio Source") : nullptr;
    if (!isTakenOver) return;
    makeCurrentInLog();
    updateMissionScreen();
}

void objectiveEventSystem::findPlayerOnScene() {
    if (searchPlayerOnSceneIfNotAssigned) setCurrentPlayer(MVX_Utils::findMainPlayerOnScene());
}

bool objectiveEventSystem::playerMeetsLevel() const {
    return !useMinPlayerLevel || (mainPlayerExperienceSystem && mainPlayerExperienceSystem->getCurrentLevel() >= minPlayerLevel);
}

// Begun

void objectiveEventSystem::begin(bool isResumed) {
    if (!MVX_Utils::isPlayed(currentPlayer) || !playerAssignedProperly) findPlayerOnScene();
    if (!currentPlayer)
        return logInformation(
                "WARNING: no player controller has been assigned to the mission. Make sure to use a trigger to activate the mission or assign the player manually");
    if (objectiveComplete || (objectiveInProcess && !canCancelPreviousMissionToStartNewOne)) return;
    const auto log = currentObjectiveLogSystem;
    if (!isResumed) {
        if (log && log->checkMinLevelOnMissions && !playerMeetsLevel()) return eventOnNotEnoughLevel();
        if (canCancelPreviousMissionToStartNewOne && log) log->cancelPreviousObjective();
        if (objectiveInProcess) cancelPreviousObjective();
    }
    ensureStepsCounted();
    objectiveInProcess = true;
    currentSubObjectiveIndex =
            static_cast<int>(std::ranges::count_if(objectiveInfoList, [](const auto& step) { return step->subObjectiveComplete; }));
    totalSecondsTimer = secondsToComplete + 60 * minutesToComplete;
    lastTimeObjectiveInProcess = now();
    makeCurrentInLog();
    setMissionInfoOnHUd();
    setMissionInfoOnMap();
    const auto board = mainPlayerComponentsManager ? mainPlayerComponentsManager->mainObjectiveStationUISystem : nullptr;
    if (showMissionAcceptedPanel && board && !isResumed) board->showMissionAcceptedMessage(generalObjectiveName);
    if (useEventOnObjectiveStart) eventOnObjectiveStart();
    if (isResumed)
        for (const auto& step : std::vector(objectiveInfoList))
            if (step->subObjectiveComplete) step->eventWhenLoadingGameAndSubObjectiveComplete();
}

/// Of a single step, which is being done right now: there is nothing to show.
void objectiveEventSystem::beginSingleStepMission() {
    const auto log = currentObjectiveLogSystem;
    if (canCancelPreviousMissionToStartNewOne && log) log->cancelPreviousObjective();
    ensureStepsCounted();
    objectiveInProcess = true;
    lastTimeObjectiveInProcess = now();
    makeCurrentInLog();
    if (useEventOnObjectiveStart) eventOnObjectiveStart();
}

void objectiveEventSystem::makeCurrentInLog() {
    if (!addObjectiveToPlayerLogSystem || !currentObjectiveLogSystem) return;
    addObjectiveToPlayerLogMenu();
    currentObjectiveLogSystem->activeObjective(this);
}

// Steps

/// The first open one after the last that is done, else the first open one of all.
int objectiveEventSystem::nextStepIndex() const {
    const int count = static_cast<int>(objectiveInfoList.size());
    int last = -1;
    for (int i = 0; i < count; ++i)
        if (objectiveInfoList[i]->subObjectiveComplete) last = i;
    for (int n = 0; n < count; ++n) {
        const int i = (last + 1 + n) % count;
        if (objectiveInfoList[i]->objectiveEnabled && !objectiveInfoList[i]->subObjectiveComplete) return i;
    }
    return -1;
}

void objectiveEventSystem::setStepComplete(int index, bool isDone) {
    objectiveInfoList[index]->subObjectiveComplete = isDone;
    if (currentObjectiveLogSystem) currentObjectiveLogSystem->setSubObjectiveCompleteState(missionID, missionScene, index, isDone);
}

void objectiveEventSystem::addSubObjectiveComplete(const std::string& subObjectiveName) {
    if (objectiveComplete || !firstNamed(objectiveInfoList, subObjectiveName)) return;
    if (!objectiveInProcess) {
        if (!addMissionToLogIfMissionStartsAndNotBeingInProcess) return;
        if (!playerAssignedProperly) findPlayerOnScene();
        if (!playerAssignedProperly)
            return logInformation("WARNING: If you configure the mission " + generalObjectiveName
                    + " with the parameter add Mission To Log If Mission Starts And Not Being In Process, make sure to assign the player manually, so the info can be managed properly");
        objectiveInfoList.size() > 1 ? startObjective() : beginSingleStepMission();
        if (!objectiveInProcess) return;  // it asks for a level
    }
    const auto found = std::ranges::find_if(objectiveInfoList,
            [&](const auto& step) { return step->Name == subObjectiveName && !step->subObjectiveComplete; });
    if (found == objectiveInfoList.end()) return;
    const auto step = *found;
    const bool skipsStep = objectivesFollowsOrder && std::any_of(objectiveInfoList.begin(), found, [](const auto& earlier) {
        return earlier->objectiveEnabled && !earlier->subObjectiveComplete;
    });
    setStepComplete(static_cast<int>(found - objectiveInfoList.begin()), true);
    if (skipsStep) return stopObjective();

    ++currentSubObjectiveIndex;
    removeUnusedMarkers();  // what was next, too: it may be passed over
    const auto allAreDone = [this] { return currentSubObjectiveIndex >= numberOfObjectives; };
    if (!allAreDone()) {
        if (useTimeLimit && step->giveExtraTime) totalSecondsTimer += step->extraTime;
        showNextStep();
    }
    if (step->useSoundOnSubObjectiveComplete) playAudioSourceShoot(step->soundOnSubObjectiveComplete);
    if (step->useEventOnSubObjectiveComplete) step->eventOnSubObjectiveComplete();
    if (allAreDone() && objectiveInProcess) setObjectiveComplete();  // unless the event has begun it anew
}

void objectiveEventSystem::removeSubObjectiveComplete(const std::string& subObjectiveName) {
    if (!objectiveInProcess) return;
    const auto found = std::ranges::find_if(objectiveInfoList,
            [&](const auto& step) { return step->Name == subObjectiveName && step->subObjectiveComplete; });
    if (found == objectiveInfoList.end()) return;
    const bool isLastOfDone =
            std::none_of(found + 1, objectiveInfoList.end(), [](const auto& later) { return later->subObjectiveComplete; });
    setStepComplete(static_cast<int>(found - objectiveInfoList.begin()), false);
    if (objectivesFollowsOrder && !isLastOfDone) return stopObjective();
    --currentSubObjectiveIndex;
    removeUnusedMarkers();
    showCurrentMarkers();
    updateMissionScreen();
    if (!objectivesFollowsOrder) checkInCallEventWhenObjectiveNotComplete();
}

/// A file may know fewer steps than the mission has now.
void objectiveEventSystem::setSubObjectiveCompleteListState(const std::vector<bool>& list) {
    for (std::size_t i = 0; i < list.size() && i < objectiveInfoList.size(); ++i) objectiveInfoList[i]->subObjectiveComplete = list[i];
}

void objectiveEventSystem::resetAllSubObjectives() {
    for (int i = 0; i < static_cast<int>(objectiveInfoList.size()); ++i) setStepComplete(i, false);
}

// Ended

/// The one way out: first all is as it will be, then others hear of it, since one of them may start the next mission, or this one anew.
void objectiveEventSystem::end(bool isComplete) {
    objectiveInProcess = false;
    objectiveComplete = isComplete;
    lastTimeObjectiveInProcess = 0;
    disableObjectivePanelRoutine.stop();
    disableHUDElements();
    removeUnusedMarkers();
    if (!isComplete) {
        resetAllSubObjectives();
        currentSubObjectiveIndex = 0;
    }
    if (const auto log = currentObjectiveLogSystem; log && addObjectiveToPlayerLogSystem)
        isComplete ? log->objectiveComplete(this) : log->cancelObjective(this);
}

void objectiveEventSystem::stopObjective() {
    if (!objectiveInProcess) return;
    end(false);
    if (useSoundOnObjectiveNotComplete && !cancellingMisionActive) playAudioSourceShoot(soundOnObjectiveNotComplete);
    checkInCallEventWhenObjectiveNotComplete();
}

void objectiveEventSystem::cancelPreviousObjective() {
    cancellingMisionActive = true;
    stopObjective();
    cancellingMisionActive = false;
}

void objectiveEventSystem::setObjectiveComplete() {
    if (objectiveComplete) return;
    const ref<sceneObject> player = currentPlayer;
    const ref<playerComponentsManager> components = mainPlayerComponentsManager;
    end(true);
    if (useSoundOnSubObjectiveComplete) playAudioSourceShoot(soundOnSubObjectiveComplete);
    if (showMissionCompletePanel && components && components->mainObjectiveStationUISystem)
        components->mainObjectiveStationUISystem->showMissionComplete(this, delayToDisableMissionPanel);
    if (giveRewardOnObjectiveComplete) giveRewardToPlayer();
    eventWhenObjectiveComplete();
    eventWhenObjectiveCompleteSendPlayer(player);
    if (saveGameOnMissionComplete && components && components->mainSaveGameSystem)
        components->mainSaveGameSystem->saveGameWhenReturningHomeMenu();
}

void objectiveEventSystem::giveRewardToPlayer() {
    if (std::exchange(rewardsObtained, true)) return;
    if (currentObjectiveLogSystem) currentObjectiveLogSystem->setObtainedRewardState(missionID, missionScene, true);
    if (useEventObjectiveCompleteReward) eventObjectiveCompleteReward(currentPlayer);
}

void objectiveEventSystem::setObjectiveAsCompleteOnLoad(bool rewardsObtainedValue) {
    end(true);
    rewardsObtained = rewardsObtainedValue;
    if (rewardsObtained && currentObjectiveLogSystem) currentObjectiveLogSystem->setObtainedRewardState(missionID, missionScene, true);
    if (useEventWhenLoadingGameAndObjectiveComplete) eventWhenLoadingGameAndObjectiveComplete();
}

void objectiveEventSystem::addObjectiveToPlayerLogMenu() {
    if (addObjectiveToPlayerLogSystem && currentObjectiveLogSystem) currentObjectiveLogSystem->addObjective(texts(), this);
}
