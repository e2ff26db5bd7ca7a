#include "world/missions/objectiveStationUISystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerControllerHeld.h"
#include "devices/core/interactiveDevice.h"
#include "ui/menuPause.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveLogSystem.h"
#include "world/missions/objectiveManager.h"

void objectiveStationUISystem::start() {
    if (!objectiveStationUIEnabled) return;
    assignMissingFromScene(mainObjectiveManager);
    updateObjectiveTextContent({});
    componentInitialized = true;
}

void objectiveStationUISystem::switchedOff() {
    if (menuOpened) leaveStation();
    disableMissionCompletePanel();
    disableMissionAcceptedPanel();
}

void objectiveStationUISystem::setCurrentObjectiveStationSystem(ref<objectiveStationSystem> station) {
    currentObjectiveStationSystem = station;
    if (station) useCharacterObjectivePanel = station->useCharacterObjectivePanel;
}

// Opened and closed

void objectiveStationUISystem::openOrCloseObjectiveStationMenu(bool state) {
    if (state == menuOpened) return;
    menuOpened = state;
    selectSlot(nullptr);
    disableMissionCompletePanel();
    disableMissionAcceptedPanel();
    acceptMissionFromCharacterRoutine.stop();
    if (state) {
        currentObjectiveInfoList = currentObjectiveStationSystem ? currentObjectiveStationSystem->getObjectiveInfoList()
                                                                 : std::vector<shared<objectiveInfo>>();
        setObjectiveInfoList();
    }
    const ref<sceneObject>& panel = useCharacterObjectivePanel ? characterObjectivePanelSceneObject : objectiveStationMenu;
    const std::string name = useCharacterObjectivePanel ? "Character Objective Panel System" : "Objective Station System";
    if (pauseManager) {
        pauseManager->hold({menuPause::held::dynamicElements}, this, state);
        pauseManager->openOrCloseIngameMenu(name, state, panel ? &panel->transform : nullptr, useBlurUIPanel && !useCharacterObjectivePanel,
                true);
    } else setActiveIfPresent(panel, state);
    if (state && !useCharacterObjectivePanel && !objectiveSlotInfoList.empty()) {
        objectiveSlotInfoList.front()->slotSelectedByPlayer = false;  // he has not chosen it himself
        checkPressedMission(objectiveSlotInfoList.front()->objectiveSlotSceneObject);
        // there a gamepad's pointer begins
        if (pauseManager) pauseManager->setSelectedUIElement(objectiveSlotInfoList.front()->objectiveSlotSceneObject);
    }
    if (!state && std::exchange(startMissionAfterPressingClosingStationActive, false)) checkStartCurrentMission();
}

void objectiveStationUISystem::leaveStation() {
    const auto station = currentObjectiveStationSystem;
    if (station && tryLeaveDevice(&station->object(), playerControllerSceneObject)) return;
    if (station && station->usingObjectiveStation) station->activateObjectiveStation();
    openOrCloseObjectiveStationMenu(false);
}

void objectiveStationUISystem::openOrCloseObjectiveStationMenuByButton() { leaveStation(); }

void objectiveStationUISystem::setObjectiveInfoList() { useCharacterObjectivePanel ? fillCharacterPanel() : fillBoard(); }

void objectiveStationUISystem::updateButtons() {
    const auto mission = selectedMission();
    setButtonsColor(mission && !mission->isObjectiveComplete() && !mission->isObjectiveInProcess() && !mission->isMissionAccepted());
}

bool objectiveStationUISystem::playerMeetsLevel(const objectiveEventSystem& mission) const {
    const bool isRequired = mainObjectiveLogSystem && mainObjectiveLogSystem->checkMinLevelOnMissions && mission.useMinPlayerLevel;
    return !isRequired || (mainPlayerExperienceSystem && mainPlayerExperienceSystem->getCurrentLevel() >= mission.minPlayerLevel);
}

