#include "input/keyWords.h"
#include "blocks/named.h"
#include "input/inputManager.h"
#include "input/touch/touchButtonListener.h"
#include "platform/input/keyLabels.h"
#include "platform/ui/uiText.h"
#include <cctype>

/// "PageDown" is "Page down" to a player, and some have names of their own.
std::string wordsForKey(const std::string& key) {
    static constexpr std::pair<std::string_view, std::string_view> own[] = {
        {"Mouse0", "left mouse"}, {"Mouse1", "right mouse"}, {"Mouse2", "wheel pressed"}, {"LeftShift", "Shift"}, {"LeftControl", "Ctrl"}, {"LeftAlt", "Alt"},
        {"Escape", "Esc"}, {"CapsLock", "Caps Lock"}, {"LeftDPadX", "D-pad left"}, {"RightDPadX", "D-pad right"}, {"TopDPadY", "D-pad up"}, {"BottomDPadY", "D-pad down"},
        {"LeftStickClick", "Left stick pressed"}, {"RightStickClick", "Right stick pressed"}};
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
std::string wordsForKey(keyCode key) { return wordsForKey(std::string(labelOf(key))); }
std::string wordsOnScreen(const inputManager& input, const std::string& action) {
    for (const auto& group : input.multiAxesList) {
        const auto its = firstNamed(group->axes, action);
        if (!its) continue;
        const auto place = static_cast<std::size_t>(its->currentTouchButtonIndex);
        const auto button = its->touchButtonPanelIndex > 0 && place < input.touchButtonList.size() ? input.touchButtonList[place] : nullptr;
        const auto caption = button ? button->object().getBelow<uiText>(true) : nullptr;
        return caption ? caption->text() : std::string();
    }
    return {};
}
