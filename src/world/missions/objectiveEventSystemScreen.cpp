// What players see and hear of a mission: texts, marks, time.
#include "blocks/countdown.h"
#include "core/playerComponentsManager.h"
#include "platform/audio/soundSource.h"
#include "world/map/mapObjectInformation.h"
#include "world/missions/missionScreen.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveLogSystem.h"

// The screen shows this text for `totalSecondsTimer`; the frame and the screen update both take it
// from here, so they show the time in the same form.
std::string objectiveEventSystem::convertSeconds() const { return clockText(totalSecondsTimer); }

// Sound is optional: without a source or a clip nothing is played, and the mission goes on.
void objectiveEventSystem::playAudioSourceShoot(ref<soundClip> clip) {
    if (mainAudioSource && clip) mainAudioSource->playOnce(clip);
}

// The order matters: a mission whose steps are all done is completed before the clock is touched,
// so it can't run out of time in that same frame.
void objectiveEventSystem::frame() {
    if (!objectiveInProcess) return;
    // Without a player the frame ends here, so the time limit stands still until one is found. The
    // delay for the marks is measured by `now()` and goes on.
    if (!currentPlayer) {  // destroyed, and perhaps made anew
        findPlayerOnScene();
        if (!currentPlayer) return;
    }
    // saved while its last step was being done
    if (numberOfObjectives > 0 && currentSubObjectiveIndex >= numberOfObjectives) return setObjectiveComplete();
    // Begun at 100 with a delay of 30, the mission shows all its marks in the first frame after
    // 130.
    if (enableAllMapObjectInformationOnTime && lastTimeObjectiveInProcess > 0
            && now() > lastTimeObjectiveInProcess + timeToEnableAllMapObjectInformation) {
        // The zero has to be set before the marks are shown, because `showsAllMarkers` reads it as
        // "the delay is over". It also keeps this block from running again.
        lastTimeObjectiveInProcess = 0;
        showCurrentMarkers();
    }
    if (!useTimeLimit) return;
    // Kept because the tick is found by comparing the time before and after this frame's step.
    const float previousSeconds = totalSecondsTimer;
    // With `timerSpeed` 2, a limit of 60 seconds is used up after 30 seconds of the game.
    totalSecondsTimer -= frameTime() * timerSpeed;
    if (const auto screen = missionScreen::of(currentPlayer)) screen->writeTime(this, convertSeconds());
    if (secondTimerSound && isTickBetween(previousSeconds, totalSecondsTimer, secondSoundTimerLowerThan))
        playAudioSourceShoot(secondTimerSound);
    if (totalSecondsTimer <= 0) stopObjective();
}

// The list is worked out anew from the state of the steps at each call and never stored, so a step
// that is done or switched off drops out by itself. If steps share a mark, it can be in the list
// more than once.
std::vector<ref<mapObjectInformation>> objectiveEventSystem::currentMarkers() const {
    std::vector<ref<mapObjectInformation>> markers;
    const int next = nextStepIndex();
    for (int i = 0; i < static_cast<int>(objectiveInfoList.size()); ++i) {
        const objectiveInfo& step = *objectiveInfoList[i];
        // If the next step is 1, only the mark of step 1 passes, even if step 2 is open too,
        // unless all marks are to be shown.
        const bool isOpen = step.objectiveEnabled && !step.subObjectiveComplete, isShown = showsAllMarkers() || i == next;
        if (isOpen && isShown && step.useMapObjectInformation && step.currentMapObjectInformation)
            markers.push_back(step.currentMapObjectInformation);
    }
    return markers;
}

/// Another step or another mission may still lead there.
void objectiveEventSystem::removeMarkerIfUnused(const ref<mapObjectInformation>& marker) const {
    // This mission is asked as well. A caller must therefore first note that the step is done or
    // the mission has ended; otherwise the mark still counts as used and stays.
    const auto usesMarker = [&](const ref<objectiveEventSystem>& mission) {
        return mission->objectiveInProcess
                && (contains(mission->currentMarkers(), marker)
                        || (mission->useExtraListMapObjectInformation && contains(mission->extraListMapObjectInformation, marker)));
    };
    if (marker && std::ranges::none_of(world().all<objectiveEventSystem>(), usesMarker)) marker->leaveMap();
}

