// What the player sees of it: the bar, numbers that fly there, the new level, and the menu.
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/easedMove.h"
#include "blocks/screenParts.h"
#include "blocks/screenPoint.h"
#include "character/locomotion/playerController.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiSlider.h"
#include "ui/menuPause.h"
#include "ui/menus/mayOpenMenu.h"

// Fills the bar and the level number first, then hides a bar that is meant to show itself only for
// a while after a gain.
void playerExperienceSystem::initializeHUD() {
    updateExperienceInfo();
    if (hideExperienceSliderAfterTime) setActiveIfPresent(experienceSliderPanel, false);
}

// When findLevel finds no entry for the current level, the maximum stays as it was, while the
// amount and the level number are still written.
void playerExperienceSystem::updateExperienceInfo() {
    const auto current = findLevel(currentLevel);
    if (experienceSlider && current) experienceSlider->setMaxValue(static_cast<float>(current->experienceRequiredToNextLevel));
    if (experienceSlider) experienceSlider->setValue(static_cast<float>(currentLevelExperienceAmount));
    writeText(currentLevelText, extraTextOnLevelNumber + toText(currentLevel));
}

/// Ends whatever is shown for a while.
void playerExperienceSystem::switchedOff() {
    // Nothing is ended while the object itself is still active in the scene, or while the whole
    // world is being cleared.
    if (world().isClearing() || object().isActiveInScene()) return;
    startInitialized |= !awaitsStart();  // the routine for it ends here
    if (multiplierRoutine.running()) endMultiplier();
    // Does now what hideSliderLater would have done after its wait; otherwise the bar would still
    // be showing when the object comes back.
    if (hideSliderRoutine.running()) setActiveIfPresent(experienceSliderPanel, experienceMenuOpened);
    if (levelUpRoutine.running()) setActiveIfPresent(levelUpPanel, false);
    // The member is emptied before anything is destroyed, so the loop runs over the old contents
    // alone.
    for (const auto& number : std::exchange(flyingNumbers, {})) world().destroy(number);
}

// The bar

routine playerExperienceSystem::hideSliderLater() {
    co_await seconds(timeToHideExperienceSlider);
    // An open menu holds the bar inside it, so the end of the wait must not hide it there.
    setActiveIfPresent(experienceSliderPanel, experienceMenuOpened);
}

// Works only for a bar that is shown permanently; one that hides itself is left to showGain, its
// timer and the menu.
void playerExperienceSystem::enableOrDisableHUD(bool state) {
    if (!hideExperienceSliderAfterTime) setActiveIfPresent(experienceSliderPanel, state);
}

// Announces a gain either as a number that flies to the bar or, without a place to start from, as
// text through an event. A gain of 50 reads "50 XP"; extraText is put before it only in the event.
void playerExperienceSystem::showGain(int amount, const ref<transform>& from, bool asFlyingNumber, const std::string& extraText) {
    if (hideExperienceSliderAfterTime) {
        setActiveIfPresent(experienceSliderPanel, true);
        showExperienceSlider();
    }
    const std::string text = toText(amount) + " XP";
    if (!asFlyingNumber || !from) return eventOnExperienceWithoutTextPosition(extraText + text);
    const ref<sceneObject> textObject =
            copyTemplate(experienceObtaniedTextTemplate, experienceObtainedTextParent ? &experienceObtainedTextParent->object() : nullptr);
    const auto panel = textObject ? textObject->get<experienceObtainedInfoPanel>() : nullptr;
    if (!panel || !panel->experienceObtainedInfo->experienceObtainedRectTransform) return;
    const auto gainInfo = panel->experienceObtainedInfo;
    gainInfo->experienceAmount = amount;
    writeText(gainInfo->experienceAmountText, text);
    gainInfo->experienceObtainedRectTransform->settle();
    gainInfo->experienceObtainedRectTransform->setAnchoredPosition(clampedCanvasPosition(from->position()));
    // Numbers that have reached the bar are destroyed by flyToBar but stay listed, so they are
    // dropped here before the new one is added.
    std::erase_if(flyingNumbers, [](const ref<sceneObject>& number) { return !number; });
    flyingNumbers.push_back(textObject);
    gainInfo->moveExperienceTextPanel = flyToBar(gainInfo);
}

