#include "ui/hud/keysInText.h"
#include "blocks/assignMissing.h"
#include "blocks/named.h"
#include "core/playerCharactersManager.h"
#include "input/inputManager.h"
#include "input/keyDisplayNames.h"
#include "platform/graphics/worldText.h"
#include "platform/input/keyLabels.h"
#include "platform/scene/rules.h"
#include "platform/ui/uiText.h"

/// "[Use]  take"
template <class T>
static bool showsBrackets(const T& label) {
    const std::string text = label.text();
    const auto inputs =
            text.find('[') == text.npos || label.object().template get<keysInText>() ? nullptr : checkedScene::find<inputManager>();
    if (inputs)
        for (const auto& group : inputs->multiAxesList)
            for (const auto& action : group->axes)
                if (text.find("[" + action->Name + "]") != text.npos) return true;
    return false;
}

static constexpr char bracketsMessage[] = "it names a key, but shows the brackets: add \"keysInText\": {}";
static const faults texts[] = {{&showsBrackets<uiText>, bracketsMessage}, {&showsBrackets<worldText>, bracketsMessage}};

/// On a shared screen the keyboard's keys.
keysInText::deviceKind keysInText::currentDevice() const {
    if (isForGamepad) return deviceKind::gamepad;
    if (input->usingTouchControls) return deviceKind::touch;
    const bool isShared = input->charactersManager && input->charactersManager->currentNumberOfPlayers > 1;
    return input->showsGamepadButtons(false) && !isShared ? deviceKind::gamepad : deviceKind::keys;
}

/// Empty when the device can't do it. A fallback (`elsewhere`) has no fallback of its own.
std::string keysInText::keyNameOf(const std::string& action, bool usesFallback) const {
    if (action == "Mouse Wheel") return shownDevice == deviceKind::keys ? "wheel" : "";
    if (action == "Pointer")
        return shownDevice == deviceKind::keys ? "mouse" : shownDevice == deviceKind::gamepad ? "right stick" : "finger";
    static constexpr std::pair<std::string_view, keyCode> walkingKeys[] = {
            {"Ahead", keyCode::W}, {"Left", keyCode::A}, {"Back", keyCode::S}, {"Right", keyCode::D}};
    for (const auto& [name, key] : walkingKeys)
        if (name == action) return keyDisplayName(key);
    shared<inputManager::Axes> axis;
    for (const auto& group : input->multiAxesList)
        if (!axis) axis = firstNamed(group->axes, action);
    if (!axis || shownDevice == deviceKind::keys) return keyDisplayName(input->getButtonKey(action, true));
    const auto fallback = [&] { return usesFallback ? hintWithKeyNames(axis->elsewhere, false).value_or("") : ""; };
    if (shownDevice == deviceKind::gamepad)
        return axis->joystickButton == inputManager::joystickButtons::None
                ? fallback()
                : keyDisplayName(std::string(input->joystickButtonName(axis->joystickButton)));
    const std::string caption = touchButtonCaption(*input, action);
    return caption.empty() ? fallback() : caption;
}

static std::vector<std::string> split(const std::string& text, const std::string& separator) {
    std::vector<std::string> parts;
    std::size_t from = 0;
    for (std::size_t to; (to = text.find(separator, from)) != std::string::npos; from = to + separator.size())
        parts.push_back(text.substr(from, to - from));
    parts.push_back(text.substr(from));
    return parts;
}

/// Hints stand apart by five blanks or in lines of their own. What the device can't do is left out.
std::string keysInText::withKeyNames(const std::string& text) const {
    const std::string gap(5, ' ');
    std::string result;
    bool isFirst = true;
    for (const std::string& line : split(text, "\n")) {
        std::vector<std::string> keptHints;
        for (const std::string& hint : split(line, gap))
            if (const auto hintText = hintWithKeyNames(hint)) keptHints.push_back(*hintText);
        if (keptHints.empty()) continue;
        if (!std::exchange(isFirst, false)) result += '\n';
        for (std::size_t i = 0; i < keptHints.size(); ++i) result += (i ? gap : "") + keptHints[i];
    }
    return result;
}

std::optional<std::string> keysInText::hintWithKeyNames(std::string text, bool usesFallback) const {
    for (std::size_t from = text.find('['); from != std::string::npos; from = text.find('[', from)) {
        const std::size_t to = text.find(']', from);
        if (to == std::string::npos) break;
        const std::string key = keyNameOf(text.substr(from + 1, to - from - 1), usesFallback);
        if (key.empty()) return std::nullopt;
        text.replace(from, to + 1 - from, key);
        from += key.size();
    }
    return text;
}

/// What appears is drawn before its first turn, brackets and all. Early in a scene the keys may not be known yet.
void keysInText::switchedOn() {
    beforeDrawing();
    mustRecheckKeys = true;
}

/// Keys change only while the menu for it is open, and when that closes; or the player takes up another device or keyboard.
/// Last of all in a frame, so that nobody ever sees the brackets.
void keysInText::beforeDrawing() {
    if (!input) assignMissingFromScene(input);
    if (!screenText && !worldSign) screenText = object().get<uiText>(), worldSign = object().get<worldText>();
    if (!input || (!screenText && !worldSign)) return;
    const std::string& currentText = screenText ? screenText->text() : worldSign->text();
    const bool textChanged = currentText != shownText;
    if (textChanged) sourceText = currentText;
    const bool keysMayHaveChanged = std::exchange(mustRecheckKeys, input->editInputMenuOpened),
               deviceChanged = shownDevice != currentDevice() || shownKeyLabels != allKeyLabels();
    if (!keysMayHaveChanged && !deviceChanged && !textChanged) return;
    shownDevice = currentDevice();
    shownKeyLabels = allKeyLabels();
    shownText = withKeyNames(sourceText);
    screenText ? screenText->setText(shownText) : worldSign->setText(shownText);
}
