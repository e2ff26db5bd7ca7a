/*
 * Shows and hides groups of touch controls, singly by name or as a scheme that lists the groups to
 * leave visible. Switching schemes records the current and the previous one and marks the main one
 * in force, so both ways back only look up a name and switch again.
 */
#include "input/touch/playerInputPanelSystem.h"
#include "blocks/screenParts.h"

void playerInputPanelSystem::enableOrDisableTouchPanelByName(const std::string& panelName, bool state) {
    for (const auto& panel : std::vector(touchPanelsInfoList))
        if (panel->Name == panelName) setActiveIfPresent(panel->touchPanel, state);
}

void playerInputPanelSystem::enableTouchPanelSchemeByName(const std::string& panelName) {
    const auto schemes = touchPanelsSchemesInfoList;
    if (!currentTouchPanelsSchemesInfo)  // the game began with it
        for (const auto& scheme : schemes)
            if (scheme->currentTouchPanelScheme) currentTouchPanelsSchemesInfo = scheme;
    bool mainSchemeEnabled = false;
    for (const auto& scheme : schemes) {
        scheme->currentTouchPanelScheme = scheme->Name == panelName;
        if (!scheme->currentTouchPanelScheme) continue;
        // Driving after walking leaves walking as the previous one; going back swaps the two.
        previousTouchPanelsSchemesInfo = std::exchange(currentTouchPanelsSchemesInfo, scheme);
        const auto& enabledPanels = scheme->enabledPanels;
        for (const auto& panel : std::vector(touchPanelsInfoList))
            setActiveIfPresent(panel->touchPanel,
                    std::find(enabledPanels.begin(), enabledPanels.end(), panel->touchPanel) != enabledPanels.end());
        mainSchemeEnabled = mainSchemeEnabled || scheme->isMainGameTouchPanel;
    }
    // A scheme that is not a main one leaves these marks alone, so the main one can still be found
    // afterwards.
    if (mainSchemeEnabled)
        for (const auto& scheme : schemes) scheme->mainGameTouchPanelActive = scheme->isMainGameTouchPanel && scheme->Name == panelName;
}

void playerInputPanelSystem::enablePreviousTouchPanelScheme() {
    // The local pointer keeps the name alive while the call overwrites the member.
    if (const auto previous = previousTouchPanelsSchemesInfo) enableTouchPanelSchemeByName(previous->Name);
}

void playerInputPanelSystem::enableCurrentMainTouchPanelScheme() {
    for (const auto& scheme : std::vector(touchPanelsSchemesInfoList))
        if (scheme->isMainGameTouchPanel && scheme->mainGameTouchPanelActive) return enableTouchPanelSchemeByName(scheme->Name);
}
