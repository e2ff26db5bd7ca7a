#include "character/actions/characterActionSystemChecker.h"
#include "character/actions/playerActionSystem.h"

void characterActionSystemChecker::checkToPlayActionAutomatically() {
    if (!actionSystemCheckerEnabled || !mainPlayerActionSystem) return;
    const auto logDebug = [&](const std::string& text) {
        if (showDebugPrint) logInformation(text, this);
    };
    const bool active = mainPlayerActionSystem->isActionActive();
    logDebug("Is action active " + toText(active));
    if (active) return;
    const std::string action = mainPlayerActionSystem->getCurrentActionName();
    logDebug("checking action detected " + action);
    if (action.empty() || !contains(actionsToPlayAutomaticallyList, action)) return;
    logDebug("action detected, calling to play animation for " + action);
    mainPlayerActionSystem->playCurrentAnimation();
}
