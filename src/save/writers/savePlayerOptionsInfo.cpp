/*
 * Saves the values of a player's options and puts them back. The records hold no names: the first
 * belongs to the first option, so the order of optionInfoList is part of what a save means, and an
 * option inserted in the middle would shift the values behind it.
 */
#include "save/writers/savePlayerOptionsInfo.h"
#include "platform/ui/uiSlider.h"
#include "ui/menus/playerOptionsEditorSystem.h"

std::optional<savePlayerOptionsInfo::saveLoadFlags> savePlayerOptionsInfo::getSaveLoadFlags() {
    const auto editor = mainPlayerOptionsEditorSystem;
    if (!editor || !editor->playerOptionsEditorEnabled) return std::nullopt;
    return saveLoadFlags{editor->saveCurrentPlayerOptionsToSaveFile, true};
}

shared<persistancePlayerOptionsInfo> savePlayerOptionsInfo::getPersistanceList(int playerID, bool) {
    const auto record = std::make_shared<persistancePlayerOptionsInfo>(playerID);
    // All three values are written, whichever control the option uses; loading picks those that
    // apply.
    for (const auto& option : mainPlayerOptionsEditorSystem->optionInfoList)
        record->optionsList.push_back(std::make_shared<persistanceOptionsInfo>(option->currentScrollBarValue, option->currentSliderValue,
                option->currentToggleValue));
    return record;
}

void savePlayerOptionsInfo::loadInfoOnMainComponent() {
    if (persistanceInfoList.empty()) return;
    const auto& options = mainPlayerOptionsEditorSystem->optionInfoList;
    // The shorter list sets the end: with 6 records and 8 options, the last two options keep their
    // values.
    for (std::size_t i = 0; i < std::min(persistanceInfoList.size(), options.size()); ++i) {
        const persistanceOptionsInfo& saved = *persistanceInfoList[i];
        auto& option = *options[i];
        if (option.useScrollBar) option.currentScrollBarValue = saved.currentScrollBarValue;
        if (option.useToggle) option.currentToggleValue = saved.currentToggleValue;
        // A NaN would pass through the clamp below, so a value that isn't finite is dropped and
        // the option keeps its own.
        if (!option.useSlider || !std::isfinite(saved.currentSliderValue)) continue;
        const auto& slider = option.slider;
        option.currentSliderValue = slider ? clamp(saved.currentSliderValue, slider->minValue, slider->maxValue) : saved.currentSliderValue;
    }
    mainPlayerOptionsEditorSystem->isLoadingGame = true;
}
