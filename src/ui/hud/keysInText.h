#pragma once
#include "platform/scene/component.h"

class inputManager;

std::string wordsForKey(const std::string& key);  ///< As a player calls it: "D-pad up" for "TopDPadY".

/// Beside a text that names keys: "[Use]  take" shows which one the action has now, or which button of the gamepad or the screen.
/// "[Pointer]" is what moves the cursor.
class keysInText : public component {
protected:
    void switchedOn() override;
    void beforeDrawing() override;

private:
    enum class devices { keys, gamepad, fingers } device = devices::keys;
    devices inHand() const;
    std::string nameOf(const std::string& action) const;
    std::string filled(std::string text) const;
    ref<inputManager> input;
    std::string written, shown;
    bool menuWasOpen = false;
};
