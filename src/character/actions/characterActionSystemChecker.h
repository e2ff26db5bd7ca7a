#pragma once
#include "platform/scene/component.h"

class playerActionSystem;

/// Plays certain actions as soon as they are on offer, without a key. The character's `eventOnActionDetected` asks it.
class characterActionSystemChecker : public component {
public:
    bool actionSystemCheckerEnabled = true;
    std::vector<std::string> actionsToPlayAutomaticallyList;
    bool showDebugPrint = false;
    ref<playerActionSystem> mainPlayerActionSystem;

    void checkToPlayActionAutomatically();
};
