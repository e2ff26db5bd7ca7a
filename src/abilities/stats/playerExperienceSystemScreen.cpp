// What the player sees of it: the bar, numbers that fly there, the new level, and the menu.
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/glide.h"
#include "blocks/screenParts.h"
#include "blocks/screenPlace.h"
#include "character/locomotion/playerController.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiSlider.h"
#include "ui/menuPause.h"
#include "ui/menus/mayOpenMenu.h"

void playerExperienceSystem::startScreen() {
    updateExperienceInfo();
    if (hideExperienceSliderAfterTime) show(experienceSliderPanel, false);
}
void playerExperienceSystem::updateExperienceInfo() {
    const auto present = level(currentLevel);
    if (experienceSlider && present) experienceSlider->setMaxValue(static_cast<float>(present->experienceRequiredToNextLevel));
    if (experienceSlider) experienceSlider->setValue(static_cast<float>(currentLevelExperienceAmount));
    write(currentLevelText, extraTextOnLevelNumber + toText(currentLevel));
}

/// What was shown for a while is gone for who comes back later.
void playerExperienceSystem::switchedOff() {
    if (world().isClosing() || object().isActiveInScene()) return;
    startInitialized |= !awaitsStart();        // its first moment does not go on later
    if (multiplierRoutine.running()) endMultiplier();
    if (sliderRoutine.running()) show(experienceSliderPanel, experienceMenuOpened);
    if (levelUpRoutine.running()) show(levelUpPanel, false);
    for (const auto& number : std::exchange(flyingNumbers, {})) world().destroy(number);
}

// The bar

routine playerExperienceSystem::hideSliderLater() {
    co_await seconds(timeToHideExperienceSlider);
    show(experienceSliderPanel, experienceMenuOpened);
}
void playerExperienceSystem::enableOrDisableHUD(bool state) { if (!hideExperienceSliderAfterTime) show(experienceSliderPanel, state); }

void playerExperienceSystem::announce(int amount, const ref<transform>& from, bool asFlyingNumber, const std::string& extraText) {
    if (hideExperienceSliderAfterTime) {
        show(experienceSliderPanel, true);
        showExperienceSlider();
    }
    const std::string text = toText(amount) + " XP";
    if (!asFlyingNumber || !from) return eventOnExperienceWithoutTextPosition(extraText + text);
    const ref<sceneObject> made = oneMore(experienceObtaniedTextTemplate, experienceObtainedTextParent ? &experienceObtainedTextParent->object() : nullptr);
    const auto panel = made ? made->get<experienceObtainedInfoPanel>() : nullptr;
    if (!panel || !panel->experienceObtainedInfo->experienceObtainedRectTransform) return;
    const auto number = panel->experienceObtainedInfo;
    number->experienceAmount = amount;
    write(number->experienceAmountText, text);
    number->experienceObtainedRectTransform->settle();
    number->experienceObtainedRectTransform->setAnchoredPosition(placeOnCanvas(from->position()));
    std::erase_if(flyingNumbers, [](const ref<sceneObject>& gone) { return !gone; });
    flyingNumbers.push_back(made);
    number->moveExperienceTextPanel = flyToBar(number);
}
/// From the middle of the canvas; what lies off the screen is shown at its edge, on the side where it is.
vector2 playerExperienceSystem::placeOnCanvas(vector3 point) const {
    const auto rect = experienceObtainedTextParent->object().get<uiRect>();
    const auto sheet = rect ? rect->canvas() : nullptr;
    const screenPlace place(point, mainCamera, sheet);
    if (place.isOnScreen || !sheet) return place.onCanvas;
    const vector2 way = place.depth < 0 ? -place.onCanvas : place.onCanvas, most = sheet->size() * (0.5f * experienceAmountTextOffset);
    const float beyond = std::max(std::fabs(way.x) / std::max(most.x, 1.f), std::fabs(way.y) / std::max(most.y, 1.f));
    return beyond > 0 ? way / beyond : vector2(0, most.y);
}
routine playerExperienceSystem::flyToBar(shared<experienceObtainedInfo> number) {
    const ref<uiRect> text = number->experienceObtainedRectTransform;
    co_await seconds(experienceTextMovementDelay);
    if (text && experienceTextTargetPosition) {
        const ref<uiRect> bar = experienceSliderTransform ? experienceSliderTransform : experienceTextTargetPosition;
        glide way = glide::atSpeed(distance(text->position(), bar->position()), experienceTextMovementSpeed);
        while (text && experienceTextTargetPosition && !way.isOver()) {
            const vector3 target = experienceTextTargetPosition->position();
            text->setPosition(lerp(text->position(), {target.x, target.y, text->position().z}, way.share()));
            co_await nextFrame();
        }
    }
    if (text) world().destroy(&text->object());
}

routine playerExperienceSystem::showLevelUpPanelRoutine() {
    if (levelUpAudioSource && levelUpAudioClip) levelUpAudioSource->playOnce(levelUpAudioClip);
    show(levelUpPanel, true);
    write(levelUpText, extraTextOnNewLevelNumber + toText(currentLevel));
    co_await seconds(timeToShowLevelUpPanel);
    show(levelUpPanel, false);
}

// The menu

void playerExperienceSystem::inputOpenOrCloseObjectiveMenu() {
    if (experienceMenuActive && !(pauseManager && pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused())) openOrCloseExperienceMenu(!experienceMenuOpened);
}
void playerExperienceSystem::openOrCloseExperienceMenu(bool state) {
    if (state == experienceMenuOpened) return;
    if (state && !mayOpenMenu(playerControllerManager.get(), pauseManager.get())) return;
    experienceMenuOpened = state;
    show(experienceMenuSceneObject, state);
    const ref<transform> place = state ? experienceSliderPanelPositionInsideMenu : experienceSliderPanelPositionOutsideMenu;
    if (experienceSliderPanel && place) {
        experienceSliderPanel->transform.setParent(place, false);
        experienceSliderPanel->transform.setLocalPosition({});
    }
    if (hideExperienceSliderAfterTime) show(experienceSliderPanel, state);
    if (state) updateStatsInfo();
    const ref<transform> panel = experienceMenuSceneObject ? &experienceMenuSceneObject->transform : nullptr;
    if (pauseManager) pauseManager->openOrCloseIngameMenu("Experience System", state, panel, true, true);
    (state ? eventOnExperienceMenuOpened : eventOnExperienceMenuClosed)();
}
void playerExperienceSystem::enableOrDisableStatsMenuPanel(bool state) { show(statsMenuPanel, state); }
void playerExperienceSystem::updateStatsInfo() {
    if (!playerStatsManager) return;
    for (const auto& line : statUIInfoList) {
        const std::string value = line->statIsAmount ? toText(playerStatsManager->getStatValue(line->Name)) : toText(playerStatsManager->getBoolStatValue(line->Name));
        write(line->statAmountText, line->extraTextAtStart + value + line->extraTextAtEnd);
    }
}
