/*
 * Keeps the entries of a player's mission list in step with the missions themselves and works the
 * buttons of its menu. Missions report that they were accepted, begun, cancelled or completed, and
 * the entry that points to them is changed accordingly. The buttons go the other way: they call
 * the selected mission, which is what starts or stops, and the button colours are then read back
 * from its state. An entry may exist without its mission, so saved progress is found by mission
 * and scene number, while live reports are matched by the mission reference.
 */
#include "world/missions/objectiveLogSystem.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "ui/menuPause.h"
#include "ui/menus/mayOpenMenu.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveManager.h"

void objectiveLogSystem::start() { initializeMissionValues(); }

/// Loading a saved game needs it before any start.
void objectiveLogSystem::initializeMissionValues() {
    // Whichever call comes first does the work; later ones return here. A log that was off at that
    // moment isn't set up by a later call either.
    if (std::exchange(isInitialized, true)) return;
    if (!objectiveMenuActive) return checkEventOnSystemDisabled();
    if (!mainObjectiveManager) mainObjectiveManager = MVX_Utils::findOrCreateManager<objectiveManager>(mainMissionManagerName);
    updateObjectiveTextContent({});
}

// Told by missions

void objectiveLogSystem::addObjective(const missionTexts& texts, ref<objectiveEventSystem> mission) {
    // Stays empty unless an entry without a mission but with the same two numbers is found, which
    // is then used again instead of making a second one.
    shared<objectiveSlotInfo> slot;
    if (mission)
        for (const auto& entry : objectiveSlotInfoList) {
            // Already listed with this very mission, so reporting it again changes nothing.
            if (entry->objectiveEventManager == mission) return;
            if (entry->objectiveEventManager || entry->missionID != mission->missionID || entry->missionScene != mission->missionScene)
                continue;
            // An entry that is already complete stays as it is and isn't tied to the mission
            // again.
            if (entry->missionComplete) return;
            slot = entry;  // it came back with its scene
        }
    // The entry is made only if none was found above. The condition then asks whether it has a
    // line on the screen to be moved; without one it still counts.
    if (!slot && (slot = objectiveSlotInfoList.emplace_back(createSlot(texts)))->objectiveSlotSceneObject)
        slot->objectiveSlotSceneObject->transform.moveToFirst();  // above what is done
    // Without a mission, the entry gets only its texts.
    if (!mission) return;
    slot->missionID = mission->missionID;
    slot->missionScene = mission->missionScene;
    slot->disableObjectivePanelOnMissionComplete = mission->disableObjectivePanelOnMissionComplete;
    slot->objectiveEventManager = mission;
    slot->missionAccepted = true;
    mission->setMissionAcceptedState(true);
    // Rebuilt from the mission, so the list has one value for each step, and the mission's own
    // state replaces whatever the entry held.
    slot->subObjectiveCompleteList.clear();
    for (const auto& step : mission->objectiveInfoList) slot->subObjectiveCompleteList.push_back(step->subObjectiveComplete);
}

// Besides the entry, this works out the flag of the whole log again. If two missions run and one
// ends, `objectiveInProcess` stays true.
void objectiveLogSystem::markMissionInProcess(const ref<objectiveEventSystem>& mission, bool inProcess) {
    for (const auto& slot : objectiveSlotInfoList) {
        // The first test keeps an empty reference from matching entries that have no mission.
        if (!mission || !(slot->objectiveEventManager == mission)) continue;
        setActiveIfPresent(slot->currentObjectiveIcon, inProcess);
        slot->missionInProcess = inProcess;
    }
    // An entry that is marked as running but has no mission here doesn't count.
    objectiveInProcess = std::ranges::any_of(objectiveSlotInfoList,
            [](const auto& slot) { return slot->missionInProcess && slot->objectiveEventManager; });
}

void objectiveLogSystem::activeObjective(ref<objectiveEventSystem> currentObjectiveEventSystem) {
    markMissionInProcess(currentObjectiveEventSystem, true);
    currentObjectiveEventManager = currentObjectiveEventSystem;
}

// `currentObjectiveEventManager` is left as it is, so it may point to a mission that no longer
// runs.
void objectiveLogSystem::cancelObjective(ref<objectiveEventSystem> currentObjectiveEventSystem) {
    markMissionInProcess(currentObjectiveEventSystem, false);
}

void objectiveLogSystem::objectiveComplete(ref<objectiveEventSystem> currentObjectiveEventSystem) {
    for (std::size_t i = 0; i < objectiveSlotInfoList.size(); ++i)
        if (objectiveSlotInfoList[i]->objectiveEventManager == currentObjectiveEventSystem)
            updateObjectiveCompleteSlotInfo(static_cast<int>(i));
    // Needed after the loop, which changes entries but not the log's own flag.
    markMissionInProcess(currentObjectiveEventSystem, false);
}

