#include "ui/menus/playerOptionsEditorSystem.h"
#include "core/playerCharactersManager.h"
#include "platform/scene/rules.h"
#include "platform/storage/preferences.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "platform/ui/uiToggle.h"
#include "ui/menuPause.h"

template <class T>
static bool hasNoListener(bool inUse, const ref<T>& control) {
    return inUse && control && !control->onChange.hasListener() && !control->onValue.hasListener();
}

static bool hasUnboundControl(const shared<playerOptionsEditorSystem::optionInfo>& option) {
    return hasNoListener(option->useScrollBar, option->scrollBar) || hasNoListener(option->useSlider, option->slider)
            || hasNoListener(option->useToggle, option->toggle);
}

static const faults options[] = {{[](const playerOptionsEditorSystem& menu) {
                                      return std::ranges::any_of(menu.optionInfoList, hasUnboundControl);
                                  },
        "it never hears of a choice: let the onChange of each control call its setOptionByScrollBar, setOptionBySlider or setOptionByToggle"}};

using optionInfo = playerOptionsEditorSystem::optionInfo;

/// "0.5" and "1".
static void showSliderValue(const optionInfo& option) {
    if (option.showSliderText && option.sliderText)
        option.sliderText->setText(toText(std::round(option.currentSliderValue * 10) / 10 + 0.f));
}

/// Switched off too early, it begins anew when it is back.
void playerOptionsEditorSystem::switchedOn() {
    if (!valuesInitialized) initializeRoutine = initializeSoon();
}

routine playerOptionsEditorSystem::initializeSoon() {
    co_await seconds(0.01);
    initializeOptionValues();
}

void playerOptionsEditorSystem::callOptionEvent(const shared<optionInfo>& option, bool value) {
    option->optionEvent(value != option->useOppositeBoolValue);
}

// What was chosen last, in whatever scene. Where nothing was, the values of the save count.

/// Each of several people at one screen has their own; the first has those
/// of the home menu. Who leads all characters alone has the same for all.
static std::string preferencePrefix(const playerOptionsEditorSystem& optionsEditor) {
    const auto players = world().first<playerCharactersManager>();
    if (!players || players->setCurrentCharacterToControlAndAIAtStart) return "Option ";
    for (std::size_t i = 1; i < players->playerList.size(); ++i)
        if (const auto menus = players->playerList[i]->pauseManager; menus && &menus->object() == &optionsEditor.object())
            return "Player " + std::to_string(i + 1) + " Option ";
    return "Option ";
}

static std::string preferenceKey(const std::string& prefix, const optionInfo& option, const char* control) {
    return (option.Name == "Volume" || option.Name == "Music" ? "Option " : prefix) + option.Name + control;
}

void playerOptionsEditorSystem::loadChoices() {
    const preferences& stored = gamePreferences();
    const std::string prefix = preferencePrefix(*this);
    for (const auto& option : optionInfoList) {
        option->currentScrollBarValue = stored.integer(preferenceKey(prefix, *option, " Switch"), option->currentScrollBarValue) != 0;
        option->currentSliderValue = stored.number(preferenceKey(prefix, *option, " Slider"), option->currentSliderValue);
        option->currentToggleValue = stored.integer(preferenceKey(prefix, *option, " Toggle"), option->currentToggleValue) != 0;
    }
}

void playerOptionsEditorSystem::saveChoice(const optionInfo& option) const {
    if (!remembersChoices) return;
    preferences& stored = gamePreferences();
    const std::string prefix = preferencePrefix(*this);
    if (option.useScrollBar) stored.set(preferenceKey(prefix, option, " Switch"), option.currentScrollBarValue ? 1 : 0);
    if (option.useSlider) stored.set(preferenceKey(prefix, option, " Slider"), option.currentSliderValue);
    if (option.useToggle) stored.set(preferenceKey(prefix, option, " Toggle"), option.currentToggleValue ? 1 : 0);
}

