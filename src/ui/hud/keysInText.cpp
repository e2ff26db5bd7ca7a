#include "ui/hud/keysInText.h"
#include "blocks/fill.h"
#include "blocks/named.h"
#include "input/inputManager.h"
#include "input/touch/touchButtonListener.h"
#include "platform/graphics/worldText.h"
#include "platform/ui/uiText.h"
#include <cctype>

/// "PageDown" is "Page down" to a player, and some have names of their own.
std::string wordsForKey(const std::string& key) {
    static constexpr std::pair<std::string_view, std::string_view> own[] = {
        {"Mouse0", "left mouse"}, {"Mouse1", "right mouse"}, {"Mouse2", "wheel pressed"}, {"LeftShift", "Shift"}, {"LeftControl", "Ctrl"}, {"LeftAlt", "Alt"},
        {"Escape", "Esc"}, {"CapsLock", "Caps Lock"}, {"LeftDPadX", "D-pad left"}, {"RightDPadX", "D-pad right"}, {"TopDPadY", "D-pad up"}, {"BottomDPadY", "D-pad down"},
        {"LeftStickClick", "left stick pressed"}, {"RightStickClick", "right stick pressed"}};
    for (const auto& [name, words] : own) if (name == key) return std::string(words);
    if (key.starts_with("Keypad")) return "Num " + key.substr(6);
    std::string text;
    for (const char c : key.starts_with("Alpha") ? key.substr(5) : key) {
        const bool isCapital = std::isupper(static_cast<unsigned char>(c)), begins = isCapital && !text.empty();
        if (begins) text += ' ';
        text += begins ? static_cast<char>(std::tolower(static_cast<unsigned char>(c))) : c;
    }
    return text;
}
/// A gamepad has no button for these, nor has a phone: they are pages of the pockets, or buttons there.
static std::string inPockets(const std::string& action) {
    static constexpr std::pair<std::string_view, std::string_view> pages[] = {
        {"Fists", "Fight otherwise"}, {"Ability Wheel", "Abilities"}, {"Experience", "Skills"}, {"Map", "Map"}, {"Missions", "Missions"}, {"Friends", "Friends"}};
    for (const auto& [name, page] : pages) if (name == action) return "Pockets, " + std::string(page);
    return action;
}
/// Who share a screen read the keys.
keysInText::devices keysInText::inHand() const {
    if (input->usingTouchControls) return devices::fingers;
    const bool isGamepad = (input->usingGamepad && !input->usingKeyBoard) || input->lastButtonPressedOnGamepad;
    return isGamepad && input->playerInputManagerList.size() < 2 ? devices::gamepad : devices::keys;
}
/// Where the device has no button for it, a menu has one, called like the action.
std::string keysInText::nameOf(const std::string& action) const {
    if (action == "Pointer") return device == devices::keys ? "mouse" : device == devices::gamepad ? "right stick" : "finger";
    std::shared_ptr<inputManager::Axes> its;
    for (const auto& group : input->multiAxesList) if (!its) its = firstNamed(group->axes, action);
    if (!its || device == devices::keys) return wordsForKey(input->getButtonKey(action, true));
    if (device == devices::gamepad) return its->joystickButton == inputManager::joystickButtons::None ? inPockets(action) : wordsForKey(input->getButtonKey(action));
    const auto place = static_cast<std::size_t>(its->currentTouchButtonIndex);
    const auto button = its->touchButtonPanelIndex > 0 && place < input->touchButtonList.size() ? input->touchButtonList[place] : nullptr;
    const auto caption = button ? button->object().getBelow<uiText>(true) : nullptr;
    return caption && !caption->text().empty() ? caption->text() : inPockets(action);
}
std::string keysInText::filled(std::string text) const {
    for (std::size_t from = text.find('['); from != std::string::npos; from = text.find('[', from)) {
        const std::size_t to = text.find(']', from);
        if (to == std::string::npos) break;
        const std::string key = nameOf(text.substr(from + 1, to - from - 1));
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
/// Keys change only while the menu for it is open, and when that closes; or the player takes up another device.
/// Last of all in a frame, so that nobody ever sees the brackets.
void keysInText::beforeDrawing() {
    if (!input) fillFromScene(input);
    const auto text = object().get<uiText>();
    const auto sign = object().get<worldText>();
    if (!input || (!text && !sign)) return;
    const std::string& now = text ? text->text() : sign->text;
    const bool isNew = now != shown;
    if (isNew) written = now;
    const bool mayDiffer = std::exchange(menuWasOpen, input->editInputMenuOpened), isOther = device != inHand();
    if (!mayDiffer && !isOther && !isNew) return;
    device = inHand();
    shown = filled(written);
    text ? text->setText(shown) : sign->setText(shown);
}
