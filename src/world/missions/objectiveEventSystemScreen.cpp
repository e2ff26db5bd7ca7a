// What players see and hear of a mission: texts, marks, time.
#include "blocks/countdown.h"
#include "core/playerComponentsManager.h"
#include "platform/audio/soundSource.h"
#include "world/map/mapObjectInformation.h"
#include "world/missions/missionScreen.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveLogSystem.h"

std::string objectiveEventSystem::convertSeconds() const { return clockText(totalSecondsTimer); }
void objectiveEventSystem::playAudioSourceShoot(ref<soundClip> clip) { if (mainAudioSource && clip) mainAudioSource->playOnce(clip); }

void objectiveEventSystem::frame() {
    if (!objectiveInProcess) return;
    if (!currentPlayer) {                      // destroyed, and perhaps made anew
        findPlayerOnScene();
        if (!currentPlayer) return;
    }
    if (numberOfObjectives > 0 && currentSubObjectiveIndex >= numberOfObjectives) return setObjectiveComplete();     // saved while its last step was being done
    if (enableAllMapObjectInformationOnTime && lastTimeObjectiveInProcess > 0 && now() > lastTimeObjectiveInProcess + timeToEnableAllMapObjectInformation) {
        lastTimeObjectiveInProcess = 0;
        markOpenSteps();
    }
    if (!useTimeLimit) return;
    const float before = totalSecondsTimer;
    totalSecondsTimer -= frameTime() * timerSpeed;
    if (const auto screen = missionScreen::of(currentPlayer)) screen->writeTime(this, convertSeconds());
    if (secondTimerSound && ticks(before, totalSecondsTimer, secondSoundTimerLowerThan)) playAudioSourceShoot(secondTimerSound);
    if (totalSecondsTimer <= 0) stopObjective();
}

std::vector<ref<mapObjectInformation>> objectiveEventSystem::openMarks() const {
    std::vector<ref<mapObjectInformation>> marks;
    const int next = nextStep();
    for (int i = 0; i < static_cast<int>(objectiveInfoList.size()); ++i) {
        const objectiveInfo& step = *objectiveInfoList[i];
        const bool isOpen = step.objectiveEnabled && !step.subObjectiveComplete, isShown = showsAllMarks() || i == next;
        if (isOpen && isShown && step.useMapObjectInformation && step.currentMapObjectInformation) marks.push_back(step.currentMapObjectInformation);
    }
    return marks;
}
/// Another step or another mission may still lead there.
void objectiveEventSystem::unmark(const ref<mapObjectInformation>& its) const {
    const auto leadsThere = [&](const ref<objectiveEventSystem>& mission) {
        return mission->objectiveInProcess && (contains(mission->openMarks(), its) || (mission->useExtraListMapObjectInformation && contains(mission->extraListMapObjectInformation, its)));
    };
    if (its && std::ranges::none_of(world().all<objectiveEventSystem>(), leadsThere)) its->leaveMap();
}
void objectiveEventSystem::unmarkAll() const {
    for (const auto& step : objectiveInfoList) if (step->useMapObjectInformation) unmark(step->currentMapObjectInformation);
    if (useExtraListMapObjectInformation) for (const auto& its : std::vector(extraListMapObjectInformation)) unmark(its);
}
bool objectiveEventSystem::showsAllMarks() const { return enableAllMapObjectInformationAtOnce || (enableAllMapObjectInformationOnTime && lastTimeObjectiveInProcess <= 0); }
void objectiveEventSystem::markOpenSteps() { for (const auto& its : openMarks()) its->createMapIconInfo(); }
void objectiveEventSystem::setMissionInfoOnMap() {
    markOpenSteps();
    if (useExtraListMapObjectInformation) for (const auto& its : std::vector(extraListMapObjectInformation)) if (its) its->createMapIconInfo();
}
void objectiveEventSystem::showNextStep() {
    if (!showsAllMarks()) markOpenSteps();
    const int next = nextStep();
    const bool hasWords = next >= 0 && (objectiveInfoList[next]->setObjectiveNameOnScreen || objectiveInfoList[next]->setObjectiveDescriptionOnScreen);
    hasWords ? setMissionInfoOnHUd() : writeScreen();
}
void objectiveEventSystem::setMissionInfoOnHUd() {
    isPanelHidden = false;
    writeScreen();
    if (hideObjectivePanelsAfterXTime) disableObjectivePanelsAfterXTime();
}
void objectiveEventSystem::disableHUDElements() { if (const auto screen = missionScreen::of(currentPlayer)) screen->remove(this); }
/// Of the next step, where it has words of its own, else of the whole mission.
void objectiveEventSystem::writeScreen() {
    const auto screen = missionScreen::of(currentPlayer);
    const int next = nextStep();
    const objectiveInfo* step = next >= 0 ? objectiveInfoList[next].get() : nullptr;
    currentObjectiveText = step && step->setObjectiveDescriptionOnScreen ? step->objectiveDescription : generalObjectiveDescription;
    if (!screen || !objectiveInProcess) return;
    missionScreen::lines its;
    its.showsName = showObjectiveName && !isPanelHidden;
    its.name = step && step->setObjectiveNameOnScreen ? step->objectiveName : generalObjectiveName;
    its.showsDescription = showObjectiveDescription && !isPanelHidden;
    its.description = currentObjectiveText + (showAmountOfSubObjectivesComplete ? " (" + toText(currentSubObjectiveIndex) + "/" + toText(numberOfObjectives) + ")" : "");
    its.showsTime = useTimeLimit;
    its.time = convertSeconds();
    screen->write(this, its);
}
routine objectiveEventSystem::hidePanel() {
    co_await seconds(timeToHideObjectivePanel);
    isPanelHidden = true;
    writeScreen();
}
