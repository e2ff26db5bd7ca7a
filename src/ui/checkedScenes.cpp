#include "blocks/named.h"
#include "damage/health.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "input/touch/playerInputPanelSystem.h"
#include "input/touch/touchButtonListener.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/worldText.h"
#include "platform/scene/checkedScenes.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "platform/ui/uiToggle.h"
#include "ui/console/consoleMode.h"
#include "ui/hud/infoPanelOnScreenSystem.h"
#include "ui/hud/keysInText.h"
#include "ui/menus/playerOptionsEditorSystem.h"
#include "ui/radio/radioSystem.h"
#include "ui/targets/damageInScreen.h"
#include <algorithm>

// `--check-data` tells what nobody can see, hear or press.

/// "[Use]  take"
static bool namesKey(const component& its, const std::string& words) {
    const auto input = its.object().get<keysInText>() ? nullptr : checkedScenes::find<inputManager>();
    if (input) for (const auto& group : input->multiAxesList) for (const auto& action : group->axes) if (words.find("[" + action->Name + "]") != words.npos) return true;
    return false;
}
static constexpr char brackets[] = "it names a key, but shows the brackets: add \"keysInText\": {}";
template <class T> static bool isDeaf(bool inUse, const ref<T>& control) { return inUse && control && !control->onChange.hasListener() && !control->onValue.hasListener(); }
static bool isUnheard(const std::shared_ptr<playerOptionsEditorSystem::optionInfo>& its) {
    return isDeaf(its->useScrollBar, its->scrollBar) || isDeaf(its->useSlider, its->slider) || isDeaf(its->useToggle, its->toggle);
}
static const checkedParts screens[] = {
    {[](const uiControl& its) { return !its.object().getAbove<canvas>(); }, "nobody sees it: it hangs below no canvas"},
    {[](const uiText& its) { return namesKey(its, its.text()); }, brackets},
    {[](const worldText& its) { return namesKey(its, its.text()); }, brackets},
    {[](const infoPanelOnScreenSystem& hint) { return hint.tagsToCheck.empty(); }, "nobody reads it: its tagsToCheck are empty"},
    {[](const playerOptionsEditorSystem& menu) { return std::ranges::any_of(menu.optionInfoList, isUnheard); },
        "it never hears of a choice: let the onChange of each control call its setOptionByScrollBar, setOptionBySlider or setOptionByToggle"},
    {[](const soundSource& its) { return its.playAtStart && !its.clip; }, "it has nothing to play: say its clip"},
    {[](const radioSystem& its) { return its.radioVolume <= 0; }, "nobody hears it: say its radioVolume"},
    {[](const damageInScreen& its) { const auto who = its.object().get<health>(); return who && !who->damageInScreenManager; }, "it shows nothing until the health beside it says \"damageInScreenManager\": \".\""},
    {[](const damageInScreen& its) { return !its.useUIDamageNumber && !(its.damageNumberTemplate && its.damageNumberTemplate->getBelow<worldText>(true)); },
        "numbers in the scene need a damageNumberTemplate with a worldText"},
};

/// By keys that put in one letter each: "a", "alpha1" and "space".
static bool canBeTyped(const std::string& word, const std::vector<std::string>& keys) {
    return std::ranges::all_of(lowerCase(word), [&](char letter) {
        return std::ranges::any_of(keys, [&](const std::string& key) { return key == "space" ? letter == ' ' : key.find("alpha") != key.npos ? key.back() == letter : key == std::string(1, letter); });
    });
}
static bool losesWords(const std::shared_ptr<consoleMode::commandInfo>& its) {
    return !its->eventSendValues && (its->eventToCallAmount.hasListener() || its->eventToCallBool.hasListener() || its->eventToCallName.hasListener());
}
static const checkedParts consoles[] = {
    {[](const consoleMode& its) { return !std::ranges::all_of(its.commandInfoList, [&](const auto& command) { return canBeTyped(command->Name, its.allowedKeysList); }); },
        "nobody can type one of its commands: its allowedKeysList lacks a key"},
    {[](const consoleMode& its) { return std::ranges::any_of(its.commandInfoList, losesWords); }, "a command hands over what was typed only with \"eventSendValues\": true"},
};

static const checkedScenes fingers([](const std::vector<sceneObject*>& all) -> std::string {
    const auto input = checkedScenes::find<inputManager>(all);
    if (!input) return {};
    for (const sceneObject* o : all) for (const auto& player : o->allBelow<playerInputManager>(true)) {
        if (!player->mainPlayerInputPanelSystem) continue;
        for (const auto& group : player->multiAxesList) for (const auto& bound : group->axes) for (const auto& known : input->multiAxesList) {
            const auto action = firstNamed(known->axes, bound->Name);
            const auto panel = action ? firstNamed(player->mainPlayerInputPanelSystem->touchPanelsInfoList, action->touchButtonPanel) : nullptr;
            if (!panel || !panel->touchPanel) continue;
            const std::string& name = action->touchButtonName.empty() ? action->Name : action->touchButtonName;
            if (std::ranges::none_of(panel->touchPanel->allBelow<touchButtonListener>(true), [&](const auto& button) { return button->object().name == name; }))
                return player->object().path() + ": fingers have no button for \"" + action->Name + "\": none below " + panel->touchPanel->path() + " is called \"" + name + "\"";
        }
    }
    return {};
});