void objectiveStationUISystem::startOrAddToLog(const ref<objectiveEventSystem>& mission) {
    if (!mission) return;
    const bool mustWait =
            onlyActiveNewMissionIfNoPreviousInProcess && mainObjectiveLogSystem && mainObjectiveLogSystem->isObjectiveInProcess();
    mustWait || onlyAddNewMissionsToPlayerLogMenuWithoutActivateThem ? mission->addObjectiveToPlayerLogMenu() : mission->startObjective();
}

void objectiveStationUISystem::checkStartCurrentMission() {
    const auto station = currentObjectiveStationSystem;
    if (station && station->useDelayToStartMission && currentObjectiveInfo)
        run(startMissionLater(currentObjectiveInfo->mainObjectiveEventSystem, station->delayToStartMission));
    else startCurrentMission();
}

routine objectiveStationUISystem::startMissionLater(ref<objectiveEventSystem> mission, float delay) {
    co_await seconds(delay);
    if (mission && !mission->isObjectiveInProcess()) startOrAddToLog(mission);  // he may have accepted it twice
}

void objectiveStationUISystem::collectReward(const ref<objectiveEventSystem>& mission) {
    showMissionCompleteMessage();
    if (!mission->currentPlayer) mission->setCurrentPlayer(playerControllerSceneObject);  // who did it is gone, and may have been made anew
    mission->giveRewardToPlayer();
}

// A board

void objectiveStationUISystem::fillBoard() {
    for (const auto& slot : objectiveSlotInfoList) world().destroy(slot->objectiveSlotSceneObject);
    objectiveSlotInfoList.clear();
    for (const auto& offered : currentObjectiveInfoList) {
        const auto mission = offered->mainObjectiveEventSystem;
        if (!mission || (!playerMeetsLevel(*mission) && !showMissionsWithHigherLevel)) continue;
        const auto slot = createSlot(mission->texts());
        const auto iconElement = slot->objectiveMenuIconElementManager;
        if (!iconElement) continue;
        const bool showsLevel = mainObjectiveLogSystem && mainObjectiveLogSystem->checkMinLevelOnMissions && mission->useMinPlayerLevel
                && showMissionsWithHigherLevel;
        if (iconElement->objectiveMinLevelText) iconElement->objectiveMinLevelText->object().setActive(showsLevel);
        if (showsLevel) writeText(iconElement->objectiveMinLevelText, "Level: " + toText(mission->minPlayerLevel));
        slot->objectiveEventManager = mission;
        slot->slotSelectedByPlayer = true;
        const bool isComplete = mission->isObjectiveComplete(), isAccepted = !isComplete && mission->isMissionAccepted();
        setActiveIfPresent(slot->objectiveCompletePanel, isComplete);
        setActiveIfPresent(slot->objectiveCompleteText, isComplete);
        setActiveIfPresent(iconElement->getRewardsText, isComplete && !mission->isRewardsObtained());
        setActiveIfPresent(slot->objectiveAcceptedText, isAccepted);
        setActiveIfPresent(slot->currentObjectiveIcon, isAccepted);
        objectiveSlotInfoList.push_back(slot);
    }
}

void objectiveStationUISystem::checkPressedMission(ref<sceneObject> objectiveSlot) {
    selectSlot(objectiveSlot);
    const auto mission = selectedMission();
    if (!mission) return;
    for (const auto& offered : currentObjectiveInfoList)
        if (offered->mainObjectiveEventSystem == mission) currentObjectiveInfo = offered;
    if (!mission->isObjectiveComplete()) return;
    const bool isPlayersChoice = std::exchange(currentObjectiveSlot->slotSelectedByPlayer, true);
    if (!isPlayersChoice || mission->giveRewardOnObjectiveComplete || mission->isRewardsObtained()) return;
    setActiveIfPresent(currentObjectiveSlot->objectiveMenuIconElementManager->getRewardsText, false);
    collectReward(mission);
}

