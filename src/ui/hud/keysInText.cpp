#include "ui/hud/keysInText.h"
#include "blocks/fill.h"
#include "blocks/named.h"
#include "input/inputManager.h"
#include "input/keyWords.h"
#include "platform/graphics/worldText.h"
#include "platform/input/keyLabels.h"
#include "platform/scene/rules.h"
#include "platform/ui/uiText.h"

/// "[Use]  take"
template <class T> static bool showsBrackets(const T& its) {
    const std::string words = its.text();
    const auto known = words.find('[') == words.npos || its.object().template get<keysInText>() ? nullptr : checkedScene::find<inputManager>();
    if (known) for (const auto& group : known->multiAxesList) for (const auto& action : group->axes) if (words.find("[" + action->Name + "]") != words.npos) return true;
    return false;
}
static constexpr char brackets[] = "it names a key, but shows the brackets: add \"keysInText\": {}";
static const faults texts[] = {{&showsBrackets<uiText>, brackets}, {&showsBrackets<worldText>, brackets}};

/// Who share a screen read the keys.
keysInText::devices keysInText::inHand() const {
    if (isForGamepad) return devices::gamepad;
    if (input->usingTouchControls) return devices::fingers;
    return input->isGamepadNamed(false) && input->playerInputManagerList.size() < 2 ? devices::gamepad : devices::keys;
}
/// Empty when the device can't do it. What is elsewhere behind another action isn't looked for any further.
std::string keysInText::nameOf(const std::string& action, bool elsewhereToo) const {
    if (action == "Mouse Wheel") return device == devices::keys ? "wheel" : "";
    if (action == "Pointer") return device == devices::keys ? "mouse" : device == devices::gamepad ? "right stick" : "finger";
    static constexpr std::pair<std::string_view, keyCode> walking[] = {{"Ahead", keyCode::W}, {"Left", keyCode::A}, {"Back", keyCode::S}, {"Right", keyCode::D}};
    for (const auto& [name, key] : walking) if (name == action) return wordsForKey(key);
    shared<inputManager::Axes> its;
    for (const auto& group : input->multiAxesList) if (!its) its = firstNamed(group->axes, action);
    if (!its || device == devices::keys) return wordsForKey(input->getButtonKey(action, true));
    const auto without = [&] { return elsewhereToo ? filledHint(its->elsewhere, false).value_or("") : ""; };
    if (device == devices::gamepad) return its->joystickButton == inputManager::joystickButtons::None ? without() : wordsForKey(std::string(input->joystickButtonName(its->joystickButton)));
    const std::string caption = wordsOnScreen(*input, action);
    return caption.empty() ? without() : caption;
}
static std::vector<std::string> split(const std::string& text, const std::string& at) {
    std::vector<std::string> parts;
    std::size_t from = 0;
    for (std::size_t to; (to = text.find(at, from)) != std::string::npos; from = to + at.size()) parts.push_back(text.substr(from, to - from));
    parts.push_back(text.substr(from));
    return parts;
}
/// Hints stand apart by five blanks or in lines of their own. What the device can't do is left out.
std::string keysInText::filled(const std::string& text) const {
    const std::string gap(5, ' ');
    std::string all;
    bool isFirst = true;
    for (const std::string& line : split(text, "\n")) {
        std::vector<std::string> kept;
        for (const std::string& hint : split(line, gap)) if (const auto its = filledHint(hint)) kept.push_back(*its);
        if (kept.empty()) continue;
        if (!std::exchange(isFirst, false)) all += '\n';
        for (std::size_t i = 0; i < kept.size(); ++i) all += (i ? gap : "") + kept[i];
    }
    return all;
}
std::optional<std::string> keysInText::filledHint(std::string text, bool elsewhereToo) const {
    for (std::size_t from = text.find('['); from != std::string::npos; from = text.find('[', from)) {
        const std::size_t to = text.find(']', from);
        if (to == std::string::npos) break;
        const std::string key = nameOf(text.substr(from + 1, to - from - 1), elsewhereToo);
        if (key.empty()) return std::nullopt;
        text.replace(from, to + 1 - from, key);
        from += key.size();
    }
    return text;
}
/// What appears is drawn before its first turn, brackets and all. Early in a scene the keys may not be known yet.
void keysInText::switchedOn() {
    beforeDrawing();
    menuWasOpen = true;
}
/// Keys change only while the menu for it is open, and when that closes; or the player takes up another device or keyboard.
/// Last of all in a frame, so that nobody ever sees the brackets.
void keysInText::beforeDrawing() {
    if (!input) fillFromScene(input);
    if (!onScreen && !sign) onScreen = object().get<uiText>(), sign = object().get<worldText>();
    if (!input || (!onScreen && !sign)) return;
    const std::string& now = onScreen ? onScreen->text() : sign->text();
    const bool isNew = now != shown;
    if (isNew) written = now;
    const bool mayDiffer = std::exchange(menuWasOpen, input->editInputMenuOpened), isOther = device != inHand() || keyboard != keyLabels();
    if (!mayDiffer && !isOther && !isNew) return;
    device = inHand();
    keyboard = keyLabels();
    shown = filled(written);
    onScreen ? onScreen->setText(shown) : sign->setText(shown);
}
