#pragma once
#include "platform/scene/component.h"

class uiText;

/// A button of the rebind menu: it shows what an action is done with, and pressing it asks for something else.
class editButtonInput : public component {
public:
    ref<uiText> actionNameText, actionKeyText;
    ref<uiText> wordsText;                            ///< What the player reads in place of the key's name.
    std::string keyboardActionKey, gamepadActionKey;  ///< What it shows for each device.
    int multiAxesIndex = 0, axesIndex = 0;            ///< The action, in the table.
    ref<sceneObject> editButtonSceneObject;
    bool editButtonInputActive = false;                             ///< It stands for an action.
    bool isForGamepad = false;                                      ///< It shows a button, not a key.
    std::string displayName(const std::string& keyOrButton) const;  ///< What the player reads for the name of a key or button.

protected:
    void beforeDrawing() override;
};

/// A panel of the rebind menu, made for one group of actions.
struct multiAxesEditButtonInput {
    std::vector<ref<editButtonInput>> buttonsList;
    ref<sceneObject> multiAxesEditPanel;
    bool multiAxesEditPanelActive = true;  ///< The menu shows it.
};
