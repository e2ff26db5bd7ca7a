// What players see and hear of a mission: texts, marks, time.
#include "blocks/countdown.h"
#include "core/playerComponentsManager.h"
#include "platform/audio/soundSource.h"
#include "platform/platform.h"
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

void objectiveEventSystem::mark(objectiveInfo& step, bool state) {
    if (!step.useMapObjectInformation || !step.currentMapObjectInformation) return;
    state ? step.currentMapObjectInformation->createMapIconInfo() : step.currentMapObjectInformation->leaveMap();
}
void objectiveEventSystem::markExtra(bool state) {
    if (!useExtraListMapObjectInformation) return;
    for (const auto& its : std::vector(extraListMapObjectInformation)) if (its) state ? its->createMapIconInfo() : its->leaveMap();
}
bool objectiveEventSystem::showsAllMarks() const { return enableAllMapObjectInformationAtOnce || (enableAllMapObjectInformationOnTime && lastTimeObjectiveInProcess <= 0); }
void objectiveEventSystem::markOpenSteps() {
    const int next = nextStep();
    for (int i = 0; i < static_cast<int>(objectiveInfoList.size()); ++i) {
        objectiveInfo& step = *objectiveInfoList[i];
        if (step.objectiveEnabled && !step.subObjectiveComplete && (showsAllMarks() || i == next)) mark(step, true);
    }
}
void objectiveEventSystem::setMissionInfoOnMap() {
    markOpenSteps();
    markExtra(true);
}
void objectiveEventSystem::showNextStep() {
    if (!showsAllMarks()) markOpenSteps();
    writeScreen();
}
void objectiveEventSystem::setMissionInfoOnHUd() {
    isPanelHidden = false;
    writeScreen();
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