/// From the middle of the canvas; what lies off the screen is shown at its edge, on the side where it is.
vector2 playerExperienceSystem::clampedCanvasPosition(vector3 point) const {
    const auto rect = experienceObtainedTextParent->object().get<uiRect>();
    const auto rootCanvas = rect ? rect->canvas() : nullptr;
    const screenPoint projected(point, mainCamera, rootCanvas);
    // Without a canvas there is no size to clamp to, so the projected position is returned as it
    // is.
    if (projected.isOnScreen || !rootCanvas) return projected.canvasPosition;
    // Behind the camera the projection is mirrored, so the offset is negated to point to the side
    // where the thing really is.
    const vector2 offset = projected.depth < 0 ? -projected.canvasPosition : projected.canvasPosition,
                  maxOffset = rootCanvas->size() * (0.5f * experienceAmountTextOffset);
    // The axis that is further out relative to its limit sets the scale, and dividing both by it
    // keeps the direction. With limits of 800 and 400, an offset of (1600, 200) has the scale 2
    // and becomes (800, 100). The lower bound of 1 prevents a division by zero on a canvas without
    // size.
    const float scale = std::max(std::fabs(offset.x) / std::max(maxOffset.x, 1.f), std::fabs(offset.y) / std::max(maxOffset.y, 1.f));
    // An offset of exactly zero has no direction, so such a point gets the middle of one edge.
    return scale > 0 ? offset / scale : vector2(0, maxOffset.y);
}

// The info is taken by value, so this routine keeps it alive after showGain has returned.
routine playerExperienceSystem::flyToBar(shared<experienceObtainedInfo> gainInfo) {
    const ref<uiRect> textRect = gainInfo->experienceObtainedRectTransform;
    co_await seconds(experienceTextMovementDelay);
    if (textRect && experienceTextTargetPosition) {
        // This only sets the distance from which the duration is worked out; the flight itself
        // ends at experienceTextTargetPosition.
        const ref<uiRect> bar = experienceSliderTransform ? experienceSliderTransform : experienceTextTargetPosition;
        easedMove easing = easedMove::atSpeed(distance(textRect->position(), bar->position()), experienceTextMovementSpeed);
        while (textRect && experienceTextTargetPosition && !easing.isOver()) {
            // Read again each frame, so the number follows a target that moves, as the bar does
            // when the menu opens. The number keeps its own depth.
            const vector3 target = experienceTextTargetPosition->position();
            textRect->setPosition(lerp(textRect->position(), {target.x, target.y, textRect->position().z}, easing.nextLerpFactor()));
            co_await nextFrame();
        }
    }
    // Reached without a flight, too: if there is no target, the number disappears after the delay.
    if (textRect) world().destroy(&textRect->object());
}

// If the object is switched off during the wait, the last line is never reached and switchedOff
// hides the panel instead.
routine playerExperienceSystem::showLevelUpPanelRoutine() {
    if (levelUpAudioSource && levelUpAudioClip) levelUpAudioSource->playOnce(levelUpAudioClip);
    setActiveIfPresent(levelUpPanel, true);
    writeText(levelUpText, extraTextOnNewLevelNumber + toText(currentLevel));
    co_await seconds(timeToShowLevelUpPanel);
    setActiveIfPresent(levelUpPanel, false);
}

// The menu

void playerExperienceSystem::inputOpenOrCloseObjectiveMenu() {
    if (experienceMenuActive && !(pauseManager && pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused()))
        openOrCloseExperienceMenu(!experienceMenuOpened);
}

void playerExperienceSystem::openOrCloseExperienceMenu(bool state) {
    // Asking for the present state changes nothing, so the opened and closed events are not raised
    // twice in a row.
    if (state == experienceMenuOpened) return;
    // Only opening can be refused; closing must work whatever else is going on.
    if (state && !mayOpenMenu(playerControllerManager.get(), pauseManager.get())) return;
    experienceMenuOpened = state;
    setActiveIfPresent(experienceMenuSceneObject, state);
    // One and the same bar serves both places: it is hung under the menu while that is open and
    // goes back afterwards.
    const ref<transform> parent = state ? experienceSliderPanelPositionInsideMenu : experienceSliderPanelPositionOutsideMenu;
    if (experienceSliderPanel && parent) {
        experienceSliderPanel->transform.setParent(parent, false);
        experienceSliderPanel->transform.setLocalPosition({});
    }
    // Closing hides such a bar at once, even if the wait after a gain is not over.
    if (hideExperienceSliderAfterTime) setActiveIfPresent(experienceSliderPanel, state);
    if (state) updateStatsInfo();
    const ref<transform> panel = experienceMenuSceneObject ? &experienceMenuSceneObject->transform : nullptr;
    if (pauseManager) pauseManager->openOrCloseIngameMenu("Experience System", state, panel, true, true);
    (state ? eventOnExperienceMenuOpened : eventOnExperienceMenuClosed)();
}

void playerExperienceSystem::enableOrDisableStatsMenuPanel(bool state) { setActiveIfPresent(statsMenuPanel, state); }

// Values are fetched by name at the moment of the call, and a stat that changes while the menu is
// open is not followed from here.
void playerExperienceSystem::updateStatsInfo() {
    if (!playerStatsManager) return;
    for (const auto& line : statUIInfoList) {
        const std::string value = line->statIsAmount ? toText(playerStatsManager->getStatValue(line->Name))
                                                     : toText(playerStatsManager->getBoolStatValue(line->Name));
        writeText(line->statAmountText, line->extraTextAtStart + value + line->extraTextAtEnd);
    }
}
