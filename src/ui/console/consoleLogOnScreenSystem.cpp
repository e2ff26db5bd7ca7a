#include "ui/console/consoleLogOnScreenSystem.h"
#include "platform/ui/uiText.h"

static std::string& loggedText() {
    static std::string text;
    return text;
}

class consoleLogOnScreenSystem::listener : public logListener {
public:
    explicit listener(const consoleLogOnScreenSystem& owner) : console(owner) {}

private:
    void onLogLine(const logLine& line) override {
        if (!(world().first<consoleLogOnScreenSystem>() == &console)) return;  // the text is everybody's: one writes
        std::string& text = loggedText();
        text = line.text + "\n" + text;
        if (static_cast<int>(text.size()) <= console.maxTextLength) return;
        std::size_t keptLength =
                static_cast<std::size_t>(std::clamp(console.textLenghtToRemoveOnMaxAmount, 0, static_cast<int>(text.size())));
        while (keptLength > 0 && keptLength < text.size() && (text[keptLength] & 0xC0) == 0x80) --keptLength;  // never within a letter
        text.resize(keptLength);
    }

    const consoleLogOnScreenSystem& console;
};

void consoleLogOnScreenSystem::switchedOn() { activeListener = std::make_shared<listener>(*this); }

void consoleLogOnScreenSystem::switchedOff() { activeListener.reset(); }

void consoleLogOnScreenSystem::frame() {
    if (consoleLogText) consoleLogText->setText(loggedText());
}
