#pragma once
#include "platform/scene/component.h"
#include <optional>

class inputManager;
class uiText;
class worldText;

/// Beside a text that names keys: "[Use]  take" shows which one the action has now, or which button of the gamepad or the screen.
/// "[Pointer]" is what moves the cursor; "[Ahead]", "[Left]", "[Back]" and "[Right]" are the keys that walk.
/// A hint for which the device has no button is left out.
class keysInText : public component {
public:
    bool isForGamepad = false;  ///< It names a gamepad's buttons, whatever is in hand.

protected:
    void switchedOn() override;
    void beforeDrawing() override;

private:
    enum class deviceKind { keys, gamepad, touch } shownDevice = deviceKind::keys;
    deviceKind currentDevice() const;
    std::string keyNameOf(const std::string& action, bool usesFallback) const;
    std::string withKeyNames(const std::string& text) const;
    std::optional<std::string> hintWithKeyNames(std::string text, bool usesFallback = true) const;
    ref<inputManager> input;
    ref<uiText> screenText;
    ref<worldText> worldSign;  // whichever is there
    std::string sourceText, shownText, shownKeyLabels;
    bool mustRecheckKeys = false;
};