void playerOptionsEditorSystem::initializeOptionValues() {
    if (!playerOptionsEditorEnabled) return;
    valuesInitialized = false;  // what the controls report now is no choice
    if (remembersChoices) loadChoices();
    const bool callsEvents = !initializeOptionsOnlyWhenLoadingGame || isLoadingGame;
    for (const auto& option : std::vector(optionInfoList)) {
        if (!option->optionEnabled) continue;
        currentOptionInfo = option;
        if (option->useScrollBar) {
            if (option->scrollBar) option->scrollBar->setValue(option->currentScrollBarValue ? 1.f : 0.f);
            if (callsEvents) callOptionEvent(option, option->currentScrollBarValue);
        }
        if (option->useSlider) {
            if (option->slider) {
                option->slider->setValue(option->currentSliderValue);
                option->currentSliderValue = option->slider->value();  // in its range
            }
            showSliderValue(*option);
            if (callsEvents) option->floatOptionEvent(option->currentSliderValue);
        }
        if (option->useToggle) {
            if (option->toggle) option->toggle->setIsOn(option->currentToggleValue);
            if (callsEvents) callOptionEvent(option, option->currentToggleValue);
        }
    }
    valuesInitialized = true;
}

/// The first usable option with that control.
template <class T>
static shared<optionInfo> optionToChange(const playerOptionsEditorSystem& menu, bool optionInfo::*uses, ref<T> optionInfo::*control,
        const ref<T>& searched) {
    if (menu.valuesInitialized && searched)
        for (const auto& option : menu.optionInfoList)
            if (option->optionEnabled && (*option).*uses && (*option).*control == searched) return option;
    return nullptr;
}

void playerOptionsEditorSystem::setOptionByScrollBar(ref<uiScrollBar> scrollBarToSearch) {
    const auto option = optionToChange(*this, &optionInfo::useScrollBar, &optionInfo::scrollBar, scrollBarToSearch);
    if (!option) return;
    currentOptionInfo = option;
    option->currentScrollBarValue = scrollBarToSearch->value() >= 0.5f;
    valuesInitialized = false;  // it snaps, and reports that
    scrollBarToSearch->setValue(option->currentScrollBarValue ? 1.f : 0.f);
    valuesInitialized = true;
    saveChoice(*option);
    callOptionEvent(option, option->currentScrollBarValue);
}

void playerOptionsEditorSystem::setOptionBySlider(ref<uiSlider> sliderToSearch) {
    const auto option = optionToChange(*this, &optionInfo::useSlider, &optionInfo::slider, sliderToSearch);
    if (!option) return;
    currentOptionInfo = option;
    option->currentSliderValue = sliderToSearch->value();
    saveChoice(*option);
    showSliderValue(*option);
    option->floatOptionEvent(option->currentSliderValue);
}

void playerOptionsEditorSystem::setOptionByToggle(ref<uiToggle> toggleToSearch) {
    const auto option = optionToChange(*this, &optionInfo::useToggle, &optionInfo::toggle, toggleToSearch);
    if (!option) return;
    currentOptionInfo = option;
    option->currentToggleValue = toggleToSearch->isOn();
    saveChoice(*option);
    callOptionEvent(option, option->currentToggleValue);
}

/// As if the player had moved each control, once.
void playerOptionsEditorSystem::setDefaultValues() {
    if (!valuesInitialized) return;
    const auto changeSilently = [this](auto&& change) {
        valuesInitialized = false;
        change();
        valuesInitialized = true;
    };
    for (const auto& option : std::vector(optionInfoList)) {
        if (!option->optionEnabled) continue;
        if (option->useScrollBar && option->scrollBar) {
            changeSilently([&] { option->scrollBar->setValue(option->defaultScrollerbarValue ? 1.f : 0.f); });
            setOptionByScrollBar(option->scrollBar);
        }
        if (option->useSlider && option->slider) {
            changeSilently([&] { option->slider->setValue(option->defaultSliderValue); });
            setOptionBySlider(option->slider);
        }
        if (option->useToggle && option->toggle) {
            changeSilently([&] { option->toggle->setIsOn(option->defaultToggleValue); });
            setOptionByToggle(option->toggle);
        }
    }
}