void objectiveStationUISystem::acceptMissionFromObjectiveStationPanel() {
    const auto slot = currentObjectiveSlot;
    const auto mission = slot ? slot->objectiveEventManager : nullptr;
    if (!mission || mission->isObjectiveComplete() || mission->isObjectiveInProcess()) return;
    if (!playerMeetsLevel(*mission)) return eventOnMissionWithHigherLevel();
    mission->setCurrentPlayer(playerControllerSceneObject);
    startOrAddToLog(mission);
    setActiveIfPresent(slot->currentObjectiveIcon, true);
    setActiveIfPresent(slot->objectiveAcceptedText, true);
    setButtonsColor(false);
    showMissionAcceptedMessage(mission->generalObjectiveName);
}

// A character

void objectiveStationUISystem::updateChracterObjectiveTextContent(const missionTexts& texts) {
    writeText(characterObjectiveNameText, texts.objectiveName);
    writeText(characterObjectiveDescriptionText, texts.objectiveDescription);
    writeText(characterObjectiveFullDescriptionText, texts.objectiveFullDescription);
    writeText(characterObjectiveRewardsText, texts.objectiveRewards);
}

void objectiveStationUISystem::fillCharacterPanel() {
    currentCharacterObjectiveIndex = currentObjectiveStationSystem ? currentObjectiveStationSystem->getCurrentCharacterObjectiveIndex() : 0;
    currentObjectiveInfo = nullptr;
    const bool hasMission = currentCharacterObjectiveIndex < static_cast<int>(currentObjectiveInfoList.size());
    const auto mission = hasMission ? currentObjectiveInfoList[currentCharacterObjectiveIndex]->mainObjectiveEventSystem : nullptr;
    if (!mission)
        return logWarning(
                "WARNING: index of the mission station is not correct, make sure the index of the current mission index on the station system is managed properly",
                this);
    currentObjectiveInfo = currentObjectiveInfoList[currentCharacterObjectiveIndex];
    const bool isComplete = mission->isObjectiveComplete(),
               isOver = isComplete && (mission->giveRewardOnObjectiveComplete || mission->isRewardsObtained());
    setActiveIfPresent(characterAcceptMissionButton, !isComplete && !mission->isMissionAccepted());
    setActiveIfPresent(chracterGetMissionRewardButton, isComplete && !isOver);
    if (isOver) showNothingAvailable();
    else updateChracterObjectiveTextContent(mission->texts());
}

void objectiveStationUISystem::acceptMissionFromCharacterObjectivePanel() {
    const auto mission = currentObjectiveInfo ? currentObjectiveInfo->mainObjectiveEventSystem : nullptr;
    if (!mission || mission->isObjectiveComplete() || mission->isObjectiveInProcess()) return;
    if (!playerMeetsLevel(*mission)) return eventOnMissionWithHigherLevel();
    mission->setCurrentPlayer(playerControllerSceneObject);
    setActiveIfPresent(characterAcceptMissionButton, false);
    startMissionAfterPressingClosingStationActive =
            currentObjectiveStationSystem && currentObjectiveStationSystem->startMissionAfterPressingClosingStation;
    if (!startMissionAfterPressingClosingStationActive) checkStartCurrentMission();
    showMissionAcceptedMessage(mission->generalObjectiveName);
    acceptMissionFromCharacterRoutine = closeAfterAccept();
}

routine objectiveStationUISystem::closeAfterAccept() {
    co_await realSeconds(delayToDissableCharacterPanelAfterAcceptMission);  // the panel may hold the game's time
    if (menuOpened) leaveStation();
}

void objectiveStationUISystem::getMissionRewardFromCharacterObjectivePanel() {
    const auto mission = currentObjectiveInfo ? currentObjectiveInfo->mainObjectiveEventSystem : nullptr;
    if (!mission) return;
    setActiveIfPresent(chracterGetMissionRewardButton, false);
    if (!mission->isRewardsObtained()) collectReward(mission);
}