void objectiveLogSystem::updateObjectiveCompleteSlotInfo(int objectiveSlotIndex) {
    objectiveSlotInfo& slot = *objectiveSlotInfoList.at(objectiveSlotIndex);
    // A finished mission either vanishes from the list on the screen or stays there with its signs
    // of completion. The entry itself is kept in both cases.
    if (slot.disableObjectivePanelOnMissionComplete) setActiveIfPresent(slot.objectiveSlotSceneObject, false);
    else {
        setActiveIfPresent(slot.currentObjectiveIcon, false);
        setActiveIfPresent(slot.objectiveCompletePanel, true);
        setActiveIfPresent(slot.objectiveCompleteText, true);
    }
    slot.missionComplete = true;
    slot.missionInProcess = false;
}

/// The one that was begun last may be done, and an older one still run.
void objectiveLogSystem::cancelPreviousObjective() {
    const auto isInProcess = [](const ref<objectiveEventSystem>& mission) { return mission && mission->isObjectiveInProcess(); };
    // The search begins with the mission begun last and moves on only while the one in hand isn't
    // running. If A is done, B idle and C running, it goes from A over B to C and stays there.
    ref<objectiveEventSystem> mission = currentObjectiveEventManager;
    for (const auto& entry : objectiveSlotInfoList)
        if (!isInProcess(mission)) mission = entry->objectiveEventManager;
    // Asked again, because if none runs the loop ends with the mission of the last entry, which
    // may be empty or idle.
    if (isInProcess(mission)) mission->cancelPreviousObjective();
}

// Found by numbers, so it also works for an entry whose mission isn't there. An index outside the
// list of steps is ignored.
void objectiveLogSystem::setSubObjectiveCompleteState(int missionID, int missionScene, int subObjectiveIndex, bool state) {
    for (const auto& slot : objectiveSlotInfoList)
        if (slot->missionID == missionID && slot->missionScene == missionScene && subObjectiveIndex >= 0
                && subObjectiveIndex < static_cast<int>(slot->subObjectiveCompleteList.size()))
            slot->subObjectiveCompleteList[subObjectiveIndex] = state;
}

void objectiveLogSystem::setObtainedRewardState(int missionID, int missionScene, bool state) {
    for (const auto& slot : objectiveSlotInfoList)
        if (slot->missionID == missionID && slot->missionScene == missionScene) slot->rewardObtained = state;
}

// Its screen

void objectiveLogSystem::setButtonsColor(bool canActivate, bool canCancel) {
    setUsableColor(activeObjectiveButtonImage, canActivate);
    setUsableColor(cancelObjectiveButtonImage, canCancel);
}

// At most one button is usable: start for an idle mission, cancel for a running one, neither if
// nothing is selected or the mission is complete.
void objectiveLogSystem::updateButtons() {
    const auto mission = selectedMission();
    const bool isUnfinished = mission && !mission->isObjectiveComplete(), isInProcess = isUnfinished && mission->isObjectiveInProcess();
    setButtonsColor(isUnfinished && !isInProcess, isInProcess);
}

void objectiveLogSystem::activeObjective() {
    const auto mission = selectedMission();
    if (mission && !mission->isObjectiveComplete() && !mission->isObjectiveInProcess()) mission->startObjective();
    updateButtons();  // it may have refused
}

void objectiveLogSystem::cancelObjective() {
    const auto mission = selectedMission();
    if (mission && !mission->isObjectiveComplete()) mission->cancelPreviousObjective();
    updateButtons();
}

void objectiveLogSystem::openOrCloseObjectiveMenu(bool state) {
    if (state == objectiveMenuOpened || !pauseManager) return;
    // Only opening needs permission, so an open menu can still be closed when opening would be
    // refused.
    if (state && !mayOpenMenu(playerControllerManager.get(), pauseManager.get())) return;
    objectiveMenuOpened = state;
    // Both opening and closing drop the selection, so the menu begins without one.
    selectSlot(nullptr);
    pauseManager->openOrCloseIngameMenu("Objective Log System", state,
            objectiveMenuSceneObject ? &objectiveMenuSceneObject->transform : nullptr, true, true);
    if (!state || !objectiveListContent) return;
    // Lines of finished missions may be switched off, so the first active one is taken.
    for (transform* line : objectiveListContent->children())
        if (line->object().isActive()) return pauseManager->setSelectedUIElement(&line->object());  // there a gamepad's pointer begins
}

void objectiveLogSystem::inputOpenOrCloseObjectiveMenu() {
    if (objectiveMenuActive) checkOpenOrCloseObjectiveMenuFromTouch();
}

void objectiveLogSystem::checkOpenOrCloseObjectiveMenuFromTouch() {
    // Without a pause manager the call is passed on, but `openOrCloseObjectiveMenu` then returns
    // at once.
    if (!pauseManager || !pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused()) openOrCLoseObjectiveMenuFromTouch();
}
