#pragma once
#include "platform/scene/component.h"

class inputManager;

/// Beside a text that names keys: "[Use]  take" shows which one the action has now.
class keysInText : public component {
protected:
    void frame() override;

private:
    std::string filled(std::string text) const;
    ref<inputManager> input;
    std::string written, shown;
    bool menuWasOpen = false;
};