void objectiveEventSystem::removeUnusedMarkers() const {
    for (const auto& step : objectiveInfoList)
        if (step->useMapObjectInformation) removeMarkerIfUnused(step->currentMapObjectInformation);
    // The loop goes over a copy, so it isn't disturbed if the member changes meanwhile.
    if (useExtraListMapObjectInformation)
        for (const auto& marker : std::vector(extraListMapObjectInformation)) removeMarkerIfUnused(marker);
}

// With the timed option, marks come one by one while `lastTimeObjectiveInProcess` holds the start
// time, and all together once it is 0.
bool objectiveEventSystem::showsAllMarkers() const {
    return enableAllMapObjectInformationAtOnce || (enableAllMapObjectInformationOnTime && lastTimeObjectiveInProcess <= 0);
}

void objectiveEventSystem::showCurrentMarkers() {
    for (const auto& marker : currentMarkers()) marker->createMapIconInfo();
}

// Unlike the marks of the steps, which `currentMarkers` has already sifted, the extra list may
// hold empty entries, so each is tested.
void objectiveEventSystem::setMissionInfoOnMap() {
    showCurrentMarkers();
    if (useExtraListMapObjectInformation)
        for (const auto& marker : std::vector(extraListMapObjectInformation))
            if (marker) marker->createMapIconInfo();
}

void objectiveEventSystem::showNextStep() {
    // If all marks are shown at once, moving to the next step adds none.
    if (!showsAllMarkers()) showCurrentMarkers();
    const int next = nextStepIndex();
    // Only a step with words of its own brings a hidden panel back. For others the lines are
    // rewritten, and the panel stays as it was.
    const bool hasOwnText =
            next >= 0 && (objectiveInfoList[next]->setObjectiveNameOnScreen || objectiveInfoList[next]->setObjectiveDescriptionOnScreen);
    hasOwnText ? setMissionInfoOnHUd() : updateMissionScreen();
}

void objectiveEventSystem::setMissionInfoOnHUd() {
    // Has to come before the update, which leaves out name and description while the panel is
    // hidden.
    isPanelHidden = false;
    updateMissionScreen();
    if (hideObjectivePanelsAfterXTime) disableObjectivePanelsAfterXTime();
}

void objectiveEventSystem::disableHUDElements() {
    if (const auto screen = missionScreen::of(currentPlayer)) screen->remove(this);
}

/// The next step's words where it has any, else the whole mission's.
void objectiveEventSystem::updateMissionScreen() {
    const auto screen = missionScreen::of(currentPlayer);
    const int next = nextStepIndex();
    const objectiveInfo* step = next >= 0 ? objectiveInfoList[next].get() : nullptr;
    // Set before the return below, so the text is right even when there is no screen or the
    // mission isn't running.
    currentObjectiveText = step && step->setObjectiveDescriptionOnScreen ? step->objectiveDescription : generalObjectiveDescription;
    if (!screen || !objectiveInProcess) return;
    missionScreen::lines newLines;
    newLines.showsName = showObjectiveName && !isPanelHidden;
    // Name and description are chosen separately: a step may bring only one of them, and the other
    // then comes from the mission.
    newLines.name = step && step->setObjectiveNameOnScreen ? step->objectiveName : generalObjectiveName;
    newLines.showsDescription = showObjectiveDescription && !isPanelHidden;
    // With 2 of 5 steps done, " (2/5)" is put behind the text. `currentObjectiveText` itself stays
    // without it.
    newLines.description = currentObjectiveText
            + (showAmountOfSubObjectivesComplete ? " (" + toText(currentSubObjectiveIndex) + "/" + toText(numberOfObjectives) + ")" : "");
    newLines.showsTime = useTimeLimit;
    newLines.time = convertSeconds();
    screen->write(this, newLines);
}

// Hides name and description only. The time doesn't depend on `isPanelHidden` and stays on the
// screen.
routine objectiveEventSystem::hidePanelLater() {
    co_await seconds(timeToHideObjectivePanel);
    isPanelHidden = true;
    updateMissionScreen();
}
