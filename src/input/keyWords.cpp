#include "input/keyWords.h"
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
