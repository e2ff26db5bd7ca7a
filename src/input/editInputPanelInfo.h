#pragma once
#include "platform/scene/component.h"

/// On the panel from which those of the rebind menu are copied.
class editInputPanelInfo : public component {
public:
    ref<sceneObject> editInputPanelSceneObject;
    ref<sceneObject> editButtonInputSceneObject;  ///< The button from which the panel's buttons are copied.
    ref<sceneObject> bottomSceneObject;           ///< Stays the panel's last child.
    ref<transform> buttonsParent;
};
