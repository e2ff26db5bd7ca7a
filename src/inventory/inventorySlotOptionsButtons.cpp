/*
 * Switches the option buttons of an inventory slot on or off in one call and makes the panel and
 * its background just tall enough for the options that are on.
 */
#include "inventory/inventorySlotOptionsButtons.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiRect.h"

void inventorySlotOptionsButtons::setButtonsState(bool useState, bool equipState, bool unEquipState, bool dropState, bool combineState,
        bool examineState, bool holdState, bool discardState) {
    const std::pair<const ref<sceneObject>&, bool> buttons[] = {{useButton, useState}, {equipButton, equipState},
            {unEquipButton, unEquipState}, {dropButton, dropState}, {combineButton, combineState}, {examineButton, examineState},
            {holdButton, holdState}, {discardButton, discardState}};
    numberOfOptionsEnabled = 0;
    for (const auto& [button, state] : buttons) {
        setActiveIfPresent(button, state);
        // A true state adds 1, so three options with a buttonHeight of 30 give a listHeight of 90,
        // and an extraHeight of 10 then makes the panel 100 high.
        numberOfOptionsEnabled += state;
    }
    const int listHeight = numberOfOptionsEnabled * buttonHeight;
    if (optionsPanel) optionsPanel->setHeight(static_cast<float>(extraHeight + listHeight));
    if (panelBackground) panelBackground->setHeight(static_cast<float>(panelBackgroundOffset + listHeight));
}
