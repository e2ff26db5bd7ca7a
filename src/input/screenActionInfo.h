#pragma once
#include "platform/scene/ref.h"
#include <string>

class sceneObject;

/// A panel on the screen that shows which actions a situation offers, once with keys and once with gamepad buttons.
struct screenActionInfo {
    std::string screenActionName;
    ref<sceneObject> screenActionsSceneObject;  ///< The whole panel.
    bool isMainGameScreenActionPanel = false;
    bool mainGameScreenActionPanelActive = false;
    ref<sceneObject> mainScreenActionSceneObject;  ///< Its part for the keyboard.
    bool hasSecondaryActionPanel = false;
    ref<sceneObject> secondaryActionPanelSceneObject;
    ref<sceneObject> screenActionsGamepadSceneObject;  ///< Its part for the gamepad.
    ref<sceneObject> secondaryActionPanelGamepadSceneObject;
};
