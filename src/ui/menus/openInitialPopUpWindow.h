#pragma once
#include "platform/scene/component.h"

/// Whether a window is wanted at the start of the game; who shows one asks here.
class openInitialPopUpWindow : public component {
public:
    bool showInitialPopWindowEnabled = true;

    void setShowInitialPopWindowEnabledState(bool state) { showInitialPopWindowEnabled = state; }

    void checkOpenInitialPopUpWindow() {}
};
