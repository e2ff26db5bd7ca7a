#include "ui/hud/keysInText.h"
#include "blocks/fill.h"
#include "input/inputManager.h"
#include "platform/graphics/worldText.h"
#include "platform/ui/uiText.h"
#include <cctype>

/// "PageDown" is "Page down" to a player, and some have names of their own.
static std::string wordsFor(const std::string& key) {
    static constexpr std::pair<std::string_view, std::string_view> own[] = {
        {"Mouse0", "left mouse"}, {"Mouse1", "right mouse"}, {"Mouse2", "wheel pressed"}, {"LeftShift", "Shift"}, {"LeftControl", "Ctrl"}, {"LeftAlt", "Alt"},
        {"Escape", "Esc"}, {"CapsLock", "Caps Lock"}};
    for (const auto& [name, words] : own) if (name == key) return std::string(words);
    std::string text;
    for (const char c : key.starts_with("Alpha") ? key.substr(5) : key) {
        const bool isCapital = std::isupper(static_cast<unsigned char>(c)), begins = isCapital && !text.empty();
        if (begins) text += ' ';
        text += begins ? static_cast<char>(std::tolower(static_cast<unsigned char>(c))) : c;
    }
    return text;
}
std::string keysInText::filled(std::string text) const {
    for (std::size_t from = text.find('['); from != std::string::npos; from = text.find('[', from)) {
        const std::size_t to = text.find(']', from);
        if (to == std::string::npos) break;
        const std::string key = wordsFor(input->getButtonKey(text.substr(from + 1, to - from - 1), true));
        text.replace(from, to + 1 - from, key);
        from += key.size();
    }
    return text;
}
/// Keys change only while the menu for it is open, and when that closes.
void keysInText::frame() {
    if (!input) fillFromScene(input);
    const auto text = object().get<uiText>();
    const auto sign = object().get<worldText>();
    if (!input || (!text && !sign)) return;
    const std::string& now = text ? text->text() : sign->text;
    const bool isNew = now != shown;
    if (isNew) written = now;
    if (!std::exchange(menuWasOpen, input->editInputMenuOpened) && !isNew) return;
    shown = filled(written);
    text ? text->setText(shown) : sign->setText(shown);
}