void objectiveStationUISystem::checkIfMissionsAvailableInCharacter() {
    const auto mission = useCharacterObjectivePanel && currentObjectiveInfo ? currentObjectiveInfo->mainObjectiveEventSystem : nullptr;
    if (!mission) return;
    logInformation(toText(mission->isObjectiveComplete()) + " " + toText(mission->isRewardsObtained()));
    if (!mission->isObjectiveComplete() || !mission->isRewardsObtained()) return;
    ++currentCharacterObjectiveIndex;
    if (currentObjectiveStationSystem && currentObjectiveStationSystem->isThereMissionsAvailableOnStation(currentCharacterObjectiveIndex))
        setObjectiveInfoList();
    else showNothingAvailable();
}

// News

void objectiveStationUISystem::showMissionCompleteMessage() {
    if (disableMissionCompletePanelAfterTime) showMissionCompleteMessageTemporarily(delayToDisableMissionPanel);
    else enableAndSetMissionCompletePanelInfo();
}

void objectiveStationUISystem::openMissionCompletePanel(const ref<objectiveEventSystem>& mission) {
    currentObjectiveEventSystem = mission;
    if (mission) {
        writeText(missionCompleteNameText, mission->generalObjectiveName);
        writeText(missionCompleteRewardsText, mission->objectiveRewards);
    }
    setActiveIfPresent(missionCompletePanel, true);
}

void objectiveStationUISystem::enableAndSetMissionCompletePanelInfo() {
    auto mission = !menuOpened           ? nullptr
            : useCharacterObjectivePanel ? (currentObjectiveInfo ? currentObjectiveInfo->mainObjectiveEventSystem : nullptr)
                                         : selectedMission();
    if (!mission && mainObjectiveLogSystem) mission = mainObjectiveLogSystem->getCurrentObjectiveEventSystem();
    openMissionCompletePanel(mission);
}

void objectiveStationUISystem::showMissionCompleteMessageTemporarily(float delayToDisablePanel) {
    enableAndSetMissionCompletePanelInfo();
    missionCompleteRoutine = hideMissionCompleteLater(delayToDisablePanel);
}

void objectiveStationUISystem::showMissionComplete(ref<objectiveEventSystem> mission, float delayToDisablePanel) {
    openMissionCompletePanel(mission);
    missionCompleteRoutine = hideMissionCompleteLater(delayToDisablePanel);
}

/// Meanwhile his use key works on nothing around him.
routine objectiveStationUISystem::hideMissionCompleteLater(float delay) {
    if (playerControllerManager) playerControllerManager->hold(playerController::held::useKey, this);
    co_await seconds(delay);
    disableMissionCompletePanel();
}

void objectiveStationUISystem::disableMissionCompletePanel() {
    missionCompleteRoutine.stop();
    if (playerControllerManager) playerControllerManager->letGo(playerController::held::useKey, this);
    setActiveIfPresent(missionCompletePanel, false);
}

void objectiveStationUISystem::showMissionAcceptedMessage(const std::string& missionName) {
    if (!componentInitialized) return;
    enableAndSetMissionAcceptedPanelInfo(missionName);
    missionAcceptedRoutine = hideMissionAcceptedLater();
    eventOnMissionAccepted();
}

routine objectiveStationUISystem::hideMissionAcceptedLater() {
    co_await seconds(dissableObjectiveAcceptedPanelDelay);
    setActiveIfPresent(missionAcceptedPanel, false);
}

void objectiveStationUISystem::enableAndSetMissionAcceptedPanelInfo(const std::string& missionName) {
    writeText(missionAcceptedNameText, missionName);
    setActiveIfPresent(missionAcceptedPanel, true);
}

void objectiveStationUISystem::disableMissionAcceptedPanel() {
    missionAcceptedRoutine.stop();
    setActiveIfPresent(missionAcceptedPanel, false);
}
