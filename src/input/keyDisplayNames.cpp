#include "input/keyDisplayNames.h"
#include "blocks/named.h"
#include "input/inputManager.h"
#include "input/touch/touchButtonListener.h"
#include "platform/input/keyLabels.h"
#include "platform/ui/uiText.h"
#include <cctype>

/// "PageDown" is "Page down" to a player, and some have names of their own.
std::string keyDisplayName(const std::string& key) {
    static constexpr std::pair<std::string_view, std::string_view> displayNames[] = {{"Mouse0", "left mouse"}, {"Mouse1", "right mouse"},
            {"Mouse2", "wheel pressed"}, {"LeftShift", "Shift"}, {"LeftControl", "Ctrl"}, {"LeftAlt", "Alt"}, {"Escape", "Esc"},
            {"CapsLock", "Caps Lock"}, {"LeftDPadX", "D-pad left"}, {"RightDPadX", "D-pad right"}, {"TopDPadY", "D-pad up"},
            {"BottomDPadY", "D-pad down"}, {"LeftStickClick", "Left stick pressed"}, {"RightStickClick", "Right stick pressed"}};
    for (const auto& [name, words] : displayNames)
        if (name == key) return std::string(words);
    if (key.starts_with("Keypad")) return "Num " + key.substr(6);
    std::string text;
    for (const char c : key.starts_with("Alpha") ? key.substr(5) : key) {
        const bool isCapital = std::isupper(static_cast<unsigned char>(c)), startsWord = isCapital && !text.empty();
        if (startsWord) text += ' ';
        text += startsWord ? static_cast<char>(std::tolower(static_cast<unsigned char>(c))) : c;
    }
    return text;
}

std::string keyDisplayName(keyCode key) { return keyDisplayName(std::string(labelOf(key))); }

std::string touchButtonCaption(const inputManager& input, const std::string& action) {
    for (const auto& group : input.multiAxesList) {
        const auto tableAction = firstNamed(group->axes, action);
        if (!tableAction) continue;
        const auto index = static_cast<std::size_t>(tableAction->currentTouchButtonIndex);
        const auto button =
                tableAction->touchButtonPanelIndex > 0 && index < input.touchButtonList.size() ? input.touchButtonList[index] : nullptr;
        const auto caption = button ? button->object().getBelow<uiText>(true) : nullptr;
        return caption ? caption->text() : std::string();
    }
    return {};
}
