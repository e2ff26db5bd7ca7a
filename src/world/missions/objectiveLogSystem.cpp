#include "world/missions/objectiveLogSystem.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "ui/menuPause.h"
#include "ui/menus/mayOpenMenu.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveManager.h"

void objectiveLogSystem::start() { initializeMissionValues(); }
/// Saves begin with it, before any start.
void objectiveLogSystem::initializeMissionValues() {
    if (std::exchange(isInitialized, true)) return;
    if (!objectiveMenuActive) return checkEventOnSystemDisabled();
    if (!mainObjectiveManager) mainObjectiveManager = MVX_Utils::mainManager<objectiveManager>(mainMissionManagerName);
    updateObjectiveTextContent({});
}

// Told by missions

void objectiveLogSystem::addObjective(const missionTexts& words, ref<objectiveEventSystem> mission) {
    shared<objectiveSlotInfo> its;
    if (mission) for (const auto& entry : objectiveSlotInfoList) {
        if (entry->objectiveEventManager == mission) return;
        if (entry->objectiveEventManager || entry->missionID != mission->missionID || entry->missionScene != mission->missionScene) continue;
        if (entry->missionComplete) return;
        its = entry;                           // it came back with its scene
    }
    if (!its && (its = objectiveSlotInfoList.emplace_back(makeLine(words)))->objectiveSlotSceneObject) its->objectiveSlotSceneObject->transform.moveToFirst();       // above what is done
    if (!mission) return;
    its->missionID = mission->missionID;
    its->missionScene = mission->missionScene;
    its->disableObjectivePanelOnMissionComplete = mission->disableObjectivePanelOnMissionComplete;
    its->objectiveEventManager = mission;
    its->missionAccepted = true;
    mission->setMissionAcceptedState(true);
    its->subObjectiveCompleteList.clear();
    for (const auto& step : mission->objectiveInfoList) its->subObjectiveCompleteList.push_back(step->subObjectiveComplete);
}
void objectiveLogSystem::set(const ref<objectiveEventSystem>& mission, bool runs) {
    for (const auto& its : objectiveSlotInfoList) {
        if (!mission || !(its->objectiveEventManager == mission)) continue;
        show(its->currentObjectiveIcon, runs);
        its->missionInProcess = runs;
    }
    objectiveInProcess = std::ranges::any_of(objectiveSlotInfoList, [](const auto& its) { return its->missionInProcess && its->objectiveEventManager; });
}
void objectiveLogSystem::activeObjective(ref<objectiveEventSystem> currentObjectiveEventSystem) {
    set(currentObjectiveEventSystem, true);
    currentObjectiveEventManager = currentObjectiveEventSystem;
}
void objectiveLogSystem::cancelObjective(ref<objectiveEventSystem> currentObjectiveEventSystem) { set(currentObjectiveEventSystem, false); }
void objectiveLogSystem::objectiveComplete(ref<objectiveEventSystem> currentObjectiveEventSystem) {
    for (std::size_t i = 0; i < objectiveSlotInfoList.size(); ++i)
        if (objectiveSlotInfoList[i]->objectiveEventManager == currentObjectiveEventSystem) updateObjectiveCompleteSlotInfo(static_cast<int>(i));
    set(currentObjectiveEventSystem, false);
}
void objectiveLogSystem::updateObjectiveCompleteSlotInfo(int objectiveSlotIndex) {
    objectiveSlotInfo& its = *objectiveSlotInfoList.at(objectiveSlotIndex);
    if (its.disableObjectivePanelOnMissionComplete) show(its.objectiveSlotSceneObject, false);
    else {
        show(its.currentObjectiveIcon, false);
        show(its.objectiveCompletePanel, true);
        show(its.objectiveCompleteText, true);
    }
    its.missionComplete = true;
    its.missionInProcess = false;
}
/// The one that was begun last may be done, and an older one still run.
void objectiveLogSystem::cancelPreviousObjective() {
    const auto runs = [](const ref<objectiveEventSystem>& mission) { return mission && mission->isObjectiveInProcess(); };
    ref<objectiveEventSystem> its = currentObjectiveEventManager;
    for (const auto& entry : objectiveSlotInfoList) if (!runs(its)) its = entry->objectiveEventManager;
    if (runs(its)) its->cancelPreviousObjective();
}
void objectiveLogSystem::setSubObjectiveCompleteState(int missionID, int missionScene, int subObjectiveIndex, bool state) {
    for (const auto& its : objectiveSlotInfoList)
        if (its->missionID == missionID && its->missionScene == missionScene && subObjectiveIndex >= 0
            && subObjectiveIndex < static_cast<int>(its->subObjectiveCompleteList.size()))
            its->subObjectiveCompleteList[subObjectiveIndex] = state;
}
void objectiveLogSystem::setObtainedRewardState(int missionID, int missionScene, bool state) {
    for (const auto& its : objectiveSlotInfoList) if (its->missionID == missionID && its->missionScene == missionScene) its->rewardObtained = state;
}

// Its screen

void objectiveLogSystem::setButtonsColor(bool activeObjectiveColor, bool cancelObjectiveColor) {
    paint(activeObjectiveButtonImage, activeObjectiveColor);
    paint(cancelObjectiveButtonImage, cancelObjectiveColor);
}
void objectiveLogSystem::showButtons() {
    const auto mission = chosenMission();
    const bool isOpen = mission && !mission->isObjectiveComplete(), runs = isOpen && mission->isObjectiveInProcess();
    setButtonsColor(isOpen && !runs, runs);
}
void objectiveLogSystem::activeObjective() {
    const auto mission = chosenMission();
    if (mission && !mission->isObjectiveComplete() && !mission->isObjectiveInProcess()) mission->startObjective();
    showButtons();                             // it may have refused
}
void objectiveLogSystem::cancelObjective() {
    const auto mission = chosenMission();
    if (mission && !mission->isObjectiveComplete()) mission->cancelPreviousObjective();
    showButtons();
}
void objectiveLogSystem::openOrCloseObjectiveMenu(bool state) {
    if (state == objectiveMenuOpened || !pauseManager) return;
    if (state && !mayOpenMenu(playerControllerManager.get(), pauseManager.get())) return;
    objectiveMenuOpened = state;
    choose(nullptr);
    pauseManager->openOrCloseIngameMenu("Objective Log System", state, objectiveMenuSceneObject ? &objectiveMenuSceneObject->transform : nullptr, true, true);
    if (!state || !objectiveListContent) return;
    for (transform* line : objectiveListContent->children()) if (line->object().isActive()) return pauseManager->setSelectedUIElement(&line->object());       // there a gamepad's pointer begins
}
void objectiveLogSystem::inputOpenOrCloseObjectiveMenu() { if (objectiveMenuActive) checkOpenOrCloseObjectiveMenuFromTouch(); }
void objectiveLogSystem::checkOpenOrCloseObjectiveMenuFromTouch() { if (!pauseManager || !pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused()) openOrCLoseObjectiveMenuFromTouch(); }
