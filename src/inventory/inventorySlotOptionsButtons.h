#pragma once
#include "platform/scene/component.h"

class uiRect;

/// What can be done with a thing, in a panel beside its slot that is as high as it takes.
class inventorySlotOptionsButtons : public component {
public:
    ref<sceneObject> useButton, equipButton, unEquipButton, dropButton, combineButton, examineButton, holdButton, discardButton;
    ref<uiRect> optionsPanel;
    int buttonHeight = 0, extraHeight = 0;
    ref<uiRect> panelBackground;
    int panelBackgroundOffset = 0;
    int numberOfOptionsEnabled = 0;

    void setButtonsState(bool useState, bool equipState, bool unEquipState, bool dropState, bool combineState, bool examineState,
            bool holdState, bool discardState);
};
